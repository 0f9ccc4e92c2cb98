#pragma once
#include "game/core/GameConstant.h"

/// How many tokens of the limited event elites and bosses drop. Without an event: none.
class TokenConfig {
public:
	/// For the first endless run and the first wave run that are finished on a day.
	static constexpr int FirstMainStagePassDrop = 50, FirstPotatoStagePassDrop = 50;
	/// Prepares the drops of a run in this mode.
	static void InitByGameType(GameConstant::GameType) {}
	/// Tokens for the kill that makes it so many, after so many drops.
	static int CalculateDrop(int bossKillNumber, int dropsMade) { return (void)bossKillNumber, (void)dropsMade, 0; }
};

/// The tokens that the player has won.
class TokenGameData {
public:
	static bool CanGetToken() { return false; }
	/// Keeps them until the run is saved or ends.
	static void AddTokenDelay(int) {}
	static void ApplyTokenAdd() {}
	/// Where an event pays for the day's first run that is won. None runs yet.
	static void CheckMainStageReward() {}
	/// Those that are kept so.
	static int GetTempToken() { return 0; }
};
