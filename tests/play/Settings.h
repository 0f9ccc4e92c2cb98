#pragma once
#include <string>

/// Numbers that designers have set, by the fields that hold them.
namespace Settings {
/// Of the first part of a template that has such a field: "radius". A dot leads into a record, a number to a place in a list:
/// "upgradeEffectData.0.effectValue". Not a number when there is none.
float In(const std::string& path, const std::string& field);
/// The same for what lies with the items' skills: "Turret".
float OfSkill(const std::string& skill, const std::string& field);
/// What a card adds to that number of its skill: "Turret_Branch01".
float OfCard(const std::string& card, const std::string& field);
} // namespace Settings
