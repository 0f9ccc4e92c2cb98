#include "engine/physics/Physics.h"

struct Physics::Inside {
	std::vector<Collider*> all;
};

Physics::Physics(World& world) : world_(world), in_(std::make_unique<Inside>()) {}
Physics::~Physics() = default;
void Physics::Add(Collider& c) {
	c.slot_ = int(in_->all.size());
	in_->all.push_back(&c);
}
void Physics::Remove(Collider& c) {
	in_->all[size_t(c.slot_)] = in_->all.back();
	in_->all[size_t(c.slot_)]->slot_ = c.slot_;
	in_->all.pop_back();
	c.slot_ = -1;
}
void Physics::Changed(Collider&) {}
bool Physics::Raycast(Vec3, Vec3, float, uint32_t, RayHit*, Triggers) { return false; }
void Physics::RaycastAll(Vec3, Vec3, float, uint32_t, std::vector<RayHit>& hits, Triggers) { hits.clear(); }
bool Physics::SphereCast(Vec3, float, Vec3, float, uint32_t, RayHit*, Triggers) { return false; }
void Physics::SphereCastAll(Vec3, float, Vec3, float, uint32_t, std::vector<RayHit>& hits, Triggers) { hits.clear(); }
void Physics::OverlapSphere(Vec3, float, uint32_t, std::vector<Collider*>& found, Triggers) { found.clear(); }
void Physics::OverlapBox(Vec3, Vec3, Quat, uint32_t, std::vector<Collider*>& found, Triggers) { found.clear(); }
std::vector<Collider*> Physics::OverlapSphere(Vec3 center, float radius, uint32_t layers) {
	std::vector<Collider*> found;
	OverlapSphere(center, radius, layers, found);
	return found;
}
void Physics::PhysicsStep(float) { (void)world_; }
