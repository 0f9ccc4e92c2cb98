/*
 * Checks which goods a shop offers and how often, by rolling it many times. The fixture joins an
 * ItemShopData to a catalogue that each test fills itself, either with plain items made by Add or
 * with single real ones from the assets. Share measures how often an item comes first, and Missing
 * collects the real goods that are never offered in the present mode. Rolls depend on the shared
 * run as well, on its room number and what it holds, so the fixture and the helpers clear it where
 * that matters.
 */
#include <gtest/gtest.h>

#include <deque>
#include <regex>
#include <set>

#include "engine/app/App.h"
#include "game/data/GameData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"

namespace {
/// A catalogue of the test's own items.
struct ShopRolls : testing::Test {
	ShopRolls() {
		TheRun().ClearItem();
		catalogue.TierDataList = {{.tier = Tier::Common, .baseChance = 1}, {.tier = Tier::Uncommon}};
	}
	ItemDataSO& Add(Tier tier = Tier::Common, bool extra = false) {
		ItemDataSO& item = items.emplace_back();
		item.tier = tier;
		(extra ? catalogue.extraItemDataList : catalogue.itemDataList).push_back(&item);
		return item;
	}
	/// How often an item is the first offer.
	float Share(const ItemDataSO& item) {
		int first = 0;
		for (int i = 0; i < 4000; i++) {
			auto& roll = shop.GetShopItemsList();
			// An empty roll counts as a miss, and the check for it must come before the first
			// offer is read.
			first += !roll.empty() && roll[0] == &item;
		}
		return float(first) / 4000;
	}

	static ItemShopData::Items AllGoods() {
		ItemShopData::Items all = ItemDataControl::Instance()->itemDataList;
		std::ranges::copy(RelicDataControl::Instance()->itemDataList, std::back_inserter(all));
		return all;
	}
	/// The goods that no shop offers beside what is held, to somebody who has all that they build on.
	std::set<std::string> Missing(const ItemDataSO* held = nullptr) {
		std::set<std::string> missing;
		for (const ItemDataSO* item : AllGoods()) {
			TheRun().ClearItem();
			// What the item builds on is handed over first, so that its absence isn't what keeps
			// the item out.
			for (auto& needed : item->PreItemCardList) TheRun().AddItem(needed.Get());
			// An item isn't held beside itself, or a limit on its own copies could make it seem
			// useless.
			if (held && held != item) TheRun().AddItem(held);
			item->Use();
			// The item is alone in the catalogue, so an empty roll means that it is barred and not
			// that another was drawn.
			catalogue.itemDataList = {item};
			if (shop.GetShopItemsList().empty()) missing.insert(item->key());
		}
		return missing;
	}

	World world{{.assets = {AssetsFolder()}, .headless = true, .picture = false}};
	// A deque leaves its elements in place when it grows at the end. The catalogue keeps pointers
	// to them, which a vector would break.
	std::deque<ItemDataSO> items;
	ItemDataControl catalogue;
	// The shop takes the address of the catalogue, so tests can change the lists between rolls.
	ItemShopData shop{&catalogue};
};
} // namespace

TEST_F(ShopRolls, RarityGrowsWithTheRoomsAndIsAThirdBesideItsLike) {
	catalogue.TierDataList.push_back({Tier::Rare, 5, 0.1f, 0.05f, 0.6f});
	Add();
	ItemDataSO& rare = Add(Tier::Rare);
	// By room 10 the rarity has gained four steps: 0.1 + 4 × 0.05 = 0.3. Room 40 is held at 0.6.
	// The tolerance is about three standard deviations of a share from 4000 rolls.
	for (auto [room, chance] : {std::pair(1, 0.1f), {10, 0.3f}, {40, 0.6f}}) {
		TheRun().PartNo = room;
		EXPECT_NEAR(Share(rare), chance, 0.025f) << room;
	}
	shop.currentShopItems = {&rare};
	int again = 0;
	// The run is still in room 40, and a rare item is already on offer, so the chance falls to 0.6
	// / 3 = 0.2, or 800 of 4000.
	for (int i = 0; i < 4000; i++) again += shop.GetItemTier() == Tier::Rare;
	EXPECT_NEAR(again, 800, 90);
}

TEST_F(ShopRolls, LimitsLocksAndTagsBarAndTheExtraPoolFillsUp) {
	ItemDataSO &once = Add(), &locked = Add(), &fiery = Add(), &spare = Add(Tier::Common, true);
	once.limit = 1;
	once.tags = {ItemTag::Fire};
	fiery.NeedPreTag = true;
	fiery.PreTags = {{ItemTag::Fire, 1}};
	shop.lockShopItems = {&locked};
	// The fiery item lacks its tag and the locked one is left out, so the extra pool follows the
	// one that remains.
	EXPECT_EQ(shop.GetShopItemsList(), (ItemShopData::Items{&once, &spare}));
	// This one step does two things: the item reaches its limit of 1 and drops out, and its Fire
	// tag lets the fiery item in.
	TheRun().AddItem(&once);
	EXPECT_EQ(shop.GetShopItemsList(), (ItemShopData::Items{&fiery, &spare}));
}

