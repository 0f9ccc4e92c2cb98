#include "engine/ui/UiPainter.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

#include "engine/core/Fingerprint.h"
#include "engine/render/Gpu.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/TextLayout.h"

static constexpr float WorthIt = 3000; // pixels that are spared by painting a thing in parts
static constexpr size_t MostCalls = 120; // that a software driver takes at a time; beyond, a picture costs it twice as much
static constexpr float WorthACall = 0.03f; // of the screen, painted by a program that does less
static constexpr Vec4 IsLetter{-1, 0, 0, 0}, IsPicture{-2, 0, 0, 0};

static constexpr const char* UiVertexShader = R"(
layout(location = 0) in vec4 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 box;
layout(location = 3) in vec4 color;
out vec2 at;
out vec4 paint;
flat out vec4 shape;
void main() {
	gl_Position = place;
	at = uv;
	paint = color;
	shape = box;
})";
/// One program for all, so that a graphics card draws neighbours of every kind with one call; only wide areas of plain colour
/// have their own. Where software draws, each kind has a program that does no more than it needs.
static constexpr const char* UiPixelShader = R"(
uniform sampler2D picture;
uniform sampler2D letters;
in vec2 at;
in mediump vec4 paint;
flat in vec4 shape;
out mediump vec4 pixel;

#ifdef SHAPES
float Cover() {
	vec2 d = abs(at) - shape.xy + shape.z;
	float away = length(max(d, 0.0)) + min(max(d.x, d.y), 0.0) - shape.z; // from the edge, inside below 0
	float width = max(fwidth(away), 0.0001);
	float t = clamp(0.5 - 0.5 * away / max(shape.w, 0.0001), 0.0, 1.0);
	float ring = shape.w < 0.0 ? abs(away - 0.5 * shape.w) + 0.5 * shape.w : away;
	return shape.w > 0.0 ? t * t * (3.0 - 2.0 * t) : clamp(0.5 - ring / width, 0.0, 1.0);
}
#endif
void main() {
	mediump vec4 seen = vec4(1.0);
#ifdef PICTURES
	mediump vec4 pictured = texture(picture, at);
	seen.a = texture(letters, at).r;
	seen = shape.x < -1.5 ? pictured : seen;
#endif
#ifdef SHAPES
	seen = shape.x < 0.0 ? seen : vec4(1.0, 1.0, 1.0, Cover());
#endif
	pixel = paint * seen;
})";

/// What lives on the graphics card.
struct UiGpu {
	std::unique_ptr<Gpu::Shader> shaders[4]; // by what they can do: shapes 1, pictures and letters 2
	Gpu::Buffer vertices, indices;
	Gpu::Layout layout;
	Gpu::TextureName letters;

	UiGpu() {
		glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, Font::AtlasSize, Font::AtlasSize);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
	}
	void UseShader(int skills) {
		auto& shader = shaders[skills];
		if (!shader) {
			std::string head = skills & UiPainter::Shapes ? "#define SHAPES\n" : "";
			if (skills & UiPainter::Pictures) head += "#define PICTURES\n";
			shader = std::make_unique<Gpu::Shader>("Interface", UiVertexShader, head + UiPixelShader);
		}
		shader->Use();
		shader->Set("picture", 0);
		shader->Set("letters", 1);
	}
};

UiPainter::UiPainter(World& world) : world_(world), font_(world.Get<Font>()) {}
UiPainter::~UiPainter() = default;

// ---- Painting

void UiPainter::Clear() {
	vertices_.clear();
	pieces_.clear();
	screen_ = world_.Get<Screen>().Size();
	generation_ = font_.Generation();
	icons_.Begin();
}
bool UiPainter::IsStale() const { return generation_ != font_.Generation() || icons_.IsStale(); }
void UiPainter::Begin(const UiPlace& place) {
	now_ = place;
	cuts_.clear();
	const Mat4& m = place.matrix;
	toClip_ = {m[0], m[1], m[3]};
	if (place.flat) {
		Vec4 perPixel{2 / screen_.x, 2 / screen_.y, 0, 0};
		toClip_ = {m[0] * perPixel, m[1] * perPixel, m[3] * perPixel + Vec4(-1, -1, 0, 1)};
		shownLow_ = glm::round(Vec2(place.clip)) * Vec2(perPixel) - 1.0f;
		shownHigh_ = glm::round(Vec2(place.clip.z, place.clip.w)) * Vec2(perPixel) - 1.0f;
	} else {
		for (Vec4& v : toClip_) v.z -= 1e-4f * v.w; // in front of the board that it is written on
	}
}

