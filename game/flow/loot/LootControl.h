#pragma once
#include "engine/core/Math.h"
#include "game/core/GameConstant.h"

class EnemyChest;

/// Everything that fights leave behind comes through here.
namespace LootControl {
inline float CollectRange() { return 3.5f; }
/// An amount of a resource, in `piles` heaps (below 1: as many as fit).
void ThrowRes(GameConstant::LootObject loot, int count, Vec3 at, int piles = -1);

// Pickups don't lie on the ground yet, so these leave nothing.
inline void ThrowItem(GameConstant::LootObject, Vec3, bool /*isThrow*/) {}
inline void ThrowWeapon(GameConstant::LootObject, Vec3) {}
inline void ThrowBossItem(GameConstant::LootObject, Vec3) {}
inline void ThrowWeaponBox(Vec3) {}
inline void ThrowShopBox(Vec3) {}
inline void ThrowBossShopBox(Vec3) {}
inline void CollectByEnemyChest(EnemyChest&) {}
} // namespace LootControl
