#pragma once
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Button;
class Image;
class PromotePanel;
class Text;

/// Slides in while the player is in a rest room, and sells lasting strength for coins.
class PropLevelUpPanel : public Component {
	COMPONENT(PropLevelUpPanel, Component)

public:
	/// Only once the player has finished a room, ever.
	void ShowByActiveLevel();
	void ShowByTrigger();
	void Hide();
	/// An arrow points at it, once.
	void ShowGuide();
	void HideGuide();

private:
	Needed<Animator> animator;
	Needed<SceneObject> content; // off while it is away, so that its keys buy nothing
	FIELDS(animator, content)
	OPERATIONS(ShowByTrigger, Hide, ShowGuide, OnHideEnd)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void ActiveLevelPart();
	void OnHideEnd();

	bool isShowGuide_ = false, wasLoading_ = false;
};

/// Sells the next level of one attribute.
class PropLevelBtn : public Component {
	COMPONENT(PropLevelBtn, Component)

public:
	void OnPropClick();
	void RefreshState();

private:
	PropType propType = PropType::Hp;
	Needed<Text> nameText, levelText, priceText;
	Needed<Button> btn;
	Needed<SceneObject> maskGo, redDotGo; // too dear, and within the player's means
	Asset<Template> propUpTipGo; // with the texts "PropUpTip:name" and "value"
	FIELDS(propType, nameText, levelText, priceText, btn, maskGo, redDotGo, propUpTipGo)
	OPERATIONS(OnPropClick)

	void OnCreate() override;
	std::string Name() const;
	std::string GainText(float gained) const;
	void ShowGain(float gained);
};

/// Sells the slime's next level; at the end of a rank it leads to the promotion.
class LevelUpPanel : public Component {
	COMPONENT(LevelUpPanel, Component)

public:
	void RefreshData();
	/// The last level before the next promotion.
	static int GetEvolveLevel();
	void OnBuyClick();
	void OnEvolveClick();

private:
	Needed<Text> levelText, atkText, hpText, priceText;
	Needed<Image> skinImage;
	Needed<SceneObject> buyBtn, evolveBtn, promoteRedDot;
	Needed<PromotePanel> promotePanel;
	FIELDS(levelText, atkText, hpText, priceText, skinImage, buyBtn, evolveBtn, promoteRedDot, promotePanel)
	OPERATIONS(OnBuyClick, OnEvolveClick)

	void OnCreate() override;
	void OnStart() override { RefreshData(); }
	void ShowOffer();
};

/// Sells the promotion into the next rank, for sugar.
class PromotePanel : public ModalPanel {
	COMPONENT(PromotePanel, ModalPanel)

public:
	/// `currentLevel` is the last of the old rank.
	void ShowAt(int currentLevel);
	void OnEvolveClick();

private:
	Ref<LevelUpPanel> levelUpPanel;
	Needed<Text> currentMaxLevelText, nextMaxLevelText, sugarPriceText;
	FIELDS(levelUpPanel, currentMaxLevelText, nextMaxLevelText, sugarPriceText)
	OPERATIONS(ShowAt, OnEvolveClick)

	int level_ = 0, evolvePrice_ = 0;
};

/// Tells what the promotion has brought.
class PromoteNotice : public PassingTip {
	COMPONENT(PromoteNotice, PassingTip)

public:
	static void ShowPromoteNotice();
	void Show();

private:
	Needed<Text> atkText, hpText;
	FIELDS(atkText, hpText)
};

/// A prompt that comes and goes as the scene says, by its animator's "Show".
class UpgradeTriggerUI : public Component {
	COMPONENT(UpgradeTriggerUI, Component)

public:
	void Show();
	void Hide();

private:
	Needed<Animator> animator;
	FIELDS(animator)
	OPERATIONS(Show, Hide)
};
