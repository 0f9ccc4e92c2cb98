/*
 * Checks the rules that GameConfig and TimeRange work out from their tuning: weighted drops, combo
 * scores, time rewards and daily windows. The tests fill a config of their own instead of loading
 * the shipped one, so the expected numbers follow from the values written here.
 */
#include "game/data/GameConfig.h"

#include <gtest/gtest.h>

using LootObject = GameConstant::LootObject;

TEST(GameConfig, DropsFollowTheirWeights) {
	World world({});
	GameConfig config;
	EXPECT_EQ(config.GetDropRes().lootObject, LootObject::None);
	// The third value is the weight: 3, 0 and 7 add up to 10, so coins come in 3 of 10 draws.
	config.resDropWeight = {{LootObject::Coin, 3, 3, 0}, {LootObject::Card, 1, 0, 0}, {LootObject::Diamond, 1, 7, 0}};
	std::map<LootObject, int> counts;
	for (int i = 0; i < 1000; i++) counts[config.GetDropRes().lootObject]++;
	EXPECT_NEAR(counts[LootObject::Coin], 300, 60);
	EXPECT_EQ(counts[LootObject::Card], 0);
	EXPECT_EQ(counts.size(), 3u); // the zero for cards was made by the question
}

TEST(GameConfig, ScoresAndRewardsGrowInSteps) {
	GameConfig config;
	// Each full five combos add one point to the base of 10, so 14 combos give 10 + 2.
	const std::pair<int, int> scores[] = {{0, 10}, {4, 10}, {5, 11}, {9, 11}, {14, 12}};
	for (auto [combo, score] : scores) EXPECT_EQ(config.GetComboScore(combo), score) << combo;
	EXPECT_EQ(config.GetComboScoreRatio(12), 1.2f);
	config.surviveMinComboCount = 0;
	EXPECT_EQ(config.GetComboScoreRatio(12), 1);

	// The last row whose time has been reached counts: 45 seconds still get the row of 30, and 60
	// already get their own. Before the first row the bonus is 0.
	config.CrazySimulateTimeRewards = {{30, 1, 0}, {60, 2, 0}, {90, 3, 0}};
	const std::pair<int, float> bonuses[] = {{20, 0.f}, {45, 1.f}, {60, 2.f}, {500, 3.f}};
	for (auto [seconds, bonus] : bonuses) EXPECT_EQ(config.GetRewardDataByTime(seconds).timeBonus, bonus) << seconds;
}

TEST(GameConfig, WindowsOfTheDayIncludeBothEnds) {
	World world({});
	TimeRange morning{"08:00", "9:30"};
	auto at = [](int hours, int minutes) { return hours * 3600.0 + minutes * 60; };
	// The sign tells where the window lies: 1 is still to come, 0 is open, -1 is over.
	EXPECT_EQ(morning.IsTimeInRange(at(7, 59)), 1);
	EXPECT_EQ(morning.IsTimeInRange(at(8, 0)), 0);
	EXPECT_EQ(morning.IsTimeInRange(at(9, 30)), 0);
	EXPECT_EQ(morning.IsTimeInRange(at(9, 31)), -1);
	EXPECT_EQ(world.errorCount, 0);
	// A window may not run over midnight. It is reported as an error and answers 0 whatever the
	// hour asked here.
	EXPECT_EQ((TimeRange{"22:00", "02:00"}.IsTimeInRange(at(12, 0))), 0);
	EXPECT_EQ(world.errors, std::vector<std::string>{"时间区间配置错误start大于end"});
	// The hour may have one digit, but minutes need two, and nothing may stand around them.
	for (const char* text : {"0:00", "08:05", "23:59"}) EXPECT_TRUE(TimeRange::IsValidTimeFormat(text)) << text;
	for (const char* text : {"", "24:00", "8:5", "08:60", "008:00", "08:00 ", " 8:00", "8", "-1:00", "08:00:00"})
		EXPECT_FALSE(TimeRange::IsValidTimeFormat(text)) << text;
}
