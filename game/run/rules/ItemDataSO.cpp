/*
 * Turns an item's stored numbers into what the player reads and pays, and ties the item to the
 * lasting progress kept in the player's prefs. Texts are looked up by TextKey, while the saved
 * flags and the default icon go by key, so items that share their texts still have flags of their
 * own. A description is made by formatting each effect and filling the results into the text row
 * in the order of the effects. Price and unlocking are worked out at each call from the current
 * run and the endless record.
 */
#include "game/run/rules/ItemDataSO.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/Faults.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/run/rules/PlayerGameState.h"

REGISTER_DATA_ASSET(ItemDataSO)
REGISTER_DATA_ASSET(WingItemDataSO)

/// Of what enemies have and shops ask for, the player likes less.
static bool IsBetterLow(ItemEffectType type) {
	using enum ItemEffectType;
	return std::ranges::count(std::array{EnemyAtkModifier, EnemySpeedModifier, EnemyAtkSpeedModifier, EnemyHpModifier,
	                              EffectRefreshPrice, EffectShopPrice},
	    type);
}

std::string EffectData::GetDescValue() const {
	// A value of exactly 0 counts as bad either way. EffectShopPrice at -0.1 comes out blue, at
	// 0.1 red.
	bool isGood = IsBetterLow(effectType) ? effectValue < 0 : effectValue > 0;
	const char* color = isGood ? "00D1FF" : "FF5B47";
	auto colored = [&](const std::string& text) { return "<color=#" + std::string(color) + ">" + text + "</color>"; };
	switch (showFormat) {
		case ShowFormat::f_percent: return colored(PercentText(effectValue, 1));
		case ShowFormat::f_percent2: return colored(PercentText(effectValue, 2));
		// The plain number formats drop the sign, so the text around the value has to say whether
		// it rises or falls.
		case ShowFormat::f_int: return colored(NumberText(std::abs(effectValue), 0));
		case ShowFormat::f_float1: return colored(NumberText(std::abs(effectValue), 1));
		case ShowFormat::f_float2: return colored(NumberText(std::abs(effectValue), 2));
	}
	return {};
}

void ItemDataSO::OnLoad() {
	// Equality of effects compares belongTo too, so equal numbers in two different items stay two
	// effects.
	for (EffectData& e : effects) e.belongTo = Asset<ItemDataSO>(Path());
}

void WingItemDataSO::OnLoad() {
	// The base step has to run as well, or the wing's effects would not know their item.
	ItemDataSO::OnLoad();
	isWing = hideInShowcase = true;
}

// "Config/Item/KEY" gives "KEY". A path without a slash comes back whole, because npos + 1 wraps
// round to 0.
std::string ItemDataSO::key() const { return Path().substr(Path().rfind('/') + 1); }

std::string ItemDataSO::GetItemName() const { return StringTemplate::TextOf("ItemName:" + TextKey()); }
std::string ItemDataSO::GetItemAuthor() const {
	auto row = StringTemplate::Tem("ItemAuthor:" + TextKey());
	return row ? row->text : "";
}
std::string ItemDataSO::GetItemDesc() const {
	using enum GameConstant::GameType;
	auto mode = GameData::CurrentGameType();
	bool inWaves = isPotato || mode == Potato;
	std::string textKey = (inWaves ? "PotatoItemDesc:" : mode == MainStageNew ? "StageItemDesc:" : "ItemDesc:") + TextKey();
	// Items with isPotato set skip this fallback: if their row is missing, the key itself is
	// shown.
	if (!isPotato && !StringTemplate::Tem(textKey)) textKey = "ItemDesc:" + TextKey(); // the mode has no words of its own
	auto row = StringTemplate::Tem(textKey);
	if (!row) return textKey;
	std::vector<TextValue> values;
	for (const EffectData& e : effects) values.push_back(e.GetDescValue());
	std::string desc = FillText(row->text, values);
	// An empty result is logged with the number of values, and the key is shown in its place.
	if (!desc.empty()) return desc;
	std::string count = std::to_string(values.size());
	LogFault({.file = "", .text = textKey + " " + row->text + " 参数数量：" + count, .follows = true, .about = row->text});
	return textKey;
}
std::string ItemDataSO::GetCardText() const {
	bool isForOne = PreItemCardList.size() == 1 || preCardCondition == PreCardCondition::All; // whose first is the skill itself
	if (PreItemCardList.empty() || !isForOne || !PreItemCardList.front()) return GetItemDesc();
	return FillText(StringTemplate::TextOf("Shop:For"), {PreItemCardList.front()->GetItemName()}) + "\n" + GetItemDesc();
}
std::string ItemDataSO::GetIconPath() const { return "UI/Texture/UITexture/skillshop/item_icon/icon_" + key(); }

int ItemDataSO::GetPrice() const {
	PlayerGameState& run = *PlayerGameState::Instance();
	// The clamp keeps this factor between 0 and 2, so discounts can't push the price below zero.
	float left = 1 - std::clamp(run.GetEffectValue(ItemEffectType::EffectShopDiscount), -1.0f, 1.0f);
	// The surcharge multiplies the discounted price: 20 gold with 0.25 off and 0.5 extra is 20 *
	// 0.75 * 1.5 = 22.5 before rounding.
	return CeilMul(1.0 + run.GetEffectValue(ItemEffectType::EffectShopPrice), double(left) * price);
}

// ---- Lasting progress

bool ItemDataSO::IsUnlock() const {
	// IsDefaultUnlock ignores finishTheZoneCount, so it is asked for separately here.
	if (IsDefaultUnlock() && !finishTheZoneCount) return true;
	const EndlessGameData& ever = EndlessGameData::Instance();
	return ever.GetFinishZoneCount() >= finishStageCount && ever.GetFinishMaxZone() >= maxZone &&
	    ever.GetFinishTheZoneCount(maxZone) >= finishTheZoneCount;
}
bool ItemDataSO::IsUsed() const { return IsDefaultUnlock() || GamePlayerPrefs::GetInt("USE_ITEM_" + key()); }
void ItemDataSO::Use() const {
	if (!IsUsed()) GamePlayerPrefs::SetInt("USE_ITEM_" + key(), 1);
}
// The flag defaults to 1, so an item counts as new from the moment it is unlocked until
// SetItemOld.
bool ItemDataSO::IsNewItem() const { return IsUnlock() && GamePlayerPrefs::GetInt("NEW_ITEM_" + key(), 1); }
void ItemDataSO::SetItemOld() const {
	// A locked item is left alone, so that it can still be announced as new once it is unlocked.
	if (IsNewItem()) GamePlayerPrefs::SetInt("NEW_ITEM_" + key(), 0);
}
