/*
 * Turns reports of achievements, steps and scores into trace lines in the log. Each method builds
 * a text and passes it to one shared function; nothing is stored or returned.
 */
#include "game/missions/PlatformReports.h"

#include "engine/core/Log.h"

REGISTER_COMPONENT(AchievementManager)
REGISTER_COMPONENT(LeaderboardManager)

static void ReportToPlatform(const std::string& what) { LogTrace("to the platform: " + what); }

void AchievementManager::ReachAchievement(const std::string& displayID) { ReportToPlatform("achievement " + displayID); }
void AchievementManager::SetSteps(const std::string& displayID, int steps) {
	ReportToPlatform("achievement " + displayID + " at " + std::to_string(steps));
}
// Here the number is an increase, while SetSteps reports the count reached.
void AchievementManager::AddSteps(const std::string& displayID, int steps) {
	ReportToPlatform("achievement " + displayID + " plus " + std::to_string(steps));
}
void LeaderboardManager::SubmitScore(int score) { ReportToPlatform("score " + std::to_string(score) + " on potato"); }
