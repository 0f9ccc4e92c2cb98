#pragma once
#include "engine/core/Math.h"
#include "game/core/GameConstant.h"

/// Everything that fights leave behind comes through here.
namespace LootControl {
/// An amount of a resource, in `piles` heaps (below 1: as many as fit).
void ThrowRes(GameConstant::LootObject loot, int count, Vec3 at, int piles = -1);
} // namespace LootControl
