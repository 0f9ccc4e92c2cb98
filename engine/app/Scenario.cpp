#include "engine/app/Scenario.h"

#include <fstream>
#include <iomanip>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/core/World.h"
#include "engine/input/Input.h"
#include "engine/ui/UiSystem.h"

namespace {
constexpr double Patience = 10; // s that a step waits for what it names
constexpr double DragTime = 0.3; // s, when the script doesn't say

/// One line of a script, and how it is carried out.
class Step {
public:
	Step(World& w, std::string place, const std::string& line) : world_(w), place_(std::move(place)) {
		std::istringstream in(line);
		for (std::string word; in >> std::ws && in.peek() != '#' && in.peek() != EOF; words_.push_back(word))
			if (in.peek() == '"')
				in >> std::quoted(word);
			else
				in >> word;
	}

	Task Play() {
		if (words_.empty()) co_return;
		std::string verb = words_[0];
		if (verb == "wait" && Has(2)) {
			co_await RealSeconds(std::strtod(words_[1].c_str(), nullptr));
		} else if (verb == "press" && Has(2)) {
			Push(true);
			co_await NextFrame();
			Push(false);
			co_await NextFrame();
		} else if ((verb == "hold" || verb == "release") && Has(2)) {
			Push(verb == "hold");
			co_await NextFrame();
		} else if (verb == "stick" && Has(3)) {
			if (auto value = PointOf(words_[2])) Keys().PadStick(0, words_[1], *value);
			co_await NextFrame();
		} else if (verb == "click" && Has(2)) {
			co_await Drag(words_[1], words_[1], 0);
		} else if (verb == "drag" && Has(4) && words_[2] == "to") {
			co_await Drag(words_[1], words_[3], Has(5) ? std::strtod(words_[4].c_str(), nullptr) : DragTime);
		} else if (verb == "expect" && Has(2)) {
			co_await Expect();
		} else {
			Fail("this is no step");
		}
	}
	bool Failed() const { return failed_; }

private:
	bool Has(size_t words) const { return words_.size() >= words; }
	Input& Keys() const { return world_.Get<Input>(); }
	UiSystem& Ui() const { return world_.Get<UiSystem>(); }
	void Fail(const std::string& text) {
		failed_ = true;
		LogError(place_ + ": " + text);
	}

	void Push(bool down) {
		if (words_[1] == "pad" && Has(3))
			Keys().PadButton(0, words_[2], down);
		else if (down)
			Keys().PressKey(words_[1]);
		else
			Keys().ReleaseKey(words_[1]);
	}

	static std::optional<Vec2> PointOf(const std::string& text) {
		Vec2 p;
		char end;
		return std::sscanf(text.c_str(), "%f,%f%c", &p.x, &p.y, &end) == 2 ? std::optional(p) : std::nullopt;
	}
	std::optional<Vec2> PlaceOf(const std::string& pointOrWidget) const {
		if (auto point = PointOf(pointOrWidget)) return point;
		SceneObject* widget = Ui().FindWidget(pointOrWidget);
		return widget ? Ui().ScreenPointOf(widget) : std::nullopt;
	}

	Task Drag(std::string from, std::string to, double seconds) {
		std::optional<Vec2> a, b;
		double end = world_.time.realNow + Patience;
		while (!(a = PlaceOf(from)) || !(b = PlaceOf(to))) {
			std::string missing = a ? to : from;
			if (world_.time.realNow > end)
				co_return Fail((Ui().FindWidget(missing) ? "covered or off the screen: '" : "there is no widget '") + missing +
				    "'; " + ReadableTexts());
			co_await NextFrame();
		}
		Keys().MoveMouse(*a);
		co_await NextFrame();
		Keys().PressMouse();
		co_await NextFrame();
		for (double start = world_.time.realNow, t = 0; t < seconds;) {
			t = world_.time.realNow - start;
			Keys().MoveMouse(*a + (*b - *a) * Clamp01(float(t / seconds)));
			co_await NextFrame();
		}
		Keys().ReleaseMouse();
		co_await NextFrame();
	}

	Task Expect() {
		std::string found;
		double end = world_.time.realNow + Patience;
		while (!Holds(found)) {
			if (world_.time.realNow > end) co_return Fail("not so: " + found);
			co_await NextFrame();
		}
	}
	/// Whether it is as expected now; else `found` says how it is.
	bool Holds(std::string& found) const {
		bool no = words_[1] == "no";
		const std::string& what = words_[no ? std::min<size_t>(2, words_.size() - 1) : 1];
		if (what == "text" && words_.size() > size_t(no) + 2) {
			found = ReadableTexts();
			return CanRead(words_[size_t(no) + 2]) != no;
		}
		if (what.find(':') != what.npos) return FieldHolds(what, found);
		SceneObject* o = ObjectOf(what);
		found = !o ? NearestOf(what) : o->IsActive() ? "it is there" : "it is switched off";
		return (o && o->IsActive()) != no;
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
		SceneObject* o = world_.FindObject(path);
		return o || path.find('/') != path.npos ? o : world_.FindDeep(path);
	}
	/// What there is where a path ends.
	std::string NearestOf(const std::string& path) const {
		std::string there = "there is no such object; ", names;
		SceneObject* parent = nullptr;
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
		Component* component = nullptr;
		for (Component* c : o->Components())
			if (c->Type().name == type) component = c;
		if (!component) return found = o->Path() + " has no " + type, false;
		Json value;
		WriteFields(component->Type().fields(), static_cast<void*>(component), value);
		const FieldInfo* field = nullptr;
		while (std::getline(path, key, '.')) {
			size_t index = size_t(std::strtoul(key.c_str(), nullptr, 10));
			if (value.is_object() ? !value.contains(key) : !value.is_array() || index >= value.size())
				return found = "there is no '" + key + "' in " + value.dump(), false;
			value = Json(value.is_object() ? value[key] : value[index]);
			if (!field) field = FindField(component->Type().fields(), key);
		}
		if (field && field->type->names) value = field->type->names->NameOf(value.get<int>());
		found = "it is " + value.dump();
		return words_.size() > 3 && Compare(value, words_[2], words_[3]);
	}
	static bool Compare(const Json& value, const std::string& sign, const std::string& wanted) {
		std::string text = value.is_string() ? value.get<std::string>() : value.dump();
		if (!value.is_number()) return sign == "=" ? text == wanted : sign == "!=" && text != wanted;
		double a = value.get<double>(), b = std::strtod(wanted.c_str(), nullptr);
		bool same = std::abs(a - b) <= 1e-4 * std::max(1.0, std::abs(b));
		return sign == "=" ? same : sign == "!=" ? !same : sign == "<" ? a < b : sign == ">" && a > b;
	}

	World& world_;
	std::string place_; // "file:line"
	std::vector<std::string> words_;
	bool failed_ = false;
};
} // namespace

Task PlayScenario(World& world, std::string file) {
	std::ifstream in(file);
	if (!in) LogError("there is no scenario '" + file + "'");
	while (world.IsLoadingScene()) co_await NextFrame();
	int number = 0;
	for (std::string line; std::getline(in, line);) {
		Step step(world, file + ":" + std::to_string(++number), line);
		co_await step.Play();
		if (step.Failed()) break;
	}
	world.Quit();
}
