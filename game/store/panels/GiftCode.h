#pragma once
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
	void OnDisable() override { reply_.End(); }

	std::string asked_;
	AwaitedAnswer reply_;
};

/// Asks again, at the title, for codes whose answer the last start didn't live to see.
class GiftCodeReminder : public Component {
	COMPONENT(GiftCodeReminder, Component)

public:
	/// The player asks for one himself.
	void GiveUp() { reply_.End(), SetEnabled(false); }

private:
	void OnStart() override;
	Task AskAgain();

	std::string asked_;
	AwaitedAnswer reply_{false};
};
