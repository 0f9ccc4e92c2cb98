#pragma once
#include "game/weapons/Weapon.h"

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
	Vec2 ConeAngle{0, 0}; // degrees: sideways, up and down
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

	std::function<void(Vec3)> OnHitCallback; // told where each shot is spent

	bool CheckCanAttack() override;
	float OnceAttackTime() const override { return bulletDelay * float(bulletNumber) / Haste(); }
	BulletData CreateBulletData() const override;

protected:
	Task Pattern() override;
	float Cooldown() const override { return overrideAttackCooldown ? customAttackCooldown / Pace() : AttackCooldown; }

private:
	void CreateOneBullet(int index, SceneObject& muzzle);
};

/// Several shots one after the other, a little to the side each: pistols.
class WeaponM1911 : public WeaponBase {
	COMPONENT(WeaponM1911, WeaponBase)

public:
	float bulletDelay = 0.05f; // s
	FIELDS(bulletDelay)

protected:
	Task Pattern() override;
	bool ClearsAngleCheck() const override { return false; }
	/// Degrees by which each shot may err to either side.
	virtual float Error() const { return 5; }
};

/// A vehicle's gun: steadier, and it fires whatever else its holder is doing.
class WeaponRaceArmoredCar : public WeaponM1911 {
	COMPONENT(WeaponRaceArmoredCar, WeaponM1911)

public:
	void Attack() override;

private:
	float Error() const override { return 1; }
	Task BurstRun();
};

/// All pellets at once.
class WeaponShotgun : public WeaponBase {
	COMPONENT(WeaponShotgun, WeaponBase)

	Task Pattern() override;
	bool ClearsAngleCheck() const override { return false; }
};

/// Throws a series of cans, fanned out by chance from where its muzzle was at the first.
class WeaponShoumaiji : public WeaponBase {
	COMPONENT(WeaponShoumaiji, WeaponBase)

	Task Pattern() override;
	bool ClearsAngleCheck() const override { return false; }
};

/// The gun in one of two hands.
class WeaponDoubleGun : public WeaponBase {
	COMPONENT(WeaponDoubleGun, WeaponBase)

public:
	ActorBase::TargetType TargetType = ActorBase::TargetType::LeftTarget;
	FIELDS(TargetType)

	bool CheckCanAttack() override;
	void Attack() override;

private:
	Task ShotRun();
};

/// Both guns of an enemy; his clip says when each fires.
class WeaponDoubleGunEnemy : public WeaponBase {
	COMPONENT(WeaponDoubleGunEnemy, WeaponBase)

public:
	Ref<SceneObject> LeftMuzzleGo, RightMuzzleGo;
	Ref<Component> leftAim, rightAim; // keep the guns on the target; each rests from its shot to the end of the clip
	FIELDS(LeftMuzzleGo, RightMuzzleGo, leftAim, rightAim)

	bool CheckCanAttack() override { return !IsInClip() && WeaponBase::CheckCanAttack(); }
	void Attack() override;

private:
	void OnStart() override;
	void FireFrom(SceneObject* muzzle, Component* aim);
	void ResumeAims();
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
