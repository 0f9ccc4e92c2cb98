/*
 * Checks the prices, levels and values of genes and talents against small tables written into a
 * temporary folder. Genes writes its configuration in the constructor, while a Talents test has to
 * call Start with its rows before it touches TalentManager. In both, the files are written first
 * and the World is then created over the folder. The tests buy levels through GeneDataControl or
 * TalentManager, or put a saved state directly into the data, and read back values, prices and the
 * stored text.
 */
#include <gtest/gtest.h>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "tests/TempFolder.h"

namespace {
struct Genes : testing::Test {
	Genes() {
		// GoldAdd has three levels of its own and two more from the first promotion, which is what
		// the price tests walk through.
		assets.Write(
		    "Config/GeneData/GeneDataControl.json", R"({"type": "GeneDataControl", "maxGeneLayer": 2, "maxPromoteLayer": 2,
			"unlockGeneLayerPrice": [0, 5], "promoteLayerKeyPrice": [60, 80], "promoteLayerDrugPrice": [2, 6],
			"geneDataList": [
				{"effectType": "GoldAdd", "maxLevel": 3, "effectValue": 25, "showFormat": "f_int", "unlockPrice": [10, 20, 30],
					"promotes": [{"promoteLayer": 1, "addLevel": 2, "unlockPrice": [40, 50]}]},
				{"effectType": "DashCoolDown", "maxLevel": 2, "effectValue": -0.1, "showFormat": "f_float1", "unlockPrice": [1, 2]},
				{"effectType": "UnlockRelease", "unlockPrice": [5]},
				{"effectType": "ChargeTimeReduce", "unlockPrice": [5]}]})");
		world = std::make_unique<World>(World::Options{.assets = {"assets", assets.path}});
	}
	// Declared before the world so that it is destroyed after it: the folder outlives the World
	// that reads from it.
	TempFolder assets;
	std::unique_ptr<World> world;
};
} // namespace

TEST_F(Genes, PromotionsAddLevelsWithPricesOfTheirOwn) {
	const GeneDataBaseSO& gold = *GeneDataControl::GetGeneData(GeneType::GoldAdd);
	EXPECT_EQ(GeneDataControl::GetGeneValue(GeneType::GoldAdd), 0);
	// -1 stands for no next level. Levels 3 and 4 get a price only after the promotion.
	int prices[] = {10, 20, 30, -1, -1};
	for (int level = 0; level < 5; level++) EXPECT_EQ(gold.GetUnlockNextLevelPrice(level), prices[level]);
	for (int i = 0; i < 3; i++) GeneDataControl::UpgradeGene(GeneType::GoldAdd);
	EXPECT_EQ(GeneDataControl::GetGeneValue(GeneType::GoldAdd), 75);
	EXPECT_TRUE(gold.IsMaxLevel(3));
	EXPECT_FALSE(gold.IsPromoteMaxLevel());

	// Layers open in order, so the second is refused while the first is still closed.
	EXPECT_FALSE(GeneDataControl::UnlockLayer(2));
	EXPECT_TRUE(GeneDataControl::UnlockLayer(1));
	EXPECT_FALSE(GeneDataControl::PromoteLayer(1)); // the endless run was never completed
	EndlessGameData::Instance().AddRun(true, 5, 50);
	EXPECT_TRUE(GeneDataControl::PromoteLayer(1));
	// The promotion's prices continue the gene's own list: level 3 costs its first entry, 40, and
	// level 4 its second, 50.
	EXPECT_EQ(gold.GetUnlockNextLevelPrice(3), 40);
	EXPECT_EQ(gold.GetUnlockNextLevelPrice(4), 50);
	for (int i = 0; i < 2; i++) GeneDataControl::UpgradeGene(GeneType::GoldAdd);
	EXPECT_TRUE(gold.IsPromoteMaxLevel());
	// The gene is saved as a number, so reordering the GeneType values would change what existing
	// saves mean. Level 5 is three upgrades before the promotion and two after it.
	EXPECT_EQ(GamePlayerPrefs::GetString("GeneGameData"),
	    R"({"DataKey":"GeneGameData","geneDataList":[{"GeneType":3,"level":5}],"currentGeneLayer":1,"currentPromote":1})");
}

TEST_F(Genes, FasterChargingIsForWhoCanCharge) {
	const GeneDataBaseSO& faster = *GeneDataControl::GetGeneData(GeneType::ChargeTimeReduce);
	EXPECT_FALSE(faster.IsOffered());
	GeneDataControl::UpgradeGene(GeneType::UnlockRelease);
	EXPECT_TRUE(faster.IsOffered());
}

TEST_F(Genes, ValuesAreWrittenWithoutTheirSign) {
	// Two levels of -0.1 make -0.2, shown as 0.2; passing true adds the colour tag.
	EXPECT_EQ(GeneDataControl::GetGeneData(GeneType::DashCoolDown)->GetDescValue(2, true), "<color=#2A40E4>0.2</color>");
	EXPECT_EQ(GeneDataControl::GetGeneData(GeneType::GoldAdd)->GetDescValue(2, false), "50");
	const GeneDataBaseSO& release = *GeneDataControl::GetGeneData(GeneType::UnlockRelease);
	// A gene without a value or a format is described in words, by whether it has a level.
	EXPECT_EQ(release.GetDescValue(0, true), "not learned yet");
	EXPECT_EQ(release.GetDescValue(1, true), "learned");
}

