#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/util/ShowFormat.h"

class Texture;

/// An attribute that grows with upgrades, as panels show it.
class PropBase : public DataAsset {
	DATA_ASSET(PropBase, DataAsset)

public:
	PropType propType = PropType::None;
	float baseValue = 1, addValue = 1, constValue = 0;
	int maxLevel = 20;
	std::vector<int> updateLevelList; // it grows only at these levels; none: at each up to maxLevel
	bool IsNormalSumFormula = false; // by even steps; else each is larger than the last
	FIELDS(propType, baseValue, addValue, constValue, maxLevel, updateLevelList, IsNormalSumFormula)

	float GetValue(int level) const;
};

/// Which attributes are shown to the player, and how.
class PropConfig : public DataAsset {
	DATA_ASSET(PropConfig, DataAsset)

public:
	struct PropData {
		PropType propType = PropType::None;
		std::string ShowNameKey;
		Asset<Texture> icon;
		ShowFormat showFormat = ShowFormat::f_int;
		FIELDS(propType, ShowNameKey, icon, showFormat)
	};
	std::vector<PropData> propDataList;
	FIELDS(propDataList)

	static PropConfig* Instance() { return &OneAsset<PropConfig>("Config/PropConfig"); }
	/// One with type None for an attribute that isn't shown.
	PropData GetPropData(PropType type) const;
	bool IsPropNeedShow(PropType type) const { return GetPropData(type).propType != PropType::None; }
};
