#pragma once
#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include <memory>
#include <vector>

#include "engine/nav/Navigation.h"

constexpr unsigned short Walkable = 1; // the flag of polygons that one may enter

/// What can be walked on one floor.
struct NavFloor::Mesh {
	std::unique_ptr<dtNavMesh, void (*)(dtNavMesh*)> mesh{nullptr, dtFreeNavMesh};
	std::unique_ptr<dtNavMeshQuery, void (*)(dtNavMeshQuery*)> query{nullptr, dtFreeNavMeshQuery};
	dtQueryFilter filter;
	Bounds area;
	std::vector<float> levels; // m: how high each polygon lies; NaN where it slopes

	/// A polygon and the point on it that lies nearest to `point`; 0 when none is within `radius`.
	dtPolyRef Nearest(Vec3 point, float radius, Vec3& on) const;
	/// The polygons from one point to the other, or to the nearest that can be reached.
	int Corridor(dtPolyRef from, Vec3 start, dtPolyRef to, Vec3 end, dtPolyRef* polygons, int most) const;
	/// The corners of the shortest way through them, without its start.
	void Corners(Vec3 start, Vec3 end, const dtPolyRef* polygons, int count, std::vector<Vec3>& corners) const;
	/// How far one gets on the straight way; 1 is all of it.
	float Straight(dtPolyRef from, Vec3 start, Vec3 end) const;
	/// Slides over the floor, along what stands in the way.
	Vec3 Slide(dtPolyRef& at, Vec3 from, Vec3 to) const;
	bool Covers(dtPolyRef polygon, Vec3 point) const;
	void FindLevels();
};
