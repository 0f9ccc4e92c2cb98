#pragma once
#include "engine/core/World.h"

class LevelPart;
struct StageTemplate;

/// The main mode in chapters: all rooms of a stage stand in a row and are crossed on foot, up to a key.
namespace MainStageManager {
/// The row to play next: the one after the last that was won, and in the end again and again the last.
int GetCurrentStageLevel();
/// "Chapter stage 3"
std::string GetCurrentStageShowName();
/// Both are empty for a stage without a row.
std::string GetChapterName();
std::string GetChapterImage();
/// All rows of that stage's chapter.
std::vector<const StageTemplate*> GetChapterInfo(int currentStageNo);

/// Null until a stage has been made.
const StageTemplate* CurrentStageConfig();
int CurrentStageNo();
/// Of the fight that began or was won last, from 0.
int CurrentBattlePartIndex();

void ActiveLevelPart(LevelPart& levelPart);
void LevelClear(LevelPart& levelPart);
void HideAllWall();
/// Books a won stage. The main stages' progress is not touched.
void StageFinish();
void ReportFinish(bool useDouble);
} // namespace MainStageManager

/// Makes the chapter stage of its scene, below itself.
class MainStageGenerator : public Component {
	COMPONENT(MainStageGenerator, Component)
	void OnStart() override;
	Task CreateStage(int stageNo);
};
