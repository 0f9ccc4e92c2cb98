#pragma once
// Seconds as a clock shows them. `digits` is the least width of the first number.
#include "game/core/util/Numbers.h"

/// "1:15", or "01:15"
inline std::string MinutesText(int64_t seconds, int digits = 1) {
	return FillText("{0:D" + std::to_string(digits) + "}:{1:D2}", {seconds / 60, seconds % 60});
}

/// "2:01:15", or "02:01:15"
inline std::string HoursText(int64_t seconds, int digits = 1) {
	return MinutesText(seconds / 60, digits) + FillText(":{0:D2}", {seconds % 60});
}
