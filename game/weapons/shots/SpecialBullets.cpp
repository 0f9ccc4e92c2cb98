/*
 * Flies shots whose paths differ from a plain straight line, and decides what ends them. InitSub
 * readies a shot for one flight, UpdateBulletMove sets the heading and hands the distance to Step,
 * and CheckHit deals with whatever lies on the stretch covered; the bouncing bomb leaves its
 * motion to physics instead. One object may serve several flights, so each start resets what the
 * last one left behind. Code that goes on after a hit compares Flight() with the value read before
 * it. ProjectileMotion stands apart as a plain component that moves its object without any hit
 * test.
 */
#include "game/weapons/shots/SpecialBullets.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/core/ScratchList.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Particles.h"

using namespace GameConstant;

REGISTER_COMPONENT(BulletBoomerang)
REGISTER_COMPONENT(BulletBounce)
REGISTER_COMPONENT(TumblingShot)
REGISTER_COMPONENT(BulletJunkWords)
REGISTER_COMPONENT(BulletShoumaiji)
REGISTER_COMPONENT(BulletLaserRing)
REGISTER_COMPONENT(BulletCannon)
REGISTER_COMPONENT(ProjectileMotion)

namespace {
constexpr float CatchDistance = 0.2f; // m from the muzzle
constexpr float WordSwellTime = 0.5f; // s
constexpr Vec2 WordSpeed{10, 30}; // m/s, between the two
constexpr float CanRestTime = 8, RingFadeTime = 0.5f; // s
constexpr float ShellHomingRange = 8; // m
// Lower bound for the flight times that are divided by below; an aim straight underneath would
// otherwise give a time of 0.
constexpr float ShortestArc = 0.05f; // s
} // namespace

// ---- Out and back

void BulletBoomerang::UpdateBulletMove(float dt) {
	BulletBase::UpdateBulletMove(dt);
	// Splits the frame's way at the turning point, so the reach doesn't depend on the frame rate.
	// With 9.7 of 10 m flown and 0.5 m to go, 0.3 m lead out and 0.2 m lead back.
	float length = realSpeed_ * dt, out = std::clamp(maxDistance - distance_, 0.0f, length);
	distance_ += length;
	int flight = Flight();
	if (out > 0) Step(object->Forward() * out);
	// The outward step can hit something and end the flight, so the rest is flown only if this is
	// still the same one.
	if (out < length && flight == Flight() && IsFlying()) FlyBack(length - out);
}
void BulletBoomerang::FlyBack(float length) {
	if (!followMuzzle_ || !followMuzzle_->IsActive()) return OnHitDestroy(SpentTime);
	Vec3 way = followMuzzle_->Position() - object->Position();
	float left = glm::length(way);
	int flight = Flight();
	// Aims anew in every frame, so it also finds a muzzle that has moved since the shot.
	object->SetRotation(LookRotation(way));
	Step(object->Forward() * std::min(length, left));
	// Caught once less than CatchDistance remains: 0.6 m away with a step of 0.5 m leaves 0.1 m,
	// which ends it.
	if (left - length < CatchDistance && flight == Flight()) OnHitDestroy(SpentTime);
}

// ---- The bouncing bomb

void BulletBounce::InitSub() {
	// A radius of 0 in the shot's data means that the launcher set no blast, so the bomb's own
	// radius and damage step in together.
	if (mBulletData.explosionRadius == 0) {
		mBulletData.explosionRadius = explosionRadius;
		mBulletData.explosionDamage = explosionDamage;
	}
	hasHinted_ = false;
	if (auto* body = GetComponent<Body>()) {
		// Sets both velocities outright, so no roll or spin from an earlier flight carries over.
		body->SetVelocity(startVelocity_);
		body->SetAngularVelocity(Vec3(0));
	}
}
void BulletBounce::UpdateBulletMove(float) {
	if (!autoExplosion) return;
	if (TimeElapsed() >= explosionTime) return BlowUp(mExplosionEffect, mExplosionSound);
	// The exchange runs only once the hint is due, so it plays a single time in a flight. With a
	// fuse of 5 s and a hintTime of 1 s that is at 4 s.
	if (TimeElapsed() < explosionTime - hintTime || std::exchange(hasHinted_, true)) return;
	if (auto* animator = GetComponent<Animator>()) animator->Play("Hint");
}
void BulletBounce::OnTriggerEnter(Collider& other) {
	// Solid contacts arrive here too, through OnCollisionEnter. Other layers, such as walls and
	// the shooter's own side, leave the bomb rolling.
	if (other.object->Layer() == (IsPlayerWeapon ? LayerMask_Enemy : LayerMask_Player)) BlowUp(mExplosionEffect, mExplosionSound);
}

