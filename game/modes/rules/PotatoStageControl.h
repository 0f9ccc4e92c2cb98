#pragma once
#include "game/core/GameConstant.h"

/// How hard the current wave of wave survival is and what it pays. There are no waves yet, so the answers are neutral.
namespace PotatoStageControl {
inline int Wave() { return 1; }
/// False for the wave that closes a zone.
inline bool IsNormalWave() { return true; }
/// The share that shops add to their prices.
inline float GetShopPriceRate() { return 0; }
inline int GetPerEnemyGold() { return 0; }
inline int GetEliteGold(bool /*isEasy*/) { return 0; }
inline int GetBossGold(bool /*isEasy*/) { return 0; }

inline int HpLevel(bool /*isBoss*/) { return 1; }
inline int AtkLevel(bool /*isBoss*/) { return 1; }
inline float HpFactor(bool /*isBoss*/) { return 1; }
inline float MoveSpeedFactor(bool /*isBoss*/) { return 1; }
/// Added to an enemy's own resistance of that kind.
inline float Resistance(PropType /*kind*/, bool /*isBoss*/) { return 0; }
} // namespace PotatoStageControl
