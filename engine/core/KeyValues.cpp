#include "engine/core/KeyValues.h"

#include <limits>
#include <nlohmann/json.hpp>
#include <stdexcept>

using JsonTree = nlohmann::ordered_json;

static std::string Dump(const JsonTree& j) { return j.dump(-1, ' ', true, JsonTree::error_handler_t::replace); }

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
	places_.emplace(key, entries_.size());
	entries_.emplace_back(key, std::move(value));
}
void KeyValues::Clear() {
	entries_.clear();
	places_.clear();
}

int KeyValues::GetInt(std::string_view key, int otherwise) const {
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
			    if constexpr (std::is_same_v<std::decay_t<decltype(v)>, Other>)
				    return v.json;
			    else
				    return Dump(v);
		    },
		    value);
	}
	return json + '}';
}

void KeyValues::ReadJson(std::string_view json) {
	// Writing a value back goes as deep as the value does.
	auto notTooDeep = [](int depth, JsonTree::parse_event_t, JsonTree&) {
		if (depth > 100) throw std::runtime_error("nested too deeply");
		return true;
	};
	JsonTree tree = JsonTree::parse(json, notTooDeep);
	if (!tree.is_object()) throw std::runtime_error("not a JSON object");

	KeyValues read;
	for (auto& [key, j] : tree.items()) {
		if (j.is_string())
			read.Set(key, std::move(j.get_ref<std::string&>()));
		else if (j.is_number_float())
			read.Set(key, j.get<double>());
		else if (j.is_number_integer() && j == j.get<int>())
			read.Set(key, j.get<int>());
		else
			read.Set(key, Other{Dump(j)});
	}
	*this = std::move(read);
}
