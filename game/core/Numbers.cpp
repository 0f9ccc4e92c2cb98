/*
 * Rounds and prints numbers with small tolerances that absorb binary floating-point error, and
 * fills numbered places in texts.
 */
#include "game/core/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/core/Log.h"

int CeilMul(double a, double b) {
	double product = a * b;
	// 10 * 1.1 comes out slightly above 11 in doubles; taking off about 0.000011 first lets ceil
	// return 11.
	double up = std::ceil(product - std::min(std::abs(product) * 1e-6, 0.5)); // what the product only has by rounding
	// Clamped before the cast, because converting a double outside int's range is undefined.
	return int(std::clamp(up, double(std::numeric_limits<int>::min()), double(std::numeric_limits<int>::max())));
}

std::string NumberText(double number, int decimals) {
	double unit = std::pow(10.0, decimals);
	double units = std::floor(std::abs(number) * unit * (1 + 1e-6) + 0.5); // a float's 0.145 is a bit less
	char text[400];
	char* end = std::to_chars(text, text + sizeof text, units / unit, std::chars_format::fixed, decimals).ptr;
	// -0.04 with one decimal gives 0 units, so no minus is written.
	return (number < 0 && units > 0 ? "-" : "") + std::string(text, end);
}
std::string PercentText(double share, int decimals) {
	double percent = share * 100;
	bool isWhole = std::abs(percent - std::round(percent)) < 1e-4;
	return NumberText(percent, isWhole ? 0 : decimals) + "%";
}

std::string FillText(std::string_view text, const std::vector<std::string>& values) {
	std::string filled;
	for (size_t i = 0; i < text.size(); i++) {
		size_t end = text[i] == '{' ? text.find('}', i) : text.npos;
		size_t number = 0;
		// Braces without a plain number, such as "{}" or "{name}", are copied as they are.
		if (end == text.npos || std::from_chars(&text[i] + 1, &text[end], number).ptr != &text[end] || end == i + 1) {
			filled += text[i];
			continue;
		}
		if (number >= values.size()) {
			LogError("'" + std::string(text) + "' asks for more than " + std::to_string(values.size()) + " values");
			return {};
		}
		filled += values[number];
		// Jumps to the closing brace, so inserted values are never scanned for places.
		i = end;
	}
	return filled;
}
