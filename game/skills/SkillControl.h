#pragma once

/// How many partners can follow, by what the player has built and tuned.
namespace SkillControl {
/// Partner slimes of a run, 1 to 5.
int GetMaxHostageSlimeSlotNumber();
/// Companions with weapon slots.
int GetSlotNumber();
} // namespace SkillControl
