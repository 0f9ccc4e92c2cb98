#include "game/weapons/arms/Sprayers.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/render/Particles.h"
#include "game/core/GameManager.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(BulletContinueBase)
REGISTER_COMPONENT(BulletWater)
REGISTER_COMPONENT(ParticleCollision)
REGISTER_COMPONENT(WeaponContinue)

namespace {
constexpr int SprayScatter = 3; // damage to either side
constexpr float SprayRestart = 0.5f; // of the charge
} // namespace

// ---- The stream

void BulletContinueBase::OnCreate() {
	BulletBase::OnCreate();
	maxLifeTime = 0;
	bulletParticle->playOnEnable = false;
}
void BulletContinueBase::OnDisable() {
	BulletBase::OnDisable();
	isFiring_ = false;
}
void BulletContinueBase::InitSub() { bulletParticle->hits = {ActiveLayerMask}; }

void BulletContinueBase::StartFire(const BulletData& data) {
	if (std::exchange(isFiring_, true)) return;
	damage = data.damage;
	hitBack_ = data.knockBack;
	screenShake_ = data.screenShake;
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

void BulletContinueBase::Hit(SceneObject* target) {
	auto* actor = IsActorLayer(target->Layer()) ? target->GetInParents<ActorBase>() : nullptr;
	if (!actor || actor == object->GetInParents<ActorBase>() || !struck_.Pass(*actor, world->time.realNow, effectTime)) return;
	DamageInfo hit = CreateDamageInfoBase();
	hit.dmg = std::max(1, damage + world->random.Inclusive(-SprayScatter, SprayScatter));
	hit.hitPoint = target->Position();
	hit.direction = Normalized(target->Position() - object->Position());
	hit.hitBackDistance = hitBack_;
	hit.damageType = DamageType::None;
	hit.screenShake = screenShake_;
	ShowEffect(mEffectHitBody, {hit.hitPoint + Up});
	actor->TakeDamage(std::move(hit));
}

void ParticleCollision::OnCreate() {
	auto* particles = GetComponent<ParticleEffect>();
	auto* stream = object->GetInParents<BulletContinueBase>();
	if (!particles || !stream) return LogError(object->Path() + ": needs particles beside it and a stream above");
	particles->Hit.Add(stream, [stream](SceneObject* touched) {
		if (TavroUtils::IsInLayerMask(*touched, stream->ActiveLayerMask)) stream->Hit(touched);
	});
}

// ---- The weapon

void WeaponContinue::Arm() { continueBullet->InitBullet(IsPlayerWeapon || (holder_ && holder_->IsFriend), Vec3(0), {}); }

void WeaponContinue::OnUpdate(float dt) {
	if (GameManager::IsGamePause()) return;
	bool charged = isFiring ? leftTimeRatio > 0 : leftTimeRatio >= SprayRestart;
	SetFiring(charged && IsReady() && holder_->CanFire());
	float fullTime = isFiring ? DurationTime : AttackCooldown;
	float change = fullTime > 0 ? dt / fullTime : 1;
	leftTimeRatio = Clamp01(leftTimeRatio + (isFiring ? -change : change));
}

void WeaponContinue::SetFiring(bool fires) {
	if (std::exchange(isFiring, fires) == fires) return;
	if (holderAnimator_) holderAnimator_->SetBool("Shooting", fires);
	if (!continueBullet) return; // it went before its weapon
	if (!fires) return continueBullet->StopFire();
	Arm(); // the holder may have changed sides
	BulletData data = CreateBulletData();
	data.attackRange = AttackRange;
	continueBullet->StartFire(data);
	PlayAttackFeedback();
}
