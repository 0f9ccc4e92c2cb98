#pragma once
#include <compare>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Reflect.h"

/// A moment by the wall clock of this place. The default, the first second of the year 1, stands for "never".
struct DateTime {
	double seconds = 0; // since the year 1 began

	auto operator<=>(const DateTime&) const = default;
	DateTime operator+(double more) const { return {seconds + more}; }
	double operator-(DateTime earlier) const { return seconds - earlier.seconds; }
	/// s since midnight
	double TimeOfDay() const;
	/// "2024-03-07"
	std::string DateText() const;
	/// "03/07/2024 14:05:09"
	std::string Text() const;
	/// Reads both, the first one also with a time; nothing for other texts.
	static std::optional<DateTime> Parse(std::string_view text);
};
/// In data and saves: its Text().
template <>
struct Value<DateTime> {
	static void Read(DateTime& v, const Json& j, Loading& in);
	static void Write(const DateTime& v, Json& j);
};

/// The clock by which cool-downs, daily offers and all work while the game is closed are measured. It goes on
/// from the moment the device was started, by network time where it can be had, so setting the device's clock
/// doesn't move it.
namespace DateUtils {

/// Sends the first query for the network time, so that it is under way while the start has other things to do.
void AskAhead();
/// Sends it unless that was done, and waits until it is 0.3 s old at most; a later answer counts just as well.
void InitDate();
/// Asks again, unless that is under way.
void RefreshNetworkTime();
/// The clock goes by network time, got since the program started.
bool IsNetworkTime();
bool IsGettingTime();

/// Now, whatever somebody does to the device's clock.
DateTime GetDateTimeNowCheckCheat();
/// Now as the device's clock shows it: for times of the day.
DateTime GetDeviceNow();
/// When the device was started, by its own clock.
DateTime GetSystemStartupTime();
/// Today as "2024-03-07", or some days from now.
std::string GetDateToday();
std::string GetDateTodayBeforeOrAfter(int days);

/// Remembers this moment under a key of the save store.
void SaveTimeNow(std::string_view key);
/// Never, when there is none.
DateTime GetTimeByKey(std::string_view key);
/// In seconds; below 0 when `after` is the earlier one.
inline double GetTimeDiff(DateTime before, DateTime after) { return after - before; }
/// All three as "2024-03-07"; both ends count as inside.
bool IsDateInRange(std::string_view date, std::string_view beginDate, std::string_view endDate);

} // namespace DateUtils
