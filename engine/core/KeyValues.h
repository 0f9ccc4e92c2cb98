#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

/// Numbers and texts under keys, in the order in which the keys were first set, that can be written as one
/// JSON object and read back. Nothing converts: a key asked for another type than it holds gives the default.
class KeyValues {
public:
	int GetInt(std::string_view key, int otherwise = 0) const;
	float GetFloat(std::string_view key, float otherwise = 0) const;
	std::string GetString(std::string_view key, std::string_view otherwise = {}) const;
	void SetInt(std::string_view key, int value) { Set(key, value); }
	void SetFloat(std::string_view key, float value) { Set(key, double(value)); }
	void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

	bool HasKey(std::string_view key) const { return Find(key) != nullptr; }
	size_t Count() const { return entries_.size(); }
	void Clear();
	/// All of the others; under a key that both have, theirs.
	void Add(const KeyValues& others);

	/// Compact and in ASCII; floats always have a point or an exponent.
	std::string ToJson() const;
	/// Becomes what ToJson wrote. False, with one message that names `source` and nothing changed, for a text
	/// that is no JSON object.
	bool ReadJson(std::string_view json, const std::string& source);

private:
	struct Other {
		std::string json; // what no typed read accepts is written back as it was
	};
	using Value = std::variant<int, double, std::string, Other>;

	const Value* Find(std::string_view key) const;
	void Set(std::string_view key, Value value);

	struct Hash : std::hash<std::string_view> {
		using is_transparent = void;
	};
	std::vector<std::pair<std::string, Value>> entries_;
	std::unordered_map<std::string, size_t, Hash, std::equal_to<>> places_;
};
