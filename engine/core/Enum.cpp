/*
 * Builds an enumeration's member table from its source text and answers lookups by walking it in
 * written order, so where two members share a value, the first gives the name.
 */
#include "engine/core/Enum.h"

EnumInfo::EnumInfo(const char* name, EnumText members) : name_(name) {
	while (members.Next()) members_.push_back({std::string(members.name), members.value});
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
