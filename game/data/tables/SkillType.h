#pragma once
#include "engine/core/Enum.h"

/// What the slime learns from its farm: each merge level may add a level to some of them.
ENUM(SkillType, Shield, Wing, CollectRange, AttachDuration, Slot)
