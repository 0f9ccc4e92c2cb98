/*
 * Runs special attacks as tasks beside the physics steps. ReleaseAttack raises
 * `IsReleaseAttacking`, and from then on OnPhysicsStep only turns the body, which leaves its
 * velocity to the task. Each SpecialAttack has to lower the flag itself and then call
 * ReleaseAttackEnd; while the flag stays up, the body doesn't walk and further calls of
 * ReleaseAttack are ignored.
 */
#include "game/actors/bodies/ReleaseBodies.h"

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "game/core/GameManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/input/JoystickControl.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(ReleaseBody)
REGISTER_COMPONENT(PlayerBoxerMan)
REGISTER_COMPONENT(PlayerMeleeSword)

namespace {
constexpr float StrikingAngle = 90; // degrees to either side
constexpr float GreatPunchTime = 0.5f, SprintRecovery = 0.4f; // s
} // namespace

void ReleaseBody::OnCreate() {
	GroundBody::OnCreate();
	if (!hitWeaponGo) return;
	hitWeaponGo->SetActive(false);
	if (auto* weapon = hitWeaponGo->GetComponent<Weapon>()) weapon->IsReleaseWeapon = true;
}

void ReleaseBody::OnPhysicsStep(float dt) {
	if (!IsReleaseAttacking) return GroundBody::OnPhysicsStep(dt);
	UpdateRotate(dt);
	ClearHitBack();
}

void ReleaseBody::SearchTarget() {
	auto* room = EnemyContainer::Instance();
	// Enemy, transform and flag are set together, so they agree even when there is no room or
	// nobody in range.
	mTargetEnemy = room ? room->GetNearestTarget(object->Position(), AttackRange) : nullptr;
	TargetTrans = mTargetEnemy ? mTargetEnemy->object : nullptr;
	HaveTarget = bool(TargetTrans);
}

bool ReleaseBody::CanFire() {
	return TargetTrans && EnemyContainer::AttackRangeCheck(object->Position(), TargetTrans->Position(), AttackRange) &&
	    CheckAimAngle(weaponAim_ ? weaponAim_.Get() : object, TargetTrans, StrikingAngle);
}

void ReleaseBody::ReleaseAttack() {
	// SpecialAttack uses `mMoveRb` without a check of its own and relies on this one.
	if (IsReleaseAttacking || !IsActive() || !mMoveRb) return;
	IsReleaseAttacking = true;
	mMoveRb->SetVelocity(Vec3(0));
	if (mAnimator) mAnimator->SetTrigger("ReleaseAttack");
	Run(SpecialAttack());
}

void ReleaseBody::ShowReleaseEffect() {
	TavroUtils::SetActive(releaseAttackEffectGo, false); // so that it plays from its start
	TavroUtils::SetActive(releaseAttackEffectGo, true);
}

Task PlayerBoxerMan::SpecialAttack() {
	TavroUtils::SetActive(hitWeaponGo, true);
	// A kinematic body isn't moved by forces or collisions, which roots it for the punch. It is
	// turned back before the flag falls, so the next walking step finds a body that takes a
	// velocity.
	mMoveRb->SetKinematic(true);
	ShowReleaseEffect();
	co_await Seconds(GreatPunchTime);
	mMoveRb->SetKinematic(false);
	IsReleaseAttacking = false;
	TavroUtils::SetActive(hitWeaponGo, false);
	ReleaseAttackEnd();
}

// Swaps the weapons on a clock of its own, which starts together with the sprint's delay, not
// after it. A `sprintDelayTime` of 0.1 with the other defaults would put the hit weapon away 0.1 s
// before the sprint ends.
Task PlayerMeleeSword::Ram() {
	TavroUtils::SetActive(hitWeaponGo, true);
	TavroUtils::SetActive(normalWeaponGo, false);
	co_await Seconds(rammingAttackTime);
	TavroUtils::SetActive(hitWeaponGo, false);
	TavroUtils::SetActive(normalWeaponGo, true);
}

Task PlayerMeleeSword::SpecialAttack() {
	Run(Ram());
	if (sprintDelayTime > 0) co_await Seconds(sprintDelayTime);
	ShowReleaseEffect();
	// Counts physics steps: at 0.02 s each, a sprint of 0.25 s takes 13 passes. The velocity is
	// set anew in each, so the stick can bend the way during the sprint, and time spent on a
	// loading stage counts too.
	for (float elapsed = 0; elapsed < sprintTime; elapsed += world->time.physicsStep) {
		Vec3 way = StickDirection() != Vec3(0) ? StickDirection() : object->Forward(); // it may never have been steered
		mMoveRb->SetVelocity(GameManager::IsStageLoading() ? Vec3(0) : way * MoveSpeed * sprintSpeedRatio);
		co_await NextPhysicsStep();
	}
	mMoveRb->SetVelocity(Vec3(0));
	// From here on it may walk, while ReleaseAttackEnd still waits for the recovery.
	IsReleaseAttacking = false;
	co_await Seconds(SprintRecovery);
	ReleaseAttackEnd();
}
