/*
 * Guards constants against a change that would break what lies outside the code. Layer numbers are
 * compared with the table in the assets, a few enum values and lists are pinned, and display names
 * are checked.
 */
#include "game/core/GameConstant.h"

#include <gtest/gtest.h>

#include "engine/core/World.h"

using namespace GameConstant;

TEST(GameConstant, LayerNumbersAreThoseOfTheLayerTable) {
	World w({.assets = {"assets"}});
	std::pair<const char*, int> layers[] = {
	    {"Default", LayerMask_Default},
	    {"Ground", LayerMask_Ground},
	    {"Player", LayerMask_Player},
	    {"Rubbish", LayerMask_Rubbish},
	    {"Wall", LayerMask_Wall},
	    {"Enemy", LayerMask_Enemy},
	    {"Weapon", LayerMask_Weapon},
	    {"Obstacle", LayerMask_Obstacle},
	    {"HypnotizedEnemy", LayerMask_HypnotizedEnemy},
	    {"Ragdoll", LayerMask_Ragdoll},
	    {"Hidden", LayerMask_Hidden},
	    {"Breakable", LayerMask_Breakable},
	    {"Shatter", LayerMask_Shatter},
	    {"ShatterActive", LayerMask_ShatterActive},
	    {"Collect", LayerMask_Collect},
	    {"Shield", LayerMask_Shield},
	    {"UIModel", LayerMask_UIModel},
	    {"Attacker", LayerMask_Attacker},
	    {"Loot", LayerMask_Loot},
	    {"Trigger", LayerMask_Trigger},
	};
	// Despite their names, the LayerMask constants are layer numbers and not bit masks.
	for (auto& [name, number] : layers) EXPECT_EQ(w.LayerNumber(name), number) << name;
	EXPECT_EQ(w.LayerMeets(LayerMask_Hidden), 0u);
	// The shift is done before the &, so this picks the Enemy bit out of the layers that Player
	// meets.
	EXPECT_TRUE(w.LayerMeets(LayerMask_Player) >> LayerMask_Enemy & 1);
	EXPECT_EQ(w.errorCount, 0);
}

TEST(GameConstant, ValuesThatSavesAndDataRelyOn) {
	// A value inserted earlier in an enum would shift the ones after it, and these checks would
	// then fail.
	EXPECT_EQ(int(RoleType::ThornSlime), 77);
	EXPECT_EQ(int(RoleType::Magician), 108);
	EXPECT_EQ(int(ResType::None), 15);
	EXPECT_EQ(int(LootObject::Darts), 120);
	EXPECT_EQ(int(PropType::ResistantHypnotized), 208);
	EXPECT_EQ(
	    std::vector(ResObject.begin(), ResObject.end()), (std::vector{LootObject::Coin, LootObject::Diamond, LootObject::Card}));
	EXPECT_EQ(WeaponObject.size(), 21u);
}

TEST(GameConstant, DisplayNames) {
	EXPECT_EQ(GetDisplayName(RoleType::Goobin), "史莱姆");
	EXPECT_EQ(GetDisplayName(LootObject::Coin), "Coin");
	EXPECT_EQ(GetDisplayName(LootObject::BuffMaxHp), "血量提升");
	EXPECT_EQ(GetDisplayName(PropType::GoldRate), "金币倍率");
	// A value without a name falls back to its digits.
	EXPECT_EQ(GetDisplayName(RoleType(500)), "500");
}
