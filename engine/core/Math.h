#pragma once
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <cstdint>
#include <string_view>
#include <vector>

// The world is left-handed: x to the right, y up, z forward. Lengths are metres, angles degrees.

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Int2 = glm::ivec2;
using Quat = glm::quat;
using Mat4 = glm::mat4;

constexpr float Pi = 3.14159265f;
constexpr float DegToRad = Pi / 180;
constexpr Vec3 Up{0, 1, 0};
constexpr Vec3 Forward{0, 0, 1};
constexpr Vec3 Right{1, 0, 0};
constexpr Quat NoRotation{1, 0, 0, 0};

struct Color {
	float r = 1, g = 1, b = 1, a = 1;

	bool operator==(const Color&) const = default;
	Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
	/// Reads "#rrggbb" or "#rrggbbaa"; false when the text is neither.
	static bool Parse(std::string_view text, Color& out);
};

struct Pose {
	Vec3 position{0, 0, 0};
	Quat rotation = NoRotation;
};

float Clamp01(float v);
float Lerp(float a, float b, float t);
Vec3 Lerp(Vec3 a, Vec3 b, float t);
Color Lerp(Color a, Color b, float t);
/// Where v lies between a and b, 0 to 1.
float InverseLerp(float a, float b, float v);
/// The shortest turn from one heading to another, -180 to 180.
float DeltaAngle(float from, float to);
float MoveTowards(float from, float to, float maxStep);
Vec3 MoveTowards(Vec3 from, Vec3 to, float maxStep);
Quat RotateTowards(Quat from, Quat to, float maxDegrees);
/// A rotation by x, y and z degrees: around z first, then x, then y.
Quat Euler(Vec3 degrees);
Vec3 EulerOf(Quat rotation);
/// The rotation whose forward points along `forward`; no rotation for a zero vector.
Quat LookRotation(Vec3 forward, Vec3 up = Up);
/// The angle between two directions, 0 to 180.
float Angle(Vec3 a, Vec3 b);
/// The vector with length 1; a zero vector stays zero.
Vec3 Normalized(Vec3 v);
/// The same vector on the ground plane.
inline Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }
inline float Distance(Vec3 a, Vec3 b) { return glm::length(a - b); }
inline float FlatDistance(Vec3 a, Vec3 b) { return glm::length(Flat(a - b)); }
inline float SqrDistance(Vec3 a, Vec3 b) { return glm::dot(a - b, a - b); }

/// A box along the world's axes.
struct Bounds {
	Vec3 min{0, 0, 0}, max{0, 0, 0};

	Vec3 Center() const { return (min + max) * 0.5f; }
	Vec3 Size() const { return max - min; }
	bool Contains(Vec3 p) const { return p == glm::clamp(p, min, max); }
	void Add(Vec3 p) { min = glm::min(min, p), max = glm::max(max, p); }
	void Add(const Bounds& b) { Add(b.min), Add(b.max); }
};

/// A designer's curve through keys, smooth between them. In data: [[time, value], ...],
/// or [[time, value, slopeIn, slopeOut], ...].
class Curve {
public:
	struct Key {
		float time = 0, value = 0, slopeIn = 0, slopeOut = 0;
		bool operator==(const Key&) const = default;
	};

	Curve() = default;
	explicit Curve(std::vector<Key> keys) : keys_(std::move(keys)) {}
	/// Straight lines through the given (time, value) points.
	static Curve Linear(std::vector<Vec2> points);

	/// The value at a time; before the first and after the last key theirs. 0 without keys.
	float At(float time) const;
	const std::vector<Key>& Keys() const { return keys_; }
	bool Empty() const { return keys_.empty(); }
	bool operator==(const Curve&) const = default;

private:
	std::vector<Key> keys_;
};

/// Colours over 0 to 1. In data: [[time, "#rrggbbaa"], ...].
class Gradient {
public:
	struct Key {
		float time = 0;
		Color color;
		bool operator==(const Key&) const = default;
	};

	Gradient() = default;
	explicit Gradient(std::vector<Key> keys) : keys_(std::move(keys)) {}
	/// White without keys.
	Color At(float time) const;
	const std::vector<Key>& Keys() const { return keys_; }
	bool operator==(const Gradient&) const = default;

private:
	std::vector<Key> keys_;
};
