#pragma once
#include "game/core/GameConstant.h"

/// What the side modes with numbered stages book and report alike.
namespace SideStage {
/// Notes that the mode was finished just now, and asks for its waiting status.
void StampFinish(GameConstant::GameType mode);

void ReportStart(int stageNo);
void ReportComplete(int stageNo);
void ReportFail(int stageNo);
} // namespace SideStage
