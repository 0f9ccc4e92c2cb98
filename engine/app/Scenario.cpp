/*
 * Reads a script, checks it as a whole and plays it against a running world. The constructor holds
 * each line against the known forms, so the steps can rely on the number and shape of their words.
 * ReadStart takes the settings at the top and leaves next_ at the first other line; Play goes on
 * from there with one ScenarioStep per line, until the script ends, a step fails or a restart
 * comes. TakeRestart steps over that line, and ReadStart can then continue behind it. Loops,
 * patience and the remembered counts live in the Scenario, because a step lasts for one line.
 */
#include "engine/app/Scenario.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/app/Pointing.h"
#include "engine/core/NumberIn.h"
#include "engine/core/Spelling.h"
#include "engine/core/UsedMemory.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"

namespace {
constexpr double DragTime = 0.3; // s, when the script doesn't say
constexpr double AwayFrame = 1 / 60.0; // s that a frame without the focus counts for
constexpr double MemorySlack = 64; // KB, when the script doesn't say
using Pointing::TheMouse;

// A # starts a remark just at the beginning of a word: "shot a#1.png # later" gives shot and
// a#1.png. A text in quotes becomes one word without them.
std::vector<std::string> WordsOf(const std::string& line) {
	std::vector<std::string> words;
	std::istringstream in(line);
	for (std::string word; in >> std::ws && in.peek() != '#' && in.peek() != EOF; words.push_back(word))
		if (in.peek() == '"')
			in >> std::quoted(word);
		else
			in >> word;
	return words;
}

/// What each step looks like. A word in capitals stands for another one, and those in brackets may be missing.
constexpr const char* Forms[] = {"scene NAME", "size SIZE", "language NAME", "seed NUMBER", "developer", "wait NUMBER",
    "press pad BUTTON", "press KEY", "hold pad BUTTON", "hold KEY", "release pad BUTTON", "release KEY", "stick NAME POINT",
    "type TEXT", "click PLACE", "tap PLACE", "drag PLACE to PLACE [NUMBER]", "swipe PLACE to PLACE [NUMBER]", "mouse down PLACE",
    "mouse move PLACE [NUMBER]", "mouse up", "wheel NUMBER", "finger NUMBER down PLACE", "finger NUMBER move PLACE [NUMBER]",
    "finger NUMBER up", "plug pad [LAYOUT]", "unplug pad", "focus lost", "focus gained", "background NUMBER", "restart [NUMBER]",
    "remember", "repeat COUNT", "end", "call CALL", "shot FILE", "patience NUMBER"};

// The shapes named here are tested, any other word in capitals takes whatever stands there, and
// the rest must match exactly. The %c after a point catches leftovers: "3,4x" reads three values
// and is refused.
bool Fits(const std::string& word, std::string_view wanted) {
	float x, y;
	char end;
	if (wanted == "NUMBER") return NumberIn<double>(word).has_value();
	// At least 1, because the lines of a loop have been played once before its end is reached.
	if (wanted == "COUNT") return NumberIn<double>(word).value_or(0) >= 1;
	if (wanted == "SIZE") return ReadScreenSize(word).has_value();
	if (wanted == "POINT") return std::sscanf(word.c_str(), "%f,%f%c", &x, &y, &end) == 2;
	return std::isupper(static_cast<unsigned char>(wanted[0])) || word == wanted;
}
bool Fits(const std::vector<std::string>& words, const std::string& form) {
	size_t i = 0;
	std::istringstream in(form);
	for (std::string wanted; in >> wanted; i++) {
		// "drag A to B" runs out of words at [NUMBER] and fits; with a fifth word the brackets
		// come off, and that word has to be a number.
		if (wanted[0] == '[' && i == words.size()) return true;
		if (wanted[0] == '[') wanted = wanted.substr(1, wanted.size() - 2);
		if (i == words.size() || !Fits(words[i], wanted)) return false;
	}
	return i == words.size();
}
/// Whether every word of an expectation counts: one that skipped some would hold too easily.
bool IsWellPut(const std::vector<std::string>& words) {
	// In "expect no text Hello" the subject is word 2 and two words are left. With two words in
	// all, "no" is itself the subject.
	size_t first = words.size() > 2 && words[1] == "no" ? 2 : 1, left = words.size() - first;
	if (words.size() < 2) return false;
	const std::string& what = words[first];
	constexpr std::array Signs{"=", "!=", "<", ">", "<=", ">="};
	// A field needs exactly itself, a sign and a value, so "no" before it is possible here but is
	// turned down by Holds.
	if (what.find(':') != what.npos) return left == 3 && std::ranges::count(Signs, words[first + 1]) == 1;
	bool takesWord = what == "text" || what == "scene" || what == "selected" || what == "remembered";
	return left <= size_t(1 + takesWord);
}
/// What is wrong with the words of a step; empty when nothing is.
std::string FlawOf(const std::vector<std::string>& words) {
	if (words[0] == "expect")
		return IsWellPut(words) ? "" : "a text with spaces stands in quotes, and a comparison reads like Door:Lock.turns >= 2";
	std::string forms;
	std::vector<std::string> verbs;
	for (std::string form : Forms) {
		if (Fits(words, form)) return "";
		verbs.push_back(form.substr(0, form.find(' ')));
		if (verbs.back() == words[0]) forms += (forms.empty() ? "'" : " or '") + form + "'";
	}
	// This drops equal neighbours alone, which is enough as long as Forms keeps the forms of a
	// verb together.
	verbs.erase(std::unique(verbs.begin(), verbs.end()), verbs.end());
	if (!forms.empty()) return "expected " + forms;
	return "this is no step; engine/app/Scenario.h lists them" + MeantInstead(words[0], verbs);
}
} // namespace

