#pragma once
#include <vector>

#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"

/// What the player has earned on the farm and not got yet: loot in the air, and the rewards of notices. It is saved with the
/// deed that earned it, so a program that is killed in between pays at the next visit.
struct FarmDues : GameDataBase<FarmDues> {
	static constexpr const char* Key = "FarmDues";

	struct Due {
		GameConstant::ResType resType = GameConstant::ResType::None;
		int amount = 0;
		FIELDS(resType, amount)
	};
	std::vector<Due> dues; // one for each resource
	FIELDS(dues)

	void Owe(GameConstant::ResType resType, int amount);
	/// The caller has paid this much.
	void Settle(GameConstant::ResType resType, int amount) { Owe(resType, -amount); }
	void PayAll();
};
