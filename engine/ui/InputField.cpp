/*
 * Edits a single line of UTF-8 text with the keyboard and the pointer. In each update while
 * editing, OnUpdate hands the frame's strokes to Take, which moves the caret or passes text on to
 * Write, and Show then brings the label up to date. The caret and the anchor are byte offsets into
 * the text; what lies between them is marked, and when they are equal nothing is. Edits keep both
 * where a letter begins, while the label counts in letters, so places are converted on the way to
 * it and back.
 */
#include <algorithm>
#include <cmath>

#include "engine/input/Input.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"

REGISTER_COMPONENT(InputField)

static constexpr double DoubleClick = 0.4; // s

// In UTF-8 the bytes 10xxxxxx continue a letter. "é" is C3 A9: only A9 counts as inside, so
// LettersIn gives 1 for these two bytes.
static bool IsInsideLetter(char c) { return (uint8_t(c) & 0xC0) == 0x80; }
static size_t LettersIn(std::string_view text) { return text.size() - size_t(std::ranges::count_if(text, IsInsideLetter)); }

/// Only what stands in the first line that isn't empty: codes are copied with what is around them.
static std::string_view LineToPaste(std::string_view copied) {
	// For blank text the search gives npos; the minimum turns that into the whole length, so
	// everything is removed.
	copied.remove_prefix(std::min(copied.size(), copied.find_first_not_of(" \t\r\n")));
	copied = copied.substr(0, copied.find_first_of("\r\n"));
	// When nothing is found, npos + 1 wraps to 0 and the result is empty.
	return copied.substr(0, copied.find_last_not_of(" \t") + 1);
}

void InputField::OnEnable() { Show(); }
void InputField::OnDisable() {
	Selectable::OnDisable();
	if (!IsEditing()) return;
	world->Get<UiSystem>().Select(nullptr);
	world->Get<Input>().WantText(false); // else the system would go on composing words from the keys that steer
}
void InputField::OnSelect() {
	if (!CanInteract()) return;
	world->Get<Input>().WantText(true);
	PutCaret(text.size(), false);
}
// Raises onFinish as OnSubmit does, so a listener can hear the same text twice.
void InputField::OnDeselect() {
	world->Get<Input>().WantText(false);
	Show();
	onFinish.Raise(text);
}
void InputField::OnSubmit() { onFinish.Raise(text); }

void InputField::SetText(std::string newText) {
	text = std::move(newText);
	PutCaret(text.size(), false);
	Show();
}

void InputField::OnUpdate(float) {
	if (!IsEditing()) return;
	if (!world->Get<Input>().WantsText() && CanInteract()) OnSelect(); // a dialog before it has gone
	std::string before = text;
	// If either end lies beyond the text, the marking is dropped. With the caret at 3, the anchor
	// at 8 and 5 bytes left, both end at 3.
	PutCaret(std::min(caret_, text.size()), std::max(caret_, anchor_) <= text.size()); // somebody else may have written
	for (const Stroke& stroke : std::vector(world->Get<Input>().Strokes())) Take(stroke);
	Show();
	// Raised once for all strokes of the frame, and not when they cancel each other out.
	if (text != before) onChange.Raise(text);
}

// ---- Writing

void InputField::Take(const Stroke& s) {
	if (!s.text.empty()) return Write(s.text);
	auto is = [&](const char* key, bool withModifier = true) { return withModifier && s.key == key; };
	auto [first, end] = std::minmax({caret_, anchor_});
	bool isMarked = first != end;
	if (text.empty() && (is("Left") || is("Right"))) // there is no way to go in here
		return world->Get<UiSystem>().Move(is("Left") ? MoveDirection::Left : MoveDirection::Right);
	if (is("Tab")) return world->Get<UiSystem>().Step(s.isShift);
	// Without shift, a marked part collapses to its near end instead of stepping on: with 2 to 5
	// marked, Left goes to 2 and Right to 5.
	if (is("Left")) return PutCaret(isMarked && !s.isShift ? first : Beside(caret_, -1, s.isCtrl), s.isShift);
	if (is("Right")) return PutCaret(isMarked && !s.isShift ? end : Beside(caret_, 1, s.isCtrl), s.isShift);
	if (is("Home")) return PutCaret(0, s.isShift);
	if (is("End")) return PutCaret(text.size(), s.isShift);
	if (is("A", s.isCtrl)) return anchor_ = 0, PutCaret(text.size(), true);
	if (is("V", s.isCtrl) || is("Insert", s.isShift)) return Write(LineToPaste(world->Get<Input>().Clipboard()));
	bool cuts = is("X", s.isCtrl) || is("Delete", s.isShift);
	if (isMarked && (cuts || is("C", s.isCtrl) || is("Insert", s.isCtrl)))
		world->Get<Input>().SetClipboard(text.substr(first, end - first));
	// Marks the neighbouring letter or word, so that the Write below erases it. At the edge of the
	// text Beside stays put and nothing is erased.
	if (!isMarked && !cuts && (is("Backspace") || is("Delete"))) PutCaret(Beside(caret_, is("Delete") ? 1 : -1, s.isCtrl), true);
	if (cuts || is("Backspace") || is("Delete")) Write("");
}

