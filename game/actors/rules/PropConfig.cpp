/*
 * Works out an upgradable attribute's value from its level and looks up how it is shown.
 */
#include "game/actors/rules/PropConfig.h"

#include <algorithm>

#include "engine/render/Texture.h"

REGISTER_DATA_ASSET(PropBase)
REGISTER_DATA_ASSET(PropConfig)

float PropBase::GetValue(int level) const {
	int steps = updateLevelList.empty()
	    ? std::min(level, maxLevel)
	    : int(std::count_if(updateLevelList.begin(), updateLevelList.end(), [level](int at) { return at <= level; }));
	if (level == 0 || steps == 0) return 0;
	if (IsNormalSumFormula) return baseValue + addValue * float(steps - 1);
	int sumOfSteps = steps * (steps + 1) / 2;
	// With the defaults, level 3 gives 1 + 1 * 6 = 7, where even steps would give 1 + 1 * 2 = 3.
	return baseValue + addValue * float(sumOfSteps) + constValue * float(steps);
}

PropConfig::PropData PropConfig::GetPropData(PropType type) const {
	for (const PropData& data : propDataList)
		if (data.propType == type) return data;
	return {};
}