UiPainter::Side UiPainter::SideAt(Vec2 point, Vec2 normal) const {
	glm::mat3 toClip;
	for (int i = 0; i < 3; i++) toClip[i] = {toClip_[size_t(i)].x, toClip_[size_t(i)].y, toClip_[size_t(i)].w};
	return glm::transpose(glm::inverse(toClip)) * Vec3(normal, -glm::dot(normal, point));
}
void UiPainter::CutSide(Vec2 low, Vec2 high) {
	cuts_ = {{SideAt(low, {1, 0}), SideAt(low, {0, 1}), SideAt(high, {-1, 0}), SideAt(high, {0, -1})}};
}
void UiPainter::CutBand(Vec2 from, Vec2 across, float width) {
	cuts_ = {{SideAt(from, across), SideAt(from + across * width, -across)}};
}
void UiPainter::CutSector(Vec2 center, float from, float degrees) {
	cuts_.clear();
	for (float done = 0; done < degrees - 0.01f; done += 180) { // each part is convex
		float a = (from + done) * DegToRad, b = (from + std::min(done + 180, degrees)) * DegToRad; // clockwise from the top
		cuts_.push_back({SideAt(center, {std::cos(a), -std::sin(a)}), SideAt(center, {-std::cos(b), std::sin(b)})});
	}
	if (cuts_.empty()) CutSide(center, center);
}

/// A quad, and what is left of it when sides are cut off.
struct UiPainter::Polygon {
	static constexpr size_t Most = 16; // each side that is cut off adds one at most
	Vertex corners[Most];
	size_t count;

	Polygon(const Vertex* from, size_t size) : count(size) { std::copy_n(from, size, corners); }
	void Cut(const std::vector<Side>& sides) {
		for (const Side& side : sides) {
			Vertex whole[Most];
			size_t before = std::exchange(count, 0);
			std::copy_n(corners, before, whole);
			auto away = [&](const Vertex& v) { return side.x * v.place.x + side.y * v.place.y + side.z * v.place.w; };
			for (size_t i = 0; i < before; i++) {
				const Vertex &a = whole[i], &b = whole[(i + 1) % before];
				float da = away(a), db = away(b);
				if (da >= 0) corners[count++] = a;
				if ((da > 0 && db < 0) || (da < 0 && db > 0)) corners[count++] = Between(a, b, da / (da - db));
			}
		}
	}
	static Vertex Between(const Vertex& a, const Vertex& b, float t) {
		Vertex v{glm::mix(a.place, b.place, t), glm::mix(a.uv, b.uv, t), a.box, {}};
		for (int i = 0; i < 4; i++) v.color[i] = uint8_t(Lerp(float(a.color[i]), float(b.color[i]), t) + 0.5f);
		return v;
	}
};

/// A colour as it looks at this place, from 0 to 255.
Vec4 UiPainter::Shown(Color c) const {
	if (now_.wash.a > 0) c = Lerp(c, now_.wash.WithAlpha(c.a), now_.wash.a);
	Vec4 shown{c.r * now_.tint.r, c.g * now_.tint.g, c.b * now_.tint.b, c.a * now_.tint.a};
	return glm::clamp(shown, Vec4(0), Vec4(1)) * 255.0f + 0.5f;
}

/// Adds a piece that is like another one, with these corners.
void UiPainter::Store(std::vector<Piece>& pieces, Piece like, const Vertex* corners, size_t count) {
	if (count < 3) return;
	like.first = uint32_t(vertices_.size());
	like.count = uint32_t(count);
	pieces.push_back(like);
	vertices_.insert(vertices_.end(), corners, corners + count);
}

