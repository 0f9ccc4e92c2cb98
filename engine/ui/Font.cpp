/*
 * Finds typefaces through fontconfig, measures letters and draws them with FreeType into one grey
 * atlas. Get draws each combination of letter, size, weight and rim once and then answers from its
 * map; Draw makes the bitmap and Copy finds room for it. When there is no room, the whole atlas
 * and its map are emptied and the generation goes up, so glyphs kept from earlier calls must be
 * asked for again. Copy also widens the range of rows that TakeChangedRows hands out.
 */
#include "engine/ui/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>

#include <algorithm>
#include <cmath>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace {
struct Typeface {
	const char* family;
	const char* weight; // for fontconfig
	const char* package;
};
/// Plain and bold: rounded Latin letters, and a face for all that they lack.
constexpr Typeface Latin[2] = {{"Quicksand Medium", "", "fonts-quicksand"}, {"Quicksand", ":bold", "fonts-quicksand"}};
constexpr Typeface Chinese[2] = {{"Noto Sans CJK SC", "", "fonts-noto-cjk"}, {"Noto Sans CJK SC", ":bold", "fonts-noto-cjk"}};

/// A font may go by several names.
bool HasFamily(const FcPattern* font, std::string_view family) {
	FcChar8* name = nullptr;
	for (int i = 0; FcPatternGetString(font, FC_FAMILY, i, &name) == FcResultMatch; i++)
		if (family == reinterpret_cast<const char*>(name)) return true;
	return false;
}
} // namespace

struct Font::Library {
	FT_Library free = nullptr;
	FT_Stroker stroker = nullptr;
	FcConfig* config = nullptr;
	bool hasComplained = false;
	std::unordered_map<const Typeface*, FT_Face> faces; // opened at first use; null: there is none

	Library() {
		// Without FreeType `config` stays null, Face then opens nothing, and letters become boxes.
		if (FT_Init_FreeType(&free)) return;
		FT_Stroker_New(free, &stroker);
		config = FcInitLoadConfigAndFonts();
	}
	~Library() {
		if (config) FcConfigDestroy(config);
		// The stroker lives in the library's memory, so it has to go first.
		if (stroker) FT_Stroker_Done(stroker);
		if (free) FT_Done_FreeType(free); // with its faces
	}
	FT_Face FaceFor(char32_t letter, bool bold) {
		FT_Face latin = Face(Latin[bold]);
		// The second face is returned even if it lacks the letter too; FreeType then draws that
		// face's sign for a missing glyph.
		return latin && FT_Get_Char_Index(latin, letter) ? latin : Face(Chinese[bold]);
	}
	FT_Face Face(const Typeface& typeface) {
		// The null is stored before the search, so a face that could not be opened is not looked
		// for again. The key is an address, which works because the typefaces are constants that
		// stay in place.
		auto [it, isNew] = faces.try_emplace(&typeface, nullptr);
		if (isNew && config) it->second = Open(typeface);
		return it->second;
	}
	FT_Face Open(const Typeface& typeface) {
		std::string pattern = std::string(typeface.family) + typeface.weight;
		FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(pattern.c_str()));
		FcConfigSubstitute(config, wanted, FcMatchPattern);
		FcDefaultSubstitute(wanted);
		FcResult result;
		// Fontconfig answers with the nearest font it has, even when the wanted family is not
		// installed; hence the check of the names below.
		FcPattern* found = FcFontMatch(config, wanted, &result);
		// Both strings belong to `found`, which must therefore outlive their use.
		FcChar8 *file = nullptr, *family = nullptr;
		int index = 0;
		if (found) {
			FcPatternGetString(found, FC_FAMILY, 0, &family);
			FcPatternGetString(found, FC_FILE, 0, &file);
			FcPatternGetInteger(found, FC_INDEX, 0, &index);
		}
		std::string name = family ? reinterpret_cast<const char*>(family) : "";
		FT_Face face = nullptr;
		if (file && FT_New_Face(free, reinterpret_cast<const char*>(file), index, &face)) face = nullptr;
		bool isOther = !face || !HasFamily(found, typeface.family);
		if (isOther && !std::exchange(hasComplained, true))
			LogError(std::string("the font ") + typeface.family + " is not installed (package " + typeface.package +
			    "); texts show in " + (face ? name : "boxes"));
		if (found) FcPatternDestroy(found);
		FcPatternDestroy(wanted);
		return face;
	}
};

Font::Font() : library_(std::make_unique<Library>()) {}
Font::~Font() = default;

