#pragma once
#include "game/actors/ActorBase.h"

class Animator;
class BulletBase;
class Feedback;
class PropHolder;

/// What an actor fights with. It sits below its holder, takes its numbers from the holder's attributes, and renews
/// them when levels, buffs or run items change.
class Weapon : public Component {
	COMPONENT(Weapon, Component)

public:
	// --- Set in templates
	Ref<Feedback> attackFeedback, hitFeedback;
	bool IsAutoAttackByWeapon = true; // false: only others fire it
	bool CanCritical = true;
	std::vector<DamageTag> damageTags;
	FIELDS(attackFeedback, hitFeedback, IsAutoAttackByWeapon, CanCritical, damageTags)

	bool IsPlayerWeapon = false;
	bool IsReleaseWeapon = false; // belongs to a charged attack
	// --- Attributes as they stand now
	int Damage = 0;
	float AttackCooldown = 0.5f; // s
	float ExplosionRadius = 0; // m
	int ExplosionDamage = 0;
	int ShotNumber = 1;
	float SpreadAngle = 60; // degrees
	float AimTime = 0; // s
	float AttackRange = 1, AttackMinRange = 0; // m
	float DurationTime = 0; // s
	float GroundEffectRange = 0; // m
	float KnockBack = 0, SuperKnockBack = 0; // m
	float ScreenShake = 0, SuperScreenShake = 0;
	float CriticalRate = 0, CriticalDamage = 1;
	float AttackSpeed = 1; // the cooldown is divided by 1 more
	bool IsNeedAim = false; // aims at a point on the ground first

	virtual bool CheckCanAttack() { return true; }
	virtual void Attack() {}
	virtual void CancelAttack() {}
	/// How long one attack lasts, s.
	virtual float OnceAttackTime() const { return 0; }
	void SetHolderAnimator(Animator* animator);
	/// Renews the attributes after a while.
	void UpdateAttributesLater(float delay = 0.1f);
	void BuffUpdate(GameConstant::LootObject buff);
	virtual void StatUpdate();
	ActorBase* Holder() const { return holder_; }

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnStart() override;
	void OnDisable() override;
	/// Takes all numbers anew from the holder's table and the run's bonuses.
	virtual void UpdateAttributes();
	/// Melee weapons take no range buff.
	virtual bool IsMelee() const { return false; }

	Ref<ActorBase> holder_;
	Ref<Animator> holderAnimator_;
	Ref<PropHolder> propHolder_;
	bool isInit_ = false; // attributes are known
	int tempLevel_ = -1;

	float Prop(PropType type, float otherwise) const;

private:
	void UpdateEnemyAttributes();
	Task UpdateRun(float delay);
	bool updateLater_ = false;
};

/// A weapon that fires one pooled shot for each attack from a muzzle, by itself whenever its holder allows it.
class WeaponBase : public Weapon {
	COMPONENT(WeaponBase, Weapon)

public:
	Ref<SceneObject> mMuzzleGo; // shots start here, along its forward
	std::string mBulletGo; // path of the shot's template
	Ref<SceneObject> targetIndicatorGo, targetIndicatorGo2; // ground marker and its growing fill
	std::string muzzleEffectGo; // path of the flash's template
	float aimSpeed = 2; // m/s
	float aimHeight = 0.5f; // m
	bool isLockAiming = true; // the aim point jumps instead of moving
	float MaxRotateSpeed = 360; // degrees/s of the marker
	FIELDS(mMuzzleGo, mBulletGo, targetIndicatorGo, targetIndicatorGo2, muzzleEffectGo, aimSpeed, aimHeight, isLockAiming,
	    MaxRotateSpeed)

	Vec3 AimTargetPos{0, 0, 0};

	bool CheckCanAttack() override;
	void Attack() override;
	/// The record of one shot as the weapon stands now.
	BulletData CreateBulletData() const;

protected:
	void OnUpdate(float dt) override;
	void OnDisable() override;
	virtual void AimUpdate(float dt);
	void CheckAim();
	/// Ends the aim, however its shot ended.
	void HideTarget();
	/// Takes a shot from the pool, places it at the muzzle and sends it off; null without a room or a template.
	BulletBase* Fire(const BulletData& data, Vec3 direction, Vec3 offset = Vec3(0));
	void PlayMuzzleFlash();

	float tempColdTime_ = 9999; // s since the last attack
	bool isAiming_ = false, isAimingFired_ = false;
	float tempAimTime_ = 0;

private:
	Task AttackRun();
	void UpdateAimPoint(float dt);
	Vec3 ComputedAimPoint(float dt) const;
};
