/*
 * Parses a JSON array of objects into string maps; malformed text yields a discarded value, which
 * fails the array check.
 */
#include "engine/core/TextRecords.h"

#include <nlohmann/json.hpp>

std::optional<TextRecords> ReadTextRecords(std::string_view json) {
	auto list = nlohmann::json::parse(json, nullptr, false);
	if (!list.is_array()) return {};
	TextRecords records;
	for (auto& item : list) {
		if (!item.is_object()) return {};
		auto& record = records.emplace_back();
		// Nested arrays and objects are skipped; null becomes "null".
		for (auto& [key, value] : item.items())
			if (value.is_primitive()) record[key] = value.is_string() ? value.get<std::string>() : value.dump();
	}
	return records;
}
