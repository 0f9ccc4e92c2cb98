#pragma once
#include <map>

#include "game/core/GameConstant.h"
#include "game/core/save/GameDataBase.h"
#include "game/flow/endless/RunRecord.h"

/// How far the player has ever come in each main stage, normal and hard.
struct MainStageNewData : GameDataBase<MainStageNewData> {
	static constexpr const char* Key = "MainStageNewData";
	static constexpr size_t Chests = 3; // of each stage

	/// Not earned, waiting to be collected, collected.
	CLASS_ENUM(ChestStatus, NotGet, Get, Got)

	struct StageData {
		int stageNo = 0;
		bool isHard = false;
		int finishPart = 0; // the most rooms that one attempt has finished
		bool isUnlock = false, isClear = false;
		std::vector<ChestStatus> rewardChestStatus;
		FIELDS(stageNo, isHard, finishPart, isUnlock, isClear, rewardChestStatus)

		bool HaveGetChest() const;
	};

	std::vector<StageData> stageDataList;
	FIELDS(stageDataList)

	/// A copy, always with three chests; that of an untouched stage where none is stored.
	StageData GetStageData(int stageNo, bool isHard) const;
	void SaveStageData(const StageData& stageData);
	/// -1 while no hard stage is open.
	int GetMaxUnlockStage(bool isHard) const;
	/// The last normal stage has been won.
	bool IsNormalClear() const;
};

/// A main stage that was left halfway. It is written at each portal.
struct MainStageProgressData : GameDataBase<MainStageProgressData>, RunRecord {
	static MainStageProgressData LoadData() { return GameDataBase::LoadData(GameConstant::MainStageProgressDataKey); }

	/// Writes the stage that is being played.
	void SaveProgressData();
	void Clear();
	/// There is a save, its stage exists, and rooms of it are left.
	bool IsPlayable() const;
	/// Levels of the slimes that were rescued on the way.
	const std::vector<int>& RescuedSlimes() const;
	/// Gives what the player held to a run that is empty until then.
	void UseSaveData();
	/// Whether the workshop's gift is still due in this room. Who goes on with the stage finds its shops open again.
	static bool TakeGift();

	int PartNo = 0; // rooms that are finished
	int StageNo = 0;
	bool isHard = false;
	bool isGiftTaken = false; // in the room after those
	std::map<std::string, int> itemDataDict; // items and relics, with their counts
	// Reserved:
	int freeRefreshItemShop = 0, vipRefreshItemShopCount = 0, videoRefreshItemShopCount = 0;
	int vipWeaponShopCount = 0, videoWeaponShopCount = 0, vipSmithyCount = 0, videoSmithyCount = 0;
	int vipConsumeShopCount = 0, videoConsumeShopCount = 0;
	FIELDS(haveData, PartNo, StageNo, isHard, isGiftTaken, itemDataDict, RUN_FIELDS, freeRefreshItemShop, vipRefreshItemShopCount,
	    videoRefreshItemShopCount, vipWeaponShopCount, videoWeaponShopCount, vipSmithyCount, videoSmithyCount,
	    vipConsumeShopCount, videoConsumeShopCount)
};
