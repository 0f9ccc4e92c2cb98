#pragma once
#include "game/weapons/Weapon.h"

class MeleeAttackAnimationEvent;

/// The big gun: one shot at a time.
class WeaponCannon : public WeaponBase {
	COMPONENT(WeaponCannon, WeaponBase)
};

/// A gun whose volley is all in its settings: how many shots, how far apart, in what cone, from which muzzles, and what
/// they do.
class RangeWeapon : public WeaponBase {
	COMPONENT(RangeWeapon, WeaponBase)

public:
	float dmgRatio = 1;
	bool overrideAttackCooldown = false;
	bool cancelAttackRange = false; // with an own cooldown: fires without a target too
	float customAttackCooldown = 6; // s
	float offsetAngle = 0.5f; // degrees by which each shot may err
	bool multiBullet = false;
	int bulletNumber = 1;
	float bulletDelay = 0; // s between two shots of a volley
	bool ConeShape = false;
	Vec2 ConeAngle{0, 0}; // degrees: whole width, height
	bool EvenDistribution = false;
	bool IsExplosion = false;
	float ExplosionDamageRatio = 1;
	float ExplosionRadius2 = 0; // m
	bool IsPierce = false;
	int PierceNumber = 0;
	bool IsFollow = false;
	Curve followCurve = Curve::Linear({{0, 0}, {1, 1}});
	float followRange = 10; // m
	bool overrideKnockBack = false;
	float customKnockBack = 0; // m
	bool multiHit = false;
	float multiHitInterval = 0.1f; // s
	bool multiMuzzle = false;
	std::vector<Ref<SceneObject>> muzzleList;
	FIELDS(dmgRatio, overrideAttackCooldown, cancelAttackRange, customAttackCooldown, offsetAngle, multiBullet, bulletNumber,
	    bulletDelay, ConeShape, ConeAngle, EvenDistribution, IsExplosion, ExplosionDamageRatio, ExplosionRadius2, IsPierce,
	    PierceNumber, IsFollow, followCurve, followRange, overrideKnockBack, customKnockBack, multiHit, multiHitInterval,
	    multiMuzzle, muzzleList)

	std::function<void(Vec3)> OnHitCallback; // told where each shot ends

	bool CheckCanAttack() override;
	void Attack() override;
	void CancelAttack() override;
	float OnceAttackTime() const override { return bulletDelay * float(bulletNumber); }
	/// The direction of one shot of a volley, before its error; degrees.
	Vec3 ConeOffset(int index) const;

protected:
	/// Fires the whole volley; the holder counts as attacking until it is over.
	Task Volley();

private:
	Task AttackRun();
	void FireOne(int index, SceneObject* muzzle);
	TaskHandle volley_;
};

/// Several shots one after the other, a little to the side each: pistols.
class WeaponM1911 : public WeaponBase {
	COMPONENT(WeaponM1911, WeaponBase)

public:
	float bulletDelay = 0.05f; // s
	float spread = 5; // degrees to each side
	FIELDS(bulletDelay, spread)
	void Attack() override;

private:
	Task AttackRun();
};

/// All pellets at once.
class WeaponShotgun : public WeaponBase {
	COMPONENT(WeaponShotgun, WeaponBase)

public:
	void Attack() override;

private:
	Task AttackRun();
};

/// The gun in one of two hands.
class WeaponDoubleGun : public WeaponBase {
	COMPONENT(WeaponDoubleGun, WeaponBase)

public:
	ActorBase::TargetType targetType = ActorBase::TargetType::LeftTarget;
	FIELDS(targetType)
	bool CheckCanAttack() override;
	void Attack() override;

private:
	Task AttackRun();
};

/// Both guns of an enemy; its animation says when each fires.
class WeaponDoubleGunEnemy : public WeaponBase {
	COMPONENT(WeaponDoubleGunEnemy, WeaponBase)

public:
	Ref<SceneObject> LeftMuzzleGo, RightMuzzleGo;
	FIELDS(LeftMuzzleGo, RightMuzzleGo)
	bool CheckCanAttack() override;
	void Attack() override;

private:
	void OnEnable() override;
	void OnDisable() override;
	void FireFrom(SceneObject* muzzle);
	bool isFiring_ = false;
	float firingFor_ = 0;
	void OnUpdate(float dt) override;
	Ref<MeleeAttackAnimationEvent> events_;
};

/// Throws when the animation of the swing lets go.
class ThrowWeaponBase : public WeaponBase {
	COMPONENT(ThrowWeaponBase, WeaponBase)

public:
	void Attack() override;

protected:
	void OnEnable() override;
	void OnDisable() override;
	void AimUpdate(float dt) override;
	/// The moment of release.
	virtual void AttackThrow();

private:
	Ref<MeleeAttackAnimationEvent> events_;
};
class ThrowEnemyWeapon : public ThrowWeaponBase {
	COMPONENT(ThrowEnemyWeapon, ThrowWeaponBase)
};

/// Releases a whole volley at the moment of the throw.
class ThrowRangeWeapon : public RangeWeapon {
	COMPONENT(ThrowRangeWeapon, RangeWeapon)

public:
	void Attack() override;

private:
	void OnEnable() override;
	void OnDisable() override;
	Task ThrowRun();
	Ref<MeleeAttackAnimationEvent> events_;
};

/// The thing in the hand, until it is thrown.
class ThrowWeaponShow : public Component {
	COMPONENT(ThrowWeaponShow, Component)
	void OnCreate() override;
};

/// Keeps a weapon on a part of its holder's model.
class WeaponBindBone : public Component {
	COMPONENT(WeaponBindBone, Component)

public:
	std::string BindBoneName;
	bool OnlyFollowRotateY = false;
	FIELDS(BindBoneName, OnlyFollowRotateY)

private:
	void OnCreate() override;
	void OnLateUpdate(float dt) override;
	Ref<SceneObject> bone_;
};
