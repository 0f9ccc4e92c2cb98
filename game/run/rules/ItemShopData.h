#pragma once
#include <string_view>
#include <vector>

#include "game/run/rules/ItemTypes.h"

class ItemDataControl;
class ItemDataSO;

/// Rolls what a run's item or relic shop offers.
class ItemShopData {
public:
	using Items = std::vector<const ItemDataSO*>;

	explicit ItemShopData(const ItemDataControl* catalogue) : catalogue_(catalogue) {}
	const ItemDataControl& Catalogue() const { return *catalogue_; }
	const ItemDataSO* GetItemData(std::string_view key) const;

	/// A new roll: up to three different items.
	const Items& GetShopItemsList();
	Tier GetItemTier() const;
	/// Skill cards get likelier with every roll, until one is bought.
	void AddEffectCardChance();
	void ResetEffectCardChance() { effectCardChance = 0; }
	void OpenShopCalculate() { shopOpenCount++; }

	int shopOpenCount = 0; // in this run
	float effectCardChance = 0;
	Items currentShopItems;
	Items lockShopItems; // kept for later, so not offered again

private:
	enum class Pool { EffectCard, Tier, Extra };
	const ItemDataSO* GetShopItemInEffectCardPool();
	const ItemDataSO* GetShopItemByTier(Tier tier);
	const ItemDataSO* PickFavoured(const Items& candidates);
	Items Candidates(Pool pool) const;
	static bool MeetsPrerequisites(const ItemDataSO& item, Pool pool);

	const ItemDataControl* catalogue_;
	int effectCardPicks_ = 0, tagPicks_ = 0; // in this roll
};
