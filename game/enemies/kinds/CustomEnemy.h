#pragma once
#include "game/enemies/kinds/ChasingEnemies.h"

/// Its attacks are data: chains of steps, used one after the other. It chases with the range and speed of the chain that
/// comes next, and its weapons attack only when a step says so. Stun and ice break a chain off.
class CustomEnemy : public ChasingEnemy {
	COMPONENT(CustomEnemy, ChasingEnemy)

public:
	struct CustomAttackData {
		std::string Remark;
		float prepareTime = 0; // s of winding up; 0: none
		Ref<SceneObject> prepareEffectGo; // switched on for it; it has to switch itself off
		std::string prepareAniName; // a trigger
		float prepareRotateSpeed = 0; // degrees/s towards the target meanwhile
		Ref<Weapon> weapon;
		float attackDelay = 0; // s from the trigger to the weapon's attack
		float oneShotTime = 0; // s that the step lasts from then on, at least
		std::string attackAniName; // a trigger
		bool isMove = false; // lunges straight ahead for that time
		float moveSpeed = 0; // m/s
		FIELDS(Remark, prepareTime, prepareEffectGo, prepareAniName, prepareRotateSpeed, weapon, attackDelay, oneShotTime,
		    attackAniName, isMove, moveSpeed)
	};
	struct CustomAttackChain {
		bool enable = true;
		bool customAttackRange = false;
		float attackRange = 0; // m
		bool customChasingSpeed = false;
		float chasingSpeed = 0; // m/s
		std::vector<CustomAttackData> attackData;
		float attackFinishWaitTime = 0; // s of rest after the last step
		std::string Remark;
		FIELDS(enable, customAttackRange, attackRange, customChasingSpeed, chasingSpeed, attackData, attackFinishWaitTime, Remark)
	};

	std::vector<CustomAttackChain> AttackDataList;
	float entranceTime = 0; // s from its coming into play until it acts
	FIELDS(AttackDataList, entranceTime)

	void OnActive() override;
	bool CanFire() override { return false; }
	std::string Flaw() const override;
	/// The next chain may begin.
	bool CanCustomFire();

private:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void SetNavMeshChasing() override;
	void OnUpdateHavingTarget(float dt, float time) override;
	void OnEnterLoseTarget(int from) override;

	/// Passes over disabled ones; null when all are.
	const CustomAttackChain* NextChain();
	float RangeOf(const CustomAttackChain& chain) const { return chain.customAttackRange ? chain.attackRange : AttackRange; }
	Task CustomAttack(const CustomAttackChain& chain);
	Task AttackStep(const CustomAttackData& step);
	Task FollowThrough(const CustomAttackData& step, float seconds);
	bool IsBrokenOff() const { return IsCantMove() || IsControlled; }
	void PlayClip(const std::string& trigger);

	size_t attackIndex_ = 0;
	float leftEntranceTime_ = 0; // s
	const CustomAttackData* preparing_ = nullptr;
	bool inChain_ = false, resting_ = false;
	int rank_ = 0; // of its agent, when it doesn't lunge
};
