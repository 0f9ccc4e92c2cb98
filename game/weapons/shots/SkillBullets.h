#pragma once
// What skills, items and release attacks send off. They take one from the pool, may set its fields, and launch it.
#include "game/weapons/shots/BulletBase.h"

class EnemyBase;
class ParticleEffect;

class BulletSkillBase : public BulletBase {
	COMPONENT(BulletSkillBase, BulletBase)
};

/// Flies straight, homes in or is bent down by gravity. It tells `OnHitCallBack` of every actor that it strikes.
class BulletSkillNormal : public BulletSkillBase {
	COMPONENT(BulletSkillNormal, BulletSkillBase)

public:
	float bulletRadius = 0.025f; // m
	bool UseGravity = false; // bends its heading; its speed stays
	float gravity = -9.8f; // m/s²
	bool delayDestroy = false;
	float delayDestroyTime = 0; // s that it stays when spent, with delayDestroy
	FIELDS(bulletRadius, UseGravity, gravity, delayDestroy, delayDestroyTime)

	void SetTarget(SceneObject* target) override { homing_.Follow(target); }

protected:
	void InitSub() override { homing_.Begin(*world, false); }
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;
	void OnPierced(ActorBase& actor) override;

private:
	Homing homing_;
};

/// A shot or a placed charge that blows up: after a while, or else on whatever it meets.
class BulletSkillExplosion : public BulletSkillNormal {
	COMPONENT(BulletSkillExplosion, BulletSkillNormal)

public:
	float explosionRadius = 4; // m, whatever the shot's data says
	float explosionTime = 0; // s
	bool autoExplosion = true; // after that time, and never on contact
	AssetPath mExplosionEffect, mExplosionSound = "Audio/tankAttack"; // paths
	FIELDS(explosionRadius, explosionTime, autoExplosion, mExplosionEffect, mExplosionSound)

	/// It stops, and blows up a moment later; once in a flight.
	void SelfExplosion();

protected:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;

private:
	float fuseEnd_ = -1; // s of its flight; below 0: not lit
};

/// A trigger volume that strikes whoever enters it or, as a multi-hit shot, stays in it. It doesn't move by itself.
class BulletSkillCollider : public BulletSkillBase {
	COMPONENT(BulletSkillCollider, BulletSkillBase)

protected:
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerStay(Collider& other) override;

private:
	void Touch(Collider& other);
};

/// An area that hurts whoever stands in it, for a set time.
class BulletSkillDot : public BulletSkillBase {
	COMPONENT(BulletSkillDot, BulletSkillBase)

public:
	float effectIntervalTime = 0.5f; // real s between two strikes on the same actor
	float dotTime = 5; // s
	Ref<ParticleEffect> ps;
	FIELDS(effectIntervalTime, dotTime, ps)

	/// Puts it out; it goes back to the pool when it has faded.
	void DotDisable();

private:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void OnTriggerStay(Collider& other) override;

	float leftDotTime_ = 0; // s
};

/// A shot made of beams: each grows from one place to an enemy, strikes him as it arrives, and stays for a while.
class BeamShot : public BulletSkillBase {
	COMPONENT(BeamShot, BulletSkillBase)

protected:
	struct Beam {
		Ref<SceneObject> shown, from, target;
		int dmg = 0;
		float growTime = 0, stayTime = 0, age = 0; // s
		Vec3 start{0, 0, 0}, end{0, 0, 0}; // where its ends were seen last
		bool arrived = false;
	};

	void InitSub() override { DropBeams(); }
	void OnDisable() override;
	/// `path` is a pooled template that is 1 m long along its forward.
	Beam& AddBeam(const std::string& path, SceneObject& from, SceneObject& target, int dmg, float growTime, float stayTime);
	/// Grows, draws and drops them. False when a strike has ended the flight.
	bool UpdateBeams(float dt);
	/// The beam has reached its end; `target` is null when he is gone.
	virtual void Arrive(const Beam& beam, ActorBase* target) = 0;
	/// A hit without a place, a push or a type.
	DamageInfo BeamHit(const Beam& beam) const;

	std::vector<Beam> beams_; // the newest last

private:
	void DropBeams();
};

/// Lightning that jumps from its caster to the nearest enemy, and on from there. `OnHitCallBack` hears where it ends.
class BulletLightning : public BeamShot {
	COMPONENT(BulletLightning, BeamShot)

public:
	int maxChainCount = 10; // jumps
	float dmgReduce = 0.2f; // share that each jump is weaker than the last; below 0, stronger
	float lightningScaleTime = 0.2f, lightningDurationTime = 0.5f; // s that a beam grows, and stays
	AssetPath lightningTemplate; // path of a beam
	bool chainColorChangeEnable = false;
	std::vector<Color> chainColor; // of the jumps in turn
	FIELDS(maxChainCount, dmgReduce, lightningScaleTime, lightningDurationTime, lightningTemplate, chainColorChangeEnable,
	    chainColor)

private:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void Arrive(const Beam& beam, ActorBase* target) override;
	/// Jumps on to the nearest enemy that it has not struck; without one the chain ends.
	void AutoScanFollowTarget(SceneObject& from);
	void Tint(SceneObject& beam) const;

	std::vector<Ref<EnemyBase>> chained_;
	std::optional<Vec3> chainEnd_; // not told yet
	Ref<SceneObject> struckLast_; // the next jump starts there
};

/// Beams to the enemies that are farthest away, all at once.
class BulletLightStrike : public BeamShot {
	COMPONENT(BulletLightStrike, BeamShot)

public:
	float scaleTime = 0.1f, durationTime = 0.3f; // s that a beam grows, and stays
	AssetPath lightStrikeTemplate; // path of a beam
	int lightStrikeCount = 4;
	float CriticalDamage = 1.5f, CriticalRate = 1;
	bool isSuperCritical = false;
	FIELDS(scaleTime, durationTime, lightStrikeTemplate, lightStrikeCount, CriticalDamage, CriticalRate, isSuperCritical)

private:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void Arrive(const Beam& beam, ActorBase* target) override;
};

/// Light from above that strikes one enemy a few times, weaker each time.
class BulletSkillHolylight : public BulletSkillBase {
	COMPONENT(BulletSkillHolylight, BulletSkillBase)

public:
	AssetPath holylightPerfab; // path of what each strike shows
	float dmgReduce = 0.1f; // share that each strike is weaker than the last
	int holylightCount = 3;
	float delayTime = 0.5f; // s between two strikes
	FIELDS(holylightPerfab, dmgReduce, holylightCount, delayTime)

	void SetTarget(SceneObject* target) override { Run(CastHolylight(target)); }

private:
	Task CastHolylight(Ref<SceneObject> target);
};
