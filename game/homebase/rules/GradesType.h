#pragma once
#include "engine/core/Enum.h"

/// What can be upgraded in the home base's defence. The names are part of save keys.
ENUM(GradesType, Bullet, TowerA, TowerB, TowerC, TowerD)
