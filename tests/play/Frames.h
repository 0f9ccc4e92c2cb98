#pragma once
// How those who play let time pass.
#include <cmath>

#include "engine/core/World.h"

/// Plays until `done`, for so many real seconds at most; false when they ran out.
inline bool PassTimeUntil(World& world, const std::function<bool()>& done, double seconds) {
	for (long frames = std::lround(seconds * 60); !done(); world.Frame(1 / 60.0f))
		if (frames-- <= 0) return false;
	return true;
}

inline void PassTime(World& world, double seconds) {
	PassTimeUntil(world, [] { return false; }, seconds);
}
