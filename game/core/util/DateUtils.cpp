#include "game/core/util/DateUtils.h"

#include <array>
#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>

#include "engine/core/BootNumber.h"
#include "engine/core/NetworkTime.h"
#include "engine/core/World.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/GameClock.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/VTUtils.h"

namespace chrono = std::chrono;
using Answer = std::shared_future<NetworkTime>;

static constexpr double SecondsADay = 86400;
static constexpr chrono::milliseconds LongestStart{300}; // from the first query on, the start waits so long for it
static constexpr double PauseBetweenQueries = 5; // s of game time
static constexpr int MostFailures = 5;
static constexpr double LongestFrame = 10; // s; after more than that the machine has slept
static constexpr const char *StartupTimeKey = "StartupTime", *StartupBootKey = "StartupBoot"; // as network time told it
static constexpr const char* LatestTimeKey = "LatestTime";

// ---- Moments

static constexpr chrono::sys_days FirstDay = chrono::year(1) / 1 / 1;

double DateTime::TimeOfDay() const { return seconds - std::floor(seconds / SecondsADay) * SecondsADay; }

std::string DateTime::DateText() const {
	chrono::year_month_day day(FirstDay + chrono::days(int(std::floor(seconds / SecondsADay))));
	return FillText("{0:D4}-{1:D2}-{2:D2}", {int(day.year()), unsigned(day.month()), unsigned(day.day())});
}
std::string DateTime::Text() const {
	std::string date = DateText();
	int time = int(TimeOfDay());
	return FillText("{0}/{1}/{2} {3:D2}:{4:D2}:{5:D2}",
	    {date.substr(5, 2), date.substr(8), date.substr(0, 4), time / 3600, time / 60 % 60, time % 60});
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
	std::array<int, 6> n{}; // three numbers are a date, six a date and a time
	size_t count = 0;
	bool yearFirst = text.find('-') == 4;
	for (const char *at = text.data(), *end = at + text.size(); at != end; count++) {
		if (count == n.size() || *at < '0' || *at > '9') return {};
		at = std::from_chars(at, end, n[count]).ptr;
		if (at == end) continue;
		char separator = count == 2 ? ' ' : count > 2 ? ':' : yearFirst ? '-' : '/';
		if (*at++ != separator || at == end) return {};
	}
	if (count != 3 && count != 6) return {};
	auto day = yearFirst ? chrono::year(n[0]) / n[1] / n[2] : chrono::year(n[2]) / n[0] / n[1];
	if (!day.ok() || int(day.year()) < 1 || int(day.year()) > 9999 || n[3] > 23 || n[4] > 59 || n[5] > 59) return {};
	double days = double((chrono::sys_days(day) - FirstDay).count());
	return DateTime{days * SecondsADay + n[3] * 3600 + n[4] * 60 + n[5]};
}

void Value<DateTime>::Read(DateTime& v, const Json& j, Loading& in) {
	std::string text;
	Value<std::string>::Read(text, j, in);
	if (auto time = DateTime::Parse(text))
		v = *time;
	else
		in.Fault("'" + text + "' is no moment like 03/07/2024 14:05:09");
}
void Value<DateTime>::Write(const DateTime& v, Json& j) { JsonOf::SetText(j, v.Text()); }

/// From seconds since 1970 in UTC to the wall clock of this place.
static DateTime LocalTime(double utc) {
	time_t whole = time_t(std::floor(utc));
	tm local{};
	localtime_r(&whole, &local);
	return {double(-FirstDay.time_since_epoch().count()) * SecondsADay + utc + double(local.tm_gmtoff)};
}

// ---- The clock

namespace {
/// Hosts that tell the time.
class TimeServers : public DataAsset {
	DATA_ASSET(TimeServers, DataAsset)

public:
	std::string chinese, elsewhere;
	FIELDS(chinese, elsewhere)
};
REGISTER_DATA_ASSET(TimeServers)

class GameClock : public WorldPart {
	double lastFrame_ = World::Current()->options.uptime();

public:
	DateTime startup; // when the device was started
	double aside = 0, caughtUp = 0; // s
	bool isNetworkTime = false, isGettingTime = false;
	int failures = 0;
	Answer first; // until the start takes it
	chrono::steady_clock::time_point firstAsked;

	GameClock() {
		bool isSameRun = GamePlayerPrefs::GetString(StartupBootKey) == Boot();
		if (isSameRun) startup = Stored(StartupTimeKey);
		if (startup == DateTime()) startup = LikelyNow() + -Uptime();
	}
	static GameClock& Get() { return World::Current()->Get<GameClock>(); }

	void Take(const NetworkTime& answer) {
		isNetworkTime = answer.error.empty();
		if (!isNetworkTime) {
			LogTrace("获取网络时间失败: " + answer.error);
			if (!failures++) LogWarning("no time server answers, so the device's clock counts: " + answer.error);
			return;
		}
		double sinceAnswer = chrono::duration<double>(chrono::steady_clock::now() - answer.arrived).count();
		DateTime before = std::exchange(startup, LocalTime(answer.utc) + (sinceAnswer - Uptime()));
		caughtUp += std::max(startup - before, 0.0);
		GamePlayerPrefs::SetString(StartupTimeKey, startup.Text());
		GamePlayerPrefs::SetString(StartupBootKey, Boot());
		DateUtils::KeepLatestTime(); // also when it was ahead
		LogTrace("获取网络时间成功: " + DateUtils::GetDateTimeNowCheckCheat().Text());
	}

