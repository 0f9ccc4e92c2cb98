#pragma once
#include "game/core/Singleton.h"

/// Passes reached achievements on to the platform.
class AchievementManager : public Singleton<AchievementManager> {
	COMPONENT(AchievementManager, Singleton<AchievementManager>)

public:
	void ReachAchievement(const std::string& displayID);
	void SetSteps(const std::string& displayID, int steps);
	void AddSteps(const std::string& displayID, int steps);
};

/// Passes the wave-survival score on to the platform's leaderboard.
class LeaderboardManager : public Singleton<LeaderboardManager> {
	COMPONENT(LeaderboardManager, Singleton<LeaderboardManager>)

public:
	static constexpr const char* LeaderboardName = "potato";
	void SubmitScore(int score);
};
