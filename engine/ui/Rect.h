#pragma once
#include <array>

#include "engine/core/World.h"

/// The usual places of a rectangle in its parent. Free: anchorMin and anchorMax say it. The Stretch ones grow
/// with the parent along an edge, through its middle, or in both directions. Screen covers the whole screen,
/// whatever the parent is: for what lies behind a dialog.
ENUM(Anchor, Free, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, StretchTop, StretchMiddle,
    StretchBottom, StretchLeft, StretchCenter, StretchRight, Stretch, Screen)

/// The place of an object in the interface: a rectangle that hangs by its anchors from the one of its parent.
/// Lengths are units of the canvas (1920 x 1080 of them on a screen of that shape), x to the right, y up.
/// The object's own place follows the rectangle, and the other way round: whatever moves, turns or scales
/// objects works in the interface too. On a screen canvas world positions are screen pixels.
class Rect : public Component {
	COMPONENT(Rect, Component)

public:
	/// Of the pivot, from the anchor (between anchors that are apart: from where the pivot divides them).
	Vec2 Position() const;
	void SetPosition(Vec2 position);
	/// The real width and height, whatever the anchors are.
	Vec2 Size() const;
	void SetSize(Vec2 size);
	void SetWidth(float width) { SetSize({width, Size().y}); }
	void SetHeight(float height) { SetSize({Size().x, height}); }
	Vec2 Pivot() const { return pivot; }
	/// Changes the place that the position speaks of.
	void SetPivot(Vec2 newPivot);
	Vec2 AnchorMin() const;
	Vec2 AnchorMax() const;
	void SetAnchors(Vec2 min, Vec2 max);
	void SetAnchor(Anchor place);

	/// The lower left corner, seen from the pivot; the upper right one is that plus Size().
	Vec2 LowerLeft() const { return -pivot * Size(); }
	/// Lower left, upper left, upper right, lower right, in the world.
	std::array<Vec3, 4> WorldCorners() const;
	/// The middle, in the world.
	Vec3 WorldCenter() const;
	/// A screen point as a point of this rectangle, from its pivot. False when a world canvas is seen from
	/// behind or along its plane.
	bool ScreenToLocal(Vec2 screen, Vec2& local) const;
	bool Contains(Vec2 screen) const;
	/// Where a point of this rectangle lies on the screen.
	Vec2 LocalToScreen(Vec2 local) const;

	Rect* ParentRect() const;
	/// The topmost canvas above it.
	class Canvas* FindCanvas() const;

	/// Tweens in real time, since the interface lives on in a pause; `.Real(false)` changes that.
	Tween& MoveTo(Vec2 position, float seconds);

	/// Puts its lower left corner at a point of the parent's rectangle (seen from the parent's pivot).
	void PutCorner(Vec2 point);
	/// Puts the object where the rectangle belongs. Happens by itself.
	void Place();
	/// The rectangle on the same object; made when there is none.
	static Rect& Of(SceneObject& object);

protected:
	void OnCreate() override { Place(); }

private:
	struct Frame { // what children hang in
		Vec2 size{0, 0}, pivot{0.5f, 0.5f};
		bool operator==(const Frame&) const = default;
	};
	Frame ParentFrame() const;
	Vec2 SizeIn(const Frame& parent) const;
	void TakeOver() const;
	Vec2 AnchorPoint(const Frame& parent) const;
	void CoverScreen();

	Anchor anchor = Anchor::Free;
	Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}; // 0 to 1 in the parent, from its lower left
	Vec2 pivot{0.5f, 0.5f}; // 0 to 1 in the rectangle
	mutable Vec2 position{0, 0}; // units
	Vec2 size{0, 0}; // units; between anchors that are apart: what is added to their distance
	mutable Vec2 placed{0, 0}; // where the object was last put; copies take it along
	FIELDS(anchor, anchorMin, anchorMax, pivot, position, size, placed)

	Frame shown_{{-1, -1}, {0, 0}}; // what the children were placed in
};
