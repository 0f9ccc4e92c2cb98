/*
 * Turns images and texts into calls on a UiPainter. An Image shows a model's view, a texture made
 * at run time or a loaded picture, in that order, and paints a plain shape when it has none. A
 * Text paints from a layout that Laid keeps until something it depends on changes; measuring,
 * fitting and caret positions use the same layout. Look condenses what Paint reads into one
 * number, so a new member that alters the painting has to be added there too.
 */
#include "engine/ui/Graphic.h"

#include <cmath>

#include "engine/core/Fingerprint.h"
#include "engine/render/ModelView.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/UiPainter.h"

REGISTER_COMPONENT(Graphic)
REGISTER_COMPONENT(Image)
REGISTER_COMPONENT(Text)

Tween& Graphic::FadeTo(float alpha, float seconds) { return ColorTo(color.WithAlpha(alpha), seconds); }
Tween& Graphic::ColorTo(Color to, float seconds) {
	return world->tweens.To(this, color, to, seconds, [this](Color c) { color = c; }).Real();
}

// ---- Image

void Image::SetPicture(const std::string& path, bool nativeSize, std::function<void()> done) {
	// Each call takes a new number, and the callback compares it with the latest: an answer that
	// comes after a newer request changes nothing and does not call `done`.
	int request = ++request_;
	if (path.empty()) {
		picture = {};
		made_ = nullptr;
		if (done) done();
		return;
	}
	// Until the file is there, one transparent pixel hides both the old picture and the plain
	// shape.
	if (!world->assets.IsLoaded<Texture>(path)) made_ = std::make_shared<Texture>(Int2(1), std::vector<uint8_t>(4)); // clear
	world->assets.LoadLater<Texture>(
	    path, [self = Ref<Image>(this), request, path, nativeSize, done = std::move(done)](Texture*) {
		    if (!self || self->request_ != request) return;
		    self->picture = path;
		    // Must come before SetNativeSize, because Shown prefers `made_` and would report the
		    // size of the clear pixel.
		    self->made_ = nullptr;
		    if (nativeSize) self->SetNativeSize();
		    if (done) done();
	    });
}
void Image::SetTexture(std::shared_ptr<Texture> made) {
	// Voids a load that is still under way, which would otherwise replace this texture.
	request_++;
	made_ = std::move(made);
}
const Texture* Image::Shown() const {
	if (auto* m = model ? model->GetComponent<ModelView>() : nullptr) return &m->Picture();
	if (made_) return made_.get();
	return picture.Named() ? &TextureOrStandIn(*world, picture) : nullptr;
}
void Image::SetNativeSize() {
	if (const Texture* t = Shown()) Rect::Of(*object).SetSize(t->Size());
}
Tween& Image::FillTo(float part, float seconds) {
	return world->tweens.To(this, fill, part, seconds, [this](float f) { fill = f; }).Real();
}

// The request number counts as well as the texture's address, since a new texture can get the
// address of a freed one. Gleam is 0 between two sweeps, so the number rests then.
uint64_t Image::Look() const {
	return Fingerprint(uint64_t(request_)) << color << Shown() << picture.Path() << slice << sliceScale << preserveAspect
	                                       << radius << edge << edgeColor << lip << shade << shadow << shadowOffset << shadowColor
	                                       << fillKind << fill << fillReversed << fillStart << Gleam();
}

static Color Darker(Color c, float by) { return {c.r * (1 - by), c.g * (1 - by), c.b * (1 - by), c.a}; }

void Image::Paint(UiPainter& painter) const {
	Rect* rect = GetRect();
	Vec2 low = rect->LowerLeft(), size = rect->Size(), high = low + size;
	const Texture* t = Shown();
	// The shadow takes the whole rectangle whatever `fill` is, and fades with the image: 0.35 at
	// an alpha of 0.5 becomes 0.175.
	if (shadow > 0) {
		UiPainter::Shape soft{radius + shadow / 2, shadow, 0};
		Color c = shadowColor.WithAlpha(shadowColor.a * color.a);
		painter.Box(low + shadowOffset, high + shadowOffset, soft, c, c);
	}
	float part = Clamp01(fill);
	if (fillKind == FillKind::Radial) {
		// Reversed, the sector ends at `fillStart` instead of beginning there: a quarter from 0
		// runs from -90 to 0.
		painter.CutSector((low + high) * 0.5f, fillReversed ? fillStart - part * 360 : fillStart, part * 360);
	} else if (fillKind != FillKind::None) {
		int along = fillKind == FillKind::Vertical;
		// The piece that stays visible. Of a bar from 0 to 200, a quarter is 0 to 50, or 150 to
		// 200 when reversed.
		Vec2 from = low, to = high;
		(fillReversed ? from : to)[along] = fillReversed ? high[along] - size[along] * part : low[along] + size[along] * part;
		painter.CutSide(from, to);
		// The least length at which the shape keeps its round ends. A bar of 200 by 20 with radius
		// 10 gets 20: filled to 50, the shape itself is 50 long; filled to 10, it is drawn 20 long
		// and the cut shows half. For a picture it is the full length, so pictures are cut but
		// never squeezed.
		float round = t ? size[along] : std::min(size[along], std::min(radius * 2, size[1 - along])); // a bar's end is round too
		if (to[along] - from[along] > round)
			low = from, high = to;
		else
			(fillReversed ? low : high)[along] = fillReversed ? high[along] - round : low[along] + round;
	}
	if (t)
		PaintPicture(painter, *t, low, high);
	else
		PaintShape(painter, low, high);
}

