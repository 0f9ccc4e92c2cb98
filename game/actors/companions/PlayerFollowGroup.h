#pragma once
#include "engine/core/World.h"

/// The places around the player at which free-walking companions stand.
class PlayerFollowGroup : public Component {
	COMPONENT(PlayerFollowGroup, Component)

public:
	void SetPos(Vec3 center) { object->SetPosition(center); }
	Vec3 GetPos(int index) const;
};
