#pragma once
#include "game/actors/PlayerBase.h"

/// A body on two feet, wheels or roots that holds one weapon. The kinds differ in when they face their target, what
/// lets them fire, and what they tell their animator.
class GroundBody : public PlayerBase {
	COMPONENT(GroundBody, PlayerBase)

public:
	bool CanFire() override;

protected:
	enum class Facing { None, Standing, MayFire, Aiming, AimingOrAttacking };
	struct Rules {
		Facing facing = Facing::None;
		bool strafes = false; // its clips know sideways steps
		bool showsTargetWhilePressed = false;
	};
	virtual Rules TheRules() const { return {}; }
	void OnUpdate(float dt) override;
	/// A target in reach, and the stick released in games that ask for it.
	bool HasTargetInReach() const;
	bool IsReleaseDragBlocked() const;
	void FaceTarget(Vec3 point);
	void Strafe(bool facingTarget);
};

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
class PlayerChomper : public GroundBody {
	COMPONENT(PlayerChomper, GroundBody)
	Rules TheRules() const override { return {Facing::Standing}; }
	bool CanFire() override;
};
class PlayerJumpClown : public GroundBody {
	COMPONENT(PlayerJumpClown, GroundBody)
	Rules TheRules() const override { return {Facing::Standing}; }
};
class PlayerSweepingRobot : public GroundBody {
	COMPONENT(PlayerSweepingRobot, GroundBody)
	Rules TheRules() const override { return {Facing::Standing, false, true}; }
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
	Rules TheRules() const override { return {Facing::MayFire}; }
	void UpdateMove() override;
	bool isPlayQiliuEffect_ = false;
};
class PlayerGarbageCan : public VendMachinePlayer {
	COMPONENT(PlayerGarbageCan, VendMachinePlayer)
};
class PlayerRange : public GroundBody {
	COMPONENT(PlayerRange, GroundBody)
	Rules TheRules() const override { return {Facing::Aiming, true, true}; }
	bool CanFire() override;
};
class SoldierPlayer : public GroundBody {
	COMPONENT(SoldierPlayer, GroundBody)
	Rules TheRules() const override { return {Facing::AimingOrAttacking, true, true}; }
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
	Rules TheRules() const override { return {Facing::AimingOrAttacking, true}; }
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
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void MoveAim(SceneObject* aim, const SceneObject* target, Vec3 rest, float dt);
	Vec3 leftRest_{0, 0, 0}, rightRest_{0, 0, 0};
	Ref<SceneObject> leftTarget_, rightTarget_, anyTarget_;
	float tempCooldown_ = 0;
};
