#include "game/modes/city/CrazyResultPanels.h"

#include "engine/ui/Graphic.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(CrazyResultPanel)
REGISTER_COMPONENT(CrazyStageSuccessPanel)
REGISTER_COMPONENT(CrazyStageFailPanel)
REGISTER_COMPONENT(CrazyStageSimulateSuccessPanel)

static constexpr std::array CrazyRewardKinds{ResType::Coin, ResType::Diamond, ResType::Card, ResType::Screw};
static constexpr float VictoryLap = 5; // s between the win and its panel, in which the loot flies in
static constexpr float TimeCountTime = 3; // s in which a simulation's seconds are counted up
static constexpr float BonusPunchTime = 0.5f; // s

static std::string SimulateTimeText(int seconds) {
	return FillText(TavroUtils::GetString("crazysimulate:time"), {seconds / 60, seconds % 60});
}
static std::array<float, 4> SimulateRates() {
	const GameConfig& config = *GameConfig::Instance();
	return {config.secondSimulateCoin, config.secondSimulateDiamond, config.secondSimulateCard, config.secondSimulateScrew};
}
static std::array<int, 4> AmountsBetween(std::array<int, 4> from, const std::array<int, 4>& to, float share) {
	for (size_t i = 0; i < from.size(); i++) from[i] += int(double(to[i] - from[i]) * share);
	return from;
}

// ---- What all share

bool CrazyResultPanel::EndBattle() {
	if (CrazyStageManager::Instance()->CrazyBattleMode != crazyBattleMode) return false;
	CrazyStageManager::Instance()->EndSurvive();
	Ui::ShowAll(hiddenAtEnd, false);
	return true;
}

CrazyResultPanel::Amounts CrazyResultPanel::StageRewards() {
	auto& row = CrazyStageManager::Instance()->CurrentStageConfig;
	return row ? Amounts{row->coin, row->diamond, row->card} : Amounts{};
}
CrazyResultPanel::Amounts CrazyResultPanel::Balances() {
	Amounts owned;
	std::ranges::transform(
	    CrazyRewardKinds, owned.begin(), [](ResType kind) { return GameData::Instance()->GetResourceByType(kind); });
	return owned;
}

void CrazyResultPanel::WriteRewards(const Amounts& amounts, const char* format) {
	auto amount = amounts.begin();
	for (Text* line : {mCoinText, mDiamondText, mCardText, mScrewText}) Ui::SetText(line, FillText(format, {*amount++}));
}
void CrazyResultPanel::WriteBalances(const Amounts& amounts) {
	auto amount = amounts.begin();
	for (Text* chip : {ResCoinText, ResDiamondText, ResCardText, ResScrewText}) Ui::SetText(chip, std::to_string(*amount++));
}

void CrazyResultPanel::CountRewards(Amounts from, Amounts to, float delay, float seconds) {
	world->tweens.To(this, 0, 1, seconds, [=, this](float share) { WriteRewards(AmountsBetween(from, to, share)); })
	    .Delay(delay)
	    .Real();
}

void CrazyResultPanel::PayAndLeave(const Amounts& paid, float countAfter, float leaveAfter) {
	isSettled_ = true;
	Amounts before = Balances();
	for (size_t i = 0; i < paid.size(); i++)
		if (paid[i] > 0) GameData::Instance()->AddResourceByType(CrazyRewardKinds[i], paid[i]);
	CrazyStageManager::Instance()->StageFinish();
	GamePlayerPrefs::SaveImmediate();
	Sound2D::PlayEffect("Audio/order");
	world->tweens
	    .To(this, 0, 1, 0.5f,
	        [this, before, after = Balances()](float share) { WriteBalances(AmountsBetween(before, after, share)); })
	    .Delay(countAfter)
	    .Real();
	world->After(this, leaveAfter, GoToMainBase).Real();
}

// ---- The defences

void CrazyStageSuccessPanel::OnGameStateChange(GameState state) {
	if (state == GameState::Success && EndBattle()) world->After(this, VictoryLap, [this] { Show(); });
}

void CrazyStageSuccessPanel::OnOpen() {
	WriteRewards(StageRewards());
	WriteBalances(Balances());
	Sound2D::PlayEffect("Audio/victory_pop");
}

void CrazyStageSuccessPanel::OnHomeClick() {
	if (isSettled_) return;
	homeBtnGo->SetActive(false);
	CountRewards(StageRewards(), {}, 0, 1);
	PayAndLeave(StageRewards(), 1, 2.5f);
}

void CrazyStageFailPanel::OnGameStateChange(GameState state) {
	if (state == GameState::Fail && crazyBattleMode != Kind::Simulate && EndBattle()) Show();
}

void CrazyStageFailPanel::OnOpen() {
	WriteRewards(StageRewards(), "{0}");
	Sound2D::PlayEffect("Audio/levelfail");
}

void CrazyStageFailPanel::OnQuitClick() {
	if (std::exchange(isSettled_, true)) return;
	quitBtnGo->SetActive(false);
	retryBtnGo->SetActive(false);
	CrazyStageManager::Instance()->StageFail(false);
	GoToMainBase();
}

void CrazyStageFailPanel::OnRetryClick() {
	if (!std::exchange(isSettled_, true)) CrazyStageManager::Instance()->Play(crazyBattleMode);
}

// ---- The simulation

void CrazyStageSimulateSuccessPanel::OnGameStateChange(GameState state) {
	bool isOver = state == GameState::Success || (state == GameState::Fail && crazyBattleMode == Kind::Simulate);
	if (isOver && EndBattle()) Show();
}

