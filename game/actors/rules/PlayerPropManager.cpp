#include "game/actors/rules/PlayerPropManager.h"

#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"

REGISTER_COMPONENT(PlayerPropManager)

static const std::string LevelKey = "PropLevel_";
static PlayerPropTemplate::Row Row(PropType type, int level) { return PlayerPropTemplate::Tem(ToText(type), level); }

/// The first row holds what the slime has before any upgrade. So upgrade n has the price of row n, and leads to the value
/// of the row after it.
static PlayerPropTemplate::Row RowReachedBy(PropType type, int level) { return Row(type, level + 1); }

/// What was bought counts again after a restart, as far as the table reaches.
void PlayerPropManager::OnCreate() {
	for (PropType type : AllOf<PropType>()) {
		int bought = GamePlayerPrefs::GetInt(LevelKey + ToText(type), 0);
		for (int level = 1; level <= bought && RowReachedBy(type, level); level++) levels_[type] = level;
	}
}

int PlayerPropManager::GetCurrentPropLevel(PropType type) const {
	auto it = levels_.find(type);
	return it == levels_.end() ? 0 : it->second;
}

float PlayerPropManager::GetCurrentProp(PropType type) {
	if (auto it = values_.find(type); it != values_.end()) return it->second;
	auto row = RowReachedBy(type, GetCurrentPropLevel(type));
	return row ? values_[type] = row->value : 0;
}
float PlayerPropManager::GetPropByLevel(PropType type, int propLevel) const {
	if (auto row = Row(type, propLevel)) return row->value;
	LogWarning("GetPropByLevel Error" + ToText(type));
	return 0;
}
PlayerPropTemplate::Row PlayerPropManager::GetNextLevelPropTem(PropType type) const {
	int next = GetCurrentPropLevel(type) + 1;
	return RowReachedBy(type, next) ? Row(type, next) : nullptr;
}

float PlayerPropManager::GetNextLevelGain(PropType type) {
	auto next = RowReachedBy(type, GetCurrentPropLevel(type) + 1);
	return next ? next->value - GetCurrentProp(type) : 0;
}

float PlayerPropManager::PropLevelUp(PropType type) {
	float old = GetCurrentProp(type);
	int level = ++levels_[type];
	GamePlayerPrefs::SetInt(LevelKey + ToText(type), level, true);
	values_.erase(type);
	EventManager::TriggerEvent(GameConstant::EVENT_PROP_LEVEL_UP);
	GameData::EngineAnalyticsCustom("propUp", {{"type", ToText(type)}, {"level", std::to_string(level)}});
	return GetCurrentProp(type) - old;
}
