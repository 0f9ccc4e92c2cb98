#pragma once
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/weapons/Weapon.h"

/// Its attack starts a spawner that brings enemies for a while, or friends of the player. Skills carry it too, without an actor.
class SummonWeapon : public Weapon {
	COMPONENT(SummonWeapon, Weapon)

public:
	bool IsDefaultSearchRange = false;
	float startDelay = 1, spawnInterval = 0.5f; // s
	int onceSpawnCount = 1;
	float spawnRadius = 3; // m
	SpawnPointLoopType pointLoopType = SpawnPointLoopType::Loop;
	std::vector<EnemyData> enemyData;
	SpawnerFinishType finishType = SpawnerFinishType::ByTime;
	int limitEnemyNumbers = 30; // alive at once
	float finishTime = 30; // s
	int finishSpawnCount = 50;
	bool isSummonFriend = false;
	FIELDS(IsDefaultSearchRange, startDelay, spawnInterval, onceSpawnCount, spawnRadius, pointLoopType, enemyData, finishType,
	    limitEnemyNumbers, finishTime, finishSpawnCount, isSummonFriend)
	OPERATIONS(Attack)

	void Attack() override;
	void CancelAttack() override { isSummoning_ = false; }
	bool IsSummoning() const { return isSummoning_; }
	/// Forgets those that are gone.
	void CheckAliveEnemy();
	void ClearAliveEnemy() { aliveEnemy_.clear(); }
	int AliveEnemyCount() const { return int(aliveEnemy_.size()); }

private:
	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	bool IsFinished() const;
	void Spawn();

	SpawnPlaces places_;
	Ref<EnemyContainer> room_;
	std::vector<Ref<EnemyBase>> aliveEnemy_;
	bool isSummoning_ = false;
	int totalSpawnCount_ = 0;
	float activeTime_ = 0, nextSpawnCoolDown_ = 0; // s
};
