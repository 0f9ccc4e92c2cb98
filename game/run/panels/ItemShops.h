#pragma once
#include "game/core/GameConstant.h"
#include "game/run/panels/ShopPanel.h"
#include "game/run/rules/ItemShopData.h"

class UIModelControl;

/// A shop whose offers can be rolled again: for nothing while the run has such rolls, then for more and more gold.
class RerollShop : public ShopPanel {
	COMPONENT(RerollShop, ShopPanel)

public:
	int ShoppingGold = 0; // spent in this visit
	/// What lies on the table, sold or not.
	const ItemShopData::Items& Items() const { return items_; }
	void OnReRollClick();
	OPERATIONS(OnReRollClick)

protected:
	Needed<SceneObject> freeReRollBtn, goldReRollBtn;
	Needed<Text> freeCountText, goldPriceText;
	int goldRefreshPrice = 75, goldAddRefresh = 25;
	FIELDS(freeReRollBtn, goldReRollBtn, freeCountText, goldPriceText, goldRefreshPrice, goldAddRefresh)

	void OnOpen() override;
	void OnClose() override;
	virtual int& FreeRolls() = 0;
	virtual void Fill() = 0;
	virtual void RefreshShopButton();
	void TintRollPrice();
	/// Lays out `items_`.
	bool LayItems();
	/// False, with a toast, when the run has less than `needed`.
	bool Pay(int price, int needed);

	ItemShopData::Items items_;

private:
	int goldRefreshCount_ = 0, currentRefreshPrice_ = 0;
};

/// Sells items for run gold, as many as the player can pay.
class ItemShop : public RerollShop {
	COMPONENT(ItemShop, RerollShop)

public:
	static ItemShop* GetItemShop() { return Get<ItemShop>(); }
	/// With everything that raises and lowers prices.
	static int PriceOf(const ItemDataSO& item);
	/// Unsold, and the player can pay it.
	bool CanBuy(size_t index) const;
	void OnExtraReRollClick();
	/// A locked offer stays while the others are rolled again, also on later visits, until it is bought.
	void LockItem(int index);
	void UnlockItem(int index);
	OPERATIONS(OnExtraReRollClick, LockItem, UnlockItem)

private:
	Needed<UIModelControl> preview;
	Needed<SceneObject> extraFreeReRollBtn, zeroDollarTipGo;
	Needed<Text> extraFreeCountText;
	FIELDS(preview, extraFreeReRollBtn, zeroDollarTipGo, extraFreeCountText)

	void OnCreate() override;
	void OnOpen() override;
	void OnClose() override;
	int& FreeRolls() override;
	void Fill() override;
	void RefreshShopButton() override;
	void Pick(size_t index) override;
	void CheckPrice();
	static bool IsLocked(const ItemDataSO* item);

	std::vector<bool> sold_;
	int extraFreeRefreshCount_ = 0, zeroDollarLeft_ = 0;
	bool isZeroDollar_ = false, isShoppingInTheShop_ = false;
};

/// Gives one relic.
class RelicShop : public RerollShop {
	COMPONENT(RelicShop, RerollShop)

public:
	static RelicShop* GetRelicShop() { return Get<RelicShop>(); }
	/// Leaves without one, which a gene makes worth some gold.
	void OnCloseClick();
	OPERATIONS(OnCloseClick)

private:
	Needed<SceneObject> giveUpLayerGo;
	Needed<Text> giveUpPrice;
	FIELDS(giveUpLayerGo, giveUpPrice)

	void OnOpen() override;
	int& FreeRolls() override;
	void Fill() override;
	void Pick(size_t index) override;

	int giveUpGold_ = 0;
};

/// One attribute of the slime as it is in this run, with what the run adds to it.
class ItemShopProp : public Component {
	COMPONENT(ItemShopProp, Component)

public:
	struct Reading {
		float normalValue = 0, addValue = 0; // the second is a share
	};
	static Reading Read(PropType type);

private:
	PropType propType = PropType::None;
	Needed<Image> propIcon;
	Needed<Text> propName, propValue;
	FIELDS(propType, propIcon, propName, propValue)

	void OnCreate() override;
	void OnEnable() override { UpdatePropValueWithAni(false); }
	void UpdatePropValueWithAni(bool refreshAni);
};
