/*
 * Fires a continuous stream that drains a charge and refills it while at rest. Each frame the
 * weapon decides whether it may fire, and on a change starts or stops the stream, which plays or
 * stops its particles. What the particles touch comes back through ParticleCollision, which drops
 * targets behind walls, to the stream's Hit, where struck_ limits how often each actor is hurt.
 * The stream has to be armed with the holder's side before it starts.
 */
#include "game/weapons/arms/Sprayers.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Physics.h"
#include "engine/render/Particles.h"
#include "game/core/GameManager.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(BulletContinueBase)
REGISTER_COMPONENT(BulletWater)
REGISTER_COMPONENT(ParticleCollision)
REGISTER_COMPONENT(WeaponContinue)

namespace {
constexpr int SprayScatter = 30; // damage to either side
constexpr float SprayRestart = 0.5f; // of the charge
constexpr float NozzleLength = 0.85f; // m
} // namespace

// ---- The stream

void BulletContinueBase::OnCreate() {
	BulletBase::OnCreate();
	maxLifeTime = 0;
	bulletParticle->playOnEnable = false;
}
void BulletContinueBase::OnDisable() {
	BulletBase::OnDisable();
	// Otherwise StartFire would take the stream for one already running and ignore the next call.
	isFiring_ = false;
}
void BulletContinueBase::InitSub() { bulletParticle->hits = {ActiveLayerMask}; }

void BulletContinueBase::StartFire(const BulletData& data) {
	// A stream that is running keeps its first data; new values need a StopFire before them.
	if (std::exchange(isFiring_, true)) return;
	damage = data.damage;
	hitBack_ = data.knockBack;
	screenShake_ = data.screenShake;
	hitGap_ = data.multiHitInterval > 0 ? data.multiHitInterval : effectTime;
	// The range is set through the particles' speed; a range of 0 leaves the speed as it is.
	if (data.attackRange > 0) bulletParticle->speed = Vec2(data.attackRange);
	bulletParticle->Play();
}
void BulletContinueBase::StopFire() {
	bulletParticle->Stop();
	isFiring_ = false;
}
void BulletContinueBase::TestFire() {
	StartFire({.damage = world->random.Int(1, 20), .attackRange = float(world->random.Int(1, 20))});
}

// Skips the actor who carries the stream. The loop also ends when a strike makes the actor or the
// stream inactive.
void BulletContinueBase::Hit(SceneObject* target) {
	auto* actor = IsActorLayer(target->Layer()) ? target->GetInParents<ActorBase>() : nullptr;
	if (!actor || actor == object->GetInParents<ActorBase>()) return;
	// The particles look around now and then: what has come due since the last time strikes at once.
	while (IsActive() && actor->IsActive() && struck_.Pass(*actor, world->time.realNow, hitGap_)) Strike(*target, *actor);
}
void BulletContinueBase::Strike(SceneObject& target, ActorBase& actor) {
	DamageInfo hit = CreateDamageInfoBase();
	// Damage of 100 lands between 70 and 130. Damage of 20 could fall to -10, so at least 1 is
	// dealt.
	hit.dmg = std::max(1, damage + world->random.Inclusive(-SprayScatter, SprayScatter));
	hit.hitPoint = target.Position();
	hit.direction = Normalized(target.Position() - object->Position());
	hit.hitBackDistance = hitBack_;
	hit.damageType = DamageType::None;
	hit.screenShake = screenShake_;
	ShowEffect(mEffectHitBody, {hit.hitPoint + Up});
	actor.TakeDamage(std::move(hit));
}

void ParticleCollision::OnCreate() {
	particles_ = GetComponent<ParticleEffect>();
	auto* stream = object->GetInParents<BulletContinueBase>();
	if (!particles_ || !stream) return LogError(object->Path() + ": needs particles beside it and a stream above");
	// The line to the target is drawn level at the source's height, since the target's own
	// position may be at its feet.
	particles_->Hit.Add(stream, [this, stream](SceneObject* touched) {
		if (!TavroUtils::IsInLayerMask(*touched, stream->ActiveLayerMask)) return;
		// A particle strikes as far as it is thick, which is more than a wall may be.
		if (!IsBlocked(Source(), Flat(touched->Position()) + Up * Source().y)) stream->Hit(touched);
	});
}
// Ends particles about to cross a wall by setting their life to their age. Young ones are traced
// from the source behind the nozzle: at a dt of 0.02 s, those under 0.04 s old. So a nozzle that
// pokes through a wall does not spray beyond it.
void ParticleCollision::OnUpdate(float dt) {
	if (!particles_ || !stoppedBy || dt <= 0) return;
	for (ParticleEffect::Particle& p : particles_->Particles())
		if (IsBlocked(p.age < 2 * dt ? Source() : p.place, p.place + p.speed * dt)) p.life = p.age;
}
bool ParticleCollision::IsBlocked(Vec3 from, Vec3 to) const {
	return stoppedBy && from != to &&
	    world->Get<Physics>().Raycast(from, to - from, Distance(from, to), stoppedBy, nullptr, Triggers::Ignored);
}
// Lies behind the object by the nozzle's length, against its forward direction.
Vec3 ParticleCollision::Source() const { return object->Position() - object->Forward() * NozzleLength; }

// ---- The weapon

void WeaponContinue::Arm() {
	continueBullet->InitBullet(IsPlayerWeapon || (holder_ && holder_->IsFriend), Vec3(0),
	    {.criticalRate = CriticalRate, .criticalDamage = CriticalDamage, .damageTags = damageTags});
}

void WeaponContinue::OnUpdate(float dt) {
	if (GameManager::IsGamePause()) return;
	// Firing goes on until the charge is empty but starts again only at half, or an empty weapon
	// would stutter on and off. With a DurationTime of 3 s, a Haste of 1 and a cooldown of 6 s, a
	// full charge lasts 3 s and the next burst can start 3 s later.
	bool charged = isFiring ? leftTimeRatio > 0 : leftTimeRatio >= SprayRestart;
	SetFiring(charged && IsReady() && holder_->CanFire());
	float fullTime = isFiring ? DurationTime / Haste() : AttackCooldown;
	// A time of zero fills or empties the charge in one frame instead of dividing by zero.
	float change = fullTime > 0 ? dt / fullTime : 1;
	leftTimeRatio = Clamp01(leftTimeRatio + (isFiring ? -change : change));
}

void WeaponContinue::SetFiring(bool fires) {
	// Called each frame, but only a change gets past here.
	if (std::exchange(isFiring, fires) == fires) return;
	if (holderAnimator_) holderAnimator_->SetBool("Shooting", fires);
	if (!continueBullet) return; // it went before its weapon
	if (!fires) return continueBullet->StopFire();
	Arm(); // the holder may have changed sides
	BulletData data = CreateBulletData();
	data.attackRange = AttackRange;
	// Haste shortens the time between hits as it does the burst: an effectTime of 0.2 s at a Haste
	// of 2 gives 0.1 s.
	data.multiHitInterval = continueBullet->effectTime / Haste();
	continueBullet->StartFire(data);
	PlayAttackFeedback();
}
