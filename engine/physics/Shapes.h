#pragma once
#include <memory>
#include <vector>

#include "engine/core/Math.h"

/// The triangles of a mesh collider, sorted so that the ones near a place are found at once.
class TriangleTree {
public:
	TriangleTree(const std::vector<Vec3>& points, const std::vector<int>& indices);
	Bounds bounds;
};
