/*
 * Chooses the meshes and particles that matter to a view and draws them in batches of equal ones.
 * Gather has to come first: it fills the lists of items and places the sun's map, on which the
 * drawing passes rely. The sun's map is drawn before DrawMeshes, which reads it, and DrawNormals
 * belongs before it too, because DrawMeshes takes glass and the followed figure out of the list.
 * Batches writes the instances to a buffer and DrawBatches draws from it; the shadows, the normals
 * and the glass share one such buffer, so each fills it just before drawing.
 */
#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/gtc/matrix_transform.hpp>
#include <set>
#include <tuple>

#include "engine/render/Camera.h"
#include "engine/render/MeshOnGpu.h"
#include "engine/render/RenderPasses.h"
#include "engine/render/Screen.h"
#include "engine/render/Shaders.h"
#include "engine/render/Silhouette.h"

// How meshes get into the picture: gathered, sorted so that equal ones are drawn with one call, then once for
// the shadows, once for themselves and once for their outline.

static constexpr float UsualShape = 16 / 9.0f; // on wider screens shadows reach further
static constexpr float SmallThing = 1.5f; // m of radius
static constexpr float LargeThing = 3; // m of radius
static constexpr float LowestGround = -3; // m, on which shadows fall
static constexpr float HoleRadius = 1.5f; // m that things open around what the camera follows
static constexpr int NoiseCells = 64; // along each side, before they repeat
static constexpr float LineWidth = 1.6f; // thousandths of the screen's height, each side

/// Fewer triangles that throw about the same shadow: of the corners in each cell of a grid, the outermost stands
/// for all.
static std::vector<uint16_t> RoughTriangles(const Mesh& mesh) {
	constexpr int Cells = 3; // along each side
	// From -1 to 1 within the mesh's box. The lower limit keeps flat meshes from dividing by 0.
	auto within = [&](size_t i) { return (mesh.corners[i].position - mesh.middle) / glm::max(mesh.half, Vec3(1e-4f)); };
	auto cellOf = [&](size_t i) {
		// -1 falls into cell 0, 0 into 1; the far side at 1 would be cell 3 and is clamped to 2.
		glm::ivec3 c = glm::clamp(glm::ivec3((within(i) + 1.0f) * (Cells / 2.0f)), 0, Cells - 1);
		return size_t((c.x * Cells + c.y) * Cells + c.z);
	};
	std::array<int, Cells * Cells * Cells> chosen;
	chosen.fill(-1);
	for (size_t i = 0; i < mesh.corners.size(); i++)
		if (int& c = chosen[cellOf(i)]; c < 0 || glm::length(within(i)) > glm::length(within(size_t(c)))) c = int(i);
	std::set<std::array<uint16_t, 3>> kept;
	for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
		std::array<uint16_t, 3> t;
		// Never -1: the corner itself lies in that cell, so the cell has chosen one.
		for (size_t k = 0; k < 3; k++) t[k] = uint16_t(chosen[cellOf(mesh.triangles[i + k])]);
		// With the smallest index in front, a triangle that begins at another corner counts as the
		// same, while one that faces the other way stays a second one.
		std::rotate(t.begin(), std::min_element(t.begin(), t.end()), t.end());
		// Triangles that have shrunk to a line or a point throw no shadow.
		if (t[0] != t[1] && t[1] != t[2] && t[0] != t[2]) kept.insert(t);
	}
	std::vector<uint16_t> triangles;
	for (auto& t : kept) triangles.insert(triangles.end(), t.begin(), t.end());
	return triangles;
}

namespace {
// The layout of a corner in the buffer; FeedMesh tells the graphics card the same offsets and
// types.
struct PackedCorner {
	Vec3 position, normal, outward;
	Vec2 at;
	uint8_t color[4];
};
} // namespace

MeshOnGpu& RenderPasses::OnGpu(const Mesh& mesh) {
	// Sent at the first drawing and again after the context was lost. A change to the mesh itself
	// isn't noticed here.
	if (mesh.onGpu && !mesh.onGpu->corners.IsLost()) return *mesh.onGpu;
	std::vector<PackedCorner> corners;
	for (const Mesh::Corner& c : mesh.corners) {
		PackedCorner packed{c.position, c.normal, c.outward, c.at, {}};
		// Rounds to the nearest step: 0.5 becomes 128. It steps from r to the other channels, so
		// the four must lie next to each other in Color.
		for (int i = 0; i < 4; i++) packed.color[i] = uint8_t(Clamp01((&c.color.r)[i]) * 255 + 0.5f);
		corners.push_back(packed);
	}
	mesh.onGpu = std::make_unique<MeshOnGpu>();
	MeshOnGpu& m = *mesh.onGpu;
	// The buffer of indices holds three runs: the mesh's own triangles, those of the line, and the
	// rough ones. DrawBatches finds each by the counts before it.
	std::vector<uint16_t> all = mesh.triangles, rough = RoughTriangles(mesh);
	m.count = int(all.size());
	m.roughCount = int(rough.size());
	if (!slow) { // the line is the same mesh inside out, known by its lack of normals
		for (size_t i = 0, count = corners.size(); i < count; i++) corners.push_back(corners[i]), corners.back().normal = Vec3(0);
		// Read backwards, each triangle turns its front around; the added number points it to the
		// second set of corners.
		for (auto i = mesh.triangles.rbegin(); i != mesh.triangles.rend(); i++) all.push_back(uint16_t(*i + mesh.corners.size()));
		m.lineCount = m.count;
	}
	// The rough triangles use the first set of corners, so their indices need no shift.
	all.insert(all.end(), rough.begin(), rough.end());
	m.corners.Fill(corners.data(), corners.size() * sizeof(PackedCorner), GL_ARRAY_BUFFER, GL_STATIC_DRAW);
	m.triangles.Fill(all.data(), all.size() * sizeof(uint16_t), GL_ELEMENT_ARRAY_BUFFER, GL_STATIC_DRAW);
	return m;
}

