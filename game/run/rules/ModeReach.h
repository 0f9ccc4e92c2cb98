#pragma once
#include "game/flow/rules/EndlessStageConfig.h"
#include "game/run/rules/ItemTypes.h"
#include "game/skills/rules/GeneType.h"

class ItemDataSO;

/// Something in a room that opens a shop or pays, once the room is won.
class RoomReward {
public:
	/// It is of that kind, and not used up.
	virtual bool Awaits(EndlessPartType kind) const = 0;

protected:
	~RoomReward() = default;
};

/// What a run's effects can work on in the mode that is being played. Fights go by it, and nothing is offered that can't act.
namespace ModeReach {
/// Enemies take status effects, and items change their health, their attack and all that they or their zone pay.
bool Enemies();
/// Broken things may drop hearts: in a run once the workshop has built that, in the waves never.
bool Hearts();
bool Revives();
/// The player can charge skills.
bool Charges();
/// He can take over bodies.
bool Possesses();
/// The run can still open a shop of that kind, in this room or in a later one.
bool Opens(EndlessPartType kind);
/// A smithy can raise a partner's weapon, or pays for the visit of one that has a weapon.
bool SmithyHasWork();
/// Gold that is still to come will buy something.
bool GoldHasUse();

bool Acts(ItemEffectType effect);
bool Happens(ConditionType condition);
bool Acts(GeneType gene);
/// Each of its effects does what it says.
bool Acts(const ItemDataSO& item);
} // namespace ModeReach
