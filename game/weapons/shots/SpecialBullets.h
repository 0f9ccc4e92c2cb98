#pragma once
// Shots that only one kind of weapon fires, each with a flight of its own.
#include "engine/physics/Collider.h"
#include "game/weapons/shots/BulletBase.h"

class ParticleEffect;

/// Flies out, turns, and comes back to the muzzle that it left; it strikes on both ways.
class BulletBoomerang : public BulletBase {
	COMPONENT(BulletBoomerang, BulletBase)

	float bulletRadius = 0.025f; // m
	float maxDistance = 10; // m until it turns
	FIELDS(bulletRadius, maxDistance)

	void InitSub() override { distance_ = 0; }
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override { PierceSweep(bulletRadius, moveDistance); }
	void FlyBack(float length);

	float distance_ = 0; // m flown
};

/// A bomb that physics rolls and bounces. It blows up on the first foe, or when its fuse has burnt down.
class BulletBounce : public BulletBase {
	COMPONENT(BulletBounce, BulletBase)

	AssetPath mExplosionEffect, mExplosionSound = "Audio/tankAttack"; // paths
	bool autoExplosion = true;
	float explosionTime = 0; // s
	float hintTime = 1; // s before that, its animator plays "Hint"
	float explosionRadius = 5; // m; with the damage below, for a shot whose data names no radius
	int explosionDamage = 5;
	FIELDS(mExplosionEffect, mExplosionSound, autoExplosion, explosionTime, hintTime, explosionRadius, explosionDamage)

	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void OnCollisionEnter(const Collision& hit) override { OnTriggerEnter(*hit.other); }
	void OnTriggerEnter(Collider& other) override;

	bool hasHinted_ = false;
};

/// Shows one of several models in each flight, and tumbles it.
class TumblingShot : public BulletBase {
	COMPONENT(TumblingShot, BulletBase)

protected:
	std::vector<Ref<SceneObject>> mBullets; // the models
	float bulletRadius = 0.125f; // m
	FIELDS(mBullets, bulletRadius)

	void InitSub() override;
	void Tumble(float dt);
	/// Strikes all that it has run into at once, and is spent for so many seconds.
	bool StrikeFirstMet(float moveDistance, float spentTime);
	virtual void HitScenery(const RayHit& hit) = 0;

	Ref<SceneObject> model_;
};

/// A rude word: it swells as it flies, each at a speed of its own.
class BulletJunkWords : public TumblingShot {
	COMPONENT(BulletJunkWords, TumblingShot)

	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override { StrikeFirstMet(moveDistance, SpentTime); }
	void HitScenery(const RayHit& hit) override { HitWallEffect(hit); }
};

/// A can on a falling arc: it strikes and drops to the ground, or it bursts.
class BulletShoumaiji : public TumblingShot {
	COMPONENT(BulletShoumaiji, TumblingShot)

	float gravity = -9.8f; // m/s²
	bool isExplosion = false;
	AssetPath mExplosionEffect; // path
	float ExplosionRadius = 1; // m
	FIELDS(gravity, isExplosion, mExplosionEffect, ExplosionRadius)

	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;
	void HitScenery(const RayHit& hit) override;
	void CheckHitExplosion(float moveDistance);
};

/// A flat ring of light. The player's goes through everybody up to the next wall, an enemy's ends at its first victim.
class BulletLaserRing : public BulletBase {
	COMPONENT(BulletLaserRing, BulletBase)

public:
	void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) override;

private:
	float bulletRadius = 0.025f; // m
	Ref<ParticleEffect> ringEffect;
	FIELDS(bulletRadius, ringEffect)

	void UpdateBulletMove(float dt) override { Step(object->Forward() * (realSpeed_ * dt)); }
	void CheckHit(float moveDistance) override;
	/// True when it ends there.
	bool Meet(const RayHit& hit);
};

/// A shell: gravity bends its way, down to the aimed point if it has one, and it blows up on whatever it meets.
class BulletCannon : public BulletBase {
	COMPONENT(BulletCannon, BulletBase)

public:
	float bulletRadius = 0.25f; // m
	float gravity = -9.8f; // m/s², of a shot without an aim
	AssetPath mExplosionEffect, mExplosionSound = "Audio/tankAttack"; // paths
	bool ForceUseGravity = false; // a companion's shell falls too, instead of flying straight or homing in
	FIELDS(bulletRadius, gravity, mExplosionEffect, mExplosionSound, ForceUseGravity)

	/// Blows up where it is.
	void SelfExplosion() { BlowUp(mExplosionEffect, mExplosionSound); }
	OPERATIONS(SelfExplosion)

private:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;

	Homing homing_;
	float fall_ = 0; // m/s² in this flight
};

/// Carries its object on a falling arc from where it starts to the ground below a point. It strikes nothing.
class ProjectileMotion : public Component {
	COMPONENT(ProjectileMotion, Component)

public:
	Vec3 targetPosition{0, 0, 0};
	float initialVelocity = 0; // m/s over the ground
	FIELDS(targetPosition, initialVelocity)

private:
	void OnStart() override;
	void OnUpdate(float dt) override;

	Vec3 startPos_{0, 0, 0};
	float flightTime_ = 0, flown_ = 0; // s
};
