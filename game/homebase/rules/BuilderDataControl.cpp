/*
 * Answers what the player can build, what it costs in conditions and what it gives, by joining a
 * fixed catalogue with the saved lists of unlocked and seen items. Questions go through static
 * functions that fetch the catalogue, and its first fetch also unlocks the free items whose
 * conditions are met. Conditions compare the progress of the endless runs and of the farm, and may
 * ask for another item first. An unlock passes through BuilderGameData, which records it, tells
 * the listeners and saves.
 */
#include "game/homebase/rules/BuilderDataControl.h"

#include <algorithm>

#include "engine/core/World.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/flow/rules/EndlessGameData.h"

REGISTER_DATA_ASSET(BuilderDataControl)

// ---- One item

bool BuilderDataControl::UnlockCondition::CanUnlock() const {
	// The parts are joined by "and", so one unmet threshold is enough to refuse. A threshold of 0
	// passes by itself, and the farm is asked for its best slime only when a level is set.
	const EndlessGameData& ever = EndlessGameData::Instance();
	return ever.GetFinishStageNo() >= finishStageCount && ever.GetFinishPartCount() >= finishPartCount &&
	    ever.GetFinishZoneCount() >= finishZoneCount && ever.GetFinishAllCount() >= finishAllCount &&
	    (slimeLevel <= 0 || GameData::Instance()->GetMergeTopLevel() >= slimeLevel) &&
	    (preUnlockType == BuilderItemType::None || IsUnlock(preUnlockType));
}
// True when no condition is set at all. The price plays no part here.
bool BuilderDataControl::UnlockCondition::DefaultUnlock() const {
	return !finishStageCount && !finishPartCount && !finishZoneCount && !finishAllCount && !slimeLevel &&
	    preUnlockType == BuilderItemType::None;
}

// A missing row gives back the key itself, so the gap shows on screen as, for instance,
// "BuilderItemDesc:MergeNest1". Without haveValue the text stays as it is in the table.
static std::string TextWithValue(const std::string& key, bool haveValue, const std::string& value) {
	auto row = StringTemplate::Tem(key);
	if (!row) return key;
	return haveValue ? FillText(row->text, {value}) : row->text;
}
std::string BuilderDataControl::BuilderData::GetItemName() const {
	return StringTemplate::TextOf("BuilderItemName:" + ToText(builderItemType));
}
std::string BuilderDataControl::BuilderData::GetItemDesc() const {
	return TextWithValue("BuilderItemDesc:" + ToText(builderItemType), haveValue, GetFormatNormalValue());
}
std::string BuilderDataControl::BuilderData::GetUseTip(const std::string& value) const {
	return TextWithValue("BuilderItemUseTip:" + ToText(builderItemType), haveValue, value);
}
std::string BuilderDataControl::BuilderData::GetIconPath() const {
	return "UI/Texture/UITexture/builderpanel/builder_item_icon/" + ToText(builderItemType);
}

// ---- The catalogue

BuilderDataControl* BuilderDataControl::Instance() {
	auto& catalogue = OneAsset<BuilderDataControl>("Config/BuilderDataControl");
	// The flag is set before the call because CheckAutoUnlock comes back here through Instance and
	// IsUnlock; set afterwards, the two would call each other without end.
	if (!std::exchange(catalogue.isChecked_, true)) CheckAutoUnlock();
	return &catalogue;
}

void BuilderDataControl::OnLoad() {
	for (const BuilderData& data : builderList) {
		std::string place = ToText(data.builderItemType);
		// Find returns the first entry of a type, so a second one with the same type finds an
		// address other than its own.
		if (Find(data.builderItemType) != &data) Fault(place + " is there twice");
		BuilderItemType before = data.unlockCondition.preUnlockType;
		if (before != BuilderItemType::None && !Find(before))
			Fault(place + " waits for " + ToText(before) + ", which is not there");
		// Follows the prerequisites upwards. Among n entries a chain without a loop runs out after
		// at most n steps: with C waiting for B and B for A, the steps give B, A, null. Whatever
		// is still there after n + 1 steps is in a loop or leads into one.
		const BuilderData* chain = &data;
		for (size_t steps = 0; chain && steps <= builderList.size(); steps++) chain = Find(chain->unlockCondition.preUnlockType);
		if (chain) Fault(place + " waits for something that waits for itself");
	}
}

const BuilderDataControl::BuilderData* BuilderDataControl::Find(BuilderItemType type) const {
	for (const BuilderData& data : builderList)
		if (data.builderItemType == type) return &data;
	return nullptr;
}
const BuilderDataControl::BuilderData& BuilderDataControl::GetItemByKey(BuilderItemType type) {
	// Shared by all failed lookups and kept for the whole run, so the returned reference stays
	// valid.
	static const BuilderData none;
	const BuilderData* data = Instance()->Find(type);
	return data ? *data : none;
}

void BuilderDataControl::CheckAutoUnlock() {
	// One pass in catalogue order. A free item listed after the free one it waits for unlocks in
	// the same pass; listed before it, it has to wait for a later call.
	for (const BuilderData& data : Instance()->builderList)
		if (!IsUnlock(data.builderItemType) && !data.unlockRes.unlockPrice && data.unlockCondition.CanUnlock())
			BuilderGameData::Instance().Unlock(data.builderItemType);
}

