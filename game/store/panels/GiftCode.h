#pragma once
#include "game/core/Singleton.h"
#include "game/store/panels/AwaitedAnswer.h"
#include "game/ui/widgets/PanelBase.h"

class Button;
class InputField;
class ResItem;

/// Shows what a code has brought, which is the player's by then.
class GiftCodePanel : public ModalPanel {
	COMPONENT(GiftCodePanel, ModalPanel)

public:
	struct GiftReward {
		GameConstant::ResType resType;
		int resCount; // of a skin or a wing: its number
	};
	static void ShowGiftCode(const std::vector<GiftReward>& rewards);
	void ShowGiftCodePanel(const std::vector<GiftReward>& rewards);
	void OnGetBtnClick();
	OPERATIONS(OnGetBtnClick)

private:
	Asset<Template> resItemPrefab;
	Needed<SceneObject> resItemRootTrans;
	FIELDS(resItemPrefab, resItemRootTrans)

	void OnClose() override { world->Destroy(object); }

	std::vector<Ref<ResItem>> resItems_;
};

/// Where gift codes are redeemed. An answer doesn't name its code, so one question is open at a time, and its answer is booked
/// whenever it comes, in whatever scene.
class GiftCodeDesk : public Singleton<GiftCodeDesk> {
	COMPONENT(GiftCodeDesk, Singleton<GiftCodeDesk>)

public:
	/// A code was sent, and nothing has been heard of it since.
	bool IsAsking() const { return !asked_.empty(); }
	/// For the player: covers the screen for a fair time, or tells him that an earlier code is still open.
	void Redeem(const std::string& code);
	/// Without a word unless it brings a gift. No other code may be open.
	void Send(const std::string& code);
	Event<const std::string&> onGift; // the code that has brought one

private:
	void OnCreate() override;
	void OnAnswer(const std::string& resultJson);

	std::string asked_;
	bool isTyped_ = false; // by the player, since the start
	AwaitedAnswer reply_; // while the player waits for it
};

/// A box to type a gift code into, on the title screen and at home.
class GiftCodeBtn : public Component {
	COMPONENT(GiftCodeBtn, Component)

public:
	void OnBtnClick();

private:
	Needed<Button> submitBtn;
	Needed<InputField> giftCodeInput;
	FIELDS(submitBtn, giftCodeInput)

	void OnCreate() override;
};

/// Asks again, at the title, for codes whose answer the last start didn't live to see.
class GiftCodeReminder : public Component {
	COMPONENT(GiftCodeReminder, Component)
	void OnStart() override { Run(AskAgain()); }
	Task AskAgain();
};
