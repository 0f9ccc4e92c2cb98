/*
 * Feeds waves of enemies into a room, at most one enemy per cooldown. Taking a wave unrolls its
 * entries into a shuffled waiting list; each check takes the front one and starts a task that
 * shows an effect, waits a second and then creates the enemy. The wave flags follow the waiting
 * list, so enemies may still be on their way when a wave counts as empty; pending_ counts those.
 */
#include "game/enemies/spawning/EnemySpawn.h"

#include <algorithm>

#include "game/core/EventManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/weapons/Hits.h"

REGISTER_COMPONENT(SpawnPoint)
REGISTER_COMPONENT(EnemySpawn)

std::vector<EnemyData> OneWaveEnemy::Expand() const {
	std::vector<EnemyData> all;
	for (const EnemySpawnData& some : oneWaveEnemys)
		for (int i = 0; i < some.count; i++) all.push_back({.enemyGo = some.enemy, .level = some.level});
	return all;
}

Vec3 SpawnPoint::GetRandomPoint() const {
	Vec2 off = world->random.InDisc() * radius;
	return place_ + Vec3(off.x, 0, off.y);
}

void EnemySpawn::OnCreate() {
	for (SpawnPoint* point : object->GetAllInChildren<SpawnPoint>()) points_.push_back(point);
}
int EnemySpawn::GetTotalSpawnCount() const {
	int count = 0;
	for (const OneWaveEnemy& wave : enemyWaves) count += int(wave.Expand().size());
	return count;
}

bool EnemySpawn::SetNewWave() {
	// With two waves, the third call sets IsAllEmpty and returns false.
	IsAllEmpty = IsAllEmpty || wavesTaken_ == enemyWaves.size();
	if (IsAllEmpty) return false;
	const OneWaveEnemy& wave = enemyWaves[wavesTaken_++];
	waiting_ = wave.Expand();
	world->random.Shuffle(waiting_);
	world->random.Shuffle(points_);
	CurrentWaveEmpty = false;
	HaveNextWave = wavesTaken_ < enemyWaves.size();
	EventManager::TriggerEvent(GameConstant::EVENT_SPAWN_NEW_WAVE, wave);
	return true;
}
void EnemySpawn::NewWaveCheck() {
	if (CurrentWaveEmpty) SetNewWave();
}
void EnemySpawn::ClearAllWave() {
	StopAllTasks();
	// The stopped tasks no longer reach their own decrement.
	pending_ = 0;
	waiting_.clear();
	IsAllEmpty = CurrentWaveEmpty = true;
	HaveNextWave = false;
}

void EnemySpawn::CheckAndSpawn() {
	if (world->time.realNow - lastSpawnTime_ <= spawnCoolTime) return;
	if (waiting_.empty())
		CurrentWaveEmpty = true;
	else
		SpawnEnemy();
}
void EnemySpawn::SpawnEnemy() {
	// Bring takes its data by value, so the entry can be erased while the task waits.
	Run(Bring(waiting_.front()));
	waiting_.erase(waiting_.begin());
	lastSpawnTime_ = world->time.realNow;
}

Task EnemySpawn::Bring(EnemyData data) {
	std::erase(points_, nullptr);
	if (points_.empty() || data.enemyGo.empty()) co_return;
	Pose place{points_.front()->GetRandomPoint()};
	// Points are used in turn, in the order that SetNewWave shuffled.
	std::rotate(points_.begin(), points_.begin() + 1, points_.end());
	ShowEffect("Effect/Prefabs/Enemy_Spawn_Hit_once", place);
	pending_++;
	co_await Seconds(1);
	pending_--;
	SceneObject* made = world->Instantiate(data.enemyGo, {object->Parent(), place});
	auto* enemy = made ? made->GetInChildren<EnemyBase>() : nullptr;
	if (!enemy) co_return;
	enemy->InitSpawnEnemy(data.level, false);
	enemy->SpawnEnemyActive();
}
