/*
 * Answers every buff with a ratio of 1, so a value multiplied by it stays as it is.
 */
#include "game/run/BuffControl.h"

float BuffControl::GetBuffRatio(GameConstant::LootObject) { return 1; }
