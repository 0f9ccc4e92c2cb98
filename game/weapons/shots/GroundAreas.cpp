/*
 * Deals damage over time in two forms: a wound that goes with one actor, and a patch of ground
 * that strikes whoever stays in its trigger. A wound runs two clocks, one for the next tick and
 * one for its whole life, then leaves its particles a moment to fade. A patch is armed by a shot's
 * data, by its own enabling or by burning forever, and FireOut ends it for good.
 */
#include "game/weapons/shots/GroundAreas.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/util/Numbers.h"

using namespace GameConstant;

REGISTER_COMPONENT(DotBase)
REGISTER_COMPONENT(GroundEffectBase)
REGISTER_COMPONENT(GroundEffectDot)

namespace {
// From the end of its work to the end of the object, s.
constexpr float WoundFadeTime = 1, AreaFadeTime = 5;
} // namespace

// ---- Wounds

void DotBase::StartEffect(ActorBase* target, bool byPlayer) {
	if (IsActive || !target) return;
	target_ = target;
	byPlayer_ = byPlayer;
	IsActive = true;
	if (particle) particle->Play();
}
void DotBase::OnUpdate(float dt) {
	if (!IsActive) return;
	if (!target_) return End();
	sinceTick_ += dt;
	passTime_ += dt;
	// There is no return here, so a tick that is due in the same update is still dealt after the
	// end.
	if (passTime_ > dotTime) End();
	if (sinceTick_ < dotInterval) return;
	// The remainder is kept, but one update deals one tick at most: with an interval of 0.1 s, a
	// frame of 0.25 s ticks once and leaves 0.15 s, enough for the next update to tick again.
	sinceTick_ -= dotInterval;
	DamageInfo tick;
	tick.dmg = world->random.Inclusive(1, std::max(1, dotDamage));
	if (auto* party = byPlayer_ ? PlayerContainer::Instance() : nullptr) tick.dmg = CeilMul(1, party->ImpactDamage(tick.dmg));
	tick.damageType = DamageType::Dot;
	target_->TakeDamage(tick);
}
void DotBase::End() {
	IsActive = false;
	if (particle) particle->Stop();
	world->Destroy(object, WoundFadeTime);
}
/// An enemy who goes back to the pool doesn't begin his next life wounded.
void DotBase::OnDisable() {
	IsActive = false;
	world->Destroy(object);
}

// ---- Areas

void GroundEffectBase::InitByBulletData(const BulletData& data) {
	ActiveLayerMask = {data.ActiveLayerMask};
	damage = data.damage;
	fireTime = data.continueTime;
	object->SetLocalScale(Vec3(data.groundEffectRange));
	IsFireForever = false;
	isFiring_ = true;
}

void GroundEffectBase::OnUpdate(float dt) {
	if (IsFiring() && !IsFireForever && (fireTime -= dt) <= 0) FireOut();
}
void GroundEffectBase::FireOut() {
	// The flag is set on the first call, so a later one can't schedule the destruction again.
	if (std::exchange(isFireout_, true)) return;
	if (auto* area = GetComponent<Collider>()) area->SetEnabled(false);
	if (auto* flames = object->GetInChildren<ParticleEffect>()) flames->Stop();
	if (indicatorGo) indicatorGo->SetActive(false);
	world->Destroy(object, AreaFadeTime);
}

void GroundEffectBase::OnTriggerStay(Collider& other) {
	int layer = other.object->Layer();
	if (!IsFiring() || !ActiveLayerMask.Has(layer) || (layer != LayerMask_Player && layer != LayerMask_Enemy)) return;
	ActorBase* actor = FindReceiver(other);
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
	// The scale is a diameter: a radius of 0.5 gives a scale of 1.
	object->SetLocalScale(Vec3(2 * radius));
	isFiring_ = true;
}
