#pragma once
#include "game/enemies/spawning/EnemyNewSpawner.h"

/// So many of one enemy.
struct EnemySpawnData {
	AssetPath enemy; // path of its template
	int level = 1, count = 1;
	FIELDS(enemy, level, count)
};
/// A wave, or what a boss summons at once.
struct OneWaveEnemy {
	std::vector<EnemySpawnData> oneWaveEnemys;
	FIELDS(oneWaveEnemys)

	/// One entry for each enemy, in order.
	std::vector<EnemyData> Expand() const;
};

/// Enemies appear around where it stood at its start.
class SpawnPoint : public Component {
	COMPONENT(SpawnPoint, Component)

public:
	float radius = 3; // m
	FIELDS(radius)

	Vec3 GetRandomPoint() const;

private:
	void OnStart() override { place_ = object->Position(); }
	Vec3 place_{0, 0, 0};
};

/// Works through a list of waves, one enemy at a time, at the spawn points below it. It does nothing by itself: whoever
/// wants the waves calls `CheckAndSpawn` and `NewWaveCheck` in each frame.
class EnemySpawn : public Component {
	COMPONENT(EnemySpawn, Component)

public:
	std::vector<OneWaveEnemy> enemyWaves;
	float spawnCoolTime = 1; // real s between two enemies
	FIELDS(enemyWaves, spawnCoolTime)

	bool CurrentWaveEmpty = false, HaveNextWave = false, IsAllEmpty = false;
	/// Somebody's puff is showing.
	bool IsSpawning() const { return pending_ > 0; }

	/// False when there is none left.
	bool SetNewWave();
	/// Takes the next wave when this one has run out.
	void NewWaveCheck();
	/// Brings the wave's next enemy when it is time to.
	void CheckAndSpawn();
	/// One more, beside the waves.
	void SpawnSupportEnemy(const std::string& path) { Run(Bring({.enemyGo = path})); }
	int GetTotalSpawnCount() const;
	/// The room is over: nobody comes any more.
	void ClearAllWave();

private:
	void OnCreate() override;
	void OnDisable() override { pending_ = 0; }
	void SpawnEnemy();
	Task Bring(EnemyData enemy);

	std::vector<EnemyData> waiting_;
	std::vector<Ref<SpawnPoint>> points_; // the next one first
	size_t wavesTaken_ = 0;
	double lastSpawnTime_ = 0; // real s
	int pending_ = 0;
};
