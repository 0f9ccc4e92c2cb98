/*
 * Moves a slime through a CharacterController instead of giving a body its velocity directly.
 * Steering, dashing and coming down all end in Walk, which needs `walker_` and does nothing
 * without it. What the controller runs into comes back through Push, which hands the slime's own
 * speed on to loose bodies.
 */
#include "game/actors/bodies/MainBaseQuibPlayer.h"

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/physics/CharacterController.h"
#include "engine/sound/Sound.h"
#include "game/actors/SwallowTip.h"
#include "game/input/JoystickControl.h"

REGISTER_COMPONENT(MainBaseQuibPlayer)

namespace {
constexpr float HomeTurnSpeed = 1080; // degrees/s
constexpr float SteepestPush = -0.3f; // of its direction's height: below that it stands on the thing
} // namespace

void MainBaseQuibPlayer::OnCreate() {
	QuibPlayer::OnCreate();
	walker_ = GetComponent<CharacterController>();
	if (!walker_) return LogError(object->Path() + ": needs a CharacterController");
	walker_->onHit.Add(this, &MainBaseQuibPlayer::Push);
}

void MainBaseQuibPlayer::OnPhysicsStep(float dt) {
	QuibPlayer::OnPhysicsStep(dt);
	// Let go in mid-air, it still comes down.
	if (IsControl && !IsMoving && !IsDashing && !IsScaleHide && walker_ && !walker_->IsGrounded()) Walk(Vec3(0));
}

void MainBaseQuibPlayer::UpdateMove() {
	// The two ratios multiply: without a target and while weak, both apply. A target or a lesson
	// lifts only the first.
	float factor = (HaveTarget || IsLearning ? 1 : levelClearSpeedRatio) * (IsWeak ? weakSpeedRatio : 1);
	Walk(joystick_ && joystick_->IsDrag() ? StickDirection() * (factor * MoveSpeed * SpeedValue) : Vec3(0));
}
void MainBaseQuibPlayer::UpdateRotate(float dt) {
	LastRotate = RotateTowards(LastRotate, TargetRotate, HomeTurnSpeed * dt);
	object->SetLocalRotation(LastRotate);
}
void MainBaseQuibPlayer::Walk(Vec3 velocity) {
	if (walker_) walker_->SimpleMove(velocity, world->time.physicsStep);
}

void MainBaseQuibPlayer::Push(const WalkerHit& hit) {
	Body* loose = hit.collider->AttachedBody();
	// Something hit at a direction height of -0.5 is underfoot and stays put; at -0.1 it is
	// shoved.
	if (!loose || loose->IsKinematic() || hit.moveDirection.y < SteepestPush) return;
	// The speed is set, not added, so contact over many steps doesn't pile it up.
	loose->SetVelocity(Flat(hit.moveDirection) * glm::length(walker_->Velocity()));
}
