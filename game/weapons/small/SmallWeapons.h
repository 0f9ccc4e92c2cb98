#pragma once
#include "engine/core/World.h"
#include "game/weapons/HitRecords.h"

class Animator;
class EnemyBase;
class EnemyContainer;
class Feedback;

/// A weapon that belongs to no actor: companions, wings, turrets and skills carry it. Its holder names the target and asks for
/// attacks as often as it likes; the weapon keeps its own cooldown.
class SmallWeaponBase : public Component {
	COMPONENT(SmallWeaponBase, Component)

public:
	Ref<Animator> weaponAnimator;
	Ref<Feedback> attackFeedback;
	bool UseMasterDmg = false; // takes its damage from the slime's attack, not from `dmg`
	float dmg = 5;
	float MasterDmgRatio = 1;
	float cooldown = 2; // s
	float searchRange = 2, attackRange = 2; // m
	float moveRange = 1; // m that its holder may stray
	bool needChangeSpeed = false; // its holder walks at the next two
	float moveSpeed = 9, acceleration = 2; // m/s, m/s²
	bool RotateWithPlayer = false;
	bool fireByTime = false; // attacks by itself
	std::vector<DamageTag> damageTags;
	FIELDS(weaponAnimator, attackFeedback, UseMasterDmg, dmg, MasterDmgRatio, cooldown, searchRange, attackRange, moveRange,
	    needChangeSpeed, moveSpeed, acceleration, RotateWithPlayer, fireByTime, damageTags)

	bool IsHostageSlimeWeapon = false, IsReleaseWeapon = false, IsWingWeapon = false;
	int WeaponLevel = 1;
	Ref<SceneObject> enemyTrans;
	std::function<void(Vec3)> OnHitCallback; // told where each shot ends or each blow lands

	/// The template of a companion's weapon.
	static std::string PathOf(const std::string& kind, int level);
	/// Refused without a word while the weapon cools down or nobody fights.
	void Attack();
	void SetTarget(SceneObject* target) { enemyTrans = target; }
	void SetDamageType(DamageType type) { damageType_ = type; }
	/// One hit by the slime's attack.
	int CalculateDmg() const;

protected:
	void OnUpdate(float dt) override;
	virtual void RealAttack() {}
	/// In every frame of play.
	virtual void Step(float dt) { (void)dt; }
	/// The factor on its own damage: the slime's bonus and the partners' talent.
	static float PartnerFactor();
	/// The share that items add to a wing's damage; 0 for other weapons.
	float WingBonus() const;

	float tempColdTime_ = 9999; // s since the last attack
	DamageType damageType_ = DamageType::None; // None: the shots keep theirs
};

/// A small weapon with a muzzle, on a part that turns to the target.
class SmallGunBase : public SmallWeaponBase {
	COMPONENT(SmallGunBase, SmallWeaponBase)

public:
	Ref<SceneObject> mGunRootGo, mMuzzleGo;
	FIELDS(mGunRootGo, mMuzzleGo)

protected:
	void Step(float) override { TurnToTarget(mGunRootGo); }
	void TurnToTarget(SceneObject* root) const;
	SceneObject& Muzzle() const { return mMuzzleGo ? *mMuzzleGo.Get() : *object; }
};

/// Fires pooled shots: single ones, series, fans or rings, from one gun or from two in turn.
class SmallRangeWeapon : public SmallGunBase {
	COMPONENT(SmallRangeWeapon, SmallGunBase)

public:
	AssetPath mBulletGo; // path of the shot's template
	bool IsFireInGround = false; // shots run along the ground
	bool haveSecondGun = false;
	Ref<SceneObject> mSecondRootGo, mSecondMuzzleGo;
	float offsetAngle = 0.5f; // degrees by which each shot may err
	bool multiBullet = false;
	int bulletNumber = 1;
	float bulletDelay = 0; // s between two shots
	bool ConeShape = false, EvenDistribution = false;
	Vec2 ConeAngle{0, 0}; // degrees: sideways, up and down
	bool IsExplosion = false;
	float ExplosionDamage = 0, ExplosionRadius = 0; // m
	bool IsPierce = false;
	int PierceNumber = 0;
	bool IsFollow = false;
	Curve followCurve = Curve::Linear({{0, 0}, {1, 1}});
	bool multiHit = false;
	float multiHitInterval = 0.1f; // s
	bool overrideKnockBack = false;
	float customKnockBack = 0; // m
	FIELDS(mBulletGo, IsFireInGround, haveSecondGun, mSecondRootGo, mSecondMuzzleGo, offsetAngle, multiBullet, bulletNumber,
	    bulletDelay, ConeShape, EvenDistribution, ConeAngle, IsExplosion, ExplosionDamage, ExplosionRadius, IsPierce,
	    PierceNumber, IsFollow, followCurve, multiHit, multiHitInterval, overrideKnockBack, customKnockBack)

protected:
	void RealAttack() override { Run(CoCreateBullet()); }
	void Step(float dt) override;
	virtual void CreateOneBullet(int index) { Fire(mBulletGo, index, CreateBulletData()); }
	BulletData CreateBulletData() const;
	void Fire(const std::string& bullet, int index, const BulletData& data);

private:
	Task CoCreateBullet();
	bool isFirstGunFire_ = true;
};