void Image::PaintShape(UiPainter& painter, Vec2 low, Vec2 high) const {
	Color top = color, bottom = Darker(color, shade);
	if (lip > 0) {
		Color rim = Darker(color, 0.28f);
		// The rim fills the whole box, and the face starts `lip` higher, which leaves the rim
		// visible at the bottom.
		painter.Box(low, high, {radius, 0, 0}, rim, rim);
		painter.Box({low.x, low.y + lip}, high, {radius, 0, 0}, top, bottom);
	} else {
		painter.Box(low, high, {radius, 0, 0}, top, bottom);
	}
	Color line = edgeColor.WithAlpha(edgeColor.a * color.a);
	if (edge > 0) painter.Box(low, high, {radius, 0, edge}, line, line);
	if (fillKind == FillKind::None && Gleam() > 0) PaintGleam(painter, low + edge, high - edge);
}

float Image::Gleam() const {
	constexpr float SweepTime = 0.6f; // s
	if (gleamEvery <= 0) return 0;
	// With a gleam every 3 s, 6.3 s is 0.3 s into the sweep and gives 0.5; 6.9 s gives 1.5, past
	// its end, so 0.
	float part = float(std::fmod(unscaledTime.value_or(world->time.now), double(gleamEvery))) / SweepTime;
	return part < 1 ? part : 0;
}
void Image::PaintGleam(UiPainter& painter, Vec2 low, Vec2 high) const {
	constexpr Vec2 Across{0.92f, -0.39f}; // the band leans to the right
	constexpr float Width = 44; // units
	// The box's extent along the band's direction plus the band itself: 200 by 100 gives 184 + 39
	// + 44 = 267. The band starts 44 before the upper left corner and ends at 223, just past the
	// lower right one.
	float way = glm::dot(high - low, glm::abs(Across)) + Width;
	painter.CutBand(Vec2(low.x, high.y) + Across * (way * Gleam() - Width), Across, Width);
	Color light{1, 1, 1, 0.45f * color.a};
	painter.Box(low, high, {std::max(0.f, radius - edge), 0, 0}, light, light);
}

void Image::PaintPicture(UiPainter& painter, const Texture& t, Vec2 low, Vec2 high) const {
	Vec2 real = t.Size(), size = high - low;
	if (slice == Vec4(0, 0, 0, 0)) {
		if (preserveAspect) {
			// The smaller ratio wins: 100 by 50 in 200 by 200 becomes 200 by 100, moved up by 50
			// to the middle.
			Vec2 inside = real * std::min(size.x / real.x, size.y / real.y);
			low += (size - inside) * 0.5f;
			high = low + inside;
		}
		return painter.Picture(t, low, high, {0, 1}, {1, 0}, color);
	}
	Vec4 s = slice * sliceScale; // squeezed when the rectangle is smaller than its edges
	// Edges of 30 and 30 in a width of 40 shrink by two thirds to 20 each, and the middle
	// vanishes. The 0.01 avoids a division by zero when a direction has no edges.
	float wide = std::min(1.f, size.x / std::max(s.x + s.z, 0.01f)), tall = std::min(1.f, size.y / std::max(s.y + s.w, 0.01f));
	float x[] = {low.x, low.x + s.x * wide, high.x - s.z * wide, high.x}, u[] = {0, slice.x / real.x, 1 - slice.z / real.x, 1};
	// Positions run upwards but v runs downwards, so the bottom edge comes first, with v from 1.
	// The v values use unscaled pixels: `sliceScale` changes only the size on the canvas.
	float y[] = {low.y, low.y + s.w * tall, high.y - s.y * tall, high.y}, v[] = {1, 1 - slice.w / real.y, slice.y / real.y, 0};
	// A clear middle is left out, as are pieces without width or height.
	bool isFrame = t.IsClear(Int2(slice), Int2(real) - Int2(slice.z, slice.w));
	for (int i = 0; i < 3; i++)
		for (int j = 0; j < 3; j++)
			if (x[i + 1] > x[i] && y[j + 1] > y[j] && !(isFrame && i == 1 && j == 1))
				painter.Picture(t, {x[i], y[j]}, {x[i + 1], y[j + 1]}, {u[i], v[j]}, {u[i + 1], v[j + 1]}, color);
}

// ---- Text

