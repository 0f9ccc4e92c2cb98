/*
 * Builds meshes from basic shapes and from model files. A builder for each kind of shape lists
 * corners with normals, and triangles in whichever order suits it; Mesh::Finish then settles the
 * fronts, the outline directions and the bounding box. Model::LoadFile either reads an .obj or
 * builds each part of a .json list through Mesh::Of, joins the parts with Mesh::Add and finishes
 * the whole once more. Files that give nothing to show end up as a star, so a loaded model has
 * triangles in any case.
 */
#include "engine/render/Mesh.h"

#include <algorithm>
#include <cmath>
#include <glm/matrix.hpp>
#include <map>
#include <sstream>
#include <tuple>

#include "engine/app/Check.h"
#include "engine/core/World.h"
#include "engine/render/MeshOnGpu.h"

// These are defined here and not in the header, since destroying or moving the unique_ptr needs
// the whole MeshOnGpu, which the header only declares.
Mesh::Mesh() = default;
Mesh::~Mesh() = default;
Mesh::Mesh(Mesh&&) noexcept = default;
Mesh& Mesh::operator=(Mesh&&) noexcept = default;

namespace {
/// One point of the outline that turns around the y axis.
struct ProfilePoint {
	float radius, y;
	Vec2 normal; // outwards, up
};

// Cuts the quad along the line from a to c, so the four must be listed around its edge. Which way
// around doesn't matter as long as the corners' normals are right: Finish turns the triangles by
// them.
void AddQuad(Mesh& m, size_t a, size_t b, size_t c, size_t d) {
	for (size_t i : {a, b, c, a, c, d}) m.triangles.push_back(uint16_t(i));
}
void AddTriangle(Mesh& m, size_t a, size_t b, size_t c) {
	for (size_t i : {a, b, c}) m.triangles.push_back(uint16_t(i));
}

/// Turns a profile, listed from the bottom up, around the y axis. Points on the axis close it.
Mesh Lathe(const std::vector<ProfilePoint>& profile, int segments, Vec2 flatten = {1, 1}) {
	Mesh m;
	std::vector<size_t> first;
	for (size_t p = 0; p < profile.size(); p++) {
		const ProfilePoint& at = profile[p];
		// Remembers where each point's ring begins, since rings differ in length: a point on the
		// axis gives one corner, any other gives `segments`.
		first.push_back(m.corners.size());
		int count = at.radius > 0 ? segments : 1;
		for (int s = 0; s < count; s++) {
			float angle = 2 * Pi * float(s) / float(segments);
			Vec2 around{std::sin(angle), std::cos(angle)};
			Mesh::Corner c;
			c.position = {around.x * at.radius * flatten.x, at.y, around.y * at.radius * flatten.y};
			// Dividing by the flattening, where the position is multiplied by it, keeps the normal
			// upright on the squashed surface.
			c.normal = Normalized({around.x * at.normal.x / flatten.x, at.normal.y, around.y * at.normal.x / flatten.y});
			c.at = {float(s) / float(segments), float(p) / float(profile.size() - 1)};
			m.corners.push_back(c);
		}
	}
	// Joins each ring to the next one up. Beside a tip only one triangle per segment is left, and
	// between two tips there is nothing to fill.
	for (size_t p = 0; p + 1 < profile.size(); p++)
		for (size_t s = 0; s < size_t(segments); s++) {
			size_t next = (s + 1) % size_t(segments), low = first[p], high = first[p + 1];
			bool lowTip = profile[p].radius <= 0, highTip = profile[p + 1].radius <= 0;
			if (lowTip && highTip) continue;
			if (lowTip)
				AddTriangle(m, low, high + next, high + s);
			else if (highTip)
				AddTriangle(m, low + s, low + next, high);
			else
				AddQuad(m, low + s, low + next, high + next, high + s);
		}
	return m;
}

/// An arc of the profile around (radius, y), from one angle above the level to another, in `steps` parts.
void AddArc(std::vector<ProfilePoint>& profile, float radius, float y, Vec2 size, float fromDegrees, float toDegrees, int steps) {
	// Both ends are included: -90 to 0 degrees in 2 steps gives points at -90, -45 and 0.
	for (int i = 0; i <= steps; i++) {
		float a = Lerp(fromDegrees, toDegrees, float(i) / float(steps)) * DegToRad;
		Vec2 way{std::cos(a), std::sin(a)};
		float r = radius + way.x * size.x;
		// The cosine of 90 degrees isn't quite 0 in floats. Without the snap to 0, Lathe would
		// make a tiny ring there instead of one tip. Dividing by the size gives the true normal of
		// an ellipse, so neither side of it may be 0.
		profile.push_back({r < 1e-5f ? 0 : r, y + way.y * size.y, glm::normalize(way / size)});
	}
}

Mesh MakeRound(Shape shape, Vec3 size, float round, int segments) {
	float r = size.x / 2, h = size.y / 2;
	// The profile is made for the width alone; the depth comes in as a share of it. A size of 2 by
	// 1 by 1 has a radius of 1 and is flattened to 0.5 along z.
	Vec2 flatten{1, size.z / std::max(size.x, 1e-5f)};
	std::vector<ProfilePoint> p;
	switch (shape) {
		case Shape::Sphere: AddArc(p, 0, 0, {r, h}, -90, 90, std::max(3, segments / 2)); break;
		case Shape::Capsule: {
			// A capsule that is lower than wide gets squashed caps: with r = 0.5 and h = 0.3 both
			// are 0.3 high and meet at y = 0. Otherwise the strip between the two arcs is the
			// straight side.
			float cap = std::min(r, h);
			AddArc(p, 0, -h + cap, {r, cap}, -90, 0, 2);
			AddArc(p, 0, h - cap, {r, cap}, 0, 90, 2);
			break;
		}
		case Shape::Dome:
			p.push_back({0, -h, {0, -1}});
			// The rim is listed twice, here with a normal down and as the arc's first point with
			// one outwards, so the edge of the floor stays sharp.
			p.push_back({r, -h, {0, -1}});
			AddArc(p, 0, -h, {r, 2 * h}, 0, 90, std::max(2, segments / 4));
			break;
		case Shape::Drop: // a gumdrop: wide and soft at its foot
			// The foot bulges to the full radius at y = -0.64 h. The upper arc starts at 18
			// degrees, with about 0.94 r at -0.04 h, and ends in the tip at h; the strip between
			// them is the slightly leaning side.
			AddArc(p, r * 0.72f, -h + h * 0.36f, {r * 0.28f, h * 0.36f}, -90, 0, 2);
			p.insert(p.begin(), {0, -h, {0, -1}});
			AddArc(p, 0, -h + h * 0.5f, {r * 0.985f, h * 1.5f}, 18, 90, std::max(3, segments / 4));
			break;
		case Shape::Cone: {
			float edge = round > 0 ? round : std::min(r, h) * 0.15f;
			// The side runs from (r, -h) to (0, h), so (2h, r) stands upright on it. With r = h =
			// 0.5 the edge is 0.075, and the side goes from radius 0.5 at -0.425 to 0.075 at
			// 0.4625.
			Vec2 slope = glm::normalize(Vec2(2 * h, r));
			p = {
			    {0, -h, {0, -1}}, {r - edge, -h, {0, -1}}, {r, -h + edge, slope}, {edge, h - edge * 0.5f, slope}, {0, h, {0, 1}}};
			break;
		}
		case Shape::Disc: p = {{r, 0, {0, 1}}, {0, 0, {0, 1}}}; break;
		default: { // a cylinder with soft rims
			// Held to r and h, or the rings at r - edge and h - edge would pass the middle. The
			// rims look soft because the normals turn from down to outwards across the narrow
			// strip.
			float edge = round > 0 ? std::min({round, r, h}) : std::min(r, h) * 0.18f;
			p = {{0, -h, {0, -1}}, {r - edge, -h, {0, -1}}, {r, -h + edge, {1, 0}}, {r, h - edge, {1, 0}}, {r - edge, h, {0, 1}},
			    {0, h, {0, 1}}};
		}
	}
	return Lathe(p, segments, flatten);
}

Mesh MakeRing(Vec3 size, float round, int segments) {
	Mesh m;
	// The thickness is that of the tube, and it lies within size.x: at 1 m and the usual 0.18 the
	// tube's centre runs at 0.41, from 0.32 inside to 0.5 outside. size.y plays no part.
	float thick = round > 0 ? round : size.x * 0.18f;
	size_t around = size_t(segments), sides = 6;
	for (size_t s = 0; s < around; s++)
		for (size_t t = 0; t < sides; t++) {
			float a = 2 * Pi * float(s) / float(around), b = 2 * Pi * float(t) / float(sides);
			Vec3 out{std::sin(a), 0, std::cos(a)};
			Mesh::Corner c;
			c.normal = out * std::cos(b) + Up * std::sin(b);
			c.position = out * (size.x - thick) * 0.5f + c.normal * thick * 0.5f;
			c.position.z *= size.z / std::max(size.x, 1e-5f);
			c.at = {float(s) / float(around), float(t) / float(sides)};
			m.corners.push_back(c);
			size_t s2 = (s + 1) % around, t2 = (t + 1) % sides;
			// May name corners that are only added in later rounds; the modulo closes both the
			// ring and the tube.
			AddQuad(m, s * sides + t, s2 * sides + t, s2 * sides + t2, s * sides + t2);
		}
	return m;
}

/// The faces of a solid with flat sides, in a space of size 1; each is listed clockwise, seen from outside.
Mesh Flat(const std::vector<std::vector<Vec3>>& faces, Vec3 size) {
	Mesh m;
	for (auto& face : faces) {
		size_t first = m.corners.size();
		// Taken after scaling, so slopes stay right in stretched solids. Here the order of the
		// points decides where the face looks: listed the wrong way round, its normal points
		// inwards and Finish follows it.
		Vec3 normal = Normalized(glm::cross((face[1] - face[0]) * size, (face[2] - face[0]) * size));
		constexpr Vec2 At[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
		for (size_t i = 0; i < face.size(); i++) {
			Mesh::Corner c;
			c.position = face[i] * size;
			c.normal = normal;
			c.at = At[i % 4];
			m.corners.push_back(c);
		}
		// A fan from the first point, which fills a face properly only if it is convex. No corners
		// are shared between faces, which keeps the edges hard.
		for (size_t i = 2; i < face.size(); i++) AddTriangle(m, first, first + i - 1, first + i);
	}
	return m;
}

std::vector<std::vector<Vec3>> BoxFaces() {
	std::vector<std::vector<Vec3>> faces;
	for (int axis = 0; axis < 3; axis++)
		for (float side : {-0.5f, 0.5f}) {
			Vec3 n(0), u(0), v(0);
			n[axis] = side;
			u[(axis + 1) % 3] = 0.5f;
			// v changes its sign with the side, so that both faces of an axis are listed the same
			// way round as seen from outside.
			v[(axis + 2) % 3] = side;
			faces.push_back({n - u - v, n + u - v, n + u + v, n - u + v});
		}
	return faces;
}

/// A box whose edges are cut once (44 triangles) or rounded in two steps (108).
Mesh MakeRoundBox(Vec3 size, float round, int segments) {
	Vec3 half = size * 0.5f;
	float least = std::min({half.x, half.y, half.z});
	// An edge wider than the smallest half would turn the inner box inside out. A cube of 1 m gets
	// 0.125 by itself, and stays with the simple cut, as that is below 45% of 0.5; 0.3 would be
	// made fine. One segment asks for the simple cut, more for the fine one.
	float edge = std::min(round > 0 ? round : least * 0.25f, least);
	bool fine = segments ? segments > 1 : edge > least * 0.45f;
	Vec3 inner = half - Vec3(edge);
	Mesh m;
	std::map<std::tuple<int, int, int, int>, size_t> found;
	auto corner = [&](int axis, int a, int b, float side) { // a and b count the lines of the grid on one face
		int u = (axis + 1) % 3, v = (axis + 2) % 3, lines = fine ? 4 : 2;
		Vec3 core(0), way(0);
		// Each corner is a point of the inner box, moved out by `edge` along its normal. Without
		// the fine grid that way is straight out of the face, so the faces end where the cut edges
		// begin.
		core[axis] = side * inner[axis];
		way[axis] = side;
		auto along = [&](int which, int at) {
			bool high = at >= lines / 2;
			core[which] = high ? inner[which] : -inner[which];
			// The outer lines lean towards the neighbouring face, at 45 degrees along an edge. The
			// neighbour gets the very same points, so fine faces meet without anything between
			// them.
			if (fine && (at == 0 || at == 3)) way[which] = high ? 1.0f : -1.0f;
		};
		along(u, a);
		along(v, b);
		way = glm::normalize(way);
		Mesh::Corner c;
		c.position = core + way * edge;
		c.normal = way;
		c.at = {c.position[u] / size[u] + 0.5f, c.position[v] / size[v] + 0.5f};
		m.corners.push_back(c);
		return m.corners.size() - 1;
	};
	int lines = fine ? 4 : 2;
	for (int axis = 0; axis < 3; axis++)
		for (float side : {-1.0f, 1.0f}) {
			size_t first = m.corners.size();
			for (int b = 0; b < lines; b++)
				for (int a = 0; a < lines; a++) corner(axis, a, b, side);
			for (int b = 0; b + 1 < lines; b++)
				for (int a = 0; a + 1 < lines; a++) {
					size_t i = first + size_t(b * lines + a), up = i + size_t(lines);
					AddQuad(m, i, i + 1, up + 1, up);
				}
		}
	if (fine) return m;
	// Join the six faces: edges between pairs, triangles where three meet.
	auto on = [&](int axis, Vec3 signs) {
		// Finds a corner by the order in which the loops above added them: eight to an axis, four
		// to a side, then v, then u. Axis 1 with signs (1, 1, -1) has u = z and v = x: 8 + 4 + 2 +
		// 0 = 14.
		int u = (axis + 1) % 3, v = (axis + 2) % 3;
		return size_t(axis * 8 + (signs[axis] > 0 ? 4 : 0) + (signs[v] > 0 ? 2 : 0) + (signs[u] > 0 ? 1 : 0));
	};
	for (int axis = 0; axis < 3; axis++) // the edges along this axis
		for (float su : {-1.0f, 1.0f})
			for (float sv : {-1.0f, 1.0f}) {
				int u = (axis + 1) % 3, v = (axis + 2) % 3;
				Vec3 low(0), high(0);
				low[u] = high[u] = su;
				low[v] = high[v] = sv;
				low[axis] = -1;
				high[axis] = 1;
				AddQuad(m, on(u, low), on(v, low), on(v, high), on(u, high));
			}
	for (int i = 0; i < 8; i++) {
		Vec3 s{i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1};
		AddTriangle(m, on(0, s), on(1, s), on(2, s));
	}
	return m;
}

Mesh MakeStar(Vec3 size, float inner) {
	Mesh m;
	constexpr int Points = 5;
	// Metres become a share of the outer radius, as the star is made in a space of size 1: 0.4 on
	// a star 2 m wide is a ratio of 0.4, thus 0.2 here and 0.4 m again once scaled.
	float ratio = inner > 0 ? inner / std::max(size.x * 0.5f, 1e-5f) : 0.5f;
	std::vector<Vec3> rim;
	for (int i = 0; i < Points * 2; i++) {
		float a = Pi * float(i) / Points, r = i % 2 ? ratio * 0.5f : 0.5f;
		rim.push_back({std::sin(a) * r, std::cos(a) * r, 0});
	}
	std::vector<std::vector<Vec3>> faces;
	for (size_t i = 0; i < rim.size(); i++) {
		// The rim is thinner than the middle, 0.22 against 0.5 to each side, so front and back
		// slope up to a peak.
		Vec3 a = rim[i], b = rim[(i + 1) % rim.size()], back{0, 0, 0.22f}, front{0, 0, -0.22f};
		Vec3 middleFront{0, 0, -0.5f}, middleBack{0, 0, 0.5f};
		faces.push_back({middleFront, a + front, b + front});
		faces.push_back({middleBack, b + back, a + back});
		faces.push_back({a + front, a + back, b + back, b + front});
	}
	return Flat(faces, size);
}

Mesh MakeWedge(Vec3 size) { // a ramp that rises along z
	constexpr float l = -0.5f, h = 0.5f;
	Vec3 a{l, l, l}, b{h, l, l}, c{h, l, h}, d{l, l, h}, e{l, h, h}, f{h, h, h};
	return Flat({{a, b, c, d}, {a, e, f, b}, {c, f, e, d}, {a, d, e}, {b, f, c}}, size);
}
} // namespace

Mesh Mesh::Of(Shape shape, Vec3 size, float round, int segments) {
	Mesh m;
	// Below 3 there is no round shape, so such numbers give the usual 12. RoundBox gets the number
	// as it was asked for, since it reads 0, 1 and more in its own way.
	int around = segments > 2 ? std::min(segments, 128) : 12; // more would not fit the indices
	switch (shape) {
		case Shape::Box: m = Flat(BoxFaces(), size); break;
		case Shape::RoundBox: m = MakeRoundBox(size, round, segments); break;
		case Shape::Wedge: m = MakeWedge(size); break;
		case Shape::Ring: m = MakeRing(size, round, around); break;
		case Shape::Star: m = MakeStar(size, round); break;
		case Shape::Plane: m = Flat({{{-0.5f, 0, -0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}}}, size); break;
		default: m = MakeRound(shape, size, round, around);
	}
	m.Finish();
	return m;
}

void Mesh::Add(const Mesh& other, const Mat4& place, Color tint) {
	size_t first = corners.size();
	// The inverse transposed keeps normals upright under uneven scaling; `place` must be
	// invertible. The box and the shared outline directions aren't brought up to date here, so
	// Finish has to follow the last Add.
	glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
	for (Corner c : other.corners) {
		c.position = Vec3(place * Vec4(c.position, 1));
		c.normal = Normalized(turn * c.normal);
		c.outward = Normalized(turn * c.outward);
		c.color = {c.color.r * tint.r, c.color.g * tint.g, c.color.b * tint.b, c.color.a * tint.a};
		corners.push_back(c);
	}
	// Past 65535 these numbers would wrap around. For models LoadFile throws away such a mesh, as
	// it allows far fewer corners.
	for (uint16_t i : other.triangles) triangles.push_back(uint16_t(first + i));
}

void Mesh::Finish() {
	for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
		const Corner &a = corners[triangles[i]], &b = corners[triangles[i + 1]], &c = corners[triangles[i + 2]];
		Vec3 front = glm::cross(b.position - a.position, c.position - a.position);
		// A front that looks against its corners' normals is turned by swapping two corners. This
		// is why the builders needn't care about order.
		if (glm::dot(front, a.normal + b.normal + c.normal) < 0) std::swap(triangles[i + 1], triangles[i + 2]);
	}
	auto key = [](Vec3 p) {
		// Places count as one if they round to the same millimetre, so corners that differ only by
		// rounding errors mostly share one outline direction and the line has no gaps there.
		glm::ivec3 k(glm::round(p * 1000.0f));
		return std::make_tuple(k.x, k.y, k.z);
	};
	std::map<std::tuple<int, int, int>, Vec3> sums;
	Vec3 low(1e9f), high(-1e9f);
	for (const Corner& c : corners) {
		Vec3& sum = sums[key(c.position)]; // each direction counts once, however many triangles share it
		// A normal within about 8 degrees of the sum so far adds nothing. At a box's corner the
		// three faces add up to (1, 1, 1), and the outline grows along the diagonal.
		if (sum == Vec3(0) || glm::dot(sum, c.normal) < glm::length(sum) * 0.99f) sum += c.normal;
		low = glm::min(low, c.position);
		high = glm::max(high, c.position);
	}
	for (Corner& c : corners) c.outward = Normalized(sums[key(c.position)]);
	// With no corners the limits still have their starting values, which would make an absurd box.
	if (corners.empty()) low = high = Vec3(0);
	middle = (low + high) * 0.5f;
	half = (high - low) * 0.5f;
}

