/*
 * Answers the farm's questions from tables that are loaded once and checked by OnLoad. Most
 * lookups go through FarmRow, which turns a missing level into a row of zeros, so callers need no
 * null check. The random picks draw on the current world's generator. Hatching times and the
 * house's rows also depend on the player's perks, purchases and buildings, which are read anew at
 * each call.
 */
#include "game/farm/rules/MergeResCreateSO.h"

#include <algorithm>
#include <cmath>

#include "game/data/GameData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/IapManager.h"

REGISTER_DATA_ASSET(MergeResCreateSO)

static constexpr int FullWeight = 100;
static constexpr float HatchBonus = 0.5f; // of the usual speed, from the perk and from the heating lamp

template <class Row>
static const Row& FarmRow(const std::vector<Row>& rows, int Row::* key, int value) {
	static const Row Zeros;
	auto row = std::ranges::find(rows, value, key);
	return row == rows.end() ? Zeros : *row;
}
static Random& FarmChance() { return World::Current()->random; }

MergeResCreateSO* MergeResCreateSO::Instance() { return &OneAsset<MergeResCreateSO>("Config/MergeResConfig"); }

// Rewards start at level 2, since they are for a new best slime, and egg rows at the level where
// laying begins. House levels must run from 1 without gaps, as many as there are rows.
void MergeResCreateSO::OnLoad() {
	auto expectOneEach = [this](const char* list, const auto& rows, auto key, int first, int last) {
		for (int level = first; level <= last; level++)
			if (std::ranges::count(rows, level, key) != 1)
				Fault(std::string(list) + " needs exactly one row for level " + std::to_string(level));
	};
	expectOneEach("mergeResList", mergeResList, &MergeResData::slimeLevel, 1, MaxSlimeLevel);
	expectOneEach("levelRewardDatas", levelRewardDatas, &LevelRewardData::topLevel, 2, MaxSlimeLevel);
	expectOneEach("SlimeEggDatas", SlimeEggDatas, &SlimeEggData::topLevel, StartMergeLevel, MaxSlimeLevel);
	expectOneEach(
	    "MergeBuildingUpgrades", MergeBuildingUpgrades, &MergeBuildingUpgrade::buildLevel, 1, int(MergeBuildingUpgrades.size()));
}

// ---- Slimes and droppings

const MergeResCreateSO::MergeResData& MergeResCreateSO::GetResData(int slimeLevel) const {
	return FarmRow(mergeResList, &MergeResData::slimeLevel, slimeLevel);
}
// Going from best level 3 to 5 adds up the rows for 4 and 5, so a jump over a level loses nothing.
// The list is empty if the new level is not above the old.
std::vector<MergeResCreateSO::LevelReward> MergeResCreateSO::RewardsUpTo(int newTop, int oldTop) const {
	std::vector<LevelReward> sums;
	for (int level = oldTop + 1; level <= newTop; level++)
		for (const LevelReward& reward : FarmRow(levelRewardDatas, &LevelRewardData::topLevel, level).levelRewardList) {
			auto sum = std::ranges::find(sums, reward.resType, &LevelReward::resType);
			if (sum == sums.end()) sum = sums.insert(sum, {reward.resType, 0});
			sum->resCount += reward.resCount;
		}
	return sums;
}
int MergeResCreateSO::GetMaxShitCount(int topLevel) const {
	// Halves go to the even number in the default rounding mode: 0.5 for each of 5 levels plus 10
	// is 12.5, which gives 12.
	return int(std::nearbyint(mergeShitRatio * float(topLevel) + float(mergeShitBaseCount)));
}
float MergeResCreateSO::GetNextWaitTime() const {
	return FarmChance().Range(createIntervalTimeRange.x, createIntervalTimeRange.y);
}
float MergeResCreateSO::GetNextOfflineWaitTime() const {
	return FarmChance().Range(offLineCreateIntervalTimeRange.x, offLineCreateIntervalTimeRange.y);
}
bool MergeResCreateSO::CheckRandomCreate(int slimeLevel) const {
	return FarmChance().Int(0, FullWeight) <= GetResData(slimeLevel).weight;
}

std::optional<int> MergeResCreateSO::PickRandomShit(const std::vector<int>& slimeLevels) const {
	int total = 0;
	for (int level : slimeLevels) total += GetResData(level).weight;
	// A total below 100 widens the roll by 100, which leaves room for no dropping. Weights 10 and
	// 20 give a roll from 0 to 129: 15 falls to the second slime, and 30 or more to none. From a
	// total of 100 on, some slime is picked.
	int roll = FarmChance().Int(0, total < FullWeight ? total + FullWeight : total);
	for (int level : slimeLevels)
		if ((roll -= GetResData(level).weight) < 0) return level;
	return std::nullopt;
}

// ---- Eggs

const MergeResCreateSO::EggData& MergeResCreateSO::GetEggDataByLevel(int eggLevel) const {
	return FarmRow(EggDatas, &EggData::eggLevel, eggLevel);
}
DateTime MergeResCreateSO::GetBornDateTime(int eggLevel) const {
	// Bonuses add up as speed and then divide the time: with both halves and no talent the speed
	// is 2, so 600 s become 300 s.
	float speed = 1 + TalentManager::GetValue(TalentType::HatchTimeReduce);
	if (IapManager::Instance()->IsUnlockVip(VipType::hatchtime)) speed += HatchBonus;
	if (BuilderDataControl::IsUnlock(BuilderItemType::MergeHatchTime1)) speed += HatchBonus;
	return DateUtils::GetDateTimeNowCheckCheat() + float(GetEggDataByLevel(eggLevel).bornTime) / speed;
}
int MergeResCreateSO::GetRandomEggByTopLevel(int topLevel) const {
	const auto& eggs = FarmRow(SlimeEggDatas, &SlimeEggData::topLevel, topLevel).bornEggWeightList;
	auto egg = FarmChance().PickByWeight(eggs, [](const BornEggWeight& e) { return e.weight; });
	// Nothing picked gives 0, as for a best slime below the level where eggs begin.
	return egg == eggs.end() ? 0 : egg->eggLevel;
}

// ---- The house

const MergeResCreateSO::MergeBuildingUpgrade& MergeResCreateSO::GetBuildingLevelData(int buildingLevel) const {
	return FarmRow(MergeBuildingUpgrades, &MergeBuildingUpgrade::buildLevel, buildingLevel);
}
const MergeResCreateSO::MergeBuildingUpgrade& MergeResCreateSO::GetCurrentBuildingLevelData() const {
	return GetBuildingLevelData(GameData::Instance()->GetMergeBuildingLevel());
}
// Past the last house level this is the row of zeros, so a buildLevel of 0 means there is nothing
// more to build.
const MergeResCreateSO::MergeBuildingUpgrade& MergeResCreateSO::GetNextBuildingLevelData() const {
	return GetBuildingLevelData(GameData::Instance()->GetMergeBuildingLevel() + 1);
}
