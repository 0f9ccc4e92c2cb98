#pragma once
#include "engine/core/World.h"

class Image;
class Rect;
class Text;

/// One fight on a StageProgress.
class PartProgress : public Component {
	COMPONENT(PartProgress, Component)

public:
	void SetProgress(bool isClear, bool isBoss);
	void SetActiveProgress() { currentGo->SetActive(true); }
	void SetProgressClear();

private:
	Needed<SceneObject> clearGo, bossGo, currentGo;
	FIELDS(clearGo, bossGo, currentGo)
};

/// The bar above a chapter stage: its name, and a node for each of its fights.
class StageProgress : public Component {
	COMPONENT(StageProgress, Component)

public:
	void InitByStage(size_t fights);
	void ActiveLevelPartByNo(size_t partIndex);
	void LevelClear(size_t partIndex);

private:
	std::vector<Ref<PartProgress>> partProgressList;
	Needed<Text> LevelName;
	FIELDS(partProgressList, LevelName)
};

/// The stages of the current chapter as a strip, each with the picture of what waits at its end.
class MainStageProgress : public Component {
	COMPONENT(MainStageProgress, Component)

	Needed<Rect> bgRectTrans, mainRectTrans; // as wide as the chapter is long
	/// Each has the children "bar_not", "bar_in", "bar_finish", "right_finish", "build", "chest1", "chest2" and "boss".
	std::vector<Ref<SceneObject>> progressList;
	Needed<Text> stageText;
	float oneLevelWidth = 100; // units
	FIELDS(bgRectTrans, mainRectTrans, progressList, stageText, oneLevelWidth)

	void OnStart() override;
};

/// The same on a board in the world, below the chapter's picture.
class Mapboard : public Component {
	COMPONENT(Mapboard, Component)

	Needed<Text> chapterName;
	Needed<Image> chapterImage;
	std::vector<Ref<SceneObject>> progressList; // each has the children "not", "in" and "finish"
	FIELDS(chapterName, chapterImage, progressList)

	void OnStart() override;
};
