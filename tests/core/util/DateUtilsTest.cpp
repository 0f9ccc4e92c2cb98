/*
 * Dates are parsed, written and compared, and the game's own clock is checked against a pretended
 * device and a pretended time server. DateUtils works on the current World, so each test sets up
 * the device and server first, builds the World from their options and then calls InitDate. What
 * the clock knows between sittings lies in the saved preferences, which is why some tests open
 * several worlds on one folder.
 */
#include "game/core/util/DateUtils.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/core/BootNumber.h"
#include "engine/core/World.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/GameClock.h"
#include "tests/Device.h"
#include "tests/TempFolder.h"
#include "tests/TimeServer.h"

namespace {
constexpr double Noon = DeviceClock::Noon;

// Sleeps half a millisecond of real time per frame, so that an answer from the server can arrive
// between frames. It gives up silently after 5000 frames, so callers must check the result
// themselves.
void RunUntil(World& w, const std::function<bool()>& done) {
	for (int i = 0; i < 5000 && !done(); i++) {
		w.Frame(0.1f);
		usleep(500);
	}
}
} // namespace

TEST(DateTime, IsWrittenAndReadAlike) {
	DateTime t = DateTime::Parse("03/07/2024 14:05:09").value();
	EXPECT_EQ(t.Text(), "03/07/2024 14:05:09");
	EXPECT_EQ(t.DateText(), "2024-03-07");
	EXPECT_EQ(t.TimeOfDay(), 14 * 3600 + 5 * 60 + 9);
	// Subtracting dates gives seconds: 14:05:09 is 50709 s into the day, which leaves 35691 s
	// until midnight.
	EXPECT_EQ(DateTime::Parse("2024-03-08").value() - t, 86400 - t.TimeOfDay());
	EXPECT_EQ(DateTime().Text(), "01/01/0001 00:00:00");
	EXPECT_EQ(DateTime::Parse("2024-02-29 23:59:59").value() + 1, DateTime::Parse("2024-03-01"));
	for (const char* text : {"", "today", "2024-02-30", "2024-3", "2024-03-07 ", "03/07/2024 25:00:00", "2024-03-07 1:2:3:4",
	         "99999999999-03-07", "2024/03/07", "-1"})
		EXPECT_FALSE(DateTime::Parse(text)) << text;
}

TEST(DateUtils, RangesIncludeBothEnds) {
	EXPECT_TRUE(DateUtils::IsDateInRange("2024-03-01", "2024-03-01", "2024-03-07"));
	EXPECT_TRUE(DateUtils::IsDateInRange("2024-03-07", "2024-03-01", "2024-03-07"));
	EXPECT_FALSE(DateUtils::IsDateInRange("2024-03-08", "2024-03-01", "2024-03-07"));
	EXPECT_FALSE(DateUtils::IsDateInRange("2024-03-02", "soon", "2024-03-07"));
}

TEST(DateUtils, SettingTheDeviceClockMovesNothing) {
	TempFolder folder;
	DeviceClock device;
	World::Options options = device.Options();
	options.dataDir = folder.path;
	DateTime start;
	{
		World w(options);
		DateUtils::InitDate();
		start = DateUtils::GetDateTimeNowCheckCheat();
		EXPECT_EQ(start, DateUtils::GetDeviceNow());
		DateUtils::SaveTimeNow("egg");
		// The clock jumps a day without any time passing. Only the minute that follows may show in
		// the game's time.
		device.clock += 86400;
		device.Pass(60);
		EXPECT_EQ(DateUtils::GetTimeDiff(start, DateUtils::GetDateTimeNowCheckCheat()), 60);
		EXPECT_EQ(DateUtils::GetDateToday(), start.DateText());
		EXPECT_EQ(DateUtils::GetDateTodayBeforeOrAfter(-7), (start + -7 * 86400.0).DateText());
		EXPECT_EQ(DateUtils::GetTimeByKey("egg"), start);
		EXPECT_EQ(DateUtils::GetTimeByKey("no egg"), DateTime());

		GamePlayerPrefs::SetString("StartupTime", "03/07/2024 10:00:00"); // as network time left it
		// The stored start counts only for the boot it was saved under, so the current boot's text
		// goes with it.
		GamePlayerPrefs::SetString("StartupBoot", w.Get<BootNumber>().text);
	}
	World w(options);
	DateUtils::InitDate();
	EXPECT_EQ(DateUtils::GetDateTimeNowCheckCheat().Text(), "03/07/2024 10:17:40"); // 1060 s after that start
}

