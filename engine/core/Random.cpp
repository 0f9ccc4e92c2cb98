/*
 * Steps a 64-bit counter and mixes it into evenly spread numbers, directions, points and
 * rotations; one state serves all draws, so their order decides the results.
 */
#include "engine/core/Random.h"

#include <cmath>

void Random::Seed(uint64_t seed) { state_ = seed; }

uint64_t Random::Bits() {
	uint64_t z = state_ += 0x9e3779b97f4a7c15u;
	z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9u;
	z = (z ^ z >> 27) * 0x94d049bb133111ebu;
	return z ^ z >> 31;
}
float Random::Value() { return float(Bits() >> 40) / float(1 << 24); }
int Random::Int(int low, int high) {
	if (high <= low) return low;
	// Scales 32 random bits to the span: for 0 to 6, half of 2^32 gives 3.
	uint64_t span = uint64_t(int64_t(high) - low);
	return int(low + int64_t((Bits() >> 32) * span >> 32));
}
Vec3 Random::OnSphere() {
	float z = Range(-1, 1), a = Range(0, 2 * Pi), r = std::sqrt(std::max(0.0f, 1 - z * z));
	return {r * std::cos(a), r * std::sin(a), z};
}
// Volume grows with the radius cubed; the cube root evens that out.
Vec3 Random::InSphere() { return OnSphere() * std::cbrt(Value()); }
Vec2 Random::InDisc() {
	float a = Range(0, 2 * Pi), r = std::sqrt(Value());
	return {r * std::cos(a), r * std::sin(a)};
}
Quat Random::Rotation() { return glm::angleAxis(Range(0, 2 * Pi), OnSphere()); }
