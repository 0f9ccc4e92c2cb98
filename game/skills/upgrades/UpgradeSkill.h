#pragma once
#include "engine/core/Math.h"

/// The skills that grow with every copy held, as fights ask for them. Without such a skill the answers are neutral.
namespace UpgradeSkills {
inline void DebuffExplosion(Vec3 at, int debuffCount) { (void)at, (void)debuffCount; }
} // namespace UpgradeSkills
