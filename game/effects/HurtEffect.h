#pragma once
#include "engine/core/World.h"

class MeshShape;

/// Makes an actor's meshes glow: a flash at each hit, and a pulse that quickens when the time in a body runs out.
class HurtEffect : public Component {
	COMPONENT(HurtEffect, Component)

public:
	Ref<MeshShape> skinMesh;
	std::vector<Ref<MeshShape>> extraMeshList; // weapons and the like
	FIELDS(skinMesh, extraMeshList)

	virtual void Hurt();
	virtual void StopShow();
	void LeaveWarning();
	void StopLevelWarning();

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnLateUpdate(float dt) override;
	void Apply(Color color);

	Gradient hurtColor_, leavingColor_;
	float hurtDurationTime_ = 0.1f, tempTime_ = 0, warningPeriod_ = 0.5f; // s
	bool flashing_ = false, warning_ = false;
};
