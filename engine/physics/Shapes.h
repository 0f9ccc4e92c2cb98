#pragma once
#include <functional>
#include <memory>
#include <vector>

#include <glm/mat3x3.hpp>

#include "engine/core/Math.h"

class btBvhTriangleMeshShape;

/// The triangles of a mesh collider, sorted so that the ones near a place are found at once.
class TriangleTree {
public:
	/// Three indices for each triangle.
	TriangleTree(const std::vector<Vec3>& points, const std::vector<int>& indices);
	~TriangleTree();
	/// Calls with the three corners of each triangle that may reach into `box`.
	void Near(const Bounds& box, const std::function<void(const Vec3*)>& visit) const;

	Bounds bounds;
	std::vector<Vec3> corners; // three for each triangle
	btBvhTriangleMeshShape* Sorted() const { return sorted_.get(); } // null without triangles

private:
	std::unique_ptr<class btTriangleMesh> mesh_;
	std::unique_ptr<btBvhTriangleMeshShape> sorted_;
};

/// A collider's shape as it stands in the world.
struct Solid {
	enum Kind : char { Sphere, Capsule, Box, Mesh } kind = Sphere;
	Vec3 center{0, 0, 0};
	glm::mat3 axes{1};
	Vec3 half{0, 0, 0}; // box: half its size; capsule: y is half its inner line
	float radius = 0; // of a sphere or a capsule
	const TriangleTree* mesh = nullptr;
	Vec3 scale{1, 1, 1}; // of a mesh

	Vec3 ToWorld(Vec3 p) const { return center + axes * p; }
	Vec3 ToLocal(Vec3 p) const { return (p - center) * axes; }
};

/// Where something moving first touches a shape.
struct Touch {
	float distance = 0;
	Vec3 normal{0, 0, 0}; // away from the shape
	bool inside = false; // it began there
};

Bounds BoundsOf(const Solid& s);
/// The point of the shape nearest to `p`; `p` itself when that is inside.
Vec3 NearestOn(const Solid& s, Vec3 p);
/// `direction` has length 1. A ray that begins inside doesn't hit.
bool RayMeets(const Solid& s, Vec3 from, Vec3 direction, float length, Touch& touch);
/// The same for a ball; one that begins inside hits at once.
bool BallMeets(const Solid& s, Vec3 from, float radius, Vec3 direction, float length, Touch& touch);
bool Overlap(const Solid& a, const Solid& b);
