#pragma once
#include <memory>
#include <optional>
#include <utility>

#include "engine/ui/Rect.h"

class Texture;
struct TextLayout;
class UiPainter;

/// Whatever can be seen in the interface. All members may be changed at any time.
class Graphic : public Component {
	COMPONENT(Graphic, Component)

public:
	Color color;
	bool blocksRays = true; // the pointer hits it; off for decoration that lies over buttons

	Rect* GetRect() const { return object->GetComponent<Rect>(); }
	/// The alpha of the colour, in real time.
	Tween& FadeTo(float alpha, float seconds);
	Tween& ColorTo(Color to, float seconds);
	void SetAlpha(float alpha) { color.a = alpha; }

	/// A number that changes with everything that Paint reads, the place apart.
	virtual uint64_t Look() const = 0;
	virtual void Paint(UiPainter& painter) const = 0;

protected:
	FIELDS(color, blocksRays)
};

ENUM(FillKind, None, Horizontal, Vertical, Radial)

/// A picture, or without one a plain shape: a box with round corners, an edge, a lip and a soft shadow.
class Image : public Graphic {
	COMPONENT(Image, Graphic)

public:
	Asset<Texture> picture;
	Ref<SceneObject> model; // with a ModelView: what that shows takes the picture's place
	Vec4 slice{0, 0, 0, 0}; // left, top, right, bottom in pixels of the picture: these edges keep their width
	float sliceScale = 1; // units a pixel of these edges
	bool preserveAspect = false; // the picture keeps its shape inside the rectangle

	float radius = 0; // of the corners; anything large makes a pill or a disc
	float edge = 0; // width of a line around the shape, inside the rectangle
	Color edgeColor{0.24f, 0.16f, 0.2f, 1};
	float lip = 0; // height of a darker rim at the bottom: it looks thick, like a toy
	float shade = 0; // how much darker the shape gets towards its bottom, 0 to 1
	float shadow = 0; // softness of a shadow below it; 0 is none
	Vec2 shadowOffset{0, -6};
	Color shadowColor{0.1f, 0.05f, 0.1f, 0.35f};
	float gleamEvery = 0; // s from one band of light that sweeps over the shape to the next; 0 is none
	std::optional<double> unscaledTime; // what the gleam goes by in place of the game's time

	FillKind fillKind = FillKind::None;
	float fill = 1; // 0 to 1, the part that shows
	bool fillReversed = false; // from the right, from the top, anticlockwise
	float fillStart = 0; // Radial: degrees clockwise from the top

	/// Loads a picture and shows it when it is there. The latest request wins; "" shows the plain shape.
	/// `done` is called once it is shown (not when a later request won).
	void SetPicture(const std::string& path, bool nativeSize = false, std::function<void()> done = {});
	void SetTexture(std::shared_ptr<Texture> made); // one that was made or downloaded at run time
	/// The picture's size becomes the rectangle's.
	void SetNativeSize();
	void SetFill(float part) { fill = part; }
	Tween& FillTo(float part, float seconds);

	uint64_t Look() const override;
	void Paint(UiPainter& painter) const override;

protected:
	FIELDS(picture, model, slice, sliceScale, preserveAspect, radius, edge, edgeColor, lip, shade, shadow, shadowOffset,
	    shadowColor, gleamEvery, fillKind, fill, fillReversed, fillStart)
	OPERATIONS(SetFill, SetAlpha)

private:
	const Texture* Shown() const;
	/// How far the band of light has come, 0 to 1; 0 between two of them.
	float Gleam() const;
	void PaintGleam(UiPainter& painter, Vec2 low, Vec2 high) const;
	void PaintShape(UiPainter& painter, Vec2 low, Vec2 high) const;
	void PaintPicture(UiPainter& painter, const Texture& texture, Vec2 low, Vec2 high) const;
	std::shared_ptr<Texture> made_;
	int request_ = 0;
};

ENUM(Align, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

/// What a text does when its rectangle has another size. Shrink: writes smaller, down to `minSize`.
/// Height: the rectangle gets as high as the text. Both: the rectangle follows in both directions.
ENUM(TextFit, None, Shrink, Height, Both)

/// Writing, with tags in it: <color=#ffcc00>gold</color>, <size=40>large</size> (or <size=150%>), <b>bold</b>,
/// <sprite=Coin> for a picture of UI/Icons as high as the line. Line breaks count.
class Text : public Graphic {
	COMPONENT(Text, Graphic)

public:
	std::string text;
	float size = 32; // units, from line to line 1.25 times that
	float minSize = 16; // Shrink stops here
	Align align = Align::Center;
	bool wrap = true;
	bool bold = false;
	bool tags = true; // off for what players typed: "<" is a letter like others then
	TextFit fit = TextFit::None;
	float lineSpacing = 1;
	float outline = 0; // width around the letters, units
	Color outlineColor{0.24f, 0.16f, 0.2f, 1};

	void SetText(std::string newText) { text = std::move(newText); }
	void SetNumber(float number); // whole ones without a point
	/// How large the text is when lines may be `width` long (0: as long as they like).
	Vec2 Measure(float width = 0) const;
	/// The box of the letters, low and high, in the rectangle's own units: they seldom fill it.
	std::pair<Vec2, Vec2> Written() const;
	/// A line of writing has gaps before, between and after its letters, where a caret can stand: low and high from the pivot.
	std::pair<Vec2, Vec2> GapAt(size_t letter) const;
	/// The one that is nearest to a point.
	size_t NearestGap(Vec2 local) const;
	/// What a reader sees: no tags.
	std::string Plain() const;

	uint64_t Look() const override;
	void Paint(UiPainter& painter) const override;
	/// Sizes the rectangle to the text where `fit` asks for it; true when that changed anything.
	bool FitRect();

protected:
	FIELDS(text, size, minSize, align, wrap, bold, tags, fit, lineSpacing, outline, outlineColor)
	OPERATIONS(SetText, SetNumber, SetAlpha)

private:
	TextLayout LayOut(float width) const;
	const TextLayout& Laid() const;
	Vec2 UpperLeft(const TextLayout& laid) const;
	mutable std::shared_ptr<const TextLayout> laid_;
	mutable uint64_t laidFor_ = 0;
};
