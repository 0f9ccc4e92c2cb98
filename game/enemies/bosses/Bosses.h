#pragma once
#include "game/enemies/bosses/BossBase.h"
#include "game/enemies/spawning/EnemySpawn.h"

class BulletContinueBase;
class Collider;
class MeleeWeaponBase;
class ParticleEffect;

/// Between its attacks it taunts for a while, or walks to a distance from the player that chance picks.
class RoamingBoss : public BossBase {
	COMPONENT(RoamingBoss, BossBase)

public:
	float maxWalkTime = 10; // s
	FIELDS(maxWalkTime)

protected:
	void OnEnterIdle() override;
	void OnUpdateIdle(float time) override;
	void OnEnterMoving() override;
	void OnUpdateMoving(float time) override;
	/// It doesn't taunt, and never walks sideways or away.
	virtual bool IsSingleMinded() const { return false; }

private:
	void Approach();

	float distance_ = 0; // m that it wants to be from the player
	bool approaching_ = false;
};

/// A boss that hurls enemies at the player; they join the fight where they land.
class SummoningBoss : public RoamingBoss {
	COMPONENT(SummoningBoss, RoamingBoss)

public:
	std::vector<OneWaveEnemy> summonEnemys; // it picks one of these groups
	float summonCoolTime = 20; // real s
	int maxSummonNumber = 4;
	FIELDS(summonEnemys, summonCoolTime, maxSummonNumber)

protected:
	void OnDisable() override;
	void ResetLife() override;
	bool IsSummonRested() const { return world->time.realNow - lastSummonTime_ > summonCoolTime; }
	std::vector<EnemyData> PickGroup() const;
	/// On the floor, for five seconds.
	void ShowSwirl(const Pose& at);
	void EndSwirls();
	/// He is not in play yet. Null when there is no such enemy.
	EnemyBase* Conjure(const EnemyData& data, const Placement& where);
	void Hurl(EnemyBase& enemy, Vec3 direction);

	double lastSummonTime_ = 0; // real s

private:
	std::vector<Ref<SceneObject>> swirls_;
};

/// Swings at who is near, jumps onto who is further away, and now and then bowls an enemy at him. He bowls only while he
/// has fewer groups than `maxSummonNumber`.
class BossFrankenstein : public SummoningBoss {
	COMPONENT(BossFrankenstein, SummoningBoss)

public:
	CLASS_ENUM(AttackType, None, Melee, Jump, Throw)

	std::vector<Ref<MeleeWeaponBase>> meleeWeapons;
	Needed<SceneObject> throwPointGo; // holds the enemy
	Needed<Collider> MyCollider;
	float meleeAttackTime = 2; // s
	float jumpUpTime = 4, jumpDownTime = 0.5f; // s until he lands, and after that
	Needed<SceneObject> JumpDownIndicatorGo, JumpDownIndicatorInsideTrans; // the mark of his landing, and what fills it
	FIELDS(meleeWeapons, throwPointGo, MyCollider, meleeAttackTime, jumpUpTime, jumpDownTime, JumpDownIndicatorGo,
	    JumpDownIndicatorInsideTrans)

	AttackType CurrentAttack() const { return attack_; }

private:
	void OnCreate() override;
	void OnEnterAttack() override;
	void OnUpdateAttack(float time) override;
	void OnExitAttack() override;
	bool CanSummon() const { return IsSummonRested() && int(summonEnemys.size()) < maxSummonNumber; }
	void UpdateJump(float time);
	void Land();
	// The two moments of the clip "Throw":
	void ThrowShow();
	void Throw();

	AttackType attack_ = AttackType::None;
	Ref<EnemyBase> held_;
	bool inAir_ = false, thrown_ = false;
	Vec3 airPlace_{0, 0, 0}; // may be above what he can't stand on
};

/// Calls henchmen on his phone, shouts at who keeps away, strikes who is near, and reeks in his last phase.
class BossGorvash : public SummoningBoss {
	COMPONENT(BossGorvash, SummoningBoss)

public:
	CLASS_ENUM(GorvashAttackType, None, Melee, Shoot, Summon)

	Needed<BulletContinueBase> poisonEffect, rangeWeapon;
	int poisonDamage = 1;
	Int2 junkWordDamage{1, 10}; // of the spray: from, up to but not including
	Needed<MeleeWeaponBase> meleeWeapon;
	Needed<SceneObject> mobilephoneShow;
	FIELDS(poisonEffect, rangeWeapon, poisonDamage, junkWordDamage, meleeWeapon, mobilephoneShow)

	GorvashAttackType CurrentAttack() const { return attack_; }

private:
	void OnCreate() override;
	void ResetLife() override;
	void PhaseChange() override;
	void OnEnterAttack() override;
	void OnUpdateAttack(float time) override;
	void OnExitAttack() override;
	bool CanSummon() const { return IsSummonRested() && int(henchmen_.size()) < maxSummonNumber; }
	void SummonEnemyOnce();
	Task CoSpawnEnemy(EnemyData data, Pose at);

	GorvashAttackType attack_ = GorvashAttackType::None;
	std::vector<Ref<EnemyBase>> henchmen_; // that live
};

/// So many small attacks, then a big one. It only plays effects and clips; what hurts is up to those.
class BossPumpkin : public RoamingBoss {
	COMPONENT(BossPumpkin, RoamingBoss)

public:
	CLASS_ENUM(AttackType, None, NormalAttack, SuperAttack)

	Needed<ParticleEffect> normalAttackEffect, superAttackEffect;
	int MaxNormalAttackCount = 3;
	FIELDS(normalAttackEffect, superAttackEffect, MaxNormalAttackCount)

	AttackType CurrentAttack() const { return attack_; }

private:
	void ResetLife() override;
	bool IsSingleMinded() const override { return true; }
	void OnEnterAttack() override;
	void OnUpdateAttack(float time) override;
	void OnExitAttack() override;

	AttackType attack_ = AttackType::None;
	int normalAttackNumber_ = 0; // since the last big one
};
