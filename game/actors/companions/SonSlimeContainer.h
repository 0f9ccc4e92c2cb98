#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

/// The companions that carry the weapons which enemies of the main stage drop. There are none yet.
namespace SonSlimeContainer {
/// Kills since the last weapon dropped.
inline int& CurrentKillNumberBeforeDrop() {
	struct Kills {
		int count = 0;
	};
	return World::Current()->Get<Kills>().count;
}
inline bool HaveEmptySlot() { return true; }
/// The kinds that are carried below their highest level.
inline std::vector<GameConstant::LootObject> WeaponsThatCanGrow() { return {}; }
} // namespace SonSlimeContainer
