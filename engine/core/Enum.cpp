#include "engine/core/Enum.h"

#include <cstdlib>

static std::string_view Trim(std::string_view s) {
	while (!s.empty() && isspace(static_cast<unsigned char>(s.front()))) s.remove_prefix(1);
	while (!s.empty() && isspace(static_cast<unsigned char>(s.back()))) s.remove_suffix(1);
	return s;
}

EnumInfo::EnumInfo(const char* name, const char* members) : name_(name) {
	std::string_view rest = members;
	int next = 0;
	while (!rest.empty()) {
		size_t comma = std::min(rest.find(','), rest.size());
		std::string_view one = rest.substr(0, comma);
		rest.remove_prefix(std::min(comma + 1, rest.size()));
		size_t equals = one.find('=');
		if (equals != one.npos) next = int(std::strtol(std::string(one.substr(equals + 1)).c_str(), nullptr, 0));
		one = Trim(one.substr(0, equals));
		if (!one.empty()) members_.push_back({std::string(one), next++});
	}
}

std::string EnumInfo::NameOf(int value) const {
	for (auto& m : members_)
		if (m.value == value) return m.name;
	return std::to_string(value);
}
std::optional<int> EnumInfo::ValueOf(std::string_view name) const {
	for (auto& m : members_)
		if (m.name == name) return m.value;
	return std::nullopt;
}
bool EnumInfo::Has(int value) const {
	for (auto& m : members_)
		if (m.value == value) return true;
	return false;
}
