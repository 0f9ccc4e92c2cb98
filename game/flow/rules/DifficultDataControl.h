#pragma once
#include "engine/core/Assets.h"
#include "game/core/util/ShowFormat.h"
#include "game/flow/rules/EndlessGameData.h"

/// What makes an endless run harder...
ENUM(DifficultType, EnemyDmgBonus, HealReduce, PriceUp, EnemyHpBonus, EnemyShield, EnemySpeedBonus, ChooseReduce, NoPossess,
    RoomReduce, RebornReduce, ChargeSkillReduce, EnemyAdd, BossHpBonus, RandomLevel)
/// ...and what eases it again.
ENUM(InsuranceType, NoPossessBonus, DoubleChargeSkill, ItemShopDiscount, NoRebornBonus, TrueDamage)

/// A modifier or an insurance with its levels. Type names its kind.
struct LevelledChoice {
	float effectValue = 0; // for each level
	ShowFormat showFormat = ShowFormat::f_percent;
	int maxLevel = 1;
	FIELDS(effectValue, showFormat, maxLevel)

	float GetValue(int level) const { return effectValue * float(level); }
	std::string GetDescValue(int level) const { return FormatValue(showFormat, GetValue(level)); }
};
struct DifficultDataBaseSO : LevelledChoice {
	RECORD(DifficultDataBaseSO, LevelledChoice)

public:
	DifficultType difficultType = DifficultType::EnemyDmgBonus;
	int difficultPoint = 1; // for each level
	FIELDS(difficultType, difficultPoint)

	/// The last level that changes something for this player; 0: none does.
	int HighestLevel() const;
	int GetPoint(int level) const { return difficultPoint * level; }
	std::string GetName() const;
	std::string GetDesc(int level) const;
};
struct InsuranceDataBaseSO : LevelledChoice {
	RECORD(InsuranceDataBaseSO, LevelledChoice)

public:
	InsuranceType insuranceType = InsuranceType::NoPossessBonus;
	int insurancePoint = 1; // for each level
	FIELDS(insuranceType, insurancePoint)

	int HighestLevel() const;
	int GetPoint(int level) const { return insurancePoint * level; }
	std::string GetName() const;
	std::string GetDesc(int level) const;
};

/// The modifiers and insurances of the endless run. The four questions that fights ask answer "no" and 0
/// outside of it, so nobody has to ask for the game type.
class DifficultDataControl : public DataAsset {
	DATA_ASSET(DifficultDataControl, DataAsset)

public:
	static DifficultDataControl* Instance();

	std::vector<DifficultDataBaseSO> difficultDataList; // in the panel's order
	std::vector<InsuranceDataBaseSO> insuranceDataList;
	float resAddPoint = 0.04f; // more resources for each difficulty point
	int exchangeRate = 5; // difficulty points for an insurance point
	int MaxDifficultPoint = 15; // end of the ladder
	FIELDS(difficultDataList, insuranceDataList, resAddPoint, exchangeRate, MaxDifficultPoint)

	static bool HaveDifficult(DifficultType type);
	/// Effect times chosen level.
	static float GetDifficultValue(DifficultType type);
	static bool HaveInsure(InsuranceType type);
	static float GetInsureValue(InsuranceType type);

	// --- Whatever is being played
	static int GetDifficultLevel(DifficultType type);
	static int GetInsureLevel(InsuranceType type);
	/// The entry, or null with a message.
	static const DifficultDataBaseSO* GetDifficultData(DifficultType type);
	static const InsuranceDataBaseSO* GetInsureData(InsuranceType type);
	static int GetDifficultPoint(DifficultType type);
	static int GetInsurePoint(InsuranceType type);
	static int GetDifficultTotalPoint();
	static void SetDifficult(DifficultType type, int level);
	static void SetInsure(InsuranceType type, int level);
	/// The share of resources that the chosen difficulty adds.
	static float CalResAdd();
	static std::string GetResAddDesc() { return FormatValue(ShowFormat::f_percent, CalResAdd()); }
	/// From the first completed endless run on.
	static bool IsEnable();
};

/// What the player chose, and how far he climbed the ladder of difficulty points.
struct DifficultGameData : GameDataBase<DifficultGameData> {
	static constexpr const char* Key = "DifficultData";

	struct DifficultData {
		DifficultType difficultType = DifficultType::EnemyDmgBonus;
		int difficultLevel = 0;
		FIELDS(difficultType, difficultLevel)
	};
	struct InsureData {
		InsuranceType insureType = InsuranceType::NoPossessBonus;
		int insureLevel = 0;
		FIELDS(insureType, insureLevel)
	};
	struct DifficultQuestData {
		std::vector<int> bossKillList = std::vector<int>(EndlessGameData::Zones); // by zone
		FIELDS(bossKillList)
	};

	std::vector<DifficultData> difficultDataList;
	std::vector<InsureData> insureDataList;
	int totalDifficultPoint = 0;
	int maxDifficultPoint = 1; // unlocked so far
	int totalChooseInsurePoint = 0;
	std::vector<DifficultQuestData> difficultQuestDataList; // by point level
	FIELDS(
	    difficultDataList, insureDataList, totalDifficultPoint, maxDifficultPoint, totalChooseInsurePoint, difficultQuestDataList)

	void SetDifficultData(DifficultType type, int level);
	void SetInsureData(InsuranceType type, int level);
	/// Levels that change nothing, such as those of what another choice has ruled out, count no points.
	void DropIdleLevels();
	/// The ladder stays.
	void ResetDifficultAndInsurance();

	int GetTotalInsurePoint() const { return CalculateInsurePoint(totalDifficultPoint); }
	int CalculateInsurePoint(int difficultPoint) const;
	int GetLeftInsurePoint() const { return GetTotalInsurePoint() - totalChooseInsurePoint; }
	int GetChooseInsurePoint() const { return totalChooseInsurePoint; }

	int GetMaxQuestPoint() const { return maxDifficultPoint; }
	int GetEffectiveQuestPoint() const { return std::min(totalDifficultPoint, maxDifficultPoint); }
	/// Counts a zone's boss; true for the first one at this difficulty, which pays a reward.
	bool BossKill(int zone);
	/// The next point level opens once all five bosses fell at the highest one.
	void CheckUpgradeMaxPoint();
	std::vector<int> GetBossKillData(int point) const;
};
