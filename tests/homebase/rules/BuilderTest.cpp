/*
 * Checks the rules behind buildings, skins and the slime farm without any screen. Most tests
 * change the player's progress through AddRun or Unlock and then ask BuilderDataControl,
 * SkillControl or GameData what follows from it. The fixture gives each test a fresh world with
 * the assets and an EventManager. The last test does without it and looks at pairs and nests on a
 * bare world.
 */
#include <gtest/gtest.h>

#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/farm/rules/MergeGameData.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/skills/rules/SkillControl.h"

using enum BuilderItemType;

namespace {
struct Builder : testing::Test {
	// The world is a member, so it is ready before this body runs. The unlock test listens through
	// the EventManager that it finds there.
	Builder() { world.Create("bus")->AddComponent<EventManager>(); }
	World world{{.assets = {"assets"}}};
};
} // namespace

TEST_F(Builder, WhatIsFreeUnlocksAfterARun) {
	std::vector<BuilderItemType> unlocked;
	EXPECT_TRUE(BuilderDataControl::IsUnlock(BuildingRocket));
	EXPECT_FALSE(BuilderDataControl::IsUnlock(BuildingMerge));
	EventManager::StartListening(
	    GameConstant::EVENT_BUILDING_UNLOCK, world.Find<EventManager>(), [&](BuilderItemType type) { unlocked.push_back(type); });
	EndlessGameData::Instance().AddRun(false, 1, 3);
	BuilderDataControl::CheckAutoUnlock();
	EXPECT_TRUE(BuilderDataControl::IsUnlock(BuildingMerge) && BuilderDataControl::IsUnlock(TabMerge));
	EXPECT_EQ(std::count(unlocked.begin(), unlocked.end(), BuildingMerge), 1);
	// A second check finds nothing new and must not announce the building again, so the count
	// stays at 1.
	BuilderDataControl::CheckAutoUnlock();
	EXPECT_EQ(std::count(unlocked.begin(), unlocked.end(), BuildingMerge), 1);
}

TEST_F(Builder, ItemsAreNewUntilTheyAreSeen) {
	EXPECT_FALSE(BuilderDataControl::IsNew(BattleSleepBag)); // its condition fails
	EndlessGameData::Instance().AddRun(true, 5, 60);
	EXPECT_TRUE(BuilderDataControl::IsNew(BattleSleepBag));
	EXPECT_TRUE(BuilderDataControl::IsNewByBigType(BuilderDataControl::BigType::Battle));
	// Only shown items are marked as seen. The check that follows therefore also proves that a
	// hidden one can't keep the whole group new.
	for (BuilderItemType type : BuilderDataControl::GetItemsByBigType(BuilderDataControl::BigType::Battle))
		if (!BuilderDataControl::GetItemByKey(type).hideItem) BuilderDataControl::SetOld(type);
	EXPECT_FALSE(BuilderDataControl::IsNewByBigType(BuilderDataControl::BigType::Battle));
	EXPECT_EQ(BuilderDataControl::GetValue(BattleSleepBag), 0);
	BuilderGameData::Instance().Unlock(BattleSleepBag);
	EXPECT_FLOAT_EQ(BuilderDataControl::GetValue(BattleSleepBag), 0.1f);

	// What can be bought stands before what is there, and that before the rest.
	int last = 0;
	// States may repeat or rise along the list but not fall.
	for (BuilderItemType type : BuilderDataControl::GetItemsByBigType(BuilderDataControl::BigType::Battle)) {
		int state = BuilderDataControl::GetStatePriority(BuilderDataControl::IsUnlock(type), BuilderDataControl::CanUnlock(type));
		EXPECT_GE(state, last);
		last = state;
	}
	// As last starts at 0, this also shows that the loop wasn't empty.
	EXPECT_EQ(last, 3);
}

TEST_F(Builder, PartnerSlotsFollowTheHighestOne) {
	EXPECT_EQ(SkillControl::GetMaxHostageSlimeSlotNumber(), 1);
	// Slot 4 is unlocked on its own and the answer jumps from 1 to 4: the highest slot counts, not
	// the number of unlocks.
	BuilderGameData::Instance().Unlock(SlimeSlot4);
	EXPECT_EQ(SkillControl::GetMaxHostageSlimeSlotNumber(), 4);
}

