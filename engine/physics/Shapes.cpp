/*
 * Does the geometry for physics: nearest points, bounds, rays and balls on their way, and
 * overlaps, for each kind of Solid. A sphere is treated as a capsule whose inner line has no
 * length. For rays, balls and overlaps a mesh is cut down to the triangles near the place in
 * question, which are tested one by one as thin sheets, so a mesh has no inside. Directions must
 * have length 1, because distances are measured along them.
 */
#include "engine/physics/Shapes.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleMesh.h>

#include <algorithm>
#include <array>
#include <cmath>

static Vec3 FromBt(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
static btVector3 ToBt(Vec3 v) { return {v.x, v.y, v.z}; }

// ---- Triangles

TriangleTree::TriangleTree(const std::vector<Vec3>& points, const std::vector<int>& indices) {
	// An incomplete triple at the end is ignored, and a triangle with an index out of range is
	// left out as a whole. `corners` thus holds three points for each triangle kept.
	for (size_t i = 0; i + 2 < indices.size(); i += 3) {
		auto inside = [&](int k) { return k >= 0 && size_t(k) < points.size(); };
		if (!inside(indices[i]) || !inside(indices[i + 1]) || !inside(indices[i + 2])) continue;
		for (size_t k = i; k < i + 3; k++) corners.push_back(points[size_t(indices[k])]);
	}
	// Without triangles there is no sorted_, and Near visits nothing.
	if (corners.empty()) return;
	bounds = {corners[0], corners[0]};
	for (Vec3 c : corners) bounds.Add(c);
	mesh_ = std::make_unique<btTriangleMesh>();
	for (size_t i = 0; i < corners.size(); i += 3)
		mesh_->addTriangle(ToBt(corners[i]), ToBt(corners[i + 1]), ToBt(corners[i + 2]));
	// The shape reads its triangles from mesh_, which must live as long as it does.
	sorted_ = std::make_unique<btBvhTriangleMeshShape>(mesh_.get(), true);
}
TriangleTree::~TriangleTree() = default;

void TriangleTree::Near(const Bounds& box, const std::function<void(const Vec3*)>& visit) const {
	struct Callback : btTriangleCallback {
		const std::function<void(const Vec3*)>& visit;
		explicit Callback(const std::function<void(const Vec3*)>& v) : visit(v) {}
		void processTriangle(btVector3* t, int, int) override {
			Vec3 corners[3] = {FromBt(t[0]), FromBt(t[1]), FromBt(t[2])};
			visit(corners);
		}
	} callback(visit);
	if (sorted_) sorted_->processAllTriangles(&callback, ToBt(box.min), ToBt(box.max));
}

/// Visits the triangles of a mesh that may reach into a box, in the world's measure.
template <class Visit>
static void TrianglesNear(const Solid& mesh, const Bounds& box, Visit&& visit) {
	Vec3 middle = mesh.ToLocal(box.Center()), half = box.Size() * 0.5f, reach;
	// Measures the box along the mesh's own axes. A box with half size 1 against a mesh turned 45°
	// about y reaches 1.41 along x and z, so the new box holds the old one and may let in a few
	// triangles too many.
	for (int i = 0; i < 3; i++) reach[i] = glm::dot(glm::abs(mesh.axes[i]), half);
	// The tree's points are unscaled, so the scale is divided out here and multiplied in again for
	// each corner.
	Bounds local{(middle - reach) / mesh.scale, (middle + reach) / mesh.scale};
	mesh.mesh->Near(local, [&](const Vec3* c) {
		Vec3 corners[3];
		for (int i = 0; i < 3; i++) corners[i] = mesh.ToWorld(c[i] * mesh.scale);
		visit(corners);
	});
}

// ---- Nearest points

static Vec3 NearestOnLine(Vec3 a, Vec3 b, Vec3 p) {
	Vec3 ab = b - a;
	float length2 = glm::dot(ab, ab);
	// A line without length would divide by zero; its one point is the answer.
	return length2 <= 0 ? a : a + ab * Clamp01(glm::dot(p - a, ab) / length2);
}
static Vec3 NearestOnTriangle(const Vec3* t, Vec3 p) {
	Vec3 normal = glm::cross(t[1] - t[0], t[2] - t[0]);
	bool above = glm::dot(normal, normal) > 0;
	// The point is above the triangle when it lies on the inner side of all three edges. A
	// triangle without area has no normal and goes on to the edges.
	for (int i = 0; i < 3 && above; i++) above = glm::dot(glm::cross(normal, t[(i + 1) % 3] - t[i]), p - t[i]) >= 0;
	// Dividing by the squared length spares normalizing: with normal (0, 0, 4) and a height of 3,
	// the shift is 4 * 12 / 16 = 3.
	if (above) return p - normal * (glm::dot(p - t[0], normal) / glm::dot(normal, normal));
	Vec3 best = NearestOnLine(t[0], t[1], p);
	for (int i = 1; i < 3; i++) {
		Vec3 q = NearestOnLine(t[i], t[(i + 1) % 3], p);
		if (SqrDistance(q, p) < SqrDistance(best, p)) best = q;
	}
	return best;
}
static Vec3 NearestInBox(const Solid& s, Vec3 p) {
	Vec3 local = s.ToLocal(p), held = glm::clamp(local, -s.half, s.half);
	// Inside, the very same point comes back without a turn there and back, so its distance is
	// exactly 0.
	return held == local ? p : s.ToWorld(held);
}
static Vec3 NearestInMesh(const Solid& s, Vec3 p) {
	// Goes through all triangles, not the tree, so it costs more the larger the mesh is. An empty
	// mesh gives its centre.
	Vec3 best = s.center;
	float least = INFINITY;
	for (size_t i = 0; i < s.mesh->corners.size(); i += 3) {
		Vec3 t[3];
		for (size_t k = 0; k < 3; k++) t[k] = s.ToWorld(s.mesh->corners[i + k] * s.scale);
		Vec3 q = NearestOnTriangle(t, p);
		if (float d = SqrDistance(p, q); d < least) least = d, best = q;
	}
	return best;
}
/// Half of a capsule's inner line; zero for a sphere.
static Vec3 HalfLine(const Solid& s) { return s.kind == Solid::Capsule ? s.axes[1] * s.half.y : Vec3(0); }

Vec3 NearestOn(const Solid& s, Vec3 p) {
	if (s.kind == Solid::Box) return NearestInBox(s, p);
	if (s.kind == Solid::Mesh) return NearestInMesh(s, p);
	Vec3 line = HalfLine(s), core = NearestOnLine(s.center - line, s.center + line, p);
	float d = Distance(p, core);
	// A point inside is its own nearest; this also keeps the division away from d = 0.
	return d <= s.radius ? p : core + (p - core) * (s.radius / d);
}

Bounds BoundsOf(const Solid& s) {
	Vec3 reach(s.radius), middle = s.center;
	if (s.kind == Solid::Capsule) reach += glm::abs(HalfLine(s));
	// Counts on Box and Mesh standing behind the round kinds in the enum.
	if (s.kind >= Solid::Box) {
		Vec3 half = s.half;
		if (s.kind == Solid::Mesh) {
			half = s.mesh->bounds.Size() * s.scale * 0.5f;
			middle = s.ToWorld(s.mesh->bounds.Center() * s.scale);
		}
		// Each axis adds its share in every direction: half sizes (2, 1, 1) turned 90° about y
		// reach (1, 1, 2).
		reach = glm::abs(s.axes[0]) * half.x + glm::abs(s.axes[1]) * half.y + glm::abs(s.axes[2]) * half.z;
	}
	return {middle - reach, middle + reach};
}

// ---- Rays and balls on their way

/// A ray against a capsule that may be as short as a sphere.
static bool RayMeetsCapsule(Vec3 center, Vec3 halfLine, float radius, Vec3 from, Vec3 direction, float length, Touch& touch) {
	Vec3 a = center - halfLine, line = halfLine * 2.0f, o = from - a;
	float ll = glm::dot(line, line), ld = glm::dot(line, direction), lo = glm::dot(line, o);
	auto hit = [&](float t, Vec3 core) {
		if (t < 0 || t > length) return false;
		touch = {t, (from + direction * t - core) / radius, false};
		return true;
	};
	// aa shrinks to 0 as the ray becomes parallel to the line. Then, as for a sphere with ll = 0,
	// only a round end can be met first.
	if (float aa = ll - ld * ld; ll > 0 && aa > 1e-8f * ll) { // the round side
		float b = ll * glm::dot(o, direction) - lo * ld;
		float c = ll * glm::dot(o, o) - lo * lo - radius * radius * ll;
		// A ray that misses the endless cylinder misses the capsule too, as its ends are no wider.
		float h = b * b - aa * c;
		if (h < 0) return false;
		// The smaller root is where the ray goes in. Radius 0.5, a line from y -0.5 to 0.5 and a
		// ray from (-3, 0, 0) along +x give b = -3, c = 8.75, h = 0.25 and t = 2.5.
		float t = (-b - std::sqrt(h)) / aa, along = lo + t * ld;
		if (along > 0 && along < ll) return hit(t, a + line * (along / ll));
		// Past the far end the ball there is tested; before the near end `a` is already right.
		if (along >= ll) a += line;
	} else if (ld < 0) {
		// Running against the line, the ray comes to its far end first.
		a += line;
	}
	o = from - a; // the round end
	float b = glm::dot(o, direction), h = b * b - glm::dot(o, o) + radius * radius;
	return h >= 0 && hit(-b - std::sqrt(h), a);
}

static bool RayMeetsBox(const Solid& s, Vec3 from, Vec3 direction, float length, Touch& touch) {
	// A vector times the matrix gives its share along each axis, which turns it into the box's
	// measure.
	Vec3 o = s.ToLocal(from), d = direction * s.axes;
	// The ray is inside from the last plane it enters until the first it leaves. With half size 1,
	// a start at -3 and direction 1, one axis gives 2 to 4.
	float enter = -INFINITY, leave = length;
	int side = 0;
	for (int i = 0; i < 3; i++) {
		if (d[i] == 0) {
			if (std::abs(o[i]) > s.half[i]) return false;
			continue;
		}
		float near = (-std::copysign(s.half[i], d[i]) - o[i]) / d[i], far = (std::copysign(s.half[i], d[i]) - o[i]) / d[i];
		if (near > enter) enter = near, side = i;
		leave = std::min(leave, far);
	}
	// A negative `enter` means that the ray begins inside or the box lies behind it; neither is a
	// hit.
	if (enter < 0 || enter > leave) return false;
	touch = {enter, s.axes[side] * -std::copysign(1.0f, d[side]), false};
	return true;
}

static bool RayMeetsTriangle(const Vec3* t, Vec3 from, Vec3 direction, float length, Touch& touch) {
	Vec3 ab = t[1] - t[0], ac = t[2] - t[0], p = glm::cross(direction, ac), o = from - t[0], q = glm::cross(o, ab);
	float det = glm::dot(ab, p);
	// The ray runs along the triangle's plane, or the triangle has no area.
	if (std::abs(det) < 1e-12f) return false;
	float u = glm::dot(o, p) / det, v = glm::dot(direction, q) / det, at = glm::dot(ac, q) / det;
	if (u < 0 || v < 0 || u + v > 1 || at < 0 || at > length) return false;
	Vec3 normal = Normalized(glm::cross(ab, ac));
	// Triangles are met from both sides, and the normal is turned to face the ray's start.
	touch = {at, glm::dot(normal, direction) > 0 ? -normal : normal, false};
	return true;
}

/// A ball against any shape without hollows: it may fly on until it meets the plane that keeps it apart from
/// the shape's nearest point, and that comes to rest on the surface within a few turns.
template <class Nearest>
static bool BallAdvances(Nearest&& nearest, Vec3 from, float radius, Vec3 direction, float length, Touch& touch) {
	float t = 0;
	for (int turn = 0; turn < 32; turn++) {
		Vec3 p = from + direction * t, away = p - nearest(p);
		float d = glm::length(away), gap = d - radius;
		if (gap <= 1e-4f) {
			touch = {t, d > 0 ? away / d : -direction, false};
			return true;
		}
		// How much of each metre flown brings the ball nearer. A gap of 2.5 m is closed after 2.5
		// m head-on, but after 5 m when this is 0.5. At 0 or less it flies past, and without
		// hollows there is nothing further on to meet.
		float approach = -glm::dot(direction, away) / d;
		if (approach <= 0 || (t += gap / approach) > length) return false;
	}
	return false; // it only grazes
}

/// The first touch among the triangles near the way.
template <class Test>
static bool MeetsMesh(const Solid& s, Vec3 from, float radius, Vec3 direction, float length, Touch& touch, Test&& test) {
	Bounds way{from, from};
	way.Add(from + direction * length);
	way.min -= radius, way.max += radius;
	bool any = false;
	// Serves as the limit until something is found, so `touch` is changed even when nothing is.
	touch.distance = length;
	TrianglesNear(s, way, [&](const Vec3* t) {
		Touch one;
		if (!test(t, one) || one.distance > touch.distance) return;
		touch = one;
		any = true;
	});
	return any;
}

bool RayMeets(const Solid& s, Vec3 from, Vec3 direction, float length, Touch& touch) {
	if (s.kind == Solid::Box) return RayMeetsBox(s, from, direction, length, touch);
	if (s.kind == Solid::Mesh)
		return MeetsMesh(s, from, 0, direction, length, touch,
		    [&](const Vec3* t, Touch& one) { return RayMeetsTriangle(t, from, direction, length, one); });
	Vec3 line = HalfLine(s), core = NearestOnLine(s.center - line, s.center + line, from);
	// A ray that begins inside doesn't see the shape.
	if (SqrDistance(core, from) <= s.radius * s.radius) return false;
	return RayMeetsCapsule(s.center, line, s.radius, from, direction, length, touch);
}

bool BallMeets(const Solid& s, Vec3 from, float radius, Vec3 direction, float length, Touch& touch) {
	if (s.kind == Solid::Mesh)
		return MeetsMesh(s, from, radius, direction, length, touch, [&](const Vec3* t, Touch& one) {
			auto nearest = [t](Vec3 p) { return NearestOnTriangle(t, p); };
			// The ball already touches the triangle at the start. That counts as inside, at
			// distance 0, with a normal against the way.
			if (SqrDistance(nearest(from), from) > radius * radius)
				return BallAdvances(nearest, from, radius, direction, length, one);
			one = {0, -direction, true};
			return true;
		});
	Vec3 line = HalfLine(s);
	Vec3 core = s.kind == Solid::Box ? NearestInBox(s, from) : NearestOnLine(s.center - line, s.center + line, from);
	float reach = radius + s.radius;
	if (SqrDistance(core, from) <= reach * reach) {
		touch = {0, -direction, true};
		return true;
	}
	// A ball against a round shape is a ray against the same shape grown by the ball's radius:
	// 0.25 against 0.5 becomes a ray against 0.75.
	if (s.kind != Solid::Box) return RayMeetsCapsule(s.center, line, reach, from, direction, length, touch);
	return BallAdvances([&](Vec3 p) { return NearestInBox(s, p); }, from, radius, direction, length, touch);
}

// ---- Overlaps

static float SqrDistanceOfLines(Vec3 a, Vec3 halfA, Vec3 b, Vec3 halfB) {
	float aa = glm::dot(halfA, halfA), bb = glm::dot(halfB, halfB), ab = glm::dot(halfA, halfB);
	Vec3 apart = a - b;
	float s = 0, t = 0, oa = glm::dot(halfA, apart), ob = glm::dot(halfB, apart);
	// The places run from -1 to 1 around each middle. For parallel lines s stays 0 for now; the
	// last step sets it anew from t, so the order of the three matters.
	if (float det = aa * bb - ab * ab; det > 1e-8f * aa * bb) s = std::clamp((ab * ob - bb * oa) / det, -1.0f, 1.0f);
	if (bb > 0) t = std::clamp((ab * s + ob) / bb, -1.0f, 1.0f);
	if (aa > 0) s = std::clamp((ab * t - oa) / aa, -1.0f, 1.0f);
	return SqrDistance(a + halfA * s, b + halfB * t);
}

/// Whether a capsule reaches a shape without hollows: along its line the distance has a single lowest place.
template <class Nearest>
static bool CapsuleReaches(Nearest&& nearest, Vec3 center, Vec3 halfLine, float radius) {
	auto gap = [&](float t) {
		Vec3 p = center + halfLine * t;
		return Distance(p, nearest(p));
	};
	float middle = gap(0), length = glm::length(halfLine);
	if (middle <= radius) return true;
	// A step along the line changes the distance by no more than the step itself. With radius 0.5
	// and a half line of 0.5, a middle more than 1 m away can't reach.
	if (middle > radius + length) return false;
	float low = -1, high = 1;
	// Each turn drops the third beyond the worse of two places. After 24 turns about 0.0001 of the
	// range of 2 is left.
	for (int turn = 0; turn < 24; turn++) {
		float a = low + (high - low) / 3, b = high - (high - low) / 3, atA = gap(a), atB = gap(b);
		if (std::min(atA, atB) <= radius) return true;
		(atA < atB ? high : low) = atA < atB ? b : a;
	}
	return std::min(gap(low), gap(high)) <= radius;
}

/// Two shapes given by corners, kept apart by one of the given axes?
template <size_t N, size_t M>
static bool KeptApart(const std::array<Vec3, N>& a, const std::array<Vec3, M>& b, Vec3 axis) {
	// Parallel edges have no cross product; such an axis proves nothing, and the others decide.
	if (glm::dot(axis, axis) < 1e-10f) return false;
	auto span = [axis](auto& corners) {
		Vec2 range(INFINITY, -INFINITY);
		for (Vec3 c : corners) {
			float at = glm::dot(c, axis);
			range = {std::min(range.x, at), std::max(range.y, at)};
		}
		return range;
	};
	Vec2 spanA = span(a), spanB = span(b);
	// Strict comparison, so shapes that just touch aren't apart.
	return spanA.y < spanB.x || spanB.y < spanA.x;
}
template <size_t M>
static bool BoxReaches(const Solid& box, const std::array<Vec3, M>& corners, const glm::mat3& edges, int normals) {
	std::array<Vec3, 8> own;
	// The bits of i choose the signs: 5 gives (1, -1, 1).
	for (int i = 0; i < 8; i++) own[size_t(i)] = box.ToWorld(box.half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
	for (int i = 0; i < 3; i++) {
		if (KeptApart(own, corners, box.axes[i])) return false;
		for (int k = 0; k < 3; k++)
			if (KeptApart(own, corners, glm::cross(box.axes[i], edges[k]))) return false;
	}
	// A triangle has one normal, made from two of its edges, so 3 + 9 + 1 axes are tried. For a
	// box the edges are also its normals, which makes 3 + 9 + 3.
	if (normals == 1) return !KeptApart(own, corners, glm::cross(edges[0], edges[1]));
	for (int i = 0; i < 3; i++)
		if (KeptApart(own, corners, edges[i])) return false;
	return true;
}
static bool BoxesOverlap(const Solid& a, const Solid& b) {
	std::array<Vec3, 8> corners;
	for (int i = 0; i < 8; i++) corners[size_t(i)] = b.ToWorld(b.half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
	return BoxReaches(a, corners, b.axes, 3);
}
static bool ReachesTriangle(const Solid& s, const Vec3* t) {
	if (s.kind == Solid::Box) {
		std::array<Vec3, 3> corners{t[0], t[1], t[2]};
		return BoxReaches(s, corners, glm::mat3(t[1] - t[0], t[2] - t[1], t[0] - t[2]), 1);
	}
	return CapsuleReaches([t](Vec3 p) { return NearestOnTriangle(t, p); }, s.center, HalfLine(s), s.radius);
}

bool Overlap(const Solid& a, const Solid& b) {
	// Sorting the two by kind leaves half of the cases: a mesh is always `b`, and a box is `a`
	// only against a box or a mesh.
	if (a.kind > b.kind) return Overlap(b, a);
	if (b.kind == Solid::Mesh) {
		if (a.kind == Solid::Mesh) return false; // hollow things never meet
		bool any = false;
		// The visit can't be stopped, so once one triangle is reached the rest are passed over
		// untested.
		TrianglesNear(b, BoundsOf(a), [&](const Vec3* t) { any = any || ReachesTriangle(a, t); });
		return any;
	}
	if (a.kind == Solid::Box) return BoxesOverlap(a, b);
	if (b.kind == Solid::Box) return CapsuleReaches([&](Vec3 p) { return NearestInBox(b, p); }, a.center, HalfLine(a), a.radius);
	float reach = a.radius + b.radius;
	return SqrDistanceOfLines(a.center, HalfLine(a), b.center, HalfLine(b)) <= reach * reach;
}
