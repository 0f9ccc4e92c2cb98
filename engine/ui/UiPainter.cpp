#include "engine/ui/UiPainter.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Gpu.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/ui/TextLayout.h"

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
static constexpr const char* TexturedPixelShader = R"(
uniform sampler2D picture;
uniform sampler2D letters;
in vec2 at;
in vec4 paint;
flat in vec4 shape;
out vec4 pixel;
void main() {
	vec4 seen = texture(picture, at);
	float letter = texture(letters, at).r;
	pixel = paint * (shape.x < -1.5 ? seen : vec4(1.0, 1.0, 1.0, letter));
})";
static constexpr const char* RoundedPixelShader = R"(
in vec2 at;
in vec4 paint;
flat in vec4 shape;
out vec4 pixel;
void main() {
	vec2 d = abs(at) - shape.xy + shape.z;
	float away = length(max(d, 0.0)) + min(max(d.x, d.y), 0.0) - shape.z; // from the edge, inside below 0
	float width = max(fwidth(away), 0.0001), cover;
	if (shape.w > 0.0) {
		float t = clamp(0.5 - 0.5 * away / shape.w, 0.0, 1.0);
		cover = t * t * (3.0 - 2.0 * t);
	} else {
		if (shape.w < 0.0) away = abs(away - 0.5 * shape.w) + 0.5 * shape.w; // a ring
		cover = clamp(0.5 - away / width, 0.0, 1.0);
	}
	pixel = vec4(paint.rgb, paint.a * cover);
})";
static constexpr const char* PlainPixelShader = R"(
in vec4 paint;
out vec4 pixel;
void main() { pixel = paint; })";

/// What lives on the graphics card.
struct UiGpu {
	Gpu::Shader shaders[3]{{"plain interface", UiVertexShader, PlainPixelShader},
	    {"rounded interface", UiVertexShader, RoundedPixelShader},
	    {"interface with pictures", UiVertexShader, TexturedPixelShader}};
	Gpu::Buffer vertices, indices;
	Gpu::Layout layout;
	unsigned letters = 0;

	UiGpu() {
		glGenTextures(1, &letters);
		glBindTexture(GL_TEXTURE_2D, letters);
		glTexStorage2D(GL_TEXTURE_2D, 1, GL_R8, Font::AtlasSize, Font::AtlasSize);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
		glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
	}
	~UiGpu() {
		if (Gpu::IsUp()) glDeleteTextures(1, &letters);
	}
};

UiPainter::UiPainter(World& world) : world_(world), font_(world.Get<Font>()) {}
UiPainter::~UiPainter() = default;

// ---- Painting

void UiPainter::Clear() {
	vertices_.clear();
	indices_.clear();
	batches_.clear();
	screen_ = world_.Get<Screen>().Size();
	generation_ = font_.Generation();
	fresh_ = true;
}
bool UiPainter::LostLetters() const { return generation_ != font_.Generation(); }
void UiPainter::Begin(const UiPlace& place) {
	now_ = place;
	cuts_.clear();
}

Vec4 UiPainter::ToClip(Vec2 p) const {
	Vec4 v = now_.matrix[0] * p.x + now_.matrix[1] * p.y + now_.matrix[3];
	if (now_.flat) return {v.x * 2 / screen_.x - 1, v.y * 2 / screen_.y - 1, 0, 1};
	v.z -= 1e-4f * v.w; // in front of the board that it is written on
	return v;
}

void UiPainter::CutSide(Vec2 low, Vec2 high) { cuts_ = {{{low, {1, 0}}, {low, {0, 1}}, {high, {-1, 0}}, {high, {0, -1}}}}; }
void UiPainter::CutBand(Vec2 from, Vec2 across, float width) { cuts_ = {{{from, across}, {from + across * width, -across}}}; }
void UiPainter::CutSector(Vec2 center, float from, float degrees) {
	cuts_.clear();
	for (float done = 0; done < degrees - 0.01f; done += 180) { // each part is convex
		float a = (from + done) * DegToRad, b = (from + std::min(done + 180, degrees)) * DegToRad; // clockwise from the top
		cuts_.push_back({{center, {std::cos(a), -std::sin(a)}}, {center, {-std::cos(b), std::sin(b)}}});
	}
	if (cuts_.empty()) CutSide(center, center);
}

