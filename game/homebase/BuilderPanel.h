#pragma once
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/ui/widgets/PanelBase.h"

class BuilderPanel;
class Button;
class Image;
class SelectBtn;
class Text;

/// One entry of the construction panel: what it is, and its price or what it still needs.
class BuilderItem : public Component {
	COMPONENT(BuilderItem, Component)

public:
	/// True when it is new.
	bool InitByItem(BuilderItemType itemType);
	BuilderItemType ItemType() const { return itemType_; }

private:
	Needed<SceneObject> lockGo, redGo, unlockedGo, buyGo;
	Needed<Image> iconImage, resTypeImage;
	Needed<Text> nameText, descText, priceText, needText;
	Needed<Button> buyBtn;
	Needed<SelectBtn> selectBtn;
	FIELDS(lockGo, redGo, unlockedGo, buyGo, iconImage, resTypeImage, nameText, descText, priceText, needText, buyBtn, selectBtn)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	bool IsAffordable() const;
	void RefreshPriceColor();
	void MarkSeen();
	void OnBuyClick();

	BuilderItemType itemType_ = BuilderItemType::None;
	int64_t showFrame_ = 0;
};

/// A tab of the construction panel. It is a construction item itself, and opens once that is unlocked.
class BuilderTab : public Component {
	COMPONENT(BuilderTab, Component)

public:
	BuilderDataControl::BigType tabType = BuilderDataControl::BigType::Tab; // what it lists
	BuilderItemType tabKey = BuilderItemType::None;

	/// Its name, its lock and its badge, as they are now.
	void RefreshTabState(bool isChosen);

private:
	Needed<SceneObject> chooseGo, lockGo, redDotGo;
	Needed<Text> nameText;
	Needed<Button> chooseButton;
	FIELDS(tabType, tabKey, chooseGo, lockGo, redDotGo, nameText, chooseButton)
	void OnCreate() override;
};

/// Where buildings and upgrades are bought, a tab at a time.
class BuilderPanel : public ModalPanel {
	COMPONENT(BuilderPanel, ModalPanel)

public:
	/// Nothing happens for a tab that is locked.
	void SelectTab(BuilderItemType tabKey);
	/// To the next tab, over one that is locked.
	void OnLeftClick() { Step(-1); }
	void OnRightClick() { Step(1); }
	void ReloadCurrentTab();
	/// It fades while a building is shown off, and takes no orders meanwhile.
	void StepAside(bool aside);
	bool IsAside() const { return isAside_; }

private:
	std::vector<Ref<BuilderTab>> builderTabs; // from left to right
	Needed<SceneObject> builderItems; // a list of entries
	FIELDS(builderTabs, builderItems)
	OPERATIONS(OnLeftClick, OnRightClick)

	void OnOpen() override;
	void OnClose() override;
	void Step(int direction);

	int currentTab_ = 0;
	bool isAside_ = false;
};