TEST_F(ShopRolls, ANewRollMayRepeatAnOfferOfTheLast) {
	for (int i = 0; i < 6; i++) Add();
	int repeated = 0;
	// The last roll is kept as a copy, because the shop replaces its current offers with each new
	// roll.
	ItemShopData::Items before = shop.GetShopItemsList();
	for (int roll = 0; roll < 100; roll++) {
		for (const ItemDataSO* offer : shop.GetShopItemsList()) repeated += int(std::ranges::count(before, offer));
		before = shop.currentShopItems;
	}
	// With three offers from six items, each offer was in the last roll with a chance of one half.
	// That makes 1.5 repeats a roll and 150 in a hundred.
	EXPECT_NEAR(repeated, 150, 40) << "each of six is as likely as if it had never been offered";
}

TEST_F(ShopRolls, TheFeatherIsOfferedWithAnyWingAndNeverWithout) {
	auto* feather = world.assets.Load<ItemDataSO>("Config/Item/GooseFeather");
	feather->Use();
	catalogue.itemDataList = {feather};
	catalogue.TierDataList = {{.tier = Tier::Common}, {.tier = Tier::Uncommon, .baseChance = 1}};
	EXPECT_TRUE(shop.GetShopItemsList().empty());
	// Wings and their levels are numbered from 1 without gaps, so the first path that doesn't
	// exist ends each loop.
	for (int wing = 1; world.assets.Exists(WingItemDataSO::PathOf(wing, 1)); wing++)
		for (int level = 1; world.assets.Exists(WingItemDataSO::PathOf(wing, level)); level++) {
			// Clearing leaves one wing held at a time, so each has to bring the feather by itself.
			TheRun().ClearItem();
			TheRun().AddItem(world.assets.Load<WingItemDataSO>(WingItemDataSO::PathOf(wing, level)));
			EXPECT_EQ(shop.GetShopItemsList(), ItemShopData::Items{feather}) << wing << " " << level;
		}
}

TEST_F(ShopRolls, EachModeOffersOnlyWhatCanActThere) {
	using GameConstant::GameType;
	using Names = std::set<std::string>;
	for (GeneType gene : {GeneType::Reborn, GeneType::UnlockRelease}) GeneDataControl::UpgradeGene(gene);
	// A base chance of 1 takes the luck out of the tier, so an empty roll in Missing tells of a
	// bar and not of a bad draw.
	catalogue.TierDataList = {{.tier = Tier::Common}, {.tier = Tier::Legendary, .baseChance = 1}};
	const Names inStages{"Matches", "WaterPistol", "WoolSweater", "MouldyCheese", "IceCubes", "SwirlyLollipop", "CheapShot",
	    "PocketWatch", "SlowCooker", "Beehive", "WaterBalloon", "Thaw", "FreezerBurn", "IceResidue", "HotIce", "Javelin",
	    "BedSheet", "FriendshipBracelet", "SpinningTop", "Gravedigger", "BlindBox_Branch02", "BlindBox_Branch03",
	    "BlindBox_Branch04", "LoudCharm", "TipJar", "AngryCrowd", "SleepyGas", "GlassEnemies", "Sponge"};
	Names beforeTheLastRoom{"CouponBook", "Haggling", "LoyaltyCard", "Receipt", "VowOfPoverty", "WishingWell", "CompostBin",
	    "DustbinLid", "LuckyStar", "Insurance", "Insurance_Branch01", "Insurance_Branch02", "Insurance_Branch03",
	    "Insurance_Branch04", "SpringLoaded", "TrophyShelf"};
	// With one room left, the goods that never act in stages are still missing, and those that
	// need a later room join them.
	beforeTheLastRoom.insert(inStages.begin(), inStages.end());
	struct Case {
		GameType mode;
		Names missing;
		size_t roomsLeft = 6; // of a stage
	};
	for (auto& [mode, expected, roomsLeft] : {Case{GameType::EndlessStage, {"SecondHelping"}},
	         {GameType::Potato, {"SecondHelping", "SecondWind", "Insurance_Branch03"}}, {GameType::MainStageNew, inStages},
	         {GameType::MainStageNew, beforeTheLastRoom, 1}}) {
		GameData::SetCurrentGameType(mode);
		StageControl::Instance()->LoadConfig(1, false);
		while (StageControl::Instance()->LevelParts.size() > roomsLeft) StageControl::Instance()->TakeNextRoom();
		EXPECT_EQ(Missing(), expected) << ToText(mode) << ", " << roomsLeft;
		for (const ItemDataSO* item : AllGoods()) {
			// Finds wordings such as "Each room" or "Every second room", with at most one word
			// between. No text may speak so in the Potato mode.
			bool speaksOfRooms = std::regex_search(item->GetItemDesc(), std::regex("(Each|Every) (\\w+ )?room"));
			EXPECT_FALSE(speaksOfRooms && mode == GameType::Potato) << item->GetItemDesc();
		}
	}
}

