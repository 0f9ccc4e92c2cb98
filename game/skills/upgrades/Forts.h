#pragma once
// Forts that shoot for the player: small ones that stand, and a large one that walks.
#include "game/skills/upgrades/UpgradeSkillBase.h"
#include "game/weapons/small/SmallWeapons.h"

class Material;
class MeshShape;
class NavAgent;

struct TurretData : UpgradeSkillDataBase {
	RECORD(TurretData, UpgradeSkillDataBase)

public:
	float intervalTime = 0, lifeTime = 0; // s between two forts, and that one works
	int bulletCount = 0; // shots at a time
	float cooldownReduce = 0; // 0 to 1
	FIELDS(intervalTime, lifeTime, bulletCount, cooldownReduce)
};

/// Plants one slime fort after the other near the player.
class UpgradeSkillTurret : public TimedSkill<TurretData> {
	COMPONENT(UpgradeSkillTurret, TimedSkill<TurretData>)

	AssetPath turretGo; // path
	float cooldown = 0.5f; // s between a fort's shots
	float damageRatio = 1; // of the slime's attack
	FIELDS(turretGo, cooldown, damageRatio)

	void Fire() override;
};

/// A fort that stands: from the moment it is there it turns to the nearest enemy in sight and fires, until its time is up.
class SlimeFortControl : public Component {
	COMPONENT(SlimeFortControl, Component)

public:
	Needed<SmallRangeWeapon> smallWeaponBase;
	float workingTime = 5; // s
	float damageRatio = 1; // of the slime's attack
	Ref<SceneObject> rotateRoot; // what turns; else all of it
	float searchRange = 10, attackRange = 5; // m
	float aimRotateSpeed = 180; // degrees/s
	AssetPath createParticle, brokenParticle; // paths of pooled effects
	bool haveWeapon = true;
	Needed<MeshShape> turrentMR; // wears one of the two materials
	Asset<Material> normalMat, superMat;
	AssetPath normalBullet, superBullet; // paths
	FIELDS(smallWeaponBase, workingTime, damageRatio, rotateRoot, searchRange, attackRange, aimRotateSpeed, createParticle,
	    brokenParticle, haveWeapon, turrentMR, normalMat, superMat, normalBullet, superBullet)

	/// Begins its working time, with `workingTime` and `damageRatio` as they are now.
	void OnShowEnd();
	void SetSuperTurret(bool isSuper);
	void SetSuperBullet(bool isSuperBullet) { smallWeaponBase->mBulletGo = isSuperBullet ? superBullet : normalBullet; }

private:
	/// The clip "Broken" is over.
	void BrokenEnd();
	OPERATIONS(OnShowEnd, BrokenEnd)

	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void AutoBroken();

	bool isWorking_ = false;
	float leftWorkingTime_ = 0; // s
	TargetLock target_;
};

struct SuperWeaponData : UpgradeSkillDataBase {
	RECORD(SuperWeaponData, UpgradeSkillDataBase)

public:
	float intervalTime = 0, lifeTime = 0; // s from the end of one fort to the next, and that one lives
	bool laserSwitch = false, missileSwitch = false, sniperSwitch = false; // turrets beside the gatling
	float damageRatio = 0; // of the slime's attack, on top of each turret's own
	bool releaseSwitch = false; // does nothing
	bool freeSwitch = false; // forts don't expire
	bool superLaserSwitch = false, superMissileSwitch = false, superSniperSwitch = false, superGatlingSwitch = false;
	FIELDS(intervalTime, lifeTime, laserSwitch, missileSwitch, sniperSwitch, damageRatio, releaseSwitch, freeSwitch,
	    superLaserSwitch, superMissileSwitch, superSniperSwitch, superGatlingSwitch)
};

/// The fort that walks up to the nearest enemy. Its turrets aim and fire by themselves.
class SuperWeapon3000Control : public Component {
	COMPONENT(SuperWeapon3000Control, Component)

public:
	/// Arms it and begins its life anew. The callback hears once that it is gone, whatever ended it.
	void SetSkillData(const SuperWeaponData& weaponData, std::function<void()> onHideCallback);
	void SetNavPos(Vec3 position);
	/// It falls apart.
	void AutoBroken();

private:
	AssetPath createParticle, brokenParticle; // paths of pooled effects
	Needed<AutoWeaponControl> GatlingFort, LaserFort, MissileFort, SniperFort;
	Needed<AutoWeaponControl> GatlingFortSuper, LaserFortSuper, MissileFortSuper, SniperFortSuper;
	float AttackRange = 999; // m within which it looks for enemies
	FIELDS(createParticle, brokenParticle, GatlingFort, LaserFort, MissileFort, SniperFort, GatlingFortSuper, LaserFortSuper,
	    MissileFortSuper, SniperFortSuper, AttackRange)

	/// Its clip has set it down; one with a `createParticle` doesn't wait for that.
	void OnShowEnd() { isWorking_ = true; }
	OPERATIONS(OnShowEnd)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void Steer(float dt);

	Ref<NavAgent> agent_;
	Ref<Animator> animator_;
	Ref<EnemyBase> target_;
	bool isWorking_ = false;
	std::optional<float> leftWorkingTime_; // s; none: for ever
	std::function<void()> onHideCallback_;
};

/// Keeps one walking fort in the field: the countdown to the next begins when that is gone.
class UpgradeSkillSuperWeapon : public TimedSkill<SuperWeaponData> {
	COMPONENT(UpgradeSkillSuperWeapon, TimedSkill<SuperWeaponData>)

public:
	/// Any change of the held items renews the fort.
	void RefreshSkillData() override;
	/// Takes the fort along, which might else stay for ever.
	void DestroySkill() override;

private:
	AssetPath superWeaponGo; // path
	FIELDS(superWeaponGo)

	bool IsReady() override { return !currentSuperWeapon_; }
	void Fire() override;
	void RenewFort();
	void OnSuperWeaponDestroy();

	Ref<SuperWeapon3000Control> currentSuperWeapon_;
};
