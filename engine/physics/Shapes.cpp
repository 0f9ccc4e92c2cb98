#include "engine/physics/Shapes.h"

TriangleTree::TriangleTree(const std::vector<Vec3>& points, const std::vector<int>&) {
	if (!points.empty()) bounds = {points[0], points[0]};
	for (Vec3 p : points) bounds.Add(p);
}
