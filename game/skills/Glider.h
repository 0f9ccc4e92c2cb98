#pragma once
#include "engine/core/World.h"

/// Flies a thing along the party's trail. It looks where it flies, or at a target.
class Glider {
public:
	static constexpr float TurnSpeed = 360; // degrees/s, for what has none of its own

	int place = 0; // in the line behind the party

	/// One physics step after the party.
	void Follow(SceneObject& object, float dt);
	/// Turns by at most so many degrees.
	void Turn(SceneObject& object, const SceneObject* target, float degrees);

private:
	void HeadAlong(Vec3 way);

	Quat heading_ = NoRotation;
};
