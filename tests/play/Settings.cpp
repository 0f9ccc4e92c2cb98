/*
 * Reads numbers out of template assets, so that they can be looked up by asset path and field
 * name. The first part of the name is searched for by reflection through the template's components
 * and children; the rest is followed as steps inside the JSON that was found. A skill or a card is
 * first turned into an asset path. A search that ends without a number logs an error and returns
 * NAN.
 */
#include "tests/play/Settings.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/core/World.h"
#include "game/run/rules/ItemTypes.h"

/// Null when no component has it.
static Json FindSetting(const SceneObject& object, const std::string& field) {
	// An object's own components come before its children, and a child's whole subtree before the
	// next child. The first value that isn't null wins, so a field name used twice gives the one
	// nearest to the front.
	for (const Component* c : object.Components())
		if (const FieldInfo* found = FindField(c->Type().fields(), field)) {
			Json value;
			found->type->write(found->In(c), value);
			return value;
		}
	for (const SceneObject* child : object.Children())
		if (Json value = FindSetting(*child, field); !value.is_null()) return value;
	return {};
}
static Json SettingIn(const std::string& path, const std::string& field) {
	const Template* origin = CurrentAssets().Load<Template>(path);
	return origin ? FindSetting(*origin->Original(), field) : Json();
}

/// Not a promise of something: the fight that reads it breaks.
static float Missing(const std::string& where, const std::string& field) {
	LogError(where + " has no number '" + field + "'");
	return NAN;
}

float Settings::In(const std::string& path, const std::string& field) {
	size_t dot = field.find('.');
	Json value = SettingIn(path, field.substr(0, dot));
	// For "upgradeEffectData.0.effectValue" the list is already at hand; the loop then takes place
	// 0 and its "effectValue". At the last step `end` is npos, so substr takes all that is left
	// and the loop ends.
	while (dot != field.npos) {
		size_t end = field.find('.', dot + 1);
		std::string step = field.substr(dot + 1, end - dot - 1);
		Json part = value.is_array() ? value.at(size_t(std::stoi(step))) : value.value(step, Json());
		value = std::move(part);
		dot = end;
	}
	return value.is_number() ? value.get<float>() : Missing(path, field);
}

static std::string SkillPath(const std::string& skill) { return "Prefabs/Weapon/Bullet/skill_bullet/item_skill/" + skill; }
float Settings::OfSkill(const std::string& skill, const std::string& field) { return In(SkillPath(skill), field); }

float Settings::OfCard(const std::string& card, const std::string& field) {
	// "Turret_Branch01" searches the list of "Turret"; a null list has no records and leads to
	// Missing.
	for (const Json& record : SettingIn(SkillPath(card.substr(0, card.find('_'))), "skillDataList"))
		if (record["effectType"] == int(*FromText<ItemEffectType>(card)) && record.contains(field))
			return record[field].get<float>();
	return Missing(card, field);
}
