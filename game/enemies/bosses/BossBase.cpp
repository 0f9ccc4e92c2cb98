/*
 * Drives a boss through a state machine whose hooks the derived bosses fill in. ResetLife parks it
 * in Start with its agent off, OnActive switches the agent on and enters Idle, and from then on
 * the hooks call SetNextState to move along. Each update waits out the entrance, then runs the
 * machine, the push of the last hit and the halt of the agent, in this order. Hits also advance
 * the phase, which sets the walking speed. CustomBoss plays its attacks as timed tasks from data,
 * apart from the Attack state.
 */
#include "game/enemies/bosses/BossBase.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/effects/AttackMark.h"
#include "game/enemies/AttackChains.h"
#include "game/enemies/PatrolPath.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(BossBase)
REGISTER_COMPONENT(CustomBoss)

void BossBase::OnCreate() {
	// ResetLife and the walking code use the agent without a check, so it has to exist before the
	// base class goes on.
	agent_ = GetComponent<NavAgent>();
	if (!agent_) agent_ = object->AddComponent<NavAgent>();
	EnemyBase::OnCreate();
}
void BossBase::ResetLife() {
	EnemyBase::ResetLife();
	Enter(BossBaseState::Start);
	agent_->SetEnabled(false); // until it has been put in its place
	phase_ = BossPhase::Phase1;
	leftHitBackTime_ = 0;
}
void BossBase::OnActive() {
	EnemyBase::OnActive();
	// The base class may leave it out of play; then it stays in Start with its agent off.
	if (!IsActive) return;
	agent_->SetEnabled(true);
	leftEntranceTime_ = entranceTime;
	// OnEnterIdle runs at once, but the idle time doesn't count until the entrance is over.
	Enter(BossBaseState::Idle);
}

void BossBase::OnUpdate(float dt) {
	if (!GameManager::IsPlaying()) return;
	// Neither the machine nor the push advances during the entrance, so a push received meanwhile
	// is carried out afterwards.
	if ((leftEntranceTime_ -= dt) > 0) return agent_->Stop();
	StateMachine.Update(dt);
	UpdateHitBack(dt);
	// Comes last because SetNavMeshMove, called from a state, resumes the agent; this line has the
	// final say for the frame.
	agent_->SetStopped(IsAttacking && !CanMoveAttack);
}

// ---- The brain

void BossBase::InitFsm() {
	using S = BossBaseState;
	LightFsm& m = StateMachine = LightFsm(int(S::Start));
	// Without callbacks nothing happens in this state; OnActive leads out of it.
	m.AddState(int(S::Start));
	m.AddState(int(S::Idle), [this](int) { OnEnterIdle(); }, {}, [this](float, float t) { OnUpdateIdle(t); });
	m.AddState(
	    int(S::Moving), [this](int) { OnEnterMoving(); }, [this](int) { mAnimator->SetBool(AniHashMoving, false); },
	    [this](float, float t) { OnUpdateMoving(t); });
	m.AddState(
	    int(S::Attack), [this](int) { OnEnterAttack(); }, [this](int) { OnExitAttack(); },
	    [this](float, float t) { OnUpdateAttack(t); });
	m.AddState(int(S::Dead), [this](int from) { OnEnterDead(from); });
	// Death can interrupt each state, and SetNextState refuses to leave Dead again.
	m.AddAnyToTransition(int(S::Dead), int(EnemyActionTrigger::Dead));
}

void BossBase::SetNextState() {
	using S = BossBaseState;
	if (State() == S::Dead) return;
	if (State() == S::Idle) return Enter(S::Moving);
	// Idle leads to Moving and Moving to Attack. After an attack the boss strikes again if the
	// player is near; otherwise chance picks one of the three states.
	if (State() == S::Moving || (State() == S::Attack && GetDistanceType() == DistanceType::Near)) return Enter(S::Attack);
	constexpr std::array Any{S::Attack, S::Idle, S::Moving};
	Enter(world->random.Pick(Any));
}

