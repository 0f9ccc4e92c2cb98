#pragma once
#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A piece of JSON that came from outside and may be anything. Asking for what isn't there gives nothing, and no message.
class JsonValue {
public:
	/// One that doesn't exist when the text is no JSON.
	static JsonValue Parse(std::string_view text);

	bool Exists() const { return value_ != nullptr; }
	bool IsList() const;
	JsonValue operator[](const std::string& member) const;
	/// Of a list.
	std::vector<JsonValue> Items() const;
	std::optional<int64_t> WholeNumber() const;
	std::optional<std::string> String() const;
	/// A string without its quotes, anything else as JSON writes it.
	std::string Text() const;

private:
	JsonValue Part(const nlohmann::json& part) const;
	std::shared_ptr<const nlohmann::json> value_; // keeps the whole document
};
