/*
 * Carries a pooled shot through its flight, from the launch to its return to the pool, and bends
 * homing shots. Launch places the shot and calls InitBullet, which sets side, layers, damage and
 * speed. OnUpdate then moves it through the kind's UpdateBulletMove; Step moves first and lets
 * CheckHit look back over the way. A hit leads to OnHitDestroy, and after a delay EndFlight
 * recycles the shot. Since a hit or a callback may end or restart the flight at any moment,
 * flight_ is compared before the shot is touched again.
 */
#include "game/weapons/shots/BulletBase.h"

#include <algorithm>

#include "engine/core/ScratchList.h"
#include "engine/physics/Physics.h"
#include "engine/render/Trail.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

using namespace GameConstant;

REGISTER_COMPONENT(BulletBase)

static constexpr float HomingRate = 60; // times a second that a homing shot is pulled as its curve says
static constexpr float BlastTemplateRadius = 4.5f; // m

// ---- The start of a flight

BulletBase* BulletBase::Launch(const std::string& path, const Pose& from, bool isPlayerWeapon, const BulletData& data) {
	auto* room = EnemyContainer::Instance();
	SceneObject* made = room && !path.empty() ? PoolManager::CreatePool(path, room->object) : nullptr;
	if (!made) return nullptr;
	auto* shot = made->GetComponent<BulletBase>();
	if (!shot) {
		LogError(path + ": is fired, but is no shot");
		PoolManager::RecycleObj(made);
		return nullptr;
	}
	// The pose comes before InitBullet, which takes the start velocity from the shot's forward.
	made->SetPose(from);
	shot->InitBullet(isPlayerWeapon, made->Forward(), data);
	return shot;
}

void BulletBase::OnCreate() {
	for (Trail* trail : object->GetAllInChildren<Trail>(true)) trails_.push_back(trail);
}

uint32_t BulletBase::LayersToStrike(bool isPlayerWeapon, const ActorBase* attacker) const {
	if (attacker && attacker->IsFriend && !attacker->IsHypnotized) return mFromPlayerLayerMask;
	// The member IsPlayerWeapon picks the mask, so InitBullet has to set it first. It is true for
	// a friend's shot as well, while the parameter tells how the shot was fired and decides about
	// the shield layer.
	uint32_t layers = IsPlayerWeapon ? mFromPlayerLayerMask : mFromEnemyLayerMask;
	layers |= 1u << LayerMask_HypnotizedEnemy;
	if (!isPlayerWeapon) layers |= 1u << LayerMask_Shield;
	if (attacker && attacker->IsHypnotized) layers |= 1u << LayerMask_Enemy;
	return layers;
}

void BulletBase::InitBullet(bool isPlayerWeapon, Vec3, const BulletData& data) {
	flight_++;
	// SweepBarrel, Extend and both callbacks hold for one flight and are reset here, so they have
	// to be set after this call.
	timeElapse_ = barrel_ = 0;
	reach_ = 1;
	isSpent_ = false;
	struck_.Clear();
	OnHitCallBack = nullptr;
	if (auto earlier = std::exchange(OnFlightEnd, nullptr)) earlier(); // sent off anew in mid-flight

	IsPlayerWeapon = isPlayerWeapon || (data.attacker && data.attacker->IsFriend);
	mBulletData = data;
	mBulletData.ActiveLayerMask = ActiveLayerMask = LayersToStrike(isPlayerWeapon, data.attacker);
	// The master's damage replaces both damages of the data, and only for shots fired as the
	// player's.
	if (auto* party = isPlayerWeapon && UseMasterDmg && !data.isMasterDamage ? PlayerContainer::Instance() : nullptr)
		mBulletData.damage = mBulletData.explosionDamage = party->CalculateMasterDmg(damageRatio);
	damage = mBulletData.damage;

	if (data.startSpeed != 0) startSpeed = data.startSpeed;
	realSpeed_ = startSpeed;
	startVelocity_ = object->Forward() * realSpeed_;
	// A shot from the pool would otherwise draw a streak from the end of its last flight to the
	// new muzzle.
	for (auto& trail : trails_)
		if (trail) trail->Clear();
	// The kind comes last, so that it can overwrite the speed and startVelocity_ set above. Until
	// isInit_ is set, OnHitDestroy and EndFlight do nothing.
	InitSub();
	isInit_ = true;
}

