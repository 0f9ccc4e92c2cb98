/*
 * Ends a crazy stage, pays the player and plays the sums into the balances on screen. A change of
 * game state reaches the panels, EndBattle turns away those of another kind, and the result is
 * booked and saved before its panel opens. What follows is a show: paid_ holds what was given, so
 * Owned can work back to the earlier balances, and Leave counts up from there and goes home.
 * Payments must therefore go through Pay. A simulation may be paid a second part in ResFly, before
 * Leave reads the balances.
 */
#include "game/modes/city/CrazyResultPanels.h"

#include "engine/ui/Graphic.h"
#include "game/actors/LastMoment.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/LanguageAdapters.h"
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
// The bonus is never below 1, and the cut to a whole number comes once, at the end: 91 s at a rate
// of 0.5 with a bonus of 1.5 give 68.25, so 68.
std::array<int64_t, 4> SimulationPays(int seconds) {
	double bonus = std::max(1.0f, GameConfig::Instance()->GetRewardDataByTime(seconds).timeBonus);
	std::array<int64_t, 4> all{};
	std::ranges::transform(SimulateRates(), all.begin(), [=](float rate) { return int64_t(seconds * bonus * rate); });
	return all;
}
static std::array<int, 4> AmountsBetween(std::array<int, 4> from, const std::array<int, 4>& to, float share) {
	// The cut is towards zero, so from 100 to 50 a share of 0.25 gives 100 - 12 = 88. A share of 1
	// lands exactly on the target.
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
	// The texts stand in the order of CrazyRewardKinds, as the amounts do; one out of place would
	// show another resource's sum.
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

void CrazyResultPanel::Win(const Amounts& paid) {
	// Booked before paying, so that the save at the end of Pay covers both the result and the
	// money.
	CrazyStageManager::Instance()->StageFinish();
	Pay(paid);
}

void CrazyResultPanel::Pay(const Amounts& amounts) {
	for (size_t i = 0; i < amounts.size(); i++) {
		GameData::Instance()->AddResourceByType(CrazyRewardKinds[i], amounts[i]);
		// Added up rather than set: a simulation doubled by an advert is paid in two parts, and
		// Owned needs their sum.
		paid_[i] += amounts[i];
	}
	GamePlayerPrefs::SaveImmediate();
}

CrazyResultPanel::Amounts CrazyResultPanel::Owned() const {
	Amounts owned = Balances();
	// With 150 coins now and 50 of them paid here, this gives 100. It holds while nothing else
	// changes the balances.
	std::ranges::transform(owned, paid_, owned.begin(), std::minus());
	return owned;
}

void CrazyResultPanel::Leave(float countAfter, float leaveAfter) {
	isLeaving_ = true;
	Sound2D::PlayEffect("Audio/order");
	// Both sets of balances are read now, so a payment must come before this call. The count takes
	// 0.5 s and is seen to its end if leaveAfter is more than countAfter + 0.5.
	world->tweens
	    .To(this, 0, 1, 0.5f,
	        [this, before = Owned(), after = Balances()](float share) { WriteBalances(AmountsBetween(before, after, share)); })
	    .Delay(countAfter)
	    .Real();
	world->After(this, leaveAfter, GoToMainBase).Real();
}

// ---- The defences

void CrazyStageSuccessPanel::Decide() {
	// EndBattle would agree a second time, as it checks the kind alone; isDecided_ keeps the win
	// from being paid twice.
	if (isDecided_ || !EndBattle()) return;
	isDecided_ = true;
	Win(StageRewards());
}

void CrazyStageSuccessPanel::OnGameStateChange(GameState state) {
	if (state != GameState::Success) return;
	Decide();
	// For a battle of another kind isDecided_ stays false and the panel keeps shut. If Decide ran
	// earlier, the lap still starts here.
	if (isDecided_) world->After(this, VictoryLap, [this] { Show(); });
}

void CrazyStageSuccessPanel::EndVictoryLap() {
	if (isDecided_) Show();
}

void CrazyStageSuccessPanel::OnOpen() {
	WriteRewards(paid_);
	WriteBalances(Owned());
	Sound2D::PlayEffect("Audio/victory_pop");
}

void CrazyStageSuccessPanel::OnHomeClick() {
	if (isLeaving_) return;
	homeBtnGo->SetActive(false);
	CountRewards(paid_, {}, 0, 1);
	Leave(1, 2.5f);
}

void CrazyStageFailPanel::OnGameStateChange(GameState state) {
	// EndBattle comes last because it acts as well as tests. A failed simulation is left to the
	// simulation's panel, which takes it as a normal end.
	if (state != GameState::Fail || crazyBattleMode == Kind::Simulate || !EndBattle()) return;
	// Booked before the panel shows, so leaving the game there does not undo the loss.
	CrazyStageManager::Instance()->BookLoss();
	LastMoment::Then(this, [this] { Show(); });
}

void CrazyStageFailPanel::OnOpen() {
	WriteRewards(StageRewards(), "{0}");
	Sound2D::PlayEffect("Audio/levelfail");
}

void CrazyStageFailPanel::OnQuitClick() {
	if (std::exchange(isLeaving_, true)) return;
	quitBtnGo->SetActive(false);
	retryBtnGo->SetActive(false);
	CrazyStageManager::Instance()->StageFail(false);
	GoToMainBase();
}

void CrazyStageFailPanel::OnRetryClick() {
	if (!std::exchange(isLeaving_, true)) CrazyStageManager::Instance()->Retry();
}

// ---- The simulation

void CrazyStageSimulateSuccessPanel::OnGameStateChange(GameState state) {
	bool isOver = state == GameState::Success || (state == GameState::Fail && crazyBattleMode == Kind::Simulate);
	if (!isOver || !EndBattle()) return;
	seconds_ = int(CrazyStageManager::Instance()->StageTime);
	GameConfig::CrazySimulateTimeReward step = GameConfig::Instance()->GetRewardDataByTime(seconds_);
	timeBonus_ = std::max(1.0f, step.timeBonus);
	// Read before Win, which stores this run's seconds by way of StageFinish.
	int last = GameData::Instance()->GetSimulateLastRecord(), best = GameData::Instance()->GetSimulateBestRecord();
	// The bonus is for beating the last run, not the best: with 60 s last and 120 s best, 90 s
	// earn it, and the label turns to the "City:Better" text.
	if (seconds_ > last) recordBonus_ = std::max(1.0f, step.recordBonus);
	if (!last) recordBonusGo->GetInChildren<TextLanguageAdapter>(true)->SetKey("City:FirstBonus");
	if (seconds_ <= best) newRecordGo->GetInChildren<TextLanguageAdapter>(true)->SetKey("City:Better");
	Win(PayOf(false));
	LastMoment::Then(this, [this] { Show(); });
}

CrazyResultPanel::Amounts CrazyStageSimulateSuccessPanel::RewardsOf(int seconds) {
	Amounts rewards;
	std::ranges::transform(SimulateRates(), rewards.begin(), [=](float rate) { return int(rate * float(seconds)); });
	return rewards;
}

CrazyResultPanel::Amounts CrazyStageSimulateSuccessPanel::PayOf(bool isDouble) const {
	Amounts pay = RewardsOf(seconds_);
	// Doubling comes before the cut: 45 coins at 1.5 are 67.5, so 67, while the double is 135 and
	// not 134.
	for (int& amount : pay) amount = int(float(amount) * timeBonus_ * recordBonus_ * (isDouble ? 2.0f : 1.0f));
	return pay;
}

void CrazyStageSimulateSuccessPanel::OnOpen() {
	ShowSeconds(0);
	WriteBalances(Owned());
	Ui::ShowAll(
	    {timeBonusGo, recordBonusGo, newRecordGo, homeBtnGo, rewardBtnGo, bonusRatioText->object, doubleBonusRatioText->object},
	    false);
	Sound2D::PlayEffect("Audio/victory_pop");
}

void CrazyStageSimulateSuccessPanel::ShowSeconds(int seconds) {
	Ui::SetText(mTimeText, [seconds] { return SimulateTimeText(seconds); });
	WriteRewards(RewardsOf(seconds));
}

void CrazyStageSimulateSuccessPanel::ShowRatio(float ratio) {
	for (auto [text, times] : {std::pair(bonusRatioText.Get(), 1.0), {doubleBonusRatioText.Get(), 2.0}}) {
		text->object->SetActive(true);
		text->SetText(FillText("x{0}", {std::round(ratio * times * 1000) / 1000}));
	}
}

void CrazyStageSimulateSuccessPanel::PopUp(SceneObject* part) {
	part->SetActive(true);
	world->tweens.PunchScale(part, Vec3(0.3f), BonusPunchTime, 1, 1).Ease(Ease::OutSine).Real();
	Sound2D::PlayEffect("Audio/UI/count");
}

Task CrazyStageSimulateSuccessPanel::PlayTimeAni() {
	TweenRef counting =
	    world->tweens.To(this, 0, float(seconds_), TimeCountTime, [this](float now) { ShowSeconds(int(now)); }).Real();
	co_await RealSeconds(TimeCountTime);
	// Tween and wait may not end in the same frame; stopping the tween first keeps a late step
	// from overwriting the full time.
	counting.Kill();
	ShowSeconds(seconds_);
	co_await PlayBonusAni();
}

Task CrazyStageSimulateSuccessPanel::PlayBonusAni() {
	if (timeBonus_ > 1) {
		timeBonusText->SetText(FillText("x{0}", {timeBonus_}));
		ShowRatio(timeBonus_);
		PopUp(timeBonusGo);
		co_await RealSeconds(BonusPunchTime);
	}
	if (recordBonus_ > 1) {
		recordBonusText->SetText(FillText("x{0}", {recordBonus_}));
		// The ratio now holds both bonuses: 1.5 for the time and 2 for the record show x3 on one
		// button and x6 on the other.
		ShowRatio(timeBonus_ * recordBonus_);
		PopUp(newRecordGo);
		PopUp(recordBonusGo);
		co_await RealSeconds(BonusPunchTime);
	}
	canClose_ = true;
	PopUp(homeBtnGo);
	PopUp(rewardBtnGo);
}

void CrazyStageSimulateSuccessPanel::OnHomeClick() {
	if (canClose_) ResFly(false);
}

void CrazyStageSimulateSuccessPanel::OnRewardClick() {
	if (!canClose_ || isLeaving_ || !TavroUtils::CanClick("Continue", 3)) return;
	// The panel may be gone when the advert ends, so the callback holds a Ref and checks it.
	AdManager::Instance()->ShowIncentivizedAd("CrazyDouble", [self = Ref(this)](bool) {
		if (self) self->ResFly(true);
	});
}

void CrazyStageSimulateSuccessPanel::ResFly(bool isDouble) {
	if (isLeaving_) return;
	Ui::ShowAll({homeBtnGo, rewardBtnGo}, false);
	if (isDouble) {
		Amounts second = PayOf(true);
		// Pays only what is missing, such as 135 - 67 = 68; Pay then brings paid_ to the full 135.
		std::ranges::transform(second, paid_, second.begin(), std::minus());
		Pay(second);
	}
	Amounts rewards = RewardsOf(seconds_);
	float growing = paid_[0] == rewards[0] ? 0 : 1; // s
	// With growth the lines climb until 1 s and drain from 1.2 to 2.2 s, the balances climb from
	// 1.7 to 2.2 s, and the way home starts at 3 s. Without it all but the last come 1 s earlier.
	CountRewards(rewards, paid_, 0, growing);
	CountRewards(paid_, {}, growing + 0.2f, 1);
	Leave(growing + 0.7f, 3);
}

/// The last, the best and the world's best simulation, with what each pays without a record's bonus.
class CrazySimulateRecord : public Component {
	COMPONENT(CrazySimulateRecord, Component)

	Needed<SceneObject> worldRecord, bestRecord, lastRecord; // rows with the texts "Time", "Coin", "Diamond" and "Card"
	FIELDS(worldRecord, bestRecord, lastRecord)

	void OnStart() override {
		int best = GameData::Instance()->GetSimulateBestRecord();
		// The player's own best takes the place of the configured record once it is longer, so
		// this row never lies below the next.
		Fill(*worldRecord.Get(), std::max(best, GameConfig::Instance()->CrazyWorldRecordTime));
		Fill(*bestRecord.Get(), best);
		Fill(*lastRecord.Get(), GameData::Instance()->GetSimulateLastRecord());
	}
	static void Fill(const SceneObject& row, int seconds) {
		Ui::SetText(
		    TavroUtils::FindComponent<Text>(row, "Time"), [seconds] { return seconds ? SimulateTimeText(seconds) : "--:--"; });
		auto pays = SimulationPays(seconds);
		for (size_t i = 0; i < 3; i++)
			Ui::SetText(
			    TavroUtils::FindComponent<Text>(row, ToText(CrazyRewardKinds[i])), seconds ? std::to_string(pays[i]) : "-");
	}
};
REGISTER_COMPONENT(CrazySimulateRecord)
