/*
 * Turns a hit or a kill into a follow-up attack at the place of the skill's own object: chained
 * lightning, an explosion or a volley of light strikes. The launch callbacks write the numbers
 * from SkillData into the lightning and the light strikes. With the right branch a second stage
 * follows: a delayed explosion where the lightning reports a hit, or a field on the ground. The
 * field keeps its own copy of the bonus and runs its own clock, so after EnableBuffData it no
 * longer needs the skill that left it.
 */
#include "game/skills/upgrades/HitSkills.h"

#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/shots/SkillBullets.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(UpgradeLightningChain)
REGISTER_COMPONENT(UpgradeSkillArcane)
REGISTER_COMPONENT(BuffReflectField)
REGISTER_COMPONENT(UpgradeSkillExecutioner)

namespace {
constexpr float ChainJumpRange = 50; // m
constexpr float ChainExplosionDelay = 0.3f; // s
constexpr float BuffFieldRadius = 2; // m, of the template
constexpr float BuffFieldFadeTime = 1; // s
constexpr float BuffFieldOverlap = 0.1f; // s: timed effects run out in steps of that, and must not lapse between two renewals
constexpr float SuperCriticalGap = 4; // real s

/// The shot comes from the body that the player steers.
BulletData FromPlayersBody(BulletData data) {
	// Without a PlayerContainer the attacker stays as the caller's data has it.
	if (auto* party = PlayerContainer::Instance()) data.attacker = party->ControlledPlayerBase.Get();
	data.isSmallWeapon = true;
	return data;
}
} // namespace

// ---- Lightning chain

void UpgradeLightningChain::Fire() {
	BulletData data = FromPlayersBody(ShotData(DamageType::None));
	data.followRange = ChainJumpRange;
	auto* chain = Launch<BulletLightning>(lightningChainGo.Path(), {object->Position()}, data, [this](BulletLightning& shot) {
		shot.damageRatio = SkillData.damageRatio;
		shot.maxChainCount = SkillData.maxChainCount;
		// The shot counts a loss for each jump, the skill a gain, so the sign flips: a
		// chainDamageRatio of 0.2 becomes -0.2.
		shot.dmgReduce = -SkillData.chainDamageRatio;
		shot.chainColorChangeEnable = HasBranch(ItemEffectType::LightningChain_Branch01);
	});
	PlayUseFeedback();
	if (!chain || !HasBranch(ItemEffectType::LightningChain_Branch03)) return;
	// The lightning may outlast the skill, so the callback holds a Ref and tests it before it
	// starts the task.
	chain->OnHitCallBack = [self = Ref(this)](Vec3 end) {
		if (self && self->IsActive()) self->Run(self->OnMagnetExplosion(end));
	};
}

Task UpgradeLightningChain::OnMagnetExplosion(Vec3 position) {
	co_await Seconds(ChainExplosionDelay);
	// All explosions share this one weapon. It is moved after the wait, right before it attacks,
	// so that another hit during the delay can't carry it off to the wrong place.
	magnetExplosionGo->object->SetPosition(position);
	magnetExplosionGo->SetDamageType(DamageType::Explosion);
	// A ratio of 0.5 with 0.2 on top gives 0.5 * 1.2 = 0.6.
	AttackWith(*magnetExplosionGo, SkillData.explodeDamageRatio * (1 + SkillData.explodeDamageAdd));
}

// ---- Arcane

void UpgradeSkillArcane::Fire() {
	// 3 m with a scale of 0.5 give 4.5 m. The field gets the same enlarged radius.
	float radius = SkillData.ExplosionRadius * (1 + SkillData.ExplosionRadiusScale);
	Explode(arcaneBulletGo.Path(), object->Position(), SkillData.damageRatio, radius);
	if (HasBranch(ItemEffectType::Arcane_Branch01)) LeaveField(radius);
}

void UpgradeSkillArcane::LeaveField(float radius) {
	auto* party = PlayerContainer::Instance();
	auto* field = party ? Take<BuffReflectField>(reflectFieldGo.Path(), party->object) : nullptr;
	if (!field) return;
	field->object->SetPosition(object->Position());
	// The template covers 2 m at scale 1, so a radius of 4.5 m needs a scale of 2.25.
	field->object->SetLocalScale(Vec3(radius / BuffFieldRadius));
	EffectData bonus;
	bonus.effectType = ItemEffectType::StatDamageBonus;
	bonus.effectValue = SkillData.fieldDamageRatio;
	bonus.haveDuration = true;
	bonus.duration = SkillData.fieldDuration;
	field->EnableBuffData(bonus, SkillData.ExplosionRadius);
}

void BuffReflectField::EnableBuffData(const EffectData& effectData, float radius) {
	if (weapon) weapon->ExplosionRadius = radius;
	effect_ = effectData;
	// The caller's duration is the life of the field, not of one grant. Each grant lasts just past
	// the next renewal, 0.5 + 0.1 = 0.6 s by default. That is why Last gets the parameter's
	// duration and not the one stored here.
	effect_.duration = triggerTime + BuffFieldOverlap;
	Run(Last(effectData.duration));
}

// The collider goes off before the fade, so the field grants nothing in its last second, while its
// particles have time to die out. Only then does the object return to the pool.
Task BuffReflectField::Last(float duration) {
	SetWorking(true);
	co_await Seconds(duration);
	SetWorking(false);
	co_await Seconds(BuffFieldFadeTime);
	PoolManager::RecycleObj(object);
}

void BuffReflectField::SetWorking(bool working) {
	collider->SetEnabled(working);
	TavroUtils::SetActive(look, working);
	working ? particle->Play() : particle->Stop();
}

void BuffReflectField::OnTriggerEnter(Collider& other) {
	// Other colliders leave before the time is written, so they can't put off the player's next
	// renewal.
	if (other.object->Layer() != GameConstant::LayerMask_Player) return;
	lastTriggerTime_ = world->time.realNow;
	TheRun().TriggerEffect(effect_, 1);
}
// Staying inside repeats the entry once triggerTime has passed. Nothing handles leaving: the last
// grant simply runs out.
void BuffReflectField::OnTriggerStay(Collider& other) {
	if (world->time.realNow - lastTriggerTime_ >= triggerTime) OnTriggerEnter(other);
}

// ---- Executioner

void UpgradeSkillExecutioner::UseSkill(int) {
	BulletData data = FromPlayersBody(ShotData(DamageType::None));
	Launch<BulletLightStrike>(lightStrikeGo.Path(), {object->Position()}, data, [this](BulletLightStrike& shot) {
		shot.CriticalRate = 1;
		shot.CriticalDamage = 0;
		// The roll comes first: when it fails, CanClick isn't called at all, so a failed roll
		// can't use up the gap.
		shot.isSuperCritical =
		    TavroUtils::RandomRoll(SkillData.multiChance) && TavroUtils::CanClick("SuperCritical", SuperCriticalGap);
		// Reads the flag set just above, so the order matters. A ratio of 1.5 becomes 3 with the
		// default multiRatio.
		shot.damageRatio = SkillData.damageRatio * (shot.isSuperCritical ? multiRatio : 1);
		shot.lightStrikeCount = SkillData.laserNumber;
	});
	PlayUseFeedback();
}
