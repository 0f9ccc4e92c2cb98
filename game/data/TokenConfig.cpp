/*
 * Decides how many tokens a boss kill yields and books them against a daily limit. TokenEvent
 * holds the tuning in force and the run's DropCalculator, which InitByGameType prepares and
 * CalculateDrop rolls. TokenGameData is the player's side: InitTokenGameDataByDay opens the day,
 * tokens from AddTokenDelay wait in tempToken until ApplyTokenAdd books them, while AddToken and
 * the bonuses book at once. Waiting tokens already count towards the limit.
 */
#include "game/data/TokenConfig.h"

#include <algorithm>
#include <cmath>

#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/GainPopups.h"

REGISTER_DATA_ASSET(TokenConfig)

namespace {

constexpr float LateDropChance = 0.05f; // once a run has had its drops
constexpr int BossesOfAnEndlessRun = 10, BossesOfAWaveRun = 50; // with the elites, in a trial of the tuning

/// The tuning in force and the drops of the run. Both change over when the package is bought, also in mid-run.
struct TokenEvent {
	TokenEvent() {
		Load();
		if (IapManager* store = IapManager::Instance()) store->OnIapStatusChanged.Add([this] { OnIapStatusChanged(); });
	}
	static TokenEvent& The() { return World::Current()->Get<TokenEvent>(); }
	static bool OwnsPackage() {
		IapManager* store = IapManager::Instance();
		return store && store->IsUnlockVip(VipType::vipToken);
	}
	void Load() {
		isVip = OwnsPackage();
		config = CurrentAssets().Load<TokenConfig>(isVip ? "Config/VipTokenConfig" : "Config/TokenConfig");
		// Without the asset the built-in defaults serve, so config isn't null once Load has run.
		if (!config) config = &defaults;
	}
	void OnIapStatusChanged() {
		// Works one way: once the package's tuning is loaded, later changes of status end here.
		// Load has to come first below, since ApplyLimit reads the new limit and PrepareDrops
		// copies the new tuning.
		if (isVip || !OwnsPackage()) return;
		Load();
		TokenGameData::Instance().ApplyLimit();
		if (mode) PrepareDrops();
	}
	void PrepareDrops() { calculator = {config->*mode, config->OneDayMaxLimit, TokenGameData::GetTotalDrops()}; }

	TokenConfig defaults;
	const TokenConfig* config = nullptr;
	bool isVip = false;
	TokenConfig::TokenData TokenConfig::* mode = nullptr;
	DropCalculator calculator;
};

bool HasPrizeMachine() { return BuilderGameData::Instance().IsUnlocked(BuilderItemType::BuildingGotcha); }

// Works on its own copy of the calculator, so a trial leaves the run's total alone. A kill that
// yields 0 isn't counted as a drop.
int SumOfDrops(DropCalculator drops, int kills) {
	for (int kill = 1, dropsMade = 0; kill <= kills; kill++) dropsMade += drops.CalculateDrop(kill, dropsMade) > 0;
	return drops.totalDrops;
}

} // namespace

// ---- TokenConfig

const TokenConfig* TokenConfig::Instance() { return TokenEvent::The().config; }

void TokenConfig::OnLoad() {
	for (const std::string& day : {startDate, endDate})
		if (!DateTime::Parse(day)) Fault("'" + day + "' is no date");
	if (MainTokenData.constantMaxBossAmount <= 0 || PotatoTokenData.constantMaxBossAmount <= 0)
		Fault("constantMaxBossAmount must be above 0");
}

void TokenConfig::InitByGameType(GameConstant::GameType gameType) {
	using enum GameConstant::GameType;
	if (gameType != EndlessStage && gameType != Potato) return;
	TokenEvent& event = TokenEvent::The();
	event.mode = gameType == Potato ? &TokenConfig::PotatoTokenData : &TokenConfig::MainTokenData;
	event.PrepareDrops();
}

int TokenConfig::CalculateDrop(int bossKillNumber, int dropsMade) {
	TokenEvent& event = TokenEvent::The();
	return event.mode ? event.calculator.CalculateDrop(bossKillNumber, dropsMade) : 0;
}

