/*
 * Checks the rules of a run around its items: their texts, prices and unlocking, what a save
 * brings back, what a new run starts with, and what the flip shop and the weapon shop deal.
 * RunTest loads the real assets and clears the run, so most tests look up goods by key in the
 * catalogues and some build an item of their own. Genes, difficulty and game type are set through
 * their own classes and change what the run answers afterwards. Where a call should pass without
 * complaint, the test reads the world's error count.
 */
#include <gtest/gtest.h>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/run/rules/SideCatalogues.h"
#include "game/skills/rules/GeneDataControl.h"
#include "tests/RunGold.h"

using GameConstant::GameType;
using GameConstant::ResType;

namespace {
// The world is declared before the run because members are made in that order, and the constructor
// body clears the run once both exist.
struct RunTest : testing::Test {
	RunTest() { run.ClearItem(); }
	World world{{.assets = {"assets"}}};
	PlayerGameState& run = *PlayerGameState::Instance();
	// Gives null for a key that isn't among the items, which callers use to tell items from
	// relics.
	const ItemDataSO* Item(const char* key) { return ItemDataControl::Instance()->GetItemData(key); }
};
} // namespace

TEST(ItemText, ValuesAreWrittenAsTheirFormatSays) {
	using Format = EffectData::ShowFormat;
	struct {
		float value;
		Format format;
		std::string text;
	} cases[] = {
	    {0.15f, Format::f_percent, "00D1FF>15%"},
	    {0.125f, Format::f_percent, "00D1FF>12.5%"},
	    {-0.1f, Format::f_percent, "FF5B47>-10%"},
	    {0.0005f, Format::f_percent2, "00D1FF>0.05%"},
	    {-3, Format::f_int, "FF5B47>3"},
	    {0, Format::f_int, "FF5B47>0"},
	    {1.25f, Format::f_float1, "00D1FF>1.3"},
	    {1.25f, Format::f_float2, "00D1FF>1.25"},
	};
	for (auto& c : cases) {
		EffectData e;
		e.effectValue = c.value;
		e.showFormat = c.format;
		EXPECT_EQ(e.GetDescValue(), "<color=#" + c.text + "</color>");
	}
}

TEST_F(RunTest, ANumberIsBlueWhenItHelpsThePlayerWhateverItsSign) {
	// The sign alone can't decide the colour here: -15% is blue for SleepyGas but red for
	// HeavyCrown, and 20% is red for AngryCrowd.
	for (auto [key, number] : {std::pair{"SleepyGas", "00D1FF>-15%"}, {"MolassesRain", "00D1FF>-15%"},
	         {"AngryCrowd", "FF5B47>20%"}, {"GlassEnemies", "00D1FF>-20%"}, {"WishingWell", "FF5B47>15%"},
	         {"Haggling", "00D1FF>-30%"}, {"HeavyCrown", "FF5B47>-15%"}}) {
		const ItemDataSO* item = Item(key);
		std::string text = (item ? item : RelicDataControl::Instance()->GetItemData(key))->GetItemDesc();
		EXPECT_NE(text.find(number), text.npos) << text;
	}
}

TEST_F(RunTest, PricesFollowTheDiscountsThatAreHeld) {
	ItemDataSO ware, discount;
	ware.price = 10;
	discount.effects.resize(2);
	discount.effects[0].effectType = ItemEffectType::EffectShopDiscount;
	discount.effects[1].effectType = ItemEffectType::EffectShopPrice;
	struct {
		float discount, dearer;
		int price;
	} cases[] = {{0, 0, 10}, {0.25f, 0, 8}, {-2, 0, 20}, {1.5f, 0, 0}, {0, 0.5f, 15}, {0.1f, 0.1f, 10}};
	for (auto& c : cases) {
		discount.effects[0].effectValue = c.discount;
		discount.effects[1].effectValue = c.dearer;
		// Without this the item would be held once more in each round and its discounts would add
		// up.
		run.ClearItem();
		run.AddItem(&discount);
		EXPECT_EQ(ware.GetPrice(), c.price) << c.discount << " " << c.dearer;
	}
}

TEST_F(RunTest, ItemsUnlockByWhatWasFinished) {
	ItemDataSO item;
	item.maxZone = 2;
	item.finishTheZoneCount = 3;
	// The item asks for three finished runs, so it has to be locked before each of them, also
	// after the second, and open after the third.
	for (int runs = 0; runs < 3; runs++) {
		EXPECT_FALSE(item.IsUnlock());
		EndlessGameData::Instance().AddRun(false, 3, 20);
	}
	EXPECT_TRUE(item.IsUnlock());
	EXPECT_FALSE(item.IsUsed());
	EXPECT_TRUE(item.IsNewItem());
	run.AddItem(&item);
	item.SetItemOld();
	EXPECT_TRUE(item.IsUsed());
	EXPECT_FALSE(item.IsNewItem());
}

