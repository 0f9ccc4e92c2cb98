#include "game/core/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

int CeilMul(double a, double b) {
	double product = a * b;
	double up = std::ceil(product - std::min(std::abs(product) * 1e-6, 0.5)); // what the product only has by rounding
	return int(std::clamp(up, double(std::numeric_limits<int>::min()), double(std::numeric_limits<int>::max())));
}
