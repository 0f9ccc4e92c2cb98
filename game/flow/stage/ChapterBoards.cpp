#include "game/flow/stage/ChapterBoards.h"

#include "engine/ui/Graphic.h"
#include "engine/ui/Rect.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(PartProgress)
REGISTER_COMPONENT(StageProgress)
REGISTER_COMPONENT(MainStageProgress)
REGISTER_COMPONENT(Mapboard)

static constexpr float NextRewardGleam = 1.2f; // s between two gleams on what the current stage brings
static constexpr float LaterRewardTint = 0.45f; // the grey of what later ones bring

// ---- The fights of a stage

void PartProgress::SetProgress(bool isClear, bool isBoss) {
	clearGo->SetActive(isClear);
	bossGo->SetActive(isBoss);
	currentGo->SetActive(false);
}

void PartProgress::SetProgressClear() {
	clearGo->SetActive(true);
	currentGo->SetActive(false);
}

void StageProgress::InitByStage(size_t fights) {
	for (size_t i = 0; i < partProgressList.size(); i++) {
		partProgressList[i]->object->SetActive(i < fights);
		partProgressList[i]->SetProgress(false, false);
	}
	Ui::SetText(LevelName, &MainStageManager::GetCurrentStageShowName);
}

void StageProgress::ActiveLevelPartByNo(size_t partIndex) {
	for (size_t passed = 0; passed < partIndex; passed++) LevelClear(passed); // rooms without a lock are left, never won
	if (partIndex < partProgressList.size()) partProgressList[partIndex]->SetActiveProgress();
}

void StageProgress::LevelClear(size_t partIndex) {
	if (partIndex < partProgressList.size()) partProgressList[partIndex]->SetProgressClear();
}

// ---- The stages of a chapter

/// Shows a node for each stage of the current chapter, and returns how many stages that are. `fill(node, row, ahead)` is told by
/// how many stages the row lies after the current one.
template <class Fill>
static size_t ShowChapter(const std::vector<Ref<SceneObject>>& nodes, Fill fill) {
	int current = MainStageManager::GetCurrentStageLevel();
	auto rows = MainStageManager::GetChapterInfo(current);
	for (size_t i = 0; i < nodes.size(); i++) {
		nodes[i]->SetActive(i < rows.size());
		if (i < rows.size()) fill(*nodes[i], *rows[i], TableField::WholeNumberOf(rows[i]->key).value_or(0) - current);
	}
	return rows.size();
}

static void ShowStageReward(SceneObject& node, const std::string& reward, int ahead) {
	for (std::string_view name : {"build", "chest1", "chest2", "boss"}) {
		SceneObject* child = node.Find(name);
		auto* picture = child ? child->GetComponent<Image>() : nullptr;
		if (!picture) continue;
		child->SetActive(name == (reward == "builder" ? "build" : reward));
		if (ahead == 0) picture->gleamEvery = NextRewardGleam;
		if (ahead > 0) picture->color = {LaterRewardTint, LaterRewardTint, LaterRewardTint, 1};
	}
}

void MainStageProgress::OnStart() {
	size_t stages = ShowChapter(progressList, [](SceneObject& node, const StageTemplate& row, int ahead) {
		Ui::Show(node.Find("bar_not"), ahead > 0);
		Ui::Show(node.Find("bar_in"), ahead == 0);
		Ui::Show(node.Find("bar_finish"), ahead < 0);
		Ui::Show(node.Find("right_finish"), ahead < 0);
		ShowStageReward(node, row.reward, ahead);
	});
	for (Rect* rect : {bgRectTrans.Get(), mainRectTrans.Get()}) rect->SetWidth(oneLevelWidth * float(stages));
	Ui::SetText(stageText, &MainStageManager::GetChapterName);
}

void Mapboard::OnStart() {
	Ui::SetText(chapterName, &MainStageManager::GetChapterName);
	Ui::SetIcon(chapterImage, MainStageManager::GetChapterImage(), "UI/Icons/Map");
	ShowChapter(progressList, [](SceneObject& node, const StageTemplate&, int ahead) {
		Ui::Show(node.Find("not"), ahead > 0);
		Ui::Show(node.Find("in"), ahead == 0);
		Ui::Show(node.Find("finish"), ahead < 0);
	});
}
