#pragma once

/// Points at which the game marks what happens, for a statistics service that wants more than named events:
/// `VTAnalyticsCustom::LevelStarted(level, score)`. None is attached, so they take anything and do nothing.
namespace VTAnalyticsCustom {
struct Hook {
	void operator()(const auto&...) const {}
};
inline constexpr Hook AllLevelsComplete, ContentUnlocked, HighScoreUnlocked, HintUsage, InterstitalVideoClicked, InterstitialEnd,
    InterstitialFailedToDisplay, InterstitialShowRequest, InterstitialStart, LevelComplete, LevelFailed, LevelFinish,
    LevelRestart, LevelSkipped, LevelStarted, RewardVideoClicked, RewardVideoEnd, RewardVideoFailedToDisplay,
    RewardVideoRewardReceived, RewardVideoShowRequest, RewardVideoStart, RoundComplete, RoundStarted, TrackSessions,
    TutorialComplete, UpgradePurchase, AnalyticsCustom;
} // namespace VTAnalyticsCustom
