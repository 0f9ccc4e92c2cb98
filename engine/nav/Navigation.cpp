#include "engine/nav/Navigation.h"

#include <DetourCommon.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/nav/NavMesh.h"

REGISTER_COMPONENT(NavAgent)

constexpr float StandingReach = 1.5f; // m between an agent and the floor it stands on
constexpr float GoalReach = 50; // m between a destination and the nearest floor
constexpr int LongestCorridor = 256; // polygons
constexpr int FramesToRenew = 12; // until an agent follows a goal that moves around corners
constexpr int FramesToDoubt = 60; // until it looks for a better way to a goal that stands still
constexpr int WaysInFrame = 40; // so that a whole wave that appears at once causes no jerk
constexpr float NewGoal = 2; // m: a destination that jumps further asks for a new way at once
constexpr float CrowdCell = 2; // m
constexpr float Arrived = 0.002f; // m
constexpr float ArcEnds = 5; // m before its goal an agent begins to give up its swerve
constexpr float Yielding = 8; // part of an overlap that two agents undo in a second; more scatters crowds, and runs take longer
constexpr float Closing = 6; // part of the gap between two agents that one may walk in a second
constexpr float Attention = 0.6f; // m of that gap from which on others count
constexpr float Shuffling = 0.15f; // part of its speed below which an agent waits rather than squeezes on

// ---- One floor

dtPolyRef NavFloor::Mesh::Nearest(Vec3 point, float radius, Vec3& on) const {
	dtPolyRef found = 0;
	for (float reach = std::min(radius, 1.0f);; reach = radius) { // what is near is found faster
		Vec3 box(reach);
		query->findNearestPoly(&point.x, &box.x, &filter, &found, &on.x);
		if (found && SqrDistance(on, point) <= reach * reach) return found;
		if (reach >= radius) return 0;
	}
}
int NavFloor::Mesh::Corridor(dtPolyRef from, Vec3 start, dtPolyRef to, Vec3 end, dtPolyRef* polygons, int most) const {
	int count = 0;
	query->findPath(from, to, &start.x, &end.x, &filter, polygons, &count, most);
	return count;
}
void NavFloor::Mesh::Corners(Vec3 start, Vec3 end, const dtPolyRef* polygons, int count, std::vector<Vec3>& corners) const {
	corners.resize(64);
	int found = 0;
	query->findStraightPath(&start.x, &end.x, polygons, count, &corners[0].x, nullptr, nullptr, &found, int(corners.size()));
	corners.resize(size_t(found));
	if (found > 1) corners.erase(corners.begin());
}
float NavFloor::Mesh::Straight(dtPolyRef from, Vec3 start, Vec3 end) const {
	float t = 0;
	int count = 0;
	query->raycast(from, &start.x, &end.x, &filter, &t, nullptr, nullptr, &count, 0);
	return std::min(t, 1.0f);
}
Vec3 NavFloor::Mesh::Slide(dtPolyRef& at, Vec3 from, Vec3 to) const {
	Vec3 end = to;
	if (!Covers(at, to)) { // most steps lead no further than that
		dtPolyRef visited[16];
		int count = 0;
		end = from;
		query->moveAlongSurface(at, &from.x, &to.x, &filter, &end.x, visited, &count, 16);
		if (count > 0) at = visited[count - 1];
	}
	float level = levels[mesh->decodePolyIdPoly(at)];
	std::isnan(level) ? void(query->getPolyHeight(at, &end.x, &end.y)) : void(end.y = level);
	return end;
}
bool NavFloor::Mesh::Covers(dtPolyRef polygon, Vec3 point) const {
	const dtMeshTile* tile;
	const dtPoly* p;
	mesh->getTileAndPolyByRefUnsafe(polygon, &tile, &p);
	std::array<Vec3, DT_VERTS_PER_POLYGON> corners;
	for (size_t i = 0; i < p->vertCount; i++) std::memcpy(&corners[i], tile->verts + p->verts[i] * 3, sizeof(Vec3));
	return dtPointInPolygon(&point.x, &corners[0].x, p->vertCount);
}
void NavFloor::Mesh::FindLevels() {
	constexpr float Flat = 1e-4f; // m
	const dtMeshTile& tile = *const_cast<const dtNavMesh&>(*mesh).getTile(0);
	for (int i = 0; i < tile.header->polyCount; i++) {
		const dtPoly& polygon = tile.polys[i];
		const dtPolyDetail& detail = tile.detailMeshes[i];
		float first = tile.verts[polygon.verts[0] * 3 + 1], apart = 0;
		for (int k = 1; k < polygon.vertCount; k++)
			apart = std::max(apart, std::abs(tile.verts[polygon.verts[k] * 3 + 1] - first));
		for (unsigned k = 0; k < detail.vertCount; k++)
			apart = std::max(apart, std::abs(tile.detailVerts[(detail.vertBase + k) * 3 + 1] - first));
		levels.push_back(apart < Flat ? first : NAN);
	}
}

