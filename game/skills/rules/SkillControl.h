#pragma once

/// What the player has built and tuned gives each run.
namespace SkillControl {
/// Partner slimes of a run, 1 to 5.
int GetMaxHostageSlimeSlotNumber();
/// Companions with weapon slots.
int GetSlotNumber();
/// True when a shield of the run took the hit.
inline bool UseShield() { return false; }
} // namespace SkillControl
