/*
 * Moves a walking enemy over the navigation mesh and keeps the data of its chase. The state
 * handlers choose where it goes, while OnUpdate pays out pushes, lets slipping run out, holds or
 * frees the agent and measures the chase. A search or a hit leads to StartChasing, which fills
 * TargetTrans, targetPos and HaveTarget and fires FindTarget; EndChasing drops the target again.
 * Speeds go through CalculateAndSetMoveSpeed, which remembers the normal speed so that wetness and
 * slipping can be applied to it anew. The agent must be enabled and on the mesh before it can be
 * sent anywhere.
 */
#include "game/enemies/MovableEnemyBase.h"

#include <algorithm>
#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/enemies/PatrolPath.h"
#include "game/enemies/ScanLine.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(MovableEnemyBase)

static constexpr float HitBackEase = 0.1f; // s over which a push dies away
static constexpr float WidestFlank = 65; // degrees

// The agent is there before the base class runs, and stays off until a patrol or a chase enables
// it.
void MovableEnemyBase::OnCreate() {
	agent_ = GetComponent<NavAgent>();
	if (!agent_) agent_ = object->AddComponent<NavAgent>();
	agent_->SetEnabled(false);
	EnemyBase::OnCreate();
}
// Clears what the last life left behind, so that an old timer or push can't act on the new one.
void MovableEnemyBase::ResetLife() {
	EnemyBase::ResetLife();
	shake_.Kill(true);
	fright_.Kill();
	rest_.Kill();
	thisHitbackForce_ = Vec3(0);
	speedModifier_ = 1;
	leftHitBackTime_ = leftSlipingTime_ = currentChasingDistance_ = 0;
	// Far enough back that a new life doesn't begin inside the hurt pause: at time 0 the blow
	// already seems 10 s old.
	lastHurtTime_ = -10;
	sliping_ = hasNoticed_ = false;
	if (mAnimator) mAnimator->SetSpeed(1);
}
void MovableEnemyBase::OnActive() {
	EnemyBase::OnActive();
	if (!IsAdEnemy) SetNavMeshPatrol();
}
void MovableEnemyBase::OnDisable() {
	EnemyBase::OnDisable();
	if (agent_) SetNavMeshStop();
}

void MovableEnemyBase::OnUpdate(float dt) {
	EnemyBase::OnUpdate(dt);
	if (mScan) ShowCone();
	if (!GameManager::IsRunning()) return;
	UpdateHitBack(dt);
	if (sliping_ && (leftSlipingTime_ -= dt) <= 0) sliping_ = false;
	// Decided anew each frame, so no one has to release the agent. It is held during an attack on
	// the spot, under control, and after a melee blow: one at 10.0 s with a pause of 0.5 holds it
	// until 10.5.
	if (IsOnMesh())
		agent_->SetStopped((IsAttacking && !CanMoveAttack) || IsControlled || world->time.realNow - lastHurtTime_ < hurtCoolDown);
	UpdateChasing();
}

/// The cone warns the player for as long as it looks for him.
void MovableEnemyBase::ShowCone() {
	mScan->SetDrawn(!IsTurned() && !IsControlled && !IsCantMove());
	if (HaveTarget)
		mScan->ChangeToWarningState();
	else
		mScan->ChangeToNormalState();
}

/// A chase that led too far is given up.
void MovableEnemyBase::UpdateChasing() {
	if (!HaveTarget) return;
	Vec3 here = object->Position();
	// Adds up the way covered, not the distance from the start, so running in circles uses up the
	// chase too.
	currentChasingDistance_ += Distance(here, lastFramePos_);
	lastFramePos_ = here;
	if (currentChasingDistance_ <= ChasingDistance) return;
	currentChasingDistance_ = 0;
	EndChasing();
}
// targetPos stays, so TurnToTarget can still face the last known place.
void MovableEnemyBase::EndChasing() {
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
	// A standing enemy gets minWalkSpeed in place of 0; AniHashMoving tells the animator that it
	// stands.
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
	// The random factor goes into the remembered normal speed, so a later slowdown keeps the same
	// draw: a ChaseSpeed of 5 becomes 4 to 6 until the next call.
	CalculateAndSetMoveSpeed(ChaseSpeed * world->random.Range(0.8f, 1.2f));
	agent_->angularSpeed = 360;
	// HasArrived thus means that the target is within reach of an attack.
	agent_->stoppingDistance = AttackRange;
	// The waves' crowd closes in from all sides, in place of a queue.
	bool isCrowd = GameData::CurrentGameType() == GameType::Potato;
	agent_->swerve = isCrowd ? world->random.Range(-WidestFlank, WidestFlank) : 0;
	SetAniBool(AniHashMoving, true);
}
void MovableEnemyBase::SetNavMeshStop() {
	agent_->SetEnabled(false);
	// Forgotten, or the same destination might be taken for one already under way.
	lastDest_.reset();
}

