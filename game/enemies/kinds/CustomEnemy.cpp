/*
 * Lets an enemy fight by chains of attacks that are set up as data. While it chases, the chain
 * whose turn it is gives the speed and the distance at which it stops; once in range and facing
 * the target, it runs that chain as a coroutine. The flags `inChain_` and `resting_` tell the
 * chase to keep its hands off meanwhile. Each step may prepare, play its clip, fire its weapon and
 * lunge, and checks after its waits whether it has been broken off.
 */
#include "game/enemies/kinds/CustomEnemy.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/core/GameManager.h"
#include "game/enemies/AttackChains.h"
#include "game/enemies/PatrolPath.h"
#include "game/weapons/Weapon.h"

REGISTER_COMPONENT(CustomEnemy)

void CustomEnemy::OnCreate() {
	ChasingEnemy::OnCreate();
	rank_ = agent_->avoidancePriority;
	if (!NextChain()) LogError(object->Name() + "所有的武器都禁用了.请检查");
}
std::string CustomEnemy::Flaw() const { return FlawOfChains(mAnimator.Get(), AttackDataList); }
void CustomEnemy::OnActive() {
	ChasingEnemy::OnActive();
	leftEntranceTime_ = entranceTime;
}
void CustomEnemy::OnUpdate(float dt) {
	// Until the entrance time has run out, the whole update of the chase is held back, not just
	// the attacks.
	if (GameManager::IsRunning() && (leftEntranceTime_ -= dt) <= 0) ChasingEnemy::OnUpdate(dt);
}
void CustomEnemy::OnDisable() {
	// A chain may be halfway through when this happens, so its flags, its turning and the agent's
	// settings are put back for the next life.
	ChasingEnemy::OnDisable();
	attackIndex_ = 0;
	preparing_ = nullptr;
	inChain_ = resting_ = false;
	if (!agent_) return;
	agent_->avoidancePriority = rank_;
	agent_->updateRotation = true;
}

// ---- The chase

const CustomEnemy::CustomAttackChain* CustomEnemy::NextChain() {
	// Moves `attackIndex_` itself past disabled chains and wraps it: of three chains, index 3
	// becomes 0, or 1 if the first is disabled. Repeated calls give the same chain until an attack
	// ends. An empty list skips the loop, and so the division by its size.
	for (size_t tries = AttackDataList.size(); tries > 0; tries--, attackIndex_++) {
		attackIndex_ %= AttackDataList.size();
		if (AttackDataList[attackIndex_].enable) return &AttackDataList[attackIndex_];
	}
	return nullptr;
}

void CustomEnemy::SetNavMeshChasing() {
	const CustomAttackChain* chain = NextChain();
	float speed = !chain ? 0 : chain->customChasingSpeed ? chain->chasingSpeed : ChaseSpeed;
	agent_->SetEnabled(true);
	CalculateAndSetMoveSpeed(IsSlipping() ? speed * slipingSpeedReduceRatio : speed);
	agent_->angularSpeed = 360;
	agent_->stoppingDistance = chain ? RangeOf(*chain) : AttackRange;
	SetAniBool(GameConstant::AniHashMoving, chain != nullptr);
}

bool CustomEnemy::CanCustomFire() {
	const CustomAttackChain* chain = NextChain();
	if (!chain || !HaveTarget || !TargetTrans || IsBrokenOff()) return false;
	// The agent stops at just this range, so the extra centimetre keeps rounding from leaving it
	// forever short of firing.
	return FlatDistance(object->Position(), targetPos) <= RangeOf(*chain) + 0.01f && CheckAimAngle(object, TargetTrans, 5);
}

void CustomEnemy::OnUpdateHavingTarget(float dt, float) {
	if (preparing_) TurnToTarget(preparing_->prepareRotateSpeed, dt);
	SetAniMoveSpeed();
	if (resting_) return CalculateAndSetMoveSpeed(0);
	if (UpdateTarget() && IsOnMesh()) {
		if (!inChain_) {
			SetNavMeshChasing();
			SetNavMeshDestination(targetPos);
		}
		agent_->updateRotation = !inChain_;
		SetAimTargetPos();
	}
	if (inChain_) return;
	if (CanCustomFire()) Run(CustomAttack(*NextChain()));
	FaceOrGiveUp(dt);
}

void CustomEnemy::OnEnterLoseTarget(int from) {
	MovableEnemyBase::OnEnterLoseTarget(from);
	SetAniBool(GameConstant::AniHashHaveTarget, false);
	ResetAim();
	if (patrolStyle != PatrolStyle::PatrolWithPath) SetNavMeshPatrol();
	SwitchTo(EnemyState::Patrol, false);
}

// ---- A chain

Task CustomEnemy::CustomAttack(const CustomAttackChain& chain) {
	inChain_ = true;
	// When broken off, the steps left are skipped and so is the rest, but the turn still passes to
	// the next chain.
	for (const CustomAttackData& step : chain.attackData)
		if (!IsBrokenOff()) co_await AttackStep(step);
	if (!IsBrokenOff()) {
		resting_ = true;
		// Being wet lengthens the rest: with a reduction of 0.5, 2 s become 3.
		co_await Seconds(chain.attackFinishWaitTime * (IsWet ? 1 + WetAttackSpeedReduce : 1));
		resting_ = false;
	}
	inChain_ = false;
	attackIndex_++;
}

void CustomEnemy::PlayClip(const std::string& trigger) {
	if (mAnimator && !trigger.empty()) mAnimator->SetTrigger(trigger);
}

Task CustomEnemy::AttackStep(const CustomAttackData& step) {
	if (step.prepareTime > 0) {
		if (step.prepareEffectGo) step.prepareEffectGo->SetActive(true);
		PlayClip(step.prepareAniName);
		preparing_ = &step;
		co_await Seconds(step.prepareTime);
		preparing_ = nullptr;
		if (IsBrokenOff()) co_return;
	}
	PlayClip(step.attackAniName);
	if (step.attackDelay > 0) co_await Seconds(step.attackDelay);
	if (IsBrokenOff()) co_return;
	// The step lasts as long as the slower of the two: 1 s for the shot and 1.5 s for the weapon
	// make 1.5 s.
	float seconds = std::max(step.oneShotTime, step.weapon ? step.weapon->OnceAttackTime() : 0);
	if (step.weapon) step.weapon->Attack();
	co_await FollowThrough(step, seconds);
}

Task CustomEnemy::FollowThrough(const CustomAttackData& step, float seconds) {
	// Taken once, so a lunge goes straight on even if the target steps aside.
	Vec3 ahead = object->Forward();
	if (step.isMove) agent_->avoidancePriority = 1; // whoever can makes way
	while (seconds > 0 && !IsBrokenOff()) {
		// The last slice is cut to what is left, so the length of a lunge doesn't depend on the
		// frame rate.
		float dt = std::min(seconds, world->time.delta);
		seconds -= dt;
		if (step.isMove && IsOnMesh()) {
			// Otherwise the path of the chase would go on steering the agent against the lunge.
			agent_->ResetPath();
			agent_->Move(ahead * (dt * CalculateMoveSpeed(step.moveSpeed)));
		}
		co_await NextFrame();
	}
	agent_->avoidancePriority = rank_;
	if (IsCantMove() && step.weapon) step.weapon->CancelAttack();
}
