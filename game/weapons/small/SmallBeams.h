#pragma once
#include "game/weapons/Hits.h"
#include "game/weapons/small/SmallWeapons.h"

class Line;

/// Each attack switches a straight beam on for a while. It strikes the nearest enemy on it, again and again.
class SmallLightSaberWeapon : public SmallGunBase {
	COMPONENT(SmallLightSaberWeapon, SmallGunBase)

	float onceLaserTime = 2; // s
	AssetPath hitGo; // path of a pooled effect for where it ends
	LayerSet ActiveLayerMask;
	float maxDistance = 100; // m
	Needed<Line> lightSaber;
	float hitInterval = 0.1f; // s
	Ref<SceneObject> muzzleEffectGo;
	FIELDS(onceLaserTime, hitGo, ActiveLayerMask, maxDistance, lightSaber, hitInterval, muzzleEffectGo)

	void OnEnable() override { SetLight(0); }
	void RealAttack() override { SetLight(onceLaserTime); }
	void Step(float dt) override;
	void SetLight(float seconds);

	float leftLaserTime_ = 0; // s
	HitGate struck_;
};

/// Links enemy after enemy in a chain of beams, on a cycle of its own: so long on, then `cooldown` off.
class SmallLaserWeapon : public SmallGunBase {
	COMPONENT(SmallLaserWeapon, SmallGunBase)

	float onceLaserTime = 2; // s
	AssetPath laserGo, laserHitGo; // paths of pooled templates: a link with its Line, and the mark at its end
	int laserTotalReflectNumber = 1; // links at a time
	float laserHitInterval = 0.1f; // s
	FIELDS(onceLaserTime, laserGo, laserHitGo, laserTotalReflectNumber, laserHitInterval)

	struct LaserChainData {
		int dmg;
		Ref<SceneObject> beam, marker, follow;
		Ref<EnemyBase> target;
	};
	void OnEnable() override { pauseLeft_ = cooldown; }
	void OnDisable() override { LaserShutDown(); }
	void Step(float dt) override;
	void ShootLaser();
	/// False when one of its ends is gone.
	bool UpdateChain(const LaserChainData& link) const;
	void LaserShutDown();

	std::vector<LaserChainData> links_; // the oldest first
	std::vector<Ref<EnemyBase>> lastHitList_; // linked in this period
	float timeLeft_ = 0, pauseLeft_ = 0, hitLeft_ = 0; // s
};
