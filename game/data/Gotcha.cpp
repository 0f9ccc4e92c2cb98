/*
 * Draws prizes by weight from the pools of the prize machine and keeps the list of those won. A
 * draw changes nothing by itself: ChooseGotcha names a prize, and UnlockGotcha then marks it,
 * unlocks the skin or wing through GameData and saves. GameData reports what the player got
 * elsewhere through UnlockOnly. Both ways pass through MarkWon, which adds a prize only once.
 */
#include "game/data/Gotcha.h"

#include <algorithm>

#include "game/data/GameData.h"

REGISTER_DATA_ASSET(GotchaDataSo)

std::optional<GotchaPrize> GotchaPrize::Of(const std::string& itemKey) {
	for (const char* kind : {"skin", "wing"}) {
		if (!itemKey.starts_with(kind)) continue;
		std::string number = itemKey.substr(4);
		// Six digits at most keep std::stoi within the range of int. "skin108" gives skin 108,
		// while "skin" and "wing-1" give nothing.
		if (number.empty() || number.size() > 6 || number.find_first_not_of("0123456789") != number.npos) return {};
		return GotchaPrize{kind[0] == 'w', std::stoi(number)};
	}
	return {};
}

const std::vector<GotchaDataSo::GotchaItemData>& GotchaDataSo::PoolOf(GotchaPoolType pool) const {
	switch (pool) {
		case GotchaPoolType::GotchaPool2: return itemDataList2;
		case GotchaPoolType::GotchaPoolExtra: return vipItemDataList;
		default: return itemDataList;
	}
}

void GotchaDataSo::OnLoad() {
	for (GotchaPoolType pool : AllOf<GotchaPoolType>())
		for (const GotchaItemData& item : PoolOf(pool)) {
			if (!GotchaPrize::Of(item.itemKey)) Fault("'" + item.itemKey + "' is no skin or wing");
			if (item.weight <= 0) Fault("'" + item.itemKey + "' could never be won");
		}
}

std::vector<GotchaGameData::GotchaStatusData> GotchaGameData::GetGotchaList(Pool pool) const {
	std::vector<GotchaStatusData> list;
	for (auto& item : GotchaDataSo::Instance()->PoolOf(pool)) {
		bool isGet = std::find(unlockedGotchaList.begin(), unlockedGotchaList.end(), item.itemKey) != unlockedGotchaList.end();
		list.push_back({item.itemKey, item.weight, isGet});
	}
	return list;
}

std::string GotchaGameData::ChooseGotcha(Pool pool) const {
	auto list = GetGotchaList(pool);
	// A prize already won weighs 0, so it isn't drawn again.
	auto prize = World::Current()->random.PickByWeight(list, [](auto& item) { return item.isGet ? 0 : item.weight; });
	return prize == list.end() ? "" : prize->itemKey;
}

bool GotchaGameData::MarkWon(const std::string& itemKey) {
	for (Pool pool : AllOf<Pool>())
		for (auto& item : GetGotchaList(pool))
			if (item.itemKey == itemKey && !item.isGet) {
				unlockedGotchaList.push_back(itemKey);
				return true;
			}
	return false;
}
void GotchaGameData::UnlockGotcha(const std::string& itemKey) {
	// Marking comes first because the unlocking below calls UnlockOnly with the same key; that
	// call finds the prize won and stops.
	if (!MarkWon(itemKey)) return;
	if (auto prize = GotchaPrize::Of(itemKey)) {
		if (prize->isWing)
			GameData::Instance()->UnlockWingSkin(prize->number);
		else
			GameData::Instance()->UnlockSlimeSkin(prize->number);
	}
	GameData::EngineAnalyticsCustom("gotcha", {{"itemKey", itemKey}});
	SaveData();
}
void GotchaGameData::UnlockOnly(const std::string& itemKey) {
	if (MarkWon(itemKey)) SaveData();
}
