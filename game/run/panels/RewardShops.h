#pragma once
#include "game/run/panels/ShopPanel.h"
#include "game/run/rules/CrazyStageSO.h"
#include "game/run/rules/SideCatalogues.h"

class HostageSlime;
class ResPanel;

/// The choice of rewards after an elite has fallen. The only way out is to take one, or for an advert all.
class EliteShop : public ShopPanel {
	COMPONENT(EliteShop, ShopPanel)

public:
	static EliteShop* GetEliteShop() { return Get<EliteShop>(); }
	void OnVideoGetAll();
	OPERATIONS(OnVideoGetAll)

private:
	int slotCount = 3;
	FIELDS(slotCount)

	void OnOpen() override;
	void Pick(size_t index) override;
	void Choose(size_t index);

	std::vector<const EliteShopItemSO*> entries_;
};

/// Cards lie face down; each that the player turns over is his for the run.
class ConsumeItemShop : public ShopPanel {
	COMPONENT(ConsumeItemShop, ShopPanel)

public:
	static ConsumeItemShop* GetItemShop() { return Get<ConsumeItemShop>(); }
	/// Refused while there is something to turn over.
	void OnCloseClick();
	void OnMoreChanceClick();
	OPERATIONS(OnCloseClick, OnMoreChanceClick)

private:
	Needed<SceneObject> closeBtn, moreBtn, chooseTipGo;
	Needed<Text> chanceText;
	int defaultChanceCount = 2, rewardAddChanceCount = 2;
	FIELDS(closeBtn, moreBtn, chooseTipGo, chanceText, defaultChanceCount, rewardAddChanceCount)

	void OnOpen() override;
	void OnClose() override;
	void Pick(size_t index) override;
	bool HasClosedCard() const;
	bool IsDone() const { return chanceCount_ <= 0 || !HasClosedCard(); }
	void ShowChances();
	void ShowWayOut();

	std::vector<const ConsumeItemDataSO*> closed_; // by card; null once it is turned over
	int chanceCount_ = 0, totalChance_ = 0;
	bool isMoreChanceGetted_ = false;
};

/// Three cards of the deck: a body, a companion's weapon, a buff or a heap of something.
class CardChoosePanel : public ShopPanel {
	COMPONENT(CardChoosePanel, ShopPanel)

public:
	static CardChoosePanel* GetCardChoosePanel() { return Get<CardChoosePanel>(); }
	void Show(CrazyStageSO::CardType kind);
	/// The weapon that is chosen goes to that partner.
	void ShowWeaponOnly(HostageSlime& slime);
	void OnReRollClick();
	void OnGetAllClick();
	OPERATIONS(OnReRollClick, OnGetAllClick)

private:
	Needed<SceneObject> reRollBtn;
	FIELDS(reRollBtn)

	void OnOpen() override { GetNewCards(); }
	void Pick(size_t index) override;
	void GetNewCards();
	void GetCard(const CrazyStageSO::CardInfo& card);

	std::vector<CrazyStageSO::CardInfo> cards_;
	Ref<HostageSlime> currentHostageSlime_;
	bool isWeaponOnly_ = false;
};