bool BuilderDataControl::IsUnlock(BuilderItemType type) {
	Instance(); // what is free unlocks as the catalogue loads
	return BuilderGameData::Instance().IsUnlocked(type);
}
bool BuilderDataControl::CanUnlock(BuilderItemType type) { return GetItemByKey(type).unlockCondition.CanUnlock(); }
bool BuilderDataControl::IsNew(BuilderItemType type) { return CanUnlock(type) && BuilderGameData::Instance().IsNew(type); }
bool BuilderDataControl::IsNewByBigType(BigType type) {
	auto& all = Instance()->builderList;
	// Hidden items don't count, or a tab would announce something the player can't find in it.
	return std::any_of(all.begin(), all.end(),
	    [&](const BuilderData& d) { return d.bigType == type && !d.hideItem && IsNew(d.builderItemType); });
}
void BuilderDataControl::SetOld(BuilderItemType type) { BuilderGameData::Instance().SetItemOld(type); }
float BuilderDataControl::GetValue(BuilderItemType type) { return IsUnlock(type) ? GetItemByKey(type).showValue : 0; }

// Lower numbers come first in the list. Being unlocked is tested first, as an unlocked item
// usually still meets its conditions.
int BuilderDataControl::GetStatePriority(bool isUnlocked, bool canBeUnlocked) {
	if (isUnlocked) return 2;
	return canBeUnlocked ? 1 : 3;
}
std::vector<BuilderItemType> BuilderDataControl::GetItemsByBigType(BigType type) {
	// Tuples compare from left to right: state, then sortOrder, then the enum's number for ties.
	// An item that can be bought with sortOrder 9 thus stands before an unlocked one with
	// sortOrder 1. Hidden items are included.
	std::vector<std::tuple<int, int, BuilderItemType>> items;
	for (const BuilderData& d : Instance()->builderList) {
		if (d.bigType != type) continue;
		int state = GetStatePriority(IsUnlock(d.builderItemType), d.unlockCondition.CanUnlock());
		items.emplace_back(state, d.sortOrder, d.builderItemType);
	}
	std::sort(items.begin(), items.end());
	std::vector<BuilderItemType> types;
	for (auto& item : items) types.push_back(std::get<2>(item));
	return types;
}

// ---- What is built

static bool Contains(const std::vector<BuilderItemType>& list, BuilderItemType type) {
	return std::find(list.begin(), list.end(), type) != list.end();
}
// Reads only the saved list. BuilderDataControl::IsUnlock loads the catalogue first, so that free
// items are already in it.
bool BuilderGameData::IsUnlocked(BuilderItemType type) const { return Contains(unlockedList, type); }
bool BuilderGameData::IsNew(BuilderItemType type) const { return !IsUnlocked(type) && !Contains(preUnlockOldList, type); }
bool BuilderGameData::SetItemOld(BuilderItemType type) {
	if (Contains(preUnlockOldList, type)) return false;
	preUnlockOldList.push_back(type);
	SaveData();
	return true;
}

// Doesn't look for duplicates, so ask IsUnlocked before calling. The type enters the list before
// the event goes out, and listeners already see it as unlocked.
void BuilderGameData::Unlock(BuilderItemType type) {
	unlockedList.push_back(type);
	SetItemOld(type);
	GameData::EngineAnalyticsCustom("builder", {{"builderType", ToText(type)}});
	if (std::ranges::count(RowFrom<BuilderItemType::MergeSkin1>, type) ||
	    std::ranges::count(RowFrom<BuilderItemType::MergeWing1>, type))
		SkinDataConfigSO::Instance()->UnlockSkinByBuilderKey(type);
	EventManager::TriggerEvent(GameConstant::EVENT_BUILDING_UNLOCK, type);
	// Needed although SetItemOld saves too: for an item that was seen before, that one returns
	// early without saving.
	SaveData();
}

// Read in both directions, by BuildingOf and by UnlockBuilding, so a building and a mode should
// each stand here once; the first match wins.
constexpr std::pair<BuilderItemType, GameConstant::GameType> BuildingsOfModes[] = {
    {BuilderItemType::BuildingMerge, GameConstant::GameType::Merge},
    {BuilderItemType::BuildingBlackHole, GameConstant::GameType::Sweeping},
    {BuilderItemType::BuildingPush, GameConstant::GameType::Clean},
    {BuilderItemType::BuildingRacing, GameConstant::GameType::Race},
    {BuilderItemType::BuildingCrazyStage, GameConstant::GameType::CrazyStage},
    {BuilderItemType::BuildingSurvive, GameConstant::GameType::SurviveStage},
    {BuilderItemType::BuildingShowcase, GameConstant::GameType::Showcase},
    {BuilderItemType::BuildingGene, GameConstant::GameType::Gene}};

BuilderItemType BuilderGameData::BuildingOf(GameConstant::GameType mode) {
	for (auto [building, itsMode] : BuildingsOfModes)
		if (itsMode == mode) return building;
	return BuilderItemType::None;
}

void BuilderGameData::UnlockBuilding(BuilderItemType type) {
	for (auto [building, mode] : BuildingsOfModes)
		if (building == type) return GameData::Instance()->UnlockGame(mode);
	// Items that aren't buildings, such as MergeNest1, pass silently. A building without a row
	// above, such as BuildingRocket, is logged.
	if (ToText(type).starts_with("Building")) LogError("type: " + ToText(type) + " opens no game mode");
}