void UiPainter::Add(const Quad& quad, Kind kind, const Texture* picture) {
	if (quad.bottom.a <= 0 && quad.top.a <= 0) return;
	bool same = !batches_.empty() && batches_.back().kind == kind && batches_.back().clip == now_.clip &&
	    batches_.back().inScene == now_.inScene && (!picture || !batches_.back().picture || picture == batches_.back().picture);
	if (!same) batches_.push_back({picture, now_.clip, now_.inScene, kind, 0});
	if (picture) batches_.back().picture = picture;
	if (cuts_.empty()) AddPart(quad, {});
	for (auto& sides : cuts_) AddPart(quad, sides);
	batches_.back().end = indices_.size();
}

/// A colour as it looks at this place, from 0 to 255.
Vec4 UiPainter::Shown(Color c) const {
	if (now_.wash.a > 0) c = Lerp(c, now_.wash.WithAlpha(c.a), now_.wash.a);
	Vec4 shown{c.r * now_.tint.r, c.g * now_.tint.g, c.b * now_.tint.b, c.a * now_.tint.a};
	return glm::clamp(shown, Vec4(0), Vec4(1)) * 255.0f + 0.5f;
}

void UiPainter::AddPart(const Quad& q, const std::vector<Side>& sides) {
	Vec2 points[12] = {q.low, {q.low.x, q.high.y}, q.high, {q.high.x, q.low.y}}, kept[12];
	size_t count = 4;
	for (const Side& side : sides) {
		size_t n = 0;
		for (size_t i = 0; i < count; i++) {
			Vec2 a = points[i], b = points[(i + 1) % count];
			float da = glm::dot(a - side.point, side.normal), db = glm::dot(b - side.point, side.normal);
			if (da >= 0) kept[n++] = a;
			if ((da > 0 && db < 0) || (da < 0 && db > 0)) kept[n++] = a + (b - a) * (da / (da - db));
		}
		std::copy_n(kept, n, points);
		count = n;
	}
	if (count < 3) return;
	auto first = uint32_t(vertices_.size());
	Vec2 perUnit = 1.0f / glm::max(q.high - q.low, Vec2(1e-6f)), uv = q.uvHigh - q.uvLow;
	Vec4 bottom = Shown(q.bottom), rise = q.top == q.bottom ? Vec4(0) : Shown(q.top) - bottom;
	for (size_t i = 0; i < count; i++) {
		Vec2 t = (points[i] - q.low) * perUnit;
		Vec4 c = bottom + rise * t.y;
		vertices_.push_back(
		    {ToClip(points[i]), q.uvLow + uv * t, q.box, {uint8_t(c.r), uint8_t(c.g), uint8_t(c.b), uint8_t(c.a)}});
	}
	for (uint32_t i = 2; i < count; i++) indices_.insert(indices_.end(), {first, first + i - 1, first + i});
}

/// Smooth edges cost many times what plain colour does: a large box is a frame with a plain middle.
void UiPainter::Box(Vec2 low, Vec2 high, const Shape& shape, Color top, Color bottom, Vec2 coveredLow, Vec2 coveredHigh) {
	Vec2 half = (high - low) * 0.5f, middle = low + half;
	if (half.x <= 0 || half.y <= 0) return;
	float radius = std::min(shape.radius, std::min(half.x, half.y));
	Vec4 box{half, radius, shape.ring > 0 ? -shape.ring : shape.soft};
	auto add = [&](Vec2 from, Vec2 to, bool plain) {
		if (to.x <= from.x || to.y <= from.y) return;
		Vec2 at = glm::clamp((Vec2(from.y, to.y) - low.y) / (half.y * 2), Vec2(0), Vec2(1));
		Add({from, to, from - middle, to - middle, Lerp(bottom, top, at.x), Lerp(bottom, top, at.y), box},
		    plain ? Plain : Rounded);
	};
	constexpr float Corner = 0.3f; // of the radius: so far a round corner reaches in
	float edge = shape.ring > 0 ? shape.ring + std::max(0.f, radius - shape.ring) * Corner : radius * Corner + shape.soft;
	Vec2 innerLow = low + edge + 1.0f, innerHigh = high - edge - 1.0f;
	bool isCovered = coveredHigh.x > coveredLow.x && coveredHigh.y > coveredLow.y;
	if (isCovered) innerLow = glm::max(coveredLow, low), innerHigh = glm::min(coveredHigh, high);
	Vec2 inner = (innerHigh - innerLow) * now_.pixels;
	low -= shape.soft + 1; // room for the smooth edge
	high += shape.soft + 1;
	constexpr float WorthIt = 3000; // pixels
	bool isLevel = now_.flat && !now_.matrix[0].y;
	if (!isLevel || inner.x <= 0 || inner.y <= 0 || inner.x * inner.y < WorthIt) return add(low, high, false);
	if (!isCovered && shape.ring <= 0) add(innerLow, innerHigh, true);
	add(low, {high.x, innerLow.y}, false);
	add({low.x, innerLow.y}, {innerLow.x, innerHigh.y}, false);
	add({innerHigh.x, innerLow.y}, {high.x, innerHigh.y}, false);
	add({low.x, innerHigh.y}, high, false);
}

