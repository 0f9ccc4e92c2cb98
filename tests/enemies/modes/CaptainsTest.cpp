/*
 * Kills 25 captains one after another and checks that each shows a health bar when hurt and leaves
 * one box. The boxes stay in the world, so their number must equal that of the fallen.
 */
#include "game/flow/loot/Pickups.h"
#include "game/ui/hud/HudUI.h"
#include "tests/enemies/Dummies.h"

TEST(Captains, EachShowsHisHealthAndLeavesTheBoxThatHeCarries) {
	Dummies fight;
	GameData::SetCurrentGameType(GameType::CrazyStage);
	for (int fallen = 1; fallen <= 25; fallen++) {
		SceneObject* root =
		    fight.world.Instantiate("Prefabs/AllItem/Enemy/Captains/SwordMan", {fight.Room().object, Pose{{0, 0, 15}}});
		EnemyBase& captain = *root->GetInChildren<EnemyBase>();
		fight.Play(0.3f);
		captain.OnActive();
		captain.TakeDamage({.dmg = 1});
		EXPECT_TRUE(captain.hudUI->object->Find("Hp")->IsActive());
		Dummies::Kill(captain);
		fight.Play(0.1f);
		EXPECT_EQ(fight.world.FindAll<LootCardBox>().size(), size_t(fallen));
	}
}
