/*
 * Records that a side mode was finished, with the time and its new status, and passes a stage's
 * start, completion or failure on to the report manager.
 */
#include "game/modes/rules/SideStage.h"

#include "game/core/bridge/GameReportManager.h"
#include "game/core/util/DateUtils.h"
#include "game/data/GameData.h"

void SideStage::StampFinish(GameConstant::GameType mode) {
	DateUtils::SaveTimeNow("LastFinishTime_" + ToText(mode));
	GameData::Instance()->SetGameStatus(mode, GameData::GameStatus::Wait);
}

// The member pointer picks the report; the mode level and parameter are worked out from the stage
// number alike for each.
static void ReportSideStage(void (GameReportManager::*what)(int, int), int stageNo) {
	GameReportManager& report = *GameReportManager::Instance();
	(report.*what)(GameReportManager::GetModeLevel(stageNo, 0, false), report.GetModelLevelParma1(std::to_string(stageNo)));
}

void SideStage::ReportStart(int stageNo) { ReportSideStage(&GameReportManager::ReportGameStart, stageNo); }
void SideStage::ReportComplete(int stageNo) { ReportSideStage(&GameReportManager::ReportGameComplete, stageNo); }
void SideStage::ReportFail(int stageNo) { ReportSideStage(&GameReportManager::ReportGameFail, stageNo); }
