#pragma once
#include "game/weapons/shots/BulletBase.h"

class Body;

/// A shot that flies straight or homes in, and goes through as many actors as its budget allows.
class BulletM1911 : public BulletBase {
	COMPONENT(BulletM1911, BulletBase)

public:
	float bulletRadius = 0.025f; // m
	FIELDS(bulletRadius)

	void SetTarget(SceneObject* target) override { homing_.Follow(target); }

private:
	void InitSub() override { homing_.Begin(*world); }
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override { PierceSweep(bulletRadius, moveDistance); }
	void OnPierced(ActorBase& actor) override;

	Homing homing_;
};

/// Thrown in an arc that comes down on the aimed point; there it explodes, or sticks in what it struck.
class BulletThrowBase : public BulletBase {
	COMPONENT(BulletThrowBase, BulletBase)

public:
	float bulletRadius = 0.25f; // m
	float gravity = -9.8f; // m/s², of a throw without an aim
	AssetPath mExplosionEffect; // path of a template that is 4 m wide
	AssetPath mGroundEffect; // path of an area that stays where it exploded
	bool IsExplosion = true;
	FIELDS(bulletRadius, gravity, mExplosionEffect, mGroundEffect, IsExplosion)

protected:
	void InitSub() override;
	void OnUpdate(float dt) override;
	void UpdateBulletMove(float dt) override;
	void CheckHit(float moveDistance) override;
	virtual bool Explodes() const { return IsExplosion; }
	/// One that sticks has met this actor.
	virtual void Hit(ActorBase& actor, const RayHit& hit);

private:
	void Explode();
	void Stick(const std::vector<RayHit>& hits);

	float fall_ = 0; // m/s² in this flight
	bool isStuck_ = false;
	Ref<SceneObject> stuckIn_;
	Pose stuckAt_; // in the measure of that
};

/// Sticks in whoever it strikes and makes him bleed; it spares its own side.
class BulletThrowDagger : public BulletThrowBase {
	COMPONENT(BulletThrowDagger, BulletThrowBase)

	bool Explodes() const override { return false; }
	void Hit(ActorBase& actor, const RayHit& hit) override;
};

/// Added to an enemy whom a boss hurls: he tumbles through the air, hurts the player he crashes into, and comes into
/// play where he lands. Then this component is gone.
class BulletThrowEnemy : public BulletBase {
	COMPONENT(BulletThrowEnemy, BulletBase)

public:
	void InitBullet(bool isPlayerWeapon, Vec3 lookAt, const BulletData& data) override;
	/// Ends the throw.
	void ActiveEnemy();

protected:
	virtual Vec3 LaunchVelocity(Vec3 lookAt) const;
	void OnDisable() override;
	void OnPhysicsStep(float dt) override;
	void OnCollisionEnter(const Collision& hit) override;

	Ref<Body> body_; // while he flies
	float time_ = 0; // s

private:
	void KeepAboveFloor();

	std::optional<Vec3> floor_; // below him; none in a place without one
	float speed_ = 0; // m/s before the latest physics step, which a crash may have taken away
};

/// The same, tossed up high and brought down hard.
class BulletThrowUpEnemy : public BulletThrowEnemy {
	COMPONENT(BulletThrowUpEnemy, BulletThrowEnemy)

	Vec3 LaunchVelocity(Vec3 lookAt) const override;
	void OnPhysicsStep(float dt) override;
};
