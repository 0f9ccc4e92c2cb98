#pragma once
#include "engine/core/World.h"
#include "game/weapons/HitRecords.h"

class DebuffHolder;
class MovableEnemyBase;

/// Status effects, and the reactions between them.
ENUM(DebuffType, None, Thunder, Fire, Ice, Water, Toxin, Hypnotized, ChainConduct = 100, ChainMelt, ChainPlague)

/// One status effect on one enemy: how long it lasts, how often it acts, how high it stacks. The kinds below say what it
/// does.
class Debuff : public Component {
	COMPONENT(Debuff, Component)

public:
	bool isStackable = false;
	int defaultMaxStack = 1;
	DebuffType debuffType = DebuffType::None;
	float duration = 3, bossDuration = 3; // s; 0: until it is taken off
	bool isTrigger = false; // acts again and again
	float interval = 1, bossInterval = 1; // s
	bool isContinuousTrigger = false; // each time for a while
	float triggerDuration = 0, bossTriggerDuration = 0; // s
	AssetPath buffParticlePrefab, triggerParticlePrefab; // paths: shown all the time, and while it acts
	FIELDS(isStackable, defaultMaxStack, debuffType, duration, bossDuration, isTrigger, interval, bossInterval,
	    isContinuousTrigger, triggerDuration, bossTriggerDuration, buffParticlePrefab, triggerParticlePrefab)

	int currentStackCount = 0;
	float leftDuration = 0; // s
	bool IsTriggered = false;

	virtual void InitDebuff(DebuffHolder& holder);
	/// Renews it, and adds a stack while there is room.
	void ApplyDebuff();
	void RemoveDebuff();
	void UpdateDebuff(float dt);
	/// The damage that it would still do.
	virtual int GetLeftTriggerDamage() { return 0; }
	int CalculateMaxStack() const;

protected:
	virtual void OnDebuffTriggerOn();
	virtual void OnDebuffTriggerOff();
	virtual void OnDebuffApply();
	virtual void OnDebuffRemove();
	MovableEnemyBase* Enemy() const;
	bool IsOnBoss() const;
	void HitEnemy(int damage, DamageType type, ItemTag element);

	Ref<DebuffHolder> holder_;
	float fullDuration_ = 0; // s on this enemy

private:
	float leftInterval_ = 0, leftTriggerDuration_ = 0;
	Ref<SceneObject> buffParticle_, triggerParticle_;
};

/// Stuns.
class DebuffThunder : public Debuff {
	COMPONENT(DebuffThunder, Debuff)
	void OnDebuffTriggerOn() override;
	void OnDebuffTriggerOff() override;
};
/// Burns by a share of the slime's attack.
class DebuffFire : public Debuff {
	COMPONENT(DebuffFire, Debuff)

public:
	float dmgRate = 0.5f, bossDmgRate = 0.5f;
	FIELDS(dmgRate, bossDmgRate)
	int GetLeftTriggerDamage() override;

private:
	int TickDamage() const;
	void OnDebuffTriggerOn() override;
};
/// Freezes.
class DebuffIce : public Debuff {
	COMPONENT(DebuffIce, Debuff)

public:
	Ref<SceneObject> hoarFrostGo;
	FIELDS(hoarFrostGo)

private:
	void OnDebuffApply() override;
	void OnDebuffRemove() override;
};
/// Slows, and passes thunder on.
class DebuffWater : public Debuff {
	COMPONENT(DebuffWater, Debuff)

public:
	float waterSpeedReduce = 0.5f, waterAttackSpeedSlow = 0.5f, bossWaterSpeedReduce = 0.5f, bossWaterAttackSpeedSlow = 0.5f;
	FIELDS(waterSpeedReduce, waterAttackSpeedSlow, bossWaterSpeedReduce, bossWaterAttackSpeedSlow)

private:
	void OnDebuffApply() override;
	void OnDebuffRemove() override;
};
/// Poisons by a share of the enemy's own hit points.
class DebuffToxin : public Debuff {
	COMPONENT(DebuffToxin, Debuff)

public:
	float maxHpRatio = 0.03f, maxBossHpRatio = 0.03f;
	int maxHp = 999; // for each tick
	FIELDS(maxHpRatio, maxBossHpRatio, maxHp)

private:
	void OnDebuffTriggerOn() override;
};
/// Turns the enemy against its own.
class DebuffHypnotized : public Debuff {
	COMPONENT(DebuffHypnotized, Debuff)
	void OnDebuffApply() override;
	void OnDebuffRemove() override;
};
/// Hands the poison on, as long as its own lasts.
class DebuffChainPlague : public Debuff {
	COMPONENT(DebuffChainPlague, Debuff)

public:
	float plagueRadius = 5; // m
	FIELDS(plagueRadius)
	void InitDebuff(DebuffHolder& holder) override;

private:
	void OnDebuffTriggerOn() override;
};