// ---- What is in the picture

static void Pack(uint8_t (&to)[4], Color c) {
	for (int i = 0; i < 4; i++) to[i] = uint8_t(Clamp01((&c.r)[i]) * 255 + 0.5f);
}

namespace {
/// The six sides of what a camera sees.
struct Frustum {
	Vec4 sides[6];
	explicit Frustum(const Mat4& m) {
		// The sides come from sums and differences of the matrix's rows, which are columns once it
		// is transposed.
		Mat4 t = glm::transpose(m);
		for (int i = 0; i < 3; i++) {
			sides[i * 2] = t[3] + t[i];
			sides[i * 2 + 1] = t[3] - t[i];
		}
		// With normals of length 1 the products below are distances, which can be compared with a
		// radius.
		for (Vec4& s : sides) s /= glm::length(Vec3(s));
	}
	bool Sees(Vec3 middle, float radius) const {
		// Out of sight only if wholly beyond one side. A ball near a corner of the view may pass
		// though it isn't seen, which costs a little drawing but loses nothing.
		for (const Vec4& s : sides)
			if (glm::dot(Vec3(s), middle) + s.w < -radius) return false;
		return true;
	}
	/// The same for a turned box, from its middle to three of its sides, and for the way that it sweeps.
	bool Sees(Vec3 middle, const glm::mat3& toSides, Vec3 sweep = Vec3(0)) const {
		for (const Vec4& s : sides) {
			// How far the box reaches towards this side: an upright box with halves 1, 2 and 3
			// reaches 1 along x. The sweep counts only where it leads inwards.
			float reach = glm::dot(glm::abs(Vec3(s) * toSides), Vec3(1)) + std::max(0.0f, glm::dot(Vec3(s), sweep));
			if (glm::dot(Vec3(s), middle) + s.w < -reach) return false;
		}
		return true;
	}
};

// A material with 0 doesn't open by itself, but its MeshShape may ask for it; then the hole has
// its full width.
float OpeningOf(const Material& m) { return m.opening > 0 ? m.opening : 1; }
bool IsFlat(const Mesh& mesh) { return mesh.half.y < 1e-4f; }

/// Whether a ball may reach into the hole, with room to spare for its rim at the edge of the picture.
bool IsNearHole(const View& view, Vec3 subject, Vec3 middle, float radius) {
	// With a height the view is parallel and each line of sight runs forward; otherwise the line
	// goes from the eye to the subject. The cross product's length is then the distance from that
	// line.
	Vec3 way = view.height > 0 ? view.pose.rotation * Forward : Normalized(subject - view.pose.position);
	return glm::length(glm::cross(middle - subject, way)) < radius + HoleRadius * 1.5f;
}

/// The cheapest that still shows what is on it.
Shading CheapShading(const MeshItem& item, float radius, const Texture& white) {
	constexpr float Shiny = 0.75f;
	// Cuts, pictures and strong shine need each pixel. A plain ball of 1 m radius is lit at its
	// corners alone, a floor or anything patterned gets at least its shadows per pixel.
	if (item.cuts || item.texture != &white || item.material->shine > Shiny) return Shading::Pixels;
	bool flat = IsFlat(*item.mesh); // shadows on the ground have edges
	return radius < SmallThing && !flat && item.material->pattern == Pattern::None ? Shading::Corners
	                                                                               : Shading::CornersWithPixelShadows;
}
} // namespace

bool RenderPasses::IsHidden(const View& view, Vec3 middle, float radius) const {
	constexpr float Line = 6; // pixels of its outline
	Vec3 at = view.ToScreen(middle);
	// No rectangle, or something that reaches up to the near plane, counts as not hidden.
	if (undrawn.z <= undrawn.x || at.z - radius < view.near) return false;
	// Measured at the nearest point of the ball, where a metre covers the most pixels, so the
	// estimate errs towards drawing.
	float reach = radius * view.PixelsPerMetre(at.z - radius) + Line;
	return at.x - reach > undrawn.x && at.y - reach > undrawn.y && at.x + reach < undrawn.z && at.y + reach < undrawn.w;
}

