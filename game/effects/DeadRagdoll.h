#pragma once
#include "engine/core/World.h"
#include "engine/render/Material.h"
#include "game/core/GameConstant.h"

class Body;

/// What is left of a dead enemy: limbs that fly, lie for two seconds, sink away and go back to the pool.
class DeadRagdoll : public Component {
	COMPONENT(DeadRagdoll, Component)

public:
	std::vector<Optional<Body>> bodyRbs; // none: its figure comes apart into trunk, head and weapon
	Optional<Body> mWeaponRb;
	float destroyTime = 2; // s
	float limbMass = 2; // kg, of the pieces of a figure
	Asset<Material> pallor; // of all its parts: in a crowd the dead must not pass for the living
	float toppleTime = 0; // real s in which it falls over, whole and in its own colours, as bosses do; 0: it comes apart
	FIELDS(pallor, bodyRbs, mWeaponRb, destroyTime, limbMass, toppleTime)

	/// Sees to it that one waits in the pool.
	static void Prepare(GameConstant::RoleType role);
	static void CreateDeadEnemy(GameConstant::RoleType role, const SceneObject* target, Vec3 force, Vec3 scale);
	/// A dropping, as the slime leaves behind.
	static void CreateDeadShit(const SceneObject* target, Vec3 scale);
	/// What an eaten dropping leaves, with the right item.
	static void CreateDeadShit2(const SceneObject* target, Vec3 scale);
	/// Flings it; with `remove` it sinks away later.
	void DeadWithForce(Vec3 force, bool remove);
	/// Lets it drop without a blow.
	void DeadOnly(bool remove);

private:
	void OnCreate() override;
	void TakeFigureApart();
	SceneObject* MakeTrunk(SceneObject& figure);
	Body* MakeLimb(SceneObject* part);
	void Fall(bool remove);
	void Topple(Vec3 force);
	void Reset();
	Task HideLater();
	void MakeRoom();
	void Vanish();

	std::vector<Ref<Body>> parts_; // limbs, then the weapon
	TaskHandle hiding_;
	std::vector<Pose> rest_; // how they stood at first
};
