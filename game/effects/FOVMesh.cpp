#include "game/effects/FOVMesh.h"

#include <algorithm>
#include <cmath>

#include "engine/core/ScratchList.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"
#include "game/core/GameConstant.h"

using GameConstant::LayerMask_Player;

REGISTER_COMPONENT(FOVMesh)

namespace {
constexpr float LongestShown = 14; // m; some enemies see the whole room
constexpr float WidestBody = 1.5f; // m from the middle of whoever is looked for to his side
constexpr float RimWidth = 0.12f; // m

/// The fan is made of bands from its tip to its rim: where each ends, and how dense it is there.
struct Band {
	float fromRim; // m
	float alpha;
};
constexpr Band Bands[] = {{LongestShown, 0.12f}, {RimWidth, 0.5f}, {RimWidth, 1}, {0, 1}};
} // namespace

void FOVMesh::OnCreate() {
	shape_ = GetComponent<MeshShape>();
	Setup();
}

void FOVMesh::Setup() {
	lod = std::max(1, lod);
	ways_.clear();
	shown_.clear();
	for (int s = 0; s < angle; s += lod) {
		float turn = float((s + lod < angle ? s : angle) - angle / 2) * DegToRad;
		ways_.emplace_back(std::sin(turn), 0, std::cos(turn));
	}
}

void FOVMesh::OnUpdate(float) {
	IsHitPlayer = false;
	LookForPlayer();
	if (shape_ && shape_->IsEnabled() && world->options.picture) Draw();
}

float FOVMesh::Cast(Vec3 way, float length) {
	RayHit hit;
	if (!world->Get<Physics>().Raycast(object->Position() + Up * eyeHeight, way, length, layerMask, &hit, Triggers::Ignored))
		return length;
	if (hit.collider->object->Layer() == LayerMask_Player) IsHitPlayer = true;
	return hit.distance;
}

/// Casts only the rays that come near somebody of the player's side.
void FOVMesh::LookForPlayer() {
	ScratchList<Collider*> near(*world);
	Vec3 here = object->Position();
	world->Get<Physics>().OverlapSphere(
	    here, range + eyeHeight, layerMask & 1u << LayerMask_Player, near.items, Triggers::Ignored);
	for (Collider* body : near.items) {
		Quat facing = object->Rotation();
		Vec3 there = Flat(glm::inverse(facing) * (body->object->Position() - here));
		// From the middle of the body outwards: the first ray meets it as a rule.
		for (float aside : {0.25f, WidestBody})
			for (Vec3 way : ways_) {
				float along = std::max(0.0f, glm::dot(there, way));
				if (SqrDistance(there, way * along) <= aside * aside) Cast(facing * way, std::min(range, along + WidestBody));
				if (IsHitPlayer) return;
			}
	}
}

void FOVMesh::Draw() {
	bool changed = shown_.size() != ways_.size();
	shown_.resize(ways_.size());
	Quat facing = object->Rotation();
	for (size_t i = 0; i < ways_.size(); i++) {
		float length = Cast(facing * ways_[i], std::min(range, LongestShown));
		changed |= std::exchange(shown_[i], length) != length;
	}
	if (changed) BuildMesh();
}

void FOVMesh::BuildMesh() {
	if (!mesh_) mesh_ = std::make_shared<Mesh>();
	mesh_->corners.clear();
	mesh_->triangles.clear();
	constexpr int Step = std::size(Bands);
	for (size_t ray = 0; ray < ways_.size(); ray++)
		for (int band = 0; band < Step; band++) {
			int corner = int(mesh_->corners.size());
			Vec3 place = ways_[ray] * std::max(0.0f, shown_[ray] - Bands[band].fromRim);
			mesh_->corners.push_back({.position = place, .color = {1, 1, 1, Bands[band].alpha}});
			if (ray == 0 || band == 0) continue;
			for (int back : {Step + 1, Step, 0, Step + 1, 0, 1}) mesh_->triangles.push_back(uint16_t(corner - back));
		}
	mesh_->half = Vec3(1, 0, 1) * std::min(range, LongestShown);
	shape_->SetMesh(mesh_);
}
