/*
 * Calls the game's dialogs, tips and reward pop-ups with fixed sample values, one per button, with
 * dialog texts looked up by key. Some calls chain: confirming one dialog brings up a toast or
 * another dialog. The panel at the end stands apart and shows the whole course of a reward list,
 * from filling its rows to paying them out and closing.
 */
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/GainPopups.h"
#include "game/ui/widgets/PropertyTipDialog.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "game/ui/widgets/UiHelpers.h"

using GameConstant::ResType;

static std::string Say(const char* key) { return StringTemplate::TextOf(key); }

/// What the buttons of the scene "samples/interface" do; each is also an example of its call.
class InterfaceSample : public Component {
	COMPONENT(InterfaceSample, Component)

	void Ask() {
		// The callback runs on the answer, not here, so the toast comes after the dialog.
		DialogPanel::ShowDialog(Say("@Dialog:Title"), Say("@Dialog:Describe"), [this] { Toast(); }, true);
	}
	void Offer() {
		DialogPanel::ShowDialogNew(Say("DialogTitle:Title"), Say("DialogDesc:Title"), [this] { Notice(); }, true);
	}
	void Notice() { DialogPanel::ShowDialogOK(Say("Sample:Notice"), Say("DialogDesc:End02"), {}, false); }
	void Toast() { FlyTipPanel::ShowFlyTip(Say("Tip:PurchaseFailed")); }
	void SmallToast() { FlyTipPanel::ShowFlyTipSmall(Say("Tip:RewardsGot")); }
	void Tooltip() {
		// The tip needs a place, which it takes from the selected object; with nothing selected,
		// none is shown.
		if (SceneObject* at = world->Get<UiSystem>().Selected())
			PropertyTipDialog::ShowTip(Say("Learning:Swallow:Touch"), Say("Title:Name"), at->Position());
	}
	void Badges() {
		for (ResType type : {ResType::Coin, ResType::Screw, ResType::Gold, ResType::Hammer}) ResFlyTip::AddResTip(type, 3);
		ResFlyTip::AddCollectSlime();
	}
	void Shower() { ResFlyTipBig::AddResTip(ResType::Diamond, 2000); }
	void FirstKill() { FirstKillResTipPanel::ShowFirstKillPanel(1, 1); }
	void Gift() { GiftResTipPanel::ShowGift(BuilderItemType::BattleSleepBag, "20%"); }
	void Tokens() { TokenResTipPanel::ShowMainTaskReward(); }
	OPERATIONS(Ask, Offer, Notice, Toast, SmallToast, Tooltip, Badges, Shower, FirstKill, Gift, Tokens)
};
REGISTER_COMPONENT(InterfaceSample)

/// A modal panel as shops and results are built: a list from a row template, and a button that pays it out.
class RewardSamplePanel : public ModalPanel {
	COMPONENT(RewardSamplePanel, ModalPanel)

	Ref<SceneObject> list;
	Ref<Button> claimButton;
	Ref<ResPanel> counters;
	FIELDS(list, claimButton, counters)

	void OnOpen() override {
		static constexpr std::pair<ResType, int> Rewards[] = {{ResType::Coin, 120}, {ResType::Diamond, 5}, {ResType::Screw, 2}};
		// Without a list the claim button gets no handler either, so its callback can rely on the
		// list.
		if (!list) return;
		// Makes one row for each entry, so three here, the first with 120 coins. Each row is also
		// given the counters before anything can be claimed.
		Ui::FillList(*list, Rewards, [this](SceneObject& row, auto& reward) {
			row.GetComponent<ResItem>()->InitByRes(reward.first, reward.second);
			row.GetComponent<ResItem>()->SetResPanel(counters);
		});
		Ui::OnClick(claimButton, this, [this] {
			// The rows themselves hold what is paid, so they are gathered at the click and not
			// from Rewards. They pay before the panel closes, while they are still in use.
			for (ResItem* line : list->GetAllInChildren<ResItem>()) line->AddTheResAndFly(1);
			Close();
		});
	}
};
REGISTER_COMPONENT(RewardSamplePanel)