std::optional<Int2> ReadScreenSize(const std::string& text) {
	Int2 size;
	// Both sides have to be above zero: 0x720 gives nothing.
	bool sound = std::sscanf(text.c_str(), "%dx%d", &size.x, &size.y) == 2 && size.x > 0 && size.y > 0;
	return sound ? std::optional(size) : std::nullopt;
}

/// One line of a script, and how it is carried out.
class ScenarioStep {
public:
	ScenarioStep(Scenario& script, World& world, const Scenario::Line& line)
	    : script_(script), world_(world), number_(line.number), words_(line.words) {}

	Task Play() {
		const std::string& verb = words_[0];
		// Steps that steer the script are done without a frame going by.
		if (Steer(verb)) co_return;
		if (verb == "wait") {
			if (world_.HasFocus())
				co_await RealSeconds(Number(1));
			else
				co_await StayAway(Number(1));
		} else if (verb == "press") {
			Push(true);
			// The frame between lets the program see the key held before it comes up again.
			co_await NextFrame();
			Push(false);
			co_await NextFrame();
		} else if (verb == "click" || verb == "tap") {
			// A click is a drag from a place to itself in no time, which Drag turns into a tap.
			// Touches use finger 0.
			co_await Drag(verb == "click" ? TheMouse : 0, Word(1), Word(1), 0);
		} else if (verb == "drag" || verb == "swipe") {
			// In "drag A to B 0.5" word 2 is the "to", so the target is word 3 and the time word
			// 4.
			co_await Drag(verb == "drag" ? TheMouse : 0, Word(1), Word(3), Number(4, DragTime));
		} else if (verb == "mouse") {
			co_await Point(TheMouse, 1);
		} else if (verb == "finger") {
			// The finger's number takes word 1, so what it does starts one word later than with
			// the mouse.
			co_await Point(int(Number(1)), 2);
		} else if (verb == "scene") {
			world_.LoadScene(Word(1));
			while (world_.IsLoadingScene()) co_await NextFrame();
		} else if (verb == "shot") {
			co_await EndOfFrame(); // only then is everything in its place
			Shoot(Word(1));
			co_await NextFrame();
		} else if (verb == "expect") {
			co_await Expect();
		} else {
			// What a device or the program does takes effect at once and then gets one frame to
			// show.
			if (!UseDevice(verb)) UseProgram(verb);
			co_await NextFrame();
		}
	}
	bool Failed() const { return failed_; }

private:
	bool Has(size_t words) const { return words_.size() >= words; }
	std::string Word(size_t i) const { return i < words_.size() ? words_[i] : ""; }
	double Number(size_t i, double otherwise = 0) {
		return i < words_.size() ? NumberIn<double>(words_[i]).value_or(otherwise) : otherwise;
	}
	Input& Keys() const { return world_.Get<Input>(); }
	UiSystem& Ui() const { return world_.Get<UiSystem>(); }
	void Fail(const std::string& text) {
		// The first failure alone is logged. The step isn't broken off by it, so callers look at
		// failed_ before they go on.
		if (std::exchange(failed_, true)) return;
		std::string step;
		for (auto& word : words_) step += word.find(' ') == word.npos ? " " + word : " \"" + word + "\"";
		LogError(script_.file_ + ":" + std::to_string(number_) + ":" + step + ": " + text);
	}

