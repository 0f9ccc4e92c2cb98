#pragma once
#include "game/core/Singleton.h"

/// Plays adverts for all parts of the game. Each one that was watched is also a credit, which the game counts as the
/// resource Reward.
class AdManager : public Singleton<AdManager> {
	COMPONENT(AdManager, Singleton<AdManager>)

public:
	using Parameters = std::vector<std::pair<std::string, std::string>>;

	/// Plays an advert at the named place. `completed` runs, with true, only when it was watched to its end; it may do so
	/// scenes later, so it captures Refs. `parameters` go into the statistics.
	void ShowIncentivizedAd(const std::string& adKey, std::function<void(bool)> completed, Parameters parameters = {});
	bool IsRewardedVideoAvailable() const;
	bool IsPlayingAd = false;

	// --- Credits
	/// One more; returns how many were ever earned.
	static int AddRewardAdCount();
	static int GetRewardAdCount();
	static int GetUsedRewardAdCount();
	static int GetUnusedRewardAdCount() { return GetRewardAdCount() - GetUsedRewardAdCount(); }
	/// False, and nothing is spent, when there are too few.
	static bool UseRewardAdCount(int useCount);

	// --- Adverts without a reward
	void ShowInterstitialAd();
	void ShowBanner();
	void HideBanner();
	/// Counts one more interstitial and returns its number.
	static int GetCurrentInterAdCount();
};