BossBase::DistanceType BossBase::GetDistanceType() const {
	if (!playerContainer_ || !playerContainer_->ControlledPlayerTrans()) return DistanceType::Far;
	float d = Distance(object->Position(), PlayerPlace());
	// The lower bound belongs to the band, the upper one doesn't: with 0 to 3 and 3 to 8, a
	// distance of 3 is Middle and 8 is Far. Gaps between the bands count as Far too, since
	// FarRange isn't asked here.
	auto within = [d](Vec2 band) { return band.x <= d && d < band.y; };
	return within(NearRange) ? DistanceType::Near : within(MiddleRange) ? DistanceType::Middle : DistanceType::Far;
}
float BossBase::GetRandomDistance(DistanceType band) const {
	Vec2 range = band == DistanceType::Near ? NearRange : band == DistanceType::Middle ? MiddleRange : FarRange;
	return world->random.Range(range.x, range.y);
}

template <class T>
static T* ChildWith(const SceneObject& object, const std::string& name) {
	SceneObject* child = object.Find(name);
	return child ? child->GetComponent<T>() : nullptr;
}
void BossBase::Announce(const std::string& mark) {
	auto* shown = ChildWith<AttackMark>(*object, mark);
	shown ? shown->Show() : LogError(object->Path() + ": has no mark " + mark);
}
void BossBase::Fire(const std::string& weapon) {
	auto* fired = ChildWith<Weapon>(*object, weapon);
	fired ? fired->Attack() : LogError(object->Path() + ": has no weapon " + weapon);
}
// Looks up beforehand the names that the clips will pass to Announce and Fire, and tells of the
// first one without a matching child. Empty means that none is missing.
std::string BossBase::Flaw() const {
	if (!mAnimator) return "";
	std::string clips = "a clip of '" + mAnimator->ControllerPath() + "' needs ";
	for (const std::string& mark : mAnimator->ArgumentsOf("Announce"))
		if (!ChildWith<AttackMark>(*object, mark)) return clips + "a mark '" + mark + "' below this object";
	for (const std::string& weapon : mAnimator->ArgumentsOf("Fire"))
		if (!ChildWith<Weapon>(*object, weapon)) return clips + "a weapon '" + weapon + "' below this object";
	return "";
}

// ---- Hits

void BossBase::Hit(const DamageInfo& hit) {
	EnemyBase::Hit(hit);
	// The model alone, lest its marks and hit boxes swell with it.
	world->tweens.Kill(scaleModelTrans);
	// A punch that was cut short leaves the model at some odd size; without this reset quick hits
	// would add up.
	scaleModelTrans->SetLocalScale(saveScale_);
	world->tweens.PunchScale(scaleModelTrans, Vec3(0.2f), 0.1f);
	using enum DamageType;
	if (hit.damageType != Fire && hit.damageType != Poison && hit.damageType != Dot && !hit.isSmallWeapon)
		GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	// Replaces a push that is still under way. A hit without distance thus cancels the former one.
	hitBack_ = Flat(hit.direction) * hit.hitBackDistance;
	leftHitBackTime_ = hitbackTime;
	PhaseChangeCheck();
}

void BossBase::UpdateHitBack(float dt) {
	if (leftHitBackTime_ <= 0 || hitBack_ == Vec3(0)) return;
	// Each frame takes its share of the way: with 0.1 s and frames of 0.04 s these are 40, 40 and
	// 20 percent. The cap keeps the last frame from overshooting.
	float spent = std::min(dt, leftHitBackTime_);
	leftHitBackTime_ -= spent;
	Vec3 push = hitBack_ * (spent / hitbackTime), end = object->Position();
	if (agent_->IsOnNavMesh()) return agent_->Move(push);
	world->Get<Navigation>().Raycast(end, end + push, &end);
	object->SetPosition(end);
}

void BossBase::PhaseChangeCheck() {
	if (phase_ == BossPhase::Phase3) return;
	// One hit advances one phase at most. With 1000 points and ratios of 0.6 and 0.3, a blow from
	// 700 down to 250 brings the second phase, and the next hit the third.
	if ((phase_ == BossPhase::Phase1 ? MiddleHpRatio : LowHpRatio) * float(MaxHp) > float(CurrentHp)) PhaseChange();
}
void BossBase::PhaseChange() { phase_ = BossPhase(int(phase_) + 1); }

// ---- Walking

Vec3 BossBase::PlayerPlace() const {
	SceneObject* player = playerContainer_ ? playerContainer_->ControlledPlayerTrans() : nullptr;
	// Without a player the way to him is zero, which RotateToTarget takes as nothing to do.
	return (player ? player : object)->Position();
}
Vec3 BossBase::OnFloor(Vec3 place) const {
	constexpr float Around = 30; // m
	Vec3 found;
	return world->Get<Navigation>().NearestPoint(place, Around, &found) ? found : object->Position();
}

