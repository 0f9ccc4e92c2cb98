#pragma once
#include <optional>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/util/DateUtils.h"

/// The farm's tuning, "Config/MergeResConfig", and the rolls that go by it. A row that is missing reads as zeros; loading
/// reports those that the farm needs.
class MergeResCreateSO : public DataAsset {
	DATA_ASSET(MergeResCreateSO, DataAsset)

public:
	struct MergeResData {
		int slimeLevel = 0;
		GameConstant::ResType resType = GameConstant::ResType::Coin; // that its droppings pay
		int weight = 0; // a roll of 0 to 99 up to this makes a dropping
		int baseCount = 0; // paid by one dropping
		int buySlimePrice = 0; // diamonds
		FIELDS(slimeLevel, resType, weight, baseCount, buySlimePrice)
	};
	struct EggData {
		int eggLevel = 0;
		int bornTime = 0; // s in the nest, before bonuses
		int speedUpCard = 0; // diamonds for one speed-up
		int speedUpTime = 0; // s that it saves
		FIELDS(eggLevel, bornTime, speedUpCard, speedUpTime)
	};
	struct BornEggWeight {
		int eggLevel = 0, weight = 0;
		FIELDS(eggLevel, weight)
	};
	struct SlimeEggData {
		int topLevel = 0;
		std::vector<BornEggWeight> bornEggWeightList;
		FIELDS(topLevel, bornEggWeightList)
	};
	struct LevelReward {
		GameConstant::ResType resType = GameConstant::ResType::Coin;
		int resCount = 0;
		FIELDS(resType, resCount)
	};
	struct LevelRewardData {
		int topLevel = 0;
		std::vector<LevelReward> levelRewardList;
		FIELDS(topLevel, levelRewardList)
	};
	struct MergeBuildingUpgrade {
		int buildLevel = 0;
		int buildSkinNo = 0; // the house's look, 1 to 5
		int maxSlimeLevel = 0; // the best that is for sale
		FIELDS(buildLevel, buildSkinNo, maxSlimeLevel)
	};

	static MergeResCreateSO* Instance();

	std::vector<EggData> EggDatas;
	std::vector<SlimeEggData> SlimeEggDatas;
	std::vector<LevelRewardData> levelRewardDatas;
	std::vector<MergeResData> mergeResList;
	Vec2 createIntervalTimeRange{5, 30}; // s from one roll of a slime to its next
	Vec2 offLineCreateIntervalTimeRange{20, 50}; // s for one roll of the whole farm while nobody is there
	int mergeShitBaseCount = 0; // the limit of droppings is this,
	float mergeShitRatio = 0; // and this for each level of the best slime
	int StartMergeLevel = 4; // eggs are laid from this best slime on
	int MaxSlimeLevel = 20; // merges no further
	std::vector<MergeBuildingUpgrade> MergeBuildingUpgrades;
	FIELDS(EggDatas, SlimeEggDatas, levelRewardDatas, mergeResList, createIntervalTimeRange, offLineCreateIntervalTimeRange,
	    mergeShitBaseCount, mergeShitRatio, StartMergeLevel, MaxSlimeLevel, MergeBuildingUpgrades)

	// --- Slimes and droppings
	const MergeResData& GetResData(int slimeLevel) const;
	int GetSlimePrice(int slimeLevel) const { return GetResData(slimeLevel).buySlimePrice; }
	/// What a new best slime brings: the rewards of all levels above the old best, one sum for each resource.
	std::vector<LevelReward> RewardsUpTo(int newTop, int oldTop) const;
	int GetMaxShitCount(int topLevel) const;
	float GetNextWaitTime() const;
	float GetNextOfflineWaitTime() const;
	/// Whether a slime of this level leaves a dropping now.
	bool CheckRandomCreate(int slimeLevel) const;
	/// The level of the slime that leaves one while nobody is there; on a small farm often none does.
	std::optional<int> PickRandomShit(const std::vector<int>& slimeLevels) const;

	// --- Eggs
	const EggData& GetEggDataByLevel(int eggLevel) const;
	/// When an egg hatches that goes into a nest now.
	DateTime GetBornDateTime(int eggLevel) const;
	/// The level of an egg to lay; 0 for none.
	int GetRandomEggByTopLevel(int topLevel) const;

	// --- The house
	const MergeBuildingUpgrade& GetBuildingLevelData(int buildingLevel) const;
	const MergeBuildingUpgrade& GetCurrentBuildingLevelData() const;
	const MergeBuildingUpgrade& GetNextBuildingLevelData() const;
	int GetMaxSlimeBuyLevel(int buildingLevel) const { return GetBuildingLevelData(buildingLevel).maxSlimeLevel; }

	void OnLoad() override;
};
