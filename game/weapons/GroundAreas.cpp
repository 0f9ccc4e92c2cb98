/*
 * Deals damage over time, as a wound that ticks on one actor or as an area that strikes whoever
 * stands in it. StartEffect, InitByBulletData or OnEnable switches the effect on, and OnUpdate
 * counts its time unless an area burns forever. At the end it goes out and destroys its object
 * after a delay. An area strikes on trigger contacts, and its gate spaces them out for each actor.
 */
#include "game/weapons/GroundAreas.h"

#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerContainer.h"

using namespace GameConstant;

REGISTER_COMPONENT(DotBase)
REGISTER_COMPONENT(GroundEffectBase)
REGISTER_COMPONENT(GroundEffectDot)

static constexpr float FadeTime = 5; // s from going out to the end of the object

bool HitGate::Pass(const ActorBase& target, double now, float interval) {
	auto [it, isNew] = last_.try_emplace(target.Id(), now);
	if (isNew) return true;
	// With an interval of 0.5 s, contacts at 10.0, 10.3 and 10.6 s pass, fail and pass; a refused
	// one doesn't restart the wait.
	if (now - it->second <= interval) return false;
	it->second = now;
	return true;
}

void DotBase::StartEffect(ActorBase* target) {
	if (IsActive || !target) return;
	target_ = target;
	IsActive = true;
	if (particle) particle->Play();
}
void DotBase::OnUpdate(float dt) {
	if (!IsActive) return;
	sinceTick_ += dt;
	passTime_ += dt;
	if (passTime_ > dotTime || !target_) {
		IsActive = false;
		if (particle) particle->Stop();
		world->Destroy(object, 1);
	}
	if (sinceTick_ < dotInterval || !target_) return;
	// Keeps the remainder, so that uneven frames don't stretch the rhythm: 1.1 s against an
	// interval of 1 s carries 0.1 s over.
	sinceTick_ -= dotInterval;
	DamageInfo tick;
	tick.dmg = world->random.Inclusive(1, dotDamage);
	tick.damageType = ::DamageType::Dot;
	target_->TakeDamage(tick);
}

void GroundEffectBase::InitByBulletData(const BulletData& data) {
	ActiveLayerMask = {data.ActiveLayerMask};
	damage = data.damage;
	leftFireTime_ = data.continueTime;
	object->SetLocalScale(Vec3(data.groundEffectRange));
	IsFireForever = false;
	isFiring_ = true;
}

void GroundEffectBase::OnUpdate(float dt) {
	if (isFiring_ && !isFireout_ && !IsFireForever && (leftFireTime_ -= dt) <= 0) FireOut();
}
void GroundEffectBase::FireOut() {
	isFireout_ = true;
	if (auto* area = GetComponent<Collider>()) area->SetEnabled(false);
	if (auto* flames = object->GetInChildren<ParticleEffect>()) flames->Stop();
	if (indicatorGo) indicatorGo->SetActive(false);
	world->Destroy(object, FadeTime);
}

void GroundEffectBase::OnTriggerStay(Collider& other) {
	int layer = other.object->Layer();
	if (!isFiring_ || isFireout_ || !ActiveLayerMask.Has(layer) || (layer != LayerMask_Player && layer != LayerMask_Enemy))
		return;
	ActorBase* actor = FindReceiver(other);
	// The gate runs on real time, whereas the burning time follows dt.
	if (!actor || !gate_.Pass(*actor, world->time.realNow, effectTime)) return;
	DamageInfo d;
	d.dmg = damage;
	d.hitPoint = other.ClosestPoint(object->Position());
	d.direction = Up;
	d.damageType = DamageType;
	d.damageTags = damageTags;
	actor->TakeDamage(d);
}

void GroundEffectDot::OnEnable() {
	if (auto* party = PlayerContainer::Instance(); party && UseMasterDamage)
		damage = party->CalculateMasterDmg(MasterDamageRatio);
	object->SetLocalScale(Vec3(2 * radius));
	leftFireTime_ = fireTime;
	isFiring_ = true;
}
