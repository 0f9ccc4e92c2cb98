#pragma once
#include "game/core/Singleton.h"

/// A run of the wave-survival mode.
class PotatoManager : public Singleton<PotatoManager> {
	COMPONENT(PotatoManager, Singleton<PotatoManager>)

public:
	bool IsEasy = false; // chosen before its scene loads

	// --- What rooms and enemies tell and ask it. There are no waves yet.
	void WaveStart() {}
	void WaveEnd() {}
	/// This kill leaves a shop box in place of gold.
	bool CheckDropShopBox() { return false; }
};
