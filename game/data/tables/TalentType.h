#pragma once
#include "engine/core/Enum.h"

/// The player's lasting random upgrades. Names are save keys and table columns.
ENUM(TalentType, None = -1, AttackSpeed, AutoFarmTime, CritDmg, CritRate, Defense, Dodge, HatchTimeReduce, Lucky, OutsideRewardUp,
    PartnerDmg, ReloadRobotTime, TwoEggs, Quantity)
