/*
 * Shows the farm's modal panels: the celebration of a new best slime, and two questions that hand
 * a yes or no to a callback. The celebration keeps its debt in `unpaidLevel_` and `bestBefore_`
 * until Pay settles it. Both questions go through Ask and Reply, which hold one callback at a
 * time.
 */
#include "game/farm/panels/FarmPanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Graphic.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/rules/FarmDues.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/loot/LootControl.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/ResCounters.h"

REGISTER_COMPONENT(NewSkinPanel)
REGISTER_COMPONENT(FarmQuestion)
REGISTER_COMPONENT(EggChangePanel)
REGISTER_COMPONENT(SlimeRecyclePanel)

static constexpr float NoticeFlight = 0.4f; // s
static constexpr float RecycleShare = 0.1f; // of a slime's price
static constexpr float RecycleHeight = 0.5f; // m

// ---- NewSkinPanel

void NewSkinPanel::ShowByLevel(int slimeLevel, int bestBefore) {
	// Settles a celebration that was never confirmed, before its levels are overwritten below.
	Pay();
	unpaidLevel_ = slimeLevel;
	bestBefore_ = bestBefore;
	Show();
	// A flight to the button that is still under way would pull the panel from the centre again.
	world->tweens.Kill(bgRect.Get());
	Rect::Of(*bgRect).SetPosition({0, 0});
	animator->Play("Show");
	Sound2D::PlayEffect("Audio/victory_pop");

	auto row = SlimeLevelTemplate::Tem(std::to_string(slimeLevel));
	slimeName->SetText(row && row->slimeName ? row->slimeName->text : "slimeName" + std::to_string(slimeLevel));
	levelText->SetText(FillText(StringTemplate::TextOf("@talent:txlevel"), {slimeLevel}));
	uIModelControl->ShowMergeSlime(slimeLevel);
	uIModelControl->ShowUpdateParticle();

	TavroUtils::DisableAllChildren(*resItemRootTrans);
	TavroUtils::DestoryAllChildren(*resItemRootTrans);
	// Without the template no lines appear, yet the dues are settled, as Pay works them out from
	// the levels.
	if (!resItemPrefab) return;
	for (const auto& reward : MergeResCreateSO::Instance()->RewardsUpTo(slimeLevel, bestBefore)) {
		auto* line = world->Instantiate(*resItemPrefab, {resItemRootTrans})->GetComponent<ResItem>();
		line->InitByRes(reward.resType, reward.resCount);
		line->SetResPanel(resPanel);
		resItems_.push_back(line);
	}
}

void NewSkinPanel::OnGetBtnClick() {
	// Zero means that nothing is owed, so a second click does nothing.
	if (!unpaidLevel_) return;
	Pay();
	animator->Play("Hide");
	world->tweens.Move(bgRect, skinBtnRectTrans->Position(), NoticeFlight).Ease(Ease::InQuad).Real();
	skinNewGo->SetActive(true);
}
void NewSkinPanel::Pay() {
	for (ResItem* line : std::exchange(resItems_, {})) line->AddTheResAndFly(1);
	for (const auto& reward : MergeResCreateSO::Instance()->RewardsUpTo(std::exchange(unpaidLevel_, 0), bestBefore_))
		FarmDues::Instance().Settle(reward.resType, reward.resCount);
}

// ---- Questions

void FarmQuestion::Ask(Answer answer) {
	// The new callback is stored before the old one hears no, so a question asked from within the
	// old one isn't overwritten here.
	if (Answer replaced = std::exchange(answer_, std::move(answer))) replaced(false);
	Show();
}
void FarmQuestion::Reply(bool yes) {
	// Closed and emptied before the callback runs, which may thus ask the next question.
	Close();
	if (Answer answer = std::exchange(answer_, nullptr)) answer(yes);
}

void EggChangePanel::ShowChangePanel(int oldLevel, int newLevel, Answer answer) {
	Ask(std::move(answer));
	uiEggModelControl->ShowChangeEgg(oldLevel, newLevel);
	oldLvText->SetText(FarmLevelText(oldLevel));
	newLvText->SetText(FarmLevelText(newLevel));
}

void SlimeRecyclePanel::ShowRecyclePanel(MergeSlime& slime, Answer answer) {
	// Rounded down: a price of 25 pays 2 diamonds, and one of 9 pays none.
	int price = int(float(MergeResCreateSO::Instance()->GetSlimePrice(slime.Level())) * RecycleShare);
	// Loot is thrown before the caller's answer, which may remove the slime whose position it
	// needs. If the slime is already gone, nothing is paid, but the caller still hears the answer.
	Ask([price, asked = Ref<MergeSlime>(&slime), answer = std::move(answer)](bool yes) {
		if (yes && asked)
			LootControl::ThrowResMerge(
			    GameConstant::LootObject::Diamond, Flat(asked->object->Position()) + Up * RecycleHeight, price, true);
		answer(yes);
	});
	slimeLevel->SetText(FarmLevelText(slime.Level()));
	slimeIcon->SetPicture(GameData::SkinIconPath(slime.Level()));
	diamondText->SetText(std::to_string(price));
}
