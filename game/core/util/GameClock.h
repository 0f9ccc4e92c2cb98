#pragma once

// What few need to know of the clock that DateUtils asks.
namespace DateUtils {

/// Remembers this moment. After a restart of the device the clock goes by the device's own until the network tells the time,
/// and one that is up to a day behind this moment isn't believed.
void KeepLatestTime();
/// How long the game has stood still since the program started, in seconds, while the device went on: without the focus, in
/// the background, or asleep.
double GetTimeAside();
/// By how much answers of the network have set the clock ahead since the program started, in seconds.
double GetTimeCaughtUp();

} // namespace DateUtils
