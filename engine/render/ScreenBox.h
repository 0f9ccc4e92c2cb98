#pragma once
#include <algorithm>

#include "engine/core/Math.h"

/// A part of the screen, in pixels from its lower left corner.
struct ScreenBox {
	Vec2 low, high;

	Vec2 Middle() const { return (low + high) * 0.5f; }
	Vec2 Half() const { return (high - low) * 0.5f; }
	float Area() const { return std::max(high.x - low.x, 0.f) * std::max(high.y - low.y, 0.f); }
	bool Has(Vec2 p) const { return p.x > low.x && p.y > low.y && p.x < high.x && p.y < high.y; }
	bool Meets(const ScreenBox& other) const {
		return low.x < other.high.x && low.y < other.high.y && high.x > other.low.x && high.y > other.low.y;
	}
	bool Holds(const ScreenBox& other) const { return glm::min(low, other.low) == low && glm::max(high, other.high) == high; }
	/// What lies in both; its area is 0 when they don't meet.
	ScreenBox In(const ScreenBox& other) const { return {glm::max(low, other.low), glm::min(high, other.high)}; }
	ScreenBox operator+(Vec2 way) const { return {low + way, high + way}; }
};
