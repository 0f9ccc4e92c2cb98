#include "engine/core/NumberIn.h"

#include <fast_float/fast_float.h>

#include <cmath>

// Not every standard library has std::from_chars for them.
template <class F>
std::optional<F> NumberIn(std::string_view text) {
	F number = 0;
	auto [end, error] = fast_float::from_chars(text.data(), text.data() + text.size(), number);
	bool isWhole = error == std::errc() && end == text.data() + text.size();
	return isWhole && std::isfinite(number) ? std::optional(number) : std::nullopt;
}
template std::optional<float> NumberIn(std::string_view);
template std::optional<double> NumberIn(std::string_view);
