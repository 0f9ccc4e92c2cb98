/*
 * Supplies what fighters share: level setters that clamp their input, and two geometric tests, one
 * of angle and one of distance, that decide whether a target can be fought. Both tests answer
 * false without a target or outside a running game, so a caller needs no check of its own.
 */
#include "game/actors/ActorBase.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "game/core/GameManager.h"

REGISTER_COMPONENT(ActorBase)

static int ClampLevel(int v) { return std::clamp(v, 1, 999999); }
void ActorBase::SetHpLevel(int v) { hpLevel_ = ClampLevel(v); }
void ActorBase::SetAtkLevel(int v) { atkLevel_ = ClampLevel(v); }
void ActorBase::SetResLevel(int v) { resLevel_ = ClampLevel(v); }

bool ActorBase::CanFireToTarget(TargetType) {
	LogError(object->Path() + ": has no weapon with two targets");
	return false;
}

bool ActorBase::CheckAimAngle(const SceneObject* from, const SceneObject* target, float checkAngle) {
	if (!target || !GameManager::IsPlaying()) return false;
	return Angle(Flat(from->Forward()), Flat(target->Position() - from->Position())) < checkAngle;
}
bool ActorBase::IsTargetInRange(const SceneObject* from, const SceneObject* target, Vec2 range) {
	if (!target || !GameManager::IsPlaying()) return false;
	float d = Distance(from->Position(), target->Position());
	// Height counts in this distance, unlike in CheckAimAngle, which flattens both directions
	// first.
	return range.x < d && d < range.y;
}

ActorBase* FindReceiver(const Collider& collider) { return collider.object->GetInParents<ActorBase>(); }
