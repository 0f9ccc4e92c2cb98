/*
 * Arranges the interface, lists what is visible and hands it to the painter. The layout pass walks
 * the canvases and fills two shared lists, one of graphics and one of widgets; the graphics are
 * then measured in screen pixels and sorted from back to front. Painting takes a fingerprint of
 * that list and does nothing while it stays the same. The searches at the end read the same list,
 * so they know only what the last layout pass found, and they check again whether a graphic still
 * exists and is active.
 */
#include "engine/ui/UiSystem.h"

#include <algorithm>

#include "engine/core/Fingerprint.h"
#include "engine/core/Prefetch.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiPainter.h"
#include "engine/ui/UiSystemParts.h"

static constexpr Color FocusColor{1, 0.82f, 0.25f, 1}, FocusLine{0.24f, 0.16f, 0.2f, 1};

// The layout comes first because it refills widgets_, together with whether each widget is usable
// under its groups. Real time drives the states, not game time.
void UiSystem::EndFrame() {
	LayoutNow();
	for (auto& [widget, usable] : widgets_) widget->ShowState(usable, world_.time.realDelta);
}

// ---- What there is

/// A canvas in the scene of which nothing can be seen, even where its parts stick out far beyond it.
static bool IsFarOutOfSight(const Canvas& canvas, const View& view) {
	if (canvas.mode != CanvasMode::World) return false;
	SceneObject& object = *canvas.object;
	Vec3 middle = view.ToScreen(object.Position());
	// Pixels by which the middle lies beyond the nearest edge on each axis, negative inside. On a
	// screen 1920 wide, x = -300 gives 300, and x = 2000 gives 80.
	Vec2 outside = glm::max(-Vec2(middle), Vec2(middle) - Vec2(view.screen));
	// A middle closer than the near plane counts as in sight, so such a canvas is still walked.
	if (middle.z < view.near || std::max(outside.x, outside.y) <= 0) return false;
	const Mat4& m = object.Matrix();
	// One and a half times the diagonal of the scaled rectangle, so that parts sticking out of it
	// still count as in sight.
	float reach = 1.5f * glm::length(Rect::Of(object).Size() * Vec2(glm::length(m[0]), glm::length(m[1]))); // m
	return std::max(outside.x, outside.y) > reach * view.PixelsPerMetre(middle.z);
}

void UiSystem::LayoutNow() {
	// Canvases that are gone leave empty entries; they must go before the loop below dereferences
	// them.
	std::erase_if(canvases_, [](auto& c) { return !c; });
	const View& view = world_.Get<Cameras>().Now();
	// Both lists are rebuilt in each turn, so they hold the result of the last one. The limit of
	// six ends layouts that never settle.
	for (int turn = 0; turn < 6; turn++) { // sizes depend on one another: until nothing moves any more
		drawn_.clear();
		widgets_.clear();
		bool moved = false;
		for (size_t i = 0; i < canvases_.size(); i++) {
			if (i + 2 < canvases_.size()) Prefetch(canvases_[i + 2]->object, sizeof(SceneObject));
			Canvas& c = *canvases_[i];
			// A canvas inside another one is skipped here, since the walk from its root reaches
			// it; otherwise its graphics would be listed twice.
			if (IsFarOutOfSight(c, view) || c.RootCanvas() != &c) continue;
			c.Fit();
			moved |= Walk(*c.object, {});
		}
		if (!moved) break;
	}
	Vec3 half = Vec3(Vec2(view.screen) * 0.5f, 1);
	// Stretches clip space to pixels: with a width of 1920, x = -1 becomes 0 and x = 1 becomes
	// 1920 after the division by w. Depth stays unscaled, so Measure can still compare z with -w.
	Mat4 lens = glm::scale(glm::translate(Mat4(1), Vec3(Vec2(half), 0)), half) * view.Projection() * view.Looking();
	for (Drawn& d : drawn_) Measure(d, lens);
	std::erase_if(drawn_, [](const Drawn& d) { return !d.IsOnScreen(); });
	// False sorts before true: canvases in the world come first, the farthest of them leading, and
	// those of mode Screen come last. Order decides only between equals.
	auto place = [](const Drawn& d) {
		return std::make_tuple(
		    d.around.mode != CanvasMode::World, -d.around.distance, d.around.mode == CanvasMode::Screen, d.around.order);
	};
	auto before = [&](const Drawn& a, const Drawn& b) { return place(a) < place(b); };
	// The sort has to be stable: graphics of equal rank keep the order of the walk, which puts
	// children over their parents.
	if (!std::is_sorted(drawn_.begin(), drawn_.end(), before)) std::stable_sort(drawn_.begin(), drawn_.end(), before);
}

