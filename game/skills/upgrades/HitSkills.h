#pragma once
// The skills that the player's hits and kills set off. The fight moves them to the struck enemy first.
#include "game/skills/upgrades/UpgradeSkillBase.h"

class ParticleEffect;
class SmallRangeWeapon;

struct LightningChainData : UpgradeSkillDataBase {
	RECORD(LightningChainData, UpgradeSkillDataBase)

public:
	float createChance = 0; // for each hit, 0 to 1
	float intervalTime = 0; // s
	float damageRatio = 0;
	int maxChainCount = 0; // enemies
	float chainDamageRatio = 0; // share that each jump is stronger than the last
	float explodeDamageRatio = 0, explodeDamageAdd = 0; // the latter is a share on top
	FIELDS(createChance, intervalTime, damageRatio, maxChainCount, chainDamageRatio, explodeDamageRatio, explodeDamageAdd)
};

/// A hit may start lightning that jumps from enemy to enemy and, with a branch, ends in an explosion.
class UpgradeLightningChain : public TimedSkill<LightningChainData> {
	COMPONENT(UpgradeLightningChain, TimedSkill<LightningChainData>)

	Asset<Template> lightningChainGo; // a BulletLightning
	Needed<SmallRangeWeapon> magnetExplosionGo;
	FIELDS(lightningChainGo, magnetExplosionGo)

	void OnCreate() override { isFollowPlayer = false; }
	bool FiresByItself() const override { return false; }
	bool IsReady() override { return world->random.Chance(SkillData.createChance); }
	void Fire() override;
	Task OnMagnetExplosion(Vec3 position);
};

struct ArcaneData : UpgradeSkillDataBase {
	RECORD(ArcaneData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	int createChance = 0; // for each hit, percent
	float ExplosionRadius = 0, ExplosionRadiusScale = 0; // m, and a share on top
	float damageRatio = 0;
	float fieldDuration = 0; // s
	float fieldDamageRatio = 0; // the player's damage bonus in the field
	FIELDS(intervalTime, createChance, ExplosionRadius, ExplosionRadiusScale, damageRatio, fieldDuration, fieldDamageRatio)
};

/// A hit may set off an explosion which, with a branch, leaves a field that makes the player stronger.
class UpgradeSkillArcane : public TimedSkill<ArcaneData> {
	COMPONENT(UpgradeSkillArcane, TimedSkill<ArcaneData>)

	Asset<Template> arcaneBulletGo; // a BulletSkillExplosion
	Asset<Template> reflectFieldGo; // a BuffReflectField with a radius of 2 m
	FIELDS(arcaneBulletGo, reflectFieldGo)

	bool FiresByItself() const override { return false; }
	bool IsReady() override { return world->random.Int(0, 100) < SkillData.createChance; }
	void Fire() override;
	void LeaveField(float radius);
};

/// A pooled patch of ground that gives the player an effect for as long as he stands on it.
class BuffReflectField : public Component {
	COMPONENT(BuffReflectField, Component)

public:
	/// The field lasts for the effect's duration. `radius` is for its weapon, in m.
	void EnableBuffData(const EffectData& effectData, float radius);

private:
	Needed<ParticleEffect> particle;
	Needed<Collider> collider;
	Optional<SmallRangeWeapon> weapon;
	Ref<SceneObject> look; // shown while the field works
	float triggerTime = 0.5f; // real s between two renewals of the effect
	FIELDS(particle, collider, weapon, look, triggerTime)

	void OnTriggerEnter(Collider& other) override;
	void OnTriggerStay(Collider& other) override;
	Task Last(float duration);
	void SetWorking(bool working);

	EffectData effect_;
	double lastTriggerTime_ = 0; // real s
};

struct ExecutionerData : UpgradeSkillDataBase {
	RECORD(ExecutionerData, UpgradeSkillDataBase)

public:
	float createChance = 0; // for each kill, 0 to 1
	int laserNumber = 0;
	float damageRatio = 0;
	float multiChance = 0; // of a super-critical volley
	FIELDS(createChance, laserNumber, damageRatio, multiChance)
};

/// A kill may send light to the enemies that are farthest away. Each strike is a critical hit.
class UpgradeSkillExecutioner : public UpgradeSkillBase<ExecutionerData> {
	COMPONENT(UpgradeSkillExecutioner, UpgradeSkillBase<ExecutionerData>)

	Asset<Template> lightStrikeGo; // a BulletLightStrike
	float multiRatio = 2; // factor on a super-critical volley
	FIELDS(lightStrikeGo, multiRatio)

	void OnCreate() override { isFollowPlayer = false; }
	bool CanUseSkill() override { return UpgradeSkillBase::CanUseSkill() && world->random.Chance(SkillData.createChance); }
	void UseSkill(int) override;
};