void MovableEnemyBase::StandFast() {
	agent_->StandFast();
	lastDest_.reset();
}

void MovableEnemyBase::SetNavMeshDestination(Vec3 dest) {
	// A chase may ask for the same point again and again; a path that leads there is kept and at
	// most resumed.
	if (dest == lastDest_ && agent_->HasPath()) {
		if (agent_->IsStopped() && !HasArrived()) agent_->Resume();
		return;
	}
	if (!IsOnMesh()) return;
	if (!agent_->SetDestination(dest)) {
		// A point that the agent refuses is replaced by the nearest one on the mesh.
		world->Get<Navigation>().NearestPoint(dest, 8, &dest);
		agent_->SetDestination(dest);
	}
	lastDest_ = dest;
}
// Forgets the chase's destination, because the agent's path no longer leads there.
void MovableEnemyBase::WalkStraightTo(Vec3 dest) {
	if (IsOnMesh()) agent_->SetDestination(dest);
	lastDest_.reset();
}
bool MovableEnemyBase::HasArrived() const { return agent_->RemainingDistance() <= agent_->stoppingDistance; }
bool MovableEnemyBase::IsNavAgentStop() const {
	// Off the mesh it counts as stopped, so a state that waits for arrival doesn't wait forever.
	if (!IsOnMesh()) return true;
	// Until the new path is worked out, the agent's other answers say nothing about it.
	if (agent_->PathPending()) return false;
	return !agent_->HasPath() || HasArrived();
}

float MovableEnemyBase::SpeedFactor() const {
	// The reductions are added, not multiplied: slipping 0.8 and wet 0.3 make 1.1, and without an
	// item effect the factor is held at 0.
	float slowed = (sliping_ ? slipingSpeedReduceRatio : 0) + (IsWet ? WetSpeedReduceRatio : 0);
	return std::max(0.0f, 1 - slowed + TheRun().GetEffectValue(ItemEffectType::EnemySpeedModifier));
}
float MovableEnemyBase::CalculateMoveSpeed(float normalSpeed) const {
	float speed = normalSpeed * SpeedFactor();
	// A normal speed above 1 never falls below 1: 4 at a factor of 0.2 would be 0.8 and becomes 1,
	// while 0.5 drops to 0.1.
	return normalSpeed > 1 ? std::max(1.0f, speed) : speed;
}
void MovableEnemyBase::CalculateAndSetMoveSpeed(float normalSpeed) {
	normalMoveSpeed_ = normalSpeed;
	speedModifier_ = SpeedFactor();
	agent_->speed = CalculateMoveSpeed(normalSpeed);
}

void MovableEnemyBase::TurnToTarget(float degreesPerSecond, float dt) {
	Vec3 way = Flat(targetPos - object->Position());
	// Right above or below the target there is no direction to turn to, so the rotation stays.
	if (way != Vec3(0)) object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), degreesPerSecond * dt));
}

// ---- Patrol

void MovableEnemyBase::ChooseWalkPoint() {
	nextTarget_ = GetRandomNewWayPoint();
	// (0,0,0) stands for "no way point"; a random point around the enemy takes its place.
	if (nextTarget_ == Vec3(0)) nextTarget_ = object->Position() + TavroUtils::RandomOnSphere(3, true);
}
void MovableEnemyBase::WalkToNode(int index) {
	currentPatrolPointIndex_ = index;
	nextTarget_ = patrolPath->GetPositionOfPathNode(index);
	WalkStraightTo(nextTarget_);
}

void MovableEnemyBase::OnEnterPatrol(int) {
	if (patrolStyle == PatrolStyle::RandomWalk) {
		ChooseWalkPoint();
		SetNavMeshPatrol();
		WalkStraightTo(nextTarget_);
	} else if (patrolStyle == PatrolStyle::PatrolWithPath && patrolPath) {
		SetNavMeshPatrol();
		int node = patrolPath->GetClosetPathNodeIndex(object->Position());
		// Already standing at the nearest node, it heads for the one after it, or for node 0 after
		// the last.
		if (patrolPath->GetDistanceToNode(object->Position(), node) < PathReachingRadius)
			node = patrolPath->GetNextNodeIndex(node);
		WalkToNode(node);
	} else {
		SetAniBool(AniHashMoving, false);
	}
}

