#pragma once
#include "engine/core/Enum.h"

/// What a gene raises. Names are parts of texts' keys and icon paths.
ENUM(GeneType, DamageBonus, ControlTimeBonus, Reborn, GoldAdd, HpRecover, FortuneTime, RapidDash, DashCoolDown, UnlockRelease,
    ChargeTimeReduce, WeaponLevelUp, RefreshSkillCount, HpAdd, RefreshRelicCount, RelicGiveUpGold)
