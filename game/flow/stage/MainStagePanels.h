#pragma once
#include "game/flow/rules/StageControl.h"
#include "game/ui/widgets/PanelBase.h"

class Image;
class Text;

/// One of the three chests on a stage's card. Enough finished rooms earn it, and a tap collects it.
class MainStagePanelChest : public Component {
	COMPONENT(MainStagePanelChest, Component)

public:
	void InitState(size_t chestNo, int stageNo, const StageConfig::PartReward& partReward, bool isHard);
	void OnGetClick();
	OPERATIONS(OnGetClick)

private:
	Needed<SceneObject> notGetGo, getGo, gotGo;
	Needed<Text> progressText;
	Ref<SceneObject> rewardList; // a ResItem for each thing in it
	FIELDS(notGetGo, getGo, gotGo, progressText, rewardList)

	void ShowStatus();

	size_t chestNo_ = 0;
	int stageNo_ = 0;
	bool isHard_ = false;
	StageConfig::PartReward partReward_;
};

/// Chooses a main stage and its difficulty. Opening it gives a saved stage up.
class MainStagePanel : public ModalPanel {
	COMPONENT(MainStagePanel, ModalPanel)

public:
	using PlayAction = std::function<void(int stageNo, bool isHard)>;
	using ModalPanel::Show;
	void Show(PlayAction onPlayActionFinish);
	void SetStageInfo(int stageNo, bool isHard);

private:
	Needed<Text> stageNameText, stageDescText;
	Needed<Image> stageIcon;
	std::vector<Ref<Image>> enemyIconList, hostageIconList;
	std::vector<Ref<Text>> hostageLvTextList;
	std::vector<Ref<MainStagePanelChest>> chestList;
	Needed<SceneObject> playBtn, lockGo, clearGo, normalGo, hardGo;
	Needed<SceneObject> leftArrowBtn, rightArrowBtn;
	Needed<SceneObject> leftArrowTipGo, rightArrowTipGo, normalRedDotGo, hardRedDotGo; // a chest waits there
	Needed<SceneObject> hardBtnLockGo, normalBtnSelectGo, hardBtnSelectGo;
	FIELDS(stageNameText, stageDescText, stageIcon, enemyIconList, hostageIconList, hostageLvTextList, chestList, playBtn, lockGo,
	    clearGo, normalGo, hardGo, leftArrowBtn, rightArrowBtn, leftArrowTipGo, rightArrowTipGo, normalRedDotGo, hardRedDotGo,
	    hardBtnLockGo, normalBtnSelectGo, hardBtnSelectGo)

	void OnPlayClick();
	void OnLeftClick() { SetStageInfo(currentStageNo_ - 1, currentIsHard_); }
	void OnRightClick() { SetStageInfo(currentStageNo_ + 1, currentIsHard_); }
	void OnHardClick() { ChangeDifficulty(true); }
	void OnNormalClick() { ChangeDifficulty(false); }
	OPERATIONS(OnPlayClick, OnLeftClick, OnRightClick, OnHardClick, OnNormalClick)

	void OnOpen() override;
	void ChangeDifficulty(bool isHard);
	void ShowCard(const StageConfig& stage);
	void ShowWays();

	PlayAction onPlayActionFinish_;
	int currentStageNo_ = 1;
	bool currentIsHard_ = false;
};

/// Tells, once, that the hard stages are open.
class HardCorePanel : public ModalPanel {
	COMPONENT(HardCorePanel, ModalPanel)

public:
	static void ShowHardCorePanel();
};

/// Ends a main stage, won or lost: books it, pays its rewards by the share of rooms that were finished, and shows them.
class MainStageSuccessPanel : public ResultPanel {
	COMPONENT(MainStageSuccessPanel, ResultPanel)

public:
	void OnGetClick();
	/// These two pay once more: for an advert, and without one for who owns the Master Pack.
	void OnRewardClick();
	void OnVipRewardClick();
	OPERATIONS(OnGetClick, OnRewardClick, OnVipRewardClick)
	/// Pays and books the stage; from now on nothing changes it.
	void Book(bool isWon);

private:
	Needed<SceneObject> getBtnGo, rewardBtnGo, vipRewardBtnGo;
	Needed<SceneObject> resItemContentRoot; // its first child is the pattern of a reward's line
	Needed<Text> survivePassText;
	Needed<SceneObject> successPanel, failPanel, victoryBannerGo, failBannerGo;
	FIELDS(getBtnGo, rewardBtnGo, vipRewardBtnGo, resItemContentRoot, survivePassText, successPanel, failPanel, victoryBannerGo,
	    failBannerGo)

	void OnGameStateChange(GameState state) override;
	bool HasBooked() const override { return isBooked_; }
	void OnOpen() override;
	void Pay() const;
	void Leave(bool isDouble);

	std::vector<StageConfig::ResReward> rewards_; // for the rooms that were finished
	int finished_ = 0; // rooms
	bool isBooked_ = false, isWon_ = false, isLeaving_ = false;
};

/// The two gates at home. That of the stages offers a saved stage first; that of the chapters is there once the last stage is
/// won.
class MainStageGates : public Component {
	COMPONENT(MainStageGates, Component)

	Needed<SceneObject> chapterGateGo, newsGo; // a chest waits
	Needed<Text> nextStageText;
	FIELDS(chapterGateGo, newsGo, nextStageText)
	OPERATIONS(OfferStages, OfferChapter)

	void OnStart() override;
	void ShowNews();
	void OfferStages();
	void OfferChapter();
};
