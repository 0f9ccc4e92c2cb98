#include "game/effects/FOVMesh.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"
#include "game/core/GameConstant.h"

REGISTER_COMPONENT(FOVMesh)

void FOVMesh::OnStart() { Setup(); }
void FOVMesh::Setup() {
	lod = std::max(1, lod);
	if (!mesh_) mesh_ = std::make_shared<Mesh>();
}

void FOVMesh::OnUpdate(float) {
	IsHitPlayer = false;
	Vec3 apex = object->Position();
	SceneObject* body = object->Parent() ? object->Parent() : object;
	float yaw = EulerOf(body->Rotation()).y;
	std::vector<Vec3> rim;
	for (int s = 0; s < angle; s += lod) {
		float turn = (yaw + float(s + lod < angle ? s : angle) - float(angle / 2)) * DegToRad;
		Vec3 way{std::sin(turn), 0, std::cos(turn)};
		RayHit hit;
		bool met = world->Get<Physics>().Raycast(apex, way, range, layerMask, &hit, Triggers::Ignored);
		rim.push_back(met ? hit.point - apex : way * range);
		if (met && hit.collider->object->Layer() == GameConstant::LayerMask_Player) IsHitPlayer = true;
	}
	auto* shape = GetComponent<MeshShape>();
	if (!shape || !shape->IsEnabled() || !world->options.picture) return;
	std::vector<uint16_t> triangles;
	for (uint16_t i = 1; i < rim.size(); i++) triangles.insert(triangles.end(), {uint16_t(0), i, uint16_t(i + 1)});
	rim.insert(rim.begin(), Vec3(0));
	*mesh_ = Mesh::From(rim, triangles);
	shape->SetMesh(mesh_);
	object->SetRotation(NoRotation);
}
