#pragma once
#include <string>
#include <vector>

#include "engine/core/World.h"
#include "game/core/GameConstant.h"
#include "game/core/util/DateUtils.h"

class Texture;
enum class GradesType : int;

/// A window of the day, both ends included: "08:00" to "09:30".
struct TimeRange {
	std::string startTime, endTime;
	FIELDS(startTime, endTime)

	/// 0 inside, -1 once the window is over, 1 before it. A window across midnight is a mistake in the data
	/// and counts as inside. `timeOfDay` in seconds.
	int IsTimeInRange(double timeOfDay) const;
	/// The moment lies in the window of its own day.
	bool IsTimeInRange(DateTime moment) const;
	/// As the first, for a moment against the window of today.
	int IsDateTimeInRange(DateTime moment) const;
	/// The day's clock is in it.
	bool IsCurrentTimeInRange() const;
	/// The window of the day on which that moment lies: its start and end.
	std::pair<DateTime, DateTime> OnDayOf(DateTime moment) const;
	/// "HH:mm" in seconds of the day.
	static int ParseTimeString(const std::string& text);
	static bool IsValidTimeFormat(const std::string& text);
};

/// The tuning that the whole game shares: "GameConfig".
class GameConfig : public DataAsset {
	DATA_ASSET(GameConfig, DataAsset)

public:
	using ResType = GameConstant::ResType;
	using LootObject = GameConstant::LootObject;

	static const GameConfig* Instance() { return &OneAsset<GameConfig>("GameConfig"); }

	/// An amount of a resource.
	struct DefaultRes {
		ResType resType = ResType::Coin;
		int resCount = 0;
		FIELDS(resType, resCount)
	};
	/// What grows from step to step: `baseCount` at first, `addRatio` of that more with each further step.
	static float GrownCount(int baseCount, float addRatio, int steps) {
		return float(baseCount) + addRatio * float(baseCount * steps);
	}
	/// What a killed enemy throws grows with his resource level...
	struct ResDropWeight {
		LootObject lootObject = LootObject::None;
		int baseCount = 0, weight = 0;
		float addRatio = 0;
		FIELDS(lootObject, baseCount, weight, addRatio)
	};
	struct ItemDropWeight {
		LootObject lootObject = LootObject::None;
		int weight = 0;
		FIELDS(lootObject, weight)
	};
	/// ...and what a chest holds with the chapter.
	struct LootRes {
		LootObject lootObject = LootObject::None;
		int baseCount = 0;
		float addRatio = 0;
		FIELDS(lootObject, baseCount, addRatio)
	};
	struct RewardDropBase {
		std::string chestName;
		std::vector<LootRes> resList;
		FIELDS(chestName, resList)
	};
	/// The value of a loot buff at each of its levels.
	struct BuffData {
		LootObject buffObject = LootObject::None;
		std::vector<float> ratioValue;
		FIELDS(buffObject, ratioValue)
	};
	/// From `endTime` on, a simulated battle pays this.
	struct CrazySimulateTimeReward {
		int endTime = 0; // s
		float timeBonus = 0, recordBonus = 0;
		FIELDS(endTime, timeBonus, recordBonus)
	};
	/// One day of the login bonus.
	struct DailyRewardConfig {
		ResType rewardItem = ResType::Coin;
		int count = 0;
		Asset<Texture> resIcon; // none: the resource's own
		std::vector<std::string> itemKeyList; // the skin given in week 1, 2...
		ResType replaceItem = ResType::Coin; // once the skins have run out
		int replaceCount = 0;
		Asset<Texture> replaceResIcon;
		FIELDS(rewardItem, count, resIcon, itemKeyList, replaceItem, replaceCount, replaceResIcon)

		bool IsSkin() const { return rewardItem == ResType::Skin; }
	};

	// --- Start
	std::vector<DefaultRes> DefaultResList; // what a new player owns

	// --- Fights
	bool isReleaseAttack = false; // bodies fire only while they stand still
	bool HostageAttackWithPlayer = false; // companions and wings fire only while the attack button is held
	bool IsNewEnemyLevelConfig = false; // enemies take their levels from the stage's difficulty curve
	float enemyDeadForceMulti = 10; // how far the dead fly
	float releaseChargeTimeMultiplier = 1;
	Gradient leavingWarningTipColor; // a body that is about to be left
	Gradient enemyHurtColor, playerHurtColor;
	float enemyHurtTime = 0.1f, playerHurtTime = 0.1f; // s

