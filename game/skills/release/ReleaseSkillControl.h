#pragma once
#include "game/core/GameConstant.h"

class HudUI;

/// The charged attack of the body that the player fights in. No role has one yet.
namespace ReleaseSkillControl {
inline void CreateReleaseSkill(GameConstant::RoleType role, HudUI* bar) { (void)role, (void)bar; }
inline void Charge() {}
inline void StopCharge() {}
inline void EndCharge() {}
inline float CalculateReleaseDamageReduce() { return 0; }
} // namespace ReleaseSkillControl
