/*
 * Walks attackers and runners over the nav mesh and takes attackers through hits to their death.
 * SetHp opens a life and SetTarget sends the body off; OnUpdate then turns walking into hammering
 * at the goal. Hits go through TakeDamage, and the one that uses up the hit points ends in Dead,
 * which tells the listeners and gives the body back to the pool. A runner is driven by one
 * coroutine instead and is destroyed at its end.
 */
#include "game/homebase/defence/Attackers.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/anim/FloatingText.h"
#include "engine/nav/Navigation.h"
#include "engine/render/MeshShape.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/SettingData.h"
#include "game/effects/DeadRagdoll.h"
#include "game/effects/HurtEffect.h"
#include "game/effects/PlaceEffect.h"
#include "game/homebase/defence/DefenceBars.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/weapons/Hits.h"

REGISTER_COMPONENT(MainSceneEnemy)
REGISTER_COMPONENT(MainSceneGril)

namespace {
constexpr float StopBeforeGoal = 2; // m
constexpr float WalkerTurnSpeed = 360; // degrees/s
constexpr float ReaimTime = 1; // s
constexpr float CheerTime = 0.6f, FarewellTime = 0.4f; // real s: up to the sugar, and from there
constexpr int DamageChannel = 1;
constexpr AnimId Hammering = "MeleeAttack", Walking = GameConstant::AniHashMoving, Pace = GameConstant::AniHashMoveSpeed;

void SendTo(NavAgent& agent, Vec3 goal, float speed) {
	agent.Resume();
	agent.speed = speed;
	agent.angularSpeed = WalkerTurnSpeed;
	agent.stoppingDistance = StopBeforeGoal;
	agent.SetDestination(goal);
}

// A short remaining path alone is not arrival: with 0 m of path left but 3.5 m to the goal, the
// first test still fails.
bool HasReached(const NavAgent& agent, Vec3 goal) {
	return Distance(agent.object->Position(), goal) <= StopBeforeGoal + 1 && agent.RemainingDistance() <= StopBeforeGoal;
}
} // namespace

// ---- Attackers

void MainSceneEnemy::OnStart() {
	if (b_Follow && tran_ToPoint) SetTarget(tran_ToPoint->Position());
}

void MainSceneEnemy::SetHp(int hp, float hpP) {
	MaxHp = hp;
	// A share of 0.25 of 100 gives 25; a share of 0 gives 1, so no life starts dead. hp must be at
	// least 1, or the bounds of the clamp would cross.
	Hp = int(std::clamp(double(float(hp) * hpP), 1.0, double(hp)));
	b_die_ = b_Aim = false;
	lifeNumber_++;
	if (!hudUIMainEnemy) return;
	hudUIMainEnemy->InitHp(Hp, MaxHp);
	hudUIMainEnemy->Show();
}

void MainSceneEnemy::SetLevel(int level) {
	if (hudUIMainEnemy) hudUIMainEnemy->InitLevel(level);
}

void MainSceneEnemy::SetLook(int look) {
	if (skinMesh && !lis_Materials.empty()) skinMesh->material = lis_Materials[size_t(look) % lis_Materials.size()];
}

void MainSceneEnemy::SetTarget(Vec3 pos) {
	look_ = TavroUtils::RandomList(lis_EnemyData);
	targetPos_ = pos;
	SendTo(*NavMesh, pos, moveSpeed);
	SetWalking(true);
}

void MainSceneEnemy::SetWalking(bool walking) {
	b_CanMove_ = walking;
	if (!look_.an_main) return;
	look_.an_main->SetBool(Walking, walking);
	look_.an_main->SetBool(Hammering, !walking);
}

void MainSceneEnemy::OnUpdate(float dt) {
	if (b_Follow && tran_ToPoint) {
		// A chaser aims anew about once a second and doesn't get to the arrival test below, so it
		// keeps walking and does not turn to hammering.
		if ((sinceAimed_ += dt) <= ReaimTime) return;
		sinceAimed_ = 0;
		SetTarget(tran_ToPoint->Position());
	} else if (b_CanMove_ && HasReached(*NavMesh, targetPos_)) {
		NavMesh->Stop();
		SetWalking(false);
	} else if (b_CanMove_ && look_.an_main) {
		look_.an_main->SetFloat(Pace, std::max(glm::length(NavMesh->Velocity()), minWalkSpeed));
	}
}

