#pragma once
// Jets of water, flame or spray: the particles themselves strike.
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/BulletBase.h"

class ParticleEffect;

/// A stream of particles that hurts whom they reach. It stays on its weapon; `InitBullet` only gives it its side.
class BulletContinueBase : public BulletBase {
	COMPONENT(BulletContinueBase, BulletBase)

public:
	Needed<ParticleEffect> bulletParticle;
	float effectTime = 0.1f; // real s between two hits on the same actor
	FIELDS(bulletParticle, effectTime)

	bool IsFiring() const { return isFiring_; }
	/// Takes reach and the time between two hits (0: it keeps its own), damage, knock-back and shake from the data; ignored
	/// while it fires.
	virtual void StartFire(const BulletData& data);
	/// What is in the air still strikes.
	virtual void StopFire();
	/// A particle has reached that object.
	void Hit(SceneObject* target);
	/// For developers: fires with numbers by chance.
	void TestFire();
	OPERATIONS(TestFire, StopFire)

protected:
	void OnCreate() override;
	void OnDisable() override;
	void InitSub() override;

private:
	void Strike(SceneObject& target, ActorBase& actor);

	bool isFiring_ = false;
	float hitBack_ = 0, screenShake_ = 0, hitGap_ = 0;
};
class BulletWater : public BulletContinueBase {
	COMPONENT(BulletWater, BulletContinueBase)
};

/// Beside a stream's particles: reports what they touch to the stream above, and ends those that fly into scenery.
class ParticleCollision : public Component {
	COMPONENT(ParticleCollision, Component)

	LayerSet stoppedBy; // for particles that are not `local`
	FIELDS(stoppedBy)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	bool IsBlocked(Vec3 from, Vec3 to) const;
	/// Behind the nozzle, which may poke through a wall.
	Vec3 Source() const;

	Ref<ParticleEffect> particles_;
};

/// Sprays while its holder may fire and its charge lasts: a full one for `DurationTime`, refilled in `AttackCooldown`.
class WeaponContinue : public WeaponBase {
	COMPONENT(WeaponContinue, WeaponBase)

public:
	Needed<BulletContinueBase> continueBullet;
	FIELDS(continueBullet)

	bool isFiring = false;
	float leftTimeRatio = 1; // the charge, 0 to 1

	void Attack() override {} // it has no single shots
	void CancelAttack() override { SetFiring(false); }

private:
	void OnStart() override { Arm(); }
	void OnUpdate(float dt) override;
	void Arm();
	void SetFiring(bool fires);
};
