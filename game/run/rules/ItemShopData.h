#pragma once
#include <vector>

class ItemDataControl;
class ItemDataSO;

/// What a run's item or relic shop offers.
class ItemShopData {
public:
	explicit ItemShopData(const ItemDataControl* catalogue) : catalogue_(catalogue) {}
	const ItemDataControl& Catalogue() const { return *catalogue_; }

	std::vector<const ItemDataSO*> currentShopItems, prevShopItems;
	std::vector<const ItemDataSO*> lockShopItems; // kept for later, so not offered again

private:
	const ItemDataControl* catalogue_;
};
