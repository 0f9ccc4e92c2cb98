#pragma once
#include "game/core/save/GameDataBase.h"
#include "game/flow/endless/RunRecord.h"
#include "game/flow/rules/EndlessStageControl.h"

/// An endless run that was left halfway. It is written when a room begins and when its reward is taken.
struct EndlessProgressData : GameDataBase<EndlessProgressData>, RunRecord {
	static EndlessProgressData LoadData() { return GameDataBase::LoadData("EndlessProgressData"); }
	/// Writes the run that is being played.
	static void SaveDatas();
	static void ClearData();
	/// Its tower, its zones and its last room exist, and a way leads on from there.
	bool IsPlayable() const;
	/// Makes it the run that is being played, which must be an empty one until then.
	void UseSaveData() const;

	int StageNo = 0, CurrentZone = 0;
	int TotalShowPartCount = 0, TotalShowPartCountNoSpecial = 0, TheZoneNormalPartNo = 0, TheZonePartNo = 0;
	std::vector<EndlessStageControl::LevelPartData> chooseLevelPartData; // the last is the room to build again
	std::vector<int> zoneList;
	int TotalPartCount = 0;
	FIELDS(haveData, StageNo, CurrentZone, TotalShowPartCount, TotalShowPartCountNoSpecial, TheZoneNormalPartNo, TheZonePartNo,
	    chooseLevelPartData, zoneList, TotalPartCount, RUN_FIELDS)
};
