#pragma once
#include "game/actors/PlayerBase.h"

/// A body on two feet, wheels or roots that holds one weapon. The kinds differ in when they face their target, what
/// lets them fire, and what they tell their animator.
class GroundBody : public PlayerBase {
	COMPONENT(GroundBody, PlayerBase)

public:
	bool CanFire() override;

protected:
	/// When it turns to its target: never, while it stands, while it may fire, or also until an attack is over.
	enum class Facing { Never, Standing, MayFire, MayFireOrAttacking };
	/// Whether its clips know sideways steps: while it faces a target, or also in an attack whose target is gone.
	enum class Strafing { Never, Facing, FacingOrAttacking };
	/// When its animator hears of the target.
	enum class Alert { Never, WithTarget, WhilePressed };
	struct Rules {
		Facing facing = Facing::Never;
		Strafing strafing = Strafing::Never;
		Alert alert = Alert::WithTarget;
		bool walks = true; // its animator hears of its moving
	};
	virtual Rules TheRules() const { return {}; }
	void OnUpdate(float dt) override;
	/// A target in reach, and the stick released in games that ask for it.
	bool HasTargetInReach() const;
	void FaceTarget(Vec3 point);
	/// Tells the animator how it steps, and whether it has a target.
	void Animate(bool facingTarget);

private:
	bool WantsToFace();
	void Strafe(bool sideways);
};

/// Strikes the way it walks.
class PlayerMeleeSoldier : public GroundBody {
	COMPONENT(PlayerMeleeSoldier, GroundBody)
};
class PlayerBunnyGirl : public PlayerMeleeSoldier {
	COMPONENT(PlayerBunnyGirl, PlayerMeleeSoldier)
};
class PlayerMeleeClown : public PlayerMeleeSoldier {
	COMPONENT(PlayerMeleeClown, PlayerMeleeSoldier)
};
class PlayerMeleeVertical : public PlayerMeleeSoldier {
	COMPONENT(PlayerMeleeVertical, PlayerMeleeSoldier)
};

/// Bites only what is in front of it.
class PlayerChomper : public GroundBody {
	COMPONENT(PlayerChomper, GroundBody)
	Rules TheRules() const override { return {Facing::Standing}; }
	bool CanFire() override;
};
class PlayerJumpClown : public GroundBody {
	COMPONENT(PlayerJumpClown, GroundBody)
	Rules TheRules() const override { return {Facing::Standing}; }
};
/// Sweeps on as long as it has a target.
class PlayerSweepingRobot : public GroundBody {
	COMPONENT(PlayerSweepingRobot, GroundBody)
	Rules TheRules() const override { return {Facing::Standing, Strafing::Never, Alert::WhilePressed, false}; }
	bool CanFire() override { return HaveTarget; }
};

/// Blows while it can.
class VendMachinePlayer : public GroundBody {
	COMPONENT(VendMachinePlayer, GroundBody)

public:
	Ref<ParticleEffect> qiliuEffect;
	FIELDS(qiliuEffect)

protected:
	void OnUpdate(float dt) override;

private:
	Rules TheRules() const override { return {Facing::MayFire, Strafing::Never, Alert::Never}; }
	void UpdateMove() override;
	bool isPlayQiliuEffect_ = false;
};
class PlayerGarbageCan : public VendMachinePlayer {
	COMPONENT(PlayerGarbageCan, VendMachinePlayer)
};

/// Keeps its face to the target, and fires while it is still turning.
class PlayerRange : public GroundBody {
	COMPONENT(PlayerRange, GroundBody)
	Rules TheRules() const override { return {Facing::MayFire, Strafing::FacingOrAttacking, Alert::WhilePressed}; }
	bool CanFire() override;
};
/// Lines its first shot up.
class SoldierPlayer : public GroundBody {
	COMPONENT(SoldierPlayer, GroundBody)
	Rules TheRules() const override { return {Facing::MayFireOrAttacking, Strafing::FacingOrAttacking, Alert::WhilePressed}; }
	bool CanFire() override { return HaveTarget && PlayerBase::CanFire(); }
};

/// Throws, so that its target must not be too near.
class PlayerMolotovTrooper : public GroundBody {
	COMPONENT(PlayerMolotovTrooper, GroundBody)

public:
	float AttackMinRange = 0; // m
	void InitProperty() override;
	void UpdateProperty() override;

private:
	Rules TheRules() const override { return {Facing::MayFireOrAttacking, Strafing::Facing}; }
	bool CanFire() override;
};

/// Two guns for two targets, one to each side.
class PlayerDoubleGunMan : public GroundBody {
	COMPONENT(PlayerDoubleGunMan, GroundBody)

public:
	Ref<SceneObject> leftAimTrans, rightAimTrans;
	float targetMoveSpeed = 20; // m/s
	Vec3 aimOffset{0, 1.5f, 0};
	float searchAngle = 360; // degrees
	float sharedShootCooldown = 0.05f; // s
	FIELDS(leftAimTrans, rightAimTrans, targetMoveSpeed, aimOffset, searchAngle, sharedShootCooldown)

	void SearchTarget() override;
	bool CanFireToTarget(TargetType type) override;
	void AttackEvent(TargetType) override { tempCooldown_ = 0; }

private:
	Rules TheRules() const override { return {Facing::Never, Strafing::Facing}; }
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void MoveAim(SceneObject* aim, const SceneObject* target, Vec3 rest, float dt);
	Vec3 leftRest_{0, 0, 0}, rightRest_{0, 0, 0};
	Ref<SceneObject> leftTarget_, rightTarget_, anyTarget_;
	float tempCooldown_ = 0;
};