void UiPainter::Add(const Quad& q, Skills needs, PictureSource picture) {
	if (q.bottom.a <= 0 && q.top.a <= 0) return;
	Vec4 bottom = Shown(q.bottom), top = q.top == q.bottom ? bottom : Shown(q.top);
	auto corner = [&](Vec2 at, Vec2 uv, Vec4 c) {
		return Vertex{toClip_[0] * at.x + toClip_[1] * at.y + toClip_[2], uv, q.box,
		    {uint8_t(c.r), uint8_t(c.g), uint8_t(c.b), uint8_t(c.a)}};
	};
	Vertex corners[4] = {corner(q.low, q.uvLow, bottom), corner({q.low.x, q.high.y}, {q.uvLow.x, q.uvHigh.y}, top),
	    corner(q.high, q.uvHigh, top), corner({q.high.x, q.low.y}, {q.uvHigh.x, q.uvLow.y}, bottom)};
	Piece piece{picture, 0, 0, needs, now_.inScene, now_.flat};
	auto add = [&](const Vertex* from, size_t count) { Store(pieces_, piece, from, count); };
	Vec2 low(corners[0].place), high = low;
	for (const Vertex& v : corners) low = glm::min(low, Vec2(v.place)), high = glm::max(high, Vec2(v.place));
	bool isInside =
	    !now_.flat || (glm::all(glm::greaterThanEqual(low, shownLow_)) && glm::all(glm::lessThanEqual(high, shownHigh_)));
	if (isInside && cuts_.empty()) return add(corners, 4);
	if (now_.flat && (glm::any(glm::lessThanEqual(high, shownLow_)) || glm::any(glm::greaterThanEqual(low, shownHigh_)))) return;
	for (size_t i = 0; i < std::max<size_t>(cuts_.size(), 1); i++) {
		Polygon part(corners, 4);
		if (!cuts_.empty()) part.Cut(cuts_[i]);
		if (!isInside) part.Cut({{1, 0, -shownLow_.x}, {0, 1, -shownLow_.y}, {-1, 0, shownHigh_.x}, {0, -1, shownHigh_.y}});
		add(part.corners, part.count);
	}
}

/// Smooth edges cost many times what plain colour does: a large box is a frame with a plain middle.
void UiPainter::Box(Vec2 low, Vec2 high, const Shape& shape, Color top, Color bottom) {
	Vec2 half = (high - low) * 0.5f, middle = low + half;
	if (half.x <= 0 || half.y <= 0) return;
	float radius = std::min(shape.radius, std::min(half.x, half.y));
	Vec4 box{half, radius, shape.ring > 0 ? -shape.ring : shape.soft};
	auto add = [&](Vec2 from, Vec2 to, Skills needs) {
		if (to.x <= from.x || to.y <= from.y) return;
		Vec2 at = glm::clamp((Vec2(from.y, to.y) - low.y) / (half.y * 2), Vec2(0), Vec2(1));
		Add({from, to, from - middle, to - middle, Lerp(bottom, top, at.x), Lerp(bottom, top, at.y), box}, needs);
	};
	constexpr float Corner = 0.3f; // of the radius: so far a round corner reaches in
	float edge = shape.ring > 0 ? shape.ring + std::max(0.f, radius - shape.ring) * Corner : radius * Corner + shape.soft;
	Vec2 innerLow = low + edge + 1.0f, innerHigh = high - edge - 1.0f;
	Vec2 inner = (innerHigh - innerLow) * now_.pixels;
	low -= shape.soft + 1; // room for the smooth edge
	high += shape.soft + 1;
	bool isLevel = now_.flat && !now_.matrix[0].y;
	if (!isLevel || inner.x <= 0 || inner.y <= 0 || inner.x * inner.y < WorthIt) return add(low, high, Shapes);
	if (shape.ring <= 0) add(innerLow, innerHigh, Plain);
	add(low, {high.x, innerLow.y}, Shapes);
	add({low.x, innerLow.y}, {innerLow.x, innerHigh.y}, Shapes);
	add({innerHigh.x, innerLow.y}, {high.x, innerHigh.y}, Shapes);
	add({low.x, innerHigh.y}, high, Shapes);
}

void UiPainter::Picture(const Texture& picture, Vec2 low, Vec2 high, Vec2 uvLow, Vec2 uvHigh, Color color) {
	std::optional<Vec4> icon = icons_.Find(picture);
	if (icon) {
		Vec2 corner(*icon), size = Vec2(icon->z, icon->w) - corner;
		uvLow = corner + uvLow * size;
		uvHigh = corner + uvHigh * size;
	}
	Add({low, high, uvLow, uvHigh, color, color, IsPicture}, Pictures, icon ? nullptr : &picture);
}

// ---- Letters