void UiPainter::Picture(const Texture& picture, Vec2 low, Vec2 high, Vec2 uvLow, Vec2 uvHigh, Color color) {
	Add({low, high, uvLow, uvHigh, color, color, IsPicture}, Textured, &picture);
}

// ---- Letters

/// Pixels a unit at which letters are drawn into the atlas. Scales that are put on by hand, as in a tween,
/// count only when they are large: else every frame of a punch would need new letters.
float UiPainter::LetterPixels() const {
	float real;
	if (now_.flat) {
		real = glm::length(Vec2(now_.matrix[0]));
	} else {
		Vec4 a = ToClip({0, 0}), b = ToClip({0, 1});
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
	Add({low, low + size, uvLow, uvHigh, color, color, IsLetter}, Textured);
}

// ---- Drawing

void UiPainter::UploadLetters() {
	Int2 rows = font_.TakeChangedRows();
	if (rows.x == rows.y) return;
	glActiveTexture(GL_TEXTURE0);
	glBindTexture(GL_TEXTURE_2D, gpu_->letters);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
	glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.x, Font::AtlasSize, rows.y - rows.x, GL_RED, GL_UNSIGNED_BYTE,
	    &font_.Pixels()[size_t(rows.x) * Font::AtlasSize]);
	glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
}

void UiPainter::Draw(bool inScene) {
	if (std::none_of(batches_.begin(), batches_.end(), [&](auto& b) { return b.inScene == inScene; })) return;
	if (!gpu_) {
		gpu_ = std::make_unique<UiGpu>();
		constexpr size_t Stride = sizeof(Vertex);
		gpu_->layout.Feed(0, gpu_->vertices, 4, Stride, offsetof(Vertex, place));
		gpu_->layout.Feed(1, gpu_->vertices, 2, Stride, offsetof(Vertex, uv));
		gpu_->layout.Feed(2, gpu_->vertices, 4, Stride, offsetof(Vertex, box));
		gpu_->layout.Feed(3, gpu_->vertices, 4, Stride, offsetof(Vertex, color), false, true);
	}
	gpu_->layout.Use();
	if (fresh_) {
		gpu_->vertices.Fill(vertices_.data(), vertices_.size() * sizeof(Vertex));
		gpu_->indices.Fill(indices_.data(), indices_.size() * sizeof(uint32_t), GL_ELEMENT_ARRAY_BUFFER);
		fresh_ = false;
	}
	UploadLetters();
	glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu_->indices.Name());
	gpu_->shaders[Textured].Use();
	gpu_->shaders[Textured].Set("picture", 0);
	gpu_->shaders[Textured].Set("letters", 1);
	glActiveTexture(GL_TEXTURE1);
	glBindTexture(GL_TEXTURE_2D, gpu_->letters);
	glActiveTexture(GL_TEXTURE0);
	glEnable(GL_SCISSOR_TEST);
	size_t from = 0;
	Kind kind = Textured;
	for (const Batch& b : batches_) {
		size_t first = std::exchange(from, b.end);
		if (b.inScene != inScene) continue;
		if (b.kind != std::exchange(kind, b.kind)) gpu_->shaders[kind].Use();
		glBindTexture(GL_TEXTURE_2D, b.picture ? b.picture->Name() : gpu_->letters);
		for (unsigned side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) // else the lower edge shines in above the upper one
			glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
		Vec4 c = glm::round(b.clip);
		glScissor(int(c.x), int(c.y), std::max(0, int(c.z - c.x)), std::max(0, int(c.w - c.y)));
		glDrawElements(
		    GL_TRIANGLES, int(b.end - first), GL_UNSIGNED_INT, reinterpret_cast<const void*>(first * sizeof(uint32_t)));
	}
	glDisable(GL_SCISSOR_TEST);
	glBindVertexArray(0);
}
