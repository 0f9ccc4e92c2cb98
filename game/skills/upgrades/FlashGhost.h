#pragma once
#include "game/skills/upgrades/UpgradeSkillBase.h"

struct FlashGhostData : UpgradeSkillDataBase {
	RECORD(FlashGhostData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s between two series
	float damageRatio = 0; // of the slime's attack
	int ballCount = 0; // ghosts in a series
	float bulletLifeTime = 0; // s
	float explodeDamageRatio = 0; // of the burst at each hit; 0: none
	FIELDS(intervalTime, damageRatio, ballCount, bulletLifeTime, explodeDamageRatio)
};

/// Lets off quick series of homing ghosts, each at another enemy. They pass through their victims and come again.
class UpgradeSkillFlashGhost : public TimedSkill<FlashGhostData> {
	COMPONENT(UpgradeSkillFlashGhost, TimedSkill<FlashGhostData>)

	float attackRadius = 13; // m
	float innerInterval = 0.1f; // s between two ghosts
	AssetPath flashGhostGo, flashGhostExplosionGo; // paths: a BulletSkillNormal, a BulletSkillExplosion
	bool IsFollow = true;
	float followRange = 50; // m
	Curve followCurve = Curve::Linear({{0, 1}, {1, 1}});
	bool multiHit = true;
	float multiHitInterval = 0.3f; // s between two hits on one enemy
	FIELDS(attackRadius, innerInterval, flashGhostGo, flashGhostExplosionGo, IsFollow, followRange, followCurve, multiHit,
	    multiHitInterval)

	void Fire() override { Run(CoFireBullet()); }
	Task CoFireBullet();
	void SendGhost(const EnemyBase& target);
	void CreateExplosion(Vec3 position) const;
};