// ---- Words and cans

void TumblingShot::InitSub() {
	model_ = mBullets.empty() ? nullptr : world->random.Pick(mBullets);
	// Goes through all the models, since the one shown in the last flight may still be active.
	// Empty entries are allowed, and picking one leaves the shot without a model.
	for (auto& model : mBullets)
		if (model) model->SetActive(model == model_);
	if (model_) model_->SetRotation(world->random.Rotation());
}
void TumblingShot::Tumble(float dt) {
	// The heading's own angles serve as the spin per second: a yaw of 90 degrees turns the model
	// by 1.8 degrees in 0.02 s.
	if (model_) model_->SetLocalRotation(model_->LocalRotation() * Euler(EulerOf(object->Rotation()) * dt));
}

bool TumblingShot::StrikeFirstMet(float moveDistance, float spentTime) {
	ScratchList<RayHit> hits(*world);
	if (!StopAtContact(bulletRadius, moveDistance, hits.items)) return false;
	for (int flight = Flight(); const RayHit& hit : hits.items) {
		if (!hit.collider->IsActive()) continue; // an earlier hit took it away
		ActorBase* actor = FindVictim(*hit.collider);
		if (!actor) HitScenery(hit);
		// A stop hit takes no damage but still uses up the shot. PassOnce keeps an actor with
		// several colliders from being struck twice.
		if (actor && !IsStopHit(*actor) && struck_.PassOnce(*actor)) Strike(*actor, hit, DamageType::Bullet);
		if (flight != Flight()) return false; // the hit ended the room, and the shot with it
	}
	// Spent only after the whole list, so everything touched at the same moment gets its hit.
	OnHitDestroy(spentTime);
	return true;
}

void BulletJunkWords::InitSub() {
	TumblingShot::InitSub();
	// Starts from nothing, or the word would show at the full size of its last flight until the
	// first update.
	if (model_) model_->SetLocalScale(Vec3(0));
	startSpeed = world->random.Range(WordSpeed.x, WordSpeed.y); // of its next flight
}
void BulletJunkWords::UpdateBulletMove(float dt) {
	// Eased out, so it grows fastest at first: after 0.25 s of the 0.5 s it has 0.75 of its size.
	if (model_) model_->SetLocalScale(Vec3(Eased(Ease::OutQuad, Clamp01(TimeElapsed() / WordSwellTime))));
	Tumble(dt);
	Step(object->Forward() * (realSpeed_ * dt));
}

void BulletShoumaiji::InitSub() {
	TumblingShot::InitSub();
	// The code steers the can in flight; CheckHit may have handed the body to physics at the end
	// of an earlier one.
	if (auto* body = GetComponent<Body>()) body->SetKinematic(true);
}
void BulletShoumaiji::UpdateBulletMove(float dt) {
	Tumble(dt);
	StepOnArc(gravity, dt);
}
void BulletShoumaiji::CheckHit(float moveDistance) {
	if (isExplosion) return CheckHitExplosion(moveDistance);
	auto* body = GetComponent<Body>();
	// Physics takes over only when the can was really spent here, and lets it drop and lie for
	// CanRestTime. If a hit ended the flight otherwise, the body is left alone.
	if (StrikeFirstMet(moveDistance, CanRestTime) && body) body->SetKinematic(false);
}
void BulletShoumaiji::HitScenery(const RayHit& hit) { HideBreakable(*hit.collider); }

void BulletShoumaiji::CheckHitExplosion(float moveDistance) {
	ScratchList<RayHit> hits(*world);
	if (!StopAtContact(bulletRadius, moveDistance, hits.items)) return;
	Explosion blast = CreateExplosion();
	blast.radius = ExplosionRadius;
	blast.hit.dmg = damage;
	blast.effect = mExplosionEffect;
	// The blast is filled in first and goes off last, so whatever it sets in motion finds the can
	// already spent.
	OnHitDestroy(SpentTime);
	blast.GoOff();
}

