#pragma once
#include "game/core/Singleton.h"

/// A run of the wave-survival mode.
class PotatoManager : public Singleton<PotatoManager> {
	COMPONENT(PotatoManager, Singleton<PotatoManager>)

public:
	bool IsEasy = false; // chosen before its scene loads
};
