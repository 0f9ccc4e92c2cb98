#include "engine/ui/TextLayout.h"

#include <algorithm>

static constexpr float LineHeight = 1.25f, CapHeight = 0.72f; // parts of the size

namespace {
/// Reads a text letter by letter and keeps account of its tags.
class TagReader {
public:
	struct State {
		float size;
		bool bold, colored;
		Color color;
	};

	TagReader(std::string_view text, const TextStyle& style) : rest_(text), tags_(style.tags), base_(style.size) {
		open_.push_back({"", {style.size, style.bold, false, {}}});
	}
	/// The next letter, or a sprite's name in `sprite`; 0 at the end.
	char32_t Next(std::string& sprite) {
		sprite.clear();
		while (!rest_.empty()) {
			if (tags_ && rest_[0] == '<' && ReadTag(sprite)) {
				if (!sprite.empty()) return U'\uFFFC';
				continue;
			}
			return NextCode();
		}
		return 0;
	}
	const State& Now() const { return open_.back().second; }

private:
	char32_t NextCode() {
		auto byte = [&](size_t i) { return i < rest_.size() ? uint8_t(rest_[i]) : 0u; };
		unsigned first = byte(0);
		size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
		char32_t code = length == 1 ? first : first & (0xFFu >> (length + 1));
		for (size_t i = 1; i < length; i++) {
			if ((byte(i) & 0xC0) != 0x80) { // broken: show that there was something
				length = i;
				code = U'\uFFFD';
				break;
			}
			code = code << 6 | (byte(i) & 0x3F);
		}
		rest_.remove_prefix(std::min(length, rest_.size()));
		return code;
	}

	/// False when it is no tag of ours: then it is shown as it stands.
	bool ReadTag(std::string& sprite) {
		size_t end = rest_.find('>');
		if (end == rest_.npos) return false;
		std::string_view tag = rest_.substr(1, end - 1);
		if (!Apply(tag, sprite)) return false;
		rest_.remove_prefix(end + 1);
		return true;
	}
	bool Apply(std::string_view tag, std::string& sprite) {
		if (tag.starts_with('/')) return Close(tag.substr(1));
		size_t equals = std::min(tag.find('='), tag.size());
		std::string name(tag.substr(0, equals));
		std::string_view value = tag.substr(std::min(equals + 1, tag.size()));
		if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
		State next = Now();
		if (name == "b") {
			next.bold = true;
		} else if (name == "color") {
			if (!Color::Parse(value, next.color)) return false;
			next.colored = true;
		} else if (name == "size") {
			float n = std::strtof(std::string(value).c_str(), nullptr);
			if (n <= 0) return false;
			next.size = value.ends_with('%') ? base_ * n / 100 : n;
		} else if (name == "sprite") {
			sprite = value;
			return !sprite.empty();
		} else {
			return false;
		}
		open_.push_back({name, next});
		return true;
	}
	bool Close(std::string_view name) {
		for (size_t i = open_.size(); i-- > 1;)
			if (open_[i].first == name) {
				open_.erase(open_.begin() + long(i)); // wrongly nested: the inner one keeps what it had
				return true;
			}
		return name == "b" || name == "color" || name == "size";
	}

	std::string_view rest_;
	bool tags_;
	float base_;
	std::vector<std::pair<std::string, State>> open_;
};

bool IsWide(char32_t c) { return c >= 0x2E80 && c < 0xFFF0; } // written without spaces
bool StaysWithLast(char32_t c) {
	static constexpr std::u32string_view Closing = U"，。！？；：、）》」』】”’…,.!?;:)%]}";
	return Closing.find(c) != Closing.npos;
}
bool StaysWithNext(char32_t c) {
	static constexpr std::u32string_view Opening = U"（《「『【“‘([{";
	return Opening.find(c) != Opening.npos;
}

constexpr char32_t TyingSpace = 0xA0;
/// A number and its unit stay on one line.
void TieUnits(std::vector<TextLayout::Letter>& letters) {
	auto code = [&](size_t i) { return i < letters.size() ? letters[i].code : U' '; };
	auto isWord = [](char32_t c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; };
	auto isUnit = [&](size_t i) { return IsWide(code(i)) || ((code(i) == 'm' || code(i) == 's') && !isWord(code(i + 1))); };
	for (size_t i = 1; i < letters.size(); i++)
		if (code(i) == ' ' && code(i - 1) >= '0' && code(i - 1) <= '9' && isUnit(i + 1)) letters[i].code = TyingSpace;
}

constexpr float ShortestLine = 0.3f; // of the width

/// Puts letters into lines.
class Setter {
public:
	Setter(TextLayout& out, const TextStyle& style) : out_(out), style_(style) {}

