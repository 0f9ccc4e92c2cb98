/*
 * Adds the outcome of an ended run to the saved totals and reads the count of a single zone.
 */
#include "game/flow/rules/EndlessGameData.h"

#include <algorithm>

void EndlessGameData::AddRun(bool completed, int zone, int rooms) {
	// A run lost in zone 3, in its 12th room, counts 2 zones and 11 rooms.
	int finishedZones = completed ? zone : zone - 1; // the last one was not finished, nor was its last room
	_finishStageNo++;
	_finishAllCount += completed;
	_finishPartCount += completed ? rooms : rooms - 1;
	_finishZoneCount += finishedZones;
	_finishMaxZone = std::max(_finishMaxZone, finishedZones);
	for (int i = 0; i < finishedZones && i < int(_theZoneFinishCountList.size()); i++) _theZoneFinishCountList[size_t(i)]++;
	SaveData();
}

int EndlessGameData::GetFinishTheZoneCount(int zoneNo) const {
	return zoneNo >= 1 && zoneNo <= int(_theZoneFinishCountList.size()) ? _theZoneFinishCountList[size_t(zoneNo - 1)] : 0;
}