// ---- Flying

void BulletBase::OnUpdate(float dt) {
	if (!isInit_ || GameManager::IsGamePause()) return;
	timeElapse_ += dt;
	// With a life of 5 s and Extend(2) the flight ends at 10 s. This also cuts short the delay of
	// a shot that is spent near its end.
	if (maxLifeTime > 0 && timeElapse_ >= maxLifeTime * reach_) return EndFlight();
	if (!isSpent_) return UpdateBulletMove(dt);
	if ((spentTimeLeft_ -= dt) <= 0) EndFlight();
}

void BulletBase::UpdateBulletMove(float) {
	realSpeed_ = startSpeed;
	// The curve is stretched with the reach: 5 s into a life extended to 10 s it is read at 0.5.
	if (enableSpeedCurve && maxLifeTime > 0) realSpeed_ *= speedCurve.At(Clamp01(timeElapse_ / (maxLifeTime * reach_)));
}

void BulletBase::Step(Vec3 step) {
	object->SetPosition(object->Position() + step);
	if (EnableCheckHit) CheckHit(glm::length(step));
}

void BulletBase::BendHeading(Vec3 velocity, float fall, float dt) {
	// With the speed of the step's middle the arc is the same at any frame rate.
	velocity.y += fall * (timeElapse_ - dt / 2);
	if (velocity != Vec3(0)) object->SetRotation(LookRotation(velocity));
}
void BulletBase::StepOnArc(float fall, float dt) {
	BendHeading(startVelocity_, fall, dt);
	// timeElapse_ already includes this step. With a fall of -10 and steps of 0.1 s from rest, the
	// first sinks 0.05 m and the second 0.15 m: 0.2 m together, as 10 * 0.2² / 2 gives.
	Step((startVelocity_ + Up * (fall * (timeElapse_ - dt / 2))) * dt);
}

Vec3 BulletBase::Sweep(float radius, float moveDistance, std::vector<RayHit>& hits) {
	// The ball begins ahead of the shooter's middle, lest it touch the wall at his back.
	float length = moveDistance + std::max(0.0f, std::exchange(barrel_, 0) - radius);
	// The way is taken to lie straight behind the shot, so it must be turned before it is moved.
	// The barrel counts for the first sweep only: with a barrel of 0.8 m, a radius of 0.1 m and a
	// move of 0.3 m it begins 1 m back.
	Vec3 forward = object->Forward(), start = object->Position() - forward * length;
	world->Get<Physics>().SphereCastAll(start, radius, forward, length, ActiveLayerMask, hits);
	for (RayHit& hit : hits)
		if (hit.point == Vec3(0)) hit = {hit.collider, start, -forward, 0}; // it began inside
	return start;
}

bool BulletBase::StopAtContact(float radius, float moveDistance, std::vector<RayHit>& hits) {
	Vec3 start = Sweep(radius, moveDistance, hits);
	// The shooter goes first, since the nearest of the hits left decides where the shot stops.
	if (const ActorBase* shooter = mBulletData.attacker)
		std::erase_if(hits, [=](const RayHit& hit) { return FindVictim(*hit.collider) == shooter; });
	if (hits.empty()) return false;
	float first = hits.front().distance;
	// What a long frame's sweep met further on lies beyond the place where it stopped.
	std::erase_if(hits, [=](const RayHit& hit) { return hit.distance > first + radius; });
	object->SetPosition(start + object->Forward() * first);
	return true;
}

// ---- The end of a flight

void BulletBase::OnHitDestroy(float destroyTime) {
	if (!IsFlying()) return;
	// Set before the callbacks, so that a second call from within one of them returns at once.
	isSpent_ = true;
	spentTimeLeft_ = destroyTime;
	int flight = flight_;
	if (auto told = std::exchange(OnHitCallBack, nullptr)) told(object->Position());
	// The callback may have sent the shot off anew or switched it off; OnFlightEnd would then
	// belong to another flight.
	if (flight != flight_) return;
	if (auto told = std::exchange(OnFlightEnd, nullptr)) told();
	if (destroyTime <= 0 && flight == flight_) EndFlight();
}
void BulletBase::EndFlight() {
	if (isInit_) PoolManager::RecycleObj(object);
}
/// Every flight ends here: by the pool, or with its room.
void BulletBase::OnDisable() {
	isInit_ = false;
	flight_++;
	// A flight that is cut off has hit nothing, so this one is dropped without a call, while
	// OnFlightEnd is still told.
	OnHitCallBack = nullptr;
	if (auto told = std::exchange(OnFlightEnd, nullptr)) told();
}