/// Pixels a unit at which letters are drawn into the atlas. Scales that are put on by hand, as in a tween,
/// count only when they are large: else every frame of a punch would need new letters.
float UiPainter::LetterPixels() const {
	float real;
	if (now_.flat) {
		real = glm::length(Vec2(now_.matrix[0]));
	} else {
		Vec4 a = toClip_[2], b = a + toClip_[1];
		real = a.w > 0.01f && b.w > 0.01f ? std::abs(b.y / b.w - a.y / a.w) * screen_.y / 2 : 1;
	}
	float byHand = std::max(real, 1e-4f) / now_.pixels;
	return now_.pixels * std::pow(1.5f, std::round(std::log(byHand) / std::log(1.5f)));
}

void UiPainter::Letters(
    const TextLayout& text, Vec2 corner, float room, float align, Color color, float outline, Color outlineColor) {
	float pixels = LetterPixels();
	auto each = [&](auto&& visit) {
		for (const TextLayout::Line& line : text.lines)
			for (size_t i = line.first; i < line.end; i++) {
				const TextLayout::Letter& l = text.letters[i];
				Vec2 at{corner.x + (room - line.width * text.scale) * align + l.place.x * text.scale,
				    corner.y - l.place.y * text.scale};
				visit(l, at);
			}
	};
	if (outline > 0) // all rims first, so that none covers a neighbour
		each([&](const TextLayout::Letter& l, Vec2 at) {
			if (l.sprite >= 0) return;
			AddLetter(font_.Get(l.code, l.size * text.scale * pixels, l.bold, outline * pixels), at, 1 / pixels,
			    outlineColor.WithAlpha(outlineColor.a * color.a));
		});
	each([&](const TextLayout::Letter& l, Vec2 at) {
		if (l.sprite >= 0) {
			float side = l.width * text.scale;
			const Texture& icon = TextureOrStandIn(world_, Asset<Texture>(text.sprites[size_t(l.sprite)]));
			Picture(icon, at, at + side, {0, 1}, {1, 0}, Color{1, 1, 1, color.a});
			return;
		}
		Color own = l.colored ? l.color.WithAlpha(l.color.a * color.a) : color;
		AddLetter(font_.Get(l.code, l.size * text.scale * pixels, l.bold, 0), at, 1 / pixels, own);
	});
}

void UiPainter::AddLetter(const Font::Glyph& g, Vec2 start, float perPixel, Color color) {
	if (!g.size.x) return;
	Vec2 low = start + g.offset * perPixel, size = Vec2(g.size) * perPixel;
	const Mat4& m = now_.matrix;
	if (now_.flat && !m[0].y && !m[1].x && std::abs(m[0].x * perPixel - 1) < 0.001f) { // unscaled: exactly on the pixels
		Vec2 scale{m[0].x, m[1].y}, origin{m[3]};
		low = (glm::round(low * scale + origin) - origin) / scale;
	}
	constexpr float Atlas = Font::AtlasSize;
	Vec2 uvLow = Vec2(g.at.x, g.at.y + g.size.y) / Atlas, uvHigh = Vec2(g.at.x + g.size.x, g.at.y) / Atlas;
	Add({low, low + size, uvLow, uvHigh, color, color, IsLetter}, Pictures);
}

// ---- Drawing

void UiPainter::UploadLetters(Int2 rows) {
	if (rows.x == rows.y) return;
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, gpu_->letters);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
	glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.x, Font::AtlasSize, rows.y - rows.x, GL_RED, GL_UNSIGNED_BYTE,
	    &font_.Pixels()[size_t(rows.x) * Font::AtlasSize]);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

