#pragma once
#include "game/core/save/GameDataBase.h"

/// The main mode in stages, as its panels ask for it. It can't be played yet, so there is nothing to book.
namespace MainStageNewManager {
inline void StageFinish(bool /*isSuccess*/) {}
} // namespace MainStageNewManager

/// A main stage that was left halfway.
struct MainStageProgressData : GameDataBase<MainStageProgressData> {
	static MainStageProgressData LoadData() { return GameDataBase::LoadData("MainStageProgressData"); }

	bool haveData = false; // there is a stage to go on with
	FIELDS(haveData)

	void Clear() {
		haveData = false;
		SaveData();
	}
};
