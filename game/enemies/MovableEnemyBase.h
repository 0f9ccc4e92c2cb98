#pragma once
#include <optional>

#include "game/enemies/EnemyBase.h"

class Animator;
class NavAgent;

/// Every enemy that walks: it patrols, finds a target, gives up a chase, and is pushed, slowed and frightened. What
/// it does with a target is up to the kinds.
class MovableEnemyBase : public EnemyBase {
	COMPONENT(MovableEnemyBase, EnemyBase)

public:
	Ref<Animator> mAnimator;
	float rotateSpeed = 20; // degrees/s; towards a target twice that
	Ref<SceneObject> mAimTargetGo;
	float minWalkSpeed = 0.1f;
	float hitbackTime = 0.1f; // s
	float hurtCoolDown = 0.5f; // s that it stands still after a blow
	float slipingSpeedReduceRatio = 0.8f;
	float slipingTime = 4; // s
	FIELDS(mAnimator, rotateSpeed, mAimTargetGo, minWalkSpeed, hitbackTime, hurtCoolDown, slipingSpeedReduceRatio, slipingTime)
	OPERATIONS(Jump, JumpUp, JumpDown)

	void OnActive() override;
	void Hit(const DamageInfo& hit) override;
	void SearchTarget() override;
	bool UpdateTarget() override;
	void EnterFrighten() override;
	void StepOnShit() override;
	float GetSpeedModifier() const override { return speedModifier_; }
	void OnEnterWet(float speedReduceRatio, float attackSpeedReduce) override;
	void OnLeaveWet() override;
	/// Stands still and trembles for `shakeTime` s, until somebody ends the state. Not while it is being swallowed.
	void Stun(float shakeTime);
	void Freeze();
	/// Ends a stun or a freeze. Whatever else it does by now goes on, and ice that is left holds it again.
	void EndState(EnemyState state);

	// --- For animation clips
	void Jump();
	void JumpUp();
	void JumpDown();

protected:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void ResetLife() override;

	// --- What the kinds work with
	virtual void SetNavMeshChasing();
	virtual void SetNavMeshStop();
	/// Stays where it is, whatever hits it; others walk around it.
	void StandFast();
	virtual void HitBack(Vec3 force);
	virtual void UpdateHitBack(float dt);
	void SetNavMeshPatrol();
	void SetNavMeshDestination(Vec3 dest);
	void WalkStraightTo(Vec3 dest);
	bool IsNavAgentStop() const;
	bool IsOnMesh() const;
	bool IsSlipping() const { return sliping_; }
	bool HasArrived() const;
	void SetAniMoveSpeed();
	void SetAniBool(const char* name, bool value);
	/// Wet floors, droppings and items slow it down.
	float CalculateMoveSpeed(float normalSpeed) const;
	void CalculateAndSetMoveSpeed(float normalSpeed);
	void StartChasing();
	void EndChasing();
	/// Turns to where the target was seen last.
	void TurnToTarget(float degreesPerSecond, float dt);

	void OnEnterPatrol(int from) override;
	void OnExitPatrol(int to) override;
	void OnUpdatePatrol(float dt, float time) override;
	void OnEnterLoseTarget(int from) override;
	void OnUpdateLoseTarget(float dt, float time) override;
	void OnEnterControlled(int from) override;
	void OnEnterStun(int from) override;
	void OnExitStun(int to) override;
	void OnEnterFreeze(int from) override;
	void OnExitFreeze(int to) override;

	Ref<NavAgent> agent_;
	float normalMoveSpeed_ = 0;

private:
	void ShowNotice();
	void ShowCone();
	void LeaveGround();
	float SpeedFactor() const;
	void ChooseWalkPoint();
	void WalkToNode(int index);
	void UpdateChasing();
	void Halt(bool still);

	int currentPatrolPointIndex_ = 0;
	std::optional<Vec3> lastDest_; // where the chase sent the agent last
	TweenRef shake_, fright_, rest_;
	Vec3 nextTarget_{0, 0, 0}, thisHitbackForce_{0, 0, 0}, lastFramePos_{0, 0, 0};
	float speedModifier_ = 1, leftHitBackTime_ = 0, leftSlipingTime_ = 0, currentChasingDistance_ = 0;
	double lastHurtTime_ = -10;
	bool sliping_ = false, hasNoticed_ = false;
};
