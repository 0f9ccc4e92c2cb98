/*
 * Works out a payment in two steps: the shares of the buildings come first, and those of the run's
 * items and `more` build on that result.
 */
#include "game/flow/rules/ZoneGrowth.h"

#include "game/core/util/Bonus.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"

int RewardInZone(int zone, int baseValue, float addValue, float more) {
	float built = 0;
	using enum BuilderItemType;
	for (auto item : {BlackHoleBattleReward1, BlackHoleBattleReward2, BlackHoleBattleReward3, BlackHoleBattleReward4})
		built += BuilderDataControl::GetValue(item);
	// Zone 3 with 10 and 2.5 starts from 10 + 2.5 * 2 = 15.
	int amount = WithBonus(float(baseValue) + addValue * float(zone - 1), built);
	return std::max(1, WithBonus(amount, TheRun().GetEffectValue(ItemEffectType::EffectResUp) + more));
}
