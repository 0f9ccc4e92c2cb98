#pragma once
#include <optional>
#include <string_view>

/// The float or double that a text such as "-1.5e3" stands for, the same whatever language the machine is set to. Nothing
/// when there is anything else in the text, or when the number is too large.
template <class F>
std::optional<F> NumberIn(std::string_view text);
