#pragma once
#include "game/run/rules/ItemDataSO.h"

/// The items that a run's shops draw from: all files of a folder.
class ItemDataControl : public DataAsset {
	DATA_ASSET(ItemDataControl, DataAsset)

public:
	static ItemDataControl* Instance();

	std::string itemFolder, extraItemFolder; // the latter is offered when nothing else is left
	std::vector<TierData> TierDataList; // two or more, the rarest last
	float tagItemChance = 0.05f; // that a tag which the run holds `minTagCount` times is favoured
	float tageItemChanceAdd = 0.05f; // for each further copy
	int minTagCount = 3;
	float effectCardChanceAdd = 0.5f; // for each roll without one
	int maxEffectCardFromSpecialPool = 2;
	int effectCardPoolStartShop = 2; // visits before skill cards are drawn from their own pool
	int maxEffectCardInHand = 12;
	int maxUpgradeEffectCardInHand = 4; // cards that begin a family
	FIELDS(itemFolder, extraItemFolder, TierDataList, tagItemChance, tageItemChanceAdd, minTagCount, effectCardChanceAdd,
	    maxEffectCardFromSpecialPool, effectCardPoolStartShop, maxEffectCardInHand, maxUpgradeEffectCardInHand)

	std::vector<const ItemDataSO*> itemDataList, extraItemDataList; // by name

	/// The item with that key, or null.
	const ItemDataSO* GetItemData(std::string_view itemId) const;
	/// The chance that a favoured tag decides an offer.
	float GetTagCardChance(int tagCount) const;

	/// Remembers what the codex has to announce after a main stage, and forgets it.
	static void UnlockNewItemByStage(int unlockStage, bool isHard);
	static std::pair<int, bool> GetUnlockNewItemStage();
	static void FinishSetNewItem();

	void OnLoad() override;
};

class RelicDataControl : public ItemDataControl {
	DATA_ASSET(RelicDataControl, ItemDataControl)

public:
	static RelicDataControl* Instance();
};

/// The items of the wave-survival mode.
class PotatoItemDataControl : public ItemDataControl {
	DATA_ASSET(PotatoItemDataControl, ItemDataControl)

public:
	static PotatoItemDataControl* Instance();
};
class PotatoRelicDataControl : public ItemDataControl {
	DATA_ASSET(PotatoRelicDataControl, ItemDataControl)

public:
	static PotatoRelicDataControl* Instance();
};

/// How the chips of item tags look.
class ItemTagSO : public DataAsset {
	DATA_ASSET(ItemTagSO, DataAsset)

public:
	struct ItemTagData {
		ItemTag itemTag = ItemTag::Hp;
		Color itemTagColor{0, 0, 0, 0}, textColor{0, 0, 0, 0}, outlineColor{0, 0, 0, 0};
		FIELDS(itemTag, itemTagColor, textColor, outlineColor)
		std::string GetTagName() const;
	};
	static ItemTagSO* Instance();

	std::vector<ItemTagData> ItemTagDatas;
	FIELDS(ItemTagDatas)
	/// Colourless for a tag that has no entry.
	ItemTagData GetItemTagData(ItemTag tag) const;
};
