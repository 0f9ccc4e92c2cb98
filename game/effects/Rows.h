#pragma once
// Helpers for putting scenery in rows. They do nothing until `ApplyOffset` is called.
#include "engine/core/World.h"

/// A place in a `LayoutLine`.
class Cell : public Component {
	COMPONENT(Cell, Component)
};
/// A row of a `LayoutGroup`.
class LayoutLine : public Component {
	COMPONENT(LayoutLine, Component)
};

/// Puts the lines below it one behind the other, and the cells of each from the middle outwards, right before left.
class LayoutGroup : public Component {
	COMPONENT(LayoutGroup, Component)

public:
	float offsetX = 0.5f, offsetZ = 0.5f; // m
	FIELDS(offsetX, offsetZ)

	void ApplyOffset();
	OPERATIONS(ApplyOffset)
};

/// Puts its children on a grid, column by column.
class StandGroup : public Component {
	COMPONENT(StandGroup, Component)

public:
	float offsetX = 0.5f, offsetZ = 0.5f; // m
	int gridX = 10, gridZ = 10;
	FIELDS(offsetX, offsetZ, gridX, gridZ)

	void ApplyOffset();
	OPERATIONS(ApplyOffset)
};