class SmallDoubleGunWeapon : public SmallRangeWeapon {
	COMPONENT(SmallDoubleGunWeapon, SmallRangeWeapon)
};

/// Fires whatever shots it is handed, each with tags of its own.
class SmallBulletChangeRangeWeapon : public SmallRangeWeapon {
	COMPONENT(SmallBulletChangeRangeWeapon, SmallRangeWeapon)

public:
	/// Whatever the cooldown says.
	void Attack(std::vector<std::string> bulletList, std::vector<std::vector<DamageTag>> damageTagsList);

private:
	void CreateOneBullet(int index) override;
	std::vector<std::string> bullets_;
	std::vector<std::vector<DamageTag>> tags_;
};

/// Strikes whoever enters its trigger.
class SmallMeleeWeapon : public SmallWeaponBase {
	COMPONENT(SmallMeleeWeapon, SmallWeaponBase)

	AssetPath mEffectHitBody; // path of a pooled effect
	FIELDS(mEffectHitBody)
	void OnTriggerEnter(Collider& other) override;
};

/// Wherever a shot of the weapon beside it ends, a second weapon fires.
class RangeWeaponCallback : public Component {
	COMPONENT(RangeWeaponCallback, Component)

	Needed<SmallRangeWeapon> hitCallbackWeapon;
	FIELDS(hitCallbackWeapon)
	void OnCreate() override;
};

/// The enemy at whom the holder of a small weapon aims. One that dies, is swallowed or goes back to the pool counts as gone.
class TargetLock {
public:
	EnemyBase* Get() const;
	/// Keeps the target, or else takes the one that `search` finds in a room that still fights; the weapon is told.
	EnemyBase* Update(SmallWeaponBase& weapon, const std::function<EnemyBase*(EnemyContainer&)>& search);
	void Drop() { enemy_ = nullptr; }
	/// Turns something towards it on the ground, by at most so many degrees.
	void Turn(SceneObject& what, float degrees) const;
	bool IsWithin(const SceneObject& from, float range) const;

private:
	Ref<EnemyBase> enemy_;
};

/// Makes a turret of a small weapon: picks an enemy, turns towards it, fires when it is in reach.
class AutoWeaponControl : public Component {
	COMPONENT(AutoWeaponControl, Component)

public:
	void InitData(float damageRatioUp) { smallWeaponBase->MasterDmgRatio = dmgRatio + damageRatioUp; }
	void Show() { object->SetActive(true); }
	void Hide() { object->SetActive(false); }

private:
	Needed<SmallWeaponBase> smallWeaponBase;
	float searchRange = 10, attackRange = 5; // m
	float aimRotateSpeed = 180; // degrees/s
	float dmgRatio = 0.5f; // of the slime's attack
	Ref<SceneObject> rotateRoot;
	bool SearchFarEnemy = false; // takes the farthest of the room
	bool FireByTime = false; // neither searches nor turns
	FIELDS(smallWeaponBase, searchRange, attackRange, aimRotateSpeed, dmgRatio, rotateRoot, SearchFarEnemy, FireByTime)
	OPERATIONS(Show, Hide)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	TargetLock target_;
};

/// Whether companions and wings may fire now: in some games only while the player holds the attack.
bool MayCompanionsAttack();
