#include "game/actors/rules/PlayerPropManager.h"

#include <algorithm>

#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"

REGISTER_COMPONENT(PlayerPropManager)

static const std::string LevelKey = "PropLevel_";
static PlayerPropTemplate::Row Row(PropType type, int level) { return PlayerPropTemplate::Tem(ToText(type), level); }

/// Level 0 has the first row's value already, so the first upgrade leads to the second.
static int LevelAfter(int level) { return std::max(1, level) + 1; }

/// What was bought counts again after a restart, as far as the table reaches.
void PlayerPropManager::OnCreate() {
	for (PropType type : AllOf<PropType>()) {
		int bought = GamePlayerPrefs::GetInt(LevelKey + ToText(type), 0);
		for (int level = 1; level <= bought && Row(type, level); level++) levels_[type] = level;
	}
}

int PlayerPropManager::GetCurrentPropLevel(PropType type) const {
	auto it = levels_.find(type);
	return it == levels_.end() ? 0 : it->second;
}

float PlayerPropManager::GetCurrentProp(PropType type) {
	if (auto it = values_.find(type); it != values_.end()) return it->second;
	auto row = Row(type, std::max(1, GetCurrentPropLevel(type)));
	return row ? values_[type] = row->value : 0;
}
float PlayerPropManager::GetPropByLevel(PropType type, int propLevel) const {
	if (auto row = Row(type, propLevel)) return row->value;
	LogWarning("GetPropByLevel Error" + ToText(type));
	return 0;
}
PlayerPropTemplate::Row PlayerPropManager::GetNextLevelPropTem(PropType type) const {
	return Row(type, LevelAfter(GetCurrentPropLevel(type)));
}

float PlayerPropManager::PropLevelUp(PropType type) {
	float old = GetCurrentProp(type);
	int level = levels_[type] = LevelAfter(GetCurrentPropLevel(type));
	GamePlayerPrefs::SetInt(LevelKey + ToText(type), level, true);
	values_[type] = GetPropByLevel(type, level);
	EventManager::TriggerEvent(GameConstant::EVENT_PROP_LEVEL_UP);
	GameData::EngineAnalyticsCustom("propUp", {{"type", ToText(type)}, {"level", std::to_string(level)}});
	return values_[type] - old;
}
