#pragma once
#include <memory>

#include "engine/core/World.h"

class MeshShape;
struct Mesh;

/// A fan of light on the ground that walls cut off: what a scanning enemy sees. It opens along the object's forward and is
/// drawn by the MeshShape beside it, while that is switched on.
class FOVMesh : public Component {
	COMPONENT(FOVMesh, Component)

public:
	float range = 4; // m
	int angle = 90; // degrees
	int lod = 2; // degrees between two rays
	LayerSet layerMask; // what stops a ray
	float eyeHeight = 0.4f; // m from the fan up to its rays
	FIELDS(range, angle, lod, layerMask, eyeHeight)

	bool IsHitPlayer = false; // one of the rays of this frame met the player
	/// Takes over a new range and angle.
	void Setup();

private:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	/// How far a ray gets.
	float Cast(Vec3 way, float length);
	void LookForPlayer();
	void Draw();
	void BuildMesh();

	Ref<MeshShape> shape_;
	std::shared_ptr<Mesh> mesh_;
	std::vector<Vec3> ways_; // of the rays, from left to right, as the object sees them
	std::vector<float> shown_; // m: their lengths in the mesh
};
