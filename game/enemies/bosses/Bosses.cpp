/*
 * Fills in the states of BossBase for bosses that roam, summon and strike. RoamingBoss stands and
 * walks, and SummoningBoss adds what it takes to conjure enemies and hurl them. On entering
 * Attack, Frankenstein and Gorvash choose by distance and by whether a summoning is due, while the
 * pumpkin goes by a count. The update then times the attack and calls SetNextState, and
 * OnExitAttack undoes what the attack switched on, even if it was broken off. Frankenstein's throw
 * follows events of its clip; Gorvash's summoning runs in tasks of its own.
 */
#include "game/enemies/bosses/Bosses.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "game/actors/PropHolder.h"
#include "game/core/EventManager.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/weapons/arms/AttackEvents.h"
#include "game/weapons/arms/MeleeWeapons.h"
#include "game/weapons/arms/Sprayers.h"
#include "game/weapons/shots/FlyingBullets.h"

using namespace GameConstant;

REGISTER_COMPONENT(RoamingBoss)
REGISTER_COMPONENT(SummoningBoss)
REGISTER_COMPONENT(BossFrankenstein)
REGISTER_COMPONENT(BossGorvash)
REGISTER_COMPONENT(BossPumpkin)

namespace {
// Times are seconds since the state began.
constexpr float IdleTime = 2.5f, ShortestWalk = 0.5f;
constexpr float SummonTime = 3, SwirlTime = 5;
constexpr Vec2 JumpChase{2, 3}; // from and until
constexpr float JumpChaseSpeed = 10; // m/s
constexpr float GorvashMeleeTime = 2, SprayFrom = 2, SprayUntil = 4.5f;
constexpr float PumpkinNormalTime = 1, PumpkinSuperTime = 1.5f;
} // namespace

// ---- Standing and walking

void RoamingBoss::OnEnterIdle() {
	// With the player this close it moves on at once, without a taunt or a halt.
	if (GetDistanceType() == DistanceType::Near) return SetNextState();
	if (!IsSingleMinded()) mAnimator->SetTrigger("Taunt");
	SetNavMeshStop();
}
void RoamingBoss::OnUpdateIdle(float time) {
	if (time > IdleTime) SetNextState();
}

void RoamingBoss::OnEnterMoving() {
	auto band = DistanceType(world->random.Inclusive(0, 2));
	distance_ = GetRandomDistance(band);
	approaching_ = band == DistanceType::Near || IsSingleMinded();
	SetNavMeshMove(2);
	// When it isn't approaching, OnUpdateMoving turns the boss to the player, and the agent must
	// not turn it along the path at the same time.
	agent_->updateRotation = approaching_;
	if (!approaching_) {
		// This goal is set once and doesn't follow the player. Flattening the random offset can
		// shorten it, so distance_ is the most it lies from him.
		agent_->SetDestination(OnFloor(Flat(PlayerPlace() + world->random.OnSphere() * distance_)));
		return;
	}
	mAnimator->SetFloat(AniHashMoveX, 0);
	mAnimator->SetFloat(AniHashMoveY, 0.1f);
	Approach();
}
// The goal lies on the line from the player to the boss, distance_ from the player: with 4 m and
// the boss 10 m away it walks 6 m. If it is nearer than that already, the goal is its own place.
void RoamingBoss::Approach() { agent_->SetDestination(OnFloor(MoveTowards(Flat(PlayerPlace()), object->Position(), distance_))); }

void RoamingBoss::OnUpdateMoving(float time) {
	SetAniMoveSpeed();
	bool arrived = IsNavAgentStop();
	// An arrival doesn't count in the first half second, so a goal at its feet still gives a short
	// walk. maxWalkTime ends a walk that can't arrive.
	if (time > ShortestWalk && (arrived || time > maxWalkTime)) return SetNextState();
	if (approaching_) return Approach();
	if (Vec3 toPlayer = Flat(PlayerPlace() - object->Position()); toPlayer != Vec3(0))
		object->SetRotation(LookRotation(toPlayer));
	// Turns the velocity from world axes into the boss's own, for the animator to blend by:
	// walking straight backwards gives 0 for x and -1 for z.
	Vec3 ownWay = glm::conjugate(object->Rotation()) * Normalized(agent_->Velocity());
	mAnimator->SetFloat(AniHashMoveX, ownWay.x);
	mAnimator->SetFloat(AniHashMoveY, ownWay.z);
}

