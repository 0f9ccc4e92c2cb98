#pragma once
#include <string>

#include "engine/core/Enum.h"

/// How a number of the catalogues is written: "3", "3.0", "3.00", "30%".
ENUM(ShowFormat, f_int, f_float1, f_float2, f_percent)
std::string FormatValue(ShowFormat format, float value);
/// The same, wrapped in a colour tag; `color` is six hex digits.
std::string FormatValue(ShowFormat format, float value, const char* color);
