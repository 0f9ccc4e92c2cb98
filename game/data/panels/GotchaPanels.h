#pragma once
#include "game/data/Gotcha.h"
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Button;
class Image;
class ResPanel;
class Text;

/// One prize behind the machine's glass.
class GotchaItem : public Component {
	COMPONENT(GotchaItem, Component)

public:
	void InitByGotchaData(const GotchaGameData::GotchaStatusData& status);
	/// The roulette's light.
	void Highlight();
	void UnHighlight() { highlightGo->SetActive(false); }
	/// Shows that it has just been won, and presents it.
	void Unlock();
	/// Its lock pulses, or rattles.
	void LockFlash1();
	void LockFlash2();

private:
	Needed<SceneObject> highlightGo, lockGo, gotGo;
	Needed<Image> itemIcon, gotItemIcon;
	Needed<Text> itemName;
	Needed<Animator> animator;
	FIELDS(highlightGo, lockGo, gotGo, itemIcon, gotItemIcon, itemName, animator)

	std::string itemKey_;
};

/// The prize machine with one of its pools. A draw is paid and won at the click; the roulette only reveals it.
class GotchaPanel : public ModalPanel {
	COMPONENT(GotchaPanel, ModalPanel)

public:
	using Pool = GotchaDataSo::GotchaPoolType;
	static void ShowGotcha(Pool pool);
	Pool GotchaPoolType() const { return pool_; }

private:
	std::vector<Ref<GotchaItem>> GotchaItems; // cell i shows the pool's prize i
	Needed<Text> gotchaPriceText;
	Needed<Button> gotchaButton;
	Needed<SceneObject> switchBtnGo, closeBtnGo; // hidden during the roulette
	Needed<Text> noteText; // says why there is no draw button
	Needed<SceneObject> loftNoteGo; // says what wings need, until that is built
	FIELDS(GotchaItems, gotchaPriceText, gotchaButton, switchBtnGo, closeBtnGo, noteText, loftNoteGo)

	void OnCreate() override;
	void OnOpen() override;
	void ShowDrawButton();
	void SetRolling(bool rolling);
	void OnGotchaClick();
	Task AniUnlock(int unlockIndex);
	void Reveal(int unlockIndex);
	Task PulseLocks();
	Task RattleLocks();
	GotchaItem& Cell(int index) const { return *GotchaItems[size_t(index)]; }

	Pool pool_ = Pool::GotchaPool1;
	std::vector<int> lockedIndexList_;
};

/// Presents a skin or a wing that was won, and offers to put it on.
class GotchaGetPanel : public ModalPanel {
	COMPONENT(GotchaGetPanel, ModalPanel)

public:
	static void ShowGotchaGetPanel(const std::string& itemKey);

private:
	Needed<Text> itemName, itemDesc;
	Needed<Image> itemIcon;
	Needed<SceneObject> wingGo, skinGo; // say what it is
	Needed<SceneObject> ItemTagGo; // with a picture "bg" and a text "tagName"
	Needed<Button> useBtn;
	Needed<Text> useText;
	FIELDS(itemName, itemDesc, itemIcon, wingGo, skinGo, ItemTagGo, useBtn, useText)

	void OnCreate() override;
	void OnOpen() override;
	void OnClose() override;
	void OnUseClick();

	GotchaPrize prize_;
};

/// One offer of the exchange.
class GotchaRewardItem : public Component {
	COMPONENT(GotchaRewardItem, Component)

public:
	void InitByData(const GotchaDataSo::ExchangeData& exchangeData, ResPanel* resPanel);

private:
	Needed<Image> fromResImg, toResImg;
	Needed<Text> resName, resNumber, exchangePriceText;
	Needed<Button> exchangeBtn;
	FIELDS(fromResImg, toResImg, resName, resNumber, exchangePriceText, exchangeBtn)

	void OnCreate() override;
	void RefreshState(GameConstant::ResType changed);
	void OnExchangeClick();

	GotchaDataSo::ExchangeData offer_;
	Ref<ResPanel> resPanel_;
};

/// Trades tokens for other resources.
class GotchaRewardPanel : public ModalPanel {
	COMPONENT(GotchaRewardPanel, ModalPanel)

public:
	static void ShowExchangePanel();

private:
	std::vector<Ref<GotchaRewardItem>> GotchaRewardItems;
	Needed<ResPanel> resPanel; // what was bought flies there
	FIELDS(GotchaRewardItems, resPanel)

	void OnOpen() override;
};

/// The dot that says a draw from the first pool can be paid for.
class GotchaTrigger : public Component {
	COMPONENT(GotchaTrigger, Component)

	Needed<SceneObject> tipGo;
	FIELDS(tipGo)

	void OnCreate() override;
	void OnEnable() override { CheckTipShow(); }
	void OnLateUpdate(float dt) override;
	void CheckTipShow();

	bool isDirty_ = false;
};

/// On a button: opens the machine.
class GotchaBtn : public Component {
	COMPONENT(GotchaBtn, Component)
	void OnCreate() override;
};

/// On a button of the machine's panels: closes that panel for another one.
class GotchaSwitch : public Component {
	COMPONENT(GotchaSwitch, Component)

protected:
	/// `from` is empty in the exchange.
	virtual void OpenNext(std::optional<GotchaPanel::Pool> from) = 0;

private:
	void OnCreate() override;
};

/// To the exchange and back.
class ExchangeSwitchBtn : public GotchaSwitch {
	COMPONENT(ExchangeSwitchBtn, GotchaSwitch)
	void OpenNext(std::optional<GotchaPanel::Pool> from) override;
};

/// To the extra pool and back; hidden while that is empty.
class GotchaPanelSwitchBtn : public GotchaSwitch {
	COMPONENT(GotchaPanelSwitchBtn, GotchaSwitch)
	void OnEnable() override;
	void OpenNext(std::optional<GotchaPanel::Pool> from) override;
};

/// To the second pool and back.
class GotchaPoolChangeBtn : public GotchaSwitch {
	COMPONENT(GotchaPoolChangeBtn, GotchaSwitch)
	void OpenNext(std::optional<GotchaPanel::Pool> from) override;
};