// ---- The ring

void BulletLaserRing::InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) {
	// Levels the heading before the base class sets up the flight, so the ring runs parallel to
	// the ground.
	object->SetRotation(LookRotation(Flat(object->Forward())));
	BulletData atOwnSpeed = data;
	// Works on a copy with startSpeed 0, so the speed that the launcher asked for plays no part.
	atOwnSpeed.startSpeed = 0;
	BulletBase::InitBullet(isPlayerWeapon, lookAt, atOwnSpeed);
}

void BulletLaserRing::CheckHit(float moveDistance) {
	ScratchList<RayHit> hits(*world);
	Vec3 start = Sweep(bulletRadius, moveDistance, hits.items);
	for (int flight = Flight(); const RayHit& hit : hits.items) {
		bool ends = hit.collider->IsActive() && Meet(hit);
		if (flight != Flight()) return; // the hit ended the room, and the shot with it
		if (!ends) continue;
		// The sweep covers the whole stretch, so the ring is set back to where it met its end: 0.2
		// m from the start if the hit lies there, even when the frame's way was 0.6 m.
		object->SetPosition(start + object->Forward() * hit.distance);
		if (ringEffect) ringEffect->Stop();
		return OnHitDestroy(RingFadeTime);
	}
}
bool BulletLaserRing::Meet(const RayHit& hit) {
	if (ActorBase* actor = FindVictim(*hit.collider)) {
		// Neither a stop hit nor somebody already struck ends the ring, whoever fired it.
		if (IsStopHit(*actor) || !struck_.PassOnce(*actor)) return false;
		Strike(*actor, hit, DamageType::Bullet);
		return !IsPlayerWeapon;
	}
	if (hit.collider->object->Layer() == LayerMask_Breakable) {
		HideBreakable(*hit.collider);
		return false;
	}
	HitWallEffect(hit);
	return true;
}

// ---- Shells

void BulletCannon::InitSub() {
	homing_.Begin(*world);
	homing_.SearchAlways();
	// Replaces whatever range came with the shot's data.
	mBulletData.followRange = ShellHomingRange;
	fall_ = gravity;
	if (!mBulletData.isForceToTarget || realSpeed_ <= 0) return;
	Vec3 way = Flat(mBulletData.targetPoint - object->Position());
	float time = std::max(glm::length(way) / realSpeed_, ShortestArc);
	startVelocity_ = Normalized(way) * realSpeed_;
	// Solves height + fall * time² / 2 = 0, so the shell reaches height 0 just above the aim. From
	// 1 m up, 10 m away at 20 m/s, it flies 0.5 s and falls at -8 m/s².
	fall_ = -2 * object->Position().y / (time * time);
}
void BulletCannon::UpdateBulletMove(float dt) {
	BulletBase::UpdateBulletMove(dt);
	if (mBulletData.IsFollow) homing_.Step(*this, dt);
	// The heading must be final before Step, which moves along it. A small weapon's shell skips
	// the bend unless ForceUseGravity is set.
	if (!mBulletData.isSmallWeapon || ForceUseGravity) BendHeading(startVelocity_, fall_, dt);
	Step(object->Forward() * (realSpeed_ * dt));
}
void BulletCannon::CheckHit(float moveDistance) {
	ScratchList<RayHit> hits(*world);
	if (StopAtContact(bulletRadius, moveDistance, hits.items)) SelfExplosion();
}

// ---- Things that are only dropped

void ProjectileMotion::OnStart() {
	startPos_ = object->Position();
	// Without a positive speed the object makes the trip in ShortestArc.
	flightTime_ = std::max(initialVelocity > 0 ? FlatDistance(startPos_, targetPosition) / initialVelocity : 0, ShortestArc);
}
void ProjectileMotion::OnUpdate(float dt) {
	// A frame without time would leave no way between the old and new place, and so no direction
	// to look in.
	if (dt <= 0 || flown_ >= flightTime_) return;
	float done = Clamp01((flown_ += dt) / flightTime_);
	// Even over the ground, ever faster downwards: from 2 m up it is still at 1.5 m half way. It
	// ends at height 0, whatever height the target has.
	Vec3 place = Flat(Lerp(startPos_, targetPosition, done)) + Up * (startPos_.y * (1 - done * done));
	object->SetPose({place, LookRotation(place - object->Position())});
}
