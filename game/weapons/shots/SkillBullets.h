#pragma once
#include "game/weapons/shots/BulletBase.h"

/// A charge that a skill puts down: it blows up after a while.
class BulletSkillExplosion : public BulletBase {
	COMPONENT(BulletSkillExplosion, BulletBase)

public:
	float explosionRadius = 4; // m
	float explosionTime = 0; // s
	std::string mExplosionEffect, mExplosionSound = "Audio/tankAttack"; // paths
	FIELDS(explosionRadius, explosionTime, mExplosionEffect, mExplosionSound)

private:
	void UpdateBulletMove(float dt) override;
};

/// Light from above that strikes one enemy a few times, weaker each time.
class BulletSkillHolylight : public BulletBase {
	COMPONENT(BulletSkillHolylight, BulletBase)

public:
	std::string holylightPerfab; // path of what each strike shows
	float dmgReduce = 0.1f; // share that each strike is weaker than the last
	int holylightCount = 3;
	float delayTime = 0.5f; // s between two strikes
	FIELDS(holylightPerfab, dmgReduce, holylightCount, delayTime)

	void SetTarget(SceneObject* target) override { Run(CastHolylight(target)); }

private:
	Task CastHolylight(Ref<SceneObject> target);
};