void Text::SetNumber(float number) {
	char shown[32];
	std::snprintf(shown, sizeof shown, number == std::round(number) ? "%.0f" : "%.1f", double(number));
	text = shown;
}
std::string Text::Plain() const { return tags ? WithoutTags(text) : text; }

TextLayout Text::LayOut(float width) const {
	return TextLayout(world->Get<Font>(), text, {size, width, lineSpacing, bold, tags});
}
Vec2 Text::Measure(float width) const { return LayOut(width).size; }

/// The text set for the rectangle as it is; kept until one of them changes.
const TextLayout& Text::Laid() const {
	Vec2 room = GetRect()->Size();
	// Everything that the layout depends on belongs in here, or an outdated one is returned.
	// Colour, alignment and outline are absent because they need no new layout.
	uint64_t now = Fingerprint() << text << size << minSize << wrap << bold << tags << fit << lineSpacing << room;
	if (laid_ && now == laidFor_) return *laid_;
	laidFor_ = now;
	// With Both the rectangle takes its width from the text, so it cannot also tell where lines
	// break.
	bool breaks = wrap && fit != TextFit::Both;
	auto laid = std::make_shared<TextLayout>(LayOut(breaks ? room.x : 0));
	auto fits = [&](const TextLayout& t, float scale) {
		return t.size.x * scale <= room.x + 0.1f && t.size.y * scale <= room.y + 0.1f;
	};
	if (fit == TextFit::Shrink && !fits(*laid, 1)) {
		// Size 32 and `minSize` 16 search between 0.5 and 1; six halvings leave a step below 0.01.
		// Lines are laid out at full size and scaled afterwards, so at 0.5 a room of 200 allows
		// 400.
		float low = std::min(1.f, minSize / size), high = 1; // the largest scale that fits
		*laid = LayOut(breaks ? room.x / low : 0);
		// Taken without a test: at the smallest size the text may still be larger than its
		// rectangle.
		laid->scale = low;
		for (int i = 0; i < 6; i++) {
			float scale = (low + high) / 2;
			TextLayout tried = LayOut(breaks ? room.x / scale : 0);
			if (!fits(tried, scale)) {
				high = scale;
				continue;
			}
			low = tried.scale = scale;
			*laid = std::move(tried);
		}
	}
	laid_ = std::move(laid);
	return *laid_;
}

bool Text::FitRect() {
	if (fit != TextFit::Height && fit != TextFit::Both) return false;
	Rect* rect = GetRect();
	Vec2 now = rect->Size(), wanted = Laid().size;
	if (fit == TextFit::Height) wanted.x = now.x;
	// Rounded before the comparison, so that a rectangle already at the rounded size counts as
	// unchanged.
	wanted = glm::ceil(wanted);
	if (glm::length(wanted - now) < 0.01f) return false;
	rect->SetSize(wanted);
	return true;
}

uint64_t Text::Look() const {
	return Fingerprint() << text << color << size << minSize << align << wrap << bold << tags << fit << lineSpacing << outline
	                     << outlineColor;
}

/// How much of the room that is left lies before the letters, and above them: 0, a half or 1.
static Vec2 ShareBefore(Align align) { // three columns, three rows
	// Right is number 5: column 2 and row 1, which gives 1 and 0.5.
	return Vec2(int(align) % 3, int(align) / 3) / 2.f;
}

std::pair<Vec2, Vec2> Text::Written() const {
	const TextLayout& laid = Laid();
	Vec2 size = laid.size * laid.scale, room = GetRect()->Size() - size, before = ShareBefore(align);
	// y points up, so the share below is what the share above leaves over. Text larger than the
	// rectangle makes `room` negative and sticks out by the same shares.
	Vec2 low = GetRect()->LowerLeft() + Vec2(room.x * before.x, room.y * (1 - before.y));
	return {low, low + size};
}

void Text::Paint(UiPainter& painter) const {
	Vec2 corner{GetRect()->LowerLeft().x, Written().second.y};
	painter.Letters(Laid(), corner, GetRect()->Size().x, ShareBefore(align).x, color, outline, outlineColor);
}

std::pair<Vec2, Vec2> Text::GapAt(size_t letter) const {
	const TextLayout& laid = Laid();
	const auto& letters = laid.letters;
	// An index past the last letter means the gap after it; without letters the only gap is at 0.
	float along = letter < letters.size() ? letters[letter].place.x
	    : letters.empty()                 ? 0
	                                      : letters.back().place.x + letters.back().width;
	auto [low, high] = Written();
	return {low + Vec2(along * laid.scale, 0), Vec2(low.x + along * laid.scale, high.y)};
}
size_t Text::NearestGap(Vec2 local) const {
	size_t nearest = 0;
	auto distance = [&](size_t gap) { return std::abs(GapAt(gap).first.x - local.x); };
	// Runs up to and including the count, as n letters have n + 1 gaps. Only x matters, and of two
	// equally near gaps the earlier one stays.
	for (size_t gap = 1; gap <= Laid().letters.size(); gap++)
		if (distance(gap) < distance(nearest)) nearest = gap;
	return nearest;
}
