/*
 * Runs a spawner that an attack starts. Attack picks the room and sets the counters back; OnUpdate
 * then counts down and calls Spawn round by round, until IsFinished ends the run by time, by count
 * or because the fight is over. Spawn hands the enemies, still switched off, to BringSummoned,
 * which lets them appear later. aliveEnemy_ is what the limit is checked against, and the kill
 * event takes the dead out of it.
 */
#include "game/weapons/arms/SummonWeapon.h"

#include "engine/anim/Feedback.h"
#include "game/core/EventManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"

REGISTER_COMPONENT(SummonWeapon)

static bool IsFightOver(const EnemyContainer* room) { return !room || room->IsWon(); }

/// It runs on the world: who was summoned appears, or goes back to the pool, also when the summoner has died.
static Task BringSummoned(std::vector<Ref<EnemyBase>> batch, Ref<EnemyContainer> room, bool asFriends) {
	co_await Seconds(SpawnPlaces::AppearTime);
	for (auto& e : batch) {
		if (!e || !e->IsSpawning) continue; // the end of the room took it along
		if (IsFightOver(room)) {
			e->DestroyOnly();
			continue;
		}
		e->object->SetActive(true);
		e->SpawnEnemyActive();
		if (asFriends) e->ChangeToFriend();
	}
}

void SummonWeapon::OnCreate() {
	if (object->GetInParents<ActorBase>()) Weapon::OnCreate();
	places_.Collect(*object);
	EventManager::StartListening(GameConstant::EVENT_KILL_ENEMY, this,
	    [this](EnemyBase* dead) { std::erase_if(aliveEnemy_, [dead](auto& e) { return !e || e.Get() == dead; }); });
}
void SummonWeapon::OnDisable() {
	Weapon::OnDisable();
	CancelAttack();
}

void SummonWeapon::Attack() {
	PlayAttackFeedback();
	if (isSummoning_) return;
	room_ = object->GetInParents<EnemyContainer>();
	if (!room_) room_ = EnemyContainer::Instance();
	isSummoning_ = !IsFightOver(room_);
	nextSpawnCoolDown_ = startDelay;
	activeTime_ = 0;
	totalSpawnCount_ = 0;
}

bool SummonWeapon::IsFinished() const {
	if (IsFightOver(room_)) return true;
	// activeTime_ runs during startDelay too, so the delay is added: with 30 s and a delay of 1 s
	// the run ends at 31 s.
	return finishType == SpawnerFinishType::ByTime ? activeTime_ >= finishTime + startDelay
	                                               : totalSpawnCount_ >= finishSpawnCount;
}

void SummonWeapon::OnUpdate(float dt) {
	if (!isSummoning_) return;
	activeTime_ += dt;
	nextSpawnCoolDown_ -= dt;
	bool full = AliveEnemyCount() >= limitEnemyNumbers;
	if (full || nextSpawnCoolDown_ <= 0) {
		for (int i = 0; i < onceSpawnCount && !full && !IsFinished(); i++) Spawn();
		// While the limit is reached this starts over in every frame, so once a place comes free a
		// full spawnInterval passes before the next round.
		nextSpawnCoolDown_ = spawnInterval;
	}
	if (IsFinished()) isSummoning_ = false;
}

void SummonWeapon::Spawn() {
	std::vector<Ref<EnemyBase>> batch;
	for (auto& e : places_.Spawn(*room_, enemyData, pointLoopType, spawnRadius, IsDefaultSearchRange)) {
		if (finishType == SpawnerFinishType::ByCount && IsFinished()) break; // the rest of its template stays switched off
		// They count from now on, before they appear, so limit and total include those that still
		// wait in BringSummoned.
		aliveEnemy_.push_back(e);
		batch.push_back(e);
		totalSpawnCount_++;
	}
	world->Run(BringSummoned(std::move(batch), room_, isSummonFriend));
}

void SummonWeapon::CheckAliveEnemy() {
	std::erase_if(aliveEnemy_, [](auto& e) { return !e || (!e->IsActive && !e->IsSpawning); });
}