void MainSceneEnemy::TakeDamage(const DamageInfo& damageInfo, GradesType gradesType, float killBack) {
	if (b_die_) return;
	NavMesh->Move(Flat(damageInfo.direction));
	// The push may carry a hammering attacker away from its goal, so it is sent off again and
	// OnUpdate decides anew when it has arrived.
	SetTarget(targetPos_);
	bool isWatched = MainEnemyContainer::IsWatched();
	if (isWatched) ShowHit(damageInfo, gradesType);
	Hp = std::max(Hp - damageInfo.dmg, 0);
	if (hudUIMainEnemy) hudUIMainEnemy->UpdateHealth(Hp, MaxHp);
	// The killing hit raises only the kill event: 30 points hit for 50 stop at 0 and end here.
	if (Hp == 0) return Dead(damageInfo, killBack, isWatched);
	ED_OnEnemyHit(float(Hp) / float(MaxHp));
}

void MainSceneEnemy::ShowHit(const DamageInfo& damageInfo, GradesType gradesType) {
	for (const HitEffectData& data : hitEffectDatas)
		if (data.gradesType == gradesType) ShowEffect(data.effect, {HitPoint(), LookRotation(-damageInfo.direction)});
	if (SettingData::Instance()->IsFloatingNumberOn)
		FloatingText::Show(DamageChannel, object->Position() + Up * i_TipsHight, std::to_string(damageInfo.dmg), object);
	// Damage of this type shows its effect and number, but no shake or flinch.
	if (damageInfo.damageType == DamageType::Dot) return;
	if (hitFeedback) hitFeedback->Play(damageInfo.isSmallWeapon ? world->random.Range(0.1f, 0.2f) : world->random.Range(0.8f, 1));
	if (hurtEffect) hurtEffect->Hurt();
}

void MainSceneEnemy::Dead(const DamageInfo& damageInfo, float killBack, bool isWatched) {
	b_die_ = true;
	if (isWatched)
		DeadRagdoll::CreateDeadEnemy(
		    look_.roleType, object, damageInfo.direction * damageInfo.hitBackDistance * killBack, Vec3(1));
	// The listeners are taken out before they are called, so the pooled body carries none of them
	// into its next life. They run before the recycling, while the body still has its place.
	auto killed = std::exchange(ED_OnEnemyKill, {});
	ED_OnEnemyHit.Clear();
	object->SetActive(false);
	killed(*this);
	PoolManager::RecycleObj(object->Parent());
}

// ---- Runners

void MainSceneGril::SetTarget(SceneObject& toPoint) { Run(RunTo(&toPoint)); }

Task MainSceneGril::RunTo(Ref<SceneObject> goal) {
	mAnimator->SetFloat("f_speed", moveSpeed);
	// The first pass aims at once and later ones a second apart, so a moving goal is followed
	// without a new path each frame. If the goal goes away the loop ends too, and she cheers where
	// she stands.
	for (double aimAt = 0; goal && !HasReached(*NavMesh, goal->Position()); co_await NextFrame()) {
		if (world->time.now < aimAt) continue;
		aimAt = world->time.now + ReaimTime;
		SendTo(*NavMesh, goal->Position(), moveSpeed);
	}
	NavMesh->Stop();
	mAnimator->SetFloat("f_speed", 0);
	co_await DoWin();
}

Task MainSceneGril::DoWin() {
	mAnimator->SetTrigger("t_win");
	co_await RealSeconds(CheerTime);
	if (sugar) sugar->SetActive(false);
	if (auto* defence = MainEnemyContainer::Instance()) defence->ThrowRes(GameConstant::LootObject::Sugar, object->Position(), 1);
	co_await RealSeconds(FarewellTime);
	if (MainEnemyContainer::IsWatched()) PlaceEffect("Effect/Prefabs/mergeboom", object->Position());
	ED_OnGirlWin(*this);
	world->Destroy(object->Parent());
}
