#pragma once
#include "engine/core/World.h"

/// The places around the player at which armed companions stand. The party moves it.
class PlayerFollowGroup : public Component {
	COMPONENT(PlayerFollowGroup, Component)

public:
	std::vector<Ref<SceneObject>> followPoints;
	FIELDS(followPoints)
	OPERATIONS(LoadDefaultSlimeWeapons)

	void SetPos(Vec3 center) { object->SetPosition(center); }
	/// More companions than points share them.
	Vec3 GetPos(int index) const {
		SceneObject* point = followPoints.empty() ? nullptr : followPoints[size_t(index) % followPoints.size()].Get();
		return (point ? point : object)->Position();
	}
	/// Fills every weapon slot with some weapon of level 2.
	void LoadDefaultSlimeWeapons();
};
