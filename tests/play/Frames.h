#pragma once
// How those who play let time pass, and what their thumbs do meanwhile.
#include <cmath>

#include "engine/app/Pointing.h"

/// Plays until `done`, for so many real seconds at most; false when they ran out.
inline bool PassTimeUntil(World& world, const std::function<bool()>& done, double seconds) {
	for (long frames = std::lround(seconds * 60); !done(); world.Frame(1 / 60.0f))
		if (frames-- <= 0) return false;
	return true;
}

inline void PassTime(World& world, double seconds) {
	PassTimeUntil(world, [] { return false; }, seconds);
}

/// The double tap of a thumb that wanted one.
inline void TapTwice(World& world, Vec2 at) {
	for (int tap = 0; tap < 2; tap++) world.Run(Pointing::Tap(world, 1, at)), PassTime(world, 0.15);
}
