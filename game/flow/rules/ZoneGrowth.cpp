#include "game/flow/rules/ZoneGrowth.h"

#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"

int RewardInZone(int zone, int baseValue, float addValue, float more) {
	float built = 1;
	using enum BuilderItemType;
	for (auto item : {BlackHoleBattleReward1, BlackHoleBattleReward2, BlackHoleBattleReward3, BlackHoleBattleReward4})
		built += BuilderDataControl::GetValue(item);
	int amount = int(built * (float(baseValue) + addValue * float(zone - 1)));
	return std::max(1, int(float(amount) * (1 + TheRun().GetEffectValue(ItemEffectType::EffectResUp) + more)));
}
