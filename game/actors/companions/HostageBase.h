#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/weapons/small/SmallWeapons.h"

class Animator;
class NavAgent;
class PatrolPath;

/// A companion: it waits until the player touches it, and follows him from then on.
class HostageBase : public Component {
	COMPONENT(HostageBase, Component)

public:
	CLASS_ENUM(HostageType, buildingWorker, normal, son)

	HostageType hostageType = HostageType::buildingWorker;
	Ref<Animator> animator;
	FIELDS(hostageType, animator)

	bool NormalFollow = true; // on the player's trail; else it finds its own way to a place in the formation
	bool IsFollow = false;

	/// A new one that follows already; null when its template is broken.
	static HostageBase* LoadFollowHostage(HostageType type, Vec3 position, int level);
	/// The player picks it up.
	void Rescue();
	virtual void Follow() { IsFollow = true; }
	/// One physics step towards a point of the trail.
	void MoveTo(Vec3 targetPos);
	void PlaceTo(Vec3 targetPos) { object->SetPosition(targetPos); }
	/// Walks a route after a while, and is gone at its end.
	void MoveWithPatrol(PatrolPath* patrolPath, float delayTime);
	/// While it is locked, touching it does nothing.
	void Lock() { isLocked_ = true; }
	void Unlock() { isLocked_ = false; }

protected:
	/// The player has just picked it up.
	virtual void TriggerFollow() {}
	void OnTriggerStay(Collider& other) override;
	void ShowMoving(bool moving);

private:
	bool isLocked_ = false;
};

/// A builder who waits in a cage, and walks out of the room once it is open.
class HostageBuildingWorker : public HostageBase {
	COMPONENT(HostageBuildingWorker, HostageBase)

public:
	void MoveToExitDoor(PatrolPath* path);
};

/// A companion that can carry a small weapon, and finds its own way once it does.
class ArmedHostage : public HostageBase {
	COMPONENT(ArmedHostage, HostageBase)

public:
	Needed<NavAgent> navMeshAgent;
	float normalSpeed = 3; // m/s
	float acceleration = 30; // m/s²
	float aimRotateSpeed = 180; // degrees/s
	FIELDS(navMeshAgent, normalSpeed, acceleration, aimRotateSpeed)

	GameConstant::LootObject lootObject = GameConstant::LootObject::None;
	int WeaponLevel = 0; // of the weapon that it shows; 0 without one

	SmallWeaponBase* Weapon() const { return weapon_; }
	/// Puts it there at once.
	void PlacePos(Vec3 pos);
	/// Without its agent it stays where it is put.
	void SetNavmeshEnable(bool enable);
	/// It grows with a weapon.
	float OwnScale() const;
	void ScaleTo(float scale);

protected:
	void OnCreate() override;
	/// Takes the weapon in place of its old one. It flies in an arc from `from` to `hand`; null when there is no such template.
	SmallWeaponBase* Equip(GameConstant::LootObject kind, int level, Vec3 from, SceneObject& hand, Quat turn);
	/// Gives up its weapon, whose object is the caller's to end.
	SceneObject* Disarm();
	/// Call it again and again. Where there is no floor to find a way on, or it is left far behind, it hurries straight there.
	void WalkTo(Vec3 point, float stoppingDistance, float dt);

	Ref<SmallWeaponBase> weapon_;
	TargetLock target_;

private:
	TweenRef scaling_;
	bool mayWalk_ = true;
};