	/// Frames go by and the device's clock runs, but the world's own does not.
	Task StayAway(double seconds) {
		// The whole time is added at once and the frames follow: 0.5 s are about 30 of them.
		script_.away_ += seconds;
		for (double left = seconds; left > 0; left -= AwayFrame) co_await NextFrame();
	}

	// --- Steps that are done at once; each says whether the verb is one of its own

	bool Steer(const std::string& verb) {
		if (verb == "repeat") {
			// Play has moved next_ on already, so it stands at the first line inside the loop.
			script_.loops_.push_back({script_.next_, int(Number(1))});
		} else if (verb == "end") {
			// With "repeat 3" the count goes from 3 to 2 and to 1, jumping back each time, and at
			// 0 the loop is left: three rounds. The constructor has paired each end with a repeat,
			// so there is a loop to look at.
			if (--script_.loops_.back().left > 0)
				script_.next_ = script_.loops_.back().first;
			else
				script_.loops_.pop_back();
		} else if (verb == "patience") {
			script_.patience_ = Number(1);
		} else if (verb == "remember") {
			script_.remembered_ = Count();
		} else if (verb == "language" || verb == "seed" || verb == "developer") {
			Fail("'" + verb + "' stands at the top or right after a restart");
		} else {
			return false;
		}
		return true;
	}

	bool UseDevice(const std::string& verb) {
		if (verb == "hold" || verb == "release") {
			Push(verb == "hold");
		} else if (verb == "stick") {
			// The point is there, because the constructor lets no other word through for POINT.
			Keys().PadStick(0, Word(1), *PointOf(Word(2)));
		} else if (verb == "type") {
			Keys().Type(Word(1));
		} else if (verb == "wheel") {
			Keys().TurnWheel({0, Number(1)});
		} else if (verb == "plug") {
			Keys().ConnectPad(Has(3) ? Word(2) : "Gamepad");
		} else if (verb == "unplug") {
			Keys().Find(DeviceKind::Gamepad) ? Keys().DisconnectPad(0) : Fail("no pad is plugged in");
		} else {
			return false;
		}
		return true;
	}

	void UseProgram(const std::string& verb) {
		if (verb == "focus") {
			Keys().ChangeFocus(Word(1) == "gained");
		} else if (verb == "background") {
			// No frame goes by between leaving and coming back; the length of the absence shows in
			// away_ alone.
			Keys().ChangeFocus(false);
			world_.SetPaused(true);
			script_.away_ += Number(1);
			world_.SetPaused(false);
			Keys().ChangeFocus(true);
		} else if (verb == "size") {
			world_.Get<Screen>().Resize(*ReadScreenSize(Word(1)));
		} else if (verb == "call") {
			Call(Word(1));
		}
	}

	void Push(bool down) {
		// With two words, "press pad" means a key called pad and fails if there is none.
		if (Word(1) == "pad" && Has(3))
			Keys().PadButton(0, Word(2), down);
		else if (!ControlPath::Find(Word(1)).IsSet())
			Fail("there is no such key");
		else if (down)
			Keys().PressKey(Word(1));
		else
			Keys().ReleaseKey(Word(1));
	}

