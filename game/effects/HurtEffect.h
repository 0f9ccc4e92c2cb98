#pragma once
#include "engine/core/World.h"

class MeshShape;

/// Makes an actor's meshes glow: a flash at each hit, and a pulse that quickens when the time in a body runs out.
/// The whole of its figure glows, and the meshes that are named besides.
class HurtEffect : public Component {
	COMPONENT(HurtEffect, Component)

public:
	Ref<MeshShape> skinMesh;
	std::vector<Ref<MeshShape>> extraMeshList; // weapons and the like
	FIELDS(skinMesh, extraMeshList)

	/// One flash; one that runs begins anew.
	virtual void Hurt();
	/// Ends the flash; a warning goes on.
	virtual void StopShow();
	/// Pulses until StopLevelWarning.
	void LeaveWarning();
	void StopLevelWarning();
	/// Looks for the figure's meshes anew: they have changed.
	void FindMeshes();

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnLateUpdate(float dt) override;
	void Apply(Color color);

	struct Glowing {
		Ref<MeshShape> mesh;
		Color own; // what it emits by itself
	};
	std::vector<Glowing> figure_;
	Gradient hurtColor_, leavingColor_;
	float hurtDurationTime_ = 0.1f, tempTime_ = 0, warningPeriod_ = 0.5f; // s
	bool flashing_ = false, warning_ = false;
};
