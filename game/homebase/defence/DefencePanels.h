#pragma once
#include "game/core/SceneInstance.h"
#include "game/homebase/rules/GradesType.h"
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Button;
class Image;
class Rect;
class Text;

/// Sells the levels of the towers and of the ammunition.
class MainEnemyUpgradeUI : public ModalPanel {
	COMPONENT(MainEnemyUpgradeUI, ModalPanel)

public:
	void UpdateItem();
	/// A first upgrade can be paid for. Whoever has bought one before is through with the guides.
	static bool CanGuide();

private:
	void OnOpen() override { UpdateItem(); }
};

/// One card of that panel: the rank with its stars, what the next level brings, and the one button that fits.
class MainEnemyUPgradesItem : public Component {
	COMPONENT(MainEnemyUPgradesItem, Component)

public:
	void UpdateItem();
	void OnClickBuy() { Buy("Tip:screw"); }
	void OnClickBuyCard() { Buy("Tip:sugar"); }
	void OnClickCantBuy();
	void OnClickCantBuyCard();
	OPERATIONS(OnClickBuy, OnClickBuyCard, OnClickCantBuy, OnClickCantBuyCard)

private:
	GradesType gradesType = GradesType::Bullet;
	Needed<Text> tx_name, tx_level, tx_gain;
	Needed<Image> itemIcon;
	Needed<SceneObject> go_mask, go_levelmaxTips, go_StarLevel;
	Needed<SceneObject> btn_BuyBtn, btn_Cantbuy, btn_BuyBtnCard, btn_CantbuyCard, btn_BtnMaxLevel; // "Card": to a new rank
	Needed<Animator> ps_levelup;
	std::vector<Ref<SceneObject>> lis_Stars;
	std::vector<Ref<Text>> priceTexts;
	std::vector<Ref<Image>> resTypeIconList;
	FIELDS(gradesType, tx_name, tx_level, tx_gain, itemIcon, go_mask, go_levelmaxTips, go_StarLevel, btn_BuyBtn, btn_Cantbuy,
	    btn_BuyBtnCard, btn_CantbuyCard, btn_BtnMaxLevel, ps_levelup, lis_Stars, priceTexts, resTypeIconList)

	void ShowButton(int level);
	std::string GainText(int level, bool isTop) const;
	void Buy(const char* tooDearTip);
	void TowerLevelUp();
};

/// Slides onto the screen while the player stands at one of the front's stations.
class StationPopup : public Component {
	COMPONENT(StationPopup, Component)

public:
	virtual void Show();
	void Hide();
	OPERATIONS(Show, Hide)

private:
	Needed<Animator> animator;
	FIELDS(animator)
};

/// The armoury's card, whose button opens the upgrade panel.
class MainEnemyUpgradeUITriggerUI : public StationPopup {
	COMPONENT(MainEnemyUpgradeUITriggerUI, StationPopup)
	void OpenPanel();
	OPERATIONS(OpenPanel)
};

/// The bar of the wave, with a mark for each of its bosses.
class MainEnemySliderUITriggerUI : public StationPopup {
	COMPONENT(MainEnemySliderUITriggerUI, StationPopup)

public:
	static MainEnemySliderUITriggerUI* Instance() { return SceneInstance<MainEnemySliderUITriggerUI>(); }
	void Show() override;
	struct Batch {
		int kills; // before its boss comes
		GameConstant::RoleType boss;
	};
	/// With the kills of all batches, and of those that are over.
	void UpdateKillEnemyPr(const std::vector<Batch>& batches, int maxCount, int passedCount);
	void SetFill(float fill);

private:
	Needed<Text> tx_Batch, tx_GainRatio;
	Needed<Image> img_Fill;
	Needed<Rect> rect_bg;
	Needed<SceneObject> rect_BossModel, bonusGo;
	FIELDS(tx_Batch, tx_GainRatio, img_Fill, rect_bg, rect_BossModel, bonusGo)

	void OnCreate() override;
	void ShowWave();

	std::vector<Ref<SceneObject>> marks_;
};
