#pragma once
#include "game/enemies/MovableEnemyBase.h"

/// Chases its target, faces it in reach and lets its weapons fire, and walks home when it has lost it. The kinds below
/// differ in when they may fire and where they aim.
class ChasingEnemy : public MovableEnemyBase {
	COMPONENT(ChasingEnemy, MovableEnemyBase)

protected:
	void OnCreate() override;
	void OnEnterHavingTarget(int from) override;
	void OnUpdateHavingTarget(float dt, float time) override;
	void OnEnterLoseTarget(int from) override;
	virtual void SetAimTargetPos();
	void ResetAim();
	/// Keeps after the target; false when there is nothing more to do in this frame.
	virtual bool Follow();
	/// It holds still for its aim, and doesn't give up then.
	virtual bool IsTakingAim() const { return false; }
	/// Degrees/s towards a target in reach.
	virtual float TurnRate() const { return 2 * rotateSpeed; }
	/// Gives up a second after it has lost the target, and turns to one that it has reached.
	void FaceOrGiveUp(float dt);
	void CloseIn(float dt);
	void WalkHome();
	bool InReach() const;

	float loseTargetTime_ = 0; // s without a target
	Vec3 saveAimTargetPos_{0, 0, 0};
};

/// Guns: fires whenever the target is in reach.
class EnemyRange : public ChasingEnemy {
	COMPONENT(EnemyRange, ChasingEnemy)
	bool CanFire() override { return InReach(); }
};

/// A gun at the shoulder: fires only straight ahead.
class EnemySoldier : public ChasingEnemy {
	COMPONENT(EnemySoldier, ChasingEnemy)
	void SetAimTargetPos() override;
};

/// Fists, bats and blades: strikes when it has come to rest in front of the target. When others stand in its way, it goes round
/// them.
class EnemyMeleeSoldier : public ChasingEnemy {
	COMPONENT(EnemyMeleeSoldier, ChasingEnemy)
	bool CanFire() override;
	void OnEnterHavingTarget(int from) override;
	bool Follow() override;
	bool IsHeldUp();
	void GoRound();

	Vec3 heldAt_{0, 0, 0}; // it hasn't got away from there
	double heldSince_ = 0, roundUntil_ = 0; // s of game time
	Vec3 roundWhere_{0, 0, 0}; // where the target stood then
	bool hasGoneRound_ = false; // since it last reached its target: twice looks like dancing
};
class EnemyMeleeClown : public EnemyMeleeSoldier {
	COMPONENT(EnemyMeleeClown, EnemyMeleeSoldier)
};
class EnemyMeleeVertical : public EnemyMeleeSoldier {
	COMPONENT(EnemyMeleeVertical, EnemyMeleeSoldier)
};
class EnemyDeadMummy : public EnemyMeleeSoldier {
	COMPONENT(EnemyDeadMummy, EnemyMeleeSoldier)
};

class EnemyJumpClown : public ChasingEnemy {
	COMPONENT(EnemyJumpClown, ChasingEnemy)
	bool CanFire() override { return InReach(); }
};

/// Two guns: both fire only straight ahead.
class EnemyDoubleGunMan : public ChasingEnemy {
	COMPONENT(EnemyDoubleGunMan, ChasingEnemy)
	bool CanFire() override { return EnemyBase::CanFire(); }
	bool CanFireToTarget(TargetType) override { return EnemyBase::CanFire(); }
	void SetAimTargetPos() override;
};

/// Sweeps on without aiming, and is thrown about by blows.
class SweepingRobotEnemy : public ChasingEnemy {
	COMPONENT(SweepingRobotEnemy, ChasingEnemy)

public:
	void Hit(const DamageInfo& hit) override;

private:
	bool CanFire() override { return HaveTarget; }
	void OnUpdate(float dt) override;
};

/// Attacks from afar, and backs away from whoever comes too near.
class DistantEnemy : public ChasingEnemy {
	COMPONENT(DistantEnemy, ChasingEnemy)

public:
	float AttackMinRange = 0; // m
	void InitProperty() override;
	void UpdateProperty() override;

protected:
	/// The target is neither too near nor too far, and within so many degrees of where the weapon points.
	bool HasShot(float degrees) const;

private:
	bool Follow() override;
	bool IsTakingAim() const override { return IsAiming; }
	void OnEnterLoseTarget(int from) override;
	void OnEnterLeavingTarget(int from) override;
	void OnUpdateLeavingTarget(float dt, float time) override;
	void WalkAway();
};

/// Throws bottles.
class EnemyMolotovTrooper : public DistantEnemy {
	COMPONENT(EnemyMolotovTrooper, DistantEnemy)
	bool CanFire() override { return HasShot(10); }
	float TurnRate() const override { return (IsAiming ? 0.5f : 2) * rotateSpeed; }
};

/// Its turret turns by itself, slowly, whichever way it drives.
class TankEnemy : public DistantEnemy {
	COMPONENT(TankEnemy, DistantEnemy)

public:
	float paotaRotateSpeed = 10; // degrees/s of the turret
	Needed<SceneObject> mPaotaTrans; // the turret
	FIELDS(paotaRotateSpeed, mPaotaTrans)

	SceneObject* MyTrans() const override { return mPaotaTrans.Get(); }
	bool CanFire() override { return HasShot(5); }

private:
	void OnActive() override;
	void OnUpdate(float dt) override;
	void OnEnterControlled(int from) override;

	Quat turret_ = NoRotation; // in the world
};

/// A turret: turns to whoever of the other side comes near.
class EnemyTower : public EnemyBase {
	COMPONENT(EnemyTower, EnemyBase)

public:
	Ref<SceneObject> rotateRootTrans;
	float rotationSpeed = 5; // degrees/s
	FIELDS(rotateRootTrans, rotationSpeed)

	bool UpdateTarget() override;
	bool CanFire() override { return HaveTarget; }

private:
	void OnUpdate(float dt) override;
};

/// A prop that can be swallowed and driven: it never moves, fights or counts as a kill.
class StaticEnemyBase : public EnemyBase {
	COMPONENT(StaticEnemyBase, EnemyBase)

public:
	bool IsStaticProp() const override { return true; }
	bool CanBeTarget() const override { return false; }
};
class CarEnemy : public StaticEnemyBase {
	COMPONENT(CarEnemy, StaticEnemyBase)
};
class IceCarEnemy : public CarEnemy {
	COMPONENT(IceCarEnemy, CarEnemy)
};
class ChomperEnemy : public StaticEnemyBase {
	COMPONENT(ChomperEnemy, StaticEnemyBase)
};
class GarbageCanEnemy : public StaticEnemyBase {
	COMPONENT(GarbageCanEnemy, StaticEnemyBase)
};
class HydrantEnemy : public StaticEnemyBase {
	COMPONENT(HydrantEnemy, StaticEnemyBase)
};
class TruckEnemy : public StaticEnemyBase {
	COMPONENT(TruckEnemy, StaticEnemyBase)
};
class VendMachineEnemy : public StaticEnemyBase {
	COMPONENT(VendMachineEnemy, StaticEnemyBase)
};
class RaceEnemy : public EnemyBase {
	COMPONENT(RaceEnemy, EnemyBase)
};
