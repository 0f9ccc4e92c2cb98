#include "game/core/util/Bonus.h"

#include <climits>
#include <cmath>

#include "engine/core/World.h"

int WithBonus(double amount, float share) {
	constexpr double Noise = 1e-3; // of the floats
	double sum = (1 + double(share)) * amount, whole = std::floor(sum + Noise);
	if (whole >= INT_MAX) return INT_MAX; // in a save with absurd numbers
	return int(whole) + (sum - whole > Noise && World::Current()->random.Chance(float(sum - whole)));
}
