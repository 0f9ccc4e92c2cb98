#pragma once
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Image;
class SkinPanel;
class Text;
class Toggle;

/// A cell of the wardrobe: a look of the farm's slimes, owned once one of its level was bred. A press puts it
/// on, or tells how to get it.
class SkinItem : public Component {
	COMPONENT(SkinItem, Component)

public:
	void InitByLevel(int number);
	/// Shows whether it is locked or worn.
	virtual void RefreshState();
	bool IsWorn() const;

protected:
	Needed<Image> skinIcon;
	Needed<SceneObject> lockGo, selectedGo;
	Ref<Text> skinLevelNumber;
	FIELDS(skinIcon, lockGo, selectedGo, skinLevelNumber)

	virtual SkinType Kind() const { return SkinType::Slime; }
	virtual bool IsOwned() const;
	virtual void OnSelectClick();
	void Wear() const;

	int number_ = 0;
};

/// A special skin, which is bought, built, won or given.
class VipSkinItem : public SkinItem {
	COMPONENT(VipSkinItem, SkinItem)

public:
	/// Also unlocks one whose purchase or building the player has by now.
	void RefreshState() override;

protected:
	bool IsOwned() const override;
	void OnSelectClick() override;
	void OnCreate() override;
};

/// A wing; none can be had before their loft is built.
class WingSkinItem : public VipSkinItem {
	COMPONENT(WingSkinItem, VipSkinItem)

public:
	void RefreshState() override;

private:
	Needed<SceneObject> notfoundGo;
	FIELDS(notfoundGo)

	SkinType Kind() const override { return SkinType::Wing; }
	bool IsOwned() const override;
	void OnSelectClick() override;
};

/// Tells about the skin or wing that is worn, and sells its next level.
class SkinDetail : public Component {
	COMPONENT(SkinDetail, Component)

public:
	void ShowSkinDetail(int number) { Show(SkinType::Slime, number); }
	void ShowWingDetail(int number) { Show(SkinType::Wing, number); }

private:
	Needed<Text> skinName, skinDesc;
	Needed<Image> skinIcon;
	Needed<SceneObject> attackTypeGo;
	Needed<Text> tagName;
	Needed<Image> tagBg;
	Needed<SceneObject> elderTagGo, testerTagText, activityTagGo, signinGo; // badges of a gift look
	Needed<SceneObject> skinLevelLayerGo, levelUpBtn, levelUpBtn2, switchSkinBtn;
	Needed<Text> skinLevelText, levelUpPriceText;
	Needed<Image> levelUpResIcon;
	FIELDS(skinName, skinDesc, skinIcon, attackTypeGo, tagName, tagBg, elderTagGo, testerTagText, activityTagGo, signinGo,
	    skinLevelLayerGo, levelUpBtn, levelUpBtn2, switchSkinBtn, skinLevelText, levelUpPriceText, levelUpResIcon)

	void OnLevelUpClick();
	/// Between the gift look and the plain one.
	void OnSkinSwitchClick();
	OPERATIONS(OnLevelUpClick, OnSkinSwitchClick)

	void Show(SkinType kind, int number);
	void ShowAttackType();
	void ShowGift();
	void InitLevelData();
	int Level() const;
	/// Null at the last level.
	const SkinDataConfigSO::SkinLevelUpData* NextLevel() const;

	SkinType kind_ = SkinType::Slime;
	int number_ = 0;
	SkinDataConfigSO::SkinData data_;
};

/// The wardrobe's mirror: the slime as it is dressed, with its wing.
class SkinCamera : public Component {
	COMPONENT(SkinCamera, Component)

	Needed<SceneObject> slime, wingPoint;
	FIELDS(slime, wingPoint)

	void OnCreate() override;
	void OnEnable() override;
	void ShowWing();
};

/// The wardrobe: the farm's looks, special skins and wings, a tab each.
class SkinPanel : public ModalPanel {
	COMPONENT(SkinPanel, ModalPanel)

	struct Tab {
		Ref<Toggle> toggle;
		Ref<SceneObject> page, cells;
		Asset<Template> item;
		FIELDS(toggle, page, cells, item)
	};
	Tab normalTab, vipTab, wingTab;
	Needed<SceneObject> wingLockTabGo, wingLockContentGo;
	Needed<SkinDetail> skinDetail;
	Needed<Animator> animator;
	FIELDS(normalTab, vipTab, wingTab, wingLockTabGo, wingLockContentGo, skinDetail, animator)

	void OnBackClick();
	void OnHideEnd() { Close(); }
	OPERATIONS(OnBackClick, OnHideEnd)

	void OnCreate() override;
	void OnOpen() override;
	std::array<Tab*, 3> Tabs() { return {&normalTab, &vipTab, &wingTab}; }
	void AddItem(const Tab& tab, int number);
	void ShowTab(Tab& tab);
	void RefreshOnSelected();

	Tab* shown_ = nullptr;
};
