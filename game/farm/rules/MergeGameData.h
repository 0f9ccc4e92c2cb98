#pragma once
#include <vector>

#include "game/core/save/GameDataBase.h"
#include "game/core/util/DateUtils.h"

/// A list of slimes: those that live on the farm, or those that wait in the pocket to go there.
struct MergeGameData : GameDataBase<MergeGameData> {
	struct HatchingEggData {
		int nestNo = 0; // from 1
		int eggLevel = 1; // of the slime that hatches
		DateTime bornDateTime; // when it hatches, by the clock that can't be cheated
		FIELDS(nestNo, eggLevel, bornDateTime)
	};

	std::vector<int> slimeLevelList; // in the order of their arrival
	std::vector<int> shitLevelList; // droppings on the farm's floor, by the level of who left them
	std::vector<HatchingEggData> hatchingEggDatas;
	FIELDS(slimeLevelList, shitLevelList, hatchingEggDatas)

	/// Two slimes share a level, so they could merge.
	bool CanPair() const;
	// Each of these saves at once.
	void AddNestData(const HatchingEggData& data);
	void RemoveNestData(int nestNo);
	void ReplaceNestData(const HatchingEggData& data);
};
