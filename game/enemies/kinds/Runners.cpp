/*
 * Drives enemies that flee from the player, and those among them that carry gold. The flight picks
 * random reachable points while the player is near, and goes back to patrolling once he has stayed
 * away and the last run has ended. Gold carriers add a countdown on top: death spills what they
 * hold, while running out of time removes them with it. The shared gold count is filled by
 * collected loot or by a room's reward, and shrinks as hits shed part of it.
 */
#include "game/enemies/kinds/Runners.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Hits.h"
#include "game/weapons/Weapon.h"

using namespace GameConstant;

REGISTER_COMPONENT(EnemyBunnyGirl)
REGISTER_COMPONENT(GoldRunner)
REGISTER_COMPONENT(EnemyChest)
REGISTER_COMPONENT(EnemyPiggy)

// ---- The flight

Vec3 EnemyBunnyGirl::Lead() const {
	SceneObject* player = playerContainer_ ? playerContainer_->ControlledPlayerTrans() : nullptr;
	return player ? object->Position() - player->Position() : Forward * SearchRangeEscape;
}

void EnemyBunnyGirl::OnEnterHavingTarget(int) {
	constexpr float FirstDash = 3; // m
	loseTargetTime_ = sinceChoice_ = 0;
	SetNavMeshChasing();
	SetNavMeshDestination(object->Position() + Normalized(Lead()) * FirstDash);
	SetAniBool(AniHashHaveTarget, true);
	SetAniMoveSpeed();
}
void EnemyBunnyGirl::OnUpdateHavingTarget(float dt, float) {
	// HaveTarget still holds the last frame's answer here; the new distance is tested further
	// down.
	loseTargetTime_ = HaveTarget ? 0 : loseTargetTime_ + dt;
	SetAniMoveSpeed();
	sinceChoice_ += dt;
	HaveTarget = glm::length(Lead()) < SearchRangeEscape;
	if (HaveTarget && sinceChoice_ >= minCheckTargetTime) RunAnywhere();
	if (loseTargetTime_ > 1 && IsOnMesh() && IsNavAgentStop()) Trigger(EnemyActionTrigger::LoseTarget);
}
void EnemyBunnyGirl::RunAnywhere() {
	constexpr int Tries = 30;
	// Reset before the search, so that when all 30 tries find no point it keeps its old
	// destination and looks again only after minCheckTargetTime.
	sinceChoice_ = 0;
	for (int i = 0; i < Tries; i++) {
		Vec3 goal = Flat(object->Position() + world->random.InSphere() * (3 * SearchRangeEscape));
		if (world->Get<Navigation>().NearestPoint(goal, 1, &goal)) return SetNavMeshDestination(goal);
	}
}
void EnemyBunnyGirl::OnEnterLoseTarget(int from) {
	MovableEnemyBase::OnEnterLoseTarget(from);
	SetAniBool(AniHashHaveTarget, false);
	SwitchTo(EnemyState::Patrol, false);
}

// ---- With gold

void GoldRunner::ResetLife() {
	EnemyBunnyGirl::ResetLife();
	gold_ = 0;
	leftLifeTime_ = maxLifeTime;
	if (hudUI) hudUI->HideTime(); // that of its last life
}
void GoldRunner::OnUpdate(float dt) {
	EnemyBunnyGirl::OnUpdate(dt);
	if (!IsActive || !GameManager::IsPlaying()) return;
	leftLifeTime_ -= dt;
	if (hudUI) hudUI->ShowTime(leftLifeTime_ / maxLifeTime, leftLifeTime_);
	// Getting away throws no gold, unlike OnEnterDead.
	if (leftLifeTime_ >= 0) return;
	if (enemyContainer_) enemyContainer_->RemoveEnemy(this);
	ShowEffect("Effect/Prefabs/Piggy_Escape", {object->Position()});
	DestroyOnly();
}
void GoldRunner::OnEnterDead(int) {
	if (gold_ > 0) LootControl::ThrowRes(LootObject::Gold, object->Position(), gold_, world->random.Inclusive(15, 19));
	ShowEffect("Effect/Prefabs/Piggy_Die", {object->Position()});
	DestroyOnly();
}

void EnemyChest::OnEnable() {
	GoldRunner::OnEnable();
	if (enemyContainer_) enemyContainer_->ChestEnemyCount++;
}
void EnemyChest::OnDisable() {
	GoldRunner::OnDisable();
	if (enemyContainer_) enemyContainer_->ChestEnemyCount--;
}
void EnemyChest::OnUpdate(float dt) {
	GoldRunner::OnUpdate(dt);
	if (IsActive && GameManager::IsPlaying()) LootControl::CollectByEnemyChest(*this);
}

void EnemyPiggy::OnEnable() {
	GoldRunner::OnEnable();
	if (Life() > 1) { // it was made for an earlier room
		SetHpLevel(RunCurves::EnemyLevels(level, false).hp);
		InitProperty();
	}
	gold_ = EndlessStageControl::Instance()->CalculateRes(EndlessPartType::GoldPig).second;
	// Fixed once from the full amount, so later hits shed shares of the same sum: 80 gold at a
	// totalRatio of 0.5 makes 40.
	shedGold_ = int(totalRatio * float(gold_));
}
void EnemyPiggy::OnActive() {
	StartPos = object->Position(); // it was placed after it came from the pool, and strolls around there
	GoldRunner::OnActive();
}
void EnemyPiggy::Hit(const DamageInfo& hit) {
	GoldRunner::Hit(hit);
	// The base takes the hit first; if that switched the object off, nothing more is shed.
	if (!object->IsActive() || IsCancelControl) return;
	// With 40 to shed, a hit of 25 out of 100 hit points drops a quarter, 10; what stays in gold_
	// is left for OnEnterDead.
	int shed = CeilMul(double(hit.dmg) / MaxHp, shedGold_);
	gold_ -= shed;
	if (shed > 0) LootControl::ThrowRes(LootObject::Gold, object->Position(), shed);
}