void BossBase::SetNavMeshMove(float stopDistance) {
	constexpr float Nearest = 2; // m
	agent_->SetEnabled(true);
	agent_->Resume();
	// Read when a walk begins, so a phase that changes on the way shows in the next call.
	agent_->speed = PerMember<BossPhase, float>({normalSpeed, middleSpeed, fastSpeed})[phase_];
	agent_->angularSpeed = 360;
	agent_->stoppingDistance = std::max(stopDistance, Nearest);
	mAnimator->SetBool(AniHashMoving, true);
}
void BossBase::SetNavMeshStop() {
	agent_->ResetPath();
	mAnimator->SetBool(AniHashMoving, false);
}
bool BossBase::IsNavAgentStop() const {
	// A path still being worked out doesn't count as arrival, or a walk would end right after its
	// goal was set. Having no path at all does count.
	return !agent_->PathPending() && (!agent_->HasPath() || agent_->RemainingDistance() <= agent_->stoppingDistance);
}
void BossBase::SetAniMoveSpeed() {
	float speed = glm::length(agent_->Velocity());
	mAnimator->SetFloat(AniHashMoveSpeed, speed > 0 ? speed : minWalkSpeed);
}
void BossBase::RotateToTarget() {
	Vec3 way = Flat(PlayerPlace() - object->Position());
	// A zero vector has no direction to look in.
	if (way == Vec3(0)) return;
	object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), 2 * rotateSpeed * world->time.delta));
}

// ---- Attacks as data

std::string CustomBoss::Flaw() const {
	std::string flaw = BossBase::Flaw();
	return flaw.empty() ? FlawOfChains(mAnimator.Get(), AttackDataList) : flaw;
}
void CustomBoss::ResetLife() {
	BossBase::ResetLife();
	attackIndex_ = 0;
}
void CustomBoss::Attack() {
	if (!IsActive || AttackDataList.empty() || world->tasks.IsRunning(chain_)) return;
	// The index counts on and wraps by the remainder: three chains run as 0, 1, 2, 0. A call that
	// is refused above doesn't use up a chain.
	chain_ = Run(AttackChain(AttackDataList[attackIndex_++ % AttackDataList.size()]));
}
// The task holds references into AttackDataList across its waits, so the list must not be changed
// while a chain runs.
Task CustomBoss::AttackChain(const CustomAttackChain& chain) {
	for (const CustomAttackData& step : chain.attackData) {
		if (step.prepareTime > 0) {
			if (step.prepareEffectGo) step.prepareEffectGo->SetActive(true);
			mAnimator->SetTrigger(step.prepareAniName);
			co_await Seconds(step.prepareTime);
		}
		mAnimator->SetTrigger(step.attackAniName);
		co_await Seconds(step.attackDelay);
		// The longer of the two counts: 0.5 s in the data and 0.8 s for the weapon make 0.8 s, so
		// the next step doesn't cut into the shots.
		float seconds = std::max(step.oneShotTime, step.weapon ? step.weapon->OnceAttackTime() : 0);
		if (step.weapon) step.weapon->Attack();
		co_await Seconds(seconds);
	}
	// This pause is part of the chain, so Attack is refused until it is over.
	co_await Seconds(chain.attackFinishWaitTime);
}

/// For developers: an agent that drifts around the player and keeps looking at him.
class TestCircleMove : public Component {
	COMPONENT(TestCircleMove, Component)

	Needed<SceneObject> centerPoint, playerTransform;
	Needed<NavAgent> navMeshAgent;
	float radius = 5; // m
	FIELDS(centerPoint, playerTransform, navMeshAgent, radius)

	void OnUpdate(float dt) override {
		Vec3 here = object->Position(), center = playerTransform->Position();
		centerPoint->SetPosition(center);
		// A new random point each frame, approached by one frame's worth of way, makes the drift.
		navMeshAgent->SetDestination(MoveTowards(here, center + world->random.OnSphere() * radius, navMeshAgent->speed * dt));
		object->SetRotation(
		    glm::slerp(object->Rotation(), LookRotation(center - here), Clamp01(navMeshAgent->angularSpeed * dt)));
	}
};
REGISTER_COMPONENT(TestCircleMove)