// ---- Model files

static const bool checksModels =
    AddContentCheck("models/", [](World& world, const std::string& path) { world.assets.Load<Model>(path); });

namespace {
constexpr size_t MostCorners = 32767; // a graphics card gets them twice, and counts to 65535

struct ModelPart {
	Shape shape = Shape::RoundBox;
	Vec3 size{1, 1, 1}, position{0, 0, 0};
	Quat rotation = NoRotation;
	float round = 0;
	int segments = 0;
	Color color;
	bool mirror = false; // a second one on the other side of x = 0
	FIELDS(shape, size, position, rotation, round, segments, color, mirror)
};
struct ModelParts {
	std::vector<ModelPart> parts;
	FIELDS(parts)
};

Mesh BuildModel(const ModelParts& model) {
	Mesh all;
	for (const ModelPart& p : model.parts) {
		Mesh part = Mesh::Of(p.shape, p.size, p.round, p.segments);
		Mat4 turn = glm::mat4_cast(p.rotation);
		turn[3] = Vec4(p.position, 1);
		all.Add(part, turn, p.color);
		if (!p.mirror) continue;
		Quat q = p.rotation;
		// The same turn seen in a mirror at x = 0: 30 degrees about z become -30. The part itself
		// isn't mirrored, which works because the basic shapes are alike left and right.
		turn = glm::mat4_cast(Quat(q.w, q.x, -q.y, -q.z));
		turn[3] = Vec4(-p.position.x, p.position.y, p.position.z, 1);
		all.Add(part, turn, p.color);
	}
	// Each part was finished alone; now corners of different parts at one place get a common
	// outline direction, and the box goes around the whole model.
	all.Finish();
	return all;
}

/// Places, normals and faces of an .obj file. Its right-handed space becomes ours by turning x around.
Mesh ReadObj(const AssetFile& file) {
	Mesh m;
	std::vector<Vec3> places, normals;
	std::vector<Color> colors;
	std::istringstream text(file.Text());
	bool bare = false;
	for (std::string line; std::getline(text, line);) {
		std::istringstream in(line);
		std::string kind;
		in >> kind;
		if (kind == "v" || kind == "vn") {
			Vec3 v(0);
			in >> v.x >> v.y >> v.z;
			v.x = -v.x;
			(kind == "v" ? places : normals).push_back(v);
			Color c;
			// Three more numbers after the place are a colour. One is added for each place, even
			// without them, because faces look up both lists with the same index.
			if (kind == "v") colors.push_back(in >> c.r >> c.g >> c.b ? c : Color{});
		} else if (kind == "f") {
			std::vector<size_t> face;
			for (std::string item; in >> item;) {
				// "7/2/5" and "7//5" both give place 7 and normal 5; what stands between the
				// slashes is skipped. A lone "7" leaves 0, which means no normal.
				int place = std::atoi(item.c_str()), normal = 0;
				size_t slash = item.rfind('/');
				if (slash != item.npos) normal = std::atoi(item.c_str() + slash + 1);
				// Negative numbers count back from the latest: -1 after 8 places is -1 + 9 = 8.
				if (place < 0) place += int(places.size()) + 1;
				if (normal < 0) normal += int(normals.size()) + 1;
				// Also catches text that is no number, which atoi makes 0. The whole file is given
				// up for the star, not just this face.
				if (place < 1 || size_t(place) > places.size()) {
					file.Fault("a face names a corner that isn't there");
					return Mesh::Of(Shape::Star, Vec3(1));
				}
				Mesh::Corner c;
				c.position = places[size_t(place) - 1];
				c.color = colors[size_t(place) - 1];
				if (normal >= 1 && size_t(normal) <= normals.size())
					c.normal = normals[size_t(normal) - 1];
				else
					bare = true;
				face.push_back(m.corners.size());
				m.corners.push_back(c);
			}
			for (size_t i = 2; i < face.size(); i++) AddTriangle(m, face[0], face[i - 1], face[i]);
			if (!bare || face.size() < 3) continue;
			Vec3 a = m.corners[face[0]].position;
			Vec3 n = Normalized(glm::cross(m.corners[face[1]].position - a, m.corners[face[2]].position - a));
			for (size_t i : face) m.corners[i].normal = n;
		}
	}
	m.Finish();
	return m;
}
} // namespace

std::unique_ptr<Model> Model::LoadFile(AssetFile& file) {
	auto made = std::make_unique<Model>();
	bool isRead = true;
	if (file.file.ends_with(".obj")) {
		made->mesh = ReadObj(file);
	} else {
		ModelParts parts;
		isRead = FromJsonText(parts, file.Text(), file.file);
		made->mesh = BuildModel(parts);
	}
	// Text that couldn't be read isn't also blamed for having no triangles.
	if (made->mesh.triangles.empty() && isRead) file.Fault("has no triangles to show");
	if (made->mesh.corners.size() > MostCorners) {
		file.Fault("has more than " + std::to_string(MostCorners) + " corners");
		// Emptied so that the next check puts the star in its place.
		made->mesh = {};
	}
	if (made->mesh.triangles.empty()) made->mesh = Mesh::Of(Shape::Star, Vec3(1));
	return made;
}