void CrazyStageSimulateSuccessPanel::OnOpen() {
	ShowSeconds(0);
	WriteBalances(Balances());
	Ui::ShowAll(
	    {timeBonusGo, recordBonusGo, newRecordGo, homeBtnGo, rewardBtnGo, bonusRatioText->object, doubleBonusRatioText->object},
	    false);
	Sound2D::PlayEffect("Audio/victory_pop");
}

void CrazyStageSimulateSuccessPanel::ShowSeconds(int seconds) {
	std::ranges::transform(SimulateRates(), rewards_.begin(), [=](float rate) { return int(rate * float(seconds)); });
	mTimeText->SetText(SimulateTimeText(seconds));
	WriteRewards(rewards_);
}

void CrazyStageSimulateSuccessPanel::ShowRatio() {
	for (auto [text, times] : {std::pair(bonusRatioText.Get(), 1.0), {doubleBonusRatioText.Get(), 2.0}}) {
		text->object->SetActive(true);
		text->SetText(FillText("x{0}", {std::round(timeBonus_ * recordBonus_ * times * 1000) / 1000}));
	}
}

void CrazyStageSimulateSuccessPanel::PopUp(SceneObject* part) {
	part->SetActive(true);
	world->tweens.PunchScale(part, Vec3(0.3f), BonusPunchTime, 1, 1).Ease(Ease::OutSine).Real();
	Sound2D::PlayEffect("Audio/UI/count");
}

Task CrazyStageSimulateSuccessPanel::PlayTimeAni() {
	int seconds = int(CrazyStageManager::Instance()->StageTime);
	TweenRef counting =
	    world->tweens.To(this, 0, float(seconds), TimeCountTime, [this](float now) { ShowSeconds(int(now)); }).Real();
	co_await RealSeconds(TimeCountTime);
	counting.Kill();
	ShowSeconds(seconds);
	co_await PlayBonusAni(seconds);
}

Task CrazyStageSimulateSuccessPanel::PlayBonusAni(int seconds) {
	GameConfig::CrazySimulateTimeReward step = GameConfig::Instance()->GetRewardDataByTime(seconds);
	if (step.timeBonus > 1) {
		timeBonus_ = step.timeBonus;
		timeBonusText->SetText(FillText("x{0}", {timeBonus_}));
		ShowRatio();
		PopUp(timeBonusGo);
		co_await RealSeconds(BonusPunchTime);
	}
	if (step.recordBonus > 1 && seconds > GameData::Instance()->GetSimulateLastRecord()) {
		recordBonus_ = step.recordBonus;
		recordBonusText->SetText(FillText("x{0}", {recordBonus_}));
		ShowRatio();
		PopUp(newRecordGo);
		PopUp(recordBonusGo);
		co_await RealSeconds(BonusPunchTime);
	}
	canClose_ = true;
	PopUp(homeBtnGo);
	co_await RealSeconds(0.2);
	if (!isSettled_) PopUp(rewardBtnGo);
}

void CrazyStageSimulateSuccessPanel::OnHomeClick() {
	if (canClose_) ResFly(false);
}

void CrazyStageSimulateSuccessPanel::OnRewardClick() {
	if (!canClose_ || isSettled_ || !TavroUtils::CanClick("Continue", 3)) return;
	AdManager::Instance()->ShowIncentivizedAd("CrazyDouble", [self = Ref(this)](bool) {
		if (self) self->ResFly(true);
	});
}

void CrazyStageSimulateSuccessPanel::ResFly(bool isDouble) {
	if (isSettled_) return;
	Ui::ShowAll({homeBtnGo, rewardBtnGo}, false);
	Amounts paid = rewards_;
	for (int& amount : paid) amount = int(float(amount) * timeBonus_ * recordBonus_ * (isDouble ? 2.0f : 1.0f));
	float growing = paid[0] == rewards_[0] ? 0 : 1; // s
	CountRewards(rewards_, paid, 0, growing);
	CountRewards(paid, {}, growing + 0.2f, 1);
	PayAndLeave(paid, growing + 0.7f, 3);
}

/// The last, the best and the world's best simulation, with what each pays without a record's bonus.
class CrazySimulateRecord : public Component {
	COMPONENT(CrazySimulateRecord, Component)

	Needed<SceneObject> worldRecord, bestRecord, lastRecord; // rows with the texts "Time", "Coin", "Diamond" and "Card"
	FIELDS(worldRecord, bestRecord, lastRecord)

	void OnStart() override {
		int best = GameData::Instance()->GetSimulateBestRecord();
		Fill(*worldRecord.Get(), std::max(best, GameConfig::Instance()->CrazyWorldRecordTime));
		Fill(*bestRecord.Get(), best);
		Fill(*lastRecord.Get(), GameData::Instance()->GetSimulateLastRecord());
	}
	static void Fill(const SceneObject& row, int seconds) {
		Ui::SetText(TavroUtils::FindComponent<Text>(row, "Time"), seconds ? SimulateTimeText(seconds) : "--:--");
		double bonus = std::max(1.0f, GameConfig::Instance()->GetRewardDataByTime(seconds).timeBonus);
		for (size_t i = 0; i < 3; i++)
			Ui::SetText(TavroUtils::FindComponent<Text>(row, ToText(CrazyRewardKinds[i])),
			    seconds ? std::to_string(int64_t(seconds * bonus * SimulateRates()[i])) : "-");
	}
};
REGISTER_COMPONENT(CrazySimulateRecord)