	void Shoot(std::string name) {
		// The first % becomes a running number of at least two digits: a%.png gives a01.png, and
		// the tenth a10.png. Names without it don't count.
		if (size_t mark = name.find('%'); mark != name.npos) {
			int number = ++script_.shots_;
			name.replace(mark, 1, (number < 10 ? "0" : "") + std::to_string(number));
		}
		// By the rules of std::filesystem an absolute name replaces the folder.
		world_.Get<Screen>().SavePicture(std::filesystem::path(script_.shotFolder_) / name);
	}

	void Call(std::string call) {
		Argument argument;
		SplitCall(call, argument);
		size_t colon = call.rfind(':');
		if (colon == call.npos) return Fail("a call reads like Door:Open");
		std::string path = call.substr(0, colon), name = call.substr(colon + 1);
		SceneObject* o = ObjectOf(path);
		if (!o) return Fail(NearestOf(path));
		// The first component that has the operation gets the call, and the search ends there.
		for (Component* c : o->Components())
			if (auto* operation = c->Type().FindOperation(name)) return operation->call(*c, argument);
		Fail("nothing on " + o->Path() + " has the operation " + name);
	}

	// --- Mouse and fingers

	std::optional<Vec2> PointOf(const std::string& text) const {
		// Empty means that the text is no point, and Locate then takes it for a widget's name. On
		// a screen of 1280x720, "50%,25%" is 640,180.
		Vec2 p;
		char end;
		if (text.ends_with('%') && std::sscanf(text.c_str(), "%f%%,%f", &p.x, &p.y) == 2)
			return p / 100.0f * Vec2(world_.Get<Screen>().Size());
		return std::sscanf(text.c_str(), "%f,%f%c", &p.x, &p.y, &end) == 2 ? std::optional(p) : std::nullopt;
	}
	/// Without the focus that time would never come.
	bool IsOver(double end) const { return world_.time.realNow > end || !world_.HasFocus(); }
	// Looks again each frame until the widget can be pointed at or the patience is used up. After
	// a failure the point is not set, so callers must ask failed_ first.
	Task Locate(std::string place, Vec2& at) {
		for (double end = world_.time.realNow + script_.patience_; !failed_;) {
			std::optional<Vec2> point = PointOf(place);
			SceneObject* widget = point ? nullptr : Ui().FindWidget(place);
			if (widget) point = Ui().ScreenPointOf(widget);
			if (point) {
				at = *point;
				co_return;
			}
			if (IsOver(end))
				Fail((widget ? "covered or off the screen: '" : "there is no widget '") + place + "'; " + ReadableTexts());
			co_await NextFrame();
		}
	}
	Task Move(int finger, Vec2 to, double seconds) {
		// A mouse that isn't among the pointers yet starts at its target. A finger has to be held
		// already, as there is nothing to move otherwise.
		Vec2 from = to;
		bool there = finger == TheMouse;
		for (const Pointer& p : Keys().Pointers())
			if (finger == TheMouse ? p.id == 0 : p.finger == finger && p.held) from = p.position, there = true;
		if (!there) co_return Fail("that finger is not on the screen");
		for (double start = world_.time.realNow, part = 0; part < 1;) {
			// In a move of 0.3 s, 0.15 s make half the way; a late frame at 0.33 s gives 1.1,
			// which is clamped so that the last step lands on the target. Without a time or the
			// focus a single step does it all.
			part = seconds > 0 && world_.HasFocus() ? (world_.time.realNow - start) / seconds : 1;
			Vec2 at = from + (to - from) * Clamp01(float(part));
			finger == TheMouse ? Keys().MoveMouse(at) : Keys().TouchMove(finger, at);
			co_await NextFrame();
		}
	}

