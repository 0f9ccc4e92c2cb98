/*
 * Runs the panels at the end of a chapter stage, the one for a new building and the one for a
 * saved stage. Success books the reward when its panel first appears; the flying icons and running
 * counters only replay that payment, and one of several exits then leaves the scene. Failure saves
 * first, then shows a countdown that gives way to a second set of objects. Several steps are
 * called from outside, such as clicks and ChangeToState2Finish, so flags like isLeaving_ and
 * isCounting_ decide what still counts.
 */
#include "game/flow/panels/ChapterPanels.h"

#include "engine/anim/Animator.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "game/actors/LastMoment.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/VTAnalyticsCustom.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(SuccessPanel)
REGISTER_COMPONENT(SuccessGold)
REGISTER_COMPONENT(GetBuilderPanel)
REGISTER_COMPONENT(FailPanel)
REGISTER_COMPONENT(FailCountDown)
REGISTER_COMPONENT(ContinueGamePanel)

namespace {
constexpr int StageCoins = 500, StageDiamonds = 1000;
// PayoutTime has to outlast the other two together: the counters need 1 + 0.5 s, which leaves 1 s
// to read them before the scene changes.
constexpr float RewardDrainTime = 1, OwnedRiseTime = 0.5f, PayoutTime = 2.5f; // real s
constexpr float RewardIconBow = 400; // pixels
constexpr int GoldPerCoin = 10;

// A negative factor takes the reward back, as OnHomeClick does with -1. It is written to storage
// at once, so the program may end during the animation without losing it.
void PayStage(int times) {
	GameData::Instance()->AddResourceByType(ResType::Coin, StageCoins * times);
	GameData::Instance()->AddResourceByType(ResType::Diamond, StageDiamonds * times);
	GamePlayerPrefs::SaveImmediate();
}

std::string GainText(int amount) { return FillText("+{0}", {amount}); }
} // namespace

// ---- Success

void SuccessPanel::OnGameStateChange(GameState state) {
	if (state != GameState::Success) return;
	GameManager::Instance()->EndRecord();
	Appear();
}

void SuccessPanel::Book() {
	// Both balances are read before PayStage, because the panel has to start from the old amounts
	// and count up to the new ones.
	coins_ = GameData::Instance()->GetResourceByType(ResType::Coin);
	diamonds_ = GameData::Instance()->GetResourceByType(ResType::Diamond);
	MainStageManager::StageFinish();
	PayStage(1);
}

void SuccessPanel::OnEnable() {
	// The panel may be enabled more than once, but the stage is finished and paid only the first
	// time.
	if (!std::exchange(isBooked_, true)) Book();
	mCoinText->SetText(GainText(StageCoins));
	mDiamondText->SetText(GainText(StageDiamonds));
	ResCoinText->SetText(std::to_string(coins_));
	ResDiamondText->SetText(std::to_string(diamonds_));
	Ui::OfferReward(rewardBtnGo, vipRewardBtnGo);
	Sound2D::PlayEffect("Audio/victory_pop");
}

bool SuccessPanel::TakeWayOut() {
	// The first exit wins and any later one gets false. An ad can end long after its click, when
	// another button may already have been used.
	if (std::exchange(isLeaving_, true)) return false;
	for (SceneObject* button : {rewardBtnGo.Get(), homeBtnGo.Get(), vipRewardBtnGo.Get()}) button->SetActive(false);
	return true;
}

void SuccessPanel::OnHomeClick() {
	if (!TavroUtils::CanClick("Continue", 10) || !TakeWayOut()) return;
	// Going home by this button gives up the reward that Book paid; the other exits keep it.
	PayStage(-1);
	MainStageManager::ReportFinish(false);
	GoToMainBase();
}

void SuccessPanel::OnNextClick() {
	if (TavroUtils::CanClick("Continue", 10) && TakeWayOut()) ResFly(false);
}

void SuccessPanel::OnRewardClick() {
	if (!TavroUtils::CanClick("Reward", 2)) return;
	// The panel may be gone when the ad ends, hence the Ref. An ad that was not watched through
	// leaves the exits open, since TakeWayOut is not reached.
	AdManager::Instance()->ShowIncentivizedAd("mainStageReward", [self = Ref(this)](bool watched) {
		if (watched && self && self->TakeWayOut()) self->ResFly(true);
	});
}

