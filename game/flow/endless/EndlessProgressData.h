#pragma once
#include "game/core/save/GameDataBase.h"

/// An endless run that was left halfway.
struct EndlessProgressData : GameDataBase<EndlessProgressData> {
	static EndlessProgressData LoadData() { return GameDataBase::LoadData("EndlessProgressData"); }

	bool haveData = false; // there is a run to go on with
	FIELDS(haveData)
};
