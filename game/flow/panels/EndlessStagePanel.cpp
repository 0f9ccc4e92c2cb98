/*
 * Shows one of three towers in the middle of a carousel, with its texts, rewards, lock and record.
 * Opening and both arrows go through SetTowerInfo, which stores the tower number first because the
 * carousel and the lock check read it back. Play calls ChooseStage before it leaves for the
 * endless scene.
 */
#include "game/flow/panels/EndlessStagePanel.h"

#include "engine/ui/Graphic.h"
#include "game/core/SceneInstance.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/util/Numbers.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/ui/widgets/ResCounters.h"

using namespace GameConstant;

REGISTER_COMPONENT(EndlessStagePanel)

static constexpr float CarouselTime = 0.5f; // s
static constexpr Color SideTowerColor{0.5f, 0.5f, 0.5f, 1};

void EndlessStagePanel::SetTowerInfo(int towerNo) {
	currentTower_ = towerNo;
	TurnCarousel();
	const EndlessStageConfig* tower = EndlessStageControl::Instance()->GetStageConfigByStageNo(towerNo);
	if (!tower) return;
	stageNameText->SetText(tower->GetStageName());
	stageDescText->SetText(tower->GetStageDesc());
	ShowRewards(*tower);
	ShowLockAndRecord(*tower);
}

void EndlessStagePanel::TurnCarousel() {
	if (realTowerImage.size() != Towers || towerPosTrans.size() != Towers)
		return LogError(object->Path() + ": needs three towers");
	for (int side : {-1, 0, 1}) {
		// With tower 1 in the middle, Beside(-1) gives (1 - 1 - 1 + 3) % 3 + 1 = 3, so tower 3
		// slides to the left slot and tower 2 to the right.
		Image* picture = realTowerImage[size_t(Beside(side) - 1)];
		Rect* slot = towerPosTrans[size_t(side + 1)];
		if (!picture || !slot) continue;
		// Moving and scaling are tweened apart, so both are killed, or a quick second click would
		// leave old tweens pulling at the picture.
		world->tweens.Kill(picture->GetRect(), true);
		world->tweens.Kill(picture->object, true);
		picture->color = side ? SideTowerColor : Color{};
		picture->GetRect()->MoveTo(slot->Position(), CarouselTime);
		world->tweens.Scale(picture->object, slot->object->LocalScale(), CarouselTime).Real();
	}
}

void EndlessStagePanel::ShowRewards(const EndlessStageConfig& tower) {
	for (size_t i = 0; i < rewardGoList.size(); i++) {
		if (!rewardGoList[i]) continue;
		// Slots past the tower's rewards are hidden, and rewards past the last slot aren't shown.
		rewardGoList[i]->object->SetActive(i < tower.RewardDataList.size());
		if (i < tower.RewardDataList.size()) rewardGoList[i]->InitByRes(tower.RewardDataList[i].resType, 0);
	}
	rewardMultiText->SetText(NumberText(tower.RewardMultiple, 1));
}

void EndlessStagePanel::ShowLockAndRecord(const EndlessStageConfig& tower) {
	bool isOpen = currentTower_ <= EndlessManager::Instance()->GetMaxUnlockStageLevel();
	int record = EndlessStageControl::GetEndlessRecord(currentTower_);
	playBtn->SetActive(isOpen);
	lockGo->SetActive(!isOpen);
	lockDescText->SetText(tower.GetLockDesc());
	recordGo->SetActive(isOpen);
	noRecordGo->SetActive(record == 0);
	haveRecordGo->SetActive(record > 0);
	recordText->SetText(std::to_string(record));
}

void EndlessStagePanel::OnPlayClick() {
	EndlessManager::Instance()->ChooseStage();
	LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGROCKET, GameType::EndlessStage);
	Close();
}