TEST_F(RunTest, GoldComesWithAnItemAlsoInAResumedRun) {
	ItemDataSO loan;
	loan.effects.resize(1);
	loan.effects[0].effectType = ItemEffectType::EffectInitCoin;
	loan.effects[0].effectValue = 12.2f;
	run.AddItem(&loan);
	// The gold is rounded up, 12.2 to 13, for each copy by itself: two give 26 and not 25.
	EXPECT_EQ(RunGold(), 13);
	run.IsLoadingGame = true;
	run.AddItem(&loan);
	EXPECT_EQ(RunGold(), 26);
}

TEST_F(RunTest, ASavedRunIsRestoredWithoutWhatNobodyKnows) {
	// The unknown key is passed over without an error. SuperGlue appears under both values of the
	// flag, and both entries end up as copies of the same relic, so its count is 2.
	run.LoadItems({{"Whetstone", false, 2}, {"Nonsense", true, 1}, {"SuperGlue", true, 1}, {"SuperGlue", false, 1}});
	EXPECT_EQ(run.GetItemCount(Item("Whetstone")), 2);
	EXPECT_EQ(run.GetItemCount(RelicDataControl::Instance()->GetItemData("SuperGlue")), 2);
	EXPECT_EQ(world.errorCount, 0);
}

TEST_F(RunTest, LastingEffectsSurviveInASave) {
	run.AddItem(Item("Snowball"));
	for (int i = 0; i < 3; i++) {
		// The condition fires once a frame, so without a new frame the three kills would count as
		// one.
		world.Frame(0);
		run.TriggerCondition(ConditionType::OnEnemyKill, 0);
	}
	// Text and count are taken before the run is cleared, since clearing empties the list that
	// they come from.
	std::string saved = ToJsonText(run.GetTriggeredEffects().at(0).entry);
	int count = run.GetTriggeredEffects().at(0).count;
	run.ClearItem();
	EffectData restored;
	EXPECT_TRUE(FromJsonText(restored, saved, "save"));
	run.TriggerEffect(restored, count);
	// Three kills at 0.005 each make 0.015, so the count has to come back together with the
	// effect.
	EXPECT_FLOAT_EQ(run.GetEffectValue(ItemEffectType::StatDamageBonus), 0.015f);
	world.Frame(0);
	run.AddItem(Item("Snowball"));
	run.TriggerCondition(ConditionType::OnEnemyKill, 0); // it is the same effect, so the limit goes on
	// The kill after loading joins the restored entry and makes its count 4. If the restored
	// effect weren't recognised as equal to the item's, there would be two entries, each with a
	// limit of its own.
	ASSERT_EQ(run.GetTriggeredEffects().size(), 1u);
	EXPECT_EQ(run.GetTriggeredEffects()[0].count, 4);
}

// Whatever an item adds, it takes back: gaining and losing everything leaves nothing behind.
TEST_F(RunTest, AllItemsComeAndGo) {
	// This is a copy, so adding the relics leaves the catalogue's own list as it was.
	std::vector<const ItemDataSO*> all = ItemDataControl::Instance()->itemDataList;
	for (auto* relic : RelicDataControl::Instance()->itemDataList) all.push_back(relic);
	EXPECT_GE(all.size(), 80u);
	for (int copy = 0; copy < 2; copy++)
		for (auto* item : all) run.AddItem(item);
	// The states are switched on while everything is held and stay on during the removal, so the
	// items must also take back what they added through an active state.
	for (ConditionType c : AllOf<ConditionType>())
		if (ToText(c).starts_with("When")) run.SetWhenConditionState(c, true);
	for (int copy = 0; copy < 2; copy++)
		for (auto* item : all) run.RemoveItem(item);
	for (ItemEffectType type : AllOf<ItemEffectType>()) {
		EXPECT_EQ(run.GetEffectCount(type), 0) << ToText(type);
		// An exact zero is asked for, so not even a rounding error of the sums may remain.
		EXPECT_EQ(run.GetEffectValue(type), 0) << ToText(type);
	}
	for (ItemTag tag : AllOf<ItemTag>()) EXPECT_FALSE(run.HaveTag(tag)) << ToText(tag);
	EXPECT_TRUE(run.ItemDicts.empty() && run.effectCardList.empty());
	EXPECT_EQ(world.errorCount, 0);
}

