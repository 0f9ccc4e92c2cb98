/*
 * Builds the mesh that agents walk on from the colliders below an object. Rebuild gathers their
 * solids, and FloorBuilder turns these into a Recast height field, then polygons, then Detour's
 * data. The corners are then settled on the real surfaces before levels are found and queries
 * made. mesh_ is set at the very end, so a failed build leaves none.
 */
#include <DetourNavMeshBuilder.h>
#include <Recast.h>

#include <algorithm>
#include <cmath>

#include "engine/nav/NavMesh.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

REGISTER_COMPONENT(NavFloor)

constexpr float CellHeight = 0.1f; // m
constexpr float MostCells = 4096; // along a side
// Used squared, as an area: 36 cells.
constexpr int SmallestRegion = 6; // cells along the side of the smallest place worth keeping

NavFloor::NavFloor() = default;
NavFloor::~NavFloor() = default;

void NavFloor::OnPrepare() {
	if (IsEnabled()) OnEnable();
}
void NavFloor::OnEnable() {
	// Builds on first use, and tries again at each enabling while there is no mesh. Rebuild may
	// have added the floor already, so Navigation can get it twice in a row.
	if (!mesh_) Rebuild();
	world->Get<Navigation>().Add(*this);
}
void NavFloor::OnDisable() { world->Get<Navigation>().Remove(*this); }
Bounds NavFloor::Area() const { return mesh_ ? mesh_->area : Bounds{}; }

namespace {
template <class T>
using Freed = std::unique_ptr<T, void (*)(T*)>;

/// Turns solids into a mesh, from a height field over polygons to the finished data.
class FloorBuilder {
public:
	FloorBuilder(std::vector<const Solid*> solids, float cell, float slope) : solids_(std::move(solids)), cell_(cell) {
		// The least y of a walkable surface's normal: 45 degrees give 0.707. The list of solids
		// must not be empty, as the first one starts the area.
		flatEnough_ = std::cos(slope * DegToRad);
		area = BoundsOf(*solids_[0]);
		for (const Solid* s : solids_) area.Add(BoundsOf(*s));
		area.max.y += 1;
	}

	// Cells of 0.2 m allow just under 819.2 m along x and z, and 409.6 m in height. A size that is
	// NaN counts as too large, since no comparison holds for it.
	bool IsTooLarge() const { return !glm::all(glm::lessThan(area.Size(), Vec3(cell_, CellHeight, cell_) * MostCells)); }

	bool Build(float radius, float height, float step) {
		rcConfig c{};
		c.cs = cell_;
		c.ch = CellHeight;
		rcVcopy(c.bmin, &area.min.x);
		rcVcopy(c.bmax, &area.max.x);
		rcCalcGridSize(c.bmin, c.bmax, c.cs, &c.width, &c.height);
		// Recast wants whole cells, and each is rounded to the careful side: a height of 1.75 m
		// becomes 18, a step of 0.45 m becomes 4. The 0.01 keeps a radius of exactly three cells
		// from becoming four by a rounding error.
		c.walkableHeight = int(std::ceil(height / CellHeight));
		c.walkableClimb = int(step / CellHeight);
		c.walkableRadius = int(std::ceil(radius / cell_ - 0.01f));
		field_.reset(rcAllocHeightfield());
		if (!rcCreateHeightfield(&log_, *field_, c.width, c.height, c.bmin, c.bmax, c.cs, c.ch)) return false;
		for (const Solid* s : solids_) s->kind == Solid::Mesh ? FillMesh(*s) : Fill(*s);
		// Makes low obstacles walkable again that one can step onto, so it has to run before the
		// two filters that forbid places.
		rcFilterLowHangingWalkableObstacles(&log_, c.walkableClimb, *field_);
		rcFilterLedgeSpans(&log_, c.walkableHeight, c.walkableClimb, *field_);
		rcFilterWalkableLowHeightSpans(&log_, c.walkableHeight, *field_);
		return MakePolygons(c) && Finish(radius, height, step);
	}

