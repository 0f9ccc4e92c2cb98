#pragma once
#include "engine/core/Assets.h"
#include "game/core/GameConstant.h"

class LevelPart;

/// One stage of the main mode at one difficulty: "Config/Stage/Stage3", "Config/Stage/Stage3_Hard".
class StageConfig : public DataAsset {
	DATA_ASSET(StageConfig, DataAsset)

public:
	/// A share that is added to enemies. It rises from room to room, ever more slowly.
	struct LevelPartDifficulty {
		float baseValue = 0, bonusValue1 = 0, bonusValue2 = 0;
		FIELDS(baseValue, bonusValue1, bonusValue2)
		/// `wave` is the number of the room.
		float GetBonusValue(int wave) const;
	};
	/// One room: any of these templates.
	struct LevelPart {
		std::vector<std::string> levelPartNames;
		FIELDS(levelPartNames)
		bool operator==(const LevelPart&) const = default;
	};
	struct ResReward {
		GameConstant::ResType resType = GameConstant::ResType::Coin;
		int resValue = 0;
		FIELDS(resType, resValue)
	};
	/// A chest on the stage's way.
	struct PartReward {
		int partNo = 0; // rooms to finish for it
		std::vector<ResReward> resRewards;
		FIELDS(partNo, resRewards)
	};

	int bossAtkLevel = 1, bossHpLevel = 1; // of elites and bosses
	int AtkLevel = 1, HpLevel = 1;
	LevelPartDifficulty BossAtk, BossHp, Atk, Hp;
	std::string stageName; // text of its name, and name of its picture
	std::string stageDesc; // shown where the texts have none
	std::string StagePath; // folder of the rooms
	std::vector<LevelPart> Parts; // in play order
	std::vector<GameConstant::RoleType> MainEnemy; // the three on the stage's card
	std::vector<int> mainHostageSlimeLevel; // the three slimes on it
	std::vector<PartReward> LevelPartRewards; // the three chests
	std::vector<ResReward> SuccessRewards;
	std::vector<GameConstant::RoleType> RebornEnemy; // bodies that a revive offers; four or more
	std::vector<GameConstant::RoleType> AdEnemy; // bodies that an advert offers; three or more
	FIELDS(bossAtkLevel, bossHpLevel, AtkLevel, HpLevel, BossAtk, BossHp, Atk, Hp, stageName, stageDesc, StagePath, Parts,
	    MainEnemy, mainHostageSlimeLevel, LevelPartRewards, SuccessRewards, RebornEnemy, AdEnemy)

	int GetPartCount() const { return int(Parts.size()); }
	/// What an attempt pays that has finished so many rooms.
	std::vector<ResReward> RewardsFor(int finished) const;
	/// Draws one of the part's templates.
	std::string GetPartLevelPrefabPath(const LevelPart& levelPart) const;
	std::string GetStageName() const;
	std::string GetStageDesc() const;
	std::string GetStageIconPath() const;
	std::vector<std::string> GetMainEnemyPath() const;

	void OnLoad() override;
};

/// The main mode's tuning, and the room that is being played in whatever mode.
class StageControl : public DataAsset {
	DATA_ASSET(StageControl, DataAsset)

public:
	static StageControl* Instance();

	int MaxStageCount = 7;
	int PartGoldMax = 100, PartGoldAdd = 50; // run gold in the first room; more for each further one
	int DefaultGold = 100; // run gold to begin with
	FIELDS(MaxStageCount, PartGoldMax, PartGoldAdd, DefaultGold)

	/// The room that woke last, in any mode; null once it is gone. Each room reports itself.
	static ::LevelPart* CurrentLevelPart();
	static void SetCurrentLevelPart(Ref<::LevelPart> room);

	static constexpr const char* LEVEL_STR = "NewStageLevel";
	/// The highest main stage that is open. Missions, talents and partner weapons wait for it.
	static int GetMaxUnlockStageLevel();

	// --- The main stage that is being played
	const StageConfig* CurrentStageConfig = nullptr;
	std::vector<StageConfig::LevelPart> LevelParts; // rooms to come
	StageConfig::LevelPart CurrentLevelPartConfig;
	int CurrentLevelTotalPartCount = 0;

	/// Makes a stage the current one.
	void LoadConfig(int stage, bool isHard);
	const StageConfig* GetStageConfigByStageNo(int stage, bool isHard) const;
	/// Makes the next room the current one, and draws its template; empty when none is left.
	std::string TakeNextRoom();
	/// Every template that a later room may be.
	std::vector<std::string> TemplatesAhead() const;
	int GetStageCount() const { return MaxStageCount; }
	int GetDefaultGold() const { return DefaultGold; }
	static bool HasMoreRooms() { return !Instance()->LevelParts.empty(); }
	/// Of the main stage's rooms, from 1.
	static int CurrentPartNo() { return Instance()->CurrentLevelTotalPartCount - int(Instance()->LevelParts.size()); }
	/// What the enemies of a room share out.
	int GetGoldByPartNo(int part) const { return PartGoldMax + PartGoldAdd * (part - 1); }
	/// What those of the main stage's current room share out.
	static int CurrentRoomGold();

private:
	Ref<::LevelPart> currentLevelPart_;
};
