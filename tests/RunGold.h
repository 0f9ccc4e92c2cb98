#pragma once
#include "game/data/GameData.h"

/// The gold that the player holds in the present run.
inline int RunGold() { return GameData::Instance()->GetTempResByType(GameConstant::ResType::Gold); }