	Task Drag(int finger, std::string from, std::string to, double seconds) {
		Vec2 a, b;
		// Both places are found before anything is pressed, so a missing target leaves no button
		// or finger down.
		co_await Locate(from, a);
		co_await Locate(to, b);
		if (failed_) co_return;
		if (a == b && seconds <= 0) co_return co_await Pointing::Tap(world_, finger, a);
		co_await Pointing::Down(world_, finger, a);
		co_await Move(finger, b, seconds);
		co_await Pointing::Up(world_, finger);
	}
	/// "down PLACE", "move PLACE SECONDS" or "up", from the word `first` on.
	Task Point(int finger, size_t first) {
		std::string how = Word(first);
		if (how == "up") co_return co_await Pointing::Up(world_, finger);
		Vec2 at;
		co_await Locate(Word(first + 1), at);
		if (failed_) co_return;
		// A move without a time gets 0 and jumps there.
		Task action = how == "down" ? Pointing::Down(world_, finger, at) : Move(finger, at, Number(first + 2));
		co_await action;
	}

	// --- Expectations

	Task Expect() {
		// Tries again each frame and is content with the first one in which it holds; it doesn't
		// watch whether it stays so. With "no" it thus waits for something to go away.
		std::string found;
		double end = world_.time.realNow + script_.patience_;
		while (!Holds(found)) {
			if (IsOver(end)) co_return Fail("not so: " + found);
			co_await NextFrame();
		}
	}
	/// Whether it is as expected now; else `found` says how it is.
	bool Holds(std::string& found) {
		// "no" shifts the other words by one: in "expect no scene Menu" the subject is word 2 and
		// the name word 3. Comparing a result with no turns it round.
		bool no = Word(1) == "no" && Has(3);
		std::string what = Word(1 + no), which = Word(2 + no);
		if (what == "remembered") return IsAsRemembered(found);
		if (what == "text" && !which.empty()) {
			found = ReadableTexts();
			return CanRead(which) != no;
		}
		if (what == "scene" && !which.empty()) {
			found = "the scene is " + world_.ActiveScene();
			return world_.IsSceneLoaded(which) != no;
		}
		if (what == "selected" && !which.empty()) {
			SceneObject* selected = Ui().Selected();
			found = selected ? "selected is " + selected->Path() : "nothing is selected";
			return (selected && selected == Ui().FindWidget(which)) != no;
		}
		if (what.find(':') != what.npos) return !no ? FieldHolds(what, found) : (found = "write != for that", false);
		// Without a known subject the word is an object, which has to exist and be active. With
		// "no", a missing one and one that is switched off both do.
		SceneObject* o = ObjectOf(what);
		found = !o ? NearestOf(what) : o->IsActive() ? "it is there" : "it is switched off";
		return (o && o->IsActive()) != no;
	}

	Scenario::Census Count() const {
		return {world_.ObjectCount(), world_.ComponentCount(), world_.tasks.Count(), world_.tweens.Count(), UsedMemory()};
	}
	bool IsAsRemembered(std::string& found) {
		if (!script_.remembered_) return found = "nothing was remembered", false;
		Scenario::Census then = *script_.remembered_, now = Count();
		found.clear();
		auto differ = [&](size_t a, size_t b, const char* what) {
			// Just growth counts; having fewer than remembered is fine.
			if (a > b) found += (found.empty() ? "" : ", ") + std::to_string(a) + what + " in place of " + std::to_string(b);
		};
		differ(now.objects, then.objects, " objects");
		differ(now.components, then.components, " components");
		differ(now.routines, then.routines, " routines");
		differ(now.tweens, then.tweens, " tweens");
		// The slack is in KB: the usual 64 allow 65536 bytes more, and "expect remembered 128"
		// allows 131072.
		if (now.memory > then.memory + size_t(Number(2, MemorySlack) * 1024)) differ(now.memory, then.memory, " bytes");
		return found.empty();
	}

	bool CanRead(const std::string& text) const {
		for (auto& t : Ui().VisibleTexts())
			if (t.find(text) != t.npos) return true;
		return false;
	}
	std::string ReadableTexts() const {
		std::string all;
		for (auto& t : Ui().VisibleTexts()) all += (all.empty() ? "\"" : ", \"") + t + "\"";
		return all.empty() ? "there is no text to read" : "to read are " + all;
	}

