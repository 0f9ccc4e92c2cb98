#include "game/run/rules/ModeReach.h"

#include <algorithm>

#include "game/data/GameData.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"

using GameConstant::GameType;

static GameType Mode() { return GameData::CurrentGameType(); }

bool ModeReach::Enemies() { return Mode() == GameType::EndlessStage || Mode() == GameType::Potato; }
bool ModeReach::Hearts() { return Mode() != GameType::Potato; }
bool ModeReach::Revives() { return Mode() != GameType::Potato && GeneDataControl::HaveGene(GeneType::Reborn); }

bool ModeReach::Acts(ItemEffectType effect) {
	using enum ItemEffectType;
	switch (effect) {
		// What makes status effects, or needs them
		case StateFireTriggerRatio:
		case StateWaterTriggerRatio:
		case StateThunderTriggerRatio:
		case StateToxinTriggerRatio:
		case StateIceTriggerRatio:
		case StateHypnotizedTriggerRatio:
		case StateMechTriggerRatio:
		case StateDotTriggerRatio:
		case StateDotDamageBonus:
		case StateNotMoveDamageBonus: // only sparks, ice and fright hold an enemy
		case DebuffMaxStackModify:
		case HypnotizedDamageUp:
		case Share:
		case Unfreeze:
		case Hoarfrost:
		case Revive:
		case ThunderSpear:
		case Frighten:
		case IceResidue:
		case HotIce:
		case BlindBox_Branch02:
		case BlindBox_Branch03:
		case BlindBox_Branch04:
		// What changes enemies, or what they and their zone pay
		case EnemyAtkModifier:
		case EnemyHpModifier:
		case EffectCoinMulti:
		case EffectResUp: return Enemies();
		case XyzSummon:
		case Gyroscope: return Enemies() || TheRun().HaveEffect(Smile); // it needs enemies who have changed sides
		case EnemyAtkSpeedModifier: return Mode() == GameType::Potato;
		case EffectDropRateUp: return Mode() == GameType::MainStageNew;
		case Insurance_Branch03: return Revives(); // it pays for the time after
		default: return true;
	}
}

bool ModeReach::Happens(ConditionType condition) {
	switch (condition) {
		case ConditionType::OnGetHeart: return Hearts();
		case ConditionType::OnReborn: return Revives();
		default: return true;
	}
}

bool ModeReach::Acts(const ItemDataSO& item) {
	return std::ranges::all_of(item.effects, [](auto& effect) { return Acts(effect.effectType); }) &&
	    std::ranges::all_of(item.conditions, Happens);
}