void SuccessPanel::OnVipRewardClick() {
	if (TavroUtils::CanClick("VipReward", 2) && TakeWayOut()) ResFly(true);
}

void SuccessPanel::ResFly(bool isGoHome) {
	auto fly = [](ResType type, SceneObject* from, SceneObject* to, int icons) {
		IconFlight{from->Position(), to->Position(), RewardIconBow, 1, 2}.Start(ResLook::Of(type).FlyingIcon(), from, icons);
	};
	Sound2D::PlayEffect("Audio/order");
	// The number of icons is only for show and has nothing to do with the amount.
	fly(ResType::Coin, moneyIcoTrans, resMoneyTrans, TavroUtils::RandomInt(5, 19));
	fly(ResType::Diamond, diamondIconTrans, resDiamondTrans, TavroUtils::RandomInt(2, 9));
	CountOver(coins_, StageCoins, *mCoinText, *ResCoinText);
	CountOver(diamonds_, StageDiamonds, *mDiamondText, *ResDiamondText);
	MainStageManager::ReportFinish(isGoHome);
	auto leave = [isGoHome] {
		if (isGoHome) return GoToMainBase();
		if (LoadingScene::Loading()) return; // he has left for the title
		GameManager::Instance()->ChangeGameState(GameState::Prepare);
		GameData::SetCurrentGameType(GameType::None);
		World::Current()->LoadScene(SCENE_MAINSTAGE);
	};
	// The wait runs in real time, like the counters, so a paused or slowed game does not hold it
	// up.
	world->After(this, PayoutTime, leave).Real();
}

/// The reward runs down to nothing, then the counter rises by as much.
void SuccessPanel::CountOver(int had, int amount, Text& reward, Text& owned) {
	auto drain = [&reward](float left) { reward.SetText(GainText(int(left))); };
	// The sum is saturated so that a balance near the limit of int does not wrap. With 1200 coins
	// owned, the reward runs from +500 to +0 in 1 s, then the counter climbs from 1200 to 1700 in
	// 0.5 s.
	auto rise = [&owned, had](float gained) { owned.SetText(std::to_string(SaturatedSum(had, int(gained)))); };
	world->tweens.To(&reward, float(amount), 0, RewardDrainTime, drain).Real();
	world->tweens.To(&owned, 0, float(amount), OwnedRiseTime, rise).Delay(RewardDrainTime).Real();
}

void SuccessGold::OnCreate() {
	auto* particle = GetComponent<ParticleEffect>();
	if (particle) particle->Stopped.Add(this, [this] { LoadingScene::GotoScene(world->ActiveScene(), SCENE_LOADINGSCENE); });
}

void SuccessGold::Play(int goldNumber) {
	auto* particle = GetComponent<ParticleEffect>();
	if (!particle || particle->bursts.empty()) return LogError(object->Path() + ": needs a ParticleEffect with a burst");
	// Whole division: 250 gold gives 25 particles, and less than 10 gives none.
	particle->bursts[0].count = goldNumber / GoldPerCoin;
	particle->Play();
}

void SuccessGold::TestPlay() { Play(TavroUtils::RandomInt(5, 999)); }

// ---- A new building

void GetBuilderPanel::ShowNewBuilder(GameType gameType, std::function<void()> callback) {
	Ui::Spawn<GetBuilderPanel>("UI/Prefabs/Success/Getbuilder", World::Current()->FindObject("Common/UIRoot/CanvasUI"),
	    [gameType, callback](GetBuilderPanel& panel) { panel.Show(gameType, callback); });
}

void GetBuilderPanel::Show(GameType gameType, std::function<void()> callback) {
	// The game type's name is part of both the icon path and the text key, so a new type needs an
	// entry under each.
	Ui::SetIcon(gameTypeIcon, "UI/Texture/UITexture/newbuilder/icon_build_" + ToText(gameType), "UI/Icons/Home");
	Ui::SetText(builderNameText, [gameType] { return StringTemplate::TextOf("Getbuilder:" + ToText(gameType)); });
	endCallback_ = std::move(callback);
	Sound2D::PlayEffect("Audio/buildsuccess");
}

