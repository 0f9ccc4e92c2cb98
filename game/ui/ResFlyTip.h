#pragma once
#include "game/core/GameConstant.h"

/// A shower of icons for a large gain.
namespace ResFlyTipBig {
void AddResTip(GameConstant::ResType type, int number);
}
