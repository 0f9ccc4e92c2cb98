#pragma once
#include "engine/core/Math.h"

class EnemyBase;

/// What a dead enemy pays, by the mode that is being played.
namespace EnemyRewards {
/// Throws the loot at `dropPoint`, and after an elite or a boss opens what it guards.
void Pay(EnemyBase& enemy, Vec3 dropPoint);
/// An elite has fallen, and his reward is still to come or to be chosen: no way leads on before.
bool IsChoiceDue();
} // namespace EnemyRewards