/// Puts an object and all below it in their places and lists what is visible. True when something moved.
bool UiSystem::Walk(SceneObject& object, Around around) {
	if (!object.IsActiveSelf()) return false;
	bool moved = false;
	Rect* rect = object.GetComponent<Rect>();
	if (rect) rect->Place();
	Layout* layout = nullptr;
	Text* text = nullptr;
	const ScrollView* scroll = nullptr;
	size_t first = drawn_.size();
	for (Component* c : object.Components()) {
		if (!c->IsActive()) continue;
		const TypeInfo& type = c->Type();
		if (type.Is(Graphic::StaticType())) {
			if (type.Is(Text::StaticType())) text = static_cast<Text*>(c);
			if (rect) drawn_.push_back({static_cast<Graphic*>(c), rect, around, {}, {}, true});
		} else if (type.Is(Selectable::StaticType())) {
			// The surroundings are passed by value, so what is changed here holds for this object
			// and those below it, never for its siblings.
			around.widget = static_cast<Selectable*>(c);
		} else if (type.Is(Layout::StaticType())) {
			layout = static_cast<Layout*>(c);
		} else if (type.Is(Group::StaticType())) {
			auto* g = static_cast<Group*>(c);
			// Alphas multiply down the tree: 0.5 in a group of 0.5 shows at 0.25, or at 0.5 if it
			// ignores its parents.
			around.alpha = (g->ignoreParents ? 1 : around.alpha) * g->alpha;
			around.interactable = (g->ignoreParents || around.interactable) && g->interactable;
			around.blocks = (g->ignoreParents || around.blocks) && g->blocksRays;
		} else if (type.Is(Canvas::StaticType())) {
			auto* canvas = static_cast<Canvas*>(c);
			// Only the outermost canvas sets mode, scale and distance; those within it inherit
			// them and add just their order.
			if (!std::exchange(around.inCanvas, true)) {
				around.mode = canvas->mode;
				around.onTop = canvas->onTop;
				around.pixels = canvas->mode == CanvasMode::World ? 1 : canvas->Scale();
				around.clip = {0, 0, world_.Get<Screen>().Size()};
				if (around.mode == CanvasMode::World) around.distance = world_.Get<Cameras>().Now().ToScreen(object.Position()).z;
			}
			if (canvas->order) around.clip = {0, 0, world_.Get<Screen>().Size()}; // an open list reaches over its panel
			around.order += canvas->order;
		} else if (type.Is(ScrollView::StaticType())) {
			scroll = static_cast<ScrollView*>(c);
		}
	}
	for (size_t i = first; i < drawn_.size(); i++) drawn_[i].around = around; // whatever the order of the components
	// Children inherit the widget too, so it is listed only at the object that carries it.
	if (around.widget && around.widget->object == &object)
		widgets_.push_back({const_cast<Selectable*>(around.widget), around.interactable && around.widget->interactable});
	// Narrowed only after this object's own graphics got their surroundings: the clip holds for
	// the children, and nested views leave just their overlap.
	if (scroll && rect && around.mode != CanvasMode::World) {
		auto corners = rect->WorldCorners();
		around.clip = {
		    glm::max(Vec2(around.clip), Vec2(corners[0])), glm::min(Vec2(around.clip.z, around.clip.w), Vec2(corners[2]))};
	}
	for (SceneObject* child : object.Children()) Prefetch(child, sizeof(SceneObject));
	for (size_t i = 0; i < object.Children().size(); i++) moved |= Walk(*object.Children()[i], around);
	// Children are done by now, so sizes travel from the bottom up. A parent that changes asks for
	// another turn, in which those below are placed anew.
	if (text) moved |= text->FitRect();
	if (layout) moved |= layout->Arrange();
	return moved;
}

