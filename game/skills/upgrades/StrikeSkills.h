#pragma once
// The skills that strike the enemies around the player on a timer: with rocks, with lightning, with frost.
#include "game/skills/upgrades/UpgradeSkillBase.h"
#include "game/weapons/shots/SkillBullets.h"

class SmallRangeWeapon;

struct MeteoriteData : UpgradeSkillDataBase {
	RECORD(MeteoriteData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	float attackRadius = 0; // m
	float damageRatio = 0;
	float explosionRadius = 0, explosionRadiusAdd = 0; // m, and a share on top of all radii and sizes
	int smallRockNumber = 0;
	float smallRockRadius = 0; // m
	float fireDamageRatio = 0, fireDamageRatioAdd = 0; // their sum counts
	float fireDuration = 0; // s
	FIELDS(intervalTime, attackRadius, damageRatio, explosionRadius, explosionRadiusAdd, smallRockNumber, smallRockRadius,
	    fireDamageRatio, fireDamageRatioAdd, fireDuration)
};

/// Drops a big rock on the nearest enemy and, with its branches, small ones around it that leave the ground burning.
class UpgradeSkillMeteorite : public TimedSkill<MeteoriteData> {
	COMPONENT(UpgradeSkillMeteorite, TimedSkill<MeteoriteData>)

	Asset<Template> rockPrefab, smallRockPrefab; // each a BulletSkillExplosion
	Asset<Template> flameAreaPrefab; // a BulletSkillDot
	float smallRockDelayTime = 0.5f, flameAreaDelayTime = 0.5f; // s
	Vec2 SmallRockRandomSize{2, 4}; // m from the big one, between the two
	float smallRockDamageRatio = 0.5f; // of the big one's
	FIELDS(rockPrefab, smallRockPrefab, flameAreaPrefab, smallRockDelayTime, flameAreaDelayTime, SmallRockRandomSize,
	    smallRockDamageRatio)

	void Fire() override { Run(Strike()); }
	Task Strike();
	void DropRock(Vec3 at, bool isSmall);
	void Ignite(Vec3 at, float size);
};

struct ThunderboltData : UpgradeSkillDataBase {
	RECORD(ThunderboltData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	float attackRadius = 0; // m
	int boltNumber = 0;
	float damageRatio = 0;
	float explosionRadius = 0, explosionRadiusAdd = 0; // m, and a share on top
	FIELDS(intervalTime, attackRadius, boltNumber, damageRatio, explosionRadius, explosionRadiusAdd)
};

/// Calls down a volley of lightning, each bolt on another enemy for as long as there are any.
class UpgradeSkillThunderbolt : public TimedSkill<ThunderboltData> {
	COMPONENT(UpgradeSkillThunderbolt, TimedSkill<ThunderboltData>)

	Asset<Template> skillBullet, superSkillBullet; // each a BulletSkillExplosion
	FIELDS(skillBullet, superSkillBullet)

	void Fire() override { Run(Volley()); }
	Task Volley();
};

struct FrostData : UpgradeSkillDataBase {
	RECORD(FrostData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	float attackRadius = 0; // m
	float damageRatio = 0;
	int iceBulletCount = 0; // shards at the bolt's first hit
	float iceBulletDamageRatio = 0;
	int smallIceBulletCount = 0; // splinters at each hit of a shard
	float smallIceBulletDamageRatio = 0;
	FIELDS(intervalTime, attackRadius, damageRatio, iceBulletCount, iceBulletDamageRatio, smallIceBulletCount,
	    smallIceBulletDamageRatio)
};

/// Sends a bolt through the nearest enemy in sight. With its branches the bolt bursts into shards, and those into splinters.
class UpgradeSkillFrost : public TimedSkill<FrostData> {
	COMPONENT(UpgradeSkillFrost, TimedSkill<FrostData>)

	Asset<Template> frostGo; // a BulletSkillCollider
	Needed<SmallRangeWeapon> iceWeapon, smallIceWeapon;
	float iceBulletFollowRange = 5, smallIceBulletFollowRange = 3; // m
	std::vector<DamageTag> smallIceBulletDamageTags;
	FIELDS(frostGo, iceWeapon, smallIceWeapon, iceBulletFollowRange, smallIceBulletFollowRange, smallIceBulletDamageTags)

	void InitSkill() override;
	bool IsReady() override { return NearestEnemy(SkillData.attackRadius, false); }
	void Fire() override;
	static void Scatter(SmallRangeWeapon& weapon, Vec3 from, int count, float damageRatio);
};

/// A trigger volume that flies straight through everybody.
class BulletSkillWave : public BulletSkillCollider {
	COMPONENT(BulletSkillWave, BulletSkillCollider)

	void UpdateBulletMove(float dt) override;
};
