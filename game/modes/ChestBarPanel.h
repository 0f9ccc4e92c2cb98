#pragma once
#include "game/ui/widgets/PanelBase.h"

class Button;
class Group;
class Image;
class Text;
class Texture;

/// A bar with chests along it ("UI/Prefabs/Modes/ChestBar").
class ChestBar : public Component {
	COMPONENT(ChestBar, Component)

public:
	struct Chest {
		Ref<Image> icon;
		Asset<Texture> icon_Open;
		Ref<Text> amount; // rises out of it
		FIELDS(icon, icon_Open, amount)
	};

	Needed<Image> fillImage;
	std::vector<Chest> chests;
	FIELDS(fillImage, chests)

	/// Puts each chest at its share of the bar.
	void Place(const std::vector<float>& ratios);
	/// Lifts its lid.
	void ChestOpen(size_t chest);
	void ShowAmount(size_t chest, int amount);
};

/// The end of a small game: the score fills a bar, and each chest that it passes adds to the reward, which an advert
/// doubles. All is paid and booked before the panel opens. Build on "UI/Prefabs/Modes/ChestBarPanel".
class ChestBarPanel : public PanelBase {
	COMPONENT(ChestBarPanel, PanelBase)

public:
	/// Books and pays the round as it stands: from now on nothing changes it, whenever the panel opens.
	void Decide();
	void OnRewardClick();
	void OnHomeClick();
	/// The bar has come to rest, and the player hasn't left yet: the buttons answer.
	bool CheckCanClose() const { return isAniEnd_ && !isLeaving_; }
	int Reward() const { return reward_; }

protected:
	struct Result {
		int score = 0, maxScore = 0;
		std::string amounts; // of each chest, separated by commas
		std::string adPlacement;
		std::vector<float> chestRatios{0.25f, 0.5f, 0.75f, 1}; // of maxScore

		float Share() const;
	};

	/// Asked once, when the round is won or lost.
	virtual Result EndRound() = 0;
	virtual std::string ScoreText(const Result& result) const;
	virtual void Book() = 0;
	/// The player leaves.
	virtual void Report(bool /*isDouble*/) {}

private:
	GameConstant::ResType resType = GameConstant::ResType::Diamond;
	float fillTime = 1; // real s for the whole bar
	AssetPath payoutSound;
	bool skipsEmptyPayout = false; // without a reward it goes home at once
	Needed<ChestBar> bar;
	Needed<Text> mTimeText, mDiamondText, ResDiamondText; // the score, the reward, and what the player owns
	Needed<Image> diamondIconTrans, resDiamondTrans; // the reward's picture flies from the one to the other
	Needed<Button> rewardBtnGo, vipRewardBtnGo, homeBtnGo;
	Needed<Group> buttons;
	FIELDS(resType, fillTime, payoutSound, skipsEmptyPayout, bar, mTimeText, mDiamondText, ResDiamondText, diamondIconTrans,
	    resDiamondTrans, rewardBtnGo, vipRewardBtnGo, homeBtnGo, buttons)

	void OnCreate() override;
	void OnGameStateChange(GameState state) override;
	bool HasBooked() const override { return isDecided_; }
	/// What the chests hold that the score has reached.
	int Prize() const;
	void Pay();
	void Show();
	void PlayTimeBarAni();
	void FillTo(float fill);
	void OpenChest(size_t chest);
	void Double();
	void HideDoubling();
	void OfferOnlyHome();
	/// The reward's line counts from what it was.
	void CountReward(int to, float seconds);
	void ResFly(int reward);

	Result result_;
	std::vector<int> amounts_;
	size_t opened_ = 0; // chests
	int reward_ = 0; // that the line shows
	int owned_ = 0; // before the first payment
	bool isDecided_ = false, isAniEnd_ = false, isDouble_ = false, isLeaving_ = false;
};
