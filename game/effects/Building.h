#pragma once
#include "engine/core/World.h"

/// Scenery that can be broken.
class Building : public Component {
	COMPONENT(Building, Component)

public:
	bool EasyBreak = false; // any shot is enough
	std::string breakEffect = "Effect/Prefabs/BuildingBreak"; // path of a template
	FIELDS(EasyBreak, breakEffect)

	/// Falls to pieces.
	void ChangeToPartBuilding();
};
