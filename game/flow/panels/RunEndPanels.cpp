/*
 * Carries an endless run or a main stage from its end to the result, or back into play. Losing
 * sets a one-second timer that opens the result panel, unless a revive closes the fail panel first
 * and returns the game to Playing. The endless result is booked at most once, whether by a death
 * or by its own opening, which then ends the run and shows floor, time, kills and gains.
 */
#include "game/flow/panels/RunEndPanels.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Rect.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/run/widgets/OfferCard.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/panels/UIModelControl.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(EndlessSuccessPanel)
REGISTER_COMPONENT(FailPanelNew)

static constexpr size_t OfferedBodies = 4;

void ShowResultPanel() {
	if (auto* result = SceneInstance<EndlessSuccessPanel>()) result->Show();
	if (auto* result = SceneInstance<MainStageSuccessPanel>()) result->Show();
}

// ---- The result

void EndlessSuccessPanel::OnGameStateChange(GameState state) {
	if (state == GameState::Success) Show();
}

void EndlessSuccessPanel::Book() {
	if (std::exchange(isBooked_, true)) return;
	EndlessManager& run = *EndlessManager::Instance();
	// The old record is read before StageFinish, because afterwards it could already hold this
	// run's floor, and no new record would show.
	best_ = EndlessStageControl::GetEndlessRecord(run.CurrentStageNo);
	run.StageFinish();
}

void EndlessSuccessPanel::OnOpen() {
	Book();
	EndRun();
	EndlessManager& run = *EndlessManager::Instance();
	bool won = GameManager::State() == GameState::Success, lost = GameManager::State() == GameState::Fail;
	int floor = EndlessStageControl::Instance()->TotalShowPartCountNoSpecial, seconds = int(run.stageTime);
	Ui::SetText(titleText, [=] { return TavroUtils::GetString(won ? "RunEnd:Success" : lost ? "RunEnd:Fail" : "RunEnd:Left"); });
	currentFloorText->SetText(std::to_string(floor));
	// With a best of 12 and floor 15 this says 15 and newRecordGo shows; floor 12 again is no new
	// record.
	Ui::SetText(highestFloorText, [highest = std::max(best_, floor)] {
		return FillText(TavroUtils::GetString("@MainStageTrailFailPanel:LayerHighest"), {highest});
	});
	newRecordGo->SetActive(floor > best_);
	timeText->SetText(MinutesText(seconds));
	killsText->SetText(std::to_string(TheRun().enemyKillNumber));
	bodiesText->SetText(std::to_string(TheRun().controlEnemyNumber));
	ShowGains();
	lost ? preview->ShowBeatenSlime() : preview->ShowModel(RoleType::Goobin, won);
	Sound2D::PlayEffect(lost ? "Audio/levelfail" : "Audio/victory_pop");
}

void EndlessSuccessPanel::ShowGains() {
	// A copy, so dropping the entries that aren't IsOwn leaves the run's gains in GameData
	// untouched.
	auto gains = GameData::Instance()->runGains;
	std::erase_if(gains, [](auto& gain) { return !ResLook::Of(gain.first).IsOwn(); });
	Ui::FillList(*gainList.Get(), gains, [](SceneObject& row, auto& gain) {
		Ui::SetIcon(TavroUtils::FindComponent<Image>(row, "Icon"), ResLook::Of(gain.first).Icon());
		Ui::SetText(TavroUtils::FindComponent<Text>(row, "Number"), "+" + std::to_string(gain.second));
	});
	noGainsGo->SetActive(gains.empty());
}

void EndlessSuccessPanel::OnGetClick() {
	// Checked before the rewards are added, so that a click it refuses can't pay them twice.
	if (!TavroUtils::CanClick("Continue", 10)) return;
	for (ResItem* reward : object->GetAllInChildren<ResItem>()) reward->AddTheRes(1);
	GoToMainBase();
}

// ---- A death

/// What the death has decided holds, also when nobody sees its result.
static void BookDeath() {
	if (auto* result = SceneInstance<EndlessSuccessPanel>()) result->Book();
	if (auto* result = SceneInstance<MainStageSuccessPanel>()) result->Book(false);
}