// ---- All of them

/// What an agent knows of its way.
struct Navigation::Walk {
	NavAgent* agent = nullptr;
	NavFloor* floor = nullptr;
	dtPolyRef at = 0;
	Vec3 position{0, 0, 0}; // where the agent left its object

	bool wanted = false; // it has a destination
	bool pending = false; // and needs a new way there
	dtPolyRef goalAt = 0;
	Vec3 goal{0, 0, 0}, plannedGoal{0, 0, 0};
	std::array<Vec3, 8> corners{}; // the next ones
	int next = 0, count = 0;
	float beyond = 0; // m of the way behind these corners
	int age = 0; // frames since the way was found

	bool HasWay() const { return next < count; }
	float Remaining() const {
		if (!HasWay()) return wanted ? Distance(position, goal) : 0;
		float length = beyond + Distance(position, corners[size_t(next)]);
		for (int i = next + 1; i < count; i++) length += Distance(corners[size_t(i - 1)], corners[size_t(i)]);
		return length < Arrived ? 0 : length;
	}
	void Forget() { wanted = pending = false, next = count = 0; }
};

struct Navigation::Inside {
	std::vector<NavFloor*> floors;
	std::vector<Walk> walks;
	std::vector<Vec3> corners;
	std::array<int, 1024> firstInCell; // who stands in each cell of the ground, as chains
	/// What others must know of each walk, close together: every agent looks at dozens.
	struct Neighbour {
		Vec3 position, velocity;
		float radius; // m
		int priority, nextInCell;
	};
	std::vector<Neighbour> neighbours;
	struct Goal { // the last one: crowds chase the same
		const NavFloor* floor = nullptr;
		Vec3 point{0, 0, 0}, on{0, 0, 0};
		dtPolyRef at = 0;
	} goal;

	static int Cell(Vec3 p) { return int(std::floor(p.x / CrowdCell)) * AlongX + int(std::floor(p.z / CrowdCell)) * AlongZ; }
	static constexpr int AlongX = 37, AlongZ = 1013; // from one cell to the next
	int& First(int cell) { return firstInCell[size_t(cell) & 1023]; }
	dtPolyRef Nearest(Vec3 point, float radius, Vec3& on, NavFloor*& floor) const {
		dtPolyRef best = 0;
		for (NavFloor* f : floors) {
			Vec3 p;
			dtPolyRef at = f->mesh_->Nearest(point, radius, p);
			if (!at || (best && SqrDistance(p, point) >= SqrDistance(on, point))) continue;
			best = at, on = p, floor = f;
		}
		return best;
	}
};

Navigation::Navigation() : in_(std::make_unique<Inside>()) {}
Navigation::~Navigation() = default;

void Navigation::Add(NavFloor& f) {
	if (f.mesh_ && std::find(in_->floors.begin(), in_->floors.end(), &f) == in_->floors.end()) in_->floors.push_back(&f);
}
void Navigation::Remove(NavFloor& f) {
	std::erase(in_->floors, &f);
	Changed(f);
}
/// Nobody may rely on the old mesh of a floor.
void Navigation::Changed(const NavFloor& f) {
	in_->goal = {};
	for (Walk& w : in_->walks)
		if (w.floor == &f) w.floor = nullptr, w.Forget();
}