// ---- Striking

bool BulletBase::IsStopHit(const ActorBase& target) const {
	const ActorBase* shooter = mBulletData.attacker;
	// With the shooter gone only the side is left to go by: a player's shot passes friends, and
	// other shots pass nobody.
	if (!shooter) return IsPlayerWeapon && !target.IsPlayer() && target.IsFriend;
	if (shooter == &target) return true;
	if (IsPlayerWeapon || target.IsPlayer()) return false;
	if (target.IsFriend) return shooter->IsFriend;
	// Enemies let each other's shots through, unless one of the two is hypnotized.
	return !shooter->IsFriend && !target.IsHypnotized && !shooter->IsHypnotized;
}

bool BulletBase::MayPierce(const ActorBase& actor, const RayHit& hit) {
	if (IsStopHit(actor)) return false;
	if (mBulletData.multiHit) return struck_.Pass(actor, timeElapse_, mBulletData.multiHitInterval);
	// It may come back to an earlier one, but doesn't strike two by turns while it is still inside both.
	if (struck_.IsLast(actor) || (hit.distance == 0 && struck_.Knows(actor))) return false;
	return struck_.Pass(actor, timeElapse_, -1);
}

void BulletBase::PierceSweep(float radius, float moveDistance, float spentTime) {
	ScratchList<RayHit> hits(*world);
	Sweep(radius, moveDistance, hits.items);
	int flight = flight_;
	for (const RayHit& hit : hits.items) {
		if (!hit.collider->IsActive()) continue; // an earlier hit took it away
		if (IsActorLayer(hit.collider->object->Layer())) {
			ActorBase* actor = FindReceiver(*hit.collider);
			if (!actor || !MayPierce(*actor, hit)) continue;
			Strike(*actor, hit, mBulletData.damageType == DamageType::None ? DamageType::Bullet : mBulletData.damageType);
			if (flight != flight_) return; // the hit ended the room, and the shot with it
			OnPierced(*actor);
			if (flight != flight_) return;
			// A budget of 3 strikes three actors and stops at the third; 1 or 0 stops at the
			// first.
			if (--mBulletData.PierceTime > 0) continue;
		} else {
			HitWallEffect(hit);
			HideBreakable(*hit.collider);
		}
		// With multiHit neither the budget nor scenery ends the flight.
		if (mBulletData.multiHit) continue;
		object->SetPosition(hit.point);
		return OnHitDestroy(spentTime);
	}
}

void BulletBase::Strike(ActorBase& actor, const RayHit& hit, DamageType type) {
	DamageInfo d = CreateDamageInfoBase();
	d.dmg = damage;
	d.hitPoint = hit.point;
	d.direction = -hit.normal;
	d.damageType = type;
	// The effect comes before the damage, which may end the room and take the shot with it.
	HitBodyEffect(hit);
	actor.TakeDamage(std::move(d));
}
void BulletBase::HitWallEffect(const RayHit& hit) { ShowEffect(mEffectHitWall, {hit.point, LookRotation(hit.normal)}); }
void BulletBase::HitBodyEffect(const RayHit& hit) { ShowEffect(mEffectHitBody, {hit.point, LookRotation(hit.normal)}); }

DamageInfo BulletBase::CreateDamageInfoBase() const {
	DamageInfo d;
	d.attacker = mBulletData.attacker;
	d.hitBackDistance = mBulletData.knockBack;
	d.damageType = mBulletData.damageType;
	d.isSmallWeapon = mBulletData.isSmallWeapon;
	d.isReleaseWeapon = mBulletData.isReleaseWeapon;
	d.criticalRate = mBulletData.criticalRate;
	d.criticalDamage = mBulletData.criticalDamage;
	d.damageTags = mBulletData.damageTags;
	d.isWingWeapon = mBulletData.isWingWeapon;
	return d;
}

