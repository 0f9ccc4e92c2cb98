#pragma once
#include "game/ui/widgets/PanelBase.h"

class EndlessStageConfig;
class Image;
class Rect;
class ResItem;
class Text;

/// A carousel of the towers: what each offers, whether it is open, and how high the player has come in it.
class EndlessStagePanel : public ModalPanel {
	COMPONENT(EndlessStagePanel, ModalPanel)

public:
	void SetTowerInfo(int towerNo);
	void LeftArrowClick() { SetTowerInfo(Beside(-1)); }
	void RightArrowClick() { SetTowerInfo(Beside(1)); }
	void OnPlayClick();

private:
	static constexpr int Towers = 3;

	Needed<Text> stageNameText, stageDescText, lockDescText, recordText, rewardMultiText;
	Needed<SceneObject> playBtn, lockGo, recordGo, noRecordGo, haveRecordGo;
	std::vector<Ref<ResItem>> rewardGoList;
	std::vector<Ref<Rect>> towerPosTrans; // left, middle, right
	std::vector<Ref<Image>> realTowerImage; // by tower
	FIELDS(stageNameText, stageDescText, lockDescText, recordText, rewardMultiText, playBtn, lockGo, recordGo, noRecordGo,
	    haveRecordGo, rewardGoList, towerPosTrans, realTowerImage)
	OPERATIONS(LeftArrowClick, RightArrowClick, OnPlayClick)

	void OnOpen() override { SetTowerInfo(1); }
	/// The tower so many places to the right of the shown one, round and round.
	int Beside(int places) const { return (currentTower_ - 1 + places + Towers) % Towers + 1; }
	void TurnCarousel();
	void ShowRewards(const EndlessStageConfig& tower);
	void ShowLockAndRecord(const EndlessStageConfig& tower);

	int currentTower_ = 1;
};