bool Navigation::NearestPoint(Vec3 point, float radius, Vec3* nearest) {
	Vec3 on;
	NavFloor* floor;
	if (!in_->Nearest(point, radius, on, floor)) return false;
	if (nearest) *nearest = on;
	return true;
}
bool Navigation::Raycast(Vec3 from, Vec3 to, Vec3* end) {
	Vec3 start = from;
	NavFloor* floor = nullptr;
	dtPolyRef at = in_->Nearest(from, StandingReach, start, floor);
	float part = at ? floor->mesh_->Straight(at, start, to) : 0;
	if (end) *end = Lerp(start, to, part);
	return part < 1;
}
bool Navigation::FindPath(Vec3 from, Vec3 to, std::vector<Vec3>& corners) {
	corners.clear();
	Vec3 start, end;
	NavFloor* floor = nullptr;
	dtPolyRef at = in_->Nearest(from, StandingReach, start, floor);
	dtPolyRef goal = at ? floor->mesh_->Nearest(to, StandingReach, end) : 0;
	if (!goal) return false;
	dtPolyRef polygons[LongestCorridor];
	int count = floor->mesh_->Corridor(at, start, goal, end, polygons, LongestCorridor);
	if (!count) return false;
	floor->mesh_->Corners(start, end, polygons, count, corners);
	corners.insert(corners.begin(), start);
	return polygons[count - 1] == goal;
}

// ---- Agents

void Navigation::Add(NavAgent& a) {
	a.slot_ = int(in_->walks.size());
	in_->walks.emplace_back().agent = &a;
	Locate(in_->walks.back());
}
void Navigation::Remove(NavAgent& a) {
	in_->walks[size_t(a.slot_)] = in_->walks.back();
	in_->walks[size_t(a.slot_)].agent->slot_ = a.slot_;
	in_->walks.pop_back();
	a.slot_ = -1;
}

/// Finds the floor below an agent that somebody else put where it is.
void Navigation::Locate(Walk& w) {
	Vec3 now = w.agent->object->Position(), on;
	if (w.floor && now == w.position) return;
	w.position = now;
	NavFloor* floor = nullptr;
	w.at = in_->Nearest(now, StandingReach, on, floor);
	if (floor != w.floor) w.Forget();
	w.floor = floor;
	w.pending = w.wanted;
}

bool Navigation::Aim(Walk& w, Vec3 destination) {
	Locate(w);
	if (!w.floor) return false;
	auto& last = in_->goal;
	if (last.floor != w.floor || last.point != destination) {
		last = {w.floor, destination, {}, 0};
		last.at = w.floor->mesh_->Nearest(destination, GoalReach, last.on);
	}
	if (!last.at) return false;
	w.goal = last.on;
	w.goalAt = last.at;
	if (!w.HasWay() || Distance(w.goal, w.plannedGoal) > NewGoal) w.pending = true;
	if (w.HasWay() && w.beyond == 0 && !w.pending) w.corners[size_t(w.count - 1)] = w.goal;
	w.wanted = true;
	return true;
}

void Navigation::Plan(Walk& w) {
	const NavFloor::Mesh& m = *w.floor->mesh_;
	w.pending = false;
	w.plannedGoal = w.goal;
	w.next = w.age = 0;
	w.beyond = 0;
	if (m.Straight(w.at, w.position, w.goal) >= 1) {
		w.corners[0] = w.goal;
		w.count = 1;
		return;
	}
	dtPolyRef polygons[LongestCorridor];
	int count = m.Corridor(w.at, w.position, w.goalAt, w.goal, polygons, LongestCorridor);
	Vec3 end = w.goal;
	if (count && polygons[count - 1] != w.goalAt) m.query->closestPointOnPoly(polygons[count - 1], &w.goal.x, &end.x, nullptr);
	m.Corners(w.position, end, polygons, count, in_->corners);
	w.count = int(std::min(in_->corners.size(), w.corners.size()));
	std::copy_n(in_->corners.begin(), w.count, w.corners.begin());
	for (size_t i = w.corners.size(); i < in_->corners.size(); i++) w.beyond += Distance(in_->corners[i - 1], in_->corners[i]);
}

void Navigation::PlanWays() {
	int left = WaysInFrame;
	auto& walks = in_->walks;
	for (size_t i = 0; i < walks.size(); i++) {
		FetchAhead(
		    i, walks.size(), [&](size_t soon) { Prefetch(walks[soon].agent, sizeof(NavAgent)); },
		    [&](size_t near) { Prefetch(walks[near].agent->object, sizeof(SceneObject)); });
		Walk& w = walks[i];
		Locate(w);
		if (!w.wanted) continue;
		w.age++;
		bool followed = w.goal != w.plannedGoal && w.age >= FramesToRenew;
		bool due = followed || w.age >= FramesToDoubt || (!w.HasWay() && w.beyond > 0);
		if ((w.pending || due) && left-- > 0) Plan(w);
	}
}

