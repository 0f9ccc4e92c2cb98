#pragma once
// The skills that surround the player: a shield, and a ring of bubbles.
#include "game/skills/upgrades/UpgradeSkillBase.h"

class Material;
class MeshShape;

struct EnergyShieldData : UpgradeSkillDataBase {
	RECORD(EnergyShieldData, UpgradeSkillDataBase)

public:
	float shieldCreateTime = 0; // s from a break until it is back
	float shieldHpRatio = 0; // of the slime's hit points
	float damageRatio = 0; // of its burst
	int energyBallCount = 0; // at each burst and in each wave
	bool autoEnergyBallSwitch = false;
	float autoEnergyBallInterval = 0; // s between two waves
	FIELDS(shieldCreateTime, shieldHpRatio, damageRatio, energyBallCount, autoEnergyBallSwitch, autoEnergyBallInterval)
};

/// Swallows whole hits until its own hit points are below 0. Then it bursts, scatters energy balls, and grows back.
class UpgradeSkillEnergyShield : public UpgradeSkillBase<EnergyShieldData> {
	COMPONENT(UpgradeSkillEnergyShield, UpgradeSkillBase<EnergyShieldData>)

	Needed<SceneObject> shieldGo; // its animator answers "Hit"
	Needed<MeshShape> shieldRenderer;
	Asset<Material> normalMaterial, superMaterial; // without and with the first branch
	Color normalColor, superColor; // without and with the second
	EffectData branch2EffectData; // given at each burst
	Asset<Template> shieldExplosionBulletGo; // a BulletSkillExplosion
	Asset<Template> energyBall;
	FIELDS(shieldGo, shieldRenderer, normalMaterial, superMaterial, normalColor, superColor, branch2EffectData,
	    shieldExplosionBulletGo, energyBall)

	void InitSkill() override;
	bool CanUseSkill() override { return haveShield_ && UpgradeSkillBase::CanUseSkill(); }
	void UseSkill(int damage) override;
	void SkillUpdate(float dt) override;
	void RefreshSkillView() override;
	void CreateShield();
	void ShieldBreak();
	void CreateEnergyBall() const;
	Task CreateMultiEnergyBall();

	bool haveShield_ = false;
	int realShieldHp_ = 0;
	float nextCreateTime_ = 0, sinceEnergyBalls_ = 0; // s
};

struct BubbleData : UpgradeSkillDataBase {
	RECORD(BubbleData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s from one ring's start to the next
	int rotateSpeed = 0; // degrees/s
	float duration = 0; // s
	int ballCount = 0;
	bool switchTrip = false; // the balls move out and in, and swell and shrink
	bool switchExplode = false; // at the ring's end
	float ExplosionRadius = 0; // m
	float damageRatio = 0; // of balls and explosions
	FIELDS(intervalTime, rotateSpeed, duration, ballCount, switchTrip, switchExplode, ExplosionRadius, damageRatio)
};

/// A ring of balls turns about the player for a while and hurts whom it touches; one ring at a time.
class UpgradeSkillBubble : public TimedSkill<BubbleData> {
	COMPONENT(UpgradeSkillBubble, TimedSkill<BubbleData>)

	Vec2 rotateRadiusMinMax{2, 4}; // m
	Vec2 ballSizeMinMax{1, 2}; // scale
	float oneTripTime = 1; // s out and in; the largest radius and size are 1 s away from the smallest
	Asset<Template> ballPrefab; // a BulletSkillCollider
	Asset<Template> ExplosionPrefab; // a BulletSkillExplosion
	Needed<SceneObject> rotateRootTrans;
	FIELDS(rotateRadiusMinMax, ballSizeMinMax, oneTripTime, ballPrefab, ExplosionPrefab, rotateRootTrans)

	bool IsReady() override { return !haveBall_; }
	void Fire() override { Run(Ring()); }
	void SkillUpdate(float dt) override;
	Task Ring();
	/// `out` is 0 for the smallest radius and size, 1 for the largest.
	void PlaceBalls(float out);

	bool haveBall_ = false;
	std::vector<Ref<SceneObject>> balls_;
	float currentLifeTime_ = 0; // s
};