	/// `isLastSign`: a wide one after which its paragraph has only punctuation. It does not stand alone on a line while the one
	/// before can spare one.
	/// `rest`: how wide its paragraph is from here on.
	void Add(TextLayout::Letter letter, bool isLastSign, float rest) {
		if (letter.code == '\n') return EndLine(out_.letters.size(), letter.size);
		auto& letters = out_.letters;
		if (isLastSign) lastSign_ = letters.size();
		bool fits = !style_.width || x_ + letter.width <= style_.width + 0.01f || letter.code == ' ' || letters.size() == first_;
		if (!fits) BreakBefore(letter, rest);
		letter.place.x = x_;
		x_ += letter.width;
		letters.push_back(letter);
	}
	void Finish(float size) { EndLine(out_.letters.size(), size); }

private:
	/// Moves the last word down when it would reach over the edge.
	void BreakBefore(const TextLayout::Letter& next, float rest) {
		auto& l = out_.letters;
		size_t at = PauseBefore(rest);
		char32_t after = at < l.size() ? l[at].code : next.code;
		while (at > first_ && ((at == lastSign_ && at - first_ > 2) || !MayBreak(l[at - 1].code, after))) after = l[--at].code;
		if (at == first_) at = l.size(); // one long word: cut it
		EndLine(at, next.size);
		for (size_t i = at; i < l.size(); i++) {
			l[i].place.x = x_;
			x_ += l[i].width;
		}
	}
	/// Where nothing but the sense divides words, the last two lines part at a comma or a stop, when both have room then.
	size_t PauseBefore(float rest) const {
		static constexpr std::u32string_view Pauses = U"，、。！？；：";
		auto& l = out_.letters;
		for (size_t at = l.size(); at > first_; at--) {
			float first = l[at - 1].place.x + l[at - 1].width;
			if (first < style_.width * ShortestLine || x_ - first + rest > style_.width) break;
			if (Pauses.find(l[at - 1].code) != Pauses.npos) return at;
		}
		return l.size();
	}
	static bool MayBreak(char32_t a, char32_t b) {
		if (a == ' ') return true;
		if (b == ' ' || a == TyingSpace || StaysWithLast(b) || StaysWithNext(a)) return false;
		return IsWide(a) || IsWide(b) || (a == '-' && !(b >= '0' && b <= '9')); // a minus stays with its number
	}
	void EndLine(size_t end, float size) {
		auto& l = out_.letters;
		float height = 0, width = 0;
		for (size_t i = first_; i < end; i++) {
			height = std::max(height, l[i].size);
			if (l[i].code != ' ') width = l[i].place.x + l[i].width;
		}
		if (end == first_) height = size;
		float line = height * LineHeight * style_.lineSpacing;
		float baseline = out_.size.y + (line + height * CapHeight) / 2;
		for (size_t i = first_; i < end; i++) l[i].place.y = l[i].sprite < 0 ? baseline : baseline + l[i].size * 0.24f;
		out_.lines.push_back({first_, end, width});
		out_.size = {std::max(out_.size.x, width), out_.size.y + line};
		first_ = end;
		x_ = 0;
	}

	TextLayout& out_;
	const TextStyle& style_;
	size_t first_ = 0, lastSign_ = 0;
	float x_ = 0;
};
} // namespace

TextLayout::TextLayout(Font& font, std::string_view text, const TextStyle& style) {
	TagReader reader(text, style);
	std::vector<Letter> all;
	std::string sprite;
	while (char32_t code = reader.Next(sprite)) {
		auto& now = reader.Now();
		Letter letter{code, {0, 0}, now.size, 0, now.bold, now.colored, now.color, -1};
		if (!sprite.empty()) {
			letter.sprite = int(sprites.size());
			letter.width = now.size * 1.25f;
			sprites.push_back(sprite.find('/') == sprite.npos ? "UI/Icons/" + sprite : sprite);
		} else if (code != '\n') {
			letter.width = font.Advance(code, now.bold) * now.size;
		}
		all.push_back(letter);
	}
	TieUnits(all);
	std::vector<float> rest(all.size() + 1);
	for (size_t i = all.size(); i-- > 0;) rest[i] = all[i].code == '\n' ? 0 : all[i].width + rest[i + 1];
	Setter setter(*this, style);
	for (auto letter = all.begin(); letter != all.end(); ++letter) {
		bool isSign = IsWide(letter->code) && !StaysWithLast(letter->code);
		auto next = isSign ? std::find_if(letter + 1, all.end(), [](auto& l) { return !StaysWithLast(l.code); }) : letter;
		setter.Add(*letter, isSign && (next == all.end() || next->code == '\n'), rest[size_t(letter - all.begin())]);
	}
	setter.Finish(reader.Now().size);
}

std::string WithoutTags(std::string_view text) {
	std::string plain, sprite;
	TagReader reader(text, {});
	while (char32_t c = reader.Next(sprite)) {
		if (!sprite.empty()) continue;
		if (c < 0x80) {
			plain += char(c);
		} else if (c < 0x800) {
			plain += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
		} else if (c < 0x10000) {
			plain += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
		} else {
			plain += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
		}
	}
	return plain;
}
