/*
 * Keeps the endless run in a saved record and puts it back into the game. ForEachKept pairs each
 * plainly copied field with its live counterpart once; SaveDatas and UseSaveData pass it opposite
 * copies, so a pair added there is both saved and restored. IsPlayable has to accept a record
 * before UseSaveData, which reads the last room without a test.
 */
#include "game/flow/endless/EndlessProgressData.h"

#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/run/rules/SideCatalogues.h"

using namespace GameConstant;

/// Calls `copy(in the record, in the game)` for all that is kept just as it is.
template <class Record, class Copy>
static void ForEachKept(Record& r, Copy copy) {
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	copy(r.CurrentZone, tower.CurrentZone);
	copy(r.TotalShowPartCount, tower.TotalShowPartCount);
	copy(r.TotalShowPartCountNoSpecial, tower.TotalShowPartCountNoSpecial);
	copy(r.TheZoneNormalPartNo, tower.TheZoneNormalPartNo);
	copy(r.TheZonePartNo, tower.TheZonePartNo);
	copy(r.chooseLevelPartData, tower.chooseLevelPartData);
	copy(r.zoneList, tower.ZoneList);
	copy(r.TotalPartCount, EndlessManager::Instance()->TotalPartCount);
	copy(r.stageTime, EndlessManager::Instance()->stageTime);
}

static EndlessProgressData EmptyRunRecord() {
	EndlessProgressData record;
	record.DataKey = "EndlessProgressData";
	return record;
}

void EndlessProgressData::ClearData() {
	EmptyRunRecord().SaveData();
	GamePlayerPrefs::SaveImmediate();
}

void EndlessProgressData::SaveDatas() {
	// Once StageFinish has cleared the running flag nothing is written, so the cleared save stays
	// empty.
	if (GameData::CurrentGameType() != GameType::EndlessStage || !EndlessManager::Instance()->IsRunning()) return;
	EndlessProgressData r = EmptyRunRecord();
	r.StageNo = EndlessStageControl::Instance()->CurrentStageNo;
	ForEachKept(r, [](auto& kept, auto& live) { kept = live; });
	r.KeepRun();
	r.SaveData();
	GamePlayerPrefs::SaveImmediate();
}

bool EndlessProgressData::IsPlayable() const {
	// The list must have a last room and the zone must be in range before both are used as
	// positions below.
	if (!haveData || chooseLevelPartData.empty() || CurrentZone < 1 || CurrentZone > EndlessManager::Zones) return false;
	auto* tower = StageNo == 1 ? EndlessStageControl::Instance()->GetStageConfigByStageNo(StageNo) : nullptr;
	if (!tower || (!zoneList.empty() && zoneList.size() != EndlessManager::Zones)) return false;
	if (std::ranges::any_of(zoneList, [&](int part) { return part < 1 || part > int(tower->Parts.size()); })) return false;
	// Each count has to lie between 1 and 500, ten whole runs of 50 rooms.
	for (int count : {TotalShowPartCount, TotalShowPartCountNoSpecial, TheZoneNormalPartNo, TheZonePartNo})
		if (count < 1 || count > 10 * EndlessManager::RoomsOfAWholeRun) return false;
	const EndlessStageControl::LevelPartData& room = chooseLevelPartData.back();
	// The list maps the zone's place to its part: with {3, 1, 6, 2, 5}, zone 2 uses part 1, which
	// is Parts[0].
	int zone = zoneList.empty() ? CurrentZone : zoneList[size_t(CurrentZone - 1)];
	bool hasNextRoom = TheZoneNormalPartNo < tower->Parts[size_t(zone - 1)].maxPartCount;
	// A room must have a way out: a special door, or another unlocked one while the zone has
	// normal rooms left. At 10 of 10 rooms only a special door counts.
	bool leadsOn = std::ranges::any_of(
	    room.showDoorType, [&](auto door) { return IsSpecialPart(door) || (door != EndlessPartType::Lock && hasNextRoom); });
	// Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole name is kept.
	std::string name = room.partName.substr(room.partName.rfind('/') + 1);
	bool isBossRoom = name.find("Boss") != name.npos;
	// The kind and the name must agree. A boss room needs no door that leads on, since its rocket
	// does that.
	return room.partName.starts_with(tower->StagePath + "/") && CurrentAssets().Exists(room.partName) &&
	    EndlessStageConfig::IsRoomName(name) &&
	    (room.currentPartType == EndlessPartType::Boss ? isBossRoom : leadsOn && !isBossRoom);
}

void EndlessProgressData::UseSaveData() const {
	RestoreRun(*ConsumeItemDataControl::Instance(), &PlayerGameState::LoadItems);
	ForEachKept(*this, [](auto& kept, auto& live) { live = kept; });
	// The bool counts as 0 or 1: with 7 rooms shown and the last not won, PartNo becomes 6.
	TheRun().PartNo = TotalShowPartCount - !chooseLevelPartData.back().isFinish; // it counts when it wakes, if it wasn't won
}