void RenderPasses::Gather(Renderer& renderer, const ModelView* shownIn, const View& view) {
	items.clear();
	shadows.clear();
	seenThrough.clear();
	Frustum seen(view.Projection() * view.Looking());
	// The sun's map covers what lies around the middle of the picture.
	float wider = std::max(1.0f, float(view.screen.x) / float(view.screen.y) / UsualShape);
	// At a shadowRange of 30 the map reaches 15 m each way on a 16:9 screen and 30 m on one of
	// 32:9. Narrower screens keep 15.
	float reach = light.shadowRange * wider / 2;
	Vec3 ground = View::Ray{view.pose.position, view.pose.rotation * Forward}.AtHeight(0);
	// The spot on the ground at which the camera looks, but no more than 60 m away, or a flat gaze
	// would carry the shadows off to the horizon.
	Vec3 middle =
	    view.pose.position + (ground - view.pose.position) * std::min(1.0f, 60 / (Distance(ground, view.pose.position) + 1e-3f));
	Mat4 toSun = glm::mat4_cast(glm::conjugate(light.sunTurn));
	Vec3 centre = Vec3(toSun * Vec4(middle, 1));
	// With 30 m over 1000 texels the map moves in steps of 3 cm. Only x and y are rounded, as
	// depth has no texels.
	float texel = reach * 2 / float(sunMapSize); // whole steps, or edges would crawl
	centre = Vec3(std::round(centre.x / texel) * texel, std::round(centre.y / texel) * texel, centre.z);
	toSunMap =
	    glm::orthoLH_NO(centre.x - reach, centre.x + reach, centre.y - reach, centre.y + reach, centre.z - 50, centre.z + 50) *
	    toSun;
	Frustum lit(toSunMap);
	const auto& subject = world.Get<Cameras>().subject;
	silhouette = shownIn ? nullptr : world.Find<Silhouette>();
	const SceneObject* figure = silhouette && subject ? silhouette->Target() : nullptr;

	for (const MeshShape* shape : renderer.meshes_) {
		if (!IsIn(*shape, shownIn)) continue;
		const Material* material = shape->material.Get();
		// One material without its shaders is enough to make PrepareShaders run again.
		isPrepared &= !material || prepared.contains(material);
		const Mesh& mesh = shape->Shown();
		const Mat4& place = shape->object->Matrix();
		Vec3 scale = shape->ShownScale();
		Vec3 at = Vec3(place * Vec4(mesh.middle * scale, 1));
		Vec3 sizes{glm::dot(Vec3(place[0]), Vec3(place[0])), glm::dot(Vec3(place[1]), Vec3(place[1])),
		    glm::dot(Vec3(place[2]), Vec3(place[2]))};
		Vec3 half = mesh.half * scale;
		// Half the box's diagonal times the largest stretch, so that it fits however the object is
		// turned: halves 1, 2 and 2 stretched by 2 give 6.
		float radius = glm::length(half) * std::sqrt(std::max({sizes.x, sizes.y, sizes.z}));
		glm::mat3 toSides{Vec3(place[0]) * half.x, Vec3(place[1]) * half.y, Vec3(place[2]) * half.z};
		// The ball is the quicker test; the turned box then drops long things whose ball sticks
		// into the view.
		bool inSight = seen.Sees(at, radius) && seen.Sees(at, toSides);
		// Something out of sight still matters if its shadow may fall into the picture, so its box
		// is swept away from the sun down to the lowest ground. At a height of 5, with radius 1
		// and toSun.y = 0.5, that is 9 / 0.5 = 18 times toSun. The limit of 0.1 keeps a low sun
		// from sweeping without end.
		bool shades = shape->shadow && !shownIn && light.shadow > 0 && lit.Sees(at, radius) &&
		    (inSight || seen.Sees(at, toSides, light.toSun * (LowestGround - at.y - radius) / std::max(light.toSun.y, 0.1f)));
		// Comes after `shades` was settled: what is hidden on the screen still throws its shadow.
		if (!shownIn && inSight && IsHidden(view, at, radius)) inSight = false;
		if (!inSight && !shades) continue;
		AddItem(mesh, place, scale, shape, material ? material : &plain, shape->color);
		items.back().distance = Distance(at, view.pose.position);
		items.back().hazy = items.back().distance + radius > light.hazeFrom;
		// The three marks below are set only close to the line of sight to the subject; elsewhere
		// even a shape with seeThrough is drawn whole, without the dearer shader.
		if (subject && IsNearHole(view, *subject, at, radius)) {
			MeshItem& item = items.back();
			bool isOfFigure = figure && shape->object->IsChildOf(figure);
			// Flat parts of the figure, such as a mark under its feet, stay with the other things
			// and get no silhouette.
			item.isFollowed = isOfFigure && !IsFlat(mesh);
			bool isCover = !isOfFigure || item.material->look >= Look::Glass; // such as his own bubble
			item.seeThrough = shape->seeThrough ||
			    (figure && isCover && item.material->opening > 0 && view.ToScreen(at).z < view.ToScreen(*subject).z + radius / 2);
		}
		Vec3 real = half * glm::sqrt(sizes);
		bool isSlab = real.y * 4 < std::min(real.x, real.z) && radius > LargeThing;
		// The height of its top, negated: ground at 2 m gets -2 and is drawn before ground at 0,
		// which it may hide.
		if (isSlab || (IsFlat(mesh) && radius > SmallThing)) items.back().layer = -at.y - std::abs(place[1].y) * half.y;
		if (quality == 0) items.back().shading = CheapShading(items.back(), radius, white);
		// Glass and Ghost throw no shadow. The item is copied because it leaves the list again at
		// once if only its shadow is seen.
		if (shades && items.back().material->look < Look::Glass) shadows.push_back(items.back());
		if (!inSight) items.pop_back();
	}
	if (!world.Has<ParticleSystems>()) return;
	world.Get<ParticleSystems>().playing_.Each([&](ParticleEffect* e) {
		const Model* model = e->model.Get();
		if (!model || !IsIn(*e, shownIn)) return;
		for (const ParticleEffect::Particle& p : e->particles_) {
			Mat4 place = glm::mat4_cast(Euler({p.turn * 0.7f, p.turn, 0}));
			place[3] = Vec4(e->local ? e->object->ToWorld(p.place) : p.place, 1);
			// Particles out of sight are dropped before the shadows, unlike meshes, so their
			// shadows go with them.
			if (!seen.Sees(Vec3(place[3]), p.size)) continue;
			AddItem(model->mesh, place, Vec3(e->SizeOf(p)), nullptr, &plain, e->ColorOf(p));
			if (quality == 0) items.back().shading = Shading::Corners;
			if (light.shadow > 0 && !shownIn) shadows.push_back(items.back());
		}
	});
}