void MovableEnemyBase::OnUpdatePatrol(float, float) {
	bool there = FlatDistance(object->Position(), nextTarget_) <= PathReachingRadius;
	// The new point may lie within the radius as well; the running rest keeps it from being chosen
	// again each frame.
	if (patrolStyle == PatrolStyle::RandomWalk && there && !rest_.IsRunning()) {
		ChooseWalkPoint();
		StandFast();
		auto walkOn = [this] {
			SetNavMeshPatrol();
			WalkStraightTo(nextTarget_);
		};
		rest_ = world->After(this, world->random.Range(0.5f, 3), walkOn).Real();
	} else if (patrolStyle == PatrolStyle::PatrolWithPath && patrolPath && there) {
		WalkToNode(patrolPath->GetNextNodeIndex(currentPatrolPointIndex_));
	}
	SetAniMoveSpeed();
	// Searches during a rest too.
	SearchTarget();
}
void MovableEnemyBase::OnExitPatrol(int) {
	// Otherwise the rest would end in the middle of a chase and send the enemy off to its patrol
	// point.
	rest_.Kill();
	if (IsOnMesh()) agent_->ResetPath();
	lastDest_.reset();
	world->tweens.Kill(object);
	SetAniBool(AniHashMoving, false);
}

// ---- Targets

void MovableEnemyBase::SearchTarget() {
	if (!IsActive || !GameManager::IsPlaying() || !IsSlimeAlive()) return;
	// Range searchers and turned enemies need no sight; others must have the player in their cone.
	if (searchStyle == SearchStyle::RangeSearch || IsTurned() || (mScan && mScan->IsHitPlayer())) StartChasing();
}

// Can be called without a sighting, as Hit does. Without a target of its own, an enemy that isn't
// turned goes for the controlled player.
void MovableEnemyBase::StartChasing() {
	SceneObject* found = FindTarget();
	if (!found && !IsTurned() && playerContainer_) found = playerContainer_->ControlledPlayerTrans(); // however far away
	if (!found) return;
	TargetTrans = found;
	targetPos = found->Position();
	HaveTarget = true;
	lastFramePos_ = object->Position();
	currentChasingDistance_ = 0;
	// Asked before the trigger, which may end the patrol.
	if (IsIn(EnemyState::Patrol)) ShowNotice();
	Trigger(EnemyActionTrigger::FindTarget);
}

/// A guard starts each time he sees the player, others once; who came to fight doesn't.
void MovableEnemyBase::ShowNotice() {
	// The order matters: hasNoticed_ is raised only for an enemy without a cone that wasn't
	// spawned for a fight.
	if (IsTurned() || (!mScan && (IsSpawnEnemy || std::exchange(hasNoticed_, true)))) return;
	float height = hudUI ? hudUI->object->LocalPosition().y : 2;
	PoolManager::CreatePoolAsync("Effect/Prefabs/Enemy_Notice", object,
	    [height](SceneObject* sign) { sign->SetLocalPlace(Up * height, NoRotation, Vec3(1)); });
}

// False means that there is nobody left to chase. A stale target is dropped and replaced within
// the same call, so a chase can pass from one target to the next. Unlike StartChasing it has no
// fallback to a far player.
bool MovableEnemyBase::UpdateTarget() {
	if (!IsSlimeAlive()) {
		EndChasing();
		return false;
	}
	DropStaleTarget();
	if (!TargetTrans) {
		if (IsTurned() || searchStyle == SearchStyle::RangeSearch)
			TargetTrans = FindTarget();
		else if (mScan && mScan->IsHitPlayer())
			TargetTrans = playerContainer_->ControlledPlayerTrans();
		HaveTarget = bool(TargetTrans);
		if (!HaveTarget) return false;
	}
	targetPos = TargetTrans->Position();
	return HaveTarget;
}

void MovableEnemyBase::OnEnterLoseTarget(int) {
	EndChasing();
	// Only a path walker has somewhere to return to; it walks to its nearest node before
	// patrolling again.
	if (patrolStyle != PatrolStyle::PatrolWithPath || !patrolPath) return SwitchTo(EnemyState::Patrol, true);
	SetNavMeshPatrol();
	WalkToNode(patrolPath->GetClosetPathNodeIndex(object->Position()));
}
void MovableEnemyBase::OnUpdateLoseTarget(float, float) {
	SetAniMoveSpeed();
	if (IsNavAgentStop()) SwitchTo(EnemyState::Patrol, false);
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
	// A blow gives the player away even to an enemy that didn't see him.
	if ((!HaveTarget || !TargetTrans) && !IsCantMove()) StartChasing();
}
void MovableEnemyBase::HitBack(Vec3 force) {
	// A hit without force leaves a push under way alone; any other replaces it and starts the time
	// anew.
	if (force == Vec3(0)) return;
	thisHitbackForce_ = force;
	leftHitBackTime_ = hitbackTime;
	SetAniBool(AniHashMoving, false);
}
/// How many times its force a push has still to go, so many seconds before its end. The force is tuned as the way of one
/// frame in sixty, eased out; this is the integral of that.
static float HitBackWayLeft(float seconds) {
	// A full push of 0.1 s goes from 2.21 to 0.50, so it carries about 1.71 times its force: 1.54
	// in the first half and 0.18 in the second.
	constexpr float Rate = 60, Quarter = Pi / 2 / HitBackEase;
	return Rate * (seconds - std::sin((seconds - 0.5f / Rate) * Quarter) / Quarter);
}
void MovableEnemyBase::UpdateHitBack(float dt) {
	if (leftHitBackTime_ <= 0) return;
	float before = std::exchange(leftHitBackTime_, std::max(0.0f, leftHitBackTime_ - dt));
	// Each frame moves by the difference of two values, so the steps add up to the same way at any
	// frame rate.
	if (agent_->IsEnabled()) agent_->Move(thisHitbackForce_ * (HitBackWayLeft(before) - HitBackWayLeft(leftHitBackTime_)));
}

