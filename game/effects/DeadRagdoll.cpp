#include "game/effects/DeadRagdoll.h"

#include "engine/physics/Body.h"
#include "game/core/PoolManager.h"
#include "game/effects/HurtEffect.h"
#include "game/enemies/EnemyContainer.h"

using namespace GameConstant;

REGISTER_COMPONENT(DeadRagdoll)

namespace {
constexpr float SinkTime = 1.1f; // s from sinking to the pool
const std::string Folder = "Prefabs/AllItem/DeadEnemy/Dead_";
} // namespace

void DeadRagdoll::CreateDeadEnemy(RoleType role, const SceneObject* target, Vec3 force, Vec3 scale) {
	Pose pose{target->Position(), target->Rotation()};
	PoolManager::CreatePoolAsync(Folder + ToText(role), nullptr, [=](SceneObject* made) {
		made->SetPose(pose);
		made->SetLocalScale(scale);
		if (auto* ragdoll = made->GetComponent<DeadRagdoll>()) ragdoll->DeadWithForce(force, true);
	});
}

/// Droppings lie still, and stay with the room.
static void PlaceDropping(const char* name, const SceneObject* target, Vec3 scale) {
	Pose pose{target->Position() + Up, target->Rotation()};
	PoolManager::CreatePoolAsync(Folder + name, nullptr, [=](SceneObject* made) {
		auto* room = EnemyContainer::Instance();
		if (!room) return PoolManager::RecycleObj(made);
		made->SetParent(room->object);
		made->SetPose(pose);
		made->SetLocalScale(scale);
	});
}
void DeadRagdoll::CreateDeadShit(const SceneObject* target, Vec3, Vec3 scale) { PlaceDropping("Shit", target, scale); }
void DeadRagdoll::CreateDeadShit2(const SceneObject* target, Vec3, Vec3 scale) { PlaceDropping("Shit2", target, scale); }

void DeadRagdoll::OnCreate() {
	if (mWeaponRb) parts_ = {mWeaponRb};
	parts_.insert(parts_.begin(), bodyRbs.begin(), bodyRbs.end());
	std::erase(parts_, nullptr);
	for (auto& part : parts_) {
		part->SetKinematic(true);
		rest_.push_back({part->object->LocalPosition(), part->object->LocalRotation()});
	}
	hurtEffect_ = GetComponent<HurtEffect>();
}

void DeadRagdoll::DeadWithForce(Vec3 force, bool remove) {
	for (auto& limb : bodyRbs) {
		if (!limb) continue;
		limb->SetKinematic(false);
		limb->AddImpulse(force + Up * world->random.Range(0, 2 * glm::length(force)));
	}
	if (mWeaponRb) {
		mWeaponRb->SetKinematic(false);
		mWeaponRb->AddVelocity((Up + world->random.OnSphere()) * world->random.Range(2, 5));
	}
	if (hurtEffect_) hurtEffect_->Hurt();
	if (remove) Run(HideLater());
}

Task DeadRagdoll::HideLater() {
	co_await Seconds(destroyTime);
	for (auto& part : parts_)
		if (part) part->object->SetLayer(LayerMask_Hidden);
	co_await Seconds(SinkTime);
	Reset();
	PoolManager::RecycleObj(object);
}

void DeadRagdoll::Reset() {
	for (size_t i = 0; i < parts_.size(); i++) {
		if (!parts_[i]) continue;
		parts_[i]->SetKinematic(true);
		parts_[i]->object->SetLocalPosition(rest_[i].position);
		parts_[i]->object->SetLocalRotation(rest_[i].rotation);
		parts_[i]->object->SetLayer(LayerMask_Ragdoll);
	}
}
