/*
 * Converts with the C library under a fixed "C" locale, so the decimal sign is always a point. The
 * unused last argument of Convert picks the function for float or double.
 */
#include "engine/core/NumberIn.h"

#include <locale.h>

#include <cmath>
#include <cstdlib>
#include <string>

static float Convert(const char* text, char** end, locale_t locale, float) { return strtof_l(text, end, locale); }
static double Convert(const char* text, char** end, locale_t locale, double) { return strtod_l(text, end, locale); }

// Not every standard library has std::from_chars for them.
template <class F>
std::optional<F> NumberIn(std::string_view text) {
	static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
	// Keeps out what strtod would also take: leading spaces, hex numbers, "inf" and "nan".
	if (text.empty() || text.find_first_not_of("+-.0123456789eE") != text.npos) return {};
	std::string ended(text);
	char* end = nullptr;
	F number = Convert(ended.c_str(), &end, plain, F());
	// "1-2" stops at the minus and is refused; 1e999 becomes infinite.
	return !*end && std::isfinite(number) ? std::optional(number) : std::nullopt;
}
template std::optional<float> NumberIn(std::string_view);
template std::optional<double> NumberIn(std::string_view);