TEST_F(RunTest, ANewRunKeepsNothingButWhatTheGenesGive) {
	for (GeneType gene : {GeneType::GoldAdd, GeneType::GoldAdd, GeneType::RefreshSkillCount}) GeneDataControl::UpgradeGene(gene);
	const ConsumeItemDataSO& snack = *ConsumeItemDataControl::Instance()->GetItemData("GummyBear");
	// From here to the lock, each step leaves something in the run that one of the checks after
	// ClearItem looks for.
	run.AddConsumeItem(&snack);
	EXPECT_FLOAT_EQ(run.GetEffectValue(snack.effectType), snack.effectValue);
	for (const char* key : {"BankLoan", "Snowball", "Meteorite"}) run.AddItem(Item(key));
	run.TriggerCondition(ConditionType::OnEnemyKill, 0);
	run.AddWeapon({}, nullptr, 1);
	run.ChangeMechCount(2);
	run.PartActive();
	run.Reborn();
	run.LockItem(Item("Whetstone"));

	run.ClearItem();
	// The two steps of GoldAdd give 50 gold and the one of RefreshSkillCount a free refresh. Genes
	// outlast the clearing, so their gifts are handed out again.
	EXPECT_EQ(RunGold(), 50);
	EXPECT_EQ(run.freeRefreshItemCount, 1);
	for (ItemEffectType type : AllOf<ItemEffectType>()) EXPECT_FALSE(run.HaveEffect(type)) << ToText(type);
	for (ItemTag tag : AllOf<ItemTag>()) EXPECT_FALSE(run.HaveTag(tag)) << ToText(tag);
	EXPECT_EQ(run.PartNo + run.rebornCount + run.GetMechCount() + run.GetHostageSlimeCount(), 0);
	EXPECT_TRUE(run.ItemDicts.empty() && run.effectCardList.empty() && run.ConsumeItemList.empty());
	EXPECT_TRUE(run.GetTriggeredEffects().empty() && run.itemShopData.lockShopItems.empty());
	EXPECT_EQ(&run.itemShopData.Catalogue(), ItemDataControl::Instance());
}

TEST_F(RunTest, InsurancePaysASecondOfPlayIntoTheRoom) {
	int paid = 0;
	run.OnPartInsurance.Add([&] { paid++; });
	run.PartActive();
	// Each round plays 40 frames of 0.02, or 0.8 seconds. The first falls short of a second, the
	// paused one adds nothing, the third reaches 1.6 and pays, and the fourth shows that a room
	// pays once.
	for (auto [scale, expected] : {std::pair(1.f, 0), {0.f, 0}, {1.f, 1}, {1.f, 1}}) {
		world.time.scale = scale;
		for (int frame = 0; frame < 40; frame++) world.Frame(0.02f);
		EXPECT_EQ(paid, expected);
	}
}

TEST_F(RunTest, TheFlipShopDealsOneFeast) {
	for (int visit = 0; visit < 20; visit++) {
		auto deal = run.GetConsumeItemList();
		std::set<const ConsumeItemDataSO*> different(deal.begin(), deal.end());
		// A set drops repeats, so a card dealt twice would bring the size below six.
		EXPECT_EQ(different.size(), 6u);
		EXPECT_EQ(
		    std::count_if(deal.begin(), deal.end(), [](auto* c) { return c->tier == ConsumeItemDataSO::ConsumeTier::Legendary; }),
		    1);
	}
}

TEST_F(RunTest, TheFlipShopDealsNothingThatThePlayerCannotDo) {
	auto isDealt = [&](std::string_view key) {
		// The deals are random, so one without the card proves little. Sixty without it are taken
		// to mean that it is barred.
		for (int visit = 0; visit < 60; visit++)
			for (auto* card : run.GetConsumeItemList())
				if (card->key == key) return true;
		return false;
	};
	EXPECT_FALSE(isDealt("EnergyBar"));
	GeneDataControl::UpgradeGene(GeneType::UnlockRelease);
	EXPECT_TRUE(isDealt("EnergyBar"));
	GameData::SetCurrentGameType(GameType::EndlessStage);
	EXPECT_TRUE(isDealt("ChewingGum"));
	DifficultDataControl::SetDifficult(DifficultType::NoPossess, 1);
	EXPECT_FALSE(isDealt("ChewingGum"));
}

TEST_F(RunTest, PartnersKeepTheirPlaceWithoutAWeapon) {
	auto* weapons = WeaponDataControl::Instance();
	const WeaponDataSO *gun = &weapons->weaponDataList[0], *other = &weapons->weaponDataList[1];
	for (auto* weapon : {gun, gun, other}) run.AddWeapon({}, weapon, 1);
	run.AddWeapon({}, nullptr, 1);
	EXPECT_EQ(run.GetWeaponTypeCount(), 2);
	EXPECT_EQ(run.GetMaxCountWeapon(), 2);
	EXPECT_EQ(run.GetHostageSlimeCount(), 4);
	// This takes the weapon but not its partner: there are still four partners, and the largest
	// group shrinks from two to one. RemoveHostageSlime below takes a partner as well.
	run.RemoveWeapon(nullptr); // the first of them
	EXPECT_EQ(run.GetHostageSlimeCount(), 4);
	EXPECT_EQ(run.GetMaxCountWeapon(), 1);
	run.RemoveHostageSlime(nullptr);
	EXPECT_EQ(run.GetHostageSlimeCount(), 3);
}

