#pragma once
#include "game/ui/widgets/PanelBase.h"

class Image;
class ItemDataSO;
class SelectBtn;
class Text;
class Toggle;
class WeaponDataSO;

/// What the codex tells of an item or a relic, or of its twin in the wave-survival mode.
class ShowcaseSkillDetail : public Component {
	COMPONENT(ShowcaseSkillDetail, Component)

public:
	void InitByItemData(const ItemDataSO& itemData);

private:
	Needed<Image> itemTireIcon, itemIcon;
	Needed<Text> itemName, itemDesc, itemLimit, priceText, authorName;
	Needed<SceneObject> itemTagList, lockGo, unlockGo, priceLayer, wavesGo;
	Needed<Toggle> gameToggle;
	FIELDS(itemTireIcon, itemIcon, itemName, itemDesc, itemLimit, priceText, authorName, itemTagList, lockGo, unlockGo,
	    priceLayer, wavesGo, gameToggle)

	void OnCreate() override;
	void OnToggleValueChanged(bool isOn);
	void SwitchVariant();
	OPERATIONS(SwitchVariant)

	const ItemDataSO *itemData_ = nullptr, *potatoItemData_ = nullptr;
};

/// What the codex tells of a weapon: each level that the player has reached with it.
class ShowcaseWeaponDetail : public Component {
	COMPONENT(ShowcaseWeaponDetail, Component)

public:
	void InitByItemData(const WeaponDataSO& weapon);

private:
	Needed<Image> tireIcon, itemIcon;
	Needed<Text> itemName, itemDesc;
	Needed<SceneObject> lockGo, unlockGo, starList;
	FIELDS(tireIcon, itemIcon, itemName, itemDesc, lockGo, unlockGo, starList)
};

/// One entry of a page: a shadow and "???" until the player has found it. A press or the focus opens its details.
class ShowcaseIcon : public Component {
	COMPONENT(ShowcaseIcon, Component)

public:
	void InitByItem(const ItemDataSO& item, ShowcaseSkillDetail& detail);
	void InitByItem(const WeaponDataSO& weapon, ShowcaseWeaponDetail& detail);
	/// Opens its details; it is new no more.
	void OnDetailPopBtnClick();

private:
	Needed<Image> tireImage, itemIcon;
	Needed<Text> nameText;
	Needed<SceneObject> lockGo, newGo, differentGo, starList;
	Needed<SelectBtn> detailPopBtn;
	FIELDS(tireImage, itemIcon, nameText, lockGo, newGo, differentGo, starList, detailPopBtn)

	void OnCreate() override;
	void Show(const std::string& picture, Color tier, bool isUsed, const std::string& name, bool isNew);

	std::function<void()> open_;
};

/// A page of the codex: its entries, and how many of them are found.
class ShowcasePanelBase : public Component {
	COMPONENT(ShowcasePanelBase, Component)

public:
	/// Fills it, and turns to its first entry.
	virtual void InitShowCasePanel(bool isRelic) = 0;

protected:
	Needed<SceneObject> contentGo; // a list of icons
	Needed<Text> skillTotalNumber;
	FIELDS(contentGo, skillTotalNumber)

	template <class Entry, class Detail>
	void Fill(const std::vector<const Entry*>& entries, Detail& detail);
};

class ShowcasePanelSkill : public ShowcasePanelBase {
	COMPONENT(ShowcasePanelSkill, ShowcasePanelBase)

public:
	void InitShowCasePanel(bool isRelic) override;

private:
	Needed<ShowcaseSkillDetail> skillItemDetail;
	FIELDS(skillItemDetail)
};

class ShowcasePanelWeapon : public ShowcasePanelBase {
	COMPONENT(ShowcasePanelWeapon, ShowcasePanelBase)

public:
	void InitShowCasePanel(bool isRelic) override;

private:
	Needed<ShowcaseWeaponDetail> weaponItemDetail;
	FIELDS(weaponItemDetail)
};

/// The codex: all items, relics and weapons of the runs, a page for each kind.
class ShowcasePanel : public ModalPanel {
	COMPONENT(ShowcasePanel, ModalPanel)

	Needed<Toggle> skillBtn, relicBtn, weaponBtn;
	Needed<ShowcasePanelBase> showcasePanelSkill, showcasePanelWeapon;
	FIELDS(skillBtn, relicBtn, weaponBtn, showcasePanelSkill, showcasePanelWeapon)

	void OnCreate() override;
	void OnOpen() override { ShowPage(); }
	void ShowPage();
};
