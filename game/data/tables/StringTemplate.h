#pragma once
#include "game/data/tables/TextTable.h"

/// The visible texts of the game in the current language: `StringTemplate::TextOf("Tip:AD")`.
///
/// Texts are written in assets/texts/, a file for each feature, both languages side by side:
///
///	# Toasts
///	Tip:AD | Watch an ad | 看广告
///
/// A key stands in one file only. "{0}" is filled by the code, "/n" breaks the line of a label, and " | " separates.
/// Joined, the files are the tables "StringTemplate" and "StringTemplate_Chinese"; a table file with such a name
/// takes their place.
struct StringTemplate : TextTable<StringTemplate> {
	std::string text;
	TABLE(StringTemplate, text)

	/// For faults: a line that can't be read is why the texts of its subject are missing.
	static std::string Subject(const std::string& key) { return "texts of " + key.substr(key.rfind(':') + 1); }
	/// The text, or the key itself when there is none.
	static std::string TextOf(const std::string& key) {
		Row row = Tem(key);
		return row ? row->text : key;
	}
};

/// Several texts named by one field. An unknown one is an empty entry.
using TextList = std::vector<StringTemplate::Row>;
inline StringTemplate::Row FirstOf(const TextList& texts) { return texts.empty() ? nullptr : texts[0]; }
