/*
 * Moves a content rectangle within its parent. The offset isn't stored but read from where the
 * content stands: it counts from the upper left, to the right and down, from 0 to Room(). Wheel,
 * drag, glide and sweep all go through SetOffset. A drag also feeds speed_, with which
 * OnLateUpdate lets the list run on, springs it back from beyond an end, and then updates the bar
 * and tells listeners.
 */
#include <algorithm>
#include <cmath>

#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"

REGISTER_COMPONENT(ScrollView)

static constexpr float Friction = 4; // how fast a swept list slows down, 1/s
static constexpr float SpringBack = 14; // 1/s
static constexpr float GlideTime = 0.3f; // s, to a child that is to be shown
static constexpr float Stretch = 0.4f; // of a drag beyond the end

Rect* ScrollView::Content() const {
	if (content) return content;
	for (SceneObject* child : object->Children())
		if (auto* r = child->GetComponent<Rect>()) return r;
	return nullptr;
}
Vec2 ScrollView::Offset() const {
	Rect* inner = Content();
	Rect* view = inner ? inner->ParentRect() : nullptr;
	if (!view) return {0, 0};
	Vec2 low = Vec2(inner->object->LocalPosition()) + inner->LowerLeft();
	return {horizontal ? view->LowerLeft().x - low.x : 0,
	    vertical ? low.y + inner->Size().y - view->LowerLeft().y - view->Size().y : 0};
}
void ScrollView::SetOffset(Vec2 offset) {
	Vec2 by = offset - Offset();
	if (!horizontal) by.x = 0;
	if (!vertical) by.y = 0;
	// Moves by a difference, so the anchors of the content don't matter. A larger offset shifts
	// the content to the left and, as y points up, upwards.
	if (by != Vec2(0, 0) && Content()) Content()->SetPosition(Content()->Position() + Vec2(-by.x, by.y));
}
Vec2 ScrollView::Room() const {
	Rect* inner = Content();
	Rect* view = inner ? inner->ParentRect() : nullptr;
	return view ? glm::max(Vec2(0), inner->Size() - view->Size()) : Vec2(0);
}
Vec2 ScrollView::ScrolledPart() const {
	Vec2 room = Room(), at = Offset();
	return {room.x > 0 ? Clamp01(at.x / room.x) : 0, room.y > 0 ? Clamp01(at.y / room.y) : 0};
}
void ScrollView::StopMoving() {
	speed_ = {0, 0};
	// Ends a glide from ShowChild, which would otherwise go on setting its own offset.
	world->tweens.Kill(this);
}

void ScrollView::Scroll(Vec2 by) {
	StopMoving();
	if (!vertical) by.x += by.y; // the wheel moves what can be moved
	SetOffset(glm::clamp(Offset() + by, Vec2(0), Room()));
}
void ScrollView::ShowChild(const Rect& child, bool smooth) {
	Rect* inner = Content();
	Rect* view = inner ? inner->ParentRect() : nullptr;
	if (!view) return;
	constexpr float Margin = 12; // units
	// Goes through the world, so the child may lie deeper than directly in the content.
	Vec2 low = inner->object->ToLocal(child.object->ToWorld({child.LowerLeft(), 0})), size = child.Size();
	Vec2 from{low.x - inner->LowerLeft().x, inner->LowerLeft().y + inner->Size().y - low.y - size.y}; // from the upper left
	// Moves no further than needed. In a view of 300, a child of 80 at 500 needs at least 500 + 80
	// + 12 - 300 = 292. The far edge is applied last and wins when the child is larger than the
	// view.
	Vec2 at = Offset(), to = glm::max(glm::min(at, from - Margin), from + size + Margin - view->Size());
	to = glm::clamp(to, Vec2(0), Room());
	StopMoving();
	if (!smooth || glm::length(to - at) < 2) return SetOffset(to);
	world->tweens.To(this, Vec3(at, 0), Vec3(to, 0), GlideTime, [this](Vec3 p) { SetOffset(p); }).Real();
}

void ScrollView::OnBeginDrag(const PointerEvent&) {
	StopMoving();
	isDragged_ = true;
}
void ScrollView::OnDrag(const PointerEvent& e) {
	Rect* rect = GetRect();
	Vec2 before, now;
	if (!rect || !rect->ScreenToLocal(e.position - e.delta, before) || !rect->ScreenToLocal(e.position, now)) return;
	Vec2 by{before.x - now.x, now.y - before.y}, at = Offset(), room = Room();
	// Beyond an end, a pull further out counts 0.4 of its way, or nothing if the list isn't
	// elastic; the way back counts in full.
	for (int i = 0; i < 2; i++)
		if ((at[i] <= 0 && by[i] < 0) || (at[i] >= room[i] && by[i] > 0)) by[i] *= elastic ? Stretch : 0;
	SetOffset(at + by);
	float dt = std::max(world->time.realDelta, 0.001f);
	// A running mean that evens out jerky frames: at a steady 1000 units/s it goes from 0 to 400,
	// then 640.
	speed_ += (by / dt - speed_) * 0.4f;
}
void ScrollView::OnEndDrag(const PointerEvent&) { isDragged_ = false; }

void ScrollView::OnLateUpdate(float) {
	float dt = world->time.realDelta;
	// During a drag this stays the current offset, so the bar and listeners still follow the
	// finger.
	Vec2 at = Offset(), room = Room(), to = at;
	if (isDragged_) {
		speed_ *= std::exp(-8 * dt); // a finger that rests before it leaves doesn't sweep
	} else {
		for (int i = 0; i < 2; i++) {
			if (!(i ? vertical : horizontal)) continue;
			to[i] += speed_[i] * dt;
			float end = std::clamp(to[i], 0.f, room[i]);
			if (to[i] == end) continue;
			speed_[i] *= std::exp(-SpringBack * dt);
			// The way beyond the end shrinks by the same part per time at any frame rate: at 60
			// frames per second, 100 units become about 79. The last half unit is skipped, or it
			// would never quite arrive.
			to[i] = elastic && std::abs(to[i] - end) > 0.5f ? end + (to[i] - end) * std::exp(-SpringBack * dt) : end;
		}
		speed_ *= std::exp(-Friction * dt);
		if (glm::length(speed_) < 5) speed_ = {0, 0};
		SetOffset(to);
	}
	if (bar) ShowBar(to);
	// The offset was read back from the content, so glides and moves from outside are reported
	// too.
	if (to != told_) {
		told_ = to;
		onScroll.Raise(ScrolledPart());
	}
}

/// The handle takes the part of its track that is visible of the content.
void ScrollView::ShowBar(Vec2 offset) {
	// As an index, true is 1 and so means y; a list that scrolls both ways shows its height.
	int along = vertical;
	Vec2 all = Content() ? Content()->Size() : Vec2(1), room = Room();
	float seen = all[along] > 0 ? 1 - room[along] / all[along] : 1;
	// With 1000 units of content in a view of 300, 0.3 is seen; at an offset of 350 the handle
	// runs from 0.35 to 0.65. The clamp keeps it on its track while the list is pulled beyond an
	// end.
	float from = all[along] > 0 ? std::clamp(offset[along] / all[along], 0.f, 1 - seen) : 0;
	bar->object->SetActive(seen < 0.999f);
	if (vertical)
		bar->SetAnchors({0, 1 - from - seen}, {1, 1 - from});
	else
		bar->SetAnchors({from, 0}, {from + seen, 1});
}