void Navigation::FindNeighbours() {
	in_->firstInCell.fill(-1);
	in_->neighbours.resize(in_->walks.size());
	for (size_t i = 0; i < in_->walks.size(); i++) {
		const Walk& w = in_->walks[i];
		if (!w.agent->avoidsOthers) continue;
		int& first = in_->First(Inside::Cell(w.position));
		int priority = w.agent->avoidancePriority - w.agent->standsFast_; // its equals make all the room
		in_->neighbours[i] = {w.position, w.agent->velocity_, w.agent->radius, priority, first};
		first = int(i);
	}
}

/// Who stands around an agent; while it rests, only those whom it overlaps.
Navigation::Throng Navigation::Around(const Walk& w, bool rests) {
	const NavAgent& me = *w.agent;
	Throng around;
	if (!me.avoidsOthers) return around;
	float attention = rests ? 0 : Attention;
	int cell = Inside::Cell(w.position);
	for (int x : {-Inside::AlongX, 0, Inside::AlongX})
		for (int z : {-Inside::AlongZ, 0, Inside::AlongZ})
			for (int i = in_->First(cell + x + z); i >= 0; i = in_->neighbours[size_t(i)].nextInCell) {
				const Inside::Neighbour& other = in_->neighbours[size_t(i)];
				Vec3 way = Flat(other.position - w.position);
				float reach = me.radius + other.radius, d2 = glm::dot(way, way), seen = reach + attention;
				if (d2 >= seen * seen || me.slot_ == i || std::abs(other.position.y - w.position.y) > reach) continue;
				if (me.avoidancePriority < other.priority) continue;
				float d = std::sqrt(d2), gap = d - reach;
				bool isEqual = me.avoidancePriority == other.priority;
				way = d > 1e-3f ? way / d : Vec3(me.slot_ < i ? -1 : 1, 0, 0);
				if (gap < 0) around.push += way * (gap * (isEqual ? 0.5f : 1));
				if (rests || around.count == around.near.size()) continue;
				float leaves = glm::dot(other.velocity, way);
				around.near[around.count++] = {way, std::max(gap, 0.f) * Closing + (isEqual ? std::max(leaves, 0.f) : leaves)};
			}
	return around;
}

/// The way on that leaves others their place: around them, or none.
Vec3 Navigation::Throng::Avoid(Vec3 wish) const {
	float wanted = glm::length(wish);
	for (int round = 0; round < 3; round++)
		for (size_t i = 0; i < count; i++) {
			auto& [way, speed] = near[i];
			float tooFast = glm::dot(wish, way) - speed;
			if (tooFast <= 0) continue;
			Vec3 aside{way.z, 0, -way.x};
			float leaning = glm::dot(wish, aside);
			wish -= way * tooFast;
			if (round == 0) wish += aside * (leaning < 0 ? -1.f : 1.f) * std::min(tooFast, std::abs(leaning) + 0.1f * wanted);
		}
	return glm::length(wish) < Shuffling * wanted ? Vec3(0) : wish;
}

/// What of a velocity leads into nobody.
Vec3 Navigation::Throng::Brake(Vec3 velocity) const {
	for (size_t i = 0; i < count; i++) velocity -= near[i].way * std::max(glm::dot(velocity, near[i].way) - near[i].speed, 0.f);
	return velocity;
}

