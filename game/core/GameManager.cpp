/*
 * Guards the round's state, counts nested pauses and keeps coins and stage level in the save
 * store. The round's flags live in the world's FlowState, reached through Flow(), so static and
 * member methods share them. Leaving a scene is a pair: BeginLeaving blocks state changes and
 * takes a pause, EndLeaving lifts the block and releases pauses.
 */
#include "game/core/GameManager.h"

#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(GameManager)

// ---- The round

void GameManager::ChangeGameState(GameState next) {
	GameState now = State();
	bool wonAndLost =
	    (now == GameState::Success && next == GameState::Fail) || (now == GameState::Fail && next == GameState::Success);
	if (next == now || wonAndLost || Flow().isLeaving) return;
	// Stored before the event, so listeners that ask State() see the new state.
	Flow().state = next;
	LogTrace("ChangeGameState:" + ToText(next));
	OnGameStateChange(next);
}

void GameManager::SetStageLoading(bool loading) {
	Flow().stageLoading = loading;
	if (!loading) World::Current()->ReserveObjects();
}

void GameManager::GamePause() {
	if (Flow().pauses++ == 0) TavroUtils::TimePause();
}
void GameManager::GameResume() {
	// The check keeps the count from going below zero; time runs again only when the last pause
	// goes.
	if (IsGamePause() && --Flow().pauses == 0) TavroUtils::ResetTimeScale();
}

void GameManager::BeginLeaving() {
	Flow().isLeaving = true;
	GamePause();
}
void GameManager::EndLeaving() {
	Flow().isLeaving = false;
	SetStageLoading(false);
	// With pauses at 2 both calls count and time restarts; at 1 the second does nothing.
	for (int hold = 0; hold < 2; hold++) GameResume(); // its own, and one that it found
}

// ---- Coins and stage

int GameManager::GetCurrentCoin() const { return SavedCount("coin"); }
std::string GameManager::GetShowCoin(int coin) const { return NumberText(coin, "N0"); }

void GameManager::AddCoin(int addCoin, bool isSmooth) {
	GamePlayerPrefs::SetInt("coin", GetCurrentCoin() + addCoin);
	OnCoinChange(isSmooth);
}
bool GameManager::UseCoin(int useCoin) {
	if (GetCurrentCoin() < useCoin) return false;
	AddCoin(-useCoin, false);
	return true;
}
void GameManager::AddCoinDelaySmooth(int addCoin, float delayTime) {
	world->After(this, delayTime, [=, this] { AddCoin(addCoin, true); });
}

int GameManager::GetCurrentStageLevel() const { return SavedLevel("StageLevel"); }
void GameManager::AddStageLevel() { GamePlayerPrefs::SetInt("StageLevel", GetCurrentStageLevel() + 1); }
std::string GameManager::GetCurrentLevelName() const {
	// Levels cycle through the scenes: 3 % 2 gives GameScene1, 4 % 2 is 0 and becomes GameScene2.
	int n = GetCurrentStageLevel() % MAX_LEVEL_NUMBER;
	return "GameScene" + std::to_string(n ? n : MAX_LEVEL_NUMBER);
}
