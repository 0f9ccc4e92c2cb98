/*
 * Moves enemies after a target and decides when they may strike. On each update of the chase,
 * `Follow` refreshes the target and the way to it, then `FaceOrGiveUp` either turns to a target
 * that has been reached or ends the chase. The kinds override `Follow`, the aim point or the
 * firing test, and leave the rest to the shared chase. Distant ones add a state in which they back
 * off, and return to the chase from there. The turret stands apart: it neither moves nor uses
 * these states, and finds its target in its own update.
 */
#include "game/enemies/kinds/ChasingEnemies.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PropHolder.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(ChasingEnemy)
REGISTER_COMPONENT(EnemyRange)
REGISTER_COMPONENT(EnemyMeleeSoldier)
REGISTER_COMPONENT(EnemyMeleeClown)
REGISTER_COMPONENT(EnemyMeleeVertical)
REGISTER_COMPONENT(EnemyDeadMummy)
REGISTER_COMPONENT(EnemyJumpClown)
REGISTER_COMPONENT(EnemyDoubleGunMan)
REGISTER_COMPONENT(SweepingRobotEnemy)
REGISTER_COMPONENT(EnemySoldier)
REGISTER_COMPONENT(DistantEnemy)
REGISTER_COMPONENT(EnemyMolotovTrooper)
REGISTER_COMPONENT(TankEnemy)
REGISTER_COMPONENT(EnemyTower)
REGISTER_COMPONENT(StaticEnemyBase)
REGISTER_COMPONENT(CarEnemy)
REGISTER_COMPONENT(IceCarEnemy)
REGISTER_COMPONENT(ChomperEnemy)
REGISTER_COMPONENT(GarbageCanEnemy)
REGISTER_COMPONENT(HydrantEnemy)
REGISTER_COMPONENT(TruckEnemy)
REGISTER_COMPONENT(VendMachineEnemy)
REGISTER_COMPONENT(RaceEnemy)

// ---- The chase that all share

void ChasingEnemy::OnCreate() {
	// The resting place is local to the parent, so `ResetAim` can bring the aim point back
	// wherever the enemy has gone since.
	if (mAimTargetGo) saveAimTargetPos_ = mAimTargetGo->LocalPosition();
	MovableEnemyBase::OnCreate();
}
void ChasingEnemy::SetAimTargetPos() {
	if (mAimTargetGo) mAimTargetGo->SetPosition(targetPos + Up * 0.5f);
}
void ChasingEnemy::ResetAim() {
	if (mAimTargetGo) mAimTargetGo->SetLocalPosition(saveAimTargetPos_);
}
bool ChasingEnemy::InReach() const {
	return HaveTarget && TargetTrans && EnemyContainer::AttackRangeCheck(object->Position(), targetPos, AttackRange);
}

void ChasingEnemy::OnEnterHavingTarget(int) {
	loseTargetTime_ = 0;
	SetNavMeshChasing();
	SetNavMeshDestination(targetPos);
	SetAimTargetPos();
	SetAniBool(AniHashHaveTarget, true);
}

bool ChasingEnemy::Follow() {
	// Without a target the old destination stays, so it still walks to where it last knew the
	// target to be.
	if (UpdateTarget()) {
		SetNavMeshDestination(targetPos);
		SetAimTargetPos();
	}
	return true;
}

void ChasingEnemy::OnUpdateHavingTarget(float dt, float) {
	SetAniMoveSpeed();
	if (Follow()) FaceOrGiveUp(dt);
}
void ChasingEnemy::FaceOrGiveUp(float dt) {
	loseTargetTime_ = HaveTarget ? 0 : loseTargetTime_ + dt;
	// A second without a target isn't enough: it must also have come to a stop, so it finishes its
	// way to the last known place before it gives up.
	if (loseTargetTime_ > 1 && IsNavAgentStop() && !IsTakingAim()) return Trigger(EnemyActionTrigger::LoseTarget);
	if (!HaveTarget || !HasArrived()) return;
	TurnToTarget(TurnRate(), dt);
	SetAimTargetPos(); // it has turned along
	CloseIn(dt);
}
/// Its way ends where the floor does, and a target that hugs a wall stands beyond that: it would stay just out of reach.
void ChasingEnemy::CloseIn(float dt) {
	constexpr float Margin = 0.05f; // m
	Vec3 way = targetPos - object->Position();
	float missing = glm::length(way) - agent_->stoppingDistance;
	if (missing <= 0 || agent_->IsStopped() || agent_->PathPending() || !IsOnMesh()) return;
	// The speed that closes the gap within this frame, but no more than it can run: 0.15 m missing
	// plus the margin in 0.02 s would take 10 m/s, so an agent with a speed of 3 does 3. The
	// margin brings it just inside the stopping distance, or it would hover at the edge.
	agent_->Sidestep(Normalized(Flat(way)) * std::min((missing + Margin) / dt, agent_->speed));
}

