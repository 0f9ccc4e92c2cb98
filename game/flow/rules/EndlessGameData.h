#pragma once
#include <array>

#include "game/core/save/GameDataBase.h"

/// How far the player has ever come in the endless run. Many things unlock by it.
struct EndlessGameData : GameDataBase<EndlessGameData> {
	static constexpr const char* Key = "EndlessGameData";
	static constexpr int Zones = 5; // of a run

	/// Counts a run that has ended in this zone, after so many rooms, and saves.
	void AddRun(bool completed, int zone, int rooms);

	int GetFinishStageNo() const { return _finishStageNo; }
	int GetFinishPartCount() const { return _finishPartCount; }
	int GetFinishZoneCount() const { return _finishZoneCount; }
	/// Completed runs.
	int GetFinishAllCount() const { return _finishAllCount; }
	int GetFinishMaxZone() const { return _finishMaxZone; }
	/// How many runs finished this zone; 0 for a number that no zone has.
	int GetFinishTheZoneCount(int zoneNo) const;

	int _finishStageNo = 0, _finishPartCount = 0, _finishZoneCount = 0, _finishAllCount = 0, _finishMaxZone = 0;
	std::vector<int> _theZoneFinishCountList = std::vector<int>(15);
	FIELDS(_finishStageNo, _finishPartCount, _finishZoneCount, _finishAllCount, _finishMaxZone, _theZoneFinishCountList)
};
