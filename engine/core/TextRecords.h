#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

using TextRecords = std::vector<std::map<std::string, std::string>>;

/// Reads JSON that comes from outside: a list of objects, each plain value as a text. Nothing, and no message, when the
/// text is anything else.
std::optional<TextRecords> ReadTextRecords(std::string_view json);
