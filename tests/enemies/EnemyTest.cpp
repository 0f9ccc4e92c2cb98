#include "tests/Fight.h"

TEST(Enemy, FindsThePlayerAndHurtsHim) {
	Fight fight;
	fight.Add("SoldierGun", {0, 0, 8});
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Slime().CurrentHp < fight.Slime().MaxHp; }));
}
