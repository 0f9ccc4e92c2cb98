/*
 * Runs the player's ground bodies frame by frame: the base update, a search for a target, a turn
 * towards it, then word to the animator. GroundBody holds this path, and the kinds bend it by
 * overriding TheRules and CanFire. PlayerDoubleGunMan has its own search and update for two
 * targets, but shares FaceTarget and Animate. During a pause the path ends after the base update.
 */
#include "game/actors/bodies/GroundBodies.h"

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/render/Particles.h"
#include "game/actors/PropHolder.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/input/JoystickControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(GroundBody)
REGISTER_COMPONENT(PlayerMeleeSoldier)
REGISTER_COMPONENT(PlayerBunnyGirl)
REGISTER_COMPONENT(PlayerMeleeClown)
REGISTER_COMPONENT(PlayerMeleeVertical)
REGISTER_COMPONENT(PlayerChomper)
REGISTER_COMPONENT(PlayerJumpClown)
REGISTER_COMPONENT(PlayerSweepingRobot)
REGISTER_COMPONENT(VendMachinePlayer)
REGISTER_COMPONENT(PlayerGarbageCan)
REGISTER_COMPONENT(PlayerRange)
REGISTER_COMPONENT(SoldierPlayer)
REGISTER_COMPONENT(PlayerMolotovTrooper)
REGISTER_COMPONENT(PlayerDoubleGunMan)

// ---- What all share

void GroundBody::OnUpdate(float dt) {
	PlayerBase::OnUpdate(dt);
	if (GameManager::IsGamePause()) return;
	SearchTarget();
	bool faces = WantsToFace();
	if (faces) FaceTarget(TargetTrans->Position());
	Animate(faces);
}

bool GroundBody::WantsToFace() {
	// OnUpdate reads TargetTrans right after a true answer, so this check also guards that access.
	if (!HaveTarget || !TargetTrans) return false;
	switch (TheRules().facing) {
		case Facing::Never: return false;
		case Facing::Standing: return IsStanding();
		case Facing::MayFire: return CanFireByReleaseConfig();
		case Facing::MayFireOrAttacking: return CanFireByReleaseConfig() || IsAttacking;
	}
	return false;
}

void GroundBody::Animate(bool facingTarget) {
	if (!mAnimator) return;
	Rules rules = TheRules();
	if (rules.strafing != Strafing::Never)
		Strafe(facingTarget || (rules.strafing == Strafing::FacingOrAttacking && IsAttacking && !HaveTarget));
	if (rules.walks) mAnimator->SetBool(AniHashMoving, !IsStanding() && IsControl);
	bool pressed = joystick_ && (joystick_->IsAttackPress || joystick_->IsDrag());
	// WhilePressed needs a press or drag besides the target; WithTarget needs the target alone.
	if (rules.alert != Alert::Never)
		mAnimator->SetBool(AniHashHaveTarget, HaveTarget && (pressed || rules.alert == Alert::WithTarget));
}

void GroundBody::FaceTarget(Vec3 point) {
	Vec3 way = Flat(point - object->Position());
	// A target on the same spot gives no direction, so the former heading stays.
	if (way != Vec3(0)) TargetRotate = LookRotation(way);
	IsRotateWithJoyStick = false;
}

void GroundBody::Strafe(bool sideways) {
	Vec2 stick = joystick_ ? joystick_->mDirection : Vec2(0);
	Vec3 step{0, 0, joystick_ ? joystick_->mValue : 0};
	// The conjugate of a unit rotation is its inverse, so this turns the stick's direction into
	// the body's own space. A body facing +X with the stick at (0, 1) gets x = -1 and z = 0, a
	// step to its left. Without sideways steps, only the stick's strength goes in, as forward
	// motion.
	if (sideways) step = Normalized(glm::conjugate(object->Rotation()) * Vec3(stick.x, 0, stick.y));
	mAnimator->SetFloat(AniHashMoveX, step.x);
	mAnimator->SetFloat(AniHashMoveY, step.z);
}

bool GroundBody::HasTargetInReach() const {
	return HaveTarget && TargetTrans && !IsReleaseDragBlocked() &&
	    EnemyContainer::AttackRangeCheck(object->Position(), TargetTrans->Position(), AttackRange);
}
bool GroundBody::CanFire() { return HasTargetInReach(); }

// ---- The kinds

bool PlayerChomper::CanFire() {
	return HasTargetInReach() && CheckAimAngle(weaponAim_ ? weaponAim_.Get() : object, TargetTrans, 90);
}