/// Finds out what part of the screen a graphic takes; the lens shows the world in pixels.
void UiSystem::Measure(Drawn& d, const Mat4& lens) {
	const Rect& rect = *d.rect;
	const Mat4& place = rect.object->Matrix();
	Vec2 from = rect.LowerLeft(), size = rect.Size();
	bool inWorld = d.around.mode == CanvasMode::World;
	if (!inWorld && !place[0].y && !place[1].x) { // not turned: two corners tell all
		Vec2 scale{place[0].x, place[1].y}, one = Vec2(place[3]) + from * scale, other = one + size * scale;
		// A negative scale mirrors the rectangle, so either corner may be the lower one.
		d.low = glm::min(one, other);
		d.high = glm::max(one, other);
		return;
	}
	Mat4 m = inWorld ? lens * place : place;
	// The sides are directions without the translation, so adding them to the corner gives the
	// other three corners without further matrix products.
	Vec4 corner = m * Vec4(from, 0, 1), right = m[0] * size.x, up = m[1] * size.y;
	d.low = d.high = Vec2(corner) / corner.w;
	for (Vec4 c : {corner, corner + right, corner + up, corner + right + up}) {
		// One corner behind the near plane is enough to keep the whole graphic from being painted.
		d.inFront &= !inWorld || c.z > -c.w;
		d.low = glm::min(d.low, Vec2(c) / c.w);
		d.high = glm::max(d.high, Vec2(c) / c.w);
	}
}

// ---- Painting

/// A pressed widget gives way: it is shown smaller, while its rectangle stays.
static Mat4 PressedIn(const Selectable& widget, float give) {
	Vec3 middle = widget.GetRect() ? widget.GetRect()->WorldCenter() : widget.object->Position();
	float size = 1 - give;
	// Shrinks towards the middle, which stays put: with a give of 0.1 and a middle at 100, a point
	// at 200 moves to 190.
	Mat4 m(size);
	m[3] = Vec4(middle * give, 1);
	return m;
}

uint64_t UiSystem::Look() const {
	Fingerprint all;
	all << world_.Get<Screen>().Size() << world_.Get<Renderer>().IsSoftware() << showsFocus_ << selected_.Id();
	bool sawWorld = false;
	for (const Drawn& d : drawn_) {
		const Graphic& g = *d.graphic;
		all << g.Id() << g.Look() << g.object->PlaceVersion() << d.high - d.low << d.around.alpha << d.around.clip;
		if (d.around.widget) all << d.around.widget->GiveWay() << d.around.widget->Tint() << d.around.widget->Wash();
		// The camera counts only if something stands in the world, and only once; an interface
		// that is all flat is not painted anew when the view moves.
		if (d.around.mode == CanvasMode::World && !std::exchange(sawWorld, true)) {
			const View& view = world_.Get<Cameras>().Now();
			all << view.pose.position << view.pose.rotation << view.fieldOfView << view.height;
		}
	}
	return all;
}

/// How an object is shown whose surroundings are known.
UiPlace UiSystem::PlaceOf(const SceneObject& object, const Around& around) const {
	UiPlace p;
	p.matrix = object.Matrix();
	p.flat = around.mode != CanvasMode::World;
	p.inScene = !p.flat && !around.onTop;
	p.pixels = around.pixels;
	p.clip = around.clip;
	if (const Selectable* w = around.widget) {
		// The shrinking works in the space of the object's matrix, so it must come before the
		// projection below.
		if (w->GiveWay() > 0) p.matrix = PressedIn(*w, w->GiveWay()) * p.matrix;
		p.tint = w->Tint();
		p.wash = w->Wash();
	}
	// Comes after the widget's tint, which would otherwise overwrite the alpha of the groups.
	p.tint.a *= around.alpha;
	if (!p.flat) {
		const View& view = world_.Get<Cameras>().Now();
		p.matrix = view.Projection() * view.Looking() * p.matrix;
	}
	return p;
}