TEST(DateUtils, ARestartedDeviceGoesByItsClockUnlessThatIsJustBehindOrHasLostTheTime) {
	constexpr double Day = 86400;
	struct Sitting {
		double wrong; // s by which the device's clock is ahead
		bool online;
		double ahead; // s, of the game's clock
	};
	TempFolder folder;
	DeviceClock device;
	double now = Noon;
	int boot = 0;
	// Each sitting is a day after the last. In the second the clock reads half a day before the
	// time kept in the first, so the game stays at the kept time, one day behind the truth. In the
	// fifth the clock is 30 days behind and is followed. In the tenth it reads a day earlier than
	// the network time of the sixth, and the kept time, 3649 days ahead, wins.
	for (Sitting s : {Sitting{0, false, 0}, {-1.5 * Day, false, -Day}, {3650 * Day, false, 3650 * Day}, {0, false, 0},
	         {-30 * Day, false, -30 * Day}, {365 * Day, true, 0}, {0, false, 0}, {-3 * Day, false, -Day},
	         {3650 * Day, false, 3650 * Day}, {-5 * Day, false, 3649 * Day}, {0, false, 0}}) {
		SCOPED_TRACE(++boot);
		device.uptime = 50;
		device.clock = now + s.wrong;
		TimeServer server(TimeServer::At(now));
		World::Options options = device.Options();
		options.dataDir = folder.path;
		if (s.online) options.timeServer = server.Name();
		World w(options);
		// A new boot text makes each sitting a restart, so the uptime of the last one can't be
		// used to carry the time on.
		w.Get<BootNumber>().text = std::to_string(boot);
		DateUtils::InitDate();
		RunUntil(w, [&] { return DateUtils::IsNetworkTime() == s.online; });
		// Game time minus device time is ahead minus wrong, so adding wrong leaves the error
		// against the true time.
		EXPECT_NEAR(DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetDeviceNow() + s.wrong, s.ahead, 2);
		// The third sitting stamped "gift" ten years ahead. Its age starts at 0 instead of being
		// negative, and then grows normally.
		if (boot == 4) { // what the wrong clock has stamped is no year away
			EXPECT_NEAR(DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey("gift"), 0, 1);
			device.Pass(3600);
			EXPECT_NEAR(DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey("gift"), 3600, 1);
		}
		DateUtils::SaveTimeNow("gift");
		DateUtils::KeepLatestTime();
		now += Day;
	}
}

TEST(DateUtils, GoesByNetworkTime) {
	for (bool late : {false, true}) { // the second answer comes after the start went on without it
		DeviceClock device;
		TimeServer server(TimeServer::At(Noon + 500), late);
		World::Options options = device.Options();
		options.timeServer = server.Name();
		World w(options);
		DateUtils::AskAhead();
		DateUtils::InitDate();
		EXPECT_EQ(DateUtils::IsNetworkTime(), !late);
		server.Answer();
		RunUntil(w, DateUtils::IsNetworkTime);
		EXPECT_NEAR(DateUtils::GetTimeDiff(DateUtils::GetDeviceNow(), DateUtils::GetDateTimeNowCheckCheat()), 500.5, 0.4);
		EXPECT_FALSE(DateUtils::IsGettingTime());
		EXPECT_TRUE(GamePlayerPrefs::HasKey("StartupTime"));

		DateUtils::RefreshNetworkTime(); // all there is to see is that it takes a while
		EXPECT_TRUE(DateUtils::IsGettingTime());
		for (int i = 0; i < 52; i++) w.Frame(0.1f);
		EXPECT_FALSE(DateUtils::IsGettingTime());
		// The 5.2 s of frames end the refresh, and the count of 1 shows that it sent no further
		// request.
		EXPECT_EQ(server.requests, 1);
	}
}

TEST(DateUtils, BelievesOnlyATimeServer) {
	auto right = TimeServer::At(Noon + 500);
	auto with = [&](size_t at, uint8_t value) {
		auto reply = right;
		reply[at] = value;
		return reply;
	};
	auto longer = right, noStamp = right;
	longer.push_back(0);
	std::fill(noStamp.begin() + 40, noStamp.end(), 0);
	// One fault per reply: empty, a byte short, a byte long, a changed first or second byte, and a
	// stamp of zeros.
	TimeServer::Reply wrong[] = {{}, {right.begin(), right.end() - 1}, longer, with(0, 0x1B), with(1, 0), with(1, 16), noStamp};
	for (auto& reply : wrong) {
		DeviceClock device;
		TimeServer server(reply);
		World::Options options = device.Options();
		options.timeServer = server.Name();
		World w(options);
		DateUtils::InitDate();
		EXPECT_FALSE(DateUtils::IsNetworkTime());
		EXPECT_EQ(DateUtils::GetDateTimeNowCheckCheat(), DateUtils::GetDeviceNow());
		// Only the last reply is followed through all the retries. The comparison of addresses
		// works because reply refers to the array element itself.
		if (&reply != &wrong[6]) continue;
		RunUntil(w, [] { return !DateUtils::IsGettingTime(); });
		EXPECT_EQ(server.requests, 5); // then it gives up
		EXPECT_FALSE(GamePlayerPrefs::HasKey("StartupTime"));
	}
	DeviceClock device;
	// These bytes are the believable ones. Only the last flag of the server differs, and that is
	// enough for the answer to be refused.
	TimeServer server(right, false, true);
	World::Options options = device.Options();
	options.timeServer = server.Name();
	World w(options);
	DateUtils::InitDate();
	EXPECT_FALSE(DateUtils::IsNetworkTime());
}
