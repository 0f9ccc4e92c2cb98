/*
 * Describes two small catalogues that are loaded as data assets: cards with an effect for the run,
 * and the rewards of an elite. The entries hold plain values and text keys, and their methods turn
 * these into texts for display. The Potato variants inherit the list and its fields, so code can
 * work with either through the base type.
 */
#pragma once
#include "engine/core/Assets.h"
#include "engine/render/Texture.h"
#include "game/core/util/ShowFormat.h"
#include "game/run/rules/ItemTypes.h"

/// A card of the card-flip shop: one effect that lasts for the run.
struct ConsumeItemDataSO {
	// Legendary is 3 and not 1 because GetColorByTier casts the number straight to Tier.
	// Renumbering it would change the colour.
	CLASS_ENUM(ConsumeTier, Common, Legendary = 3)

	std::string key;
	ItemEffectType effectType = ItemEffectType::StatMaxHp;
	float effectValue = 0;
	ShowFormat showFormat = ShowFormat::f_percent;
	std::string effectNameKey; // text of the effect's name
	ConsumeTier tier = ConsumeTier::Common;
	FIELDS(key, effectType, effectValue, showFormat, effectNameKey, tier)

	Color GetColorByTier() const { return ColorOfTier(Tier(int(tier))); }
	std::string GetItemTypeStr() const;
	std::string GetItemName() const;
	std::string ItemValueFormat() const;
	std::string GetItemDesc() const;
	std::string GetIconPath() const;
};

class ConsumeItemDataControl : public DataAsset {
	DATA_ASSET(ConsumeItemDataControl, DataAsset)

public:
	static ConsumeItemDataControl* Instance();
	// PlayerGameState keeps pointers to these entries for the run, so the list must not grow,
	// shrink or be reordered while one is going on.
	std::vector<ConsumeItemDataSO> itemDataList;
	FIELDS(itemDataList)
	/// The card with that key, or null.
	const ConsumeItemDataSO* GetItemData(std::string_view key) const;
};
class PotatoConsumeItemDataControl : public ConsumeItemDataControl {
	DATA_ASSET(PotatoConsumeItemDataControl, ConsumeItemDataControl)

public:
	// Hides the base's static Instance instead of overriding it. The class named in the call
	// decides which asset comes back, so the caller has to choose by mode.
	static PotatoConsumeItemDataControl* Instance();
};

/// What an elite's defeat lets the player choose from.
struct EliteShopItemSO {
	CLASS_ENUM(EliteShopItemType, Heart, Gold, Hammer, Reborn, RelicRefresh, ItemRefresh)

	std::string key;
	EliteShopItemType itemType = EliteShopItemType::Heart;
	float itemValue = 0;
	Asset<Texture> itemIcon;
	Tier tier = Tier::Common;
	FIELDS(key, itemType, itemValue, itemIcon, tier)

	std::string GetItemName() const;
	std::string GetItemDesc() const;
};

class EliteShopItemControl : public DataAsset {
	DATA_ASSET(EliteShopItemControl, DataAsset)

public:
	static EliteShopItemControl* Instance();
	std::vector<EliteShopItemSO> itemDataList;
	FIELDS(itemDataList)
};
class PotatoEliteShopItemControl : public EliteShopItemControl {
	DATA_ASSET(PotatoEliteShopItemControl, EliteShopItemControl)

public:
	static PotatoEliteShopItemControl* Instance();
};
