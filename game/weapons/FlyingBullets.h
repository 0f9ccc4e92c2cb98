#pragma once
#include "game/weapons/BulletBase.h"

/// A shot that flies straight or homes in, sweeping its way so that it passes through nothing thin, and goes through as
/// many actors as its budget allows.
class BulletM1911 : public BulletBase {
	COMPONENT(BulletM1911, BulletBase)

public:
	float bulletRadius = 0.1f; // m
	FIELDS(bulletRadius)

	void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) override;
	void SetTarget(SceneObject* target) override { followTarget_ = target; }

protected:
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;
	/// Turns towards the held target in the ground plane, or looks for one from time to time.
	void HomingStep();

	bool isSpent_ = false;

private:
	void SearchFollowTarget();
	void Spend(Vec3 at);
	Ref<SceneObject> followTarget_;
	Ref<ActorBase> lastHit_;
	int64_t nextSearchFrame_ = 0;
};

/// Thrown in an arc that comes down on the aimed point; there it explodes, or sticks in what it struck.
class BulletThrowBase : public BulletBase {
	COMPONENT(BulletThrowBase, BulletBase)

public:
	float bulletRadius = 0.25f; // m
	float gravity = -9.8f; // m/s², of a throw without an aim
	std::string mExplosionEffect, mGroundEffect; // paths; the ground stays dangerous where one is set
	bool IsExplosion = true;
	FIELDS(bulletRadius, gravity, mExplosionEffect, mGroundEffect, IsExplosion)

	void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) override;

protected:
	void InitSub() override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;
	virtual void Hit(const std::vector<RayHit>& hits);
	void OnDisable() override;
	void StickTo(SceneObject* what);
	/// Strikes what a thrown thing runs into, once each.
	void Strike(const RayHit& hit, ActorBase& actor);

	bool isSpent_ = false;

private:
	void Explode();
	float flightTime_ = 0, fall_ = 0; // s, m/s²
	Ref<SceneObject> stuckIn_;
	Vec3 stuckAt_{0, 0, 0};
};

/// Sticks in whoever it strikes and makes him bleed.
class BulletThrowDagger : public BulletThrowBase {
	COMPONENT(BulletThrowDagger, BulletThrowBase)

protected:
	void CheckHit(float moveDistance) override;
	void Hit(const std::vector<RayHit>& hits) override;
};
