#pragma once
#include "game/core/GameConstant.h"

/// The buffs that loot gives for the rest of a run.
namespace BuffControl {
/// 1 without the buff.
float GetBuffRatio(GameConstant::LootObject buff);
} // namespace BuffControl
