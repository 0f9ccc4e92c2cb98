#pragma once
#include "game/core/save/GameDataBase.h"

/// A run of the wave-survival mode that was left between two waves.
struct PotatoProgressData : GameDataBase<PotatoProgressData> {
	static PotatoProgressData LoadData() { return GameDataBase::LoadData("PotatoProgressData"); }

	bool haveData = false; // there is a run to go on with
	bool IsEasy = false;
	FIELDS(haveData, IsEasy)
};
