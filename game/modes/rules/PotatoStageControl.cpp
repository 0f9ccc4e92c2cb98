/*
 * Works out what a wave of the survival mode is like: its arena, the strength of its enemies, the
 * gold and the zone's reward. The results follow from the wave number, which is split into zones
 * of ZoneWaveDefine waves, and from the stage config that LoadConfig picks. That has to run first;
 * until then paths are empty, factors 1 and resistances 0. Drawing a reward also changes state, as
 * it counts the rewards since the last potion.
 */
#include "game/modes/rules/PotatoStageControl.h"

#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"

using GameConstant::ResType;

REGISTER_DATA_ASSET(PotatoStageConfig)
REGISTER_DATA_ASSET(PotatoStageControl)

// ---- A difficulty

float PotatoStageConfig::LevelPartDifficulty::GetBonusValue(int waveNo, int zoneWaveDefine) const {
	// Both count from 0, so waveNo must be at least 1. With 5 waves in a zone, wave 7 gives zone 1
	// and place 1, and wave 10 gives zone 1 and place 4.
	int zone = (waveNo - 1) / zoneWaveDefine, place = (waveNo - 1) % zoneWaveDefine;
	float fix = zoneValueFixList.empty() ? 0 : zoneValueFixList[std::min(size_t(zone), zoneValueFixList.size() - 1)];
	return After(zone, place, fix);
}

void PotatoStageConfig::OnLoad() {
	for (auto* zones : {&Parts, &ElitePart, &BossPart}) {
		if (zones->empty()) Fault("the waves need zones in Parts, ElitePart and BossPart");
		for (LevelPart& zone : *zones) {
			std::string folder = StagePath + "/" + zone.partFolder + "/";
			// Listed once at load, so that PathIn can draw from the list without searching the
			// folder again.
			zone.arenas = CurrentAssets().List(folder);
			if (zone.arenas.empty()) Fault("there is no arena in " + folder);
		}
	}
}

std::string PotatoStageConfig::PathIn(const std::vector<LevelPart>& zones, int zone) const {
	// Zones count from 1 here. With 3 entries, zone 2 takes index 1 and zone 5 stays at index 2.
	// Zone 0 would wrap around below the first index.
	return zones.empty() ? "" : TavroUtils::RandomList(zones[std::min(zones.size(), size_t(zone)) - 1].arenas);
}

// ---- The run

void PotatoStageControl::OnLoad() {
	// Both are used as divisors, so a value below 1 is raised to 1 after it has been reported.
	for (int* waves : {&ZoneWaveDefine, &ShopWaveDefine})
		if (*waves < 1) {
			Fault("ZoneWaveDefine and ShopWaveDefine must be at least 1");
			*waves = 1;
		}
}

// The potion count is left alone, so it carries over into the new run.
void PotatoStageControl::LoadConfig(int stage, bool isEasy) {
	Wave = 0;
	PrepareRes = {};
	GotResList.clear();
	isEasy_ = isEasy;
	// Stage 2 gives "PotatoStageConfig2", or "PotatoStageConfigEasy2" when easy.
	CurrentStageConfig =
	    CurrentAssets().Load<PotatoStageConfig>(FillText("Config/Potato/PotatoStageConfig{0}{1}", {isEasy ? "Easy" : "", stage}));
}

std::string PotatoStageControl::GetPartLevelPrefabPath() const {
	if (!CurrentStageConfig) return "";
	if (IsNormalWave()) return CurrentStageConfig->GetNormalLevelPartPath(CurrentZone());
	// The lists are indexed by the zone of the run, not by the number of bosses met: the first
	// boss, in zone 2, takes the second entry of BossPart if there is one.
	return IsBossWave() ? CurrentStageConfig->GetBossLevelPartPath(CurrentZone())
	                    : CurrentStageConfig->GetEliteLevelPartPath(CurrentZone());
}

float PotatoStageControl::Factor(bool isBoss, Curve ofBosses, Curve ofOthers) const {
	return CurrentStageConfig ? (CurrentStageConfig->*(isBoss ? ofBosses : ofOthers)).GetBonusValue(Wave, ZoneWaveDefine) : 1;
}

float PotatoStageControl::Resistance(PropType kind, bool isBoss) const {
	using C = PotatoStageConfig;
	// Without a config the kind becomes None and the result 0. Factor would return 1 then, which
	// is neutral for a factor but not for a value that is added.
	switch (CurrentStageConfig ? kind : PropType::None) {
		case PropType::ResistantThunder: return Factor(isBoss, &C::BossResistantThunder, &C::ResistantThunder);
		case PropType::ResistantFire: return Factor(isBoss, &C::BossResistantFire, &C::ResistantFire);
		case PropType::ResistantIce: return Factor(isBoss, &C::BossResistantIce, &C::ResistantIce);
		case PropType::ResistantWater: return Factor(isBoss, &C::BossResistantWater, &C::ResistantWater);
		case PropType::ResistantToxin: return Factor(isBoss, &C::BossResistantToxin, &C::ResistantToxin);
		case PropType::ResistantHypnotized: return Factor(isBoss, &C::BossResistantHypnotized, &C::ResistantHypnotized);
		default: return 0;
	}
}

// ---- Gold and rewards

int PotatoStageControl::GetPerEnemyGold() const {
	int zonesBefore = CurrentZone() - 1;
	// With the default values, a kill in zone 3 gives 0 + 50 * 2 = 100.
	return isEasy_ ? BaseGoldEasy + ZoneGoldAddEasy * zonesBefore : BaseGold + ZoneGoldAdd * zonesBefore;
}

float PotatoStageControl::GetShopPriceRate() const {
	// The division drops the remainder, which makes the rate rise in steps. With the default
	// values, waves 10 to 12 give 0.1 and wave 13 gives 0.2.
	return Wave < ShopStartWave ? 0 : ShopPriceRate * float((Wave - ShopStartWave) / ShopWaveDefine + 1);
}

int PotatoStageControl::BestWave() const {
	return isEasy_ ? GameData::Instance()->GetPotatoMaxWaveEasy() : GameData::Instance()->GetPotatoMaxWave();
}

PotatoStageControl::ResConfig PotatoStageControl::DrawResConfig() const {
	// Comes before the potion rule, so a due potion waits while first rewards are being paid.
	if (PaysFirstReward()) return TavroUtils::RandomList(FirstResConfigs);
	auto& rows = isEasy_ ? EasyResConfigs : ResConfigs;
	// With a limit of 3, three rewards without a potion bring the count to 3, and the fourth takes
	// the potion row instead of a random one.
	if (drugCooldownCount_ < drugMustDropCount) return TavroUtils::RandomList(rows);
	auto potion = std::ranges::find(rows, ResType::Drug, &ResConfig::ResType);
	// A list without a potion row yields the default row, which is Coin with a value of 0.
	return potion == rows.end() ? ResConfig() : *potion;
}

PotatoStageControl::DefaultRes PotatoStageControl::CalculateRes() {
	ResConfig row = DrawResConfig();
	// Counts first rewards too, and a potion drawn by chance resets it just as a forced one does.
	drugCooldownCount_ = row.ResType == ResType::Drug ? 0 : drugCooldownCount_ + 1;
	return {row.ResType, RewardInZone(CurrentZone(), row.baseValue, row.addValue)};
}
