/*
 * Hands achievements, their steps and the score on to GameApplication unchanged, and keeps no
 * record of them, so a repeated call is passed on again.
 */
#include "game/missions/rules/PlatformReports.h"

#include "game/core/GameApplication.h"

REGISTER_COMPONENT(AchievementManager)
REGISTER_COMPONENT(LeaderboardManager)

void AchievementManager::ReachAchievement(const std::string& displayID) {
	GameApplication::Instance()->ReachAchievement(displayID);
}
void AchievementManager::SetSteps(const std::string& displayID, int steps) {
	GameApplication::Instance()->SetSteps(displayID, steps);
}
void AchievementManager::AddSteps(const std::string& displayID, int steps) {
	GameApplication::Instance()->AddSteps(displayID, steps);
}

// The name is fixed: all scores go to one board.
void LeaderboardManager::SubmitScore(int score) { GameApplication::Instance()->SubmitScore(LeaderboardName, score); }
