#pragma once
#include "engine/core/Assets.h"
#include "game/core/GameConstant.h"
#include "game/flow/rules/ZoneGrowth.h"

/// The kinds of rooms in the endless run, and of the doors that lead to them.
ENUM(EndlessPartType, ItemShop, RescueSlime, Smithy, Fortune, GoldPig, Elite, Empty, Lock, Rest, Boss, Diamond, Screw, Sugar, Key,
    RelicShop)
/// Elite, rest and boss rooms are counted apart and have templates of their own.
inline bool IsSpecialPart(EndlessPartType type) {
	return type == EndlessPartType::Elite || type == EndlessPartType::Rest || type == EndlessPartType::Boss;
}

/// One tower of the endless run: how strong its enemies are, and the templates of its rooms.
class EndlessStageConfig : public DataAsset {
	DATA_ASSET(EndlessStageConfig, DataAsset)

public:
	/// A factor on enemies that grows with each room of a zone and with each zone.
	struct LevelPartDifficulty : ZoneGrowth {
		/// `zonePart` counts rooms of all kinds in the zone, from 1.
		float GetBonusValue(int zone, int zonePart) const;
	};

	/// The room templates of one zone. All names below `partFolder` are found by themselves: those with "Elite",
	/// "Rest" or "Boss" in them are special rooms, the others carry their room number: "Garden_P3_Bridge".
	struct LevelPart {
		std::string partFolder;
		std::string chapterNameKey; // text of its name, and name of its map picture
		int maxPartCount = 0; // normal rooms; 0: as far as the templates are numbered
		FIELDS(partFolder, chapterNameKey, maxPartCount)

		std::vector<std::string> levelPartNames, eliteLevelPartNames, bossLevelPartNames, restLevelPartNames;

		/// One of the templates for that room; empty when there is none.
		std::string GetNormalLevelPartPath(int partNo) const;
		std::string GetSpecialLevelPartPath(EndlessPartType partType) const;
		std::string GetIconPath() const;
	};
	struct RewardData {
		GameConstant::ResType resType = GameConstant::ResType::Card;
		float FloorMultiplier = 1; // not read: the panel shows only the resource
		FIELDS(resType, FloorMultiplier)
	};

	int bossAtkLevel = 1, bossHpLevel = 1; // of elites and bosses
	int AtkLevel = 1, HpLevel = 1;
	LevelPartDifficulty BossAtk, BossHp, Atk, Hp;
	std::string stageName; // text of its name, and name of its picture
	std::string stageDesc, lockDesc; // shown where the texts have none
	std::string StagePath; // folder of the zones' folders
	std::vector<LevelPart> Parts;
	std::vector<GameConstant::RoleType> AdEnemy; // bodies that an advert offers
	std::vector<RewardData> RewardDataList; // what the tower panel advertises
	float RewardMultiple = 1;
	FIELDS(bossAtkLevel, bossHpLevel, AtkLevel, HpLevel, BossAtk, BossHp, Atk, Hp, stageName, stageDesc, lockDesc, StagePath,
	    Parts, AdEnemy, RewardDataList, RewardMultiple)

	/// `zone` is a zone's place in the run, 1 to 5; which folder that is says EndlessStageControl::ZoneList.
	std::string GetNormalLevelPartPath(int zone, int partNo) const;
	std::string GetSpecialLevelPartPath(int zone, EndlessPartType partType) const;
	int GetZonePartCount(int zone) const;
	/// Null, with a message, for a zone without a folder.
	const LevelPart* PartOfZone(int zone) const;
	/// Normal rooms of the zones that the run goes through.
	int GetTotalPartCount() const;

	std::string GetStageName() const;
	std::string GetStageDesc() const;
	std::string GetLockDesc() const;
	std::string GetStageIconPath() const;

	/// The number in "Garden_P3_Bridge" or "Garden_P3"; 0 without one that a run could ask for.
	static int RoomNumber(const std::string& name);
	/// A run can come to a template of that name in a zone's folder.
	static bool IsRoomName(const std::string& name);
	void OnLoad() override;

private:
	std::string PathOf(const LevelPart& part, const std::string& name) const;
};