void RenderPasses::AddItem(
    const Mesh& mesh, const Mat4& place, Vec3 scale, const MeshShape* shape, const Material* material, Color color) {
	MeshItem& item = items.emplace_back();
	// The outline is off at first for Glass, Ghost and a width of 0; a shape can only take it away
	// further below, not bring it back.
	item = {&mesh, material, nullptr, false, false, false, material->outlineWidth > 0 && material->look < Look::Glass,
	    Shading::Pixels, 0, {}};
	// Three rows do for a matrix whose last row is 0, 0, 0, 1. Scaling its columns here applies
	// the shape's own size before the object's.
	for (int row = 0; row < 3; row++)
		item.instance.rows[row] = {place[0][row] * scale.x, place[1][row] * scale.y, place[2][row] * scale.z, place[3][row]};
	Pack(item.instance.color, color);
	// The width travels as the colour's alpha, divided by 4 so that up to four times the usual one
	// fits into a byte: 1 becomes 0.25, stored as 64.
	Color emission{0, 0, 0, 1}, line{0, 0, 0, material->outlineWidth / 4};
	if (shape) {
		emission = shape->emission.WithAlpha(shape->fill);
		// The alpha of the shape's outline only says whether its colour counts; the next line
		// replaces it with the width.
		if (shape->outline.a > 0) line = shape->outline;
		line.a = material->outlineWidth * shape->outlineWidth / 4;
		item.line = item.line && line.a > 0 && shape->fill >= 1;
		// Below 1 the thing is shown only in part, which needs the shader with cuts and leaves no
		// outline. The share itself goes along in the emission's alpha.
		item.cuts = shape->fill < 1;
		if (shape->texture.Named()) item.texture = &TextureOrStandIn(world, shape->texture);
	}
	// The shape's own texture comes first, then the material's, and plain white if neither is
	// named.
	if (!item.texture) item.texture = material->texture.Named() ? &TextureOrStandIn(world, material->texture) : &white;
	Pack(item.instance.emission, emission);
	Pack(item.instance.outline, line);
}

std::vector<MeshBatch> RenderPasses::Batches(const std::vector<MeshItem>& all, Order order, Gpu::Buffer& to) {
	std::vector<const MeshItem*> list;
	list.reserve(all.size());
	for (const MeshItem& i : all) list.push_back(&i);
	auto key = [order](const MeshItem& i) {
		// For ByMesh materials, textures and marks don't matter and would only split batches. The
		// shading stays in the key, since it decides about the rough triangles in the sun's map.
		bool all = order != Order::ByMesh;
		const Material* material = all ? i.material : nullptr;
		const Texture* texture = all ? i.texture : nullptr;
		return std::make_tuple(order == Order::ByLook ? i.layer : 0, i.shading, all && i.line, all && i.hazy, all && i.cuts,
		    all && i.seeThrough, material, texture, i.mesh);
	};
	// Kept leaves the order alone, so only equal neighbours come together, as glass sorted from
	// far to near needs.
	if (order != Order::Kept) std::sort(list.begin(), list.end(), [&](auto* a, auto* b) { return key(*a) < key(*b); });
	std::vector<MeshInstance> instances;
	std::vector<MeshBatch> batches;
	instances.reserve(all.size());
	for (const MeshItem* i : list) {
		// A batch points to its first item in `all`, so that list must live, unchanged, until the
		// batches are drawn.
		if (batches.empty() || key(*batches.back().look) != key(*i)) batches.push_back({i, instances.size(), 0});
		batches.back().count++;
		instances.push_back(i->instance);
	}
	if (!instances.empty()) to.Fill(instances.data(), instances.size() * sizeof(MeshInstance));
	return batches;
}

// ---- Drawing

/// The noise of which patterns are made: Chance and Soft of the shaders, for the cells around the world's middle.
unsigned RenderPasses::MakeNoise() {
	constexpr int Fine = 8, Side = NoiseCells * Fine; // pixels of a cell, and of the texture
	std::vector<float> chances(size_t(NoiseCells * NoiseCells));
	// The second half of the cells stands for negative ones: 31 is followed by -32, and 63 is -1.
	// So the texture fits on both sides of the world's middle.
	auto cellAt = [](size_t i) { return float(i < NoiseCells / 2 ? int(i) : int(i) - NoiseCells); };
	for (size_t i = 0; i < chances.size(); i++) {
		Vec2 cell{cellAt(i % NoiseCells), cellAt(i / NoiseCells)};
		Vec3 q = glm::fract(Vec3(cell.x, cell.y, cell.x) * 0.1031f);
		q += glm::dot(q, Vec3(q.y, q.z, q.x) + 33.33f);
		chances[i] = glm::fract((q.x + q.y) * q.z);
	}
	auto along = [&](int x, int row, float f) {
		// Wraps at the last cell, so the right and lower edges blend into the first cells and the
		// repeat shows no seam.
		auto at = [&](int cell) { return chances[size_t(row % NoiseCells * NoiseCells + cell % NoiseCells)]; };
		return glm::mix(at(x), at(x + 1), f);
	};
	std::vector<uint8_t> pixels;
	pixels.reserve(size_t(Side * Side));
	for (int y = 0; y < Side; y++)
		for (int x = 0; x < Side; x++) {
			// Taken at the pixel's centre: the first of 8 lies at 0.0625 between its cell and the
			// next.
			Vec2 f = glm::smoothstep(Vec2(0), Vec2(1), (Vec2(x % Fine, y % Fine) + 0.5f) / float(Fine));
			pixels.push_back(
			    uint8_t(glm::mix(along(x / Fine, y / Fine, f.x), along(x / Fine, y / Fine + 1, f.x), f.y) * 255 + 0.5f));
		}
	unsigned texture;
	glGenTextures(1, &texture);
	glBindTexture(GL_TEXTURE_2D, texture);
	glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, Side, Side);
	glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, Side, Side, GL_RED, GL_UNSIGNED_BYTE, pixels.data());
	glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
	return texture;
}

