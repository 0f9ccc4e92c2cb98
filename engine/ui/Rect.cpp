/*
 * Keeps a rectangle and the local position of its object in step, in both directions. Place works
 * out the position from the anchors and the parent's frame, moves the object, and goes on to the
 * children when its own size or pivot has changed. TakeOver does the reverse: when the object is
 * no longer where it was last put, the difference goes into the rectangle's position. The setters
 * therefore call TakeOver first, then change their value, then call Place; in another order a move
 * from outside would be lost or misread.
 */
#include "engine/ui/Rect.h"

#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"

REGISTER_COMPONENT(Rect)

static Vec4 AnchorsOf(Anchor place) { // x and y of the lower left, then of the upper right
	static constexpr float L = 0, M = 0.5f, H = 1;
	switch (place) {
		case Anchor::TopLeft: return {L, H, L, H};
		case Anchor::Top: return {M, H, M, H};
		case Anchor::TopRight: return {H, H, H, H};
		case Anchor::Left: return {L, M, L, M};
		case Anchor::Right: return {H, M, H, M};
		case Anchor::BottomLeft: return {L, L, L, L};
		case Anchor::Bottom: return {M, L, M, L};
		case Anchor::BottomRight: return {H, L, H, L};
		case Anchor::StretchTop: return {L, H, H, H};
		case Anchor::StretchMiddle: return {L, M, H, M};
		case Anchor::StretchBottom: return {L, L, H, L};
		case Anchor::StretchLeft: return {L, L, L, H};
		case Anchor::StretchCenter: return {M, L, M, H};
		case Anchor::StretchRight: return {H, L, H, H};
		case Anchor::Stretch: return {L, L, H, H};
		// Center and Screen end here. With both anchors in one point the size field is the whole
		// size, which CoverScreen relies on.
		default: return {M, M, M, M};
	}
}

Rect& Rect::Of(SceneObject& object) {
	Rect* r = object.GetComponent<Rect>();
	return r ? *r : *object.AddComponent<Rect>();
}
Rect* Rect::ParentRect() const { return object->Parent() ? object->Parent()->GetComponent<Rect>() : nullptr; }
Canvas* Rect::FindCanvas() const {
	Canvas* top = nullptr;
	// Goes on to the root instead of stopping at the first, so the outermost canvas wins.
	for (const SceneObject* o = object; o; o = o->Parent())
		if (auto* c = o->GetComponent<Canvas>()) top = c;
	return top;
}

Vec2 Rect::AnchorMin() const { return anchor == Anchor::Free ? anchorMin : Vec2(AnchorsOf(anchor)); }
Vec2 Rect::AnchorMax() const {
	if (anchor == Anchor::Free) return anchorMax;
	Vec4 a = AnchorsOf(anchor);
	return {a.z, a.w};
}
Rect::Frame Rect::ParentFrame() const {
	Rect* parent = ParentRect();
	// A negative size means that the parent hasn't been placed yet, so its frame is worked out.
	// Without a parent rectangle the frame has no size and anchors have no effect.
	return !parent ? Frame{} : parent->shown_.size.x < 0 ? Frame{parent->Size(), parent->pivot} : parent->shown_;
}
// Between anchors 0 and 1 in a parent 400 wide, a size of -20 gives 380.
Vec2 Rect::SizeIn(const Frame& parent) const { return (AnchorMax() - AnchorMin()) * parent.size + size; }
Vec2 Rect::Size() const { return shown_.size.x < 0 ? SizeIn(ParentFrame()) : shown_.size; }
Vec2 Rect::AnchorPoint(const Frame& parent) const {
	Vec2 min = AnchorMin(), max = AnchorMax();
	// The pivot divides the stretch between the anchors. In a parent 400 wide with its pivot at
	// 0.5, anchors 0 and 1 and an own pivot of 0.25 give -100.
	return (min + (max - min) * pivot - parent.pivot) * parent.size;
}

/// When somebody moved the object itself, that is where the rectangle belongs from now on.
void Rect::TakeOver() const {
	Vec2 now = object->LocalPosition();
	if (now == placed) return;
	position = now - AnchorPoint(ParentFrame());
	placed = now;
}

