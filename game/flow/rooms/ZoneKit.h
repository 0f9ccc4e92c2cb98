#pragma once
#include "engine/core/World.h"

/// A place in a floor plan for a wall, a column, a landmark. The plan says what is in the way, the zone how it looks.
class ZonePlace : public Component {
	COMPONENT(ZonePlace, Component)

public:
	std::string piece; // its name in every zone's kit
	FIELDS(piece)
};

/// Dresses the room that it is put into: each ZonePlace there gets a copy of the piece that it names.
class ZoneKit : public Component {
	COMPONENT(ZoneKit, Component)

public:
	/// All pieces of that name; they take turns.
	std::vector<SceneObject*> PiecesNamed(const std::string& name) const;
	std::vector<std::string> PieceNames() const;

private:
	void OnCreate() override;

	Needed<SceneObject> pieces; // switched off; its children are the pieces
	FIELDS(pieces)
};
