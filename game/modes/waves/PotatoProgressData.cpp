/*
 * Carries a half-finished wave run between the live objects and its save record. SaveDatas copies
 * the current wave, rewards and time into a new record and writes it at once, while UseSaveData
 * puts a loaded record back.
 */
#include "game/modes/waves/PotatoProgressData.h"

#include "game/core/save/GamePlayerPrefs.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/rules/SideCatalogues.h"

static constexpr int LastSavedWave = 9999; // whatever a save says

static void WriteWaveRecord(PotatoProgressData record) {
	record.DataKey = PotatoProgressData::POTATO_PROGRESS_DATA_KEY;
	record.SaveData();
	GamePlayerPrefs::SaveImmediate();
}

void PotatoProgressData::ClearData() { WriteWaveRecord({}); }

void PotatoProgressData::SaveDatas() {
	const PotatoStageControl& waves = *PotatoStageControl::Instance();
	PotatoProgressData record;
	record.Wave = waves.Wave;
	record.isWaveWon = PotatoManager::Instance()->isWaveWon;
	record.prepareRes = waves.PrepareRes;
	record.gotRes = waves.GotResList;
	record.stageTime = PotatoManager::Instance()->stageTime;
	record.IsEasy = PotatoManager::Instance()->IsEasy;
	record.KeepRun();
	WriteWaveRecord(std::move(record));
}

void PotatoProgressData::UseSaveData() const {
	PotatoStageControl& waves = *PotatoStageControl::Instance();
	// A saved wave of 0 or less begins at wave 1.
	waves.Wave = std::clamp(Wave, 1, LastSavedWave);
	waves.PrepareRes = prepareRes;
	waves.GotResList = gotRes;
	std::erase_if(waves.GotResList, [](auto& reward) { return reward.resCount <= 0; });
	PotatoManager::Instance()->stageTime = stageTime;
	PotatoManager::Instance()->isWaveWon = isWaveWon;
	RestoreRun(*PotatoConsumeItemDataControl::Instance(), &PlayerGameState::LoadItemsPotato);
	// A won wave counts in full, an unfinished one does not: wave 5 gives part 5 once won and part
	// 4 before that. It uses the clamped wave, not the saved one.
	TheRun().PartNo = waves.Wave - !isWaveWon; // the shop's tiers go by it
}