void VendMachinePlayer::OnUpdate(float dt) {
	GroundBody::OnUpdate(dt);
	bool blows = CanFireByReleaseConfig() && CanFire();
	// The effect is told only when the answer changes, not started anew each frame.
	if (blows == isPlayQiliuEffect_ || !qiliuEffect) return;
	isPlayQiliuEffect_ = blows;
	blows ? qiliuEffect->Play() : qiliuEffect->Stop();
}
void VendMachinePlayer::UpdateMove() {
	GroundBody::UpdateMove();
	if (mAnimator) mAnimator->SetFloat(AniHashDragValue, SpeedValue);
}

bool PlayerRange::CanFire() {
	if (!HaveTarget || !TargetTrans || IsReleaseDragBlocked()) return false;
	// Without NeedAngleCheck any found target will do, whatever its distance; with it, the target
	// must also be within AttackRange.
	return !NeedAngleCheck || HasTargetInReach();
}

void PlayerMolotovTrooper::InitProperty() {
	GroundBody::InitProperty();
	AttackMinRange = propHolder->GetPropValueF(PropType::AttackMinRange, level, 0);
}
void PlayerMolotovTrooper::UpdateProperty() {
	GroundBody::UpdateProperty();
	// Read again here because the value depends on the level.
	AttackMinRange = propHolder->GetPropValueF(PropType::AttackMinRange, level, 0);
}
bool PlayerMolotovTrooper::CanFire() {
	// HasTargetInReach has no lower bound, so the range is checked here with both ends. With a
	// minimum of 3 m and a range of 8 m, a target at 2 m is refused.
	return HaveTarget && !IsReleaseDragBlocked() && CheckAimAngle(object, TargetTrans, 10) &&
	    IsTargetInRange(object, TargetTrans, {AttackMinRange, AttackRange});
}

// ---- Two guns

void PlayerDoubleGunMan::OnCreate() {
	GroundBody::OnCreate();
	// Kept in local space, so that the resting place moves and turns with the body.
	if (leftAimTrans) leftRest_ = leftAimTrans->LocalPosition();
	if (rightAimTrans) rightRest_ = rightAimTrans->LocalPosition();
}

void PlayerDoubleGunMan::SearchTarget() {
	// Cleared first: when firing isn't allowed or there is no room, no target remains and both
	// aims drift back to rest.
	leftTarget_ = rightTarget_ = anyTarget_ = nullptr;
	if (auto* room = EnemyContainer::Instance(); room && CanFireByReleaseConfig()) {
		auto on = [&](float angle) {
			EnemyBase* e = room->GetNearestTargetWithAngle(object, AttackRange, angle);
			return e ? e->object : nullptr;
		};
		leftTarget_ = on(-searchAngle);
		rightTarget_ = on(searchAngle);
		if (EnemyBase* e = room->GetNearestTarget(object->Position(), AttackRange)) anyTarget_ = e->object;
	}
	HaveTarget = leftTarget_ || rightTarget_ || anyTarget_;
	// anyTarget_ only gives the body something to face; CanFireToTarget ignores it, so neither
	// side may fire at it.
	TargetTrans = leftTarget_ ? leftTarget_ : rightTarget_ ? rightTarget_ : anyTarget_;
}

void PlayerDoubleGunMan::MoveAim(SceneObject* aim, const SceneObject* target, Vec3 rest, float dt) {
	if (!aim) return;
	if (target)
		aim->SetPosition(MoveTowards(aim->Position(), target->Position() + aimOffset, targetMoveSpeed * dt));
	else
		aim->SetLocalPosition(MoveTowards(aim->LocalPosition(), rest, targetMoveSpeed * dt));
}

void PlayerDoubleGunMan::OnUpdate(float dt) {
	// Skips GroundBody's update, which would search and animate a second time in the frame.
	PlayerBase::OnUpdate(dt);
	if (GameManager::IsGamePause()) return;
	// Counted after the pause check, so a pause doesn't use up the cooldown.
	tempCooldown_ += dt;
	SearchTarget();
	MoveAim(leftAimTrans, leftTarget_, leftRest_, dt);
	MoveAim(rightAimTrans, rightTarget_, rightRest_, dt);
	if (leftTarget_ && rightTarget_)
		FaceTarget((leftTarget_->Position() + rightTarget_->Position()) * 0.5f);
	else if (TargetTrans)
		FaceTarget(TargetTrans->Position());
	Animate(HaveTarget);
}

bool PlayerDoubleGunMan::CanFireToTarget(TargetType type) {
	// Both guns share this timer, which AttackEvent sets to zero, so a shot from one holds back
	// the other for sharedShootCooldown.
	if (tempCooldown_ < sharedShootCooldown) return false;
	return type == TargetType::LeftTarget ? bool(leftTarget_) : type == TargetType::RightTarget && rightTarget_;
}
