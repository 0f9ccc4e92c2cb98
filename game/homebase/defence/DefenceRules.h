#pragma once
#include <optional>
#include <string>

#include "game/core/GameConstant.h"
#include "game/homebase/rules/GradesType.h"

/// The numbers of the home base's defence, and the keys under which it is saved.
namespace Defence {

inline constexpr const char *BatchKey = "MainEnemy_Batch", *KillsKey = "MainEnemy_KillEnemyCount",
                            *BossHpKey = "MainEnemy_BatchBossHpP", *ChestKey = "MainSceneCreateCheatLevel";
inline constexpr const char *PendingCoinsKey = "MainEnemy_CoinNumber", *PendingDiamondsKey = "MainEnemy_DiamondNumber",
                            *PendingCardsKey = "MainEnemy_CardNumber", *PendingSugarKey = "MainEnemy_SugarNumber";
inline std::string LevelKey(GradesType grade) { return GameConstant::MainScene_AmmoUpGrade + ToText(grade); }
inline std::string UnlockKey(GradesType grade) { return "b_Unlock_" + ToText(grade); }
inline std::string AmmoKey(GradesType grade) { return "TowerAmmo" + ToText(grade); }

// --- What a beginner is shown, each until he has done it once
inline constexpr const char *Guide_GetAmmo = "MainEnemy_Guide_GetAmmo", *Guide_AddAmmo = "MainEnemy_Guide_AddAmmo",
                            *Guide_Upgrade = "MainEnemy_Guide_Upgrade";
bool IsDone(const std::string& guide);
void SetDone(const std::string& guide);

// --- Upgrades
struct Price {
	int amount;
	GameConstant::ResType type;
	bool CanPay() const;
};
int Level(GradesType grade);
/// The ammunition and the first tower are there from the start.
bool IsUnlocked(GradesType grade);
/// Of the step to the next level; nothing at the top, or beyond the table.
std::optional<Price> GetPrice(GradesType grade, int level);
/// From 0 on: each rank has a look of its own.
int Rank(int level);
/// Lit within the rank; with all of them the next step is to a new rank.
int Stars(int level);
/// Units of ammunition that a tower holds, or the player carries.
int Capacity(GradesType grade, int level);
/// Units in one box.
int BoxSize(int bulletLevel);
/// Of one projectile.
int Damage(GradesType grade, int level);

// --- Attackers
int AttackerHp(int batch);
int BossHp(int batch);
/// On average, before any bonus.
float DiamondsPerKill(int batch);
/// In the chest that its boss leaves.
int ChestSugar(int batch);

} // namespace Defence
