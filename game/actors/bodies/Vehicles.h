#pragma once
// Bodies that don't walk as people do: they drive, carry a turret, or are bolted down.
#include "game/actors/PlayerBase.h"

/// Drives along its own forward, or backs up, and turns towards the stick. Its `RotateSpeed` is a factor: at 1 it turns
/// by a right angle a second. It has no dash, and blows don't push it.
class SteeredBody : public PlayerBase {
	COMPONENT(SteeredBody, PlayerBase)

public:
	float MAX_ANGLE = 40; // degrees off the stick from which it turns at its full rate
	FIELDS(MAX_ANGLE)

	bool HaveDashSkill() const override { return false; }
	/// It drives at its full speed however little the stick is pushed.
	bool IsStanding() const override { return !IsMoving || SpeedValue == 0; }

protected:
	void OnPhysicsStep(float dt) override;
	/// After each step; `turning` is in rad/s, to the right.
	virtual void ShowDriving(bool drives, float turning) = 0;

private:
	float Drive(float dt);
};

class CarPlayer : public SteeredBody {
	COMPONENT(CarPlayer, SteeredBody)

public:
	Ref<SceneObject> leftFontWheelTrans, rightFronWheelTrans;
	std::vector<Ref<ParticleEffect>> mMoveParticles;
	Ref<AudioSource> motor; // heard while it drives
	FIELDS(leftFontWheelTrans, rightFronWheelTrans, mMoveParticles, motor)

protected:
	void ShowDriving(bool drives, float turning) override;

private:
	bool isParticlePlay_ = false;
};
class PlayerIceCar : public CarPlayer {
	COMPONENT(PlayerIceCar, CarPlayer)
};
class TruckPlayer : public CarPlayer {
	COMPONENT(TruckPlayer, CarPlayer)
};

/// Steered like a car, and carried by mummies.
class PlayerCoffin : public SteeredBody {
	COMPONENT(PlayerCoffin, SteeredBody)

	std::vector<Ref<Animator>> mummyAnimators;
	FIELDS(mummyAnimators)

	void ShowDriving(bool drives, float turning) override;
};

/// Moves like anybody, while its turret seeks the target; it fires once that points there.
class TankPlayer : public PlayerBase {
	COMPONENT(TankPlayer, PlayerBase)

public:
	Needed<SceneObject> mPaotaTrans; // the turret
	float paotaRotateSpeed = 10; // degrees/s
	Ref<SceneObject> moveFeedback; // on while it moves
	FIELDS(mPaotaTrans, paotaRotateSpeed, moveFeedback)

	bool CanFire() override;

private:
	void OnStart() override;
	void OnUpdate(float dt) override;

	Quat turretRotation_ = NoRotation; // in the world
};

/// A gun that is bolted down and never stops firing: the stick only turns it.
class PlayerTower : public PlayerBase {
	COMPONENT(PlayerTower, PlayerBase)

public:
	Needed<SceneObject> rotateRootTrans;
	FIELDS(rotateRootTrans)

	void StartControl(EnemyBase* enemy) override;
	bool CanFire() override { return IsControl; }
	bool HaveDashSkill() const override { return false; }

private:
	void UpdateAttachDuration(float dt) override;
	void OnPhysicsStep(float dt) override;
	void UpdateRotate(float dt) override;
};

/// Turns its nozzle to its target, which it sprays only while that lies straight ahead.
class HydrantPlayer : public PlayerBase {
	COMPONENT(HydrantPlayer, PlayerBase)

	void OnUpdate(float dt) override;
};