	static DateTime Stored(std::string_view key) { return DateTime::Parse(GamePlayerPrefs::GetString(key)).value_or(DateTime()); }

private:
	/// The device's clock, unless it is behind the latest moment that was remembered. One that is more than a day behind is
	/// believed all the same, for then an earlier start had a wrong date; but not if it shows a time before the last that a
	/// server told: then it has no battery.
	static DateTime LikelyNow() {
		DateTime device = DateUtils::GetDeviceNow(), latest = Stored(LatestTimeKey);
		bool isDeviceRight = latest - device > SecondsADay && device >= Stored(StartupTimeKey);
		return isDeviceRight ? device : std::max(device, latest);
	}
	static double Uptime() { return World::Current()->options.uptime(); }
	static const std::string& Boot() { return World::Current()->Get<BootNumber>().text; }

	void BeginFrame() override {
		World& world = *World::Current();
		double passed = Uptime() - std::exchange(lastFrame_, Uptime());
		bool hasSlept = passed > LongestFrame;
		if (hasSlept || !world.HasFocus()) aside += std::max(passed, 0.0);
		if (!hasSlept) return;
		world.SetPaused(true); // as a phone's system would have reported it
		world.SetPaused(false);
	}
};
} // namespace

static std::string TimeServer() {
	const World::Options& options = World::Current()->options;
	if (!options.timeServer.empty() || !options.online) return options.timeServer;
	auto& servers = OneAsset<TimeServers>("settings/TimeServers");
	return VTUtils::GetLanguage() == "chinese" ? servers.chinese : servers.elsewhere;
}

/// Asks until the time is known or nobody answered five times. `asked` is a query that is under way already.
static Task KeepAsking(Answer asked) {
	GameClock& clock = GameClock::Get();
	clock.isGettingTime = true;
	do {
		if (!asked.valid()) {
			co_await Seconds(PauseBetweenQueries);
			if (clock.isNetworkTime) break;
			asked = AskNetworkTime(TimeServer());
		}
		auto answered = [&asked] { return asked.wait_for(chrono::seconds(0)) == std::future_status::ready; };
		co_await Until(answered);
		clock.Take(asked.get());
		asked = {};
	} while (!clock.isNetworkTime && clock.failures < MostFailures);
	clock.isGettingTime = false;
	clock.failures = 0;
}

namespace DateUtils {

void AskAhead() {
	GameClock& clock = GameClock::Get();
	if (clock.firstAsked != chrono::steady_clock::time_point() || TimeServer().empty()) return;
	clock.firstAsked = chrono::steady_clock::now();
	clock.first = AskNetworkTime(TimeServer());
}
void InitDate() {
	AskAhead();
	GameClock& clock = GameClock::Get();
	Answer first = std::exchange(clock.first, {});
	if (!first.valid()) return;
	if (first.wait_until(clock.firstAsked + LongestStart) == std::future_status::ready)
		clock.Take(std::exchange(first, {}).get());
	if (!clock.isNetworkTime) World::Current()->Run(KeepAsking(first));
}
void RefreshNetworkTime() {
	if (!IsGettingTime() && !TimeServer().empty()) World::Current()->Run(KeepAsking({}));
}
bool IsNetworkTime() { return GameClock::Get().isNetworkTime; }
bool IsGettingTime() { return GameClock::Get().isGettingTime; }

DateTime GetDateTimeNowCheckCheat() { return GameClock::Get().startup + World::Current()->options.uptime(); }
DateTime GetDeviceNow() { return LocalTime(World::Current()->options.deviceClock()); }
DateTime GetSystemStartupTime() { return GetDeviceNow() + -World::Current()->options.uptime(); }
std::string GetDateToday() { return GetDateTimeNowCheckCheat().DateText(); }
std::string GetDateTodayBeforeOrAfter(int days) { return (GetDateTimeNowCheckCheat() + days * SecondsADay).DateText(); }

void SaveTimeNow(std::string_view key) { GamePlayerPrefs::SetString(key, GetDateTimeNowCheckCheat().Text()); }
void KeepLatestTime() { GamePlayerPrefs::SetString(LatestTimeKey, GetDateTimeNowCheckCheat().Text(), false); }
double GetTimeAside() { return GameClock::Get().aside; }
double GetTimeCaughtUp() { return GameClock::Get().caughtUp; }
/// One that lies ahead, because the clock was wrong, is now from here on.
DateTime GetTimeByKey(std::string_view key) {
	if (GameClock::Stored(key) > GetDateTimeNowCheckCheat()) SaveTimeNow(key);
	return GameClock::Stored(key);
}

bool IsDateInRange(std::string_view date, std::string_view beginDate, std::string_view endDate) {
	auto day = DateTime::Parse(date), begin = DateTime::Parse(beginDate), end = DateTime::Parse(endDate);
	return day && begin && end && *begin <= *day && *day <= *end;
}

} // namespace DateUtils