void GetBuilderPanel::OnOkClick() {
	if (!TavroUtils::CanClick("Hide", 0.5f)) return;
	// Moving the callback out first means that another click during the hide animation finds it
	// empty and does not call it again.
	if (auto callback = std::exchange(endCallback_, {})) callback();
	animator->SetTrigger("Hide");
}

// ---- Failure

void FailPanel::OnGameStateChange(GameState state) {
	if (state != GameState::Fail || world->ActiveScene() != SCENE_MAINSTAGE) return;
	// Saving comes before the wait in LastMoment, so companions are kept even if the program ends
	// before the panel shows.
	PlayerContainer::Instance()->SaveFollower();
	GamePlayerPrefs::SaveImmediate();
	LastMoment::Then(this, [this] { Appear(); });
	VTAnalyticsCustom::LevelFailed(GameManager::Instance()->GetCurrentStageLevel());
}

void FailPanel::OnEnable() {
	Ui::ShowAll(stage1List, isCounting_);
	Ui::ShowAll(stage2List, !isCounting_);
	leftTime_ = countDownTime;
	LastIntTime = int(countDownTime);
	// These are the temporary counts that LootRes::SumUp filled during the stage, not the player's
	// balance.
	mCoinText->SetText(GainText(GameData::Instance()->GetTempResByType(ResType::Coin)));
	mDiamondText->SetText(GainText(GameData::Instance()->GetTempResByType(ResType::Diamond)));
}

void FailPanel::OnUpdate(float dt) {
	if (!isCounting_) return;
	leftTime_ -= dt;
	mCountDownFillImage->SetFill(Clamp01(leftTime_ / countDownTime));
	if (leftTime_ <= 0) {
		isCounting_ = false;
		animator->SetTrigger("Change");
		// Both sets are visible from here until ChangeToState2Finish hides the first, so the
		// change can be animated.
		Ui::ShowAll(stage2List, true);
	} else if (int(leftTime_) < LastIntTime) {
		LastIntTime = int(leftTime_);
		countDownAnimator->SetTrigger("Change");
	}
}

void FailPanel::OnBgClick() {
	if (!isCounting_) return;
	// A click skips the rest of the current second: at 7.4 the time becomes 7 and LastIntTime 6,
	// so the next frame does not trigger a second change. In the last second the time becomes 0
	// and OnUpdate ends the count.
	leftTime_ = float(LastIntTime--);
	countDownAnimator->SetTrigger("ChangeQuick");
}

void FailPanel::ChangeToState2Finish() { Ui::ShowAll(stage1List, false); }

void FailPanel::OnHideEnd() {
	object->SetActive(false);
	// With the count off, OnUpdate does nothing, and enabling the panel again shows the second set
	// directly.
	isCounting_ = false;
}

void FailCountDown::OnTimeChange() {
	if (auto* panel = object->GetInParents<FailPanel>()) timeText->SetText(std::to_string(panel->LastIntTime + 1));
}

// ---- A saved stage

ContinueGamePanel* ContinueGamePanel::GetContinueGamePanel() { return SceneInstance<ContinueGamePanel>(); }

void ContinueGamePanel::OnContinueClick() {
	Close();
	LoadingScene::GotoScene(SCENE_MAINSTAGE_NEWSCENE, SCENE_LOADINGROCKET);
}

void ContinueGamePanel::OnGiveUpClick() {
	MainStageProgressData saved = MainStageProgressData::LoadData();
	std::string pay;
	// The config is dereferenced without a check, so IsPlayable has to come first. For a save that
	// is not playable the list stays empty, but the question is still asked.
	if (saved.IsPlayable())
		for (auto [type, amount] :
		    StageControl::Instance()->GetStageConfigByStageNo(saved.StageNo, saved.isHard)->RewardsFor(saved.PartNo))
			pay += FillText("  <sprite={0}>{1}", {ToText(type), amount});
	auto giveUp = [self = Ref(this)] {
		// The dialog can outlive this panel; if it is gone or already closed, a late yes must not
		// give up the stage.
		if (!self || !self->IsOpen()) return;
		MainStageNewManager::Instance()->GiveUpSavedStage();
		self->Close();
	};
	DialogPanel::ShowDialog(
	    StringTemplate::TextOf("@Dialog:Title"), FillText(StringTemplate::TextOf("Chapter:GiveUpAsk"), {pay}), giveUp, false);
}
