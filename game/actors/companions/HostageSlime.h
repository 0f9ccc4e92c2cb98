#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Animator;
class PatrolPath;

/// A slime that waits to be rescued, or follows the player.
class HostageBase : public Component {
	COMPONENT(HostageBase, Component)

public:
	CLASS_ENUM(HostageType, normal, weapon)

	HostageType hostageType = HostageType::normal;
	Ref<Animator> animator;
	Ref<SceneObject> helpFace;
	float moveSpeed = 8; // m/s
	FIELDS(hostageType, animator, helpFace, moveSpeed)

	bool IsFollow = false;
	int SlimeLevel = 1;

	static void LoadFollowHostage(HostageType type, Vec3 at, int level, GameConstant::LootObject weapon);
	void ShowHelpFace();
	void HideFace();
	/// Walks there; called at every step.
	void MoveTo(Vec3 point);
	void PlaceTo(Vec3 point) { object->SetPosition(point); }
	/// Walks a route after a while, and is gone at its end.
	void MoveWithPatrol(PatrolPath* path, float delay);
};

/// A rescued slime in the player's trail.
class HostageSlime : public HostageBase {
	COMPONENT(HostageSlime, HostageBase)

public:
	bool NormalFollow = true; // on the trail; else in the formation
	void SetTargetPos(Vec3 point) { MoveTo(point); }
	void PlacePos(Vec3 point) { PlaceTo(point); }
	void StopWalking(bool stop) { stopped_ = stop; }
	/// Gives itself up for the player.
	void PartnerShield();

private:
	bool stopped_ = false;
};
