/*
 * Checks the parts of GameData that depend on the clock: the city's hit points and repair, and the
 * daily windows for free play. The fixture owns the time, so a test moves it by adding to one
 * variable and then asks GameData again. Windows are written into the loaded tuning relative to
 * the current hour.
 */
#include <gtest/gtest.h>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"

namespace {
class GameDataCity : public testing::Test {
protected:
	// Device clock and uptime both read this value, so adding to it moves them together. Uptime
	// starts at 100,000 seconds.
	double now = 1'790'000'000; // some afternoon in 2026
	World world{{.deviceClock = [this] { return now; }, .uptime = [this] { return now - 1'789'900'000; }}};
	GameConfig& config = const_cast<GameConfig&>(*GameConfig::Instance());
	GameData& data = *GameData::Instance();
	GameDataCity() { DateUtils::InitDate(); }
	/// "HH:mm", so many hours from now.
	std::string In(double hours) {
		// Clamping keeps the window inside today, because a start later than its end is refused.
		// The upper bound 23.99 comes out as "23:59".
		double time = std::clamp(DateUtils::GetDeviceNow().TimeOfDay() / 3600 + hours, 0.0, 23.99);
		char text[8];
		snprintf(text, sizeof text, "%02d:%02d", int(time), int(time * 60) % 60);
		return text;
	}
};
} // namespace

TEST_F(GameDataCity, HitPointsStayWithinTheWalls) {
	EXPECT_EQ(data.GetCityHp(), 3);
	data.SetCityHp(7);
	EXPECT_EQ(data.GetCityHp(), 3);
	// One check gives back one point, but only while the city still stands, as the next step shows
	// with 0.
	data.SetCityHp(1);
	data.CheckRestoreCityHp();
	EXPECT_EQ(data.GetCityHp(), 2);
	data.SetCityHp(-2);
	data.CheckRestoreCityHp();
	EXPECT_EQ(data.GetCityHp(), 0) << "a fallen city needs repair";
}

TEST_F(GameDataCity, ABrokenCityRepairsItselfInTime) {
	data.SetCityHp(0);
	data.CityBroken();
	// One second before the repair time the city is still broken, and one second after it may be
	// repaired.
	now += config.buildRepairTime - 1;
	EXPECT_TRUE(data.CheckCityBroken(false));
	now += 2;
	EXPECT_TRUE(data.CheckCityBroken(true)) << "who only asks repairs nothing";
	EXPECT_FALSE(data.CheckCityBroken(false));
	EXPECT_EQ(data.GetCityHp(), 3);
}

TEST_F(GameDataCity, EachWindowIsPlayedOnceADay) {
	data.SetNoFreeSimulate();
	EXPECT_FALSE(data.CheckFreeSimulate()) << "there is no window";
	// The first window is over right after midnight and the second is open now, so the index 1
	// below means the current one.
	config.timeRangeList = {{"00:00", "00:00"}, {In(-1), In(1)}};
	EXPECT_EQ(data.GetCurrentTimeRange().endTime, In(1));
	EXPECT_TRUE(data.CheckFreeSimulate());
	data.SetNoFreeSimulate();
	EXPECT_FALSE(data.CheckFreeSimulate());
	data.FinishCurrentTimeRange(1, false);
	data.HideOutsidePanel(1);
	EXPECT_EQ(data.GetFinishTimeRangeState(0), 0);
	EXPECT_EQ(data.GetFinishTimeRangeState(1), -1);
	EXPECT_TRUE(data.CheckShowOutsidePanel(0) && !data.CheckShowOutsidePanel(1));

	DateTime today = DateUtils::GetDeviceNow();
	EXPECT_EQ(config.timeRangeList[0].IsDateTimeInRange(today), -1);
	EXPECT_EQ(config.timeRangeList[1].IsDateTimeInRange(today), 0);
	// The window belongs to today's date: the same hour yesterday lies before it, not inside it.
	EXPECT_EQ(config.timeRangeList[1].IsDateTimeInRange(today + -24 * 3600.0), 1);
	EXPECT_EQ(data.CountPassedTimeRanges(today, today + 24 * 3600.0), 3) << "now, and both of tomorrow";

	now += 24 * 3600;
	EXPECT_TRUE(data.CheckFreeSimulate() && data.GetFinishTimeRangeState(1) == 0) << "a new day";
}
