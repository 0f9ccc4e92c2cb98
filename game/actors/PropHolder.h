#pragma once
#include <vector>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// The attributes of one role, by type: "Config/RoleProp/RoleProp_<Role>_<Player|Enemy>", with "_Boss" for elites
/// and bosses.
class RoleProp : public DataAsset {
	DATA_ASSET(RoleProp, DataAsset)

public:
	struct Prop {
		PropType propType = PropType::None;
		float baseValue = 0;
		float addValue = 0; // for each level above the first
		float GetValue(int level) const { return level == 0 ? 0 : baseValue + addValue * float(level - 1); }
		FIELDS(propType, baseValue, addValue)
	};

	std::vector<Prop> Props;
	FIELDS(Props)

	void OnLoad() override;
};

/// Answers an actor's attributes by type and level.
class PropHolder : public Component {
	COMPONENT(PropHolder, Component)

public:
	/// Finds the table of the actor on this object; only the first call does anything.
	void InitProp();
	float GetPropValueF(PropType type, int actorLevel, float defaultValue);
	/// Rounded to the nearest whole number, halves to the even one.
	int GetPropValueInt(PropType type, int actorLevel, int defaultValue);

private:
	Asset<RoleProp> customProp; // takes the place of the role's own table
	FIELDS(customProp)

	void OnCreate() override { InitProp(); }
	const std::vector<RoleProp::Prop>* props_ = nullptr;
	bool isInit_ = false;
};
