#include "game/core/PoolManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "tests/Started.h"

// The next chapter is loaded without a loading screen, which would have emptied the pool.
TEST(PooledEnemy, FromTheSceneBeforeCanBeSwallowed) {
	TempFolder saves;
	Started game(saves, "samples/fight");
	auto take = [&] {
		game.Play(1);
		return PoolManager::CreatePool("Prefabs/AllItem/Enemy/Enemy_Rascal", game.world.Find<EnemyContainer>()->object);
	};
	Ref<SceneObject> first = take();
	PoolManager::RecycleObj(first);
	game.world.LoadScene("samples/fight");
	SceneObject* again = take();
	ASSERT_EQ(again, first.Get());

	auto* enemy = again->GetInChildren<EnemyBase>();
	enemy->SpawnEnemyActive();
	ASSERT_TRUE(enemy->PrepareControl(nullptr));
	game.Play(0.5f);
	EXPECT_TRUE(enemy->instancePlayerGo);
}
