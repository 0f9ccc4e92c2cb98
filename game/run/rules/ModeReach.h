#pragma once
#include "game/run/rules/ItemTypes.h"

class ItemDataSO;

/// What a run's effects can work on in the mode that is being played. Fights go by it, and nothing is offered that can't act.
namespace ModeReach {
/// Enemies take status effects, and items change their health, their attack and all that they or their zone pay.
bool Enemies();
bool Hearts();
bool Revives();

bool Acts(ItemEffectType effect);
bool Happens(ConditionType condition);
/// Each of its effects does what it says.
bool Acts(const ItemDataSO& item);
} // namespace ModeReach