	SceneObject* ObjectOf(const std::string& path) const {
		// If the path as a whole leads nowhere, its first name is sought at any depth and the rest
		// below it: Door/Lock also finds a Door inside a House.
		if (SceneObject* o = world_.FindObject(path)) return o;
		size_t slash = path.find('/');
		SceneObject* first = world_.FindDeep(path.substr(0, slash));
		return first && slash != path.npos ? first->Find(path.substr(slash + 1)) : first;
	}
	/// What there is where a path ends.
	std::string NearestOf(const std::string& path) const {
		std::string there = "there is no such object; ", names;
		SceneObject* parent = nullptr;
		// For House/Door/Lock this tries House and then House/Door; the last one that exists is
		// the parent whose children are named.
		for (size_t slash = path.find('/'); slash != path.npos; slash = path.find('/', slash + 1))
			if (SceneObject* o = world_.FindObject(path.substr(0, slash))) parent = o;
		for (SceneObject* o : parent ? parent->Children() : world_.Roots()) names += (names.empty() ? "" : ", ") + o->Name();
		return there + (parent ? parent->Path() : "the scene") + " has " + (names.empty() ? "nothing" : names);
	}

	/// "Player:Health.hp > 20"; deeper values follow as "waves.0.count".
	bool FieldHolds(const std::string& what, std::string& found) const {
		size_t colon = what.find(':');
		SceneObject* o = ObjectOf(what.substr(0, colon));
		if (!o) return found = NearestOf(what.substr(0, colon)), false;
		std::istringstream path(what.substr(colon + 1));
		std::string type, key;
		std::getline(path, type, '.');
		// The axis is the last character, so Door:position.y asks for y.
		if (type == "position") return PositionHolds(*o, what.back(), found);
		Component* component = nullptr;
		// Derived classes fit as well, and of several that fit the last one is taken.
		for (Component* c : o->Components())
			if (const TypeInfo* wanted = FindType(type); wanted && c->Type().Is(*wanted)) component = c;
		if (!component) return found = o->Path() + " has no " + type, false;
		Json value;
		WriteFields(component->Type().fields(), static_cast<void*>(component), value);
		const FieldInfo* field = nullptr;
		// Each key leads one level deeper: in waves.0.count, "waves" picks from an object, 0 from
		// an array and "count" from an object again.
		while (std::getline(path, key, '.')) {
			size_t index = size_t(std::strtoul(key.c_str(), nullptr, 10));
			if (value.is_object() ? !value.contains(key) : !value.is_array() || index >= value.size())
				return found = "there is no '" + key + "' in " + value.dump(), false;
			// The part is copied first, because it lies inside the value that it replaces.
			value = Json(value.is_object() ? value[key] : value[index]);
			// Just the first key names a field of the component; later ones lead into its value.
			if (!field) field = FindField(component->Type().fields(), key);
		}
		// A value whose field has names is compared by its name, not by its number.
		if (field && field->type->names) value = field->type->names->NameOf(value.get<int>());
		return ValueHolds(value, found);
	}
	bool PositionHolds(const SceneObject& o, char axis, std::string& found) const {
		// Also turns down a position without an axis, whose last letter is the n of the word
		// itself.
		if (axis < 'x' || axis > 'z') return found = "a position has x, y and z", false;
		return ValueHolds(o.Position()[axis - 'x'], found);
	}
	bool ValueHolds(const Json& value, std::string& found) const {
		found = "it is " + value.dump();
		// The sign and the value stand at fixed places, since Holds has refused "no" for fields.
		return Compare(value, Word(2), Word(3));
	}
	static bool Compare(const Json& value, const std::string& sign, const std::string& wanted) {
		std::string text = value.is_string() ? value.get<std::string>() : value.dump();
		// Texts, and true or false as well, are compared letter by letter and know just = and !=.
		if (!value.is_number()) return sign == "=" ? text == wanted : sign == "!=" && text != wanted;
		auto number = NumberIn<double>(wanted);
		if (!number) return false;
		double a = value.get<double>(), b = *number;
		// The tolerance grows with the wanted number: 0.0001 up to 1, but 0.2 for 2000.
		bool same = std::abs(a - b) <= 1e-4 * std::max(1.0, std::abs(b));
		if (sign == "!=") return !same;
		// != also ends in = and therefore had to be answered before this.
		return (same && sign.ends_with('=')) || (sign[0] == '<' && a < b) || (sign[0] == '>' && a > b);
	}

