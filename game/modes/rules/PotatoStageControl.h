#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/data/GameConfig.h"
#include "game/flow/rules/ZoneGrowth.h"

/// One difficulty of wave survival: how strong its enemies are in each wave, and the templates of its arenas.
class PotatoStageConfig : public DataAsset {
	DATA_ASSET(PotatoStageConfig, DataAsset)

public:
	/// A value that grows with each wave of a zone and with each zone.
	struct LevelPartDifficulty : ZoneGrowth {
		/// The last correction holds for all later zones too.
		float GetBonusValue(int waveNo, int zoneWaveDefine) const;
	};
	/// The arenas of one zone: all templates in that folder below `StagePath`.
	struct LevelPart {
		std::string partFolder;
		FIELDS(partFolder)

		std::vector<std::string> arenas; // their paths
	};

	int bossAtkLevel = 1, bossHpLevel = 1; // of elites and bosses
	int AtkLevel = 1, HpLevel = 1;
	LevelPartDifficulty BossAtk, BossHp, BossMoveSpeed, BossAttackSpeed, Atk, Hp, MoveSpeed, AttackSpeed; // factors
	// Added to an enemy's own:
	LevelPartDifficulty ResistantThunder{0}, ResistantFire{0}, ResistantIce{0}, ResistantWater{0}, ResistantToxin{0},
	    ResistantHypnotized{0};
	LevelPartDifficulty BossResistantThunder{0}, BossResistantFire{0}, BossResistantIce{0}, BossResistantWater{0},
	    BossResistantToxin{0}, BossResistantHypnotized{0};
	std::vector<LevelPart> Parts, ElitePart, BossPart; // by zone; the last serves all later ones
	std::string StagePath;
	FIELDS(bossAtkLevel, bossHpLevel, AtkLevel, HpLevel, BossAtk, BossHp, BossMoveSpeed, BossAttackSpeed, Atk, Hp, MoveSpeed,
	    AttackSpeed, ResistantThunder, ResistantFire, ResistantIce, ResistantWater, ResistantToxin, ResistantHypnotized,
	    BossResistantThunder, BossResistantFire, BossResistantIce, BossResistantWater, BossResistantToxin,
	    BossResistantHypnotized, Parts, ElitePart, BossPart, StagePath)

	// One of the zone's arenas, by chance; empty when there is none.
	std::string GetNormalLevelPartPath(int zone) const { return PathIn(Parts, zone); }
	std::string GetEliteLevelPartPath(int zone) const { return PathIn(ElitePart, zone); }
	std::string GetBossLevelPartPath(int zone) const { return PathIn(BossPart, zone); }

private:
	void OnLoad() override;
	std::string PathIn(const std::vector<LevelPart>& zones, int zone) const;
};

/// The tuning of wave survival, and the wave at which its run stands: "Config/Potato/PotatoStageControl". Waves come in zones.
/// All of a zone are timed but its last, which ends with an elite or, in every second zone, a boss.
class PotatoStageControl : public DataAsset {
	DATA_ASSET(PotatoStageControl, DataAsset)

public:
	using DefaultRes = GameConfig::DefaultRes;
	using Curve = PotatoStageConfig::LevelPartDifficulty PotatoStageConfig::*;
	/// What a zone may pay.
	struct ResConfig {
		GameConstant::ResType ResType = GameConstant::ResType::Coin;
		int baseValue = 0;
		float addValue = 0; // for each zone after the first
		FIELDS(ResType, baseValue, addValue)
	};

	static PotatoStageControl* Instance() { return &OneAsset<PotatoStageControl>("Config/Potato/PotatoStageControl"); }

