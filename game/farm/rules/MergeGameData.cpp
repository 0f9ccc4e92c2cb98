/*
 * Looks for slimes that could merge and edits the list of eggs in nests.
 */
#include "game/farm/rules/MergeGameData.h"

#include <algorithm>

bool MergeGameData::CanPair() const {
	// Sorts a copy, as the list itself keeps the order of arrival: 3, 1, 3 becomes 1, 3, 3, and
	// equal neighbours are a pair.
	auto levels = slimeLevelList;
	std::sort(levels.begin(), levels.end());
	return std::adjacent_find(levels.begin(), levels.end()) != levels.end();
}
void MergeGameData::AddNestData(const HatchingEggData& data) {
	hatchingEggDatas.push_back(data);
	SaveData();
}
void MergeGameData::RemoveNestData(int nestNo) {
	auto egg = std::find_if(hatchingEggDatas.begin(), hatchingEggDatas.end(), [&](auto& e) { return e.nestNo == nestNo; });
	if (egg != hatchingEggDatas.end()) hatchingEggDatas.erase(egg);
	SaveData();
}
// Removing first keeps one egg to a nest; an empty nest simply gains one.
void MergeGameData::ReplaceNestData(const HatchingEggData& data) {
	RemoveNestData(data.nestNo);
	AddNestData(data);
}
