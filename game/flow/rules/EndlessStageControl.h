#pragma once
#include "game/flow/rules/EndlessStageConfig.h"

/// The endless run's tuning, and how far the current one has come.
class EndlessStageControl : public DataAsset {
	DATA_ASSET(EndlessStageControl, DataAsset)

public:
	/// One room of the run, as a saved run keeps it.
	struct LevelPartData {
		int zone = 0;
		int zonePartNo = 0, totalPartNo = 0; // its number in the zone and in the run, all kinds counted
		std::string partName; // the template's path
		std::vector<EndlessPartType> showDoorType;
		EndlessPartType currentPartType = EndlessPartType::Empty;
		bool isFinish = false; // its reward was taken
		bool isHeartTaken = false; // the one that lies in it from the start
		FIELDS(zone, zonePartNo, totalPartNo, partName, showDoorType, currentPartType, isFinish, isHeartTaken)
	};

	/// How likely a door of one kind is.
	struct EndlessPartTypeCondition {
		EndlessPartType endlessPartType = EndlessPartType::Empty;
		float rate = 0;
		int condition = 0; // the gold, hammers or rooms from which its weight grows
		int minShowPart = 0, minChoosePart = 0; // rooms since it was last offered, and taken
		FIELDS(endlessPartType, rate, condition, minShowPart, minChoosePart)
	};

	static EndlessStageControl* Instance();

	std::vector<EndlessPartTypeCondition> partTypeConditions;

	int BaseGold = 100; // shared out by the enemies of the first room
	int PartGoldAdd = 50, ZoneGoldAdd = 50; // more for each further room and zone
	int DefaultGold = 100; // to begin with
	float itemDropRate = 0.03f; // of hearts and gold from buildings
	struct ResConfig {
		GameConstant::ResType resType = GameConstant::ResType::None;
		int baseValue = 0; // in the first zone
		float addValue = 0; // more in each further one
		FIELDS(resType, baseValue, addValue)
	};
	std::vector<ResConfig> ResConfigs;
	FIELDS(partTypeConditions, BaseGold, PartGoldAdd, ZoneGoldAdd, DefaultGold, itemDropRate, ResConfigs)

	// --- The run that is being played
	const EndlessStageConfig* CurrentStageConfig = nullptr; // its tower; null before the first run
	int CurrentStageNo = 0;
	int CurrentZone = 0; // 1 to 5; 0 before the first room
	int TotalShowPartCount = 0; // rooms entered
	int TotalShowPartCountNoSpecial = 0; // without elite, rest and boss rooms: the "floor"
	int TheZoneNormalPartNo = 0, TheZonePartNo = 0; // the same two, in this zone
	std::vector<int> ZoneList{1, 2, 3, 4, 5}; // which of the tower's folders each zone uses
	std::vector<LevelPartData> chooseLevelPartData; // oldest first

	/// Begins a run in a tower.
	void LoadConfig(int stage);
	const EndlessStageConfig* GetStageConfigByStageNo(int towerNo) const;
	/// Counts the room that is entered next.
	void CalculatePart(EndlessPartType partType);
	void AddZone();
	/// The template of the next room, before it is counted; empty when there is none.
	std::string GetPartLevelPrefabPath(EndlessPartType partType) const;

	EndlessPartType GetCurrentPartType() const;
	void FinishCurrentLevelPart();
	/// Its reward was taken: in a restored room nothing pays twice.
	bool IsCurrentLevelPartFinish() const;
	/// The boss of the current zone has fallen and his card is taken: only the rocket leads on.
	bool IsZoneWon() const;
	/// What the enemies of the current room share out.
	int GetGoldByPartNo() const;

	/// The kinds of the doors at the end of the room that was counted last. `health` is the player's, 0 to 1.
	std::vector<EndlessPartType> GetRandomType(int doorCount, float health) const;
	/// A later room of the run can be of that kind.
	bool CanFollow(EndlessPartType type) const;
	/// The chance of such a door, when its turn comes.
	float GetPartTypeRatio(EndlessPartType type, float health) const;

	/// The highest floor that a run has reached in that tower.
	static int GetEndlessRecord(int towerNo);
	static void SaveEndlessRecord(int towerNo, int partNo);
	/// The reward of a resource room or a boss, with all bonuses.
	std::pair<GameConstant::ResType, int> CalculateRes(EndlessPartType partType) const;

private:
	void Reset();
};
