/*
 * Checks the texts of a weapon, the memory of its use, and the random choice of loot. The weapons
 * and pools are built here by hand, so texts and chances can be compared with known values. For
 * loot, OnLoad has to run after the pools are filled, because it prepares them for the draws.
 */
#include "game/data/WeaponData.h"

#include <gtest/gtest.h>

#include "game/data/tables/StringTemplate.h"

using LootObject = GameConstant::LootObject;

/// How often each kind comes out of a thousand draws.
template <class Draw>
static std::map<LootObject, int> CountOf(Draw&& draw) {
	std::map<LootObject, int> counts;
	for (int i = 0; i < 1000; i++) counts[draw()]++;
	return counts;
}

TEST(WeaponData, DescriptionsGrowWithTheLevel) {
	World world({});
	ConfigManager::Initialize();
	// In this text "%^%" parts a key from its value and "%-%" parts the rows. The card description
	// is left out on purpose of the rows, so the key itself comes back for it.
	std::string table = "Weapon:Pistol%^%Pop";
	for (int i = 1; i <= 5; i++) table += "%-%WeaponDescSteam:Pistol0" + std::to_string(i) + "%^%L" + std::to_string(i);
	StringTemplate::SetSerializeCsv(table);
	WeaponDataSO pistol;
	pistol.weaponType = LootObject::Pistol;
	EXPECT_EQ(pistol.GetItemName(), "Pop");
	EXPECT_EQ(pistol.GetItemDesc(), "WeaponCardDesc:Pistol");
	EXPECT_EQ(pistol.GetCurrentLevelDesc(2), "*L1\n*L2");
	// The next level is added in colour below those already reached. At 0 it stands alone, and at
	// 5 there is none to add.
	EXPECT_EQ(pistol.GetDescWithNextLevel(0), "<color=#0D8518>+L1</color>");
	EXPECT_EQ(pistol.GetDescWithNextLevel(2), "*L1\n*L2\n<color=#0D8518>+L3</color>");
	EXPECT_EQ(pistol.GetDescWithNextLevel(5), "*L1\n*L2\n*L3\n*L4\n*L5");
	EXPECT_EQ(pistol.GetDetailLevelDesc(1), "*L1\n*???\n*???\n*???\n*???");
	EXPECT_EQ(WeaponDataSO::None()->GetItemName() + WeaponDataSO::None()->GetDescWithNextLevel(1), "");
}

TEST(WeaponData, UseIsRememberedUpwards) {
	World world({});
	WeaponDataSO pistol;
	pistol.weaponType = LootObject::Pistol;
	EXPECT_FALSE(pistol.IsUsed() || pistol.IsNewItem());
	pistol.Use(4);
	pistol.Use(3);
	EXPECT_EQ(pistol.GetMaxUseLevel(), 4);
	// Use makes a weapon new, and it stays so until SetItemOld is called.
	EXPECT_TRUE(pistol.IsNewItem());
	pistol.SetItemOld();
	EXPECT_FALSE(pistol.IsNewItem());
}

TEST(WeaponData, PoolsHoldThoseBeforeThem) {
	World world({});
	SmallWeaponSO loot;
	loot.slotLootPools = {{{{LootObject::Pistol, 10}}}, {{{LootObject::SMG, 5}}}};
	loot.levelLootPools = {{1, {{LootObject::None, 50}, {LootObject::Pistol, 10}}}, {10, {{LootObject::SMG, 30}}}};
	loot.levelDropWeaponRatio = 0;
	loot.OnLoad();
	auto slot = [&](int level) { return CountOf([&] { return loot.GetRandomLootBySlotLevel(level); }); };
	EXPECT_EQ(slot(1), (std::map<LootObject, int>{{LootObject::Pistol, 1000}}));
	EXPECT_NEAR(slot(2)[LootObject::SMG], 267, 60); // 4 of 15

	auto stage = [&](int level, bool noEmpty, bool free, std::vector<LootObject> held) {
		return CountOf([&] { return loot.GetRandomLootByStageLevel(level, noEmpty, free, held); });
	};
	// Level 7 hasn't reached the pool of level 10, so only the first pool counts. Asking for no
	// empty draw leaves out None, and the pistol is all that remains.
	EXPECT_EQ(stage(7, true, true, {}), (std::map<LootObject, int>{{LootObject::Pistol, 1000}})) << "guaranteed";
	EXPECT_EQ(stage(7, true, false, {}), (std::map<LootObject, int>{{LootObject::None, 1000}})) << "no place, no luck";
	// Without None the weights are 10 for the pistol and 30 for the SMG, so the pistol comes in 10
	// of 40 draws.
	EXPECT_NEAR(stage(10, true, true, {})[LootObject::Pistol], 250, 70);
	EXPECT_LT(stage(10, true, true, {LootObject::Pistol})[LootObject::Pistol], 210) << "half as likely when it is held";
	loot.levelDropWeaponRatio = 1;
	EXPECT_LT(stage(10, false, false, {LootObject::SMG})[LootObject::SMG], 30) << "without a place its weight in hand counts, 0";
}
