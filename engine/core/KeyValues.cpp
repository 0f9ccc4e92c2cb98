/*
 * Holds the entries in a list, which gives the order, and a map from each key to its index there.
 * Values are written through Set, which keeps the two in step. ReadJson fills a separate object
 * and replaces this one only at the end, so a bad text changes nothing.
 */
#include "engine/core/KeyValues.h"

#include <nlohmann/json.hpp>

#include "engine/core/Log.h"
#include "engine/core/Reflect.h"

// Escapes what isn't ASCII, and replaces invalid UTF-8 where dump would otherwise throw.
static std::string Dump(const Json& j) { return j.dump(-1, ' ', true, Json::error_handler_t::replace); }

const KeyValues::Value* KeyValues::Find(std::string_view key) const {
	auto it = places_.find(key);
	return it == places_.end() ? nullptr : &entries_[it->second].second;
}
void KeyValues::Set(std::string_view key, Value value) {
	auto it = places_.find(key);
	if (it != places_.end()) {
		entries_[it->second].second = std::move(value);
		return;
	}
	// The size before appending is the index that the new entry gets. Entries aren't removed
	// singly, so indices hold until Clear.
	places_.emplace(key, entries_.size());
	entries_.emplace_back(key, std::move(value));
}
void KeyValues::Clear() {
	entries_.clear();
	places_.clear();
}

void KeyValues::Add(const KeyValues& others) {
	for (auto& [key, value] : others.entries_) Set(key, value);
}

int KeyValues::GetInt(std::string_view key, int otherwise) const {
	// get_if passes a null on, so a missing key and another type both end in the default.
	auto v = std::get_if<int>(Find(key));
	return v ? *v : otherwise;
}
float KeyValues::GetFloat(std::string_view key, float otherwise) const {
	auto v = std::get_if<double>(Find(key));
	return v ? float(*v) : otherwise;
}
std::string KeyValues::GetString(std::string_view key, std::string_view otherwise) const {
	auto v = std::get_if<std::string>(Find(key));
	return v ? *v : std::string(otherwise);
}

std::string KeyValues::ToJson() const {
	std::string json = "{";
	for (auto& [key, value] : entries_) {
		if (json.size() > 1) json += ',';
		json += Dump(key) + ':';
		json += std::visit(
		    [](auto& v) {
			    // This is JSON already; Dump would put it in quotes as a string.
			    if constexpr (std::is_same_v<std::decay_t<decltype(v)>, Other>)
				    return v.json;
			    else
				    return Dump(v);
		    },
		    value);
	}
	return json + '}';
}

bool KeyValues::ReadJson(std::string_view json, const std::string& source) {
	KeyValues read;
	bool isObject = false;
	auto take = [&](const Json& tree) {
		isObject = tree.is_object();
		if (!isObject) return LogError(source + ": no JSON object");
		for (auto& [key, j] : tree.items()) {
			// 2.0 is kept as a double and 2 as an int. 3000000000 doesn't survive the conversion
			// to int, so the comparison fails and it is kept as Other, like lists, objects, true
			// and null.
			if (j.is_string())
				read.SetString(key, j.get_ref<const std::string&>());
			else if (j.is_number_float())
				read.Set(key, j.get<double>());
			else if (j.is_number_integer() && j == j.get<int>())
				read.SetInt(key, j.get<int>());
			else
				read.Set(key, Other{Dump(j)});
		}
	};
	// A text can parse well and still be no object, hence the second test.
	if (!JsonOf::Parse(json, source, take) || !isObject) return false;
	*this = std::move(read);
	return true;
}
