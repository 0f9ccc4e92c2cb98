/*
 * Fills the item lists from asset folders on loading and answers questions about items and tags by
 * walking through lists. The stage whose new item was unlocked is kept in GamePlayerPrefs, not in
 * the asset: UnlockNewItemByStage writes it, and FinishSetNewItem resets it the same way.
 */
#include "game/run/rules/ItemDataControl.h"

#include "engine/core/World.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_DATA_ASSET(ItemDataControl)
REGISTER_DATA_ASSET(RelicDataControl)
REGISTER_DATA_ASSET(PotatoItemDataControl)
REGISTER_DATA_ASSET(PotatoRelicDataControl)
REGISTER_DATA_ASSET(ItemTagSO)

ItemDataControl* ItemDataControl::Instance() { return &OneAsset<ItemDataControl>("Config/ItemDataControl"); }
RelicDataControl* RelicDataControl::Instance() { return &OneAsset<RelicDataControl>("Config/RelicDataControl"); }
PotatoItemDataControl* PotatoItemDataControl::Instance() {
	return &OneAsset<PotatoItemDataControl>("Config/Potato/ItemDataControl");
}
PotatoRelicDataControl* PotatoRelicDataControl::Instance() {
	return &OneAsset<PotatoRelicDataControl>("Config/Potato/RelicDataControl");
}
ItemTagSO* ItemTagSO::Instance() { return &OneAsset<ItemTagSO>("Config/ItemTagConfig"); }

void ItemDataControl::OnLoad() {
	auto load = [](const std::string& folder, std::vector<const ItemDataSO*>& items) {
		// Without this an unset folder would turn into a listing of "/".
		if (folder.empty()) return;
		for (const std::string& path : CurrentAssets().List(folder + "/"))
			if (auto* item = CurrentAssets().Load<ItemDataSO>(path)) items.push_back(item);
	};
	load(itemFolder, itemDataList);
	load(extraItemFolder, extraItemDataList);
}

const ItemDataSO* ItemDataControl::GetItemData(std::string_view itemId) const {
	// The main list goes first and wins if both hold the key. An unknown id gives null.
	for (auto* list : {&itemDataList, &extraItemDataList})
		for (const ItemDataSO* item : *list)
			if (item->key() == itemId) return item;
	return nullptr;
}
float ItemDataControl::GetTagCardChance(int tagCount) const {
	// With a minimum of 3, a base of 0.1 and a step of 0.05, 5 tags give 0.2 and 2 tags give 0.
	// There is no upper limit here.
	return tagCount < minTagCount ? 0 : tagItemChance + tageItemChanceAdd * float(tagCount - minTagCount);
}

void ItemDataControl::UnlockNewItemByStage(int unlockStage, bool isHard) {
	GamePlayerPrefs::SetInt("UnlockNewItem", unlockStage);
	GamePlayerPrefs::SetInt("UnlockNewItemHard", isHard);
}
std::pair<int, bool> ItemDataControl::GetUnlockNewItemStage() {
	return {GamePlayerPrefs::GetInt("UnlockNewItem"), GamePlayerPrefs::GetInt("UnlockNewItemHard") == 1};
}
void ItemDataControl::FinishSetNewItem() { UnlockNewItemByStage(0, false); }

ItemTagSO::ItemTagData ItemTagSO::GetItemTagData(ItemTag tag) const {
	for (const ItemTagData& data : ItemTagDatas)
		if (data.itemTag == tag) return data;
	// A tag that is not listed still gets a record that knows its tag, so GetTagName works on it.
	ItemTagData none;
	none.itemTag = tag;
	return none;
}
std::string ItemTagSO::ItemTagData::GetTagName() const {
	auto row = StringTemplate::Tem("ItemTag:" + ToText(itemTag));
	// Without a text row the tag's own name is shown.
	return row ? row->text : ToText(itemTag);
}