void UiSystem::Paint() {
	// The listed surroundings point straight at widgets, and Look reads through them, so a
	// vanished widget calls for new lists first.
	if (std::ranges::any_of(widgets_, [](auto& w) { return !w.widget; })) LayoutNow(); // it ended after the arranging
	std::erase_if(drawn_, [](const Drawn& d) { return !d.graphic || !d.graphic->IsActive(); });
	uint64_t look = Look();
	if (look == painted_ && !painter_->IsStale()) return;
	painted_ = look;
	// Painting may itself fill an atlas and make earlier pieces stale; then all is painted a
	// second time, but not more often.
	for (int turn = 0; turn < 2 && (turn == 0 || painter_->IsStale()); turn++) {
		painter_->Clear();
		bool wantsFrame = showsFocus_;
		for (const Drawn& d : drawn_) {
			if (!d.inFront || d.around.alpha <= 0.002f) continue;
			painter_->Begin(PlaceOf(*d.graphic->object, d.around));
			d.graphic->Paint(*painter_);
			bool isSelected = d.around.widget && d.around.widget->object == selected_.Get();
			// Follows the first painted graphic of the selected widget, so its later ones lie over
			// the frame.
			if (isSelected && std::exchange(wantsFrame, false)) PaintFocus(d.around); // below what sticks out of the widget
		}
	}
	painter_->Finish();
}

/// A golden frame around the widget that pad or keys are on.
void UiSystem::PaintFocus(const Around& around) {
	const Selectable& widget = *around.widget;
	Rect* rect = widget.GetRect();
	if (!rect || !widget.focusFrame) return;
	auto* image = widget.object->GetComponent<Image>();
	float radius = image && image->radius > 0 ? image->radius : 12;
	UiPlace place = PlaceOf(*widget.object, around);
	// Replaces the widget's tint, so that the frame keeps its brightness while the widget is
	// darkened, but fades with its groups.
	place.tint = Color{1, 1, 1, around.alpha};
	painter_->Begin(place);
	constexpr float Gap = 2, Width = 9, Line = 3; // units
	Vec2 low = rect->LowerLeft() - Gap - Width, high = rect->LowerLeft() + rect->Size() + Gap + Width;
	// The dark ring goes first and the golden one over it. Dark reaches from 14 units outside the
	// rectangle to 1 inside, gold covers 11 to 2, so a line of 3 stays on either side.
	painter_->Box(low - Line, high + Line, {radius + Gap + Width + Line, 0, Width + 2 * Line}, FocusLine, FocusLine);
	painter_->Box(low, high, {radius + Gap + Width, 0, Width}, FocusColor, FocusColor);
}

// ---- For played scenarios

std::vector<UiSystem::Sight> UiSystem::VisibleGraphics() const {
	std::vector<Sight> seen;
	Vec2 screen = world_.Get<Screen>().Size();
	for (const Drawn& d : drawn_) {
		Graphic* g = d.graphic;
		if (!g || !g->IsActive() || g->color.a * d.around.alpha < 0.05f || !d.inFront) continue;
		ScreenBox clip{Vec2(d.around.clip), Vec2(d.around.clip.z, d.around.clip.w)};
		ScreenBox box = ScreenBox{d.low, d.high}.In(clip).In({Vec2(0), screen});
		if (box.low.x <= box.high.x && box.low.y <= box.high.y)
			seen.push_back({g, box, g->color.a * d.around.alpha, d.around.mode == CanvasMode::World});
	}
	return seen;
}

