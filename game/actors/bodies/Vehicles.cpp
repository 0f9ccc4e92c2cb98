/*
 * Moves bodies that turn in ways of their own. Steered ones work out a velocity and a turning rate
 * at each physics step in Drive, then pass the rate to ShowDriving for wheels, sound and
 * animation. The tank and the tower turn a part of themselves by its world rotation, apart from
 * the object's own, while the hydrant only replaces `TargetRotate` by the direction of its target.
 */
#include "game/actors/bodies/Vehicles.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/render/Particles.h"
#include "engine/sound/Sound.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(SteeredBody)
REGISTER_COMPONENT(CarPlayer)
REGISTER_COMPONENT(PlayerIceCar)
REGISTER_COMPONENT(TruckPlayer)
REGISTER_COMPONENT(PlayerCoffin)
REGISTER_COMPONENT(TankPlayer)
REGISTER_COMPONENT(PlayerTower)
REGISTER_COMPONENT(HydrantPlayer)

namespace {
constexpr float TurretTolerance = 5; // degrees
constexpr float DeadAhead = 1e-4f; // of the stick's sideways part: what rounding leaves is no reason to turn
} // namespace

// ---- Driving

void SteeredBody::OnPhysicsStep(float dt) {
	if (!mMoveRb) return;
	bool drives = IsControl && IsMoving && !IsLosingControl && !IsScaleHide && joystick_ && joystick_->IsDrag();
	// Written at each step without driving, so a push from outside doesn't last.
	if (!drives) mMoveRb->SetVelocity(Vec3(0));
	// Called when it stands as well: that is what straightens the wheels and ends the motor's
	// sound.
	ShowDriving(drives && !IsStanding(), drives ? Drive(dt) : 0);
}

float SteeredBody::Drive(float dt) {
	Vec3 stick = Normalized({joystick_->mDirection.x, 0, joystick_->mDirection.y}), forward = object->Forward();
	float side = glm::dot(stick, object->Right());
	// The angle gives the size and the sideways part the sign: with a MAX_ANGLE of 40, a stick 20
	// degrees to the right gives 0.5, and one 90 degrees to the left -1. Straight back has no
	// sideways part, so it reverses without turning.
	float lock = std::abs(side) < DeadAhead ? 0 : std::copysign(InverseLerp(0, MAX_ANGLE, Angle(stick, forward)), side);
	// Half lock at a RotateSpeed and stick value of 1 makes 0.785 rad/s, or 45 degrees a second.
	float turning = Pi / 2 * RotateSpeed * lock * joystick_->mValue;
	// The dot product is 1 ahead, 0 at a right angle, where it turns on the spot, and negative
	// behind, where it backs up.
	mMoveRb->SetVelocity(Flat(forward) * MoveSpeed * glm::dot(stick, forward));
	LastRotate = Euler({0, EulerOf(LastRotate).y + turning / DegToRad * dt, 0});
	object->SetLocalRotation(LastRotate);
	return turning;
}

void CarPlayer::ShowDriving(bool drives, float turning) {
	// A rate of 0.785 rad/s shows as 15.7 degrees at a MAX_ANGLE of 40. The clamp matters for a
	// large RotateSpeed: at 2, the full rate would give 62.8.
	Quat steering = Euler({0, std::clamp(turning * MAX_ANGLE / 2, -MAX_ANGLE, MAX_ANGLE), 0});
	for (SceneObject* wheel : {leftFontWheelTrans.Get(), rightFronWheelTrans.Get()})
		if (wheel) wheel->SetLocalRotation(steering);
	// The wheels above follow every step, but what comes below runs only when driving starts or
	// ends, so that sound and particles aren't started again at each step.
	if (std::exchange(isParticlePlay_, drives) == drives) return;
	if (mAnimator) mAnimator->SetBool(AniHashMoving, drives);
	if (motor) drives ? motor->Play() : motor->Stop();
	for (auto& particles : mMoveParticles)
		if (particles) drives ? particles->Play() : particles->Stop();
}

void PlayerCoffin::ShowDriving(bool drives, float) {
	if (mAnimator) mAnimator->SetBool(AniHashMoving, drives);
	for (auto& mummy : mummyAnimators)
		if (mummy) mummy->SetBool(AniHashMoving, drives);
}

// ---- The tank

void TankPlayer::OnStart() {
	PlayerBase::OnStart();
	turretRotation_ = mPaotaTrans->Rotation();
}

void TankPlayer::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	SearchTarget();
	// Flattened, so the turret stays level whatever the target's height. Without a target it
	// swings back to the hull's heading.
	Quat wanted = TargetTrans ? LookRotation(Flat(TargetTrans->Position() - mPaotaTrans->Position())) : object->Rotation();
	// Kept in the world and written back each frame, so a turn of the hull doesn't carry the
	// turret along. At the default 10 degrees/s, a quarter turn takes 9 s.
	turretRotation_ = RotateTowards(turretRotation_, wanted, paotaRotateSpeed * dt);
	mPaotaTrans->SetRotation(turretRotation_);
	bool drives = IsControl && !IsStanding();
	if (mAnimator) mAnimator->SetBool(AniHashMoving, drives);
	TavroUtils::SetActive(moveFeedback, drives);
}

bool TankPlayer::CanFire() { return !IsReleaseDragBlocked() && CheckAimAngle(mPaotaTrans, TargetTrans, TurretTolerance); }

// ---- The tower

void PlayerTower::StartControl(EnemyBase* enemy) {
	if (enemy) {
		// The foot stands unturned and only the gun takes over the enemy's heading.
		object->SetPose({enemy->object->Position(), NoRotation});
		rotateRootTrans->SetRotation(enemy->object->Rotation());
	}
	// Read before TakeOver, after which this method doesn't touch the enemy again.
	bool isOffered = enemy && enemy->IsAdEnemy;
	TakeOver(enemy);
	if (isOffered) RestoreFullHp();
	// Both start at the gun's present heading; an older TargetRotate would make it swing away at
	// the first turn.
	LastRotate = TargetRotate = rotateRootTrans->Rotation();
}

/// Between fights its time stands still, and a player who is glued in would sit in it for ever: it lets him go.
void PlayerTower::UpdateAttachDuration(float dt) {
	PlayerBase::UpdateAttachDuration(dt);
	auto* room = EnemyContainer::Instance();
	bool atPeace = isInRest || (room && (room->IsClear || (room->levelPart && room->levelPart->IsRestPart)));
	if (atPeace && !IsLosingControl && TheRun().HaveEffect(ItemEffectType::EffectCantCancelPossess)) EndControl(false, true);
}

void PlayerTower::OnPhysicsStep(float dt) {
	// The base's step isn't called: the stick gets nothing but this turn.
	if (!IsLosingControl && IsMoving && IsControl) UpdateRotate(dt);
}
void PlayerTower::UpdateRotate(float dt) {
	LastRotate = RotateTowards(LastRotate, TargetRotate, RotateSpeed * dt);
	rotateRootTrans->SetRotation(LastRotate);
}

// ---- The hydrant

void HydrantPlayer::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	SearchTarget();
	// Comes after the base's update, so a target's direction wins over whatever that left in
	// `TargetRotate`.
	if (TargetTrans) TargetRotate = LookRotation(Flat(TargetTrans->Position() - object->Position()));
	if (mAnimator) mAnimator->SetBool(AniHashMoving, IsControl && !IsStanding());
}
