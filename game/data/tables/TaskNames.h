#pragma once
#include "engine/core/Enum.h"

/// What achievements count. The names are part of save keys and stand in the achievement table.
ENUM(TaskName, KillEnemy, ControlEnemy, KillUFO, KillSnowman, KillVirus, KillPumpkin, KillFrankenstein, UnlockAllSkill,
    SlimeSkinLevel, TowerFull, PlayAllSmallGame, UnlockAllGene, PotatoWave, GetVipSkin, GetFairySkin, GetAllVipSkin1,
    FinishMainStage, PotatoStart)

/// What daily missions count.
ENUM(DailyTaskName, FinishStage, BuySlime, UpgradePlayer, ReloadTowerBulletCount, FinishCleanGame, FinishPushGame, FinishRaceGame,
    FinishSurviveGame, FinishSimulateGame)
