#pragma once
#include "engine/core/World.h"

class EnemyBase;
class EnemyContainer;

/// What a spawner may bring.
struct EnemyData {
	AssetPath enemyGo; // path of its template
	int level = 1;
	bool isAdEnemy = false, isSupport = false;
	FIELDS(enemyGo, level, isAdEnemy, isSupport)
};

/// A place where enemies appear.
class NewSpawnPoint : public Component {
	COMPONENT(NewSpawnPoint, Component)
};

ENUM(SpawnPointLoopType, Loop, Random, Yoyo)
ENUM(SpawnerFinishType, ByTime, ByCount)

/// The places at which a spawner brings enemies: the children of its child "SpawnPoints".
class SpawnPlaces {
public:
	static constexpr float AppearTime = 1; // s from the puff to the fight

	void Collect(const SceneObject& spawner);
	/// Takes one of the kinds from the pool to the floor around the next point. Its enemies wait, switched off, behind a puff.
	std::vector<Ref<EnemyBase>> Spawn(EnemyContainer& room, const std::vector<EnemyData>& kinds, SpawnPointLoopType order,
	    float radius, bool isDefaultSearchRange);

private:
	SceneObject* Next(SpawnPointLoopType order);
	std::vector<Ref<SceneObject>> points_;
	size_t yoyoIndex_ = 0;
};

/// Brings enemies in batches until its time or number is up, and then starts the spawners below its child "Child". They
/// appear around the children of its child "SpawnPoints".
class EnemyNewSpawner : public Component {
	COMPONENT(EnemyNewSpawner, Component)

public:
	bool IsBossSpawner = false, IsDefaultSearchRange = false;
	bool IsSupportSpawner = false; // doesn't hold the room open
	float startDelay = 1, spawnInterval = 0.5f; // s
	int onceSpawnCount = 1;
	float spawnRadius = 3; // m
	SpawnPointLoopType pointLoopType = SpawnPointLoopType::Loop;
	std::vector<EnemyData> enemyData;
	SpawnerFinishType finishType = SpawnerFinishType::ByTime;
	int limitEnemyNumbers = 30; // alive at once
	float finishTime = 30; // s
	int finishSpawnCount = 50;
	FIELDS(IsBossSpawner, IsDefaultSearchRange, IsSupportSpawner, startDelay, spawnInterval, onceSpawnCount, spawnRadius,
	    pointLoopType, enemyData, finishType, limitEnemyNumbers, finishTime, finishSpawnCount)
	OPERATIONS(Active)

	bool IsActive = false;
	virtual void Active();
	std::string Flaw() const override;

protected:
	void OnCreate() override { Init(); }
	void OnUpdate(float dt) override;

private:
	void Init();
	void InActive();
	void CheckFinish();
	void Spawn();
	Task Bring(std::vector<Ref<EnemyBase>> batch, int number);
	bool IsRoomOver() const;
	bool HasEnough() const { return finishType == SpawnerFinishType::ByCount && totalSpawnCount_ >= finishSpawnCount; }

	int totalSpawnCount_ = 0, leftInBatch_ = 0;
	int lastBatch_ = 0, calledOffBatch_ = 0; // batches are numbered from 1
	float activeTime_ = 0, nextSpawnCoolDown_ = 0;
	std::vector<Ref<EnemyBase>> aliveEnemy_;
	SpawnPlaces places_;
	std::vector<Ref<EnemyNewSpawner>> childSpawners_;
	Ref<EnemyContainer> room_;
	bool isInit_ = false;
};

/// Only comes when the player chose more enemies.
class EnemyPressureSpawner : public EnemyNewSpawner {
	COMPONENT(EnemyPressureSpawner, EnemyNewSpawner)

public:
	int DifficultEnemyAddLevel = 1;
	FIELDS(DifficultEnemyAddLevel)
	void Active() override;
};

/// Starts the spawner above it when the player walks in.
class EnemyNewSpawnerTrigger : public Component {
	COMPONENT(EnemyNewSpawnerTrigger, Component)
	void OnCreate() override;
	void OnTriggerEnter(Collider& other) override;
};