// ---- Summoning

void SummoningBoss::ResetLife() {
	RoamingBoss::ResetLife();
	// However short the new life has been, the last summoning lies infinitely far back.
	lastSummonTime_ = -std::numeric_limits<double>::infinity();
}
void SummoningBoss::OnDisable() {
	RoamingBoss::OnDisable();
	EndSwirls();
}
std::vector<EnemyData> SummoningBoss::PickGroup() const {
	return summonEnemys.empty() ? std::vector<EnemyData>() : world->random.Pick(summonEnemys).Expand();
}

void SummoningBoss::ShowSwirl(const Pose& at) {
	// Swirls that ran out by themselves after SwirlTime leave empty references behind.
	std::erase(swirls_, nullptr);
	SceneObject* swirl =
	    world->Instantiate("Effect/Prefabs/tank_appear_loop", {.pose = Pose{at.position + Up * 0.02f, at.rotation}});
	if (!swirl) return;
	world->Destroy(swirl, SwirlTime);
	swirls_.push_back(swirl);
}
void SummoningBoss::EndSwirls() {
	for (auto& swirl : std::exchange(swirls_, {}))
		if (swirl) world->Destroy(swirl);
}

EnemyBase* SummoningBoss::Conjure(const EnemyData& data, const Placement& where) {
	// Hurl puts the enemy below the room's object, so without a room none is made.
	SceneObject* made = Room() ? world->Instantiate(data.enemyGo, where) : nullptr;
	auto* enemy = made ? made->GetInChildren<EnemyBase>() : nullptr;
	if (!enemy) return nullptr;
	enemy->patrolStyle = PatrolStyle::Stay; // or he would walk off before he has landed
	enemy->InitSpawnEnemy(data.level, false);
	return enemy;
}
void SummoningBoss::Hurl(EnemyBase& enemy, Vec3 direction) {
	// Takes it out of the thrower's hand, so that it no longer moves along with the boss.
	enemy.Root()->SetParent(Room()->object);
	enemy.Root()->AddComponent<BulletThrowEnemy>()->InitBullet(false, direction,
	    {.attacker = this,
	        .damage = propHolder->GetPropValueInt(PropType::RammingDamage, level, 20),
	        .knockBack = propHolder->GetPropValueF(PropType::KnockBack, level, 0)});
}

// ---- Frankenstein

void BossFrankenstein::OnCreate() {
	SummoningBoss::OnCreate();
	auto* relay = object->GetInChildren<MeleeAttackAnimationEvent>(true);
	if (!relay) return LogError(object->Path() + ": needs a MeleeAttackAnimationEvent");
	// The clip decides when the enemy appears and flies; OnUpdateAttack merely ends the attack
	// after SummonTime.
	relay->mThrowShowEventCalled.Add(this, [this] { ThrowShow(); });
	relay->mThrowEventCalled.Add(this, [this] { Throw(); });
}

void BossFrankenstein::OnEnterAttack() {
	SetNavMeshStop();
	DistanceType band = GetDistanceType();
	if (band == DistanceType::Near) {
		attack_ = AttackType::Melee;
		for (auto& weapon : meleeWeapons)
			if (weapon) weapon->object->SetActive(true);
		mAnimator->SetTrigger("Melee");
	} else if (CanSummon()) {
		attack_ = AttackType::Throw;
		mAnimator->SetTrigger("Throw");
		ShowSwirl({object->Position(), object->Rotation()});
	} else if (band == DistanceType::Middle) {
		attack_ = AttackType::Jump;
		// As a trigger the collider no longer pushes against others, and with the agent off
		// UpdateJump can place the boss itself. Land takes both back.
		inAir_ = MyCollider->isTrigger = true;
		agent_->SetEnabled(false);
		mAnimator->SetTrigger("JumpUp");
	} else {
		SetNextState();
	}
}

void BossFrankenstein::OnUpdateAttack(float time) {
	// It follows the player until the throw is out, then keeps its direction.
	if (!thrown_) RotateToTarget();
	if (attack_ == AttackType::Jump) return UpdateJump(time);
	if (time > (attack_ == AttackType::Melee ? meleeAttackTime : SummonTime)) SetNextState();
}

