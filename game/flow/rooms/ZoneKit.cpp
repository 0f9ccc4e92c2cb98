/*
 * Copies pieces of a zone's kit onto the marked places of the room that the kit's object hangs
 * under. The work is done once, on creation, so the object needs its parent by then; without one
 * nothing is placed.
 */
#include "game/flow/rooms/ZoneKit.h"

#include <map>

REGISTER_COMPONENT(ZonePlace)
REGISTER_COMPONENT(ZoneKit)

std::vector<SceneObject*> ZoneKit::PiecesNamed(const std::string& name) const {
	std::vector<SceneObject*> named;
	for (SceneObject* piece : pieces->Children())
		if (piece->Name() == name) named.push_back(piece);
	return named;
}

std::vector<std::string> ZoneKit::PieceNames() const {
	std::vector<std::string> names;
	for (SceneObject* piece : pieces->Children()) names.push_back(piece->Name());
	return names;
}

void ZoneKit::OnCreate() {
	if (!object->Parent()) return;
	std::vector<ZonePlace*> places = object->Parent()->GetAllInChildren<ZonePlace>();
	std::map<std::string, size_t> placed;
	for (ZonePlace* place : places) {
		std::vector<SceneObject*> choice = PiecesNamed(place->piece);
		// With 7 places and 3 pieces named alike, the indices run 7 % 3 = 1, then 2, then 0. No
		// chance is involved, so the same plan looks the same each time.
		size_t turn = places.size() + placed[place->piece]++; // each plan begins with another piece
		if (!choice.empty()) world->Instantiate(*choice[turn % choice.size()], {place->object});
	}
}