TEST_F(RunTest, SavedPartnersAreChecked) {
	std::vector<std::pair<int, int>> back; // slime level, weapon level
	run.OnLoadPartner.Add([&](int slime, const WeaponDataSO* weapon, int level) {
		// The weapon is followed without a check, so a partner without one must still be reported
		// with weapon data, whose type is then None.
		back.emplace_back(slime, weapon->weaponType == GameConstant::LootObject::None ? 0 : level);
	});
	auto gun = WeaponDataControl::Instance()->weaponDataList[0].weaponType;
	auto none = GameConstant::LootObject::None;
	// Levels are brought into range instead of refused: weapon level 99 becomes 5 and slime level
	// -1 becomes 1.
	run.LoadWeapons({3, -1, 2}, {gun, none, gun}, {99, 1, 2});
	EXPECT_EQ(back, (std::vector<std::pair<int, int>>{{3, 5}, {1, 0}, {2, 2}}));
	EXPECT_EQ(world.errorCount, 0);
	// The three lists differ in length, and this must pass without an error.
	run.LoadWeapons({1, 1}, {GameConstant::LootObject::Heart}, {1, 1, 1}); // a broken save
	EXPECT_EQ(world.errorCount, 0);
	back.clear();
	run.AddItem(RelicDataControl::Instance()->GetItemData("LoneWolf")); // no more weapons
	// The partner comes back, but the saved gun is withheld because of the relic.
	run.LoadWeapons({1}, {gun}, {3});
	EXPECT_EQ(back, (std::vector<std::pair<int, int>>{{1, 0}}));
}

TEST_F(RunTest, WeaponOffersAreDifferentAndFallBackToCommonerOnes) {
	for (auto [stage, tier] : {std::pair(2, Tier::Rare), {3, Tier::Legendary}}) { // no legendary one is unlocked before
		GamePlayerPrefs::SetInt("NewStageLevel", stage);
		const WeaponDataSO* best = run.GetWeaponItemByTire(Tier::Legendary);
		EXPECT_TRUE(best && best->tier == tier) << stage;
	}
	for (int visit = 0; visit < 30; visit++) {
		auto offers = run.GetShopWeaponList();
		EXPECT_EQ(std::set<const WeaponDataSO*>(offers.begin(), offers.end()).size(), 3u);
	}
	TierData tier{Tier::Rare, 3, 0.1f, 0.02f, 0.3f};
	// Room 10 adds six steps of 0.02 to the base of 0.1. Room 3 adds none, and room 30 is held at
	// the most allowed, 0.3.
	EXPECT_FLOAT_EQ(tier.Chance(10, 0), 0.22f);
	EXPECT_FLOAT_EQ(tier.Chance(3, 0), 0.1f);
	EXPECT_FLOAT_EQ(tier.Chance(30, 0), 0.3f);
	// The bonus multiplies after that bound: 0.3 × 1.5 = 0.45 goes beyond it.
	for (auto [room, chance] : {std::pair(3, 0.15f), {30, 0.45f}}) EXPECT_FLOAT_EQ(tier.Chance(room, 0.5f), chance) << room;
}

TEST_F(RunTest, RevivesComeFromGenesAndRewards) {
	EXPECT_FALSE(run.CanReborn());
	run.AddTempRebornCount(); // without the gene there is nothing to win back
	EXPECT_EQ(run.GetTotalRebornCount(), 0);
	for (int i = 0; i < 2; i++) GeneDataControl::UpgradeGene(GeneType::Reborn);
	EXPECT_EQ(run.GetTotalRebornCount(), 2);
	EXPECT_FALSE(run.CanAddRebornCount());
	run.AddItem(Item("SecondWind"));
	run.Reborn();
	EXPECT_TRUE(run.HaveEffect(ItemEffectType::StatDamageBonus));
	// One revive is spent, so the first call gives it back. The second has nothing to give back
	// and can't lift the number above the two from the genes.
	run.AddTempRebornCount();
	run.AddTempRebornCount();
	EXPECT_EQ(run.GetLeftRebornCount(), 2);
	for (int i = 0; i < 2; i++) run.Reborn();
	EXPECT_FALSE(run.CanReborn());

	GameData::SetCurrentGameType(GameType::Potato);
	EXPECT_EQ(run.GetTotalRebornCount(), 1);
	GameData::SetCurrentGameType(GameType::EndlessStage);
	DifficultDataControl::SetDifficult(DifficultType::RebornReduce, 3);
	EXPECT_EQ(run.GetTotalRebornCount(), 1);
}