/// Points the layout at a mesh and at its instances from `first` on.
static void FeedMesh(Gpu::Layout& layout, const MeshOnGpu& mesh, const Gpu::Buffer& instances, size_t first) {
	using Corner = PackedCorner;
	layout.Feed(mesh.corners, sizeof(Corner),
	    {{0, 3, offsetof(Corner, position)}, {1, 3, offsetof(Corner, normal)}, {2, 3, offsetof(Corner, outward)},
	        {3, 2, offsetof(Corner, at)}, {4, 4, offsetof(Corner, color), true}});
	using I = MeshInstance;
	// The draw call has no first instance, so a batch within the buffer is reached by moving where
	// its attributes start.
	size_t from = first * sizeof(I), rows = from + offsetof(I, rows);
	layout.Feed(instances, sizeof(I),
	    {{5, 4, rows}, {6, 4, rows + sizeof(Vec4)}, {7, 4, rows + 2 * sizeof(Vec4)}, {8, 4, from + offsetof(I, color), true},
	        {9, 4, from + offsetof(I, emission), true}, {10, 4, from + offsetof(I, outline), true}},
	    true);
	// This binding belongs to the layout in use, so it must follow meshLayout.Use().
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.triangles.Name());
}

void RenderPasses::DrawBatches(const std::vector<MeshBatch>& batches, const Gpu::Buffer& instances, Pass pass) {
	meshLayout.Use(); // before a new mesh's triangles are bound
	for (const MeshBatch& b : batches) {
		// Only Look and Line choose a shader here. For the other passes the caller has to have its
		// own in use, with its values set.
		if (pass == Pass::Look) SetMaterial(*b.look);
		if (pass == Pass::Line) {
			if (!b.look->line) continue;
			const Gpu::Shader& shader = b.look->seeThrough ? openOutline : outline;
			shader.Use();
			shader.Set("materialOutline", b.look->material->outline);
			if (b.look->seeThrough) shader.Set("opening", OpeningOf(*b.look->material));
		}
		MeshOnGpu& m = OnGpu(*b.look->mesh);
		FeedMesh(meshLayout, m, instances, b.first);
		bool rough = pass == Pass::Sun && b.look->shading == Shading::Corners;
		// Counted in bytes: after 36 indices of its own and 36 of the line, the rough ones start
		// at 72 * 2 = 144.
		auto* first = reinterpret_cast<const void*>(rough ? size_t(m.count + m.lineCount) * sizeof(uint16_t) : 0);
		// With the line within, the mesh and its outline lie next to each other in the buffer and
		// go in one call.
		int count = rough ? m.roughCount : pass == Pass::Look && HasLineWithin(*b.look) ? m.count + m.lineCount : m.count;
		glDrawElementsInstanced(GL_TRIANGLES, count, GL_UNSIGNED_SHORT, first, int(b.count));
	}
}

void RenderPasses::DrawSunMap() {
	if (!sunMapTexture) {
		glGenTextures(1, &sunMapTexture);
		glBindTexture(GL_TEXTURE_2D, sunMapTexture);
		glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, sunMapSize, sunMapSize);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
		// Reading the map now gives the result of a comparison instead of a depth, and the linear
		// filter blends neighbouring results into softer edges.
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
		glGenFramebuffers(1, &sunMapTarget);
		glBindFramebuffer(GL_FRAMEBUFFER, sunMapTarget);
		glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, sunMapTexture, 0);
		// The target has only depth, so no colour may be written.
		GLenum none = GL_NONE;
		glDrawBuffers(1, &none);
	}
	glBindFramebuffer(GL_FRAMEBUFFER, sunMapTarget);
	glViewport(0, 0, sunMapSize, sunMapSize);
	glDepthMask(GL_TRUE);
	glEnable(GL_DEPTH_TEST);
	glDepthFunc(GL_LEQUAL);
	glDisable(GL_BLEND);
	glEnable(GL_CULL_FACE);
	glFrontFace(GL_CW);
	glCullFace(GL_BACK);
	glEnable(GL_POLYGON_OFFSET_FILL);
	// Pushes the stored depth a little away from the sun; otherwise lit faces would throw shadows
	// on themselves in stripes.
	glPolygonOffset(1.5f, 4);
	// Before the scissor is on, as that limits clearing too: the rim has to be emptied as well.
	glClear(GL_DEPTH_BUFFER_BIT);
	glEnable(GL_SCISSOR_TEST); // an empty rim, or shadows at the map's edge would run on for ever
	glScissor(1, 1, sunMapSize - 2, sunMapSize - 2);
	sunMap.Use();
	sunMap.Set("toScreen", toSunMap);
	DrawBatches(Batches(shadows, Order::ByMesh, sunInstances), sunInstances, Pass::Sun);
	// Both would otherwise stay on and clip or shift whatever is drawn next.
	glDisable(GL_SCISSOR_TEST);
	glDisable(GL_POLYGON_OFFSET_FILL);
}

