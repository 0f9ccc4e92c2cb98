#pragma once
#include "game/enemies/EnemyBase.h"

class Animator;
class NavAgent;

/// A large enemy that holds a room on its own. In place of patrolling and chasing it stands, walks and attacks by turns,
/// picks its attack by how far away the player is, and gets faster as its hit points fall. No status effect holds it.
class BossBase : public EnemyBase {
	COMPONENT(BossBase, EnemyBase)

public:
	CLASS_ENUM(BossBaseState, Start, Idle, Moving, Attack, Dead)
	CLASS_ENUM(BossPhase, Phase1, Phase2, Phase3)
	CLASS_ENUM(DistanceType, Near, Middle, Far)

	Needed<Animator> mAnimator;
	Vec2 NearRange{0, 0}, MiddleRange{0, 0}, FarRange{0, 0}; // m, from and up to
	float MiddleHpRatio = 0, LowHpRatio = 0; // shares of its hit points below which the second and third phase begin
	float normalSpeed = 0, middleSpeed = 0, fastSpeed = 0; // m/s in the three phases
	float minWalkSpeed = 0.1f; // that the animator is told while it stands
	float rotateSpeed = 180; // degrees/s; it turns at twice that
	float hitbackTime = 0.1f; // s
	float entranceTime = 0; // s from its coming into play until it acts
	FIELDS(mAnimator, NearRange, MiddleRange, FarRange, MiddleHpRatio, LowHpRatio, normalSpeed, middleSpeed, fastSpeed,
	    minWalkSpeed, rotateSpeed, hitbackTime, entranceTime)

	bool IsBossClass() const override { return true; }
	/// Its states are not those that `IsIn` knows.
	BossBaseState State() const { return BossBaseState(StateMachine.CurrentState); }
	BossPhase Phase() const { return phase_; }
	DistanceType GetDistanceType() const;

	void OnActive() override;
	void StartFsm() override {}
	void Hit(const DamageInfo& hit) override;
	/// Its weapons fire only when they are told to.
	bool CanFire() override { return false; }
	std::string Flaw() const override;

	// --- For its clips, which name one of its children
	/// Shows an `AttackMark`.
	void Announce(const std::string& mark);
	void Fire(const std::string& weapon);
	OPERATIONS(Announce, Fire)

protected:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void ResetLife() override;
	void InitFsm() override;

	virtual void OnEnterIdle() {}
	virtual void OnUpdateIdle(float time) { (void)time; }
	virtual void OnEnterMoving() {}
	virtual void OnUpdateMoving(float time) { (void)time; }
	virtual void OnEnterAttack() {}
	virtual void OnUpdateAttack(float time) { (void)time; }
	/// Also when it dies or is taken out of play in the middle of one.
	virtual void OnExitAttack() {}
	virtual void PhaseChange();
	void SetNextState();

	float GetRandomDistance(DistanceType band) const;
	/// Its own place while there is no player.
	Vec3 PlayerPlace() const;
	/// The nearest place on the floor.
	Vec3 OnFloor(Vec3 place) const;
	void SetNavMeshMove(float stopDistance);
	void SetNavMeshStop();
	bool IsNavAgentStop() const;
	void SetAniMoveSpeed();
	void RotateToTarget();

	Ref<NavAgent> agent_;

private:
	void Enter(BossBaseState state) { StateMachine.SwitchToState(int(state), true); }
	void PhaseChangeCheck();
	void UpdateHitBack(float dt);

	BossPhase phase_ = BossPhase::Phase1;
	Vec3 hitBack_{0, 0, 0}; // m, the whole way
	float leftHitBackTime_ = 0, leftEntranceTime_ = 0; // s
};

/// A boss whose attacks are data. Something else, such as an event of a clip, says when the next chain begins.
class CustomBoss : public BossBase {
	COMPONENT(CustomBoss, BossBase)

public:
	struct CustomAttackData {
		float prepareTime = 0; // s; 0: none
		Ref<SceneObject> prepareEffectGo; // switched on for it; it has to switch itself off
		Ref<Weapon> weapon;
		float attackDelay = 0; // s from the trigger to the shot
		float oneShotTime = 0; // s that the step lasts from then on, at least
		std::string prepareAniName, attackAniName; // triggers
		FIELDS(prepareTime, prepareEffectGo, weapon, attackDelay, oneShotTime, prepareAniName, attackAniName)
	};
	struct CustomAttackChain {
		std::vector<CustomAttackData> attackData;
		float attackFinishWaitTime = 0; // s
		FIELDS(attackData, attackFinishWaitTime)
	};

	std::vector<CustomAttackChain> AttackDataList;
	FIELDS(AttackDataList)

	std::string Flaw() const override;
	/// Runs the next chain, unless one is running.
	void Attack() override;
	OPERATIONS(Attack)

private:
	void ResetLife() override;
	Task AttackChain(const CustomAttackChain& chain);

	size_t attackIndex_ = 0;
	TaskHandle chain_;
};
