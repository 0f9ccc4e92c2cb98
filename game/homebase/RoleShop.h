#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Animator;
class Button;
class Group;
class Image;
class SelectBtn;
class ShopUI;
class Text;
class UIModelControl;

/// One special role in the shop, with its price in cards until it is bought.
class ShopRoleItem : public Component {
	COMPONENT(ShopRoleItem, Component)

public:
	void InitByRoleType(GameConstant::RoleType roleType, ShopUI* shop);
	GameConstant::RoleType RoleType() const { return roleType_; }
	/// Only the chosen one shows its button.
	void RefreshSelected(GameConstant::RoleType selected);

private:
	Needed<SceneObject> selectedGo, lockGo, unlockGo, priceRootGo, buyGo;
	Needed<Button> buyBtn;
	Needed<Group> buyGroup;
	Needed<SelectBtn> bgBtn;
	Needed<Text> priceText, itemName;
	Needed<Image> itemImage;
	Color lockColor{0.25f, 0.25f, 0.25f, 1}, lockSelectColor{0.8f, 0.8f, 0.8f, 1}, normalColor;
	FIELDS(selectedGo, lockGo, unlockGo, priceRootGo, buyGo, buyBtn, buyGroup, bgBtn, priceText, itemName, itemImage, lockColor,
	    lockSelectColor, normalColor)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	bool IsAffordable() const;
	void OnResUpdate();
	void OnSelectClick();
	void LetTapsThrough();
	void OnBuyClick();

	Ref<ShopUI> shopUI_;
	GameConstant::RoleType roleType_ = GameConstant::RoleType::None;
};

/// A place in the shop for a role that is still to come.
class ShopUnlockItem : public Component {
	COMPONENT(ShopUnlockItem, Component)

	Needed<Button> bgBtn;
	FIELDS(bgBtn)
	void OnStart() override;
};

/// Sells the special roles, cheapest first, and shows the chosen one on a turntable.
class ShopUI : public Component {
	COMPONENT(ShopUI, Component)

public:
	void ShowUI() { object->SetActive(true); }
	void HideUI();
	void ChooseItem(GameConstant::RoleType roleType);
	/// The role has just been bought, and cheers.
	void Celebrate(GameConstant::RoleType roleType);

private:
	Asset<Template> shopRoleItem, lockedRoleItem;
	Needed<Button> backButton;
	Needed<SceneObject> ScrollContentRectTrans, mModelIconGo;
	Needed<Animator> animator;
	Needed<Text> chooseItemName, chooseItemDesc;
	Needed<UIModelControl> uiModelControl;
	FIELDS(shopRoleItem, lockedRoleItem, backButton, ScrollContentRectTrans, mModelIconGo, animator, chooseItemName,
	    chooseItemDesc, uiModelControl)

	void OnCreate() override;
	void OnEnable() override;
	void OnHideEnd();
	OPERATIONS(ShowUI, HideUI, OnHideEnd)

	std::vector<Ref<ShopRoleItem>> shopRoleItems_;
};