void RenderPasses::DrawNormals(const View& view, Int2 size) {
	if (!normals)
		normals = std::make_unique<Gpu::Shader>(
		    "Normals", std::string(Shaders::Corner) + Shaders::NormalsVertex, Shaders::NormalsFragment);
	Gpu::Target::Fit(facings, size, {});
	facings->Use();
	glDepthMask(GL_TRUE);
	glEnable(GL_DEPTH_TEST);
	glDisable(GL_BLEND);
	glEnable(GL_CULL_FACE);
	glFrontFace(GL_CW);
	glCullFace(GL_BACK);
	glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
	normals->Use();
	normals->Set("toScreen", view.Projection() * view.Looking());
	normals->Set("looking", view.Looking());
	// A copy, as DrawMeshes still needs the whole list. Glass, ghosts and half-filled things are
	// left out because what lies behind them shows.
	std::vector<MeshItem> whole = items;
	std::erase_if(whole, [](const MeshItem& i) { return i.material->look >= Look::Glass || i.cuts; });
	DrawBatches(Batches(whole, Order::ByMesh, sunInstances), sunInstances, Pass::Normals);
}

/// The shader that does what this look needs and no more, with the light of this view.
const Gpu::Shader& RenderPasses::ShaderFor(const MeshItem& look) {
	const Material& m = *look.material;
	bool lit = m.look == Look::Solid || m.look == Look::Glass, shaded = lit && light.shadow > 0,
	     pictured = look.texture != &white;
	bool glossy = lit && (m.shine > 0 || m.rim > 0 || look.shading != Shading::Pixels); // for corners not worth another shader
	bool occluded = lit && occlusionTexture;
	bool lined = HasLineWithin(look);
	bool thins = look.seeThrough && m.look >= Look::Glass;
	// Each choice that changes the shader's text here has its own bits: the shading two, the
	// pattern all from 12 up. A new choice needs a free bit, or two looks would share one shader.
	int key = int(m.pattern) << 12 | thins << 11 | lined << 10 | occluded << 9 | look.seeThrough << 8 | int(look.shading) << 6 |
	    look.hazy << 5 | glossy << 4 | look.cuts << 3 | lit << 2 | shaded << 1 | pictured;
	Variant& v = solid[key];
	// Built at the first need and kept. PrepareShaders asks for the likely ones ahead, so that
	// this doesn't hold up a frame in play.
	if (!v.shader) {
		std::string head;
		if (look.cuts) head += "#define CUTS\n";
		if (lined) head += "#define LINED\n";
		if (look.seeThrough) head += thins ? "#define THINS\n" : "#define OPENS\n";
		if (lit) head += "#define LIT\n";
		if (shaded) head += quality > 0 ? "#define SHADED 4\n" : "#define SHADED 1\n";
		if (occluded) head += "#define OCCLUDED\n";
		if (glossy) head += "#define GLOSSY\n";
		if (look.hazy) head += "#define HAZY\n";
		if (pictured) head += "#define PICTURE\n";
		if (m.pattern != Pattern::None) head += ForShader<Pattern>() + "#define PATTERN Pattern" + ToText(m.pattern) + "\n";
		if (noise) head += "#define NOISE " + std::to_string(NoiseCells) + "\n";
		if (look.shading == Shading::CornersWithPixelShadows) head += "#define LARGE\n";
		using Shaders::Air, Shaders::Corner, Shaders::Hole, Shaders::Light;
		std::string corner = head + Corner, pixel = head + Air + Shaders::Pattern + Hole + Shaders::Occluded;
		v.shader = look.shading == Shading::Pixels
		    ? std::make_unique<Gpu::Shader>("Solid", corner + Shaders::SolidVertex, pixel + Light + Shaders::SolidFragment)
		    : std::make_unique<Gpu::Shader>(
		          "Coarse", corner + Air + Light + Shaders::CoarseVertex, pixel + Shaders::CoarseFragment);
	}
	const Gpu::Shader& s = *v.shader;
	s.Use();
	// A shader keeps its values between uses, so what is the same for the whole pass is set only
	// once; SetMaterial adds what differs from look to look.
	if (std::exchange(v.readyFor, pass) == pass) return s;
	s.Set("toScreen", toScreen);
	s.Set("toSunMap", toSunMap);
	// These numbers are the texture units to which DrawMeshes and SetMaterial bind: 0 the picture,
	// 1 the sun's map, 2 the occlusion, 3 the noise.
	s.Set("picture", 0);
	s.Set("sunMap", 1);
	s.Set("noise", 3);
	s.Set("eye", eye);
	s.Set("toSun", light.toSun);
	s.Set("sunColor", light.sun);
	s.Set("above", light.above);
	s.Set("below", light.below);
	s.Set("haze", light.bottom);
	s.Set("hazeRange", Vec2(light.hazeFrom, light.hazeTo));
	s.Set("shadow", light.shadow);
	s.Set("hole", hole);
	s.Set("width", lineWidth);
	if (!occluded) return s;
	s.Set("occlusion", 2);
	s.Set("occlusionUse", Vec3(1.0f / Vec2(main->Size()), occluding->DirectLightingStrength));
	return s;
}

