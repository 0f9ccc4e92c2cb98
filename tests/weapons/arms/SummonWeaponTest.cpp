/*
 * Drives a summoning altar placed in a fight and counts the enemies standing in the room, both
 * while they are killed off and after the altar itself is destroyed.
 */
#include "game/weapons/arms/SummonWeapon.h"

#include "tests/Fight.h"

namespace {
struct Summoning : testing::Test, Fight {
	Summoning()
	    : Fight({{"Altar.json",
	          R"({"position": [20, 0, 20], "children": {"SpawnPoints": {"children": {"A": {"NewSpawnPoint": {}}}}},
					"SummonWeapon": {"startDelay": 0, "finishType": "ByCount",
					"finishSpawnCount": 4, "limitEnemyNumbers": 2, "enemyData": [{"enemyGo": "Prefabs/AllItem/Enemy/Enemy_SwordMan"}]}})"}}) {
	}
	std::vector<EnemyBase*> Standing() {
		auto all = Room().object->GetAllInChildren<EnemyBase>();
		// Those called but not yet in play, and the dead, are left out.
		std::erase_if(all, [](EnemyBase* e) { return !e->IsActive; });
		return all;
	}
	SummonWeapon& altar = *world.Instantiate("Altar", {Room().object})->GetComponent<SummonWeapon>();
};
} // namespace

TEST_F(Summoning, KillsMakeRoomInEveryActivation) {
	for (int activation = 0; activation < 2; activation++) {
		altar.Attack();
		// Two may stand at once and four end the activation, so two rounds of two use it up
		// exactly. A second activation must count from zero again.
		for (int pair = 0; pair < 2; pair++) {
			Play(3.5f);
			ASSERT_EQ(Standing().size(), 2u) << activation << pair;
			for (EnemyBase* enemy : Standing()) enemy->TakeDamage({.dmg = 9999});
		}
		EXPECT_FALSE(altar.IsSummoning());
	}
}

TEST_F(Summoning, WhoWasCalledAppearsAlthoughTheCallerIsGone) {
	altar.Attack();
	Play(0.1f);
	world.Destroy(altar.object);
	Play(2.5f);
	EXPECT_EQ(Standing().size(), 1u);
}