	// --- Loot
	Curve collectCurve; // the way of loot to its collector, 0 to 1 over the time it takes
	Curve blackHoleCollectCurve; // the same into a black hole
	std::vector<ResDropWeight> resDropWeight; // resources from killed enemies
	std::vector<ItemDropWeight> itemDropWeight; // helpers from killed enemies and wrecked buildings
	std::vector<RewardDropBase> rewardDrop; // what chests and cages hold, by name
	float hammerDropRatio = 0.1f; // chance for each kill
	std::vector<BuffData> buffDataList;

	// --- Companions
	int weaponSlimeMaxCount = 30; // slots
	int weaponSlimeMaxLevel = 5;
	int FirstSmallWeaponCount = 1; // the kill counter begins here
	int DropSmallWeaponCount = 5; // after so many kills without one a companion's weapon drops for sure

	// --- Home base and farm
	int mergeAddSlimePrice = 50; // diamonds
	int i_TowerUpgradeStar = 10; // stars before a tower changes its look
	int i_TowerUnlockLevelA = 10, i_TowerUnlockLevelB = 10, i_TowerUnlockLevelC = 10, i_TowerUnlockLevelD = 10;
	int i_TowerUnlockLevelBullet = 10;
	int i_TalentButtonShowLevel = 5; // best main stage from which talents can be learned
	float TalentBasisExpend = 100, TalentBasisCoefficient = 0.5f; // cards for a talent: first + second × talents owned

	// --- Modes
	std::vector<TimeRange> timeRangeList; // when the city is attacked
	int buildRepairTime = 43200; // s until a broken city stands again
	int surviveKillScore = 10;
	int surviveMinComboCount = 5; // kills to a step of the combo
	float surviveComboInterval = 3; // s between two kills of one combo
	float secondSimulateCoin = 1, secondSimulateDiamond = 0.5f, secondSimulateCard = 0.1f, secondSimulateScrew = 0.5f;
	int CrazyWorldRecordTime = 1800; // s
	std::vector<CrazySimulateTimeReward> CrazySimulateTimeRewards; // by ascending time

	// --- Login bonus
	std::vector<DailyRewardConfig> DailyRewardConfigs; // seven days
	float weeklyBonus = 0.5f; // more with every week

	FIELDS(DefaultResList, isReleaseAttack, HostageAttackWithPlayer, IsNewEnemyLevelConfig, enemyDeadForceMulti,
	    releaseChargeTimeMultiplier, leavingWarningTipColor, enemyHurtColor, playerHurtColor, enemyHurtTime, playerHurtTime,
	    collectCurve, blackHoleCollectCurve, resDropWeight, itemDropWeight, rewardDrop, hammerDropRatio, buffDataList,
	    weaponSlimeMaxCount, weaponSlimeMaxLevel, FirstSmallWeaponCount, DropSmallWeaponCount, mergeAddSlimePrice,
	    i_TowerUpgradeStar, i_TowerUnlockLevelA, i_TowerUnlockLevelB, i_TowerUnlockLevelC, i_TowerUnlockLevelD,
	    i_TowerUnlockLevelBullet, i_TalentButtonShowLevel, TalentBasisExpend, TalentBasisCoefficient, timeRangeList,
	    buildRepairTime, surviveKillScore, surviveMinComboCount, surviveComboInterval, secondSimulateCoin, secondSimulateDiamond,
	    secondSimulateCard, secondSimulateScrew, CrazyWorldRecordTime, CrazySimulateTimeRewards, DailyRewardConfigs, weeklyBonus)

	/// One by weight; "None" without any.
	ResDropWeight GetDropRes() const;
	ItemDropWeight GetDropItem() const;
	/// The chest with that name, or null.
	const RewardDropBase* FindRewardDrop(std::string_view chestName) const;
	int GetTowerUnlockLevel(GradesType grade) const;
	/// 0.1 more with every step of the combo.
	float GetComboScoreRatio(int comboCount) const;
	int GetComboScore(int comboCount) const;
	/// The last step that this time reaches; zeros before the first.
	CrazySimulateTimeReward GetRewardDataByTime(int seconds) const;

private:
	void OnLoad() override;
};
