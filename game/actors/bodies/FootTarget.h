#pragma once
#include "engine/core/World.h"

class Rig;

/// Where one leg of a `Rig` puts its foot: it stays planted while the body moves, and steps after it in a short arc when
/// the body has drawn too far ahead.
class FootTarget : public Component {
	COMPONENT(FootTarget, Component)

public:
	Needed<SceneObject> centerTarget; // the body's point that it belongs to; it walks along that one's forward
	float maxRadius = 0; // m from there to its resting place, along its own up
	float nextDistance = 4; // m that it may lag behind a point two steps ahead
	float stepHeight = 0.5f, stepLength = 2; // m
	float oneStepTime = 0.2f; // s
	FIELDS(centerTarget, maxRadius, nextDistance, stepHeight, stepLength, oneStepTime)

	/// Plays the state "Hide" of the rig's animator.
	void Hide();
	OPERATIONS(Hide)

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	Task WarmUp();
	void Plant();
	/// On the ground, so many steps ahead of its resting place.
	Vec3 Ahead(float steps) const;
	void DrawNextDistance();

	Ref<Rig> rig_;
	Vec3 savePos_{0, 0, 0}, oldPos_{0, 0, 0}, targetPos_{0, 0, 0};
	float realNextDistance_ = 0; // m
	float stepTime_ = 0; // s into the running step
	bool canUpdate_ = false, isStepping_ = false;
};