/// The part of the screen that a flat piece takes, in pixels.
ScreenBox UiPainter::BoxOf(const Piece& piece) const {
	Vec2 low(1e9f), high(-1e9f);
	for (size_t i = piece.first; i < piece.first + piece.count; i++)
		low = glm::min(low, Vec2(vertices_[i].place)), high = glm::max(high, Vec2(vertices_[i].place));
	return {(low + 1.0f) * screen_ / 2.0f, (high + 1.0f) * screen_ / 2.0f};
}
/// A level rectangle of plain colour.
bool UiPainter::IsLevel(const Piece& piece) const {
	if (!piece.isFlat || piece.needs != Plain || piece.count != 4) return false;
	const Vertex* corners = &vertices_[piece.first];
	for (size_t i = 0; i < 4; i++) {
		Vec4 side = corners[(i + 1) % 4].place - corners[i].place;
		if (side.x != 0 && side.y != 0) return false;
	}
	return true;
}
bool UiPainter::IsOpaque(const Piece& piece) const {
	return std::all_of(&vertices_[piece.first], &vertices_[piece.first] + piece.count, [](auto& v) { return v.color[3] == 255; });
}
bool UiPainter::HasOneColor(const Piece& piece) const {
	const Vertex* first = &vertices_[piece.first];
	return std::all_of(first, first + piece.count, [&](auto& v) { return !std::memcmp(v.color, first->color, 4); });
}
/// What two layers of colour look like as one. Both have one colour all over.
void UiPainter::Darken(std::span<const Piece> upper, const Piece& lower) {
	const uint8_t* below = vertices_[lower.first].color;
	for (const Piece& piece : upper)
		for (Vertex& v : std::span(&vertices_[piece.first], piece.count)) {
			float above = float(v.color[3]) / 255, rest = float(below[3]) / 255 * (1 - above), sum = above + rest;
			for (int i = 0; i < 3; i++)
				v.color[i] = uint8_t((float(v.color[i]) * above + float(below[i]) * rest) / std::max(sum, 0.001f) + 0.5f);
			v.color[3] = uint8_t(sum * 255 + 0.5f);
		}
}

/// Leaves of the pieces from `first` on only what lies outside an area, where that spares much.
void UiPainter::CutOut(std::vector<Piece>& pieces, size_t first, const ScreenBox& hidden) {
	Vec2 low = hidden.low * 2.0f / screen_ - 1.0f, high = hidden.high * 2.0f / screen_ - 1.0f;
	const std::vector<Side> around[] = {{{0, -1, low.y}}, {{0, 1, -high.y}}, {{0, 1, -low.y}, {0, -1, high.y}, {-1, 0, low.x}},
	    {{0, 1, -low.y}, {0, -1, high.y}, {1, 0, -high.x}}};
	for (size_t i = pieces.size(); i-- > first;) {
		Piece piece = pieces[i];
		if (hidden.In(BoxOf(piece)).Area() < WorthIt || piece.count + std::size(around[2]) > Polygon::Most) continue;
		pieces.erase(pieces.begin() + long(i));
		for (const std::vector<Side>& sides : around) {
			Polygon part(&vertices_[piece.first], piece.count);
			part.Cut(sides);
			Store(pieces, piece, part.corners, part.count);
		}
	}
}

/// Nothing is painted where something opaque will cover it, and layers of darkness that lie on one another become one.
void UiPainter::CutHidden() {
	std::vector<ScreenBox> covers; // whole pixels
	std::vector<Piece> shown; // topmost first
	struct {
		ScreenBox box{Vec2(0), Vec2(0)};
		size_t first = 0, count = 0; // of its pieces
	} veil; // the last one under which nothing was shown yet
	for (size_t i = pieces_.size(); i-- > 0;) {
		const Piece& piece = pieces_[i];
		ScreenBox box = BoxOf(piece);
		if (piece.isFlat && std::ranges::any_of(covers, [&](const ScreenBox& c) { return c.Holds(box); })) continue;
		bool isLevel = IsLevel(piece), isOpaque = isLevel && IsOpaque(piece), isVeil = isLevel && !isOpaque && HasOneColor(piece);
		if (isVeil && veil.count && box.low == veil.box.low && box.high == veil.box.high) {
			Darken(std::span(shown).subspan(veil.first, veil.count), piece);
			continue;
		}
		size_t first = shown.size();
		shown.push_back(piece);
		if (piece.isFlat && box.Area() >= WorthIt)
			for (const ScreenBox& cover : covers) CutOut(shown, first, cover);
		if (isOpaque) covers.push_back({glm::ceil(box.low), glm::floor(box.high)});
		if (isVeil && (!veil.count || box.Area() > veil.box.Area()))
			veil = {box, first, shown.size() - first};
		else if (!piece.isFlat || box.In(veil.box).Area() > 0)
			veil.count = 0;
	}
	pieces_.assign(shown.rbegin(), shown.rend());
	auto largest = std::ranges::max_element(covers, {}, &ScreenBox::Area);
	hidden_ = largest == covers.end() ? Vec4(0) : Vec4(largest->low, largest->high);
}