TEST_F(ShopRolls, WhatSomethingHeldHasMadeUselessIsNotOffered) {
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	for (GeneType gene : {GeneType::Reborn, GeneType::UnlockRelease}) GeneDataControl::UpgradeGene(gene);
	// Beside the Whetstone nothing may be missing, not even SecondHelping, which the mode test
	// finds missing in this same mode without this unlock.
	BuilderGameData::Instance().Unlock(BuilderItemType::BattleDropHeart);
	catalogue.TierDataList = {{.tier = Tier::Common}, {.tier = Tier::Legendary, .baseChance = 1}};
	struct {
		const char* held;
		std::set<std::string> useless;
	} cases[] = {
	    {"Item/Whetstone", {}},
	    {"Item/BumperCar", {"GhostDash"}},
	    {"Item/SuperWeapon_Branch10", {"SuperWeapon_Branch08", "SuperWeapon_Branch09"}},
	    {"Relic/LoneWolf", {"Megaphone", "NameTags", "SwissKnife", "Uniforms"}},
	    {"Relic/VowOfPoverty",
	        {"TipJar", "Receipt", "LoyaltyCard", "CompostBin", "LuckyStar", "Capitalism", "Insurance", "Insurance_Branch01",
	            "Insurance_Branch02", "Insurance_Branch03", "Insurance_Branch04", "DustbinLid", "AngryCrowd"}},
	};
	for (auto& [held, useless] : cases)
		EXPECT_EQ(Missing(world.assets.Load<ItemDataSO>(std::string("Config/") + held)), useless) << held;
}

TEST_F(ShopRolls, WhoCannotSwallowFindsDroppingsOnlyBehindTheGoose) {
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	DifficultDataControl::SetDifficult(DifficultType::NoPossess, 1);
	catalogue.TierDataList = {{.tier = Tier::Common}, {.tier = Tier::Legendary, .baseChance = 1}};
	for (const ItemDataSO* held : {(const ItemDataSO*)nullptr, ItemDataControl::Instance()->GetItemData("GoldenGoose")}) {
		std::set<std::string> missing = Missing(held);
		// With nothing held both must be missing, and with the goose held neither may be.
		for (const char* fedByThem : {"CompostBin", "IronStomach"}) EXPECT_EQ(missing.contains(fedByThem), !held) << fedByThem;
	}
}

TEST_F(ShopRolls, SkillCardsComeFromTheSecondVisitByTheirWeights) {
	for (int i = 0; i < 3; i++) Add();
	ItemDataSO &light = Add(Tier::Legendary), &heavy = Add(Tier::Legendary);
	// Their tier has no entry in this catalogue's tier list, so they have to come in as skill
	// cards and not by a roll for rarity.
	light.IsEffectCard = heavy.IsEffectCard = true;
	heavy.EffectCardWeight = 300;
	shop.OpenShopCalculate();
	shop.AddEffectCardChance();
	EXPECT_EQ(Share(heavy), 0);
	shop.OpenShopCalculate();
	// On the second visit a card comes first in half of the rolls, and the weight of 300 gives the
	// heavy one three quarters of those: 0.375.
	EXPECT_NEAR(Share(heavy), 0.5f * 0.75f, 0.025f);
	TheRun().AddItem(&light);
	TheRun().AddItem(&light);
	// Two cards are now held, and after that not even the other card is offered.
	EXPECT_EQ(Share(heavy), 0);
}

TEST_F(ShopRolls, TheTagThatIsHeldMostIsFavoured) {
	ItemDataSO& icy = Add();
	icy.tags = {ItemTag::Ice};
	for (int i = 0; i < 9; i++) Add();
	for (int i = 0; i < 7; i++) TheRun().AddItem(&icy);
	// A quarter of the rolls goes to the favoured tag, which one item has. The rest is shared
	// evenly by ten: 0.25 + 0.075 = 0.325.
	EXPECT_NEAR(Share(icy), 0.25f + 0.75f * 0.1f, 0.025f);
}
