#pragma once
#include "game/core/bridge/VTApplication.h"

/// Lets the button beside it lead to a service of the device. It hides where the device doesn't want it.
class ServiceBtn : public Component {
	COMPONENT(ServiceBtn, Component)

protected:
	virtual bool IsWanted(VTApplication& bridge) const = 0;
	virtual void OnClick(VTApplication& bridge) = 0;
	/// A second click within half a second is dropped.
	virtual bool CanClick() const;
	void OnStart() override;
	void Refresh();
};

class BtnPrivacy : public ServiceBtn {
	COMPONENT(BtnPrivacy, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowPrivacy(); }
	void OnClick(VTApplication& bridge) override { bridge.ShowPrivacy(VTApplication::PrivacyType::Privacy); }
};
/// The terms of service.
class BtnService : public ServiceBtn {
	COMPONENT(BtnService, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowPrivacy(); }
	void OnClick(VTApplication& bridge) override { bridge.ShowPrivacy(VTApplication::PrivacyType::Rules); }
};
class BtnFeedback : public ServiceBtn {
	COMPONENT(BtnFeedback, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowFeedBack(); }
	void OnClick(VTApplication& bridge) override { bridge.ShowPrivacy(VTApplication::PrivacyType::Feedback); }
};
/// The notice on playing in moderation.
class BtnAntiAddction : public ServiceBtn {
	COMPONENT(BtnAntiAddction, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowAntiAddiction(); }
	void OnClick(VTApplication& bridge) override { bridge.ShowAntiAddction(); }
};
class BtnLogout : public ServiceBtn {
	COMPONENT(BtnLogout, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowLogout(); }
	void OnClick(VTApplication& bridge) override { bridge.ShowLogout(); }
};

/// Opens the page that its template names.
class PrivacyBtn : public ServiceBtn {
	COMPONENT(PrivacyBtn, ServiceBtn)

	VTApplication::PrivacyType PrivacyType = VTApplication::PrivacyType::Privacy;
	FIELDS(PrivacyType)

	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowPrivacy(); }
	bool CanClick() const override { return true; }
	void OnClick(VTApplication& bridge) override { bridge.ShowPrivacy(PrivacyType); }
};

/// Warns that all progress goes with the account, before the device is asked to close that.
class LogoutBtn : public ServiceBtn {
	COMPONENT(LogoutBtn, ServiceBtn)
	bool IsWanted(VTApplication& bridge) const override { return bridge.IsNeedShowLogout(); }
	bool CanClick() const override;
	void OnClick(VTApplication& bridge) override;
};

/// Where the players' chat group is joined: "settings/GroupLink".
class GroupLink : public DataAsset {
	DATA_ASSET(GroupLink, DataAsset)

public:
	std::string host, groupKey, authKey;
	FIELDS(host, groupKey, authKey)

	/// Empty while one of the three is missing, or the host is none.
	std::string Address() const;
};

/// Opens the chat group in the browser, for players who read Chinese.
class BtnQQGroup : public ServiceBtn {
	COMPONENT(BtnQQGroup, ServiceBtn)
	void OnStart() override;
	bool IsWanted(VTApplication& bridge) const override;
	bool CanClick() const override;
	void OnClick(VTApplication& bridge) override;
};

/// Shares the film of a run, and pays for that once.
class ShareBtn : public Component {
	COMPONENT(ShareBtn, Component)

public:
	void OnShareClick();
	void OnShareResult(bool shared);

private:
	Ref<SceneObject> shareBtnGo; // goes after a share
	FIELDS(shareBtnGo)

	void OnCreate() override;
};
