#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Animator;
class MainSceneEnemy;
class MainSceneGril;

/// A place where attackers appear, or to which they walk.
class MainSceneSpawnPoint : public Component {
	COMPONENT(MainSceneSpawnPoint, Component)

public:
	int i_UnlockLevel = 1; // the lowest level of the crazy stage at which it is walked to
	FIELDS(i_UnlockLevel)
};

/// The chest that a boss leaves. It opens when the player comes, pours out what it holds, and goes. Who doesn't wait for that
/// gets the rest at once.
class MainSceneChestTrigger : public Component {
	COMPONENT(MainSceneChestTrigger, Component)

public:
	int Sugar = 0, Diamond = 0;
	int OwedSugar = 0; // of it, what the save owes the player already
	int batch = 0; // whose boss left it
	Event<> ED_OnTrigger; // it has opened
	bool IsTriggered() const { return isTriggered_; }

	/// The save names another chest from now on, and owes what this one holds.
	void Owe();
	void Triggered();
	/// Its clip calls this when the lid is up.
	void ChestOpened();
	OPERATIONS(Triggered, ChestOpened)

private:
	Needed<Animator> animator;
	FIELDS(animator)

	void OnDisable() override;
	Task OpenAni(GameConstant::LootObject kind, int& left);
	Task Vanish();
	bool isTriggered_ = false, isOpen_ = false;
};

/// What both spawners of the front share: their places, and the beat at which they spawn.
class FrontSpawner : public Component {
	COMPONENT(FrontSpawner, Component)

public:
	CLASS_ENUM(SpawnPointLoopType, Loop, Random, Yoyo)
	void Active() { isSpawning_ = true; }
	void InActive() { isSpawning_ = false; }
	OPERATIONS(Active, InActive)

protected:
	float spawnInterval = 0.5f; // s
	int onceSpawnCount = 1;
	float spawnRadius = 3; // m around a point
	SpawnPointLoopType pointLoopType = SpawnPointLoopType::Loop;
	Needed<SceneObject> SpawnPoints, TargetPoints; // with MainSceneSpawnPoints below them
	Needed<SceneObject> tran_Enemy; // parent of all who are spawned
	Needed<SceneObject> tran_WinTarget; // where runners are safe
	FIELDS(spawnInterval, onceSpawnCount, spawnRadius, pointLoopType, SpawnPoints, TargetPoints, tran_Enemy, tran_WinTarget)

	/// False, with a message, when there is nowhere to spawn or to go.
	bool InitSpawnPoints();
	/// The places of the markers that are open at the crazy stage's level.
	static std::vector<Vec3> OpenPoints(const SceneObject& holder);
	/// Near the point whose turn it is.
	Vec3 NextSpawnPlace();
	Vec3 Around(Vec3 point) const;

	std::vector<Vec3> targetPoints_;
	float nextSpawnCoolDown_ = 0; // s
	bool isSpawning_ = false;

private:
	std::vector<Vec3> spawnPoints_;
	size_t turn_ = 0;
};

/// Sends the attackers, batch after batch: so many of them, then a boss, who leaves a chest. A batch goes on at the next visit
/// where it stopped. While any tower is loaded, runners dare the way to the base too.
class EnemyMainBase : public FrontSpawner {
	COMPONENT(EnemyMainBase, FrontSpawner)

public:
	struct BatchData {
		int i_BatchEnemyCount = 1;
		std::vector<Asset<Template>> enemys;
		Asset<Template> boss;
		FIELDS(i_BatchEnemyCount, enemys, boss)
	};

	/// The boss of an outsider batch is up; his fall raises the crazy stage's level.
	bool OutsideDefenseActive() const { return b_OutsideDefenseActive_; }
	/// The batches that one bar shows: from after the last outsider batch up to the next.
	std::vector<int> GetAllBathIndex(int batch) const;
	int GetNeedKillEnemy(int batch) const { return RowOf(batch).i_BatchEnemyCount; }

private:
	std::vector<BatchData> batchDatas;
	int batch_NoRepetition = 15; // later batches go round through the rows after these
	std::vector<int> outsiderBaths; // up to i_OutsiderMaxBath; from there on at intervals
	int i_OutsiderMaxBath = 0, i_OutsiderIntervals = 1;
	Needed<SceneObject> BossSpawnPoint, BossTargetPoints;
	Asset<Template> mainSceneChestTrigger, sceneGril;
	float spawnGidrInterval = 0.5f; // s between runners
	int i_MaxGirlCount = 500; // a day
	FIELDS(batchDatas, batch_NoRepetition, outsiderBaths, i_OutsiderMaxBath, i_OutsiderIntervals, BossSpawnPoint,
	    BossTargetPoints, mainSceneChestTrigger, sceneGril, spawnGidrInterval, i_MaxGirlCount)

	void OnStart() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void Begin();
	void InitBatch();
	bool IsOutsider(int batch) const;
	const BatchData& RowOf(int batch) const;
	GameConstant::RoleType BossOf(int batch) const;
	void UpdateKillEnemy() const;

	MainSceneEnemy* Spawn(const Asset<Template>& kind, Vec3 place, const std::vector<Vec3>& targets);
	void KeepInStock(SceneObject& body);
	void SpawnAttacker();
	void SpawnBoss(float hpP);
	void OnEnemyKill(MainSceneEnemy& enemy);
	void OnBossKill(MainSceneEnemy& boss);
	void CreateCheat(int batch, Vec3 place);
	void CreateGirl();

	std::vector<Ref<MainSceneEnemy>> aliveEnemy_;
	std::vector<Ref<SceneObject>> stock_; // all attackers, alive or in the pool, by when they were last spawned
	std::vector<Ref<MainSceneGril>> runners_;
	std::vector<Ref<MainSceneChestTrigger>> chests_; // oldest first
	int batch_ = 1, kills_ = 0;
	int passedKills_ = 0, spanKills_ = 1; // of the bar's earlier batches, and of all its batches
	float nextGirlSpawnCoolDown_ = 0; // s
	float addCoin_ = 0; // diamonds owed, or paid ahead: less than one
	bool started_ = false, b_OutsideDefenseActive_ = false;
};

/// Now and then sends a runner with an attacker at her heels. The next pair waits until she is safe and he is dead.
class RunGirlMainBase : public FrontSpawner {
	COMPONENT(RunGirlMainBase, FrontSpawner)

	int limitEnemyNumbers = 1; // pairs at once
	Asset<Template> go_Model; // a pair
	FIELDS(limitEnemyNumbers, go_Model)

	void OnStart() override { isSpawning_ = InitSpawnPoints(); }
	void OnUpdate(float dt) override;
	void Spawn();

	std::vector<Ref<SceneObject>> pairs_;
};