void TokenConfig::SetTotalDrop(int totalDrops) { TokenEvent::The().calculator.totalDrops = totalDrops; }

int TokenConfig::Calculate() const { return SumOfDrops({MainTokenData, OneDayMaxLimit}, BossesOfAnEndlessRun); }

int TokenConfig::CalculatePotato() const {
	int tokens = SumOfDrops({PotatoTokenData, OneDayMaxLimit}, BossesOfAWaveRun);
	// Unlike Calculate, this also gives the player the tokens. The sum returned is the trial's,
	// even if the daily limit lets fewer through.
	TokenGameData::AddToken(tokens);
	return tokens;
}

// ---- DropCalculator

int DropCalculator::CalculateDrop(int bossKillNumber, int dropsMade) {
	// Rolled before the chance, so this random value is used up whether or not the kill drops
	// anything.
	int amount = Amount(bossKillNumber, World::Current()->random.Value());
	if (!TavroUtils::RandomRoll(Chance(bossKillNumber, dropsMade))) return 0;
	totalDrops += amount;
	return amount;
}

float DropCalculator::Chance(int bossKillNumber, int dropsMade) const {
	// Also covers a maxDropCount of 0, by which the last line would divide.
	if (dropsMade >= tuning.maxDropCount) return LateDropChance;
	// Kills raise the chance and drops made lower it. At kill 10 with a constantMaxBossAmount of
	// 10 this is 0.5; with half of maxDropCount used up, 0.25 is added to the base probability.
	float forKills = float(bossKillNumber) / float(std::max(1, bossKillNumber + tuning.constantMaxBossAmount));
	return std::clamp(tuning.baseDropProbability + forKills * (1 - float(dropsMade) / float(tuning.maxDropCount)), 0.0f, 1.0f);
}

int DropCalculator::Amount(int bossKillNumber, float roll) const {
	// Not capped at 1, so late kills reach maxDropNumber more easily. With a constantMaxBossAmount
	// of 10 and a maxDropNumber of 20, kill 5 and a roll of 0.5 give 5; a baseDropAmount of 8
	// lifts that to 8, and a day with only 3 left cuts it to 3.
	float scale = float(bossKillNumber) / float(std::max(1, tuning.constantMaxBossAmount));
	int amount = int(std::lrint(roll * scale * float(tuning.maxDropNumber))); // halves go to the even neighbour
	amount = amount < tuning.baseDropAmount ? tuning.baseDropAmount : std::min(amount, tuning.maxDropNumber);
	return std::max(0, std::min(amount, dailyLimit - totalDrops));
}

// ---- TokenGameData

void TokenGameData::InitTokenGameDataByDay() {
	ApplyTokenAdd(); // they belong to the day on which they fell
	TokenGameData& day = Instance();
	std::string today = DateUtils::GetDateToday();
	if (day.date != today) return day.BeginDay(today);
	if (!DateUtils::IsNetworkTime()) return;
	// A day that was already begun may have lost isInit; it gets it back once the time comes from
	// the network.
	if (!std::exchange(day.isInit, true)) day.SaveData();
	day.ApplyLimit();
}

void TokenGameData::BeginDay(const std::string& today) {
	const TokenConfig* config = TokenConfig::Instance();
	// Without network time the day isn't opened and `date` stays as it was, so the next call of
	// InitTokenGameDataByDay tries again. Outside the event's dates the event is marked closed
	// instead.
	isInit = DateUtils::IsNetworkTime() && DateUtils::IsDateInRange(today, config->startDate, config->endDate);
	if (isInit) {
		initDay++;
		date = today;
		totalDrops = 0;
		leftDrops = config->OneDayMaxLimit;
		isGetMainStageReward = isShowMainStageReward = isGetEndlessReward = isShowEndlessReward = false;
	} else if (DateUtils::IsNetworkTime()) {
		isEventClose = true;
	}
	SaveData();
}

void TokenGameData::ApplyLimit() {
	// Worked out anew from the limit in force: with 30 tokens booked, a limit raised from 50 to
	// 100 turns 20 left into 70. The result may be negative, which WithinLimit treats as nothing
	// left.
	int left = TokenConfig::Instance()->OneDayMaxLimit - std::max(0, totalDrops);
	if (isInit && std::exchange(leftDrops, left) != left) SaveData();
}

