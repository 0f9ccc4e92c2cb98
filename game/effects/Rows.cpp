/*
 * Places scenery by rewriting local positions: LayoutGroup spreads the cells of its lines from the
 * middle, StandGroup fills a grid with its direct children and leaves those beyond it alone.
 */
#include "game/effects/Rows.h"

REGISTER_COMPONENT(Cell)
REGISTER_COMPONENT(LayoutLine)
REGISTER_COMPONENT(LayoutGroup)
REGISTER_COMPONENT(StandGroup)

static void SetLocalAxis(SceneObject& object, int axis, float value) {
	Vec3 place = object.LocalPosition();
	place[axis] = value;
	object.SetLocalPosition(place);
}

void LayoutGroup::ApplyOffset() {
	for (int row = 0; LayoutLine * line : object->GetAllInChildren<LayoutLine>()) {
		SetLocalAxis(*line->object, 2, float(-row++) * offsetZ);
		auto cells = line->object->GetAllInChildren<Cell>();
		bool odd = cells.size() % 2 == 1;
		for (size_t i = 0; i < cells.size(); i++) {
			// Three cells get places 1, 2, 3 and so x of 0, +1 and -1 offsets; two cells get +0.5
			// and -0.5.
			size_t place = i + odd; // even ones are on the right
			float out = float(place / 2) + (odd ? 0 : 0.5f);
			SetLocalAxis(*cells[i]->object, 0, (place % 2 == 0 ? out : -out) * offsetX);
		}
	}
}

void StandGroup::ApplyOffset() {
	// gridZ is a divisor below.
	if (gridZ < 1) return;
	int count = std::min(int(object->Children().size()), gridX * gridZ);
	for (int i = 0; i < count; i++)
		object->Children()[size_t(i)]->SetLocalPosition({offsetX * float(i / gridZ), 0, -offsetZ * float(i % gridZ)});
}