	int BaseGold = 0, ZoneGoldAdd = 50; // for a kill in a timed wave of zone 1; more for each further zone
	int DefaultGold = 100, EliteGold = 50, BossGold = 100;
	int BaseGoldEasy = 0, ZoneGoldAddEasy = 50, DefaultGoldEasy = 100, EliteGoldEasy = 50, BossGoldEasy = 100;
	int ZoneWaveDefine = 5; // waves in a zone
	int BaseTime = 15, AddTime = 5, MaxTime = 200; // s of a wave in zone 1; more for each further zone; at most
	int ShopStartWave = 10, ShopWaveDefine = 3; // prices rise from this wave on, and again after so many
	float ShopPriceRate = 0.1f; // by this share
	std::vector<ResConfig> FirstResConfigs, ResConfigs, EasyResConfigs; // the first for a zone beyond the player's best
	float baseDropRate = 0.1f, reduceDropRate = 0.02f; // chance that a kill leaves a box; less for each box of the wave
	float dropCooldown = 10; // s between two boxes
	int drugMustDropCount = 3; // zone rewards without a potion, after which one comes
	FIELDS(BaseGold, ZoneGoldAdd, DefaultGold, EliteGold, BossGold, BaseGoldEasy, ZoneGoldAddEasy, DefaultGoldEasy, EliteGoldEasy,
	    BossGoldEasy, ZoneWaveDefine, BaseTime, AddTime, MaxTime, ShopStartWave, ShopWaveDefine, ShopPriceRate, FirstResConfigs,
	    ResConfigs, EasyResConfigs, baseDropRate, reduceDropRate, dropCooldown, drugMustDropCount)

	// --- The run
	const PotatoStageConfig* CurrentStageConfig = nullptr;
	int Wave = 0; // from 1 while a run is played
	DefaultRes PrepareRes; // what this zone pays
	std::vector<DefaultRes> GotResList; // what the zones before have paid

	/// Forgets the old run, and takes that stage and difficulty.
	void LoadConfig(int stage, bool isEasy);

	// --- The current wave
	int CurrentZone() const { return (std::max(Wave, 1) - 1) / ZoneWaveDefine + 1; }
	/// Those that follow it in its zone.
	int GetNextZoneLeftWave() const { return CurrentZone() * ZoneWaveDefine - Wave; }
	bool IsFirstWaveTheZone() const { return GetNextZoneLeftWave() == ZoneWaveDefine - 1; }
	bool IsNormalWave() const { return Wave % ZoneWaveDefine != 0; }
	bool IsBossWave() const { return Wave % (2 * ZoneWaveDefine) == 0; }
	bool IsEliteWave() const { return !IsNormalWave() && !IsBossWave(); }
	/// s; -1 for a wave that isn't timed.
	int GetWaveTime() const { return IsNormalWave() ? std::min(BaseTime + AddTime * (CurrentZone() - 1), MaxTime) : -1; }
	std::string GetPartLevelPrefabPath() const;
	/// The value of one of two curves; 1 while no stage is loaded.
	float Factor(bool isBoss, Curve ofBosses, Curve ofOthers) const;
	/// Added to an enemy's own resistance of that kind.
	float Resistance(PropType kind, bool isBoss) const;

	// --- Gold and rewards
	int GetDefaultGold() const { return isEasy_ ? DefaultGoldEasy : DefaultGold; }
	int GetPerEnemyGold() const;
	int GetEliteGold() const { return isEasy_ ? EliteGoldEasy : EliteGold; }
	int GetBossGold() const { return isEasy_ ? BossGoldEasy : BossGold; }
	/// The share that shops add to their prices.
	float GetShopPriceRate() const;
	/// The most waves that were ever survived at this difficulty.
	int BestWave() const;
	/// The player has never survived this wave, and not because he took it easy.
	bool PaysFirstReward() const { return !isEasy_ && BestWave() < Wave; }
	/// Draws the reward of the current zone.
	DefaultRes CalculateRes();

private:
	void OnLoad() override;
	ResConfig DrawResConfig() const;

	bool isEasy_ = false;
	int drugCooldownCount_ = 0; // zone rewards since the last potion, over all runs
};
