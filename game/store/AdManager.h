#pragma once

/// Rewarded ads. An ad that was watched in advance is a credit, which the game counts as the resource Reward.
class AdManager {
public:
	/// One more credit; returns how many were ever earned.
	static int AddRewardAdCount();
	static int GetUnusedRewardAdCount();
};