	/// Detour's own data, to be freed by it.
	unsigned char* data = nullptr;
	int size = 0;
	Bounds area;

private:
	/// Fills a solid without hollows, column by column, so that nobody walks inside of it.
	void Fill(Solid s) {
		// A wall of 0.1 m in cells of 0.2 m becomes 0.204 m wide, enough to cover the middle of a
		// column. This changes the copy, not the collider's solid.
		if (s.kind == Solid::Box) s.half = glm::max(s.half, Vec3(cell_ * 0.51f)); // thin walls fall between the cells else
		Bounds b = BoundsOf(s);
		// The clamp matters at the far edge, where the division gives count itself.
		auto cellOf = [this](float at, float low, int count) { return std::clamp(int((at - low) / cell_), 0, count - 1); };
		int left = cellOf(b.min.x, area.min.x, field_->width), right = cellOf(b.max.x, area.min.x, field_->width);
		int front = cellOf(b.min.z, area.min.z, field_->height), back = cellOf(b.max.z, area.min.z, field_->height);
		float length = b.Size().y + 1;
		bool upright = s.kind == Solid::Box && s.axes[1].y > 0.9999f;
		for (int z = front; z <= back; z++)
			for (int x = left; x <= right; x++) {
				Vec3 at = area.min + Vec3((float(x) + 0.5f) * cell_, 0, (float(z) + 0.5f) * cell_);
				Touch top{0.5f, Up, false}, bottom{0.5f, -Up, false}; // seen from half a metre above and below
				// A box that is turned about the vertical at most needs no rays: the starting
				// values of 0.5 m stand for its exact top and bottom, and its top is level.
				if (upright) {
					Vec3 local = glm::abs(s.ToLocal({at.x, s.center.y, at.z}));
					if (local.x > s.half.x || local.z > s.half.z) continue;
				} else if (!RayMeets(s, {at.x, b.max.y + 0.5f, at.z}, -Up, length, top) ||
				    !RayMeets(s, {at.x, b.min.y - 0.5f, at.z}, Up, length, bottom)) {
					continue;
				}
				// A ball whose highest point is at 2 m, hit after 0.8 m, has its top at 2.5 - 0.8
				// = 1.7 m in this column.
				AddSpan(x, z, b.min.y - 0.5f + bottom.distance, b.max.y + 0.5f - top.distance, top.normal.y >= flatEnough_);
			}
	}
	void AddSpan(int x, int z, float low, float high, bool walkable) {
		auto level = [this](
		                 float y) { return std::clamp(int(std::lround((y - area.min.y) / CellHeight)), 0, RC_SPAN_MAX_HEIGHT); };
		// A span is at least one step thick: 0.32 and 0.34 m both round to 3 and give 3 to 4.
		int from = level(low), to = std::max(level(high), from + 1);
		// The last number lets the walkable mark win where spans merge whose tops differ by one
		// step at most.
		rcAddSpan(&log_, *field_, x, z, uint16_t(from), uint16_t(to), walkable ? RC_WALKABLE_AREA : RC_NULL_AREA, 1);
	}
	void FillMesh(const Solid& s) {
		std::vector<Vec3> corners;
		std::vector<unsigned char> areas;
		for (Vec3 c : s.mesh->corners) corners.push_back(s.ToWorld(c * s.scale));
		for (size_t i = 0; i < corners.size(); i += 3) {
			Vec3 normal = Normalized(glm::cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]));
			// Either side of a triangle may be up, so the order of its corners doesn't matter.
			areas.push_back(std::abs(normal.y) >= flatEnough_ ? RC_WALKABLE_AREA : RC_NULL_AREA);
		}
		rcRasterizeTriangles(&log_, &corners[0].x, areas.data(), int(areas.size()), *field_, 1);
	}

	bool MakePolygons(const rcConfig& c) {
		Freed<rcCompactHeightfield> open{rcAllocCompactHeightfield(), rcFreeCompactHeightfield};
		Freed<rcContourSet> contours{rcAllocContourSet(), rcFreeContourSet};
		// Each step needs the result of the one before, and the first failure ends the chain.
		// Eroding by the agent's radius comes before the regions, so that an agent's middle may go
		// right up to the edge of the mesh.
		return rcBuildCompactHeightfield(&log_, c.walkableHeight, c.walkableClimb, *field_, *open) &&
		    rcErodeWalkableArea(&log_, c.walkableRadius, *open) && rcBuildDistanceField(&log_, *open) &&
		    rcBuildRegions(&log_, *open, 0, SmallestRegion * SmallestRegion, 20 * 20) &&
		    rcBuildContours(&log_, *open, 1.3f, int(12 / cell_), *contours) &&
		    rcBuildPolyMesh(&log_, *contours, DT_VERTS_PER_POLYGON, *polygons_) &&
		    rcBuildPolyMeshDetail(&log_, *polygons_, *open, cell_ * 6, CellHeight * 2, *detail_);
	}

	/// The tops of crates and walls are no floor: what lies higher and can't be reached is left out.
	void MarkReachable(float step) {
		rcPolyMesh& p = *polygons_;
		struct Island {
			int polygons = 0;
			int lowest = 0xffff;
		};
		std::vector<Island> islands;
		std::vector<int> islandOf(size_t(p.npolys), -1), open;
		// Floods from each polygon not yet seen over its neighbours, which yields islands with
		// their size and lowest corner.
		for (int first = 0; first < p.npolys; first++) {
			if (islandOf[size_t(first)] >= 0) continue;
			Island island;
			open = {first};
			islandOf[size_t(first)] = int(islands.size());
			while (!open.empty()) {
				// A polygon takes 2 * nvp numbers: its corners, then the neighbour across each
				// edge.
				const unsigned short* polygon = p.polys + open.back() * 2 * p.nvp;
				open.pop_back();
				island.polygons++;
				for (int k = 0; k < p.nvp && polygon[k] != RC_MESH_NULL_IDX; k++) {
					island.lowest = std::min(island.lowest, int(p.verts[polygon[k] * 3 + 1]));
					int next = polygon[p.nvp + k];
					// The high bit is set where an edge has no neighbour. Marking on arrival keeps
					// a polygon from being queued twice.
					if (next & 0x8000 || islandOf[size_t(next)] >= 0) continue;
					islandOf[size_t(next)] = int(islands.size());
					open.push_back(next);
				}
			}
			islands.push_back(island);
		}
		// The island with the most polygons, not the largest area, is the main one.
		auto main = std::max_element(islands.begin(), islands.end(), [](auto& a, auto& b) { return a.polygons < b.polygons; });
		// With a main island from level 2 and a step of 0.45 m, one whose lowest corner is at
		// level 6 stays and one at 7 gets 0. It remains in the mesh, but the query filter passes
		// it by.
		for (int i = 0; i < p.npolys; i++)
			p.flags[i] = islands[size_t(islandOf[size_t(i)])].lowest <= main->lowest + int(step / CellHeight) ? Walkable : 0;
	}

	bool Finish(float radius, float height, float step) {
		rcPolyMesh& p = *polygons_;
		if (!p.npolys) return false;
		MarkReachable(step);
		dtNavMeshCreateParams n{};
		n.verts = p.verts;
		n.vertCount = p.nverts;
		n.polys = p.polys;
		n.polyAreas = p.areas;
		n.polyFlags = p.flags;
		n.polyCount = p.npolys;
		n.nvp = p.nvp;
		n.detailMeshes = detail_->meshes;
		n.detailVerts = detail_->verts;
		n.detailVertsCount = detail_->nverts;
		n.detailTris = detail_->tris;
		n.detailTriCount = detail_->ntris;
		// In metres, where rcConfig had cells.
		n.walkableHeight = height;
		n.walkableRadius = radius;
		n.walkableClimb = step;
		n.cs = cell_;
		n.ch = CellHeight;
		n.buildBvTree = true;
		rcVcopy(n.bmin, p.bmin);
		rcVcopy(n.bmax, p.bmax);
		return dtCreateNavMeshData(&n, &data, &size);
	}

	rcContext log_{false};
	std::vector<const Solid*> solids_;
	float cell_, flatEnough_;
	Freed<rcHeightfield> field_{nullptr, rcFreeHeightField};
	Freed<rcPolyMesh> polygons_{rcAllocPolyMesh(), rcFreePolyMesh};
	Freed<rcPolyMeshDetail> detail_{rcAllocPolyMeshDetail(), rcFreePolyMeshDetail};
};

