/*
 * Loads the catalogues of the card-flip shop and of the elite rewards, and puts together the texts
 * and the icon path of their entries. The Potato mode has assets of its own under a separate
 * folder. Texts are looked up at each call and not stored, so they follow the text tables of that
 * moment.
 */
#include "game/run/rules/SideCatalogues.h"

#include "engine/core/World.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/StringTemplate.h"

REGISTER_DATA_ASSET(ConsumeItemDataControl)
REGISTER_DATA_ASSET(PotatoConsumeItemDataControl)
REGISTER_DATA_ASSET(EliteShopItemControl)
REGISTER_DATA_ASSET(PotatoEliteShopItemControl)

ConsumeItemDataControl* ConsumeItemDataControl::Instance() {
	return &OneAsset<ConsumeItemDataControl>("Config/ConsumeItemDataControl");
}
PotatoConsumeItemDataControl* PotatoConsumeItemDataControl::Instance() {
	return &OneAsset<PotatoConsumeItemDataControl>("Config/Potato/ConsumeItemDataControl");
}
EliteShopItemControl* EliteShopItemControl::Instance() { return &OneAsset<EliteShopItemControl>("Config/EliteShopItemControl"); }
PotatoEliteShopItemControl* PotatoEliteShopItemControl::Instance() {
	return &OneAsset<PotatoEliteShopItemControl>("Config/Potato/EliteShopItemControl");
}

// Goes through the list in order, so if two cards shared a key, the first would be found.
const ConsumeItemDataSO* ConsumeItemDataControl::GetItemData(std::string_view key) const {
	for (const ConsumeItemDataSO& item : itemDataList)
		if (item.key == key) return &item;
	return nullptr;
}

std::string ConsumeItemDataSO::GetItemTypeStr() const {
	return StringTemplate::TextOf(tier == ConsumeTier::Legendary ? "@ConsumeItemShop:Best" : "@ConsumeItemShop:Normal");
}
// The text for the card's rank is a template, and the effect's name is filled into it;
// ItemValueFormat is used by the description alone.
std::string ConsumeItemDataSO::GetItemName() const { return FillText(GetItemTypeStr(), {StringTemplate::TextOf(effectNameKey)}); }
std::string ConsumeItemDataSO::ItemValueFormat() const { return FormatValue(showFormat, effectValue, "6ef5f5"); }
std::string ConsumeItemDataSO::GetItemDesc() const {
	return FillText(StringTemplate::TextOf("@ConsumeItemShop:Value"), {StringTemplate::TextOf(effectNameKey), ItemValueFormat()});
}
// The key is part of the file name, so renaming a key needs its picture renamed as well.
std::string ConsumeItemDataSO::GetIconPath() const { return "UI/Texture/UITexture/skillshop/consumeitem_icon/icon_" + key; }

std::string EliteShopItemSO::GetItemName() const { return StringTemplate::TextOf("EliteShopItemName:" + key); }
std::string EliteShopItemSO::GetItemDesc() const { return StringTemplate::TextOf("EliteShopItemDesc:" + key); }
