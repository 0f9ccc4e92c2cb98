#pragma once
#include "game/data/tables/SkillType.h"

/// What the player has built and tuned gives each run.
namespace SkillControl {
/// Partner slimes of a run, 1 to 5.
int GetMaxHostageSlimeSlotNumber();
/// Companions with weapon slots.
int GetSlotNumber();
/// How often the farm's levels so far have granted it.
int GetSkillLevel(SkillType type);
} // namespace SkillControl