void FailPanelNew::OnGameStateChange(GameState state) {
	// A state change cancels the pending result, so going back to Playing after a revive keeps it
	// from opening over the fight.
	forwarding_.Kill();
	GameType mode = GameData::CurrentGameType();
	if (state != GameState::Fail ||
	    (mode != GameType::MainStage && mode != GameType::MainStageNew && mode != GameType::EndlessStage))
		return;
	// While this panel is open the death isn't booked here, since a revive may still undo it.
	if (!IsOpen()) BookDeath();
	forwarding_ = world->After(this, 1, [this] { OnRestartClick(); });
}

void FailPanelNew::OnRestartClick() {
	Close();
	ShowResultPanel();
}

void FailPanelNew::OnOpen() {
	Sound2D::PlayEffect("Audio/levelfail");
	const StageConfig* stage = StageControl::Instance()->CurrentStageConfig;
	rebornEnemys_ = stage ? stage->RebornEnemy : std::vector<RoleType>();
	TavroUtils::Reshuffle(rebornEnemys_);
	// Cut only after the shuffle, so that the offer is drawn from the stage's whole list and not
	// from its first four.
	rebornEnemys_.resize(std::min(rebornEnemys_.size(), OfferedBodies));
	Ui::FillList(*bodyList.Get(), rebornEnemys_,
	    [](SceneObject& slot, RoleType role) { slot.GetComponent<LevelSlot>()->Show(RoleTypeSO::CardIconPath(role), 0); });
	Ui::OfferReward(rewardRebornGo, vipRebornGo, !rebornEnemys_.empty());
	pointRectTrans->object->SetActive(!rebornEnemys_.empty());
	// One past the highest possible index, 3, so that OnUpdate(0) sees a change and marks a slot
	// before a click can read chooseIndex_.
	chooseIndex_ = OfferedBodies;
	OnUpdate(0);
}

void FailPanelNew::OnUpdate(float dt) {
	if (rebornEnemys_.empty()) return;
	sweep_ = std::fmod(sweep_ + moveSpeed * dt, 2 * pointMoveWidth);
	// sweep_ runs from 0 to twice the width and x folds it back: with width 400, 100 gives 100,
	// 400 gives 400 and 700 gives 100 again.
	float x = pointMoveWidth - std::abs(sweep_ - pointMoveWidth);
	pointRectTrans->SetPosition({x, pointRectTrans->Position().y});
	// At the far end, 400 with images 100 wide, the division gives 4, so it is held to the last
	// body.
	size_t index = std::min(size_t(x / oneImageWidth), rebornEnemys_.size() - 1);
	if (std::exchange(chooseIndex_, index) == index) return;
	for (LevelSlot* slot : bodyList->GetAllInChildren<LevelSlot>())
		slot->SetChosen(size_t(slot->object->SiblingIndex()) == index);
	for (Image* icon : {chooseIconImage.Get(), vipChooseIconImage.Get()})
		icon->SetPicture(RoleTypeSO::CardIconPath(rebornEnemys_[index]));
}

void FailPanelNew::OnRebornClick() {
	if (rebornEnemys_.empty() || !TavroUtils::CanClick("Restart", 2)) return;
	// The body is copied at the click, as the pointer may sweep on before the callback runs.
	AdManager::Instance()->ShowIncentivizedAd("reborn", [self = Ref(this), body = rebornEnemys_[chooseIndex_]](bool) {
		if (self) self->Revive(body);
	});
}

void FailPanelNew::OnVipRebornClick() {
	if (!rebornEnemys_.empty() && TavroUtils::CanClick("Restart", 2)) Revive(rebornEnemys_[chooseIndex_]);
}

void FailPanelNew::Revive(RoleType body) {
	// The panel can have closed before the advert's callback, by going on to the result or by
	// another revive; that decision then stands.
	if (!IsOpen()) return;
	Close();
	GameData::EngineAnalyticsCustom("Reborn",
	    {{"place", MainStageNewManager::Instance()->GetCurrentStagePart()}, {"GameType", ToText(GameData::CurrentGameType())}});
	if (GameData::CurrentGameType() == GameConstant::GameType::MainStageNew) {
		auto* stage = MainStageNewManager::Instance();
		int level = GameReportManager::GetModeLevel(stage->CurrentStageNo, StageControl::CurrentPartNo(), stage->IsHard);
		GameReportManager::Instance()->ReportGameRevive(level, 0);
	}
	Sound2D::PlayEffect("Audio/rebirth");
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	PlayerContainer::Instance()->MasterPlayer->Reborn(ToText(body));
}