void RenderPasses::PrepareShaders() {
	bool drawsEachFrame = !slow || !world.options.headless;
	auto now = std::make_tuple(world.ActiveScene(), quality, linesWithin, light.shadow > 0, occlusionTexture != 0);
	// Goes on if the scene or a setting that changes shaders is new, or if Gather met an unknown
	// material since the last time.
	if (!drawsEachFrame || (std::exchange(preparedFor, now) == now && isPrepared)) return;
	isPrepared = true;
	Mesh some;
	// Anything but flat, or CheapShading would never choose the shading at corners for it.
	some.half = Vec3(1);
	std::set<std::tuple<const Material*, const Texture*, bool, bool>> done;
	size_t before = items.size();
	auto prepare = [&](const Material* material, const MeshShape* shape) {
		prepared.insert(material);
		AddItem(some, Mat4(1), Vec3(1), shape, material ? material : &plain, Color());
		// AddItem can only append to the list, so the trial item is taken out and the list cut
		// back to what Gather left.
		MeshItem item = items[before];
		items.resize(before);
		bool mayOpen = (shape && shape->seeThrough) || item.material->opening > 0;
		// Many shapes share a material; each combination that matters to the shader is gone
		// through once.
		if (!done.insert({item.material, item.texture, item.line, mayOpen}).second) return;
		std::set<Shading> shadings{Shading::Pixels};
		// Radius 0 and 3 m stand for a small and a large thing; if both get the same shading, the
		// set keeps one.
		if (quality == 0) shadings = {CheapShading(item, 0, white), CheapShading(item, LargeThing, white)};
		for (Shading shading : shadings)
			for (bool hazy : {false, true})
				for (bool opens : {false, mayOpen}) {
					item.shading = shading;
					item.hazy = hazy;
					item.seeThrough = opens;
					ShaderFor(item);
				}
		if (item.material->look != Look::Glow) return;
		item.hazy = item.line = false; // marks on the ground fill up
		item.cuts = true;
		item.shading = Shading::Pixels;
		ShaderFor(item);
	};
	for (const MeshShape* shape : world.FindAll<MeshShape>(true)) prepare(shape->material.Get(), shape);
	for (const std::string& path : world.assets.List("")) {
		// Only what is loaded already is asked for, so this doesn't bring in further files.
		// Templates count too, as copies of them may appear later.
		if (world.assets.IsLoaded<Material>(path)) prepare(world.assets.Load<Material>(path), nullptr); // who falls changes his
		if (world.assets.IsLoaded<Template>(path))
			for (const MeshShape* shape : world.assets.Load<Template>(path)->Original()->GetAllInChildren<MeshShape>(true))
				prepare(shape->material.Get(), shape);
	}
}

void RenderPasses::SetMaterial(const MeshItem& look) {
	const Gpu::Shader& shader = ShaderFor(look);
	const Material& m = *look.material;
	shader.Set("materialColor", m.color);
	shader.Set("materialOutline", m.outline);
	shader.Set("surface", Vec4(m.shine, m.rim, m.grey, m.glow));
	// Keeps the shift small enough for the precision of floats. At 0.25 tiles/s the time's fall
	// from 1000 to 0 skips 250 whole tiles, which doesn't show.
	Vec2 shift = m.scroll * float(std::fmod(world.time.now, 1000));
	shader.Set("tiles", Vec4(m.tiles, shift));
	// The limit guards against a pattern of size 0.
	shader.Set("pattern", Vec2(std::max(m.patternSize, 0.01f), m.patternStrength));
	shader.Set("patternJoins", m.patternJoins ? 1.0f : 0.0f);
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, look.texture->Name());
	// Only the shaders that open have this value, and only those with cuts the ones below.
	if (look.seeThrough) shader.Set("opening", OpeningOf(m));
	if (!look.cuts) return;
	const Mesh& mesh = *look.mesh;
	shader.Set("boxLow", mesh.middle - mesh.half);
	shader.Set("boxSize", mesh.half * 2.0f);
	// Flat if its height is below 15% of its narrower side: 1 by 0.1 by 1 m is, with 0.05 against
	// 0.075.
	shader.Set("flatThing", mesh.half.y < 0.15f * std::min(mesh.half.x, mesh.half.z) ? 1.0f : 0.0f);
}

/// After all other solids but the ground on which it stands, and before the figure itself, so that only they count as hiding it.
void RenderPasses::DrawSilhouette(const View& view, const std::vector<MeshBatch>& batches) {
	// There is a subject and a silhouette here, because Gather marks followed items only with
	// both, and without such items this isn't called.
	Vec3 nearer = Normalized(view.pose.position - *world.Get<Cameras>().subject) * silhouette->clearance;
	outline.Use();
	// The figure is moved towards the eye by the clearance, so only what is nearer than it by more
	// than that passes the reversed depth test below.
	outline.Set("toScreen", glm::translate(toScreen, nearer));
	outline.Set("materialOutline", silhouette->color);
	glDepthFunc(GL_GREATER);
	glDepthMask(GL_FALSE);
	glEnable(GL_BLEND);
	auto draw = [&](float width, bool colors) {
		outline.Set("width", width);
		glColorMask(colors, colors, colors, GL_TRUE);
		DrawBatches(batches, followedInstances, Pass::Silhouette);
	};
	// The picture's alpha says how strongly a pixel takes the colour: 1 as solids leave it, less within the figure, and 0 once
	// it has taken it, since the figure's parts overlap.
	float width = silhouette->lineWidth * lineWidth;
	// The old alpha counts for nothing here, so overlapping parts leave the same tint and don't
	// multiply it.
	glBlendColor(0, 0, 0, silhouette->tint);
	glBlendFunc(GL_CONSTANT_ALPHA, GL_ZERO);
	draw(0, false);
	// Mixes in the colour by the alpha found there and sets that to 0. At a tint of 0.3 the first
	// part gives 30% of the colour, and a second one on the same pixel adds nothing.
	glBlendFuncSeparate(GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_ZERO, GL_ZERO);
	draw(width, true);
	// Writes alpha anew over the whole area, line included, so that no zeros stay in the picture.
	glBlendFunc(GL_ONE, GL_ZERO);
	draw(width, false);
	// DrawMeshes goes on with ground and figure right after this and counts on the usual state.
	glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
	glDisable(GL_BLEND);
	glDepthMask(GL_TRUE);
	glDepthFunc(GL_LEQUAL);
}

