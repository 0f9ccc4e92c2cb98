#pragma once
#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/render/ScreenBox.h"
#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PictureAtlas.h"

struct TextLayout;

/// Where and how a graphic is painted.
struct UiPlace {
	Mat4 matrix{1}; // to screen pixels, or to clip space
	bool flat = true; // to pixels
	bool inScene = false; // hidden by what stands in front of it
	float pixels = 1; // a unit, where nothing is scaled by hand
	Color tint; // multiplied
	Color wash{0, 0, 0, 0}; // mixed in by its alpha
	Vec4 clip{0, 0, 0, 0}; // the part of the screen where it may show: low and high
};

/// Collects everything visible into one list of triangles, and draws it again for as long as nothing changes.
class UiPainter {
public:
	explicit UiPainter(World& world);
	~UiPainter();

	// --- What graphics paint with. Points are units of their rectangle, seen from its pivot.

	/// A box with round corners. `soft` blurs its edge over so many units; `ring` leaves only a line of that width.
	struct Shape {
		float radius = 0, soft = 0, ring = 0;
	};
	void Box(Vec2 low, Vec2 high, const Shape& shape, Color top, Color bottom);
	void Picture(const Texture& picture, Vec2 low, Vec2 high, Vec2 uvLow, Vec2 uvHigh, Color color);
	/// `corner` is the upper left one of the first line's box, `room` what the lines are aligned in.
	void Letters(const TextLayout& text, Vec2 corner, float room, float align, Color color, float outline, Color outlineColor);
	/// From now on only a part of what is painted shows; for one graphic.
	void CutSide(Vec2 low, Vec2 high);
	void CutBand(Vec2 from, Vec2 across, float width);
	void CutSector(Vec2 center, float fromDegrees, float degrees);

	// --- What the system says
	void Clear();
	void Begin(const UiPlace& place);
	/// Once all is painted: puts together what can be drawn with one call.
	void Finish();

	/// Draws what was painted: the part that stands in the scene, or the one on top of everything.
	void Draw(bool inScene);
	/// The largest part of the screen through which nothing shows: low and high, pixels.
	Vec4 Hidden() const { return hidden_; }
	/// A number that changes with the part that stands in the scene.
	uint64_t LookInScene() const;
	/// Everything has to be painted anew, since an atlas was full.
	bool IsStale() const;

private:
	friend struct UiGpu;
	struct Vertex {
		Vec4 place;
		Vec2 uv;
		Vec4 box; // half size, radius and softness (below 0: a ring) of a shape; x below 0: a letter or a picture
		uint8_t color[4];
	};
	struct Quad {
		Vec2 low, high, uvLow, uvHigh;
		Color bottom, top;
		Vec4 box;
	};
	enum Skills : char { Plain = 0, Shapes = 1, Pictures = 2, All = 3 }; // of a shader
	/// The texture that is read; null: the one with all icons; none: any will do.
	using PictureSource = std::optional<const Texture*>;
	/// A convex piece of what was painted.
	struct Piece {
		PictureSource picture;
		uint32_t first, count; // of its vertices
		Skills needs;
		bool inScene, isFlat;
	};
	struct Batch { // is drawn with one call
		PictureSource picture;
		Skills needs;
		size_t first, count; // of its indices
	};
	/// What lies in front of it shows: x * .x + y * .y + w * .z >= 0, in clip space.
	using Side = Vec3;
	struct Polygon;

	void Add(const Quad& quad, Skills needs, PictureSource picture = {});
	void Join(bool inScene, float least, bool isSoftware);
	void AddLetter(const Font::Glyph& glyph, Vec2 start, float perPixel, Color color);
	Side SideAt(Vec2 point, Vec2 normal) const;
	float LetterPixels() const;
	Vec4 Shown(Color color) const;
	void Store(std::vector<Piece>& pieces, Piece like, const Vertex* corners, size_t count);
	ScreenBox BoxOf(const Piece& piece) const;
	bool IsLevel(const Piece& piece) const;
	bool IsOpaque(const Piece& piece) const;
	bool HasOneColor(const Piece& piece) const;
	void Darken(std::span<const Piece> upper, const Piece& lower);
	void CutOut(std::vector<Piece>& pieces, size_t first, const ScreenBox& hidden);
	void CutHidden();
	void Upload();
	void UploadLetters(Int2 rows);

	World& world_;
	Font& font_;
	PictureAtlas icons_;
	UiPlace now_;
	std::array<Vec4, 3> toClip_; // where a point's x, its y and the pivot lie in clip space
	Vec2 shownLow_{0, 0}, shownHigh_{0, 0}; // the part of it where a flat graphic may show
	Vec2 screen_{1, 1};
	std::vector<std::vector<Side>> cuts_; // any of these parts shows; none: all
	std::vector<Vertex> vertices_;
	std::vector<Piece> pieces_;
	std::vector<uint32_t> indices_;
	std::vector<Batch> batches_[2]; // on top of everything, in the scene
	Vec4 hidden_{0, 0, 0, 0};
	int generation_ = 0;
	bool fresh_ = false; // not yet handed to the graphics card
	std::unique_ptr<struct UiGpu> gpu_;
};
