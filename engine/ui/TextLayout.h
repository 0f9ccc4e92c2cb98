#pragma once
#include "engine/ui/Font.h"

/// How a text is to be set.
struct TextStyle {
	float size = 32;
	float width = 0; // lines break there; 0: only where the text says so
	float lineSpacing = 1;
	bool bold = false;
	bool tags = true;
};

/// A text that is cut into lines. Places are units from the upper left corner, y down.
struct TextLayout {
	struct Letter {
		char32_t code;
		Vec2 place; // on the baseline; of a sprite: its lower left corner
		float size, width;
		bool bold, colored;
		Color color;
		int sprite; // in `sprites`; -1 for a letter
	};
	struct Line {
		size_t first, end; // letters
		float width;
	};
	std::vector<Letter> letters;
	std::vector<Line> lines;
	std::vector<std::string> sprites; // paths of pictures
	Vec2 size{0, 0};
	float scale = 1; // by which it is drawn smaller, to fit

	TextLayout(Font& font, std::string_view text, const TextStyle& style);
};

/// The text without its tags; a sprite reads as nothing.
std::string WithoutTags(std::string_view text);
