#pragma once
#include "engine/ui/Graphic.h"

/// Arranges the active children of its object, in their order. Base of Row, Column and Grid.
class Layout : public Component {
	COMPONENT(Layout, Component)

public:
	Vec2 spacing{12, 12}; // units between neighbours
	Vec4 padding{0, 0, 0, 0}; // left, top, right, bottom
	Align align = Align::Center; // where the children stand when there is room left
	bool fit = false; // the own rectangle gets as long as its content: a Row in width, a Column and a Grid in height

	/// Arranges at once, for who needs the new sizes in this frame. True when anything moved.
	bool Arrange();

protected:
	FIELDS(spacing, padding, align, fit)

	struct Item {
		Rect* rect;
		Vec2 size;
		float grow;
		Vec2 corner; // lower left, from the upper left of the content; y is negative
	};
	/// Sets sizes and corners; returns the size of the whole.
	virtual Vec2 Arrange(std::vector<Item>& items, Vec2 room) = 0;
	virtual bool FitsWidth() const { return false; }
	virtual bool FitsHeight() const { return true; }
	/// A number that changes with the settings.
	virtual uint64_t Shape() const;
	Vec2 Line(std::vector<Item>& items, int along, Vec2 room, bool stretch) const;

private:
	uint64_t arranged_ = 0; // what it looked like when everything got its place
};

/// How a child takes part in the layout around it.
class LayoutItem : public Component {
	COMPONENT(LayoutItem, Component)

public:
	float grow = 0; // its share of the room that is left
	bool ignore = false; // stays where its own anchors put it

protected:
	FIELDS(grow, ignore)
};

/// From left to right.
class Row : public Layout {
	COMPONENT(Row, Layout)

public:
	bool stretch = false; // children get the full height

protected:
	bool FitsWidth() const override { return true; }
	bool FitsHeight() const override { return false; }
	Vec2 Arrange(std::vector<Item>& items, Vec2 room) override;
	uint64_t Shape() const override;
	FIELDS(stretch)
};

/// From top to bottom.
class Column : public Layout {
	COMPONENT(Column, Layout)

public:
	bool stretch = false; // children get the full width

protected:
	Vec2 Arrange(std::vector<Item>& items, Vec2 room) override;
	uint64_t Shape() const override;
	FIELDS(stretch)
};

/// Cells of one size, row by row.
class Grid : public Layout {
	COMPONENT(Grid, Layout)

public:
	Vec2 cell{100, 100};
	int columns = 0; // 0: as many as fit

protected:
	Vec2 Arrange(std::vector<Item>& items, Vec2 room) override;
	uint64_t Shape() const override;
	FIELDS(cell, columns)
};