/// Heights come out of the builder in steps; this puts the corners back onto the scenery.
void SettleCorners(const std::vector<const Solid*>& solids, float* corners, int count) {
	std::vector<Bounds> bounds;
	for (const Solid* s : solids) bounds.push_back(BoundsOf(*s));
	for (int i = 0; i < count; i++) {
		// Looks from 0.4 m above the corner to 0.4 m below it. A corner at 1.0 with a hit after
		// 0.47 m goes to 0.93; without a hit it stays.
		Vec3 from = Vec3(corners[i * 3], corners[i * 3 + 1], corners[i * 3 + 2]) + Up * (CellHeight * 4);
		float fall = CellHeight * 8;
		for (size_t k = 0; k < solids.size(); k++) {
			const Bounds& b = bounds[k];
			if (from.x < b.min.x || from.x > b.max.x || from.z < b.min.z || from.z > b.max.z) continue;
			// Each hit shortens the next rays, so the highest surface within reach wins.
			if (Touch t; RayMeets(*solids[k], from, -Up, fall, t)) fall = t.distance;
		}
		if (fall < CellHeight * 8) corners[i * 3 + 1] = from.y - fall;
	}
}
} // namespace

void NavFloor::Rebuild() {
	world->Get<Navigation>().Remove(*this); // there may be no new mesh
	mesh_ = nullptr;
	std::vector<const Solid*> solids;
	// Leaves out triggers, colliders that are off or on other layers, and whatever belongs to a
	// Body or a NavAgent.
	for (Collider* c : object->GetAllInChildren<Collider>(!object->IsActive()))
		if (!c->isTrigger && c->IsEnabled() && layers.Has(c->object->Layer()) && !c->object->GetInParents<Body>() &&
		    !c->object->GetInParents<NavAgent>() && (c->InWorld().kind != Solid::Mesh || c->InWorld().mesh->Sorted()))
			solids.push_back(&c->InWorld());
	if (solids.empty()) return LogError(object->Path() + ": NavFloor: there is no solid scenery to walk on");
	FloorBuilder builder(solids, std::max(cell, 0.05f), maxSlope);
	if (builder.IsTooLarge()) return LogError(object->Path() + ": NavFloor: the scenery is too large for cells of this size");
	if (!builder.Build(agentRadius, agentHeight, maxStep))
		return LogError(object->Path() + ": NavFloor: nobody could walk on this scenery");

	auto made = std::make_unique<Mesh>();
	made->area = builder.area;
	made->mesh.reset(dtAllocNavMesh());
	// The flag hands the data over: Detour frees it with the mesh, and the builder must not.
	made->mesh->init(builder.data, builder.size, DT_TILE_FREE_DATA);
	const dtMeshTile* tile = static_cast<const dtNavMesh&>(*made->mesh).getTile(0);
	// Writes straight into the tile's data, for the polygons and for their finer detail.
	SettleCorners(solids, tile->verts, tile->header->vertCount);
	SettleCorners(solids, tile->detailVerts, tile->header->detailVertCount);
	made->FindLevels();
	made->query.reset(dtAllocNavMeshQuery());
	made->query->init(made->mesh.get(), 2048);
	made->filter.setIncludeFlags(Walkable);
	mesh_ = std::move(made);
	// A floor that is off keeps its mesh, and OnEnable adds it later.
	if (IsEnabled() && object->IsActive()) world->Get<Navigation>().Add(*this);
}