Explosion BulletBase::CreateExplosion() const {
	Explosion blast;
	blast.center = object->Position();
	blast.radius = mBulletData.explosionRadius;
	blast.hit = CreateDamageInfoBase();
	blast.hit.dmg = mBulletData.explosionDamage;
	blast.layers = ActiveLayerMask;
	// The blast asks this shot when it picks its victims, so mBulletData must still be that of
	// this flight by then.
	blast.spares = [this](const ActorBase& actor) { return IsStopHit(actor); };
	return blast;
}

void BulletBase::BlowUp(const std::string& effect, const std::string& sound) {
	if (!IsFlying()) return;
	// Built before OnHitDestroy, whose callbacks may move the shot or send it off again.
	Explosion blast = CreateExplosion();
	blast.hit.isHostageSlime = mBulletData.isHostageSlime;
	blast.effect = effect;
	// A radius of 9 m doubles the size of the effect.
	blast.effectScale = blast.radius / BlastTemplateRadius;
	if (IsPlayerWeapon) blast.sound = sound;
	blast.shakes = true;
	// Spent before the blast goes off, so that a blast which reaches back to this shot can't set
	// it off twice.
	OnHitDestroy(SpentTime);
	blast.GoOff();
}

// ---- Homing

void Homing::Begin(World& world, bool sparesBarrels) {
	sparesBarrels_ = sparesBarrels;
	target_ = nullptr;
	lastHit_ = nullptr;
	searchGap_ = float(world.random.Inclusive(4, 8)) / HomingRate; // so that the shots of a volley don't all search at once
	// The gap is 4 to 8 sixtieths of a second, and the first search comes 3.5 sixtieths sooner:
	// after 0.5 to 4.5 sixtieths.
	nextSearch_ = searchGap_ - 3.5f / HomingRate;
}
void Homing::Struck(ActorBase& actor) {
	// The next search leaves this one out, or the shot would turn back at once to whom it has just
	// pierced. Once another is found he may be chosen again.
	lastHit_ = &actor;
	target_ = nullptr;
}

void Homing::Step(BulletBase& shot, float dt) {
	if (target_ && !target_->IsActive()) target_ = nullptr; // he may come out of the pool as somebody else
	if (!target_) AutoScanFollowTarget(shot);
	if (!target_) return;
	const Curve& curve = shot.mBulletData.followCurve;
	// Without a curve the pull is the flight time in seconds, so the shot turns harder the longer
	// it flies.
	float pull = curve.Empty() ? shot.TimeElapsed() : curve.At(shot.TimeElapsed());
	if (pull <= 0) return;
	Vec3 way = Normalized(Flat(target_->Position() - shot.object->Position()));
	// At 60 frames a second a pull of 0.1 adds a tenth of the way to the forward, which turns the
	// shot by about 6 degrees when the target is square to it.
	Vec3 forward = Normalized(shot.object->Forward() + way * (pull * dt * HomingRate));
	if (forward != Vec3(0)) shot.object->SetRotation(LookRotation(forward));
}

void Homing::AutoScanFollowTarget(const BulletBase& shot) {
	Vec3 here = shot.object->Position();
	float range = shot.mBulletData.followRange;
	// This side has just one possible target, so it is looked at in every frame without a gap. The
	// range counts only for finding him: once taken, he is followed however far he gets.
	if (!shot.IsPlayerWeapon) {
		SceneObject* body = PlayerContainer::Steered();
		if (body && Distance(here, body->Position()) <= range) target_ = body;
		return;
	}
	auto* room = EnemyContainer::Instance();
	if (!room || shot.TimeElapsed() < nextSearch_) return;
	nextSearch_ = shot.TimeElapsed() + searchGap_;
	EnemyBase* except = lastHit_ ? SceneObject::As<EnemyBase>(lastHit_.Get()) : nullptr;
	EnemyBase* nearest = room->GetNearestTarget(here, range, {except}, false, sparesBarrels_ && shot.mBulletData.isSmallWeapon);
	if (!nearest) return;
	target_ = nearest->object;
	lastHit_ = nullptr;
}
