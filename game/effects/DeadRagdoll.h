#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Body;
class HurtEffect;

/// What is left of a dead enemy: limbs that fly, lie for two seconds, sink away and go back to the pool.
class DeadRagdoll : public Component {
	COMPONENT(DeadRagdoll, Component)

public:
	std::vector<Ref<Body>> bodyRbs;
	Ref<Body> mWeaponRb;
	float destroyTime = 2; // s
	FIELDS(bodyRbs, mWeaponRb, destroyTime)

	static void CreateDeadEnemy(GameConstant::RoleType role, const SceneObject* target, Vec3 force, Vec3 scale);
	/// A dropping, as the slime leaves behind.
	static void CreateDeadShit(const SceneObject* target, Vec3 force, Vec3 scale);
	static void CreateDeadShit2(const SceneObject* target, Vec3 force, Vec3 scale);
	void DeadWithForce(Vec3 force, bool remove);

private:
	void OnCreate() override;
	void Reset();
	Task HideLater();

	std::vector<Ref<Body>> parts_; // limbs, then the weapon
	std::vector<Pose> rest_; // how they stood at first
	Ref<HurtEffect> hurtEffect_;
};