void Rect::Place() {
	// Moves the object directly and leaves it to TakeOver to turn that into a position, so it has
	// to come first.
	if (anchor == Anchor::Screen) CoverScreen();
	TakeOver();
	Frame parent = ParentFrame();
	Vec2 to = position + AnchorPoint(parent);
	if (to != placed) {
		placed = to;
		object->SetLocalPosition({to, object->LocalPosition().z});
	}
	Frame frame{SizeIn(parent), pivot};
	// Children depend on size and pivot alone; when only the place changes, the object carries
	// them along.
	if (frame == shown_) return;
	for (SceneObject* child : object->Children()) // what moved meanwhile is seen in the frame it moved in
		if (auto* r = child->GetComponent<Rect>()) r->TakeOver();
	// Set between the two loops, because the children read it through ParentFrame: the old frame
	// for taking over, the new one for placing.
	shown_ = frame;
	for (SceneObject* child : object->Children())
		if (auto* r = child->GetComponent<Rect>()) r->Place();
}

void Rect::CoverScreen() {
	Canvas* canvas = FindCanvas();
	if (!canvas || canvas->mode == CanvasMode::World || !object->Parent()) return;
	Vec2 screen = world->Get<Screen>().Size();
	Vec2 low = object->Parent()->ToLocal({0, 0, 0}), high = object->Parent()->ToLocal({screen, 0});
	size = high - low;
	Vec2 at = low + size * pivot;
	// The tolerance keeps rounding errors from moving the object again and again.
	if (Vec2 now = object->LocalPosition(); glm::length(now - at) > 0.01f) object->SetLocalPosition({at, 0});
}

Vec2 Rect::Position() const {
	TakeOver();
	return position;
}
void Rect::SetPosition(Vec2 to) {
	TakeOver();
	position = to;
	Place();
}
void Rect::SetSize(Vec2 to) {
	TakeOver();
	// Adds only the difference, so it holds for any anchors: where 400 - 20 shows 380, asking for
	// 300 makes the size field -100.
	size += to - SizeIn(ParentFrame());
	Place();
}
void Rect::SetPivot(Vec2 to) {
	TakeOver();
	// The position keeps its value, so the rectangle itself shifts around its pivot.
	pivot = to;
	Place();
}
void Rect::SetAnchors(Vec2 min, Vec2 max) {
	TakeOver();
	anchor = Anchor::Free;
	anchorMin = min;
	anchorMax = max;
	Place();
}
void Rect::SetAnchor(Anchor place) {
	TakeOver();
	anchor = place;
	Place();
}
void Rect::PutCorner(Vec2 point) {
	TakeOver();
	// Solves the formula in Place for the position, with the pivot lying pivot * Size() from the
	// corner.
	position = point + pivot * Size() - AnchorPoint(ParentFrame());
	Place();
}

std::array<Vec3, 4> Rect::WorldCorners() const {
	Vec2 low = LowerLeft(), high = low + Size();
	return {object->ToWorld({low, 0}), object->ToWorld({low.x, high.y, 0}), object->ToWorld({high, 0}),
	    object->ToWorld({high.x, low.y, 0})};
}
Vec3 Rect::WorldCenter() const { return object->ToWorld({(Vec2(0.5f) - pivot) * Size(), 0}); }

bool Rect::ScreenToLocal(Vec2 screen, Vec2& local) const {
	Canvas* canvas = FindCanvas();
	if (!canvas || canvas->mode != CanvasMode::World) {
		local = object->ToLocal({screen, 0});
		return true;
	}
	View::Ray ray = world->Get<Cameras>().Now().ScreenRay(screen);
	Vec3 from = object->ToLocal(ray.origin), along = object->ToLocal(ray.origin + ray.direction) - from;
	// The ray must run towards the plane z = 0, so the signs have to differ. From z = 4 with -2
	// per step it is hit after 2 steps.
	if (along.z * from.z >= 0) return false;
	local = from - along * (from.z / along.z);
	return true;
}
bool Rect::Contains(Vec2 screen) const {
	Vec2 p;
	if (!ScreenToLocal(screen, p)) return false;
	p -= LowerLeft();
	Vec2 s = Size();
	// The edges belong to it, so two rectangles that touch both contain a point on their common
	// edge.
	return p.x >= 0 && p.y >= 0 && p.x <= s.x && p.y <= s.y;
}
Vec2 Rect::LocalToScreen(Vec2 local) const {
	Vec3 at = object->ToWorld({local, 0});
	Canvas* canvas = FindCanvas();
	return canvas && canvas->mode == CanvasMode::World ? Vec2(world->Get<Cameras>().Now().ToScreen(at)) : Vec2(at);
}

Tween& Rect::MoveTo(Vec2 to, float seconds) {
	Vec3 from{Position(), 0};
	return world->tweens.To(this, from, {to, 0}, seconds, [this](Vec3 p) { SetPosition(p); }).Real();
}