void Navigation::Step(Walk& w, float dt) {
	NavAgent& a = *w.agent;
	Vec3 wish(0);
	if (w.HasWay() && !a.isStopped_) {
		Vec3 to = Flat(w.corners[size_t(w.next)] - w.position);
		bool last = w.next + 1 == w.count && w.beyond == 0;
		float distance = glm::length(to), left = w.Remaining() - a.stoppingDistance;
		if (!last && distance < std::max(0.1f, a.speed * dt)) {
			w.next++;
			if (!w.HasWay()) return; // the rest of a long way is found next time
			to = Flat(w.corners[size_t(w.next)] - w.position);
			distance = glm::length(to);
		}
		if (last && a.swerve != 0) to = Euler({0, a.swerve * Clamp01(left / ArcEnds), 0}) * to;
		if (left > 0 && distance > 1e-4f) {
			float braked = std::max(std::sqrt(2 * a.acceleration * left), 0.2f); // so that it stands still there
			wish = to * (std::min({a.speed, braked, distance / dt}) / distance);
		}
	}
	Vec3 aside = std::exchange(a.sidestep_, Vec3(0));
	Throng around = Around(w, wish == Vec3(0) && aside == Vec3(0));
	a.velocity_ = MoveTowards(a.velocity_, around.Avoid(wish), a.acceleration * dt);
	Vec3 step = (a.velocity_ + around.Brake(aside)) * dt + around.push * std::min(1.0f, Yielding * dt);
	if (a.updateRotation && glm::dot(a.velocity_, a.velocity_) > 0.04f) {
		Quat now = a.object->Rotation(), turned = RotateTowards(now, LookRotation(Flat(a.velocity_)), a.angularSpeed * dt);
		if (turned != now) a.object->SetRotation(turned);
	}
	if (glm::dot(step, step) <= 1e-8f) return;
	Vec3 goal = w.position + step;
	Shift(w, step);
	// Who runs against a wall stands still; else those behind would think that he makes room.
	if (Vec3 lost = Flat(goal - w.position); glm::length(lost) > Arrived / 2) {
		Vec3 wall = Normalized(lost);
		a.velocity_ -= wall * std::max(glm::dot(a.velocity_, wall), 0.f);
	}
}

void Navigation::Shift(Walk& w, Vec3 offset) {
	Vec3 at = w.position;
	int parts = 1 + int(glm::length(offset)); // a wide step could find its way around a wall
	for (int i = 0; i < parts; i++) at = w.floor->mesh_->Slide(w.at, at, at + offset / float(parts));
	w.agent->object->SetPosition(at);
	w.position = w.agent->object->Position();
}

void Navigation::Animate(float scaledDt, float) {
	if (scaledDt <= 0 || in_->walks.empty()) return;
	PlanWays();
	FindNeighbours();
	auto& walks = in_->walks;
	for (size_t i = 0; i < walks.size(); i++) {
		auto childrenOf = [&](size_t k) -> auto& { return walks[k].agent->object->Children(); }; // a step moves them too
		FetchAhead(
		    i, walks.size(), [&](size_t soon) { Prefetch(childrenOf(soon).data(), CacheLine); },
		    [&](size_t near) {
			    for (SceneObject* child : childrenOf(near)) Prefetch(child, 2 * CacheLine);
		    });
		if (walks[i].floor && !walks[i].agent->standsFast_) Step(walks[i], scaledDt);
		in_->neighbours[i].position = walks[i].position;
		in_->neighbours[i].velocity = walks[i].agent->velocity_;
	}
}

Navigation::Walk* NavAgent::Walk() const { return slot_ < 0 ? nullptr : &world->Get<Navigation>().in_->walks[size_t(slot_)]; }
void NavAgent::OnEnable() {
	world->Get<Navigation>().Add(*this);
	standsFast_ = false;
}
void NavAgent::OnDisable() {
	world->Get<Navigation>().Remove(*this);
	velocity_ = Vec3(0);
}
bool NavAgent::SetDestination(Vec3 destination) {
	auto* walk = Walk();
	if (!walk || !world->Get<Navigation>().Aim(*walk, destination)) return false;
	destination_ = destination;
	standsFast_ = false;
	return true;
}
void NavAgent::ResetPath() {
	if (auto* walk = Walk()) walk->Forget();
}
void NavAgent::StandFast() {
	ResetPath();
	velocity_ = Vec3(0);
	standsFast_ = true;
}
float NavAgent::RemainingDistance() const {
	auto* walk = Walk();
	return walk ? walk->Remaining() : 0;
}
bool NavAgent::PathPending() const {
	auto* walk = Walk();
	return walk && walk->pending;
}
bool NavAgent::HasPath() const {
	auto* walk = Walk();
	return walk && walk->HasWay();
}
bool NavAgent::IsOnNavMesh() const {
	auto* walk = Walk();
	if (!walk) return false;
	world->Get<Navigation>().Locate(*walk);
	return walk->floor != nullptr;
}
bool NavAgent::Warp(Vec3 point) {
	Vec3 on;
	if (!Walk() || !world->Get<Navigation>().NearestPoint(point, StandingReach, &on)) return false;
	object->SetPosition(on);
	velocity_ = Vec3(0);
	Walk()->Forget();
	world->Get<Navigation>().Locate(*Walk());
	return true;
}
void NavAgent::Move(Vec3 offset) {
	if (!standsFast_ && IsOnNavMesh()) world->Get<Navigation>().Shift(*Walk(), offset);
}