TEST_F(Builder, BuiltSkinsBelongToThePlayer) {
	GameData& owned = *GameData::Instance();
	BuilderGameData::Instance().Unlock(MergeWing); // the loft, no wing
	EXPECT_FALSE(owned.IsWingSkinUnlock(3));
	BuilderGameData::Instance().Unlock(MergeWing2);
	BuilderGameData::Instance().Unlock(MergeSkin3);
	// The number of an item is not the number of its skin: MergeWing2 and MergeSkin3 bring wing 3
	// and slime skin 116.
	EXPECT_TRUE(owned.IsWingSkinUnlock(3) && owned.IsSlimeSkinUnlock(116));
	EXPECT_FALSE(owned.IsSlimeSkinUnlock(117));
}

TEST_F(Builder, SkinLevelsAreKeptByKindAndNumber) {
	SkinGameData& levels = SkinGameData::Instance();
	EXPECT_EQ(levels.GetSkinLevel(SkinType::Wing, 2), 1);
	levels.SetSkinLevel(SkinType::Wing, 2, 2);
	// Writing the same kind and number again replaces the entry. After four writes in this test
	// the list still holds one.
	levels.SetSkinLevel(SkinType::Wing, 2, 3);
	EXPECT_EQ(levels.GetSkinLevel(SkinType::Wing, 2), 3);
	EXPECT_EQ(levels.GetSkinLevel(SkinType::Slime, 2), 1);
	// A saved level is brought into range when it is read: 99 counts as 3, -4 as 1.
	for (auto [saved, counts] : {std::pair(99, 3), {-4, 1}}) {
		levels.SetSkinLevel(SkinType::Wing, 2, saved);
		EXPECT_EQ(levels.GetSkinLevel(SkinType::Wing, 2), counts) << "its wing must have such a level";
	}
	EXPECT_EQ(levels.skinDataList.size(), 1u);
	EXPECT_EQ(SkinDataConfigSO::Instance()->GetVipSkinDamageBonusStr(2), "7.50%");
	EXPECT_EQ(SkinDataConfigSO::Instance()->GetVipSkinDamageBonusStr(5), "20%");
	EXPECT_EQ(SkinDataConfigSO::Instance()->GetSkinData(SkinType::Wing, 99).skinId, 0);
}

TEST(SlimeList, KnowsPairsAndNests) {
	World world({});
	MergeGameData farm = MergeGameData::LoadData("MergeGameData");
	struct {
		std::vector<int> levels;
		bool canPair;
	} cases[] = {{{3, 1, 3}, true}, {{1, 2, 3}, false}, {{}, false}};
	for (auto& c : cases) {
		farm.slimeLevelList = c.levels;
		EXPECT_EQ(farm.CanPair(), c.canPair);
	}
	// Replacing a nest that isn't there adds it. Replacing nest 1 later puts it behind nest 2, and
	// removing the unknown nest 9 changes nothing.
	farm.ReplaceNestData({1, 2, *DateTime::Parse("12/18/2026 09:05:07")});
	farm.AddNestData({2, 4, *DateTime::Parse("12/18/2026 10:00:00")});
	farm.ReplaceNestData({1, 3, *DateTime::Parse("12/19/2026 09:05:07")});
	farm.RemoveNestData(9);
	// No save is called before this load, so the edits must have written themselves.
	MergeGameData again = MergeGameData::LoadData("MergeGameData");
	ASSERT_EQ(again.hatchingEggDatas.size(), 2u);
	EXPECT_EQ(again.hatchingEggDatas[0].nestNo, 2);
	EXPECT_EQ(again.hatchingEggDatas[1].bornDateTime, farm.hatchingEggDatas[1].bornDateTime);
	EXPECT_NE(GamePlayerPrefs::GetString("MergeGameData").find(R"("bornDateTime":"12/19/2026 09:05:07")"), std::string::npos);
}
