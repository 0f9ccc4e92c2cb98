#include "game/enemies/MovableEnemyBase.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/TavroUtils.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/enemies/ScanLine.h"
#include "game/run/PlayerGameState.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(MovableEnemyBase)

void MovableEnemyBase::OnCreate() {
	agent_ = GetComponent<NavAgent>();
	if (!agent_) agent_ = object->AddComponent<NavAgent>();
	agent_->SetEnabled(false);
	EnemyBase::OnCreate();
}
void MovableEnemyBase::ResetLife() {
	EnemyBase::ResetLife();
	lastDest_ = thisHitbackForce_ = Vec3(0);
	speedModifier_ = 1;
	leftHitBackTime_ = leftSlipingTime_ = currentChasingDistance_ = 0;
	lastHurtTime_ = -10;
	sliping_ = resting_ = false;
	if (mAnimator) mAnimator->SetSpeed(1);
}
void MovableEnemyBase::OnActive() {
	EnemyBase::OnActive();
	if (!IsAdEnemy) SetNavMeshPatrol();
}
void MovableEnemyBase::OnDisable() {
	EnemyBase::OnDisable();
	agent_->SetEnabled(false);
}

void MovableEnemyBase::OnUpdate(float dt) {
	EnemyBase::OnUpdate(dt);
	if (GameManager::IsGamePause() || !GameManager::IsPlaying()) return;
	UpdateHitBack(dt);
	if (sliping_ && (leftSlipingTime_ -= dt) <= 0) sliping_ = false;
	if (IsOnMesh())
		agent_->SetStopped((IsAttacking && !CanMoveAttack) || IsControlled || world->time.realNow - lastHurtTime_ < hurtCoolDown);
	CountChase(dt);
}

/// A chase that led too far is given up.
void MovableEnemyBase::CountChase(float) {
	if (!HaveTarget) return;
	Vec3 here = object->Position();
	currentChasingDistance_ += Distance(here, lastFramePos_);
	lastFramePos_ = here;
	if (currentChasingDistance_ <= ChasingDistance) return;
	currentChasingDistance_ = 0;
	TargetTrans = nullptr;
	HaveTarget = false;
}

// ---- Walking

bool MovableEnemyBase::IsOnMesh() const { return agent_->IsEnabled() && agent_->IsOnNavMesh(); }
void MovableEnemyBase::SetAniBool(const char* name, bool value) {
	if (mAnimator) mAnimator->SetBool(name, value);
}
void MovableEnemyBase::SetAniMoveSpeed() {
	float speed = glm::length(agent_->Velocity());
	if (mAnimator) mAnimator->SetFloat(AniHashMoveSpeed, speed > 0 ? speed : minWalkSpeed);
	SetAniBool(AniHashMoving, speed > 0);
}

void MovableEnemyBase::SetNavMeshPatrol() {
	agent_->SetEnabled(true);
	CalculateAndSetMoveSpeed(MoveSpeed);
	agent_->angularSpeed = 360;
	agent_->stoppingDistance = PathReachingRadius;
	SetAniBool(AniHashMoving, true);
}
void MovableEnemyBase::SetNavMeshChasing() {
	agent_->SetEnabled(true);
	CalculateAndSetMoveSpeed(ChaseSpeed * world->random.Range(0.8f, 1.2f));
	agent_->angularSpeed = 360;
	agent_->stoppingDistance = AttackRange;
	SetAniBool(AniHashMoving, true);
}
void MovableEnemyBase::SetNavMeshStop() { agent_->SetEnabled(false); }

void MovableEnemyBase::SetNavMeshDestination(Vec3 dest) {
	if (dest == lastDest_ && agent_->HasPath()) {
		if (agent_->IsStopped() && agent_->RemainingDistance() > agent_->stoppingDistance) agent_->Resume();
		return;
	}
	if (!IsOnMesh()) return;
	if (!agent_->SetDestination(dest)) {
		world->Get<Navigation>().NearestPoint(dest, 8, &dest);
		agent_->SetDestination(dest);
	}
	lastDest_ = dest;
}
void MovableEnemyBase::WalkStraightTo(Vec3 dest) {
	if (IsOnMesh()) agent_->SetDestination(dest);
}
bool MovableEnemyBase::IsNavAgentStop() const {
	if (!IsOnMesh()) return true;
	if (agent_->PathPending()) return false;
	return !agent_->HasPath() || agent_->RemainingDistance() <= agent_->stoppingDistance;
}

float MovableEnemyBase::CalculateMoveSpeed(float normalSpeed) const {
	float factor = 1 - (sliping_ ? slipingSpeedReduceRatio : 0) - (IsWet ? WetSpeedReduceRatio : 0) +
	    PlayerGameState::Instance()->GetEffectValue(ItemEffectType::EnemySpeedModifier);
	float speed = normalSpeed * std::max(0.0f, factor);
	return normalSpeed > 1 ? std::max(1.0f, speed) : speed;
}
void MovableEnemyBase::CalculateAndSetMoveSpeed(float normalSpeed) {
	normalMoveSpeed_ = normalSpeed;
	float speed = CalculateMoveSpeed(normalSpeed);
	speedModifier_ = normalSpeed > 0 ? speed / normalSpeed : 1;
	agent_->speed = speed;
}

