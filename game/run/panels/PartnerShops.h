#pragma once
#include "game/core/GameConstant.h"
#include "game/run/panels/ShopPanel.h"

class HostageSlime;
class UIModelControl;

/// Arms a slime that was just rescued. The only way out is to pick a weapon.
class WeaponShop : public ShopPanel {
	COMPONENT(WeaponShop, ShopPanel)

public:
	static WeaponShop* GetWeaponShop() { return Get<WeaponShop>(); }
	/// A second slime waits for its turn.
	void ShowWeaponShop(HostageSlime& slime);
	/// Shares out the levels that a gene adds among so many offers.
	static std::vector<int> RollLevels(size_t offers, float geneValue);
	/// Every weapon on the table gets a level more.
	void UpdateWeapons();
	OPERATIONS(UpdateWeapons)

private:
	Needed<UIModelControl> preview;
	FIELDS(preview)

	void OnOpen() override;
	void LayWeapons();
	void Pick(size_t index) override { OnWeaponChoose(*weapons_[index], levels_[index]); }
	void OnWeaponChoose(const WeaponDataSO& weapon, int level);

	Ref<HostageSlime> slime_;
	std::vector<const WeaponDataSO*> weapons_;
	std::vector<int> levels_;
};

/// A panel that lists the run's partners, of whom one is chosen.
class PartnerPanel : public ModalPanel {
	COMPONENT(PartnerPanel, ModalPanel)

protected:
	Needed<SceneObject> partnerList;
	FIELDS(partnerList)

	void ListPartners();
	virtual void ChooseWeapon(size_t index);

	size_t chooseIndex_ = 0;
};

/// Raises the partners' weapons, for as many hammers as the weapon has levels.
class Smithy : public PartnerPanel {
	COMPONENT(Smithy, PartnerPanel)

public:
	static Smithy* GetSmithy() { return Ui::Panel<Smithy>("UI/Prefabs/Shop/Smithy"); }
	void OnUpgradeClick();
	void OnRewardClick();
	OPERATIONS(OnUpgradeClick, OnRewardClick)

private:
	Needed<UIModelControl> preview;
	Needed<Text> weaponName, weaponDesc, upgradeCostText, rewardAddCountText;
	Needed<SceneObject> upgradeBtn, rewardBtn, leaveBtn, weaponStars;
	FIELDS(preview, weaponName, weaponStars, weaponDesc, upgradeCostText, rewardAddCountText, upgradeBtn, rewardBtn, leaveBtn)

	void OnOpen() override;
	void OnClose() override;
	void ChooseWeapon(size_t index) override;
	/// Of the chosen weapon's next level; 0 when it has none.
	int Cost() const;
	bool CanUpgrade() const;
};

/// A slime was rescued for which there is no place: the player takes a reward instead, or lets a partner go.
class SlimeFullPanel : public ModalPanel {
	COMPONENT(SlimeFullPanel, ModalPanel)

public:
	struct ResInfo {
		GameConstant::ResType resType = GameConstant::ResType::None; // for its picture
		GameConstant::LootObject lootType = GameConstant::LootObject::None;
		int resValue = 0;
		FIELDS(resType, lootType, resValue)
	};
	static SlimeFullPanel* GetSlimeFullPanel() { return Ui::Panel<SlimeFullPanel>("UI/Prefabs/Shop/SlimeFullPanel"); }
	void Show(HostageSlime& slime);
	void OnGetClick();
	void OnChangeClick();
	OPERATIONS(OnGetClick, OnChangeClick)

private:
	Needed<UIModelControl> preview;
	Needed<Image> resIcon;
	Needed<Text> numberText, goldPriceText;
	std::vector<ResInfo> ResInfos;
	FIELDS(preview, resIcon, numberText, goldPriceText, ResInfos)

	void OnOpen() override;
	Ref<HostageSlime> slime_;
	ResInfo reward_;
};

/// Which partner makes way for the new slime.
class SlimeFullChangePanel : public PartnerPanel {
	COMPONENT(SlimeFullChangePanel, PartnerPanel)

public:
	static SlimeFullChangePanel* GetSlimeFullChangePanel() {
		return Ui::Panel<SlimeFullChangePanel>("UI/Prefabs/Shop/SlimeFullChangePanel");
	}
	void Show(HostageSlime& slime, std::function<void()> closeAction);
	void OnChangeClick();
	OPERATIONS(OnChangeClick)

private:
	void OnOpen() override { ListPartners(); }
	Ref<HostageSlime> slime_;
};
