#pragma once
#include <unordered_map>
#include <vector>

#include "engine/core/World.h"
#include "engine/ui/Shelves.h"

/// The one font of the interface: measures letters, and draws them into an atlas at the sizes that are asked
/// for. Lengths are parts of the writing's size.
class Font {
public:
	Font();
	~Font();
	Font(const Font&) = delete;

	/// From the start of a letter to the start of the next.
	float Advance(char32_t letter, bool bold);

	struct Glyph {
		Int2 at{0, 0}, size{0, 0}; // in the atlas
		Vec2 offset{0, 0}; // pixels from the letter's start on the baseline to its lower left corner
	};
	/// `pixels` is the writing's size on the screen, `outline` the width of a rim around the letter.
	const Glyph& Get(char32_t letter, float pixels, bool bold, float outline);

	/// One byte a pixel, first row on top.
	static constexpr int AtlasSize = 2048;
	const std::vector<uint8_t>& Pixels() const { return pixels_; }
	/// The rows that changed since the last call, as from and to; equal when none did.
	Int2 TakeChangedRows();
	/// Counts how often the atlas was full and begun anew: all glyphs got before are void then.
	int Generation() const { return generation_; }

private:
	struct Library;
	bool Draw(char32_t letter, float pixels, bool bold, float outline, Glyph& out);
	bool Copy(const uint8_t* from, int pitch, Glyph& to);

	std::unique_ptr<Library> library_;
	std::unordered_map<uint32_t, float> advances_;
	std::unordered_map<uint64_t, Glyph> glyphs_;
	std::vector<uint8_t> pixels_;
	Int2 changed_{AtlasSize, 0};
	Shelves shelves_{Int2(AtlasSize), 1};
	int generation_ = 0;
};
