/*
 * Lets go of thrown things when the holder's animation says so. For ThrowWeaponBase and
 * ThrowRangeWeapon, Attack only starts the clip; ListenToThrow ties the clip's start, throw and
 * finish events to the attack, and the throw event runs the task that fires. ThrowEnemyWeapon
 * listens to a different relay and fires within the event itself. ThrowWeaponShow follows the clip
 * events to show and hide its object.
 */
#include "game/weapons/arms/Throwers.h"

#include "engine/anim/Feedback.h"
#include "game/weapons/arms/AttackEvents.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(ThrowWeaponBase)
REGISTER_COMPONENT(ThrowRangeWeapon)
REGISTER_COMPONENT(ThrowEnemyWeapon)
REGISTER_COMPONENT(ThrowWeaponShow)

static constexpr Vec3 BlindThrow{-120, 0, 0}; // degrees of the muzzle when there is no target

void WeaponBase::ListenToThrow(std::function<Task()> letGo) {
	auto* relay = FindRelay<ThrowAttackAnimationEvent>(*object);
	if (!relay) return;
	relay->mAttackStartEventCalled.Add(this, [this] {
		if (IsActive()) BeginAttack();
	});
	relay->mAttackThrowEventCalled.Add(this, [this, letGo] {
		if (IsActive()) RunAttack(letGo());
	});
	relay->mAttackFinishEventCalled.Add(this, [this] {
		EndClip();
		if (!ownsAttack_) isAimingFired_ = false; // an aim that still runs throws again
	});
}

// ---- One thing

void ThrowWeaponBase::OnStart() {
	ListenToThrow([this] { return AttackThrow(); });
}
void ThrowWeaponBase::Attack() {
	if (BeginAttack()) PlayClip("Shoot");
}
void ThrowWeaponBase::AimUpdate(float dt) {
	WeaponBase::AimUpdate(dt);
	if (!holder_->TargetTrans) HideTarget();
}

Task ThrowWeaponBase::AttackThrow() {
	co_await NextFrame();
	// The holder may have gone during the frame of waiting.
	if (!holder_) co_return;
	tempColdTime_ = 0;
	BulletData data = CreateBulletData();
	// With a target, shot and muzzle use the same point, worked out at the release and not when
	// the clip began.
	data.isForceToTarget = bool(holder_->TargetTrans);
	if (data.isForceToTarget) {
		data.targetPoint = AimTargetPos = ComputedAimPoint();
		Muzzle().LookAt(AimTargetPos);
	} else {
		Muzzle().SetLocalRotation(Euler(BlindThrow));
	}
	Fire(Muzzle(), data);
	ShowShot(Muzzle());
}

// ---- A volley

void ThrowRangeWeapon::OnStart() {
	ListenToThrow([this] { return AttackThrow(); });
}
void ThrowRangeWeapon::Attack() {
	if (BeginAttack()) PlayClip("Shoot");
}
Task ThrowRangeWeapon::AttackThrow() {
	co_await NextFrame();
	co_await Pattern();
}

// ---- An enemy's

void ThrowEnemyWeapon::OnStart() {
	auto* relay = FindRelay<MeleeAttackAnimationEvent>(*object);
	if (!relay) return;
	relay->mThrowEventCalled.Add(this, [this] {
		if (IsActive()) Attack();
	});
}
void ThrowEnemyWeapon::Attack() {
	StartCooldown();
	Fire(Muzzle(), CreateBulletData());
	ShowShot(Muzzle());
	EndClip();
}
void ThrowEnemyWeapon::AimUpdate(float dt) {
	WeaponBase::AimUpdate(dt);
	if (!holder_->TargetTrans) HideTarget();
}
bool ThrowEnemyWeapon::FireAimed() {
	// Only the clip starts here; its throw event calls Attack, which fires.
	PlayClip("Shoot");
	return true;
}

// ---- What is in the hand

void ThrowWeaponShow::OnCreate() {
	auto* relay = FindRelay<ThrowAttackAnimationEvent>(*object);
	if (!relay) return;
	// Shown at the start as well, so that a throw cut off after the release doesn't leave the hand
	// empty during the next one.
	relay->mAttackStartEventCalled.Add(this, &ThrowWeaponShow::Show);
	relay->mAttackThrowEventCalled.Add(this, &ThrowWeaponShow::Hide);
	relay->mAttackFinishEventCalled.Add(this, &ThrowWeaponShow::Show);
}