void MovableEnemyBase::TurnToTarget(float degreesPerSecond, float dt) {
	Vec3 way = Flat(targetPos - object->Position());
	if (way != Vec3(0)) object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), degreesPerSecond * dt));
}

// ---- Patrol

void MovableEnemyBase::ChooseWalkPoint() {
	nextTarget_ = GetRandomNewWayPoint();
	if (nextTarget_ == Vec3(0)) nextTarget_ = object->Position() + TavroUtils::RandomOnSphere(3, true);
}
void MovableEnemyBase::WalkToNode(int index) {
	currentPatrolPointIndex_ = index;
	nextTarget_ = patrolPath->GetPositionOfPathNode(index);
	WalkStraightTo(nextTarget_);
}

void MovableEnemyBase::OnEnterPatrol(int) {
	resting_ = false;
	if (patrolStyle == PatrolStyle::RandomWalk) {
		ChooseWalkPoint();
		SetNavMeshPatrol();
		WalkStraightTo(nextTarget_);
	} else if (patrolStyle == PatrolStyle::PatrolWithPath && patrolPath) {
		SetNavMeshPatrol();
		int node = patrolPath->GetClosetPathNodeIndex(object->Position());
		if (patrolPath->GetDistanceToNode(object->Position(), node) < PathReachingRadius)
			node = patrolPath->GetNextNodeIndex(node);
		WalkToNode(node);
	} else {
		SetAniBool(AniHashMoving, false);
	}
}

void MovableEnemyBase::OnUpdatePatrol(float, float) {
	bool there = FlatDistance(object->Position(), nextTarget_) <= PathReachingRadius;
	if (patrolStyle == PatrolStyle::RandomWalk && there && !resting_) {
		ChooseWalkPoint();
		SetNavMeshStop();
		resting_ = true;
		world
		    ->After(this, world->random.Range(0.5f, 3),
		        [this] {
			        if (!resting_ || !IsActive || StateMachine.CurrentState != int(EnemyState::Patrol)) return;
			        resting_ = false;
			        SetNavMeshPatrol();
			        WalkStraightTo(nextTarget_);
		        })
		    .Real();
	} else if (patrolStyle == PatrolStyle::PatrolWithPath && patrolPath && there) {
		WalkToNode(patrolPath->GetNextNodeIndex(currentPatrolPointIndex_));
	}
	SetAniMoveSpeed();
	SearchTarget();
}
void MovableEnemyBase::OnExitPatrol(int) {
	resting_ = false;
	if (IsOnMesh()) agent_->ResetPath();
	world->tweens.Kill(object);
	SetAniBool(AniHashMoving, false);
}

// ---- Targets

static bool IsSlimeAlive(const PlayerContainer* party) { return party && party->MasterPlayer && !party->MasterPlayer->isDead; }

/// Whom it would attack now. `orPlayer`: the player's body counts wherever it is.
SceneObject* MovableEnemyBase::FindTarget(bool orPlayer) {
	auto* room = EnemyContainer::Instance();
	if (!room) return nullptr;
	if (IsHypnotized || IsFriend) {
		EnemyBase* other = room->GetNearestTarget(object->Position(), SearchRange, {this});
		return other ? other->object : nullptr;
	}
	SceneObject* found = room->GetPlayerTargetInRange(object, SearchRange);
	return found || !orPlayer || !playerContainer_ ? found : playerContainer_->ControlledPlayerTrans();
}

void MovableEnemyBase::SearchTarget() {
	if (!IsActive || !GameManager::IsPlaying() || !IsSlimeAlive(playerContainer_)) return;
	if (searchStyle == SearchStyle::RangeSearch ? FindTarget(false) != nullptr : mScan && mScan->IsHitPlayer()) StartChasing();
}

void MovableEnemyBase::StartChasing() {
	TargetTrans = FindTarget(true);
	if (!TargetTrans) return;
	targetPos = TargetTrans->Position();
	HaveTarget = true;
	lastFramePos_ = object->Position();
	currentChasingDistance_ = 0;
	StateMachine.TriggerEvent(int(EnemyActionTrigger::FindTarget));
}

bool MovableEnemyBase::UpdateTarget() {
	if (!playerContainer_ || !playerContainer_->MasterPlayer || playerContainer_->MasterPlayer->CurrentHp <= 0) {
		EndChasing();
		return false;
	}
	if (TargetTrans) {
		auto* actor = TargetTrans->GetComponent<ActorBase>();
		bool enemyOfMine = actor && TargetTrans->IsActive() &&
		    (IsHypnotized || IsFriend || actor->IsPlayer() || actor->IsHypnotized || actor->IsFriend);
		if (!enemyOfMine) TargetTrans = nullptr;
	}
	if (!TargetTrans) {
		bool mayLook = IsHypnotized || IsFriend || searchStyle == SearchStyle::RangeSearch || (mScan && mScan->IsHitPlayer());
		TargetTrans = mayLook ? FindTarget(searchStyle == SearchStyle::ScanArea) : nullptr;
		HaveTarget = bool(TargetTrans);
		if (!TargetTrans) return false;
	}
	targetPos = TargetTrans->Position();
	return HaveTarget;
}

