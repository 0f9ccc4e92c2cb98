/*
 * Does arithmetic that forgives the small errors of floats, and builds texts from numbers.
 * FillText is the widest entry: it reads each place with TextPlace, lets NumberText format a
 * number by the place's pattern, and pads the result. NumberText by pattern rests on the rounding
 * of the plain one and on WithDigits for zeros and commas.
 */
#include "game/core/util/Numbers.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cmath>
#include <limits>

#include "engine/core/Faults.h"

int SaturatedSum(int a, int b) { return int(std::clamp<int64_t>(int64_t(a) + b, INT_MIN, INT_MAX)); }

int CeilMul(double a, double b) {
	double product = a * b;
	// Clamping would let NaN through, and its conversion to int is undefined.
	if (std::isnan(product)) return 0;
	// A float's 0.1 times 30 is 3.00000004; less the margin of 0.000003 it goes up to 3, not 4.
	double up = std::ceil(product - std::min(std::abs(product) * 1e-6, 0.5)); // what the product only has by rounding
	return int(std::clamp(up, double(std::numeric_limits<int>::min()), double(std::numeric_limits<int>::max())));
}

int FairRounding::Up(double number) {
	constexpr double Whole = 0.9999; // fractions add up to a little less
	int up = CeilMul(1, number);
	// CeilMul may land a little below the number, which must not count as a negative addition.
	added_ += std::max(0.0, up - number);
	// Twice 1.5 gives 2, then 1, which is 3 together. A result of 1 is never lowered to 0; the
	// surplus waits for a larger number.
	if (added_ < Whole || up <= 1) return up;
	added_ -= 1;
	return up - 1;
}

std::string NumberText(double number, int decimals) {
	decimals = std::clamp(decimals, 0, 15);
	double unit = std::pow(10.0, decimals);
	double exact = std::abs(number) * unit;
	// That float times 100 is 14.4999996; the margin lifts it over the half, so two decimals show
	// 0.15.
	double units = std::floor(exact + std::min(exact * 1e-6, 1e-3) + 0.5); // a float's 0.145 is a bit less
	char text[400];
	char* end = std::to_chars(text, text + sizeof text, units / unit, std::chars_format::fixed, decimals).ptr;
	// The sign goes when nothing is left after rounding: -0.001 with two decimals is "0.00".
	return (number < 0 && units > 0 ? "-" : "") + std::string(text, end);
}

/// Puts zeros before a number until its whole part has so many digits, and commas between its thousands.
static std::string WithDigits(std::string text, size_t digits, bool commas) {
	size_t start = text.starts_with('-'), whole = std::min(text.find('.'), text.size()) - start;
	if (whole < digits) text.insert(start, digits - whole, '0');
	// Runs from the end of the whole part to the left, so earlier inserts don't shift later
	// places. -1234567.50 becomes -1,234,567.50, and three digits get no comma.
	if (commas)
		for (size_t at = start + std::max(whole, digits); at > start + 3;) text.insert(at -= 3, 1, ',');
	return text;
}
std::string NumberText(double number, std::string_view pattern) {
	char kind = pattern.empty() ? 'G' : char(std::toupper(pattern[0]));
	int count = kind == 'D' ? 0 : 2;
	// Without digits after the letter, the count set above stays.
	if (pattern.size() > 1) std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), count);
	switch (kind) {
		case 'N': return WithDigits(NumberText(number, count), 1, true);
		case 'F': return NumberText(number, count);
		case 'D': return WithDigits(NumberText(number), size_t(count), false);
		case 'P': return WithDigits(NumberText(number * 100, count), 1, true) + "%";
		case 'G': return TextValue(number).text;
	}
	bool isPercent = pattern.ends_with('%'); // else a picture of the number: "0.00", "00", "0%"
	if (isPercent) pattern.remove_suffix(1);
	size_t digits = std::min(pattern.find('.'), pattern.size());
	// The characters after the point are the decimals: "0.0%" has one and makes 25.6% of 0.256,
	// while "00" has none.
	std::string text = NumberText(isPercent ? number * 100 : number, int(pattern.size() - std::min(digits + 1, pattern.size())));
	return WithDigits(text, digits, false) + (isPercent ? "%" : "");
}
std::string PercentText(double share, int decimals) {
	double percent = share * 100;
	bool isWhole = std::abs(percent - std::round(percent)) < 1e-4;
	return NumberText(percent, isWhole ? 0 : decimals) + "%";
}

// Works in the number's own type, so a float's 0.1 stays "0.1" and doesn't show the digits it
// would have as a double.
template <class N>
static std::string ShortestText(N value) {
	char text[64];
	return {text, std::to_chars(text, text + sizeof text, value).ptr};
}
std::string TextValue::Shortest(float value) { return ShortestText(value); }
std::string TextValue::Shortest(double value) { return ShortestText(value); }

/// One place in a text, between its braces: "1", "1,6", "1:D2", "1,6:D2".
struct TextPlace {
	size_t value = 0;
	int width = 0;
	std::string_view pattern;

	bool Read(std::string_view s) {
		// A comma counts only before the colon; one behind it belongs to the pattern.
		size_t colon = std::min(s.find(':'), s.size()), comma = std::min(s.find(','), colon);
		pattern = s.substr(std::min(colon + 1, s.size()));
		return ReadNumber(s.substr(0, comma), value) &&
		    (comma == colon || ReadNumber(s.substr(comma + 1, colon - comma - 1), width));
	}
	template <class N>
	static bool ReadNumber(std::string_view s, N& number) {
		return !s.empty() && std::from_chars(s.data(), s.data() + s.size(), number).ptr == s.data() + s.size();
	}
};

std::string FillText(std::string_view text, const std::vector<TextValue>& values) {
	std::string filled;
	for (size_t i = 0; i < text.size(); i++) {
		size_t end = text[i] == '{' ? text.find('}', i) : text.npos;
		TextPlace place;
		// A brace that opens no valid place is copied alone and the search goes on right behind
		// it, so "{{0}" with 5 gives "{5".
		if (end == text.npos || !place.Read(text.substr(i + 1, end - i - 1))) {
			filled += text[i];
			continue;
		}
		if (place.value >= values.size()) {
			std::string asks(text);
			LogFault({.file = "",
			    .text = "'" + asks + "' asks for more than " + std::to_string(values.size()) + " values",
			    .follows = true,
			    .about = asks});
			return {};
		}
		const TextValue& value = values[place.value];
		std::string piece = value.isNumber && !place.pattern.empty() ? NumberText(value.number, place.pattern) : value.text;
		size_t width = std::min(size_t(std::abs(place.width)), size_t(1000));
		// A positive width puts the spaces in front, a negative one behind: 7 in "{0,3}" is "  7",
		// in "{0,-3}" it is "7  ".
		if (piece.size() < width) piece.insert(place.width > 0 ? 0 : piece.size(), width - piece.size(), ' ');
		filled += piece;
		i = end;
	}
	return filled;
}

std::string Replaced(std::string text, std::string_view what, std::string_view with) {
	// Goes on behind the inserted text, so "a" can become "aa" without being found again.
	for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size()) text.replace(at, what.size(), with);
	return text;
}
