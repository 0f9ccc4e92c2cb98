#pragma once
#include <string>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"

/// The tuning of the daily token event: "Config/TokenConfig", and "Config/VipTokenConfig" for who owns the token package.
class TokenConfig : public DataAsset {
	DATA_ASSET(TokenConfig, DataAsset)

public:
	static const TokenConfig* Instance();

	/// What elites and bosses drop in one mode.
	struct TokenData {
		float baseDropProbability = 0; // before the bonus for the kills so far
		int baseDropAmount = 0; // the smallest drop
		int maxDropCount = 0; // drops in a run, after which they become rare
		int maxDropNumber = 0; // the largest drop
		int constantMaxBossAmount = 0; // the kill from which on the largest drop is possible
		FIELDS(baseDropProbability, baseDropAmount, maxDropCount, maxDropNumber, constantMaxBossAmount)
	};

	int OneDayMaxLimit = 200; // drops and bonus together
	int FirstMainStagePassDrop = 50, FirstPotatoStagePassDrop = 50; // for the day's first endless run or wave run
	int MinRewardPotatoStage = 40; // the wave that such a run must reach
	int MaxInitCount = 15; // of event days; nothing enforces it
	std::string startDate, endDate; // "2024-03-07"; both days belong to the event
	TokenData MainTokenData, PotatoTokenData;
	FIELDS(OneDayMaxLimit, FirstMainStagePassDrop, FirstPotatoStagePassDrop, MinRewardPotatoStage, MaxInitCount, startDate,
	    endDate, MainTokenData, PotatoTokenData)

	/// Prepares the drops of an endless run or a wave run; any other mode keeps those of the last one.
	static void InitByGameType(GameConstant::GameType gameType);
	/// Tokens for the kill that makes it so many, after so many drops; none before the first such run.
	static int CalculateDrop(int bossKillNumber, int dropsMade);
	/// Tells the run's drops how many tokens the day has brought so far.
	static void SetTotalDrop(int totalDrops);

	/// For tuning: rolls the drops of a whole endless run on a fresh day, and returns their sum.
	int Calculate() const;
	/// The same for a whole wave run, whose tokens are granted too.
	int CalculatePotato() const;

private:
	void OnLoad() override;
};

/// Rolls the drops of one run: the more kills, the likelier and larger; the more drops, the rarer.
struct DropCalculator {
	TokenConfig::TokenData tuning;
	int dailyLimit = 0;
	int totalDrops = 0; // tokens of the day, with those that it has rolled

	int CalculateDrop(int bossKillNumber, int dropsMade);
	float Chance(int bossKillNumber, int dropsMade) const;
	/// For a `roll` of 0 to 1.
	int Amount(int bossKillNumber, float roll) const;
};

/// The event's day: what was won and what may still be. Nothing is granted before the prize machine is built.
struct TokenGameData : GameDataBase<TokenGameData> {
	static constexpr const char* Key = "TokenGameData2";

	bool isInit = false; // the event is running today
	bool isEventClose = false; // a day outside its dates has been seen
	int initDay = 0; // days begun so far
	std::string date; // of the last of them
	int totalDrops = 0, leftDrops = 0; // booked on that day, and what remains of its limit
	bool isGetMainStageReward = false, isShowMainStageReward = false; // the day's bonus was granted, and announced
	bool isGetEndlessReward = false, isShowEndlessReward = false; // the same: both modes share one bonus
	int tempToken = 0; // dropped and not booked yet
	FIELDS(isInit, isEventClose, initDay, date, totalDrops, leftDrops, isGetMainStageReward, isShowMainStageReward,
	    isGetEndlessReward, isShowEndlessReward, tempToken)

	/// Begins the day, which only network time can do, or goes on with it.
	static void InitTokenGameDataByDay();
	static bool CanGetToken();
	/// Tokens of a run are pending until it is saved, ends or is left; the save keeps them from the drop on.
	static void AddTokenDelay(int addToken);
	/// Books those that are pending.
	static void ApplyTokenAdd();
	static int GetTempToken() { return Instance().tempToken; }
	/// Booked and pending.
	static int GetTotalDrops();
	/// Grants them at once, as far as the day's limit allows.
	static void AddToken(int addToken);

	/// An endless run was completed, or a wave run has ended: the first of the day earns the bonus.
	static void CheckMainStageReward();
	static void CheckPotatoStageReward(int finishWave);
	/// At home: announces the bonus, once.
	static void CheckShowMainStageReward();
	static void CheckShowPotatoStageReward();

	/// Lets a new limit hold for the running day.
	void ApplyLimit();

private:
	void BeginDay(const std::string& today);
	int WithinLimit(int tokens) const;
	void Book(int tokens);
	void GrantBonus(int tokens);
	bool TakeBonusTip();
};
