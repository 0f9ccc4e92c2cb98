/*
 * Reads JSON from outside into one shared document and hands out pieces of it. Each piece shares
 * ownership of the whole, so it may outlive the value it was taken from. A failed parse, a missing
 * member or a wrong type gives an empty value, which can be asked again, so lookups can be
 * chained.
 */
#include "engine/core/JsonValue.h"

#include <nlohmann/json.hpp>

constexpr int DeepestJsonValue = 32; // levels; writing a value takes stack for each

JsonValue JsonValue::Parse(std::string_view text) {
	bool tooDeep = false;
	// False makes the parser drop a value; the flag is needed because what remains can still look
	// like a valid document.
	auto keep = [&](int depth, auto, auto&) { return !(tooDeep |= depth > DeepestJsonValue); };
	auto document = std::make_shared<nlohmann::json>(nlohmann::json::parse(text, keep, false));
	JsonValue whole;
	if (!tooDeep && !document->is_discarded()) whole.value_ = std::move(document);
	return whole;
}
JsonValue JsonValue::Part(const nlohmann::json& part) const {
	JsonValue made;
	// Points at the part, but counts as an owner of the whole document.
	made.value_ = {value_, &part};
	return made;
}

bool JsonValue::IsList() const { return value_ && value_->is_array(); }
JsonValue JsonValue::operator[](const std::string& member) const {
	return value_ && value_->contains(member) ? Part(value_->at(member)) : JsonValue();
}
std::vector<JsonValue> JsonValue::Items() const {
	std::vector<JsonValue> items;
	if (IsList())
		for (const nlohmann::json& item : *value_) items.push_back(Part(item));
	return items;
}

std::optional<int64_t> JsonValue::WholeNumber() const {
	if (!value_ || !value_->is_number_integer()) return {};
	// 9223372036854775808 would turn negative as an int64_t.
	if (value_->is_number_unsigned() && value_->get<uint64_t>() > uint64_t(INT64_MAX)) return {};
	return value_->get<int64_t>();
}
std::optional<std::string> JsonValue::String() const {
	return value_ && value_->is_string() ? std::optional(value_->get<std::string>()) : std::nullopt;
}
std::string JsonValue::Text() const {
	if (auto text = String()) return *text;
	return value_ ? value_->dump() : "";
}
