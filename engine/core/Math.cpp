/*
 * Arithmetic for colours, angles, rotations and curves, in functions that share no state. Angles
 * come and go in degrees and become radians only inside. Degenerate input such as equal bounds, a
 * zero vector or a curve without keys gets a fixed result.
 */
#include "engine/core/Math.h"

#include <algorithm>
#include <charconv>
#include <cmath>

bool Color::Parse(std::string_view text, Color& out) {
	if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
	unsigned v = 0;
	auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), v, 16);
	// from_chars stops at a wrong character without an error: "#12345g" is refused only because
	// the end isn't reached.
	if (error != std::errc() || end != text.data() + text.size()) return false;
	// Without alpha the colour is opaque: 0xFF8000 becomes 0xFF8000FF.
	if (text.size() == 7) v = v << 8 | 255;
	out = {float(v >> 24) / 255, float(v >> 16 & 255) / 255, float(v >> 8 & 255) / 255, float(v & 255) / 255};
	return true;
}

float Clamp01(float v) { return std::clamp(v, 0.0f, 1.0f); }
float Lerp(float a, float b, float t) { return a + (b - a) * t; }
Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }
Color Lerp(Color a, Color b, float t) { return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)}; }
float InverseLerp(float a, float b, float v) { return a == b ? 0 : Clamp01((v - a) / (b - a)); }

float DeltaAngle(float from, float to) {
	// The remainder lies between -360 and 360, so one correction is enough: from 350 to 10 gives
	// -340, then 20.
	float d = std::fmod(to - from, 360.0f);
	if (d > 180) d -= 360;
	if (d < -180) d += 360;
	return d;
}

float MoveTowards(float from, float to, float maxStep) {
	return std::abs(to - from) <= maxStep ? to : from + std::copysign(maxStep, to - from);
}
Vec3 MoveTowards(Vec3 from, Vec3 to, float maxStep) {
	float d = Distance(from, to);
	// The test for 0 matters when maxStep is negative, where the division would otherwise be by
	// zero.
	return d <= maxStep || d == 0 ? to : from + (to - from) * (maxStep / d);
}
Quat RotateTowards(Quat from, Quat to, float maxDegrees) {
	// q and -q are the same rotation, so the sign is dropped to measure the shorter turn. Rounding
	// above 1 would make acos return NaN.
	float dot = std::min(std::abs(glm::dot(from, to)), 1.0f);
	float angle = 2 * std::acos(dot) / DegToRad;
	if (angle <= maxDegrees || angle < 1e-4f) return to;
	return glm::slerp(from, to, maxDegrees / angle);
}

Quat Euler(Vec3 degrees) {
	Vec3 r = degrees * DegToRad;
	return glm::angleAxis(r.y, Up) * glm::angleAxis(r.x, Right) * glm::angleAxis(r.z, Forward);
}
Vec3 EulerOf(Quat q) {
	Vec3 f = q * Forward;
	// A positive x turns Forward downwards, hence the minus.
	float x = std::asin(std::clamp(-f.y, -1.0f, 1.0f));
	float y, z = 0;
	if (std::abs(f.y) > 0.99999f) { // looking straight up or down: all of the turn counts as y
		Vec3 r = q * Right;
		y = std::atan2(-r.z, r.x);
	} else {
		y = std::atan2(f.x, f.z);
		// Takes the y and x turns back, so that what is left of Right shows the z turn alone.
		Vec3 r = glm::conjugate(glm::angleAxis(y, Up) * glm::angleAxis(x, Right)) * (q * Right);
		z = std::atan2(r.y, r.x);
	}
	return Vec3(x, y, z) / DegToRad;
}

Quat LookRotation(Vec3 forward, Vec3 up) {
	Vec3 f = Normalized(forward);
	if (f == Vec3(0)) return NoRotation;
	Vec3 r = glm::cross(up, f);
	// With `up` along f the cross product vanishes and another up is needed. Looking straight up
	// takes (0, 0, -1), which gives (1, 0, 0) as the right side.
	if (glm::dot(r, r) < 1e-10f) r = glm::cross(std::abs(f.y) > 0.9f ? Forward * -f.y : Up, f);
	r = glm::normalize(r);
	return glm::normalize(glm::quat_cast(glm::mat3(r, glm::cross(f, r), f)));
}
float Angle(Vec3 a, Vec3 b) {
	float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
	// Rounding can push the quotient just past 1, where acos gives NaN.
	return lengths < 1e-15f ? 0 : std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)) / DegToRad;
}
Vec3 Normalized(Vec3 v) {
	float l = glm::length(v);
	return l < 1e-6f ? Vec3(0) : v / l;
}

Curve Curve::Linear(std::vector<Vec2> points) {
	std::vector<Key> keys;
	for (size_t i = 0; i < points.size(); i++) {
		auto slope = [&](size_t a, size_t b) {
			float dt = points[b].x - points[a].x;
			return dt == 0 ? 0 : (points[b].y - points[a].y) / dt;
		};
		// When both ends of a stretch have the slope of the line between them, the cubic in At
		// becomes that line.
		float in = i ? slope(i - 1, i) : 0, out = i + 1 < points.size() ? slope(i, i + 1) : 0;
		keys.push_back({points[i].x, points[i].y, in, out});
	}
	return Curve(std::move(keys));
}

float Curve::At(float time) const {
	if (keys_.empty()) return 0;
	if (time <= keys_.front().time) return keys_.front().value;
	if (time >= keys_.back().time) return keys_.back().value;
	// Finds the first key later than `time`, so keys must be sorted by time. The returns above
	// ensure that a and b both exist, and dt is above 0 even where two keys share a time.
	auto b = std::upper_bound(keys_.begin(), keys_.end(), time, [](float t, const Key& k) { return t < k.time; });
	auto a = b - 1;
	float dt = b->time - a->time, t = (time - a->time) / dt, t2 = t * t, t3 = t2 * t;
	// A cubic Hermite curve; slopes are per unit of time, so they are scaled by dt. From (0, 0) to
	// (2, 4) with slopes of 2, time 1 gives 0.5 + 2 - 0.5 = 2.
	return (2 * t3 - 3 * t2 + 1) * a->value + (t3 - 2 * t2 + t) * dt * a->slopeOut + (3 * t2 - 2 * t3) * b->value +
	    (t3 - t2) * dt * b->slopeIn;
}

Color Gradient::At(float time) const {
	if (keys_.empty()) return {};
	if (time <= keys_.front().time) return keys_.front().color;
	// After the first key, where two keys share a time, the later one's colour counts from that
	// time on.
	for (size_t i = 1; i < keys_.size(); i++)
		if (time < keys_[i].time)
			return Lerp(keys_[i - 1].color, keys_[i].color, InverseLerp(keys_[i - 1].time, keys_[i].time, time));
	return keys_.back().color;
}
