#pragma once
#include "engine/core/Math.h"

class EnemyBase;

/// The skills that grow with every copy held, as fights ask for them. Without such a skill the answers are neutral.
namespace UpgradeSkills {
/// What a pylon leaves of a hit.
inline int PylonShield(int damage) { return damage; }
inline void DebuffExplosion(Vec3 at, int debuffCount) { (void)at, (void)debuffCount; }
/// The smile turns this enemy into a fan.
inline bool WantsFan(EnemyBase* enemy) { return (void)enemy, false; }
inline void AddFans(EnemyBase* enemy) { (void)enemy; }
inline void RemoveFans(EnemyBase* enemy) { (void)enemy; }
/// The share of hit points that super fans gain; below 0 for plain fans.
inline float SuperFansHp() { return -1; }
} // namespace UpgradeSkills
