/*
 * Moves the two kinds of actors on a clean-up field: the player's hole or robot, and a girl who
 * strolls and flees. For both, the frame update decides on direction, deflection or heading, and
 * the physics step turns that into velocities, set anew each time. Stick events begin and end the
 * player's moves; the first press also starts the game, and letting go makes the robot shove.
 * Shoving and falling off run as tasks whose flags, IsAttacking and IsDie, block steering until
 * they end.
 */
#include "game/modes/cleanup/CleanActors.h"

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshShape.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/enemies/EnemyContainer.h"
#include "game/input/JoystickControl.h"
#include "game/modes/cleanup/CleanField.h"
#include "game/modes/cleanup/CleanStage.h"

using namespace GameConstant;

REGISTER_COMPONENT(PlayerClearRubbish)
REGISTER_COMPONENT(CleanGirl)

static constexpr float FallenDepth = 0.5f; // m
static constexpr float RespawnTime = 1.5f, PlateReturnTime = 0.4f, GaugeGrowTime = 0.3f; // s
static constexpr float RobotRestSink = 10, RobotDriveSink = 5; // m/s with which it is held to the floor
static constexpr float HolePull = 300; // N
static constexpr float GirlAirTime = 0.5f, GirlFleeTime = 3; // s
static constexpr float GirlRestChance = 0.2f;

// ---- The player

void PlayerClearRubbish::OnStart() {
	generator_ = object->GetInParents<CleanStageGenerator>();
	start_ = {object->Position(), object->Rotation()};
	mMoveRb->SetCenterOfMass(Vec3(0));
	mMoveRb->maxSpin = maxAngularVelocity;
	if (!(stick_ = JoystickControl::Instance())) return;
	stick_->OnTouchDown.Add(this, &PlayerClearRubbish::StartMoving);
	stick_->OnTouchUp.Add(this, &PlayerClearRubbish::EndMoving);
	if (stick_->IsDrag()) StartMoving(); // held since before the field was there
}

void PlayerClearRubbish::StartMoving() {
	if (!IsActive()) return;
	isMoving_ = true;
	// The exchange empties generator_, so only the first press that finds the player active starts
	// the game.
	if (CleanStageGenerator* game = std::exchange(generator_, nullptr)) game->StartGame();
}

// Only a release that ends a move asks for a shove; if StartMoving never took hold, this passes
// false and nothing happens.
void PlayerClearRubbish::EndMoving() { Attack(std::exchange(isMoving_, false)); }

void PlayerClearRubbish::OnUpdate(float) {
	// Cleared each frame, or the physics step would go on with an old deflection once play stops
	// or the player falls.
	deflection_ = 0;
	if (!GameManager::IsPlaying() || IsDie || !stick_) return;
	if (stick_->IsDrag()) {
		if (Vec2 to = stick_->mDirection; to != Vec2(0)) way_ = Normalized({to.x, 0, to.y});
		deflection_ = std::min(stick_->mValue, 1.0f);
		ED_OnDrag();
		ED_OnDrag.Clear();
	}
	if (object->Position().y < -FallenDepth) Run(DoDie());
}

void PlayerClearRubbish::OnLateUpdate(float) {
	if (tran_Canvas) tran_Canvas->SetPosition(object->Position());
}

void PlayerClearRubbish::OnPhysicsStep(float dt) {
	// Stands before the IsDie check, so that the plate stays with the robot while it falls.
	if (rig_push && tran_collider) {
		rig_push->MovePosition(tran_collider->Position());
		rig_push->MoveRotation(tran_collider->Rotation());
	}
	if (IsDie) return;
	mMoveRb->SetVelocity(IsRobot() ? -Up * RobotRestSink : Vec3(0));
	// With a loss of 1 and a step of 0.02 s, 98% of the spin stays. The clamp keeps a long step
	// from reversing it.
	mMoveRb->SetAngularVelocity(mMoveRb->AngularVelocity() * (1 - Clamp01(dt * lostAngularVelocity)));
	if (!isMoving_ || deflection_ == 0 || IsAttacking || b_Bomm) return;
	IsRobot() ? Drive() : Glide();
}

float PlayerClearRubbish::Speed() const {
	auto* room = EnemyContainer::Instance();
	return MoveSpeed * deflection_ * (room && room->IsClear ? levelClearSpeedRatio : 1);
}

void PlayerClearRubbish::Drive() {
	Vec3 ahead = object->Forward();
	// Facing way_ adds no spin, 60 degrees off adds half of RotateSpeed, 90 degrees or more all of
	// it.
	float turn = RotateSpeed * (1 - std::max(0.0f, glm::dot(ahead, way_)));
	float side = ahead.z * way_.x - ahead.x * way_.z; // straight behind counts as right: else keys could never turn it round
	mMoveRb->SetAngularVelocity(mMoveRb->AngularVelocity() + Up * (side < 0 ? -turn : turn));
	mMoveRb->SetVelocity(Flat(ahead) * Speed() - Up * RobotDriveSink);
}

void PlayerClearRubbish::Glide() {
	object->SetRotation(LookRotation(way_));
	mMoveRb->SetVelocity(way_ * Speed());
}

void PlayerClearRubbish::Attack(bool isAttack) {
	if (isAttack && IsRobot() && IsActive() && !IsAttacking && !IsDie) Run(Push());
}