void ChasingEnemy::OnEnterLoseTarget(int from) {
	MovableEnemyBase::OnEnterLoseTarget(from);
	SetAniBool(AniHashHaveTarget, false);
	ResetAim();
	if (patrolStyle == PatrolStyle::PatrolWithPath)
		SwitchTo(EnemyState::Patrol, false);
	else
		WalkHome();
}
void ChasingEnemy::WalkHome() {
	SetNavMeshPatrol();
	WalkStraightTo(StartPos);
}

// ---- The kinds

void EnemyMeleeSoldier::OnEnterHavingTarget(int from) {
	ChasingEnemy::OnEnterHavingTarget(from);
	heldSince_ = world->time.now;
	roundUntil_ = 0;
	hasGoneRound_ = false;
}
bool EnemyMeleeSoldier::Follow() {
	constexpr float Stands = 1.5f; // m that the target may move meanwhile
	bool goesRound = world->time.now < roundUntil_ && !IsNavAgentStop();
	// A detour lasts only while the target stays near where it stood at the start. Otherwise the
	// lines below drop it, and the shared `Follow` sets the destination back to the target itself.
	if (goesRound && UpdateTarget() && FlatDistance(targetPos, roundWhere_) < Stands) return true;
	roundUntil_ = 0;
	ChasingEnemy::Follow();
	if (IsHeldUp()) GoRound();
	return true;
}
/// Shooters stand in a row before a player who stands, and leave no gap.
bool EnemyMeleeSoldier::IsHeldUp() {
	constexpr float Patience = 1, Shuffling = 0.5f; // s, m
	if (!HaveTarget || !IsOnMesh()) return false;
	bool hasArrived = !agent_->PathPending() && HasArrived();
	if (hasArrived) hasGoneRound_ = false;
	// The clock starts anew whenever it gets more than 0.5 m from the noted place. At 1 m/s that
	// happens about every half second, so it never counts as held up; creeping at 0.3 m/s it
	// covers only 0.3 m in the second of patience, and does.
	if (Vec3 here = object->Position(); hasArrived || agent_->IsStopped() || FlatDistance(here, heldAt_) > Shuffling)
		heldAt_ = here, heldSince_ = world->time.now;
	return !hasGoneRound_ && world->time.now - heldSince_ > Patience;
}
void EnemyMeleeSoldier::GoRound() {
	constexpr float Longest = 2.5f; // s
	constexpr float Turn = 40, Wider = 1.3f; // degrees around the target; times the distance from it
	// Set before a side is tried, so that when both are blocked it doesn't search again in every
	// frame. Reaching the target or starting a new chase clears it.
	hasGoneRound_ = true;
	Vec3 here = object->Position();
	float side = world->random.Chance(0.5f) ? Turn : -Turn;
	for (float turn : {side, -side}) {
		// Its own place, swung around the target and pushed outwards: from 2 m away it heads for a
		// point 2.6 m from the target, 40 degrees to one side. If the ray is blocked there, the
		// other side gets its turn.
		Vec3 aside = targetPos + Euler({0, turn, 0}) * Flat(here - targetPos) * Wider;
		if (world->Get<Navigation>().Raycast(here, aside)) continue;
		WalkStraightTo(aside);
		roundWhere_ = targetPos;
		roundUntil_ = world->time.now + Longest;
		return;
	}
}

bool EnemyMeleeSoldier::CanFire() {
	// The speed test keeps it from striking while it still runs; below 1 m/s counts as at rest.
	return InReach() && glm::length(agent_->Velocity()) < 1 && CheckAimAngle(object, TargetTrans, 30);
}

void EnemySoldier::SetAimTargetPos() {
	if (mAimTargetGo) mAimTargetGo->SetPosition(targetPos + Up);
}

void EnemyDoubleGunMan::SetAimTargetPos() {
	// Past 30 degrees to either side the aim point goes back to its resting place, so the guns
	// don't twist towards a target beside or behind it.
	bool ahead = HaveTarget && Angle(Flat(object->Forward()), Flat(targetPos - object->Position())) <= 30;
	if (ahead && mAimTargetGo)
		mAimTargetGo->SetPosition(targetPos + Up * 1.5f);
	else
		ResetAim();
}

void SweepingRobotEnemy::OnUpdate(float dt) {
	ChasingEnemy::OnUpdate(dt);
	if (GameManager::IsRunning()) UpdateHitBack(dt);
}
void SweepingRobotEnemy::Hit(const DamageInfo& hit) {
	ChasingEnemy::Hit(hit);
	// The strength of the screen shake also sets how hard it is pushed. Fire and poison push too,
	// but return below before the vibration and the chase.
	Impulse(Normalized(Flat(hit.direction)) * hit.screenShake);
	if (hit.damageType == DamageType::Fire || hit.damageType == DamageType::Poison) return;
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	if (!IsCantMove()) StartChasing();
}

