#pragma once
#include "game/ui/widgets/PanelBase.h"

class Animator;
class Image;
class Text;

/// Ends a won chapter stage, which is booked and paid before the panel opens. Who goes home by its button leaves the reward
/// there; going on, an advert or the Master Pack keep it.
class SuccessPanel : public PanelBase {
	COMPONENT(SuccessPanel, PanelBase)

public:
	void OnHomeClick();
	void OnNextClick();
	void OnRewardClick();
	void OnVipRewardClick();

private:
	Needed<Text> mCoinText, mDiamondText; // the reward
	Needed<Text> ResCoinText, ResDiamondText; // what the player owns
	Needed<SceneObject> rewardBtnGo, homeBtnGo, vipRewardBtnGo;
	Needed<SceneObject> moneyIcoTrans, diamondIconTrans, resMoneyTrans, resDiamondTrans; // icons fly from these to those
	FIELDS(mCoinText, mDiamondText, ResCoinText, ResDiamondText, rewardBtnGo, homeBtnGo, vipRewardBtnGo, moneyIcoTrans,
	    diamondIconTrans, resMoneyTrans, resDiamondTrans)
	OPERATIONS(OnHomeClick, OnNextClick, OnRewardClick, OnVipRewardClick)

	void OnGameStateChange(GameState state) override;
	void OnEnable() override;
	void Book();
	/// False when a way out was taken before.
	bool TakeWayOut();
	void ResFly(bool isGoHome);
	void CountOver(int had, int amount, Text& reward, Text& owned);

	int coins_ = 0, diamonds_ = 0; // before the reward
	bool isBooked_ = false, isLeaving_ = false;
};

/// A shower of coins, one for every ten gold. When the last has fallen the scene begins anew.
class SuccessGold : public Component {
	COMPONENT(SuccessGold, Component)

public:
	void Play(int goldNumber);
	void TestPlay();
	OPERATIONS(Play, TestPlay)

private:
	void OnCreate() override;
};

/// Says that a building has been won for the home base.
class GetBuilderPanel : public Component {
	COMPONENT(GetBuilderPanel, Component)

public:
	/// `callback` runs at the OK; it may be empty.
	static void ShowNewBuilder(GameConstant::GameType gameType, std::function<void()> callback);
	void Show(GameConstant::GameType gameType, std::function<void()> callback);

private:
	Needed<Image> gameTypeIcon;
	Needed<Text> builderNameText;
	Needed<Animator> animator;
	FIELDS(gameTypeIcon, builderNameText, animator)
	OPERATIONS(OnOkClick, OnHideEnd)

	void OnOkClick();
	void OnHideEnd() { world->Destroy(object); }

	std::function<void()> endCallback_;
};

/// Ends a lost chapter stage: counts down, which taps hurry, and then shows what the stage has brought.
class FailPanel : public PanelBase {
	COMPONENT(FailPanel, PanelBase)

public:
	int LastIntTime = 0; // whole seconds left when the digit last changed

	void OnBgClick();

private:
	std::vector<Ref<SceneObject>> stage1List, stage2List; // of the countdown, and of the summary
	Needed<Animator> animator, countDownAnimator;
	Needed<Image> mCountDownFillImage;
	Needed<Text> mCoinText, mDiamondText;
	float countDownTime = 9.99f; // s
	FIELDS(stage1List, stage2List, animator, countDownAnimator, mCountDownFillImage, mCoinText, mDiamondText, countDownTime)
	OPERATIONS(OnBgClick, ChangeToState2Finish, OnHideEnd)

	void OnGameStateChange(GameState state) override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void ChangeToState2Finish();
	void OnHideEnd();

	bool isCounting_ = true;
	float leftTime_ = 0;
};

/// The digit of a FailPanel's countdown; its clip says when to write it.
class FailCountDown : public Component {
	COMPONENT(FailCountDown, Component)

	Needed<Text> timeText;
	FIELDS(timeText)
	OPERATIONS(OnTimeChange)

	void OnTimeChange();
};

/// Asks whether a saved main stage goes on or is given up.
class ContinueGamePanel : public ModalPanel {
	COMPONENT(ContinueGamePanel, ModalPanel)

public:
	/// The scene's panel, or null.
	static ContinueGamePanel* GetContinueGamePanel();

	void OnContinueClick();
	void OnGiveUpClick();
	OPERATIONS(OnContinueClick, OnGiveUpClick)
};