void UiPainter::Finish() {
	CutHidden();
	indices_.clear();
	for (bool inScene : {false, true}) {
		size_t first = indices_.size();
		if (!world_.Get<Renderer>().IsSoftware()) {
			Join(inScene, WorthACall, false);
			continue;
		}
		Join(inScene, 0, true);
		if (batches_[inScene].size() <= MostCalls) continue;
		indices_.resize(first);
		Join(inScene, WorthACall / 3, true);
	}
	fresh_ = true;
}

/// Pieces that take at least that share of the screen are drawn by a program that does no more than they need, smaller ones with
/// their neighbours. For a graphics card only plain colour is worth a program.
void UiPainter::Join(bool inScene, float least, bool isSoftware) {
	float wide = least * screen_.x * screen_.y;
	auto& batches = batches_[inScene];
	batches.clear();
	for (const Piece& p : pieces_) {
		if (p.inScene != inScene) continue;
		bool goesOn = !isSoftware && !batches.empty() && batches.back().needs == Plain;
		bool isOwn = isSoftware ? !p.isFlat || BoxOf(p).Area() >= wide
		                        : p.needs == Plain && p.isFlat && (goesOn || BoxOf(p).Area() >= wide);
		Skills needs = isOwn ? p.needs : All;
		bool fits = !batches.empty() && batches.back().needs == needs &&
		    (!p.picture || !batches.back().picture || p.picture == batches.back().picture);
		if (!fits) batches.push_back({{}, needs, indices_.size(), 0});
		auto& batch = batches.back();
		if (p.picture) batch.picture = p.picture;
		for (uint32_t i = 2; i < p.count; i++) indices_.insert(indices_.end(), {p.first, p.first + i - 1, p.first + i});
		batch.count = indices_.size() - batch.first;
	}
}

uint64_t UiPainter::LookInScene() const {
	Fingerprint all;
	for (const Piece& p : pieces_)
		if (p.inScene)
			all << p.picture.value_or(nullptr)
			    << std::string_view(reinterpret_cast<const char*>(&vertices_[p.first]), p.count * sizeof(Vertex));
	return all;
}

/// Hands over what was painted since the last time.
void UiPainter::Upload() {
	if (!gpu_ || gpu_->letters.IsLost()) {
		bool wasThere = gpu_ != nullptr;
		gpu_ = std::make_unique<UiGpu>();
		bool isSoftware = world_.Get<Renderer>().IsSoftware();
		for (int skills : {Plain, Shapes, Pictures, All}) // all that it will need, before anybody plays
			if (skills == Plain || skills == All || isSoftware) gpu_->UseShader(skills);
		constexpr size_t Stride = sizeof(Vertex);
		gpu_->layout.Feed(0, gpu_->vertices, 4, Stride, offsetof(Vertex, place));
		gpu_->layout.Feed(1, gpu_->vertices, 2, Stride, offsetof(Vertex, uv));
		gpu_->layout.Feed(2, gpu_->vertices, 4, Stride, offsetof(Vertex, box));
		gpu_->layout.Feed(3, gpu_->vertices, 4, Stride, offsetof(Vertex, color), false, true);
		if (wasThere && !font_.Pixels().empty()) UploadLetters({0, Font::AtlasSize});
		fresh_ = true;
	}
	gpu_->layout.Use();
	if (!std::exchange(fresh_, false)) return;
	gpu_->vertices.Fill(vertices_.data(), vertices_.size() * sizeof(Vertex));
	gpu_->indices.Fill(indices_.data(), indices_.size() * sizeof(uint32_t), GL_ELEMENT_ARRAY_BUFFER);
	UploadLetters(font_.TakeChangedRows());
}

void UiPainter::Draw(bool inScene) {
	if (batches_[inScene].empty()) return;
	Upload();
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu_->indices.Name());
	glActiveTexture(GL_TEXTURE1);
	glBindTexture(GL_TEXTURE_2D, gpu_->letters);
	glActiveTexture(GL_TEXTURE0);
	unsigned icons = icons_.Name();
	for (const Batch& b : batches_[inScene]) {
		gpu_->UseShader(b.needs);
		const Texture* own = b.picture.value_or(nullptr);
		glBindTexture(GL_TEXTURE_2D, own ? own->Name() : icons);
		for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) // else the lower edge shines in above the upper one
			glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
		glDrawElements(GL_TRIANGLES, int(b.count), GL_UNSIGNED_INT, reinterpret_cast<const void*>(b.first * sizeof(uint32_t)));
	}
	glBindVertexArray(0);
}
