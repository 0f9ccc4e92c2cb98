#pragma once
#include "engine/core/KeyValues.h"
#include "engine/core/World.h"

/// A second store like GamePlayerPrefs, in memory only: whoever uses it keeps the text of its ToJson().
struct VTPlayerPrefs : KeyValues {
	static VTPlayerPrefs& Instance() { return World::Current()->Get<VTPlayerPrefs>(); }
};