void BossFrankenstein::UpdateJump(float time) {
	if (!inAir_) {
		if (time > jumpUpTime + jumpDownTime) SetNextState();
	} else if (time > jumpUpTime) {
		Land();
		mAnimator->SetTrigger("JumpDown");
	} else if (time > JumpChase.x) {
		// Runs its assignment once for each jump. Landing doesn't end the invincibility;
		// OnExitAttack does.
		if (!std::exchange(IsInvincible, true)) airPlace_ = object->Position();
		JumpDownIndicatorGo->SetActive(true);
		// The inner mark grows from 0 to 1 until the landing: with a jumpUpTime of 4 it is at one
		// half after 3 s.
		JumpDownIndicatorInsideTrans->SetLocalScale(Vec3(InverseLerp(JumpChase.x, jumpUpTime, time)));
		// From here on the landing place is fixed, which gives the player the rest of jumpUpTime
		// to get away.
		if (time >= JumpChase.y) return;
		// Kept apart from the boss's position, which OnFloor shifts to the nearest floor; so the
		// chase goes straight on across gaps.
		airPlace_ = MoveTowards(airPlace_, Flat(PlayerPlace()), JumpChaseSpeed * world->time.delta);
		object->SetPosition(OnFloor(airPlace_));
	}
}
void BossFrankenstein::Land() {
	inAir_ = MyCollider->isTrigger = false;
	agent_->SetEnabled(true);
	JumpDownIndicatorGo->SetActive(false);
}

void BossFrankenstein::ThrowShow() {
	// An event that comes when no throw is on, or a second one while an enemy is held, is ignored.
	if (attack_ != AttackType::Throw || held_) return;
	// Set before the pick, so an attempt with an empty group counts as a summoning too.
	lastSummonTime_ = world->time.realNow;
	std::vector<EnemyData> group = PickGroup();
	if (group.empty()) return;
	held_ = Conjure(world->random.Pick(group), {throwPointGo.Get(), Pose{throwPointGo->Position(), throwPointGo->Rotation()}});
}
void BossFrankenstein::Throw() {
	if (attack_ != AttackType::Throw) return;
	thrown_ = true;
	EndSwirls();
	// held_ is emptied first, or OnExitAttack would destroy the enemy in flight.
	if (EnemyBase* enemy = std::exchange(held_, nullptr); enemy && enemy->IsSpawning) Hurl(*enemy, object->Forward());
}

void BossFrankenstein::OnExitAttack() {
	attack_ = AttackType::None;
	IsInvincible = thrown_ = false;
	// Called again even after a normal landing, so that a jump broken off in the air also gives
	// back the collider and the agent.
	Land();
	EndSwirls();
	// Still held means that the attack ended before the throw; the enemy is removed with it.
	if (EnemyBase* enemy = std::exchange(held_, nullptr)) {
		enemy->Root()->SetParent(nullptr);
		enemy->DestroyOnly();
	}
}

// ---- Gorvash

void BossGorvash::OnCreate() {
	SummoningBoss::OnCreate();
	// Each death makes room for another henchman under maxSummonNumber.
	EventManager::StartListening(EVENT_KILL_ENEMY, this,
	    [this](EnemyBase* gone) { std::erase_if(henchmen_, [gone](auto& e) { return !e || e.Get() == gone; }); });
}
void BossGorvash::ResetLife() {
	SummoningBoss::ResetLife();
	henchmen_.clear();
}
void BossGorvash::PhaseChange() {
	SummoningBoss::PhaseChange();
	if (Phase() != BossPhase::Phase3) return;
	poisonEffect->InitBullet(false, Vec3(0), {});
	poisonEffect->StartFire({.damage = poisonDamage});
}