void DistantEnemy::InitProperty() {
	ChasingEnemy::InitProperty();
	AttackMinRange = propHolder->GetPropValueF(PropType::AttackMinRange, level, 0);
}
void DistantEnemy::UpdateProperty() {
	ChasingEnemy::UpdateProperty();
	AttackMinRange = propHolder->GetPropValueF(PropType::AttackMinRange, level, 0);
}
bool DistantEnemy::HasShot(float degrees) const {
	// The angle is measured from `MyTrans()`, which for the tank is the turret and not the hull,
	// while the distance is taken from the enemy itself.
	return HaveTarget && CheckAimAngle(MyTrans(), TargetTrans, degrees) &&
	    IsTargetInRange(object, TargetTrans, {AttackMinRange, AttackRange});
}
bool DistantEnemy::Follow() {
	if (!UpdateTarget()) return true;
	if (IsOnMesh() && !IsAiming && Distance(object->Position(), targetPos) < AttackMinRange) {
		Trigger(EnemyActionTrigger::LeavingTarget);
		// The state has just changed, so the caller must not go on to turn or give up in this
		// frame. An aiming enemy stays where it is, even when the target is too near.
		return false;
	}
	SetNavMeshDestination(targetPos);
	SetAimTargetPos();
	return true;
}
void DistantEnemy::OnEnterLoseTarget(int from) {
	// Goes past the version in `ChasingEnemy`, which would choose between patrol and home by
	// another rule: here `RandomWalk` leads to a patrol as well.
	MovableEnemyBase::OnEnterLoseTarget(from);
	SetAniBool(AniHashHaveTarget, false);
	ResetAim();
	if (patrolStyle == PatrolStyle::RandomWalk || patrolStyle == PatrolStyle::PatrolWithPath)
		SwitchTo(EnemyState::Patrol, true);
	else
		WalkHome();
}
void DistantEnemy::WalkAway() {
	Vec3 here = object->Position();
	// The distance counts from where it stands, not from the target: 2 m away with a minimum of 5,
	// it heads for a point 7 m from the target. That leaves room, so it doesn't turn back right at
	// the limit.
	WalkStraightTo(here + Normalized(Flat(here - targetPos)) * AttackMinRange);
}
void DistantEnemy::OnEnterLeavingTarget(int) {
	SetNavMeshPatrol();
	WalkAway();
}
void DistantEnemy::OnUpdateLeavingTarget(float dt, float) {
	UpdateTarget();
	SetAniMoveSpeed();
	if (!HaveTarget) return Trigger(EnemyActionTrigger::LoseTarget);
	if (Distance(object->Position(), targetPos) < AttackMinRange)
		WalkAway();
	else if (IsNavAgentStop())
		Trigger(EnemyActionTrigger::FindTarget);
	TurnToTarget(2 * rotateSpeed, dt);
	SetAimTargetPos();
}

void TankEnemy::OnActive() {
	DistantEnemy::OnActive();
	turret_ = object->Rotation();
}
void TankEnemy::OnUpdate(float dt) {
	constexpr float WhileAiming = 0.3f, BackToFront = 10; // times the turret's speed
	DistantEnemy::OnUpdate(dt);
	if (!IsActive) return;
	Quat wanted = HaveTarget ? LookRotation(Flat(targetPos - mPaotaTrans->Position())) : object->Rotation();
	// With a speed of 10 the turret turns 10 degrees/s in the chase, 3 while aiming, and 100 on
	// its way back to the front without a target. `turret_` holds a world rotation that is written
	// back each time, so a turn of the hull doesn't carry the turret along.
	turret_ = RotateTowards(turret_, wanted, paotaRotateSpeed * (!HaveTarget ? BackToFront : IsAiming ? WhileAiming : 1) * dt);
	mPaotaTrans->SetRotation(turret_);
}
void TankEnemy::OnEnterControlled(int from) {
	DistantEnemy::OnEnterControlled(from);
	HaveTarget = false;
}

// ---- The turret

bool EnemyTower::UpdateTarget() {
	if (!IsSlimeAlive() || !IsActive) {
		ForgetTarget();
		return false;
	}
	DropStaleTarget();
	// Looks for a new target only when the old one is gone, so it doesn't swing between two that
	// are near.
	if (!TargetTrans) TargetTrans = FindTarget();
	HaveTarget = bool(TargetTrans);
	if (HaveTarget) targetPos = TargetTrans->Position();
	return HaveTarget;
}
void EnemyTower::OnUpdate(float dt) {
	EnemyBase::OnUpdate(dt);
	if (!GameManager::IsPlaying() || IsControlled || !UpdateTarget()) return;
	SceneObject* turning = rotateRootTrans ? rotateRootTrans.Get() : object;
	Vec3 way = Flat(targetPos - object->Position());
	// A target straight above or below leaves no flat direction to look in, so the turret keeps
	// its rotation.
	if (way != Vec3(0)) turning->SetRotation(RotateTowards(turning->Rotation(), LookRotation(way), rotationSpeed * dt));
}