float Font::Advance(char32_t letter, bool bold) {
	// Letters need 21 bits, so the top bit is free for the weight. The 0.6 stays when there is no
	// face or the letter fails to load.
	auto [it, isNew] = advances_.try_emplace(letter | uint32_t(bold) << 31, 0.6f);
	FT_Face face = isNew ? library_->FaceFor(letter, bold) : nullptr;
	// Unscaled font units divided by the em: 600 of 1000 gives 0.6, good for every size.
	if (face && !FT_Load_Char(face, letter, FT_LOAD_NO_SCALE))
		it->second = float(face->glyph->advance.x) / float(face->units_per_EM);
	return it->second;
}

const Font::Glyph& Font::Get(char32_t letter, float pixels, bool bold, float outline) {
	pixels = std::clamp(pixels, 4.f, 240.f);
	outline = std::clamp(outline, 0.f, 60.f);
	// Sizes count in sixteenths and rims in eighths of a pixel, so 32.03 shares the glyph of 32.
	// The clamps above keep the fields apart: 240 * 16 = 3840 fits well below bit 36.
	uint64_t key =
	    letter | uint64_t(std::lround(pixels * 16)) << 21 | uint64_t(bold) << 36 | uint64_t(std::lround(outline * 8)) << 37;
	auto [it, isNew] = glyphs_.try_emplace(key);
	if (!isNew) return it->second;
	if (pixels_.empty()) pixels_.resize(size_t(AtlasSize) * AtlasSize);
	Glyph made;
	// Clearing the map invalidates `it`, so the new glyph is stored by its key.
	if (!Draw(letter, pixels, bold, outline, made)) { // full: begin anew
		glyphs_.clear();
		std::fill(pixels_.begin(), pixels_.end(), uint8_t(0));
		changed_ = {0, AtlasSize};
		shelves_ = Shelves(Int2(AtlasSize), 1);
		generation_++;
		Draw(letter, pixels, bold, outline, made);
		return glyphs_[key] = made;
	}
	return it->second = made;
}

/// False when the atlas has no room for it.
bool Font::Draw(char32_t letter, float pixels, bool bold, float outline, Glyph& out) {
	// True with an empty glyph means that there is nothing to draw, here and on the FreeType
	// failures below; Get keeps that answer as well.
	if (letter <= ' ') return true;
	FT_Face face = library_->FaceFor(letter, bold);
	if (!face) { // a box stands in for every letter
		std::vector<uint8_t> box(size_t(pixels) * size_t(pixels), 255);
		out = {{0, 0}, {int(pixels * 0.5f), int(pixels * 0.7f)}, {0, 0}};
		return Copy(box.data(), int(pixels), out);
	}
	// FreeType counts in 64ths of a point, and at 72 dpi a point is a pixel: 32 pixels are 2048.
	FT_Set_Char_Size(face, 0, FT_F26Dot6(std::lround(pixels * 64)), 72, 72);
	if (FT_Load_Char(face, letter, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT)) return true;
	FT_Glyph glyph;
	if (FT_Get_Glyph(face->glyph, &glyph)) return true;
	if (outline > 0) {
		FT_Stroker_Set(library_->stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
		// Takes the outer border only, so the filled result is the letter grown by the rim, and
		// replaces the plain glyph.
		FT_Glyph_StrokeBorder(&glyph, library_->stroker, false, true);
	}
	bool fits = true;
	if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true)) {
		auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
		const FT_Bitmap& map = drawn->bitmap;
		out.size = {int(map.width), int(map.rows)};
		// `top` is the height of the first row above the baseline: 20 with 26 rows gives -6, a
		// letter that reaches below the line.
		out.offset = {float(drawn->left), float(drawn->top - int(map.rows))};
		fits = Copy(map.buffer, map.pitch, out);
	}
	FT_Done_Glyph(glyph);
	return fits;
}

/// Into the atlas; false when that has no room.
bool Font::Copy(const uint8_t* from, int pitch, Glyph& to) {
	std::optional<Int2> at = shelves_.Reserve(to.size);
	if (!at) return false;
	to.at = *at;
	for (int y = 0; y < to.size.y; y++)
		std::copy_n(from + y * pitch, to.size.x, &pixels_[size_t(at->y + y) * AtlasSize + size_t(at->x)]);
	changed_ = {std::min(changed_.x, at->y), std::max(changed_.y, at->y + to.size.y)};
	return true;
}
Int2 Font::TakeChangedRows() {
	Int2 rows = changed_;
	// An empty range that the min and max in Copy widen correctly: rows 100 to 130 and 90 to 110
	// become 90 to 130.
	changed_ = {AtlasSize, 0};
	return rows.x < rows.y ? rows : Int2{0, 0};
}
