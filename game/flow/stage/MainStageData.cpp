/*
 * Keeps two kinds of record for the main mode: how far each stage has come at each difficulty, and
 * one run that was left halfway. Stage entries are handed out as copies, so a change lasts only
 * when it goes back through SaveStageData. The halfway record is filled from the live managers by
 * SaveProgressData, judged by IsPlayable, and put back into the run by UseSaveData.
 */
#include "game/flow/stage/MainStageData.h"

#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/run/rules/SideCatalogues.h"

using namespace GameConstant;

// ---- What lasts

static auto IsEntryOf(int stageNo, bool isHard) {
	return [=](const MainStageNewData::StageData& entry) { return entry.stageNo == stageNo && entry.isHard == isHard; };
}

bool MainStageNewData::StageData::HaveGetChest() const { return std::ranges::count(rewardChestStatus, ChestStatus::Get) > 0; }

MainStageNewData::StageData MainStageNewData::GetStageData(int stageNo, bool isHard) const {
	auto stored = std::ranges::find_if(stageDataList, IsEntryOf(stageNo, isHard));
	// A stage without an entry gets a fresh one, which is open only for stage 1 at normal
	// difficulty. Asking stores nothing.
	StageData entry = stored != stageDataList.end()
	    ? *stored
	    : StageData{.stageNo = stageNo, .isHard = isHard, .isUnlock = stageNo == 1 && !isHard};
	// A shorter list is filled up with NotGet and a longer one cut, so callers can count on one
	// status for each chest.
	entry.rewardChestStatus.resize(Chests, ChestStatus::NotGet);
	return entry;
}

void MainStageNewData::SaveStageData(const StageData& stageData) {
	auto stored = std::ranges::find_if(stageDataList, IsEntryOf(stageData.stageNo, stageData.isHard));
	if (stored != stageDataList.end())
		*stored = stageData;
	else
		stageDataList.push_back(stageData);
	SaveData();
}

int MainStageNewData::GetMaxUnlockStage(bool isHard) const {
	// Searched from the top, so gaps don't matter: with 1, 2 and 5 open the answer is 5.
	for (int stage = StageControl::Instance()->MaxStageCount; stage >= 1; stage--)
		if (GetStageData(stage, isHard).isUnlock) return stage;
	return isHard ? -1 : 1;
}

bool MainStageNewData::IsNormalClear() const { return GetStageData(StageControl::Instance()->MaxStageCount, false).isClear; }

// ---- A stage that was left halfway

static MainStageProgressData EmptyStageRecord() {
	MainStageProgressData record;
	// Resetting replaces the whole record, its key included, so the key is set anew before
	// SaveData follows.
	record.DataKey = MainStageProgressDataKey;
	return record;
}

void MainStageProgressData::SaveProgressData() {
	const MainStageNewManager& stage = *MainStageNewManager::Instance();
	*this = EmptyStageRecord();
	KeepRun();
	// The counts are kept by name as well, the form that UseSaveData falls back on when the list
	// is empty.
	for (const ItemData& item : itemDataList) itemDataDict[item.itemName] = item.itemCount;
	StageNo = stage.CurrentStageNo;
	PartNo = StageControl::CurrentPartNo();
	isHard = stage.IsHard;
	stageTime = stage.stageTime;
	SaveData();
	GamePlayerPrefs::SaveImmediate();
}

void MainStageProgressData::Clear() {
	*this = EmptyStageRecord();
	SaveData();
	GamePlayerPrefs::SaveImmediate();
}

bool MainStageProgressData::IsPlayable() const {
	const StageControl& mode = *StageControl::Instance();
	if (!haveData || StageNo < 1 || StageNo > mode.MaxStageCount) return false;
	const StageConfig* stage = mode.GetStageConfigByStageNo(StageNo, isHard);
	// Of 10 rooms, a PartNo from 0 to 9 leaves at least one to play; 10 is refused.
	return stage && PartNo >= 0 && PartNo < stage->GetPartCount();
}

/// An older save knows only those who carry a weapon.
const std::vector<int>& MainStageProgressData::RescuedSlimes() const {
	return m_savedHostageSlime.empty() ? hostageSlimeLevelList : m_savedHostageSlime;
}

void MainStageProgressData::UseSaveData() {
	if (itemDataList.empty()) // an older save has no more than this
		for (auto& [name, count] : itemDataDict) itemDataList.push_back({.itemName = name, .itemCount = count});
	// RescuedSlimes may return this very field, so its list is copied before it is assigned.
	m_savedHostageSlime = std::vector(RescuedSlimes());
	RestoreRun(*ConsumeItemDataControl::Instance(), &PlayerGameState::LoadItems);
	TheRun().PartNo = PartNo;
}

bool MainStageProgressData::TakeGift() {
	MainStageProgressData saved = LoadData();
	if (!saved.haveData) return true; // who quits now begins the stage anew
	// The flag is set and stored before the gift is granted, so a second call on the same record
	// returns false.
	if (std::exchange(saved.isGiftTaken, true)) return false;
	saved.SaveData();
	return true;
}
