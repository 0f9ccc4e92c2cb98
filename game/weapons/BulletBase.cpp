/*
 * Carries a pooled shot through one flight: InitBullet sets its side, layer mask and damage,
 * OnUpdate ages it and hands movement to the kinds, and EndFlight reports the end and recycles it.
 * isInit_ tells whether it is flying, and flight_ goes up at each start and each disabling, so
 * that a delayed callback can tell its own flight from a later one. Subclasses find their hits
 * themselves and use the helpers here for sides, repeated strikes, damage and effects.
 */
#include "game/weapons/BulletBase.h"

#include <algorithm>

#include "engine/physics/Physics.h"
#include "engine/render/Trail.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/effects/Building.h"

using namespace GameConstant;

REGISTER_COMPONENT(BulletBase)

static uint32_t Bit(int layer) { return 1u << layer; }

void BulletBase::InitBullet(bool isPlayerWeapon, Vec3, const BulletData& data) {
	flight_++;
	timeElapse_ = 0;
	struck_.clear();
	// Whoever wants to hear of the end must set the callback after this call; one left from the
	// previous flight would otherwise be told.
	OnHitCallBack = nullptr;
	ActorBase* attacker = data.attacker;
	bool byFriend = !isPlayerWeapon && attacker && attacker->IsFriend;
	IsPlayerWeapon = isPlayerWeapon || byFriend;
	uint32_t mask = IsPlayerWeapon ? mFromPlayerLayerMask : mFromEnemyLayerMask;
	// A friend's shot counts as the player's and, unless he is hypnotized, keeps the plain player
	// mask. An enemy's shot also meets hypnotized enemies and shields, and a hypnotized shooter's
	// meets enemies as well.
	if (!byFriend || attacker->IsHypnotized) {
		mask |= Bit(LayerMask_HypnotizedEnemy);
		if (!isPlayerWeapon) mask |= Bit(LayerMask_Shield);
		if (attacker && attacker->IsHypnotized) mask |= Bit(LayerMask_Enemy);
	}
	ActiveLayerMask = mask;
	mBulletData = data;
	// A ground area left by the shot reads its layers from the data, so the final mask goes there
	// too.
	mBulletData.ActiveLayerMask = mask;
	damage = data.damage;
	if (data.startSpeed != 0) startSpeed = data.startSpeed;
	realSpeed_ = startSpeed;
	startVelocity_ = object->Forward() * realSpeed_;
	for (Trail* trail : object->GetAllInChildren<Trail>()) trail->Clear();
	if (isPlayerWeapon && UseMasterDmg) CalculateDmg();
	InitSub();
	isInit_ = true;
}

/// The slime's attack with all bonuses; an explosion deals the same as the hit.
void BulletBase::CalculateDmg() {
	auto* party = PlayerContainer::Instance();
	if (party) damage = mBulletData.damage = mBulletData.explosionDamage = party->CalculateMasterDmg(damageRatio);
}

void BulletBase::OnUpdate(float dt) {
	if (!isInit_ || GameManager::IsGamePause()) return;
	timeElapse_ += dt;
	if (maxLifeTime > 0 && timeElapse_ >= maxLifeTime) return EndFlight();
	// An interval of 0.5 s with steps of 0.2 s leaves 0.3, 0.1 and then -0.1, and the third step
	// frees the receiver. Entries at 0 don't run out.
	if (mBulletData.multiHit) std::erase_if(struck_, [dt](Struck& s) { return s.left > 0 && (s.left -= dt) <= 0; });
	UpdateBulletMove(dt);
}

void BulletBase::UpdateBulletMove(float) {
	realSpeed_ = startSpeed;
	if (enableSpeedCurve && maxLifeTime > 0) realSpeed_ *= speedCurve.At(Clamp01(timeElapse_ / maxLifeTime));
}

// ---- The end of a flight

void BulletBase::TellEnd() {
	// Cleared before the call, so that EndFlight or OnDisable, coming after OnHitDestroy, tells
	// nobody a second time.
	if (auto told = std::exchange(OnHitCallBack, nullptr)) told(object->Position());
}
void BulletBase::EndFlight() {
	if (!isInit_) return;
	TellEnd();
	isInit_ = false;
	PoolManager::RecycleObj(object);
}
void BulletBase::OnHitDestroy(float destroyTime) {
	TellEnd();
	if (destroyTime <= 0) return EndFlight();
	world->After(this, destroyTime, [this, flight = flight_] {
		if (flight == flight_) EndFlight();
	});
}
void BulletBase::OnDisable() { // taken away with its room, or by the pool
	isInit_ = false;
	flight_++;
	TellEnd();
}

// ---- Whom it strikes

bool BulletBase::IsStopHit(const ActorBase& target) const {
	const ActorBase* shooter = mBulletData.attacker;
	// Without a shooter only the side is left to go by: a player-side shot passes friends, and any
	// other strikes whatever its mask lets through.
	if (!shooter) return IsPlayerWeapon && !target.IsPlayer() && target.IsFriend;
	if (shooter == &target) return true;
	if (IsPlayerWeapon || target.IsPlayer()) return false;
	if (target.IsFriend) return shooter->IsFriend;
	return !shooter->IsFriend && !target.IsHypnotized && !shooter->IsHypnotized;
}

bool BulletBase::WasHit(const ActorBase& target) const {
	return std::any_of(struck_.begin(), struck_.end(), [&](const Struck& s) { return s.target == target.Id(); });
}
void BulletBase::RememberHit(const ActorBase& target) {
	// The floor keeps an interval of 0 from turning into the 0 that OnUpdate doesn't count down.
	struck_.push_back({target.Id(), mBulletData.multiHit ? std::max(mBulletData.multiHitInterval, 1e-4f) : 0});
}

DamageInfo BulletBase::CreateDamageInfoBase() const {
	DamageInfo d;
	d.attacker = mBulletData.attacker;
	d.dmg = damage;
	d.hitPoint = object->Position();
	d.direction = object->Forward();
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

// ---- What one sees of a hit

static void PlaceHitEffect(const std::string& path, Vec3 at, Vec3 normal) {
	if (path.empty()) return;
	PoolManager::CreatePoolAsync(path, nullptr, [=](SceneObject* effect) { effect->SetPose({at, LookRotation(normal)}); });
}
void BulletBase::HitWallEffect(const RayHit& hit) {
	bool inside = hit.point == Vec3(0); // the sweep began in the wall
	PlaceHitEffect(mEffectHitWall, inside ? object->Position() : hit.point, inside ? -object->Forward() : hit.normal);
}
void BulletBase::HitBodyEffect(const RayHit& hit) {
	PlaceHitEffect(mEffectHitBody, hit.point == Vec3(0) ? object->Position() : hit.point, hit.normal);
}
void BulletBase::HideBreakable(const RayHit& hit) {
	if (hit.collider->object->Layer() != LayerMask_Breakable) return;
	if (auto* building = hit.collider->object->GetInParents<Building>(); building && building->EasyBreak)
		building->ChangeToPartBuilding();
}
