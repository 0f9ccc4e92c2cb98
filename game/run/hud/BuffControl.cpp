#include "game/run/hud/BuffControl.h"

float BuffControl::GetBuffRatio(GameConstant::LootObject) { return 1; }