void MovableEnemyBase::OnEnterLoseTarget(int) {
	TargetTrans = nullptr;
	HaveTarget = false;
	if (patrolStyle != PatrolStyle::PatrolWithPath || !patrolPath) {
		StateMachine.SwitchToState(int(EnemyState::Patrol), true);
		return;
	}
	SetNavMeshPatrol();
	WalkToNode(patrolPath->GetClosetPathNodeIndex(object->Position()));
}
void MovableEnemyBase::OnUpdateLoseTarget(float, float) {
	SetAniMoveSpeed();
	if (IsNavAgentStop()) StateMachine.SwitchToState(int(EnemyState::Patrol), false);
}

// ---- Hits

void MovableEnemyBase::Hit(const DamageInfo& hit) {
	EnemyBase::Hit(hit);
	HitBack(Flat(hit.direction) * hit.hitBackDistance);
	if (!hit.isSmallWeapon) {
		Impulse(Normalized(Flat(hit.direction)) * hit.screenShake);
		if (hit.damageType == DamageType::Melee) {
			if (mAnimator) mAnimator->SetTrigger(AniHashHurt);
			lastHurtTime_ = world->time.realNow;
		}
	}
	if (!HaveTarget || !TargetTrans) StartChasing();
}
void MovableEnemyBase::HitBack(Vec3 force) {
	if (force == Vec3(0)) return;
	thisHitbackForce_ = force;
	leftHitBackTime_ = hitbackTime;
	SetAniBool(AniHashMoving, false);
}
void MovableEnemyBase::UpdateHitBack(float dt) {
	if (leftHitBackTime_ <= 0) return;
	// Eased out over the whole push, so that it carries as far at any frame rate.
	auto covered = [this](float left) { return std::cos(Clamp01(left / hitbackTime) * Pi / 2); };
	float before = covered(leftHitBackTime_);
	leftHitBackTime_ -= dt;
	if (agent_->IsEnabled()) agent_->Move(thisHitbackForce_ * (covered(std::max(0.0f, leftHitBackTime_)) - before));
}

// ---- What slows and stops it

void MovableEnemyBase::StepOnShit() {
	sliping_ = true;
	leftSlipingTime_ = slipingTime;
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	SetAniMoveSpeed();
}
void MovableEnemyBase::OnEnterWet(float speedReduceRatio, float attackSpeedReduce) {
	EnemyBase::OnEnterWet(speedReduceRatio, attackSpeedReduce);
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}
void MovableEnemyBase::OnLeaveWet() {
	EnemyBase::OnLeaveWet();
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}

void MovableEnemyBase::EnterFrighten() { world->Run(FrightenRun(this)); }
Task MovableEnemyBase::FrightenRun(Ref<MovableEnemyBase> self) {
	float seconds = self->IsBoss() ? 1 : 1.5f;
	PoolManager::CreatePoolAsync(
	    "Effect/Prefabs/effect_Frighten", self->object, [](SceneObject* effect) { effect->SetLocalPosition(Vec3(0)); });
	std::string shake = std::to_string(self->Id()) + "shake";
	SceneObject* shaken = self->scaleModelTrans ? self->scaleModelTrans.Get() : self->object;
	self->world->tweens.Kill(shake, true);
	self->world->tweens.ShakePosition(shaken, seconds, {0.1f, 0, 0.1f}, 20).Id(shake);
	if (self->mAnimator) self->mAnimator->SetTrigger(AniHashReset);
	self->StateMachine.SwitchToState(int(EnemyState::Stun), true);
	co_await Seconds(seconds);
	if (self && self->IsActive && self->StateMachine.CurrentState == int(EnemyState::Stun))
		self->StateMachine.SwitchToState(int(EnemyState::Patrol), true);
}

void MovableEnemyBase::Halt(bool still) {
	if (mAnimator) mAnimator->SetSpeed(still ? 0 : 1);
	if (!still) return;
	ForgetTarget();
	SetNavMeshStop();
}
void MovableEnemyBase::OnEnterStun(int s) {
	EnemyBase::OnEnterStun(s);
	Halt(true);
}
void MovableEnemyBase::OnExitStun(int s) {
	EnemyBase::OnExitStun(s);
	Halt(false);
}
void MovableEnemyBase::OnEnterFreeze(int s) {
	EnemyBase::OnEnterFreeze(s);
	Halt(true);
}
void MovableEnemyBase::OnExitFreeze(int s) {
	EnemyBase::OnExitFreeze(s);
	Halt(false);
}
void MovableEnemyBase::OnEnterControlled(int s) {
	EnemyBase::OnEnterControlled(s);
	if (mAnimator) mAnimator->SetTrigger(AniHashControl);
	SetNavMeshStop();
}