	Scenario& script_;
	World& world_;
	int number_; // of the line
	// Refers to the script's own line, so lines_ must not change while a step runs.
	const std::vector<std::string>& words_;
	bool failed_ = false;
};

Scenario::Scenario(std::string file, std::string shotFolder) : file_(std::move(file)), shotFolder_(std::move(shotFolder)) {
	std::ifstream in(file_);
	if (!in) fault_ = "there is no scenario '" + file_ + "'";
	std::vector<int> open; // lines of repeats
	int number = 0;
	// Reading stops at the first flaw, which is the one that gets told.
	for (std::string text; std::getline(in, text) && fault_.empty();) {
		Line line{++number, WordsOf(text)};
		if (line.words.empty()) continue;
		if (std::string flaw = FlawOf(line.words); !flaw.empty())
			fault_ = file_ + ":" + std::to_string(number) + ": " + line.words[0] + ": " + flaw;
		if (line.words[0] == "repeat") open.push_back(number);
		if (line.words[0] == "end" && open.empty()) fault_ = file_ + ":" + std::to_string(number) + ": this ends no repeat";
		if (line.words[0] == "end" && !open.empty()) open.pop_back();
		lines_.push_back(std::move(line));
	}
	if (!open.empty()) fault_ = file_ + ":" + std::to_string(open.back()) + ": this repeat has no end";
	if (fault_.empty() && lines_.empty()) fault_ = file_ + ": has no steps";
	// A script with a fault keeps no line, so none of it is played.
	if (!fault_.empty()) lines_.clear();
}

// Ends at the first line that is no setting and leaves it for Play. As next_ isn't set back, a
// call after a restart reads the settings behind that line.
void Scenario::ReadStart(World::Options& options, std::string& scene) {
	for (bool hasScene = false; next_ < lines_.size(); next_++) {
		const std::string &verb = lines_[next_].words.front(), &value = lines_[next_].words.back();
		bool hasValue = lines_[next_].words.size() == 2;
		// Just the first scene is a setting; a second one ends the reading and is loaded as a
		// step.
		if (verb == "scene" && hasValue && !std::exchange(hasScene, true))
			scene = value;
		else if (verb == "size" && ReadScreenSize(value))
			options.screen = *ReadScreenSize(value);
		else if (verb == "language" && hasValue)
			options.language = value;
		else if (verb == "seed" && hasValue)
			options.seed = std::strtoull(value.c_str(), nullptr, 10);
		else if (verb == "developer")
			options.developer = true;
		else
			return;
	}
}

Task Scenario::Play(World& world) {
	if (!fault_.empty()) LogError(fault_);
	while (world.IsLoadingScene()) co_await NextFrame();
	while (!HasEnded() && lines_[next_].words[0] != "restart") {
		// next_ moves on before the step plays: repeat notes it as the start of its loop, and end
		// may set it back.
		ScenarioStep step(*this, world, lines_[next_++]);
		co_await step.Play();
		// After a failure the remaining lines are skipped, a restart among them.
		if (step.Failed()) next_ = lines_.size();
	}
	world.Quit();
}

bool Scenario::TakeRestart() {
	if (HasEnded() || lines_[next_].words[0] != "restart") return false;
	// Without a number the last word is "restart" itself, which reads as no number and adds 0.
	away_ += NumberIn<double>(lines_[next_++].words.back()).value_or(0);
	return true;
}
