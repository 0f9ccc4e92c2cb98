#pragma once
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Image;
class MergeSlime;
class ResItem;
class ResPanel;
class Text;
class UIModelControl;

/// Celebrates a new best slime, and pays the rewards up to its level, which the farm owes: once, and also when it is replaced.
class NewSkinPanel : public ModalPanel {
	COMPONENT(NewSkinPanel, ModalPanel)

public:
	void ShowByLevel(int slimeLevel, int bestBefore);

private:
	Needed<Text> slimeName, levelText;
	Needed<UIModelControl> uIModelControl;
	Needed<Animator> animator;
	Needed<SceneObject> bgRect; // flies to the wardrobe's button
	Needed<SceneObject> skinBtnRectTrans, skinNewGo;
	Asset<Template> resItemPrefab;
	Needed<SceneObject> resItemRootTrans;
	Needed<ResPanel> resPanel;
	FIELDS(slimeName, levelText, uIModelControl, animator, bgRect, skinBtnRectTrans, skinNewGo, resItemPrefab, resItemRootTrans,
	    resPanel)

	void OnGetBtnClick();
	void OnHideEnd() { Close(); }
	OPERATIONS(OnGetBtnClick, OnHideEnd)

	void Pay();

	std::vector<Ref<ResItem>> resItems_;
	int unpaidLevel_ = 0, bestBefore_ = 0;
};

/// A question with yes and no. Each is answered once: one that another replaces, with no.
class FarmQuestion : public ModalPanel {
	COMPONENT(FarmQuestion, ModalPanel)

public:
	using Answer = std::function<void(bool yes)>;

protected:
	void Ask(Answer answer);

private:
	void OnYesClick() { Reply(true); }
	void OnNoClick() { Reply(false); }
	OPERATIONS(OnYesClick, OnNoClick)

	void Reply(bool yes);

	Answer answer_;
};

/// Shall a new egg take the place of the one in the nest?
class EggChangePanel : public FarmQuestion {
	COMPONENT(EggChangePanel, FarmQuestion)

public:
	void ShowChangePanel(int oldLevel, int newLevel, Answer answer);

private:
	Needed<UIModelControl> uiEggModelControl;
	Needed<Text> oldLvText, newLvText;
	FIELDS(uiEggModelControl, oldLvText, newLvText)
};

/// Shall a slime go, for a tenth of its price?
class SlimeRecyclePanel : public FarmQuestion {
	COMPONENT(SlimeRecyclePanel, FarmQuestion)

public:
	void ShowRecyclePanel(MergeSlime& slime, Answer answer);

private:
	Needed<Text> slimeLevel, diamondText;
	Needed<Image> slimeIcon;
	FIELDS(slimeLevel, diamondText, slimeIcon)
};
