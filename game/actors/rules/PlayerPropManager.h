#pragma once
#include <map>

#include "game/core/GameConstant.h"
#include "game/core/Singleton.h"
#include "game/data/tables/EconomyTables.h"

/// The slime's attributes that coins can raise; all its bodies share them.
class PlayerPropManager : public Singleton<PlayerPropManager> {
	COMPONENT(PlayerPropManager, Singleton<PlayerPropManager>)

public:
	/// 0 when the table has no row for it.
	float GetCurrentProp(PropType type);
	float GetPropByLevel(PropType type, int propLevel) const;
	int GetCurrentPropLevel(PropType type) const;
	/// The row of the next level; null at the last one.
	PlayerPropTemplate::Row GetNextLevelPropTem(PropType type) const;
	/// What another level would add; 0 at the last one.
	float GetNextLevelGain(PropType type);
	/// Raises it by a level, which must exist; returns what was gained.
	float PropLevelUp(PropType type);

private:
	void OnCreate() override;
	std::map<PropType, float> values_;
	std::map<PropType, int> levels_;
};
