#pragma once
#include <memory>

#include "engine/core/World.h"

struct Mesh;

/// A fan of light on the ground that walls cut off: what a scanning enemy sees.
class FOVMesh : public Component {
	COMPONENT(FOVMesh, Component)

public:
	float range = 4; // m
	int angle = 90; // degrees
	int lod = 2; // degrees between two rays
	LayerSet layerMask;
	FIELDS(range, angle, lod, layerMask)

	bool IsHitPlayer = false; // one of the rays of this frame met the player
	/// Takes over a new range and angle.
	void Setup();

private:
	void OnStart() override;
	void OnUpdate(float dt) override;
	std::shared_ptr<Mesh> mesh_;
};
