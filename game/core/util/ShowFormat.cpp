/*
 * Turns a number into text by its ShowFormat, and the overload with a colour wraps that same text
 * in a tag.
 */
#include "game/core/util/ShowFormat.h"

#include "game/core/util/Numbers.h"

// The value of the other formats is itself the count of decimals, so f_int, f_float1 and f_float2
// must keep their order from 0.
std::string FormatValue(ShowFormat format, float value) {
	return format == ShowFormat::f_percent ? PercentText(value) : NumberText(value, int(format));
}
std::string FormatValue(ShowFormat format, float value, const char* color) {
	return "<color=#" + std::string(color) + ">" + FormatValue(format, value) + "</color>";
}
