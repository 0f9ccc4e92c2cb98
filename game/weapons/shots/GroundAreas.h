#pragma once
#include "game/actors/ActorBase.h"
#include "game/weapons/Hits.h"

class ParticleEffect;

/// Goes with one struck actor and hurts him until it has run out: bleeding, leaking oil.
class DotBase : public Component {
	COMPONENT(DotBase, Component)

public:
	float dotTime = 3, dotInterval = 0.1f; // s
	int dotDamage = 1; // at most, for each tick
	Ref<ParticleEffect> particle;
	FIELDS(dotTime, dotInterval, dotDamage, particle)

	bool IsActive = false;
	/// Ignored while it is at work on somebody. The player's wounds gain from what raises his damage.
	void StartEffect(ActorBase* target, bool byPlayer = false);

private:
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void End();

	Ref<ActorBase> target_;
	bool byPlayer_ = false;
	float sinceTick_ = 0, passTime_ = 0;
};

/// A patch of ground that hurts whoever stands in it.
class GroundEffectBase : public Component {
	COMPONENT(GroundEffectBase, Component)

public:
	LayerSet ActiveLayerMask;
	int damage = 10;
	float fireTime = 5; // s left until it goes out
	bool IsFireForever = false;
	Ref<SceneObject> indicatorGo;
	::DamageType DamageType = ::DamageType::Fire;
	float effectTime = 0.5f; // s between two strikes on the same actor
	std::vector<DamageTag> damageTags;
	FIELDS(ActiveLayerMask, damage, fireTime, IsFireForever, indicatorGo, DamageType, effectTime, damageTags)

	/// Takes over what the shot that made it knew.
	void InitByBulletData(const BulletData& data);
	/// Puts it out; it is gone when its flames have faded.
	void FireOut();
	/// It hurts now.
	bool IsFiring() const { return isFiring_ && !isFireout_; }

protected:
	void OnCreate() override { isFiring_ = IsFireForever; }
	void OnUpdate(float dt) override;
	void OnTriggerStay(Collider& other) override;

	bool isFiring_ = false, isFireout_ = false;

private:
	HitGate gate_;
};

/// A patch that starts by itself, with damage of its own or of the slime.
class GroundEffectDot : public GroundEffectBase {
	COMPONENT(GroundEffectDot, GroundEffectBase)

public:
	bool UseMasterDamage = false;
	float MasterDamageRatio = 1;
	float radius = 0.5f; // m
	FIELDS(UseMasterDamage, MasterDamageRatio, radius)

private:
	void OnEnable() override;
};