void RenderPasses::DrawMeshes(const View& view, bool withOutline) {
	// In a parallel view 10 m high this is 0.016 m. With perspective it is the width for each
	// metre of distance: about 0.0018 at 60 degrees.
	lineWidth = (view.height > 0 ? view.height : 2 * std::tan(view.fieldOfView * DegToRad / 2)) * LineWidth / 1000;
	hole = Vec4(0);
	if (const auto& subject = world.Get<Cameras>().subject) {
		constexpr float Margin = 0.15f; // m; a low wall that he touches is hardly nearer than he
		const SceneObject* figure = silhouette ? silhouette->Target() : nullptr;
		float shown = figure ? std::min(glm::length(Vec3(figure->Matrix()[0])), 1.0f) : 1; // while he hides, nothing opens
		// The hole's radius in pixels is found by projecting a second point beside the subject. As
		// the figure shrinks, so does the hole.
		Vec3 at = view.ToScreen(*subject), beside = view.ToScreen(*subject + view.pose.rotation * Vec3(HoleRadius * shown, 0, 0));
		hole = {at.x, at.y, std::abs(beside.x - at.x), at.z - Margin};
	}
	followed.clear();
	std::erase_if(items, [&](const MeshItem& i) {
		bool through = i.material->look == Look::Glass || i.material->look == Look::Ghost;
		// Being see-through comes first: the figure's own glass is drawn with the other glass and
		// not as part of its body.
		if (through || i.isFollowed) (through ? seenThrough : followed).push_back(i);
		return through || i.isFollowed;
	});
	glActiveTexture(GL_TEXTURE3);
	glBindTexture(GL_TEXTURE_2D, noise);
	glActiveTexture(GL_TEXTURE2);
	glBindTexture(GL_TEXTURE_2D, occlusionTexture);
	glActiveTexture(GL_TEXTURE1);
	glBindTexture(GL_TEXTURE_2D, sunMapTexture);
	glActiveTexture(GL_TEXTURE0);
	glCullFace(GL_BACK);
	// From here on `items` and `followed` must stay as they are, since the batches point into
	// them.
	auto batches = Batches(items, Order::ByLook, mainInstances);
	auto figure = Batches(followed, Order::ByLook, followedInstances);
	// The sort put all that isn't ground in front, so one cut parts the two. Ground comes late,
	// when much of it is hidden already and needn't be coloured.
	auto ground = std::ranges::find_if(batches, [](const MeshBatch& b) { return b.look->layer > MeshItem::NoGround; });
	DrawBatches({batches.begin(), ground}, mainInstances, Pass::Look);
	if (!figure.empty()) DrawSilhouette(view, figure);
	DrawBatches({ground, batches.end()}, mainInstances, Pass::Look);
	DrawBatches(figure, followedInstances, Pass::Look);
	if (withOutline && !linesWithin) {
		// Shows only the far sides of the grown mesh, which stick out around the mesh drawn before
		// as a line.
		glCullFace(GL_FRONT);
		for (const Gpu::Shader* s : {&outline, &openOutline}) {
			s->Use();
			s->Set("toScreen", toScreen);
			s->Set("width", lineWidth);
			s->Set("hole", hole);
		}
		DrawBatches(batches, mainInstances, Pass::Line);
		DrawBatches(figure, followedInstances, Pass::Line);
		glCullFace(GL_BACK);
	}
	if (seenThrough.empty()) return;
	// From far to near, because blending depends on what is already there.
	std::sort(seenThrough.begin(), seenThrough.end(), [](auto& a, auto& b) { return a.distance > b.distance; });
	glEnable(GL_BLEND);
	// Glass still is hidden by solids but doesn't hide other glass.
	glDepthMask(GL_FALSE);
	for (Look look : {Look::Glass, Look::Ghost}) {
		// Glass covers what is behind it by its alpha; Ghost only adds light. All glass is drawn
		// before the first ghost, whatever their distances.
		glBlendFunc(GL_SRC_ALPHA, look == Look::Glass ? GL_ONE_MINUS_SRC_ALPHA : GL_ONE);
		std::vector<MeshItem> some;
		for (auto& i : seenThrough)
			if (i.material->look == look) some.push_back(i);
		DrawBatches(Batches(some, Order::Kept, sunInstances), sunInstances, Pass::Look);
	}
	glDisable(GL_BLEND);
	// Clearing depth needs this too: left off, the next pass couldn't empty its target.
	glDepthMask(GL_TRUE);
}