/// In the place of what is marked.
void InputField::Write(std::string_view written) {
	auto [first, end] = std::minmax({caret_, anchor_});
	text.erase(first, end - first);
	// Counted after the marked part is gone, so replacing works in a full field. The limit is in
	// letters; without one, the byte count is always enough.
	size_t room = limit > 0 ? size_t(limit) - std::min(size_t(limit), LettersIn(text)) : written.size();
	for (char c : written) {
		if (uint8_t(c) < ' ') continue;
		// Only the first byte of a letter uses up room, so a letter goes in whole or not at all.
		if (!IsInsideLetter(c) && room-- == 0) break;
		text.insert(first++, 1, c);
	}
	PutCaret(first, false);
}

void InputField::PutCaret(size_t to, bool marks) {
	// ShowCaret blinks from this moment, so a caret that has just moved can be seen.
	if (to != caret_) rests_ = world->time.realNow;
	caret_ = to;
	if (!marks) anchor_ = to;
}

/// The next place where a letter begins, or a word.
size_t InputField::Beside(size_t place, int way, bool byWord) const {
	auto isStart = [&](size_t i) {
		// Both ends count as starts, which stops the loop below and keeps text[i - 1] in range.
		if (i == 0 || i == text.size()) return true;
		return !IsInsideLetter(text[i]) && (!byWord || (text[i] != ' ' && text[i - 1] == ' '));
	};
	if (place == (way > 0 ? text.size() : 0)) return place;
	// For -1 the unsigned sum wraps around to one less.
	do place += size_t(way);
	while (!isStart(place));
	return place;
}

// ---- The mouse

size_t InputField::PlaceAt(Vec2 screen) const {
	Vec2 local;
	if (!label || !label->GetRect()->ScreenToLocal(screen, local)) return text.size();
	size_t place = 0;
	// The label counts letters and the caret bytes, so this walks from the start, letter by
	// letter.
	for (size_t letters = label->NearestGap(local); letters > 0; letters--) place = Beside(place, 1, false);
	return place;
}
void InputField::OnPointerDown(const PointerEvent& e) {
	Selectable::OnPointerDown(e);
	if (e.button || IsHeldAgainst(e.pointer) || !IsEditing()) return;
	auto& input = world->Get<Input>();
	size_t place = PlaceAt(e.position);
	// The exchange stands left of the &&, so the time is stored even when the place differs.
	bool isSecond = world->time.realNow - std::exchange(pressed_, world->time.realNow) < DoubleClick && place == caret_;
	PutCaret(place, input.Held("leftShift") || input.Held("rightShift"));
	if (!isSecond) return;
	// One step on and then back finds the start of the word even when the press was right at it.
	// In "ab cd", place 0 gives 0, and the next line marks up to 3, blank included.
	anchor_ = Beside(Beside(place, 1, false), -1, true); // the word under it
	PutCaret(Beside(anchor_, 1, true), true);
}
void InputField::OnDrag(const PointerEvent& e) {
	if (!e.button && !IsHeldAgainst(e.pointer) && IsEditing()) PutCaret(PlaceAt(e.position), true);
}

// ---- What can be seen

void InputField::Show() {
	if (label) {
		label->tags = false; // whatever is typed
		label->text = text;
	}
	if (hint) hint->SetActive(text.empty() && !IsEditing());
	if (label && caret && marked) ShowCaret();
}
void InputField::ShowCaret() {
	bool isEditing = IsEditing();
	caret->object->SetActive(isEditing && std::fmod(world->time.realNow - rests_, 1) < 0.55);
	marked->object->SetActive(isEditing && caret_ != anchor_);
	if (!isEditing) return;
	auto gapAt = [&](size_t place) { return label->GapAt(LettersIn(std::string_view(text).substr(0, place))); };
	auto [low, high] = gapAt(caret_);
	// The braces make minmax return copies; with two plain arguments it would return references to
	// temporaries.
	auto [first, last] = std::minmax({low.x, gapAt(anchor_).first.x});
	caret->SetHeight(high.y - low.y);
	// Comes after SetHeight, because PutCorner works with the current size. Half the width is
	// taken off to centre the caret on the gap.
	caret->PutCorner(low - Vec2(caret->Size().x / 2, 0));
	marked->SetSize({last - first, high.y - low.y});
	marked->PutCorner({first, low.y});
	const Rect& line = *label->GetRect();
	world->Get<Input>().ShowCaretAt(line.LocalToScreen(low), line.LocalToScreen(high));
}