void BossGorvash::OnEnterAttack() {
	SetNavMeshStop();
	DistanceType band = GetDistanceType();
	if (band == DistanceType::Near) {
		attack_ = GorvashAttackType::Melee;
		meleeWeapon->object->SetActive(true);
		mAnimator->SetTrigger("Melee");
	} else if (CanSummon()) {
		attack_ = GorvashAttackType::Summon;
		SummonEnemyOnce();
	} else if (band == DistanceType::Middle) {
		attack_ = GorvashAttackType::Shoot;
		// Merely made ready here; OnUpdateAttack starts the spray after SprayFrom and OnExitAttack
		// stops it.
		rangeWeapon->InitBullet(false, Vec3(0), {});
		mAnimator->SetTrigger("daxiao");
	} else {
		SetNextState();
	}
}
void BossGorvash::OnUpdateAttack(float time) {
	using enum GorvashAttackType;
	if (attack_ != Summon) RotateToTarget();
	if (time > (attack_ == Summon ? SummonTime : attack_ == Shoot ? SprayUntil : GorvashMeleeTime)) return SetNextState();
	// The damage is rolled once, when the spray starts, and holds for all of it.
	if (attack_ == Shoot && time > SprayFrom && !rangeWeapon->IsFiring())
		rangeWeapon->StartFire({.attacker = this, .damage = world->random.Int(junkWordDamage.x, junkWordDamage.y)});
}
void BossGorvash::OnExitAttack() {
	attack_ = GorvashAttackType::None;
	meleeWeapon->object->SetActive(false);
	mobilephoneShow->SetActive(false);
	rangeWeapon->StopFire();
}

void BossGorvash::SummonEnemyOnce() {
	std::vector<EnemyData> group = PickGroup();
	// Tops up to the limit: a group of 4 with 3 henchmen and a limit of 5 gives 2. At the limit it
	// returns before the clip and the time stamp.
	int count = std::min(int(group.size()), maxSummonNumber - int(henchmen_.size()));
	if (count < 1) return;
	for (int i = 0; i < count; i++) {
		// The first four stand at -4 and 4 to the sides, 2 m back, then at -4 and 4 again, 4 m
		// back.
		Vec3 behind(i % 2 == 0 ? -4 : 4, 0, -2 - 2 * (i / 2)); // m: in pairs, each further back
		Run(CoSpawnEnemy(group[size_t(i)], {OnFloor(object->ToWorld(behind)), object->Rotation()}));
	}
	mAnimator->SetTrigger("Summon");
	mobilephoneShow->SetActive(true);
	lastSummonTime_ = world->time.realNow;
}
// Both arguments are copies, since the task outlives the caller's group. The swirl shows at once,
// the effect after 1 s and the enemy after 2 s.
Task BossGorvash::CoSpawnEnemy(EnemyData data, Pose at) {
	ShowSwirl(at);
	co_await Seconds(1);
	ShowEffect("Effect/Prefabs/Enemy_Spawn_Hit_once", at);
	co_await Seconds(1);
	EnemyBase* enemy = Conjure(data, {Root()->Parent(), at});
	if (!enemy) co_return;
	// Thrown the way the boss faced when it summoned, even if it has turned since.
	Hurl(*enemy, at.rotation * Forward);
	henchmen_.push_back(enemy);
}

// ---- The pumpkin

void BossPumpkin::ResetLife() {
	RoamingBoss::ResetLife();
	normalAttackNumber_ = 0;
}
void BossPumpkin::OnEnterAttack() {
	// With a MaxNormalAttackCount of 3, three normal attacks are followed by a super one, and the
	// count starts again at 0.
	bool isSuper = normalAttackNumber_ >= MaxNormalAttackCount;
	normalAttackNumber_ = isSuper ? 0 : normalAttackNumber_ + 1;
	attack_ = isSuper ? AttackType::SuperAttack : AttackType::NormalAttack;
	(isSuper ? superAttackEffect : normalAttackEffect)->Play();
	// The trigger takes its name from the enumerator, so renaming one means renaming the other.
	mAnimator->SetTrigger(ToText(attack_));
}
void BossPumpkin::OnUpdateAttack(float time) {
	bool isSuper = attack_ == AttackType::SuperAttack;
	// The super attack keeps the direction in which it began.
	if (!isSuper) RotateToTarget();
	if (time >= (isSuper ? PumpkinSuperTime : PumpkinNormalTime)) SetNextState();
}
void BossPumpkin::OnExitAttack() {
	attack_ = AttackType::None;
	// Both are stopped without asking which one was playing, since attack_ has been cleared
	// already.
	normalAttackEffect->Stop();
	superAttackEffect->Stop();
}
