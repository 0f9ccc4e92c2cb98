#pragma once
#include "engine/core/World.h"

/// Bends the limbs below it so that their tips reach their targets, after the clips have moved the rest.
class Rig : public Component {
	COMPONENT(Rig, Component)

public:
	/// Two bones, each lying along its own forward. The lower is a child of the upper, at the joint.
	struct Limb {
		Ref<SceneObject> upper, lower, target;
		float lowerLength = 1; // m from the joint to the tip, in the upper bone's measure
		FIELDS(upper, lower, target, lowerLength)
	};
	std::vector<Limb> limbs; // their joints point upwards
	float weight = 0; // 0: they stay as they were made; 1: they follow fully
	FIELDS(limbs, weight)

private:
	void OnCreate() override;
	void OnLateUpdate(float dt) override;

	std::vector<std::pair<Quat, Quat>> rest_; // of each limb's two bones
};