// ---- What slows and stops it

void MovableEnemyBase::StepOnShit() {
	sliping_ = true;
	// Another step restarts the time; the slowdown doesn't add up.
	leftSlipingTime_ = slipingTime;
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	SetAniMoveSpeed();
}
void MovableEnemyBase::OnEnterWet(float speedReduceRatio, float attackSpeedReduce) {
	EnemyBase::OnEnterWet(speedReduceRatio, attackSpeedReduce);
	// After the base call, since SpeedFactor reads IsWet and its ratio, which aren't set here.
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}
void MovableEnemyBase::OnLeaveWet() {
	EnemyBase::OnLeaveWet();
	CalculateAndSetMoveSpeed(normalMoveSpeed_);
	EventManager::TriggerEvent(EVENT_LEVELUP_CHECK, propHolder.Get());
}

void MovableEnemyBase::EnterFrighten() {
	float seconds = IsBoss() ? 1 : 1.5f;
	PoolManager::CreatePoolAsync("Effect/Prefabs/effect_Frighten", object,
	    [](SceneObject* effect) { effect->SetLocalPlace(Vec3(0), NoRotation, Vec3(1)); });
	Stun(seconds);
	// Without this the older timer would cut the new stun short: frightened at 0 s and again at 1
	// s, a common enemy is free at 2.5 s, not 1.5.
	fright_.Kill();
	fright_ = world->After(this, seconds, [this] { EndState(EnemyState::Stun); });
}

void MovableEnemyBase::Stun(float shakeTime) {
	if (!IsActive || IsControlled) return;
	if (mAnimator) mAnimator->SetTrigger(AniHashReset);
	SwitchTo(EnemyState::Stun, true);
	shake_.Kill(true);
	// Shakes the model, not the object, so the enemy's place on the mesh is untouched.
	shake_ = world->tweens.ShakePosition(scaleModelTrans, shakeTime, {0.1f, 0, 0.1f}, 20);
}
void MovableEnemyBase::Freeze() {
	if (IsActive && !IsControlled) SwitchTo(EnemyState::Freeze, true);
}
void MovableEnemyBase::EndState(EnemyState state) {
	// A timer may fire after the state has changed; it must not break off the new one.
	if (!IsActive || !IsIn(state)) return;
	// A stun that ends under ice turns into a freeze. The end of a freeze itself skips the test
	// and leads back to patrol.
	bool stillIced = state != EnemyState::Freeze && debuffHolder->HaveDebuff(DebuffType::Ice);
	SwitchTo(stillIced ? EnemyState::Freeze : EnemyState::Patrol, true);
}

// Release only restarts the animation; the chase is over and a target must be found again.
void MovableEnemyBase::Halt(bool still) {
	if (mAnimator) mAnimator->SetSpeed(still ? 0 : 1);
	if (!still) return;
	EndChasing();
	StandFast();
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

// ---- Jumps

void MovableEnemyBase::LeaveGround() {
	SetNavMeshStop();
	if (hudUI) hudUI->Hide();
}
void MovableEnemyBase::Jump() {
	LeaveGround();
	world->tweens.Jump(object, object->Position() + object->Forward() * 3.0f, 5, 1, 1).OnComplete([this] {
		agent_->SetEnabled(true);
	});
}
// Stays up with the agent off until JumpDown has landed.
void MovableEnemyBase::JumpUp() {
	LeaveGround();
	world->tweens.Move(object, Flat(object->Position()) + Up * 10.0f, 1);
}
void MovableEnemyBase::JumpDown() {
	// Shifted forward while still in the air, so it comes down 5 ahead of where it rose.
	object->SetPosition(object->Position() + object->Forward() * 5.0f);
	world->tweens.Move(object, Flat(object->Position()), 1).OnComplete([this] { agent_->SetEnabled(true); });
}
