/*
 * Drives a spawner by hand through three waves, once to the end and once cut short.
 */
#include "game/enemies/spawning/EnemySpawn.h"

#include "tests/Fight.h"

TEST(EnemySpawn, WorksThroughItsWavesWhenDrivenAndBringsNobodyAfterItsEnd) {
	for (bool cutShort : {false, true}) {
		Fight fight({{"Test/Waves.json", R"({"EnemySpawn": {"spawnCoolTime": 0.3, "enemyWaves": [
			{"oneWaveEnemys": [{"enemy": "Prefabs/AllItem/Enemy/Enemy_Zombie", "count": 3}, {"count": -1}]},
			{}, {"oneWaveEnemys": [{"enemy": "Prefabs/AllItem/Enemy/Enemy_SwordMan"}]}]},
			"children": {"Far": {"position": [0, 0, 25], "SpawnPoint": {}}}})"}});
		auto& waves = *fight.world.Instantiate("Test/Waves", {fight.Room().object})->GetComponent<EnemySpawn>();
		// Three zombies and one swordsman: the count of -1 adds nothing instead of taking one
		// away, and the empty wave adds none.
		EXPECT_EQ(waves.GetTotalSpawnCount(), 4);
		auto drive = [&] {
			waves.CheckAndSpawn();
			waves.NewWaveCheck();
			return waves.IsAllEmpty;
		};
		fight.Play(0.1f);
		// The whole run must finish within 5 s, the other must still be unfinished when it is cut
		// at 0.9 s.
		EXPECT_NE(fight.PlayUntil(drive, cutShort ? 0.9f : 5), cutShort);
		if (cutShort) waves.ClearAllWave();
		fight.Play(1.1f);
		EXPECT_EQ(fight.Room().aliveEnemyList.size(), cutShort ? 0u : 4u);
		EXPECT_FALSE(waves.IsSpawning() || waves.HaveNextWave);
	}
}
