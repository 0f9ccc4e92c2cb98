#pragma once
#include "game/core/save/GameDataBase.h"
#include "game/data/GameConfig.h"
#include "game/flow/endless/RunRecord.h"

/// A run of wave survival that was left halfway. It is written before each wave and after it.
struct PotatoProgressData : GameDataBase<PotatoProgressData>, RunRecord {
	static constexpr const char* POTATO_PROGRESS_DATA_KEY = "PotatoProgressData";

	static PotatoProgressData LoadData() { return GameDataBase::LoadData(POTATO_PROGRESS_DATA_KEY); }
	/// Writes the run that is being played.
	static void SaveDatas();
	static void ClearData();
	/// Makes it the run that is being played, which must be an empty one until then.
	void UseSaveData() const;

	int Wave = 0; // the one to begin with
	bool isWaveWon = false; // it is survived, and the run goes on in the shop after it
	bool IsEasy = false;
	std::vector<GameConfig::DefaultRes> gotRes; // of the zones before
	GameConfig::DefaultRes prepareRes; // of this zone
	FIELDS(haveData, Wave, isWaveWon, IsEasy, gotRes, prepareRes, RUN_FIELDS)
};
