/*
 * Measures how many slips lie between two words and words the ends of error messages by that.
 * ChoicesFor lists the choices only when MeantInstead finds none that is close.
 */
#include "engine/core/Spelling.h"

#include <algorithm>
#include <vector>

bool IsMisspelt(std::string_view word, std::string_view meant) {
	size_t shorter = std::min(word.size(), meant.size()), longer = std::max(word.size(), meant.size());
	int slips = shorter < 3 ? 0 : shorter < 6 ? 1 : 2;
	if (word == meant || longer - shorter > size_t(slips)) return false;
	// Rows of a table: now[j] holds the slips between the first i letters of word and the first j
	// of meant. A swap looks two rows back, hence before.
	std::vector<int> before, last(meant.size() + 1), now(meant.size() + 1); // slips from the words' first letters to each other
	for (size_t j = 0; j < last.size(); j++) last[j] = int(j);
	for (size_t i = 1; i <= word.size(); i++) {
		now[0] = int(i);
		for (size_t j = 1; j <= meant.size(); j++) {
			now[j] = std::min({last[j] + 1, now[j - 1] + 1, last[j - 1] + (word[i - 1] != meant[j - 1])});
			// "Bxo" for "Box" counts one slip here, where replacing letters would count two.
			bool areSwapped = i > 1 && j > 1 && word[i - 1] == meant[j - 2] && word[i - 2] == meant[j - 1];
			if (areSwapped) now[j] = std::min(now[j], before[j - 2] + 1);
		}
		before = last;
		last = now;
	}
	return last.back() <= slips;
}

std::string LowerCase(std::string_view text) {
	std::string lower(text);
	for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
	return lower;
}

// Without a byte order mark, a zero byte near the start gives it away: plain Latin letters have
// one in each pair.
bool IsUtf16(std::string_view text) {
	return text.starts_with("\xFF\xFE") || text.starts_with("\xFE\xFF") || text.substr(0, 4).find('\0') != text.npos;
}

std::string MeantInstead(std::string_view word, const std::vector<std::string>& choices) {
	std::string meant;
	for (const std::string& choice : choices)
		if (IsMisspelt(word, choice)) meant += (meant.empty() ? "; did you mean '" : " or '") + choice + "'";
	return meant.empty() ? meant : meant + "?";
}

std::string ChoicesFor(std::string_view word, const std::vector<std::string>& choices) {
	constexpr size_t Most = 40;
	std::string text = MeantInstead(word, choices);
	if (!text.empty()) return text;
	for (size_t i = 0; i < std::min(choices.size(), Most); i++) text += (i ? ", " : "; there are ") + choices[i];
	return choices.size() > Most ? text + "..." : text;
}
