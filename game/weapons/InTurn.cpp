/*
 * Counts every wait from the start: with a gap of 0.1, shot three is due at 0.2 s.
 */
#include "game/weapons/InTurn.h"

Task InTurn(World& world, int count, float gap, std::function<void(int)> fire) {
	double start = world.time.now;
	for (int i = 0; i < count; i++) {
		fire(i);
		if (double left = start + double(gap) * (i + 1) - world.time.now; left > 0) co_await Seconds(left);
	}
}