bool TokenGameData::CanGetToken() { return Instance().isInit && Instance().WithinLimit(1) > 0; }

int TokenGameData::WithinLimit(int tokens) const {
	// With 10 left and 4 waiting, a request for 8 gets 6. The 64 bits keep the subtraction from
	// overflowing. `tokens` must not be negative, as std::clamp needs ordered bounds.
	return int(std::clamp<int64_t>(int64_t(leftDrops) - tempToken, 0, tokens)); // whatever a save says
}

int TokenGameData::GetTotalDrops() { return std::max(0, SaturatedSum(Instance().totalDrops, GetTempToken())); }

void TokenGameData::AddTokenDelay(int addToken) {
	int tokens = HasPrizeMachine() ? Instance().WithinLimit(addToken) : 0;
	if (tokens == 0) return;
	// leftDrops stays untouched until the booking; WithinLimit subtracts the waiting tokens
	// itself.
	Instance().tempToken += tokens;
	Instance().SaveData();
	GamePlayerPrefs::SaveSoon();
	TokenResTipPanel::ShowBattleToken(tokens);
	EventManager::TriggerEvent(GameConstant::EVENT_RESOURCE_UPDATE_BYTYPE, GameConstant::ResType::Token);
}

void TokenGameData::ApplyTokenAdd() {
	// Emptied before Book saves, so one save holds both the cleared tempToken and the new total,
	// and the tokens can't be booked twice. The limit was already applied when they were added.
	if (int tokens = std::exchange(Instance().tempToken, 0); tokens > 0) Instance().Book(tokens);
}

void TokenGameData::AddToken(int addToken) {
	if (HasPrizeMachine()) Instance().Book(Instance().WithinLimit(addToken));
}

void TokenGameData::Book(int tokens) {
	totalDrops = SaturatedSum(totalDrops, tokens);
	leftDrops = SaturatedSum(leftDrops, -tokens);
	SaveData();
	GameData::Instance()->AddResourceByType(GameConstant::ResType::Token, tokens); // last: its listeners read the day's total
}

void TokenGameData::CheckMainStageReward() {
	if (!Instance().isGetMainStageReward) Instance().GrantBonus(TokenConfig::Instance()->FirstMainStagePassDrop);
}

void TokenGameData::CheckPotatoStageReward(int finishWave) {
	ApplyTokenAdd();
	const TokenConfig* config = TokenConfig::Instance();
	if (!Instance().isGetEndlessReward && finishWave >= config->MinRewardPotatoStage)
		Instance().GrantBonus(config->FirstPotatoStagePassDrop);
}

void TokenGameData::GrantBonus(int tokens) {
	if (!isInit || !HasPrizeMachine()) return;
	// Both flags are set together, so a day has one bonus, whichever stage earns it first. It
	// counts as taken even if the limit leaves 0 tokens. Book saves the flags.
	isGetMainStageReward = isGetEndlessReward = true;
	tokens = WithinLimit(tokens);
	GamePlayerPrefs::SetInt("TokenBonus", tokens); // for the tip
	Book(tokens);
}

void TokenGameData::CheckShowMainStageReward() {
	if (Instance().TakeBonusTip()) TokenResTipPanel::ShowMainTaskReward();
}

void TokenGameData::CheckShowPotatoStageReward() {
	if (Instance().TakeBonusTip()) TokenResTipPanel::ShowPotatoTaskReward();
}

bool TokenGameData::TakeBonusTip() {
	// Testing the main stage's flags is enough, since GrantBonus and this method set them in
	// pairs. The first caller after a bonus gets the tip, and a bonus of 0 uses it up without
	// showing it.
	if (!isInit || !isGetMainStageReward || isShowMainStageReward || !HasPrizeMachine()) return false;
	isShowMainStageReward = isShowEndlessReward = true;
	SaveData();
	return GamePlayerPrefs::GetInt("TokenBonus", 1) > 0;
}