// IsAttacking holds through both waits, by default 0.5 + 0.4 s, and for that long bars driving and
// a second push.
Task PlayerClearRubbish::Push() {
	IsAttacking = true;
	shoved_.clear();
	// A t_end left over from the push before, as after hitting a wall, could cut this shot short.
	if (an_Robot) an_Robot->ResetTrigger("t_end"), an_Robot->SetTrigger("t_shot");
	Sound2D::PlayEffect("Audio/push");
	co_await Seconds(PushEndTime);
	if (an_Robot) an_Robot->SetTrigger("t_end");
	co_await Seconds(PlateReturnTime);
	IsAttacking = false;
}

void PlayerClearRubbish::OnTriggerStay(Collider& other) {
	if (IsRobot()) return IsAttacking ? Shove(*other.object) : void();
	Body* body = other.object->Layer() == LayerMask_Rubbish ? other.AttachedBody() : nullptr;
	if (body) body->AddForce(-Up * HolePull);
}

/// Once for each thing in a push, also for what lay against the plate before.
void PlayerClearRubbish::Shove(SceneObject& thing) {
	if (std::ranges::count(shoved_, &thing, &Ref<SceneObject>::Get)) return;
	shoved_.emplace_back(&thing);
	if (thing.Layer() == LayerMask_Wall && an_Robot) an_Robot->SetTrigger("t_end");
	if (auto* piece = thing.GetComponent<Rubbish>()) piece->rig->AddVelocity(object->Forward() * piece->AddForce);
}

Task PlayerClearRubbish::DoDie() {
	// Set before the touch is cancelled: should that raise EndMoving, Attack refuses to push.
	IsDie = true;
	stick_->CancelTouch(), stick_->DisableDrag();
	co_await Seconds(RespawnTime);
	object->SetPose(start_);
	IsDie = false;
	stick_->EnableDrag();
}

void PlayerClearRubbish::SetFill(float value, float size) {
	if (img_Fill) img_Fill->fill = value;
	if (!tran_Canvas) return;
	world->tweens.Kill(tran_Canvas.Get());
	world->tweens.Scale(tran_Canvas, size, GaugeGrowTime);
}

// ---- The girl

void CleanGirl::OnUpdate(float dt) {
	if (isDead_) return;
	if (b_drop && LosesFooting(dt)) return Die();
	timeLeft_ -= dt;
	Vec3 at = object->Position();
	// A flight under way comes before the distance checks, so she keeps her heading until the time
	// is up or she bumps into something.
	if (isFleeing_) {
		isFleeing_ = timeLeft_ > 0;
	} else if (!b_drop && tran_Center && Distance(at, tran_Center->Position()) > f_Rad) {
		Flee();
		WallRandomAngle();
	} else if (tranPlayer && Distance(at, tranPlayer->Position()) < f_FleeDistance) {
		Flee();
		Head(at - tranPlayer->Position(), world->random.Range(-Fleeangle, Fleeangle));
	} else if (timeLeft_ <= 0) {
		Wander();
	}
}

bool CleanGirl::LosesFooting(float dt) {
	// The ray starts 1 m above her and is 10 m long, so ground up to 9 m below still counts as
	// footing.
	bool stands = world->Get<Physics>().Raycast(object->Position() + Up, -Up, 10, 1u << LayerMask_Ground);
	timeInAir_ = stands ? 0 : timeInAir_ + dt;
	return timeInAir_ > GirlAirTime;
}

void CleanGirl::Wander() {
	bool rests = world->random.Chance(GirlRestChance);
	Vec2 time = rests ? dazeTime : moveTime;
	timeLeft_ = world->random.Range(time.x, time.y);
	ChangeMoveSpeed(rests ? 0 : f_WalkSpeed);
	if (!rests) Head(Forward, float(world->random.Int(0, 360)));
}

void CleanGirl::Flee() {
	isFleeing_ = true;
	timeLeft_ = GirlFleeTime;
	ChangeMoveSpeed(f_RunSpeed);
}

// A way of (1, 0, 0) gives 90 degrees; with 20 degrees off she heads for 110.
void CleanGirl::Head(Vec3 way, float degreesOff) { heading_ = Euler({0, std::atan2(way.x, way.z) / DegToRad + degreesOff, 0}); }

void CleanGirl::WallRandomAngle() {
	if (tran_Center) Head(tran_Center->Position() - object->Position(), float(world->random.Int(-10, 10)));
	// Runs after Flee too, and then replaces the flight's 3 s.
	timeLeft_ = world->random.Range(2, 3.5f);
}

void CleanGirl::ChangeMoveSpeed(float speed) { an_Girl->SetFloat("f_speed", moveSpeed_ = speed); }

void CleanGirl::OnPhysicsStep(float dt) {
	if (isDead_) return;
	// Turns by a share of what is left: a step of 0.02 s at speed 10 covers a fifth of it, so the
	// turn slows towards its end.
	object->SetRotation(glm::slerp(object->Rotation(), heading_, dt * f_RotateSpeed));
	rig->SetVelocity(object->Forward() * (f_speedUnit * moveSpeed_));
}

void CleanGirl::OnCollisionEnter(const Collision& hit) {
	int layer = hit.other->object->Layer();
	// One who can fall ignores other contacts, such as the floor's; one who can't turns back at
	// any contact.
	if (!b_drop || layer == LayerMask_Wall || layer == LayerMask_Rubbish) WallRandomAngle();
}

// Once isDead_ is set, OnPhysicsStep no longer overwrites the velocity, and with nothing frozen
// the body is left to physics.
void CleanGirl::Die() {
	isDead_ = true;
	rig->SetVelocity(Vec3(0));
	rig->frozen.clear();
	an_Girl->SetTrigger("t_die");
}
