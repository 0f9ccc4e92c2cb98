/*
 * Places the active children of an object in a row, a column or a grid. The public Arrange gathers
 * them as items, lets the derived class work out sizes and corners from the upper left of the
 * content, then fits the own rectangle, aligns the whole block and writes the results into the
 * rectangles. A fingerprint of the settings, the own size and the children lets it return early
 * when none of these has changed.
 */
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/core/Fingerprint.h"

REGISTER_COMPONENT(Layout)
REGISTER_COMPONENT(LayoutItem)
REGISTER_COMPONENT(Row)
REGISTER_COMPONENT(Column)
REGISTER_COMPONENT(Grid)

/// How far along something lies that is aligned in spare room: x from the left, y from the top, 0 to 1.
static Vec2 PartOf(Align align) { return {float(int(align) % 3) / 2, float(int(align) / 3) / 2}; }

uint64_t Layout::Shape() const { return Fingerprint() << spacing << padding << align << fit; }

bool Layout::Arrange() {
	if (!IsEnabled()) return false;
	Rect& own = Rect::Of(*object);
	std::vector<Item> items;
	Fingerprint now(Shape());
	now << own.Size() << own.Pivot();
	for (SceneObject* child : object->Children()) {
		if (!child->IsActiveSelf()) continue;
		auto* rect = child->GetComponent<Rect>();
		auto* item = child->GetComponent<LayoutItem>();
		if (!rect || (item && item->ignore)) continue;
		items.push_back({rect, rect->Size(), item ? item->grow : 0, {0, 0}});
		now << child->Id() << items.back().size << items.back().grow;
	}
	if (uint64_t(now) == arranged_) return false; // whoever moves a child meanwhile may do so
	Vec2 frame{padding.x + padding.z, padding.y + padding.w}, before = own.Size();
	Vec2 content = Arrange(items, before - frame);
	if (fit) {
		Vec2 size = before, wanted = content + frame;
		if (FitsWidth()) size.x = wanted.x;
		if (FitsHeight()) size.y = wanted.y;
		own.SetSize(size);
	}
	Vec2 size = own.Size(), left = size - frame - content, part = PartOf(align), low = own.LowerLeft();
	// The upper left of the content, seen from the pivot. With 400 units of width, 10 of padding
	// on either side and 200 of content, 180 are left; centred, it starts 10 + 90 = 100 from the
	// left edge.
	Vec2 start{low.x + padding.x + left.x * part.x, low.y + size.y - padding.y - left.y * part.y};
	for (Item& i : items) {
		if (i.rect->Size() != i.size) i.rect->SetSize(i.size);
		i.rect->PutCorner(start + i.corner);
	}
	// Taken again because fitting and growing changed the sizes. It must take in the same values
	// in the same order as the one above, or every call would arrange anew.
	Fingerprint after(Shape());
	after << own.Size() << own.Pivot();
	for (Item& i : items) after << i.rect->object->Id() << i.rect->Size() << i.grow;
	arranged_ = after;
	return true;
}

/// Sets the children one after the other, along x (0) or y (1); those that grow share the room that is left.
Vec2 Layout::Line(std::vector<Item>& items, int along, Vec2 room, bool stretch) const {
	int across = 1 - along;
	float taken = items.empty() ? 0 : spacing[along] * float(items.size() - 1), grow = 0;
	for (Item& i : items) (i.grow > 0 ? grow : taken) += i.grow > 0 ? i.grow : i.size[along];
	Vec2 whole{0, 0};
	for (Item& i : items) {
		// With 500 units of room, gaps of 12, one child of 100 and two that grow by 1 and 3, 124
		// are taken and 376 are shared as 94 and 282.
		if (i.grow > 0) i.size[along] = std::max(0.f, (room[along] - taken) * i.grow / grow);
		if (stretch) i.size[across] = room[across];
		i.corner[along] = whole[along];
		whole[along] += i.size[along] + spacing[along];
		whole[across] = std::max(whole[across], i.size[across]);
	}
	// Takes off the gap after the last child; without children that would be negative.
	whole[along] = std::max(0.f, whole[along] - spacing[along]);
	return whole;
}

uint64_t Row::Shape() const { return Fingerprint(Layout::Shape()) << stretch; }
Vec2 Row::Arrange(std::vector<Item>& items, Vec2 room) {
	Vec2 whole = Line(items, 0, room, stretch);
	// In a row 100 high, a centred child of 40 gets -40 - 60 / 2 = -70 and so lies between -30 and
	// -70.
	for (Item& i : items) i.corner.y = -i.size.y - (whole.y - i.size.y) * PartOf(align).y;
	return whole;
}
uint64_t Column::Shape() const { return Fingerprint(Layout::Shape()) << stretch; }
Vec2 Column::Arrange(std::vector<Item>& items, Vec2 room) {
	Vec2 whole = Line(items, 1, room, stretch);
	for (Item& i : items) {
		i.corner.x = (whole.x - i.size.x) * PartOf(align).x;
		// Line counts downwards from the top as positive numbers. A child 30 high that begins at
		// 50 has its lower edge at -80.
		i.corner.y = -i.corner.y - i.size.y;
	}
	return whole;
}

uint64_t Grid::Shape() const { return Fingerprint(Layout::Shape()) << cell << columns; }
Vec2 Grid::Arrange(std::vector<Item>& items, Vec2 room) {
	Vec2 step = cell + spacing;
	// The last column needs no gap, hence the added spacing; the 0.1 keeps rounding from costing a
	// column. Cells of 100 with gaps of 12 in 324 units: 336.1 / 112 gives 3.
	int across = columns > 0 ? columns : std::max(1, int((room.x + spacing.x + 0.1f) / step.x));
	int count = int(items.size()), wide = std::min(across, count), rows = (count + across - 1) / across;
	for (int i = 0; i < count; i++) {
		items[size_t(i)].size = cell;
		items[size_t(i)].corner = {float(i % across) * step.x, -float(i / across) * step.y - cell.y};
	}
	return glm::max(Vec2(0), Vec2(wide, rows) * step - spacing);
}
