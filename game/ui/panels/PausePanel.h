#pragma once
#include <functional>

#include "game/ui/widgets/PanelBase.h"

class LevelSlot;
class OfferCard;
class Rect;
class Toggle;
class UIModelControl;
struct Offer;

/// What the run holds: partners and items. It shows the card of the one that is chosen, or the slime with its attributes.
class DetailItem : public Component {
	COMPONENT(DetailItem, Component)

	Needed<SceneObject> partnerList, itemList, emptyGo, propsGo;
	Needed<OfferCard> card;
	Needed<LevelSlot> heroSlot; // shows the attributes
	Ref<UIModelControl> preview;
	FIELDS(partnerList, itemList, emptyGo, propsGo, card, heroSlot, preview)

	void OnEnable() override { isStale_ = true; }
	void OnUpdate(float dt) override;
	void InitDetailItems();
	/// Without an offer it shows the attributes.
	void Describe(const LevelSlot& chosen, const std::function<Offer()>& what);

	bool isStale_ = false;
};

/// The same as a panel of its own.
class DetailPanel : public ModalPanel {
	COMPONENT(DetailPanel, ModalPanel)

public:
	static void OpenDetailPanel(bool pause) { Open(pause, false); }
	/// With a button that ends the run, if the player is sure: what he has reached counts.
	static void ShowWithHome() { Open(true, true); }
	void OnHomeClick();
	OPERATIONS(OnHomeClick)

private:
	Needed<SceneObject> homeBtn;
	FIELDS(homeBtn)
	static void Open(bool pause, bool withHome);
	void OnClose() override;
};

/// What buttons call to open it.
class DetailPanelBtn : public Component {
	COMPONENT(DetailPanelBtn, Component)

	void ShowDetailAndPause() { DetailPanel::OpenDetailPanel(true); }
	void ShowDetailOnly() { DetailPanel::OpenDetailPanel(false); }
	void ShowWithHome() { DetailPanel::ShowWithHome(); }
	OPERATIONS(ShowDetailAndPause, ShowDetailOnly, ShowWithHome)
};

/// Halts the game. It has the ways out, and in a run a second page with what the run holds.
class PausePanel : public ModalPanel {
	COMPONENT(PausePanel, ModalPanel)

public:
	void OpenPausePanel() { Show(); }
	static void ClosePausePanel();
	OPERATIONS(OpenPausePanel)

private:
	Needed<Toggle> optionTab, detailTab;
	Needed<SceneObject> optionPanel, detailPanel;
	Needed<Rect> window;
	float narrowWidth = 860; // units, where there is no second page
	FIELDS(optionTab, detailTab, optionPanel, detailPanel, window, narrowWidth)
	void OnCreate() override;
	void OnOpen() override;
	void OnClose() override;
};

/// On the button that pauses: presses it when the player turns to something else in a fight.
class PauseWhenAway : public Component {
	COMPONENT(PauseWhenAway, Component)

	void OnFocus(bool focused) override { OnPause(!focused); }
	void OnPause(bool paused) override;
};

/// The ways out of a scene.
class OptionPanel : public Component {
	COMPONENT(OptionPanel, Component)

public:
	/// Asks first. A run that is left so is over, and brings nothing home, unless it is won; a main stage waits at its gate.
	static void AskForMainBase();
	/// Asks first, but at home. A run stays as it was last saved.
	static void AskForTitle();
	/// Not out of the lesson, whose player would be led back into it at every start.
	static bool MayGoHomeFrom(std::string_view scene);

private:
	Ref<SceneObject> backTitleBtnGo, backMainBaseBtnGo;
	FIELDS(backTitleBtnGo, backMainBaseBtnGo)

	void OnEnable() override;
	void OpenSetting();
	void BackToMainBase() { AskForMainBase(); }
	void BackToTitle() { AskForTitle(); }
	void QuitGame();
	OPERATIONS(OpenSetting, BackToMainBase, BackToTitle, QuitGame)
};