TEST_F(Genes, NegativeNumbersOfADamagedSaveCountAsNone) {
	// A level of -3 must count as 0, so one upgrade leads to 1 and not to -2. A promotion of -5
	// likewise asks the price of the first one.
	GeneGameData::Instance().geneDataList = {{GeneType::GoldAdd, -3}};
	GeneGameData::Instance().currentPromote = -5;
	EXPECT_EQ(GeneDataControl::GetGeneValue(GeneType::GoldAdd), 0);
	EXPECT_EQ(GeneDataControl::GetNextPromotePrice(), std::pair(60, 2));
	GeneDataControl::UpgradeGene(GeneType::GoldAdd);
	EXPECT_EQ(GeneDataControl::GetGeneLevel(GeneType::GoldAdd), 1);
}

namespace {
struct Talents : testing::Test {
	/// Rows of "type, counts at which it is favoured, weight".
	void Start(std::vector<std::array<std::string, 3>> rows) {
		std::string unlock, values;
		// Rows are joined by %-% and columns by %^%, with the type written twice.
		for (auto& [type, times, weight] : rows)
			unlock += (unlock.empty() ? "" : "%-%") + type + "%^%" + type + "%^%" + times + "%^%False%^%%^%%^%" + weight + "%^%0";
		// All fifteen columns hold ten times the level, so any talent at level 10 has the value
		// 100.
		for (int level = 1; level <= 10; level++) {
			values += (values.empty() ? "" : "%-%") + std::to_string(level);
			for (int column = 0; column < 15; column++) values += "%^%" + std::to_string(level * 10);
		}
		assets.Write("tables/TalentUnlockTemplate.txt", unlock);
		assets.Write("tables/TalentTemplate.txt", values);
		world = std::make_unique<World>(World::Options{.assets = {"assets", assets.path}});
	}
	TempFolder assets;
	std::unique_ptr<World> world;
};
} // namespace

TEST_F(Talents, LevelsAboveTheHighestArePaidBackOnce) {
	Start({{"CritRate", "0", "50"}, {"Dodge", "0", "50"}});
	TalentData& data = TalentData::Instance();
	// The table ends at level 10, so three levels are surplus: two of CritRate and one of Dodge.
	// The unknown name adds nothing to the count of 20.
	data.talentDict = {{"CritRate", 12}, {"Dodge", 11}, {"Nonsense", 5}};
	EXPECT_EQ(TalentManager::Instance()->GetTalentCount(), 20);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(GameConstant::ResType::Card), 110 + 111 + 111);
	EXPECT_EQ(TalentManager::GetLevel(TalentType::CritRate), 10);
	EXPECT_EQ(TalentManager::GetValue(TalentType::Dodge), 100);
	EXPECT_EQ(TalentManager::GetValue(TalentType::Lucky), 0);
	EXPECT_EQ(data.talentDict["CritRate"], 12);
	// The stored level is still 12, yet a second refresh must not pay for it again.
	TalentManager::Instance()->RefreshTalentData();
	EXPECT_EQ(GameData::Instance()->GetResourceByType(GameConstant::ResType::Card), 332);
	EXPECT_EQ(TalentManager::GetPrice(0), 100);
	EXPECT_EQ(TalentManager::GetPrice(9), 104);
}

TEST_F(Talents, SomeAreFavouredAtTheirTime) {
	// The counts mean the level about to be gained: Dodge is due at the first, CritRate at the
	// second and third. Lucky's weight of 1000 would otherwise win nearly every draw.
	Start({{"CritRate", "2|||3", "1"}, {"Dodge", "1", "1"}, {"Lucky", "0", "1000"}});
	TalentManager& talents = *TalentManager::Instance();
	std::vector<TalentType> first;
	for (int i = 0; i < 3; i++) {
		first.push_back(talents.GetTalentLevelAdd());
		talents.AddTalentLevel(first.back());
	}
	EXPECT_EQ(first, (std::vector{TalentType::Dodge, TalentType::CritRate, TalentType::CritRate}));
	while (talents.GetTalentCount() < talents.GetMaxTalentCount()) talents.AddTalentLevel(talents.GetTalentLevelAdd());
	// Reaching the maximum with each talent at exactly 10 shows that full ones are no longer
	// drawn.
	for (TalentType type : {TalentType::CritRate, TalentType::Dodge, TalentType::Lucky})
		EXPECT_EQ(TalentManager::GetLevel(type), 10);
}

TEST_F(Talents, ARollSucceedsOnceMoreThanItsPercent) {
	Start({{"TwoEggs", "0", "1"}, {"Lucky", "0", "1"}});
	// Three levels give 30 percent, and the roll succeeds on one percent more: 31 percent of 20000
	// is 6200. The unlearned talent pins that extra percent down, as it still succeeds about 200
	// times instead of never.
	for (int i = 0; i < 3; i++) TalentManager::Instance()->AddTalentLevel(TalentType::TwoEggs);
	int learned = 0, unlearned = 0;
	for (int i = 0; i < 20000; i++) {
		learned += TalentManager::CompareProbability(TalentType::TwoEggs);
		unlearned += TalentManager::CompareProbability(TalentType::Lucky);
	}
	EXPECT_NEAR(learned, 6200, 300);
	EXPECT_NEAR(unlearned, 200, 70);
}