ScreenBox UiSystem::ShownBox(const Graphic& graphic) {
	const Rect& rect = *graphic.GetRect();
	auto* text = graphic.Type().Is(Text::StaticType()) ? static_cast<const Text*>(&graphic) : nullptr;
	// A text counts only where it is written, which may differ from its rectangle. The graphic
	// must have a Rect.
	auto [low, high] = text ? text->Written() : std::pair(rect.LowerLeft(), rect.LowerLeft() + rect.Size());
	Vec2 one = rect.LocalToScreen(low), other = rect.LocalToScreen(high);
	return {glm::min(one, other), glm::max(one, other)};
}

std::vector<std::string> UiSystem::VisibleTexts() const {
	std::vector<std::string> texts;
	for (const Sight& s : VisibleGraphics())
		if (auto* text = SceneObject::As<Text>(s.graphic); text && !text->text.empty()) texts.push_back(text->Plain());
	return texts;
}

SceneObject* UiSystem::FindWidget(std::string_view wanted) const {
	// A path is looked up in the whole world first, so it also finds active objects that draw
	// nothing.
	if (wanted.find('/') != wanted.npos)
		if (SceneObject* o = world_.FindObject(wanted); o && o->IsActive()) return o;
	SceneObject* found = nullptr;
	for (size_t i = drawn_.size(); i-- > 0;) { // topmost first
		Graphic* g = drawn_[i].graphic;
		if (!g || !g->IsActive()) continue;
		for (SceneObject* o = g->object; o && !o->GetComponent<Canvas>(); o = o->Parent()) {
			// The added slashes make whole names match: "Panel/Ok" fits "Menu/Panel/Ok" but not
			// "Menu/BigPanel/Ok". The plain name is compared first to spare building strings.
			if (!wanted.ends_with(o->Name()) || !("/" + o->Path()).ends_with("/" + std::string(wanted))) continue;
			// A widget wins at once; any other match is kept only in case no widget follows.
			if (o->GetComponent<Selectable>()) return o;
			if (!found) found = o;
		}
	}
	if (found) return found;
	// Last resort: the exact words of a text, answered with the widget around it if there is one.
	for (size_t i = drawn_.size(); i-- > 0;) {
		Graphic* g = drawn_[i].graphic;
		auto* text = g && g->IsActive() ? SceneObject::As<Text>(g) : nullptr;
		if (!text || text->Plain() != wanted) continue;
		auto* widget = text->object->GetInParents<Selectable>();
		return widget ? widget->object : text->object;
	}
	return nullptr;
}

std::optional<Vec2> OpenPointOf(SceneObject* object) {
	if (!object || !object->IsActive()) return std::nullopt;
	World& world = *object->world;
	auto& ui = world.Get<UiSystem>();
	Vec2 screen = world.Get<Screen>().Size();
	auto* rect = object->GetComponent<Rect>();
	if (!rect) { // a thing of the scene
		Vec3 at = world.Get<Cameras>().Now().ToScreen(object->Position());
		bool seen = at.z > 0 && at.x >= 0 && at.y >= 0 && at.x < screen.x && at.y < screen.y && !ui.ObjectAt(at);
		return seen ? std::optional<Vec2>(at) : std::nullopt;
	}
	static constexpr Vec2 Tries[] = {
	    {0.5f, 0.5f}, {0.25f, 0.5f}, {0.75f, 0.5f}, {0.5f, 0.25f}, {0.5f, 0.75f}, {0.1f, 0.1f}, {0.9f, 0.9f}};
	// The middle is tried first, then points around it, since something else may cover part of the
	// rectangle. A point counts only if the hit there belongs to the object.
	for (Vec2 t : Tries) {
		Vec2 at = rect->LocalToScreen(rect->LowerLeft() + rect->Size() * t);
		if (at.x < 0 || at.y < 0 || at.x >= screen.x || at.y >= screen.y) continue;
		if (SceneObject* hit = ui.ObjectAt(at); hit && hit->IsChildOf(object)) return at;
	}
	return std::nullopt;
}
std::optional<Vec2> UiSystem::ScreenPointOf(SceneObject* object) const {
	return world_.time.realNow < restsUntil_ ? std::nullopt : OpenPointOf(object);
}
