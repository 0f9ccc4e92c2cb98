// What the shipped tables and tuning must agree on among themselves.
#include <gtest/gtest.h>

#include "game/data/GameConfig.h"
#include "game/data/Gotcha.h"
#include "game/data/WeaponData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StageTables.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/IapManager.h"

namespace {
// Runs each test against the real assets folder. The check happens twice: in the test body, and
// again in TearDown for anything the tables complained about on the way.
class DataContent : public testing::Test {
protected:
	World world{{.assets = {"assets"}}};
	// An error logged while a table was loaded or asked fails the test too, even when the
	// expectations in its body held.
	void TearDown() override { EXPECT_EQ(world.errors, std::vector<std::string>()); }
	/// The keys of texts that are missing.
	static std::string Missing(const std::vector<std::string>& keys) {
		// Collects the keys instead of stopping at the first, so that comparing the result with ""
		// prints all the gaps of one run together.
		std::string missing;
		for (auto& key : keys)
			if (!StringTemplate::Tem(key)) missing += key + " ";
		return missing;
	}
};
} // namespace

TEST_F(DataContent, TheStoreSellsWhatItsTablesName) {
	// A set drops repeated ids, so two products with the same id make it smaller than the table.
	std::set<std::string> ids;
	for (auto& product : ShopTemplate::Dic()) ids.insert(product->id);
	EXPECT_EQ(ids.size(), ShopTemplate::Dic().size());
	for (auto& product : ShopTemplate::Dic()) {
		// The field is a comma-separated list of product ids. Empty pieces are allowed, which lets
		// a product exclude nothing.
		for (auto other : TableField::Cut(product->connect, ","))
			EXPECT_TRUE(other.empty() || ids.count(std::string(other))) << product->key << " excludes " << other;
		EXPECT_TRUE(product->connectKey.empty() || IapTemplate::Tem("rewards_" + product->connectKey)) << product->key;
	}
	for (auto& offer : IapResTemplate::Dic()) {
		// Comparing two truths checks both directions: an offer bought with "iap" must name a
		// product, and an offer bought otherwise must not.
		EXPECT_EQ(offer->buyType == "iap", ShopTemplate::Tem(offer->buyIapKey) != nullptr) << offer->key;
		EXPECT_GT(offer->resNumber, 0) << offer->key;
	}
	for (auto& perk : IapTemplate::Dic()) EXPECT_TRUE(FromText<VipType>(perk->key)) << perk->key;
}

TEST_F(DataContent, GrowthHasNoGaps) {
	for (int level = 1; level <= 10; level++) EXPECT_TRUE(TalentTemplate::Tem(level));
	for (auto& talent : TalentUnlockTemplate::Dic()) {
		EXPECT_GT(TalentTemplate::Tem(1)->ValueOf(talent->en_TalentType), 0) << talent->key;
		EXPECT_GT(talent->Probability, 0) << talent->key;
	}
	int collectRangeLevel = 1; // every merge level that raises it needs its row
	for (auto& slime : SlimeLevelTemplate::Dic())
		collectRangeLevel += int(std::count(slime->skill.begin(), slime->skill.end(), SkillType::CollectRange));
	// Only the highest level that can be reached is looked up. Counting starts at 1, so three
	// CollectRange skills over all rows ask for row 4.
	EXPECT_TRUE(PlayerPropTemplate::Tem(PropType::CollectRange, collectRangeLevel));
	for (auto& task : TaskTemplate::Dic()) EXPECT_GT(task->taskNumber, 0) << task->key;
	// A negative value marks the end of the upgrades, so it must stand in the last row and nowhere
	// before it. With rows 1 to 3, only row 3 may be negative. Keys have to be numbers, since stoi
	// throws on other text.
	for (auto grade : {&MainEnemyUpgradeTemplate::TowerA, &MainEnemyUpgradeTemplate::Bullet})
		for (auto& row : MainEnemyUpgradeTemplate::Dic())
			EXPECT_EQ((*row).*grade < 0, !MainEnemyUpgradeTemplate::Tem(std::stoi(row->key) + 1)) << row->key;
}

TEST_F(DataContent, EverythingHasAName) {
	std::vector<std::string> keys;
	// The key of a prize is a four-letter kind and a number. Cutting off the kind turns "wing2"
	// into "wingName2" and "skin2" into "slimeName2".
	for (auto pool : AllOf<GotchaDataSo::GotchaPoolType>())
		for (auto& item : GotchaDataSo::Instance()->PoolOf(pool))
			keys.push_back((item.itemKey[0] == 'w' ? "wingName" : "slimeName") + item.itemKey.substr(4));
	for (auto& exchange : GotchaDataSo::Instance()->exchangeDataList) {
		keys.push_back("ResName:" + ToText(exchange.toResType));
		keys.push_back("ResSource:" + ToText(exchange.fromResType));
	}
	// An item without a price shows no resource, so only those with a price above 0 need the text.
	for (auto item : AllOf<BuilderItemType>())
		if (auto [type, price] = BuilderDataControl::GetItemByKey(item).unlockRes; price > 0)
			keys.push_back("ResSource:" + ToText(type));
	for (auto& reward : PressureRewardsTemplate::Dic()) keys.push_back("FirstKillTip:" + ToText(reward->resType));
	EXPECT_EQ(Missing(keys), "");
}

TEST_F(DataContent, CompanionsDropOnlyWhatTheCatalogueKnows) {
	auto known = [](GameConstant::LootObject type) {
		return WeaponDataControl::Instance()->GetWeaponDataByType(type) != nullptr;
	};
	const SmallWeaponSO& loot = *SmallWeaponSO::Instance();
	for (auto type : loot.lootWeapons) EXPECT_TRUE(known(type));
	for (auto& pool : loot.slotLootPools)
		for (auto& entry : pool.lootWeapons) EXPECT_TRUE(known(entry.lootObject));
	// Unlike the slot pools above, these may hold None, which stands for a draw that yields
	// nothing.
	for (auto& pool : loot.levelLootPools)
		for (auto& entry : pool.lootWeapons)
			EXPECT_TRUE(entry.lootObject == GameConstant::LootObject::None || known(entry.lootObject));
}

TEST_F(DataContent, ABuffHasAValueAtEachOfItsFiveLevels) {
	const GameConfig& config = *GameConfig::Instance();
	EXPECT_EQ(config.DailyRewardConfigs.size(), 7u);
	EXPECT_EQ(config.buffDataList.size(), GameConstant::BuffObject.size());
	for (auto& buff : config.buffDataList) EXPECT_EQ(buff.ratioValue.size(), 5u) << ToText(buff.buffObject);
	// "builder" is the one reward that needs no drop entry; any other name must be found in the
	// tuning.
	for (auto& stage : StageTemplate::Dic())
		EXPECT_TRUE(stage->reward == "builder" || config.FindRewardDrop(stage->reward)) << stage->key;
}
