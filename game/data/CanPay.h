#pragma once
#include "game/data/GameData.h"

/// The player owns at least that much of a resource that lasts.
inline bool CanPay(GameConstant::ResType type, int price) { return GameData::Instance()->GetResourceByType(type) >= price; }
