/*
 * Collects what is to be drawn flat into corners, then sends them to the graphics card.
 * GatherFlats has FlatList turn each particle and each piece of a trail or line into a quad with
 * its light already in the colour, and copies the sorted corners to `flats`. DrawFlats uploads
 * whatever `flats` holds, so it must follow the gathering for the same view.
 */
#include <algorithm>
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/render/RenderPasses.h"
#include "engine/render/Silhouette.h"

// Specks, trails and lines: loose quads that face the camera, sorted from far to near and drawn with one call.

namespace {
// The depth travels with the four corners, so that sorting moves a quad as a whole.
struct FlatQuad {
	float distance;
	FlatCorner corners[4];
};
constexpr float SpecksOpening = 0.75f; // share of the hole in walls
constexpr float Ribbon = float(FlatLook::Ribbon), Beam = float(FlatLook::Beam);

class FlatList {
public:
	FlatList(const View& view, Vec3 daylight)
	    : eye(view.pose.position), right(view.pose.rotation * Right), up(view.pose.rotation * Up),
	      ahead(view.pose.rotation * Forward), daylight_(daylight) {}

	/// A quad around a place; the vectors are half its sides.
	void Add(Vec3 at, Vec3 x, Vec3 y, Color color, float kind, bool lit) {
		// Depth along the view, not the straight distance to the eye, decides the order.
		FlatQuad& q = quads.emplace_back(FlatQuad{glm::dot(at - eye, ahead), {}});
		// The corners go round the quad; the indices in DrawFlats count on that order.
		constexpr Vec2 Sides[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
		for (int i = 0; i < 4; i++) Set(q.corners[i], at + x * Sides[i].x + y * Sides[i].y, Vec3(Sides[i], kind), color, lit);
	}
	/// A piece of a band from a to b, as wide as told at either end.
	void AddBand(Vec3 a, Vec3 b, Vec3 sideA, Vec3 sideB, Color colorA, Color colorB, float kind, bool lit) {
		FlatQuad& q = quads.emplace_back(FlatQuad{glm::dot((a + b) * 0.5f - eye, ahead), {}});
		Set(q.corners[0], a - sideA, {-1, 0, kind}, colorA, lit);
		Set(q.corners[1], b - sideB, {-1, 0, kind}, colorB, lit);
		Set(q.corners[2], b + sideB, {1, 0, kind}, colorB, lit);
		Set(q.corners[3], a + sideA, {1, 0, kind}, colorA, lit);
	}
	/// Half as wide as told, across the way and facing the camera.
	Vec3 Side(Vec3 at, Vec3 way, float width) const { return Normalized(glm::cross(way, at - eye)) * width * 0.5f; }

	std::vector<FlatQuad> quads;
	const Vec3 eye, right, up, ahead;

private:
	void Set(FlatCorner& c, Vec3 place, Vec3 at, Color color, bool lit) const {
		c.place = place;
		c.at = at;
		Vec3 rgb = Vec3(color.r, color.g, color.b) * (lit ? daylight_ : Vec3(1));
		// Clamping keeps the value within a byte, and the added 0.5 rounds: 0.5 becomes 128.
		for (int i = 0; i < 3; i++) c.color[i] = uint8_t(Clamp01(rgb[i]) * 255 + 0.5f);
		c.color[3] = uint8_t(Clamp01(color.a) * 255 + 0.5f);
	}
	Vec3 daylight_;
};

void AddParticle(FlatList& list, const ParticleEffect& e, const ParticleEffect::Particle& p) {
	float size = e.SizeOf(p) * 0.5f;
	Color c = e.ColorOf(p);
	if (size <= 0 || c.a <= 0) return;
	Vec3 at = e.local ? e.object->ToWorld(p.place) : p.place;
	Vec3 speed = e.local ? e.object->Rotation() * p.speed : p.speed;
	Vec3 x = list.right * size, y = list.up * size;
	// A stretched speck takes its axes from its flight, so `turn` has no effect on it.
	if (e.stretch > 0 && speed != Vec3(0)) {
		// Takes away the part of the speed along the view, as only movement across the picture
		// should lengthen the speck. With a stretch of 0.1 and 5 m/s across, it gets 1.5 times as
		// long.
		Vec3 way = speed - list.ahead * glm::dot(speed, list.ahead);
		y = Normalized(way) * size * (1 + e.stretch * glm::length(way));
		x = Normalized(glm::cross(y, list.ahead)) * size;
	} else if (p.turn != 0) {
		float c = std::cos(p.turn * DegToRad), s = std::sin(p.turn * DegToRad);
		// The pair is worked out in full before either vector is assigned, so y still turns with
		// the old x.
		std::tie(x, y) = std::make_pair(x * c + y * s, y * c - x * s);
	}
	bool glows = e.speck == Speck::Glow || e.speck == Speck::Ring;
	list.Add(at, x, y, c, float(e.speck), !glows);
}
} // namespace

void RenderPasses::GatherFlats(const ModelView* shownIn, const View& view) {
	// The limit of 1 lets daylight dim or tint a colour but never brighten it. With `above` at 0.6
	// and no sun, it is the root of 0.36, 0.6.
	Vec3 daylight = glm::min(glm::sqrt(light.above * 0.6f + light.sun * 0.75f), Vec3(1));
	FlatList list(view, daylight);
	if (world.Has<ParticleSystems>())
		world.Get<ParticleSystems>().playing_.Each([&](ParticleEffect* e) {
			if (e->model.Named() || !IsIn(*e, shownIn)) return;
			for (auto& p : e->particles_) AddParticle(list, *e, p);
		});
	for (const Trail* t : world.FindAll<Trail>()) {
		size_t n = t->pieces_.size();
		if (n < 2 || !IsIn(*t, shownIn)) continue;
		auto place = [&](size_t i) { return t->pieces_[i].place; };
		// A piece 0.5 s old in a trail of 2 s has the age 0.25, and without a width curve it is
		// 0.75 times as wide as the trail.
		auto age = [&](size_t i) { return Clamp01(float(world.time.now - t->pieces_[i].at) / std::max(t->time, 1e-3f)); };
		// The direction runs from the piece before to the piece after, or from the end itself.
		// Neighbouring bands thus share the same side where they meet, and no gap opens at a bend.
		auto side = [&](size_t i) {
			float width = t->widthOverLength.Empty() ? 1 - age(i) : t->widthOverLength.At(age(i));
			return list.Side(place(i), place(std::min(i + 1, n - 1)) - place(i ? i - 1 : 0), t->width * width);
		};
		for (size_t i = 0; i + 1 < n; i++)
			list.AddBand(
			    place(i), place(i + 1), side(i), side(i + 1), t->color.At(age(i)), t->color.At(age(i + 1)), Ribbon, !t->glow);
	}
	for (const Line* l : world.FindAll<Line>()) {
		if (!IsIn(*l, shownIn)) continue;
		Vec3 a = l->from ? l->from->Position() : l->start, b = l->to ? l->to->Position() : l->end;
		// A line without length has no direction to take its sides from.
		if (a != b)
			list.AddBand(a, b, list.Side(a, b - a, l->width), list.Side(b, b - a, l->width), l->color, l->endColor,
			    l->glow ? Beam : Ribbon, !l->glow);
	}
	// Stable, so that quads of equal depth keep the order they were gathered in.
	std::stable_sort(list.quads.begin(), list.quads.end(), [](auto& a, auto& b) { return a.distance > b.distance; });
	flats.clear();
	flats.reserve(list.quads.size() * 4);
	for (FlatQuad& q : list.quads) flats.insert(flats.end(), q.corners, q.corners + 4);
}

void RenderPasses::DrawFlats() {
	if (flats.empty()) return;
	size_t quads = flats.size() / 4;
	flatLayout.Use();
	flatCorners.Fill(flats.data(), flats.size() * sizeof(FlatCorner));
	flatLayout.Feed(0, flatCorners, 3, sizeof(FlatCorner), offsetof(FlatCorner, place));
	flatLayout.Feed(1, flatCorners, 3, sizeof(FlatCorner), offsetof(FlatCorner, at));
	flatLayout.Feed(2, flatCorners, 4, sizeof(FlatCorner), offsetof(FlatCorner, color), false, true);
	// The index pattern is the same for any quads, so it is written again only when there are more
	// than ever before, with room for twice as many.
	if (flatRoom < quads) {
		flatRoom = quads * 2;
		std::vector<uint32_t> indices;
		// Quad 1 gets 4, 5, 6 and 4, 6, 7: two triangles over its four corners.
		for (uint32_t q = 0; q < flatRoom; q++)
			for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(q * 4 + i);
		flatTriangles.Fill(indices.data(), indices.size() * 4, GL_ELEMENT_ARRAY_BUFFER, GL_STATIC_DRAW);
	}
	speck.Use();
	speck.Set("toScreen", toScreen);
	speck.Set("hole", silhouette && silhouette->Target() ? hole : Vec4(0));
	speck.Set("opening", SpecksOpening);
	glDisable(GL_CULL_FACE);
	// Depth isn't written, or a see-through quad could hide what is drawn after it.
	glDepthMask(GL_FALSE);
	glEnable(GL_BLEND);
	// The drawn colour is added as it is, and alpha says how much of the picture behind is taken
	// away; with alpha 0 a quad only adds light.
	glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
	glDrawElements(GL_TRIANGLES, int(quads) * 6, GL_UNSIGNED_INT, nullptr);
}
