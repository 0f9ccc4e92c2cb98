#pragma once
#include <array>

#include "game/data/GameData.h"
#include "game/ui/widgets/PanelBase.h"

class Text;

/// What a simulation of so many seconds pays without a record's bonus: coins, diamonds, cards, screws.
std::array<int64_t, 4> SimulationPays(int seconds);

/// What the three ends of a crazy stage share: a line for each reward, and the player's balances into which they flow.
class CrazyResultPanel : public ModalPanel {
	COMPONENT(CrazyResultPanel, ModalPanel)

protected:
	using Kind = GameData::CrazyBattleMode;
	using Amounts = std::array<int, 4>; // coins, diamonds, cards, screws

	Kind crazyBattleMode = Kind::Simulate; // it answers to this kind of battle only
	Ref<Text> mCoinText, mDiamondText, mCardText, mScrewText;
	Ref<Text> ResCoinText, ResDiamondText, ResCardText, ResScrewText;
	std::vector<Ref<SceneObject>> hiddenAtEnd; // the other ways out, and what would lie below the balances
	FIELDS(crazyBattleMode, mCoinText, mDiamondText, mCardText, mScrewText, ResCoinText, ResDiamondText, ResCardText,
	    ResScrewText, hiddenAtEnd)

	/// Ends the battle if it is of this panel's kind.
	bool EndBattle();
	/// What the stage's row promises.
	static Amounts StageRewards();
	static Amounts Balances();
	void WriteRewards(const Amounts& amounts, const char* format = "+{0}");
	void WriteBalances(const Amounts& amounts);
	/// Pays and books a win, before anything shows it.
	void Win(const Amounts& paid);
	void Pay(const Amounts& amounts);
	/// What the player owned before.
	Amounts Owned() const;
	/// Lets the lines run from the first amounts to the second, in `seconds`, after `delay`.
	void CountRewards(Amounts from, Amounts to, float delay, float seconds);
	/// Leaves for home after `leaveAfter` s; the balances count up after `countAfter`.
	void Leave(float countAfter, float leaveAfter);

	Amounts paid_{};
	bool isLeaving_ = false;
};

/// A defence is won.
class CrazyStageSuccessPanel : public CrazyResultPanel {
	COMPONENT(CrazyStageSuccessPanel, CrazyResultPanel)

public:
	/// Pays and books the win; from now on nothing changes it.
	void Decide();
	/// Shows the win that is being celebrated.
	void EndVictoryLap();

private:
	Needed<SceneObject> homeBtnGo;
	FIELDS(homeBtnGo)

	void OnGameStateChange(GameState state) override;
	bool HasBooked() const override { return isDecided_; }
	void OnOpen() override;
	void OnHomeClick();
	OPERATIONS(OnHomeClick)

	bool isDecided_ = false;
};

/// A defence is lost, unless it is fought again.
class CrazyStageFailPanel : public CrazyResultPanel {
	COMPONENT(CrazyStageFailPanel, CrazyResultPanel)

	Needed<SceneObject> quitBtnGo, retryBtnGo;
	FIELDS(quitBtnGo, retryBtnGo)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;
	void OnQuitClick();
	void OnRetryClick();
	OPERATIONS(OnQuitClick, OnRetryClick)
};

/// A simulation is over: counts its seconds into rewards, shows the bonuses, and pays once or, for an advert, twice.
class CrazyStageSimulateSuccessPanel : public CrazyResultPanel {
	COMPONENT(CrazyStageSimulateSuccessPanel, CrazyResultPanel)

	Needed<Text> mTimeText, timeBonusText, recordBonusText;
	Needed<Text> bonusRatioText, doubleBonusRatioText; // both bonuses together, on the two buttons
	Needed<SceneObject> timeBonusGo, recordBonusGo, newRecordGo, homeBtnGo, rewardBtnGo;
	FIELDS(mTimeText, timeBonusText, recordBonusText, bonusRatioText, doubleBonusRatioText, timeBonusGo, recordBonusGo,
	    newRecordGo, homeBtnGo, rewardBtnGo)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;
	/// Its clip calls this.
	void OnShowEnd() { Run(PlayTimeAni()); }
	void OnHomeClick();
	void OnRewardClick();
	OPERATIONS(OnShowEnd, OnHomeClick, OnRewardClick)

	Task PlayTimeAni();
	Task PlayBonusAni();
	/// What the seconds bring without a bonus.
	static Amounts RewardsOf(int seconds);
	Amounts PayOf(bool isDouble) const;
	void ShowSeconds(int seconds);
	void ShowRatio(float ratio);
	void PopUp(SceneObject* part);
	void ResFly(bool isDouble);

	int seconds_ = 0; // that it lasted
	float timeBonus_ = 1, recordBonus_ = 1;
	bool canClose_ = false;
};
