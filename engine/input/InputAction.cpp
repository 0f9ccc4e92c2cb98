/*
 * Turns what devices say into the started, performed and canceled events of actions.
 * ControlPath::Find makes a path into an index for each kind of device; Resolve does this for an
 * action's bindings when it is enabled without sources, and keeps the result in sources_. Update
 * reads these through ReadAll and Read, holds the strongest value against the press thresholds and
 * speaks through Tell. Maps and assets pass their calls on to the actions they hold, and OnLoad
 * has to deal out a map's bindings before its actions are enabled.
 */
#include "engine/input/InputAction.h"

#include <SDL_keyboard.h>

#include <algorithm>
#include <span>

#include "engine/core/Spelling.h"
#include "engine/input/Input.h"

// Two thresholds keep a trembling trigger from firing again and again: 0.2, 0.6, 0.4, 0.3 gives
// nothing, a press, nothing (0.4 is still above 0.375), then a release.
static constexpr float PressPoint = 0.5f; // of a trigger or stick that serves as a button
static constexpr float ReleasePoint = 0.375f;

namespace {
struct ControlName {
	const char* name;
	DeviceKind kind;
	// Into InputDevice's values; a vector has its x here and its y at the next index.
	int16_t index;
	bool vector = false;
	// -1 for the half of an axis that counts downward, so that Read gets a positive number from
	// it.
	float sign = 1;
};
// Where a device keeps each control.
constexpr ControlName ControlNames[] = {
    {"leftbutton", DeviceKind::Mouse, 0},
    {"rightbutton", DeviceKind::Mouse, 1},
    {"middlebutton", DeviceKind::Mouse, 2},
    {"forwardbutton", DeviceKind::Mouse, 3},
    {"backbutton", DeviceKind::Mouse, 4},
    {"press", DeviceKind::Mouse, 0},
    {"position", DeviceKind::Mouse, 5, true},
    {"delta", DeviceKind::Mouse, 7, true},
    {"scroll", DeviceKind::Mouse, 9, true},
    {"press", DeviceKind::Touchscreen, 0},
    {"position", DeviceKind::Touchscreen, 5, true},
    {"delta", DeviceKind::Touchscreen, 7, true},
    {"primarytouch/press", DeviceKind::Touchscreen, 0},
    {"primarytouch/position", DeviceKind::Touchscreen, 5, true},
    {"buttonsouth", DeviceKind::Gamepad, 0},
    {"buttoneast", DeviceKind::Gamepad, 1},
    {"buttonwest", DeviceKind::Gamepad, 2},
    {"buttonnorth", DeviceKind::Gamepad, 3},
    {"select", DeviceKind::Gamepad, 4},
    {"start", DeviceKind::Gamepad, 6},
    {"leftstickpress", DeviceKind::Gamepad, 7},
    {"rightstickpress", DeviceKind::Gamepad, 8},
    {"leftshoulder", DeviceKind::Gamepad, 9},
    {"rightshoulder", DeviceKind::Gamepad, 10},
    {"dpad/up", DeviceKind::Gamepad, 11},
    {"dpad/down", DeviceKind::Gamepad, 12},
    {"dpad/left", DeviceKind::Gamepad, 13},
    {"dpad/right", DeviceKind::Gamepad, 14},
    {"leftstick", DeviceKind::Gamepad, 16, true},
    {"leftstick/right", DeviceKind::Gamepad, 16},
    {"leftstick/left", DeviceKind::Gamepad, 16, false, -1},
    {"leftstick/up", DeviceKind::Gamepad, 17},
    {"leftstick/down", DeviceKind::Gamepad, 17, false, -1},
    {"rightstick", DeviceKind::Gamepad, 18, true},
    {"rightstick/right", DeviceKind::Gamepad, 18},
    {"rightstick/left", DeviceKind::Gamepad, 18, false, -1},
    {"rightstick/up", DeviceKind::Gamepad, 19},
    {"rightstick/down", DeviceKind::Gamepad, 19, false, -1},
    {"lefttrigger", DeviceKind::Gamepad, 20},
    {"righttrigger", DeviceKind::Gamepad, 21},
};

/// The system's number of a key: "space", "leftCtrl", "a", "f1", "enter", "upArrow".
int16_t KeyIndex(std::string name) {
	// Just the keys that SDL calls something else. No name on the right equals one on the left, so
	// the loop may go on after a hit.
	static constexpr std::pair<const char*, const char*> Others[] = {{"enter", "Return"}, {"leftctrl", "Left Ctrl"},
	    {"rightctrl", "Right Ctrl"}, {"leftalt", "Left Alt"}, {"rightalt", "Right Alt"}, {"leftshift", "Left Shift"},
	    {"rightshift", "Right Shift"}, {"uparrow", "Up"}, {"downarrow", "Down"}, {"leftarrow", "Left"}, {"rightarrow", "Right"},
	    {"esc", "Escape"}, {"period", "."}, {"comma", ","}, {"minus", "-"}, {"equals", "="}, {"backquote", "`"}, {"slash", "/"}};
	for (auto& [ours, theirs] : Others)
		if (name == ours) name = theirs;
	// SDL ignores case here, so "space" and "f1" are found without an entry above.
	SDL_Scancode code = SDL_GetScancodeFromName(name.c_str());
	return code == SDL_SCANCODE_UNKNOWN ? -1 : int16_t(code);
}
} // namespace

std::string Input::KeyLabel(std::string_view key) {
	int16_t place = KeyIndex(LowerCase(key));
	return place < 0 ? "" : NameOfKey(place);
}
std::string Input::WithKeyLabels(std::string_view text) {
	constexpr std::string_view Tag = "<keys=";
	std::string labelled;
	// "Move: <keys=WASD>!" becomes "Move: ZQSD!" on a French keyboard. Each round copies the text
	// before a tag, then a label for each letter in it, and cuts both off.
	for (size_t tag; (tag = text.find(Tag)) != text.npos;) {
		labelled += text.substr(0, tag);
		text.remove_prefix(tag + Tag.size());
		// A tag that is never closed takes the rest of the text as keys; the two minimums keep the
		// cuts inside the text.
		size_t end = std::min(text.find('>'), text.size());
		for (size_t i = 0; i < end; i++) labelled += KeyLabel(text.substr(i, 1));
		text.remove_prefix(std::min(end + 1, text.size()));
	}
	return labelled += text;
}

ControlPath ControlPath::Find(std::string_view path) {
	ControlPath found;
	found.layout = "Keyboard";
	if (path.starts_with('<')) {
		// "<Gamepad>/leftStick": end is 8, the layout is the 7 letters after "<", and 10
		// characters go, the slash with them. The minimum covers a path that ends with the
		// bracket.
		size_t end = std::min(path.find('>'), path.size());
		found.layout = path.substr(1, end - 1);
		path.remove_prefix(std::min(path.size(), end + 2));
	}
	std::string name = LowerCase(path);
	if (found.layout == "Keyboard") {
		found.index[DeviceKind::Keyboard] = name.empty() ? -1 : KeyIndex(name);
		return found;
	}
	// Goes on after a hit because "<Pointer>/press" fits a row of the mouse and one of the
	// touchscreen, and both indices are wanted. Such rows agree in vector and sign, so overwriting
	// these does no harm.
	for (const ControlName& c : ControlNames) {
		if (name != c.name) continue;
		bool pointer = c.kind == DeviceKind::Mouse || c.kind == DeviceKind::Touchscreen;
		// Decides by the kind of device alone, so "DualShockGamepad" fits all pad rows; Read
		// narrows it down to the layout later. Unlike the control's name, the layout has to be
		// written with the right capitals.
		bool fits = found.layout == ToText(c.kind) || (found.layout == "Pointer" && pointer) ||
		    (found.layout == "VirtualMouse" && c.kind == DeviceKind::Mouse) ||
		    (found.layout.ends_with("Gamepad") && c.kind == DeviceKind::Gamepad) ||
		    (found.layout == "XInputController" && c.kind == DeviceKind::Gamepad);
		if (!fits) continue;
		found.index[c.kind] = c.index;
		found.vector = c.vector;
		found.sign = c.sign;
	}
	return found;
}

// ---- One action

InputAction& InputAction::operator=(const InputAction& o) {
	// Assigning an action to itself would switch it off otherwise.
	if (this == &o) return *this;
	Leave();
	name = o.name, type = o.type, id = o.id;
	expectedControlType = o.expectedControlType, processors = o.processors, interactions = o.interactions;
	initialStateCheck = o.initialStateCheck;
	bindings = o.bindings;
	bindingMask = o.bindingMask;
	devices = o.devices;
	// Makes the next Enable resolve the new bindings. The listeners of this action stay; those of
	// the other one aren't taken over.
	sources_.clear();
	return *this;
}

/// Without a word to the listeners, who may be gone already.
void InputAction::Leave() {
	if (!enabled_) return;
	enabled_ = active_ = false;
	value_ = Vec2(0);
	if (World* w = World::Current(); w && w->Has<Input>()) w->Get<Input>().actions_.Remove(this);
}

void InputAction::Enable() {
	if (enabled_) return;
	// Sources outlive Disable, so a binding that is changed after the first Enable isn't noticed
	// here; assigning a whole action clears them.
	if (sources_.empty()) Resolve();
	enabled_ = true;
	auto& input = World::Current()->Get<Input>();
	input.actions_.Add(this);
	int by = 0;
	// A trigger at 0.7 blocks the action at this moment, and Update keeps silent until it has been
	// let go. Nothing moved, hence no cause.
	blocked_ = type == InputActionType::Button && !initialStateCheck && ReadAll(nullptr, by).x >= PressPoint;
	input.actionsChanged_ = true;
}

void InputAction::Disable() {
	// Has to be read before Leave clears it. Listeners of the cancel then find the action off and
	// its value zero.
	bool wasActive = active_;
	Leave();
	if (wasActive) Tell(InputPhase::Canceled);
}

InputDevice* InputAction::Device() const { return World::Current()->Get<Input>().ById(device_); }

/// Finds the controls that the bindings name.
void InputAction::Resolve() {
	// The order gives the place in Source::parts, and ReadAll counts on it: part(0) is up, part(3)
	// is right.
	static constexpr std::string_view VectorParts[] = {"up", "down", "left", "right"};
	static constexpr std::string_view ModifierParts[] = {"modifier1", "modifier2", "binding"};
	for (const InputBinding& b : bindings) {
		if (b.isComposite) {
			bool vector = b.path.starts_with("2DVector");
			if (!vector && b.path != "TwoModifiers")
				LogError("input action " + name + ": there is no composite '" + b.path + "'");
			// Starts empty and is filled by the parts that follow. One that never comes keeps
			// index -1 and reads as zero, so a "2DVector" with just left and right moves sideways
			// alone. The composite's groups count, not those of its parts.
			sources_.push_back({vector ? Source::Vector : Source::Modifiers, b.groups, {}});
			continue;
		}
		ControlPath path = ControlPath::Find(b.path);
		// An unknown control is logged but kept; it reads as zero.
		if (!path.IsSet()) LogError("input action " + name + ": there is no control '" + b.path + "'");
		if (!b.isPartOfComposite || sources_.empty()) {
			sources_.push_back({Source::Single, b.groups, {path}});
			continue;
		}
		Source& whole = sources_.back();
		std::span<const std::string_view> parts = VectorParts;
		if (whole.kind == Source::Modifiers) parts = ModifierParts;
		auto at = std::find(parts.begin(), parts.end(), LowerCase(b.name));
		if (at != parts.end())
			whole.parts[size_t(at - parts.begin())] = path;
		else
			LogError("input action " + name + ": its composite has no part '" + b.name + "'");
	}
}

bool InputAction::Listens(const InputDevice& device) const {
	return device.IsEnabled() && (devices.empty() || std::find(devices.begin(), devices.end(), device.id) != devices.end());
}

Vec2 InputAction::Read(const ControlPath& path, const InputDevice* cause, int& by) const {
	Vec2 best(0);
	for (auto& d : World::Current()->Get<Input>().devices_) {
		int index = path.index[d->kind];
		if (index < 0 || !Listens(*d) || !d->Is(path.layout)) continue;
		// With a stick's y at -0.8, "leftStick/down" has sign -1 and gives 0.8, while
		// "leftStick/up" gives 0. Halves of one axis are never both pressed.
		Vec2 value(std::max(0.0f, d->At(index) * path.sign), 0);
		if (path.vector) value = {d->At(index), d->At(index + 1)};
		bool stronger = glm::dot(value, value) > glm::dot(best, best);
		// The strongest device wins, and the first one among equals. A pointer that caused the
		// update wins even when weaker: its value may be a place, where size means nothing. While
		// all are zero and no pointer is the cause, `by` stays as it was.
		if (stronger || (d.get() == cause && d->IsPointer())) best = value, by = d->id;
		if (d.get() == cause && d->IsPointer()) break; // the place of the one that moves, not the one farthest out
	}
	return best;
}

Vec2 InputAction::ReadAll(const InputDevice* cause, int& by) const {
	Vec2 best(0);
	for (const Source& s : sources_) {
		// The semicolons make whole names match: mask "Keyboard" isn't found in
		// "Gamepad;Keyboard&Mouse". With a mask set, a binding without groups doesn't count.
		if (!bindingMask.empty() && (";" + s.groups + ";").find(";" + bindingMask + ";") == std::string::npos) continue;
		int device = 0;
		auto part = [&](size_t i) { return Read(s.parts[i], cause, device).x; };
		Vec2 value;
		if (s.kind == Source::Vector) {
			value = {part(3) - part(2), part(0) - part(1)};
			// Up and right together give (1, 1), which becomes about (0.71, 0.71), so that
			// diagonals aren't faster. Shorter values, as from a stick pushed halfway, stay.
			if (float length = glm::length(value); length > 1) value /= length;
		} else if (s.kind == Source::Modifiers) {
			bool held = part(0) >= PressPoint && part(1) >= PressPoint;
			value = {held ? part(2) : 0, 0};
		} else {
			value = Read(s.parts[0], cause, device);
		}
		// Device 0 means that nobody answered. Of equal values the earlier binding wins.
		if (device && glm::dot(value, value) > glm::dot(best, best)) best = value, by = device;
	}
	return best;
}

void InputAction::Update(const InputDevice* cause) {
	int by = device_;
	Vec2 now = ReadAll(cause, by);
	bool button = type == InputActionType::Button;
	// For a value any distance from zero is on; a button needs 0.5 to begin and 0.375 to last.
	bool on = button ? glm::length(now) >= (active_ ? ReleasePoint : PressPoint) : now != Vec2(0);
	if (blocked_) {
		// active_ is false here, so the block ends below 0.5. That update tells nothing; the next
		// press is the first to count.
		blocked_ = on;
		return;
	}
	bool changed = now != value_;
	// A button that isn't pressed far enough reads as zero, not as 0.4.
	value_ = on ? now : Vec2(0);
	// Kept on release, so that the cancel still names the device that held the control.
	if (on) device_ = by;
	if (on && !active_) {
		// Set before listeners are called, so IsPressed is already true for them, and a Disable
		// from one of them finds something to cancel.
		active_ = true;
		Tell(InputPhase::Started);
		if (active_) Tell(InputPhase::Performed); // a listener may have switched it off
	} else if (on && changed && !button) {
		Tell(InputPhase::Performed);
	} else if (!on && active_) {
		// A button whose pressure changed while held comes past here without an event; Read has
		// the new value.
		active_ = false;
		Tell(InputPhase::Canceled);
	}
}

void InputAction::Tell(InputPhase phase) {
	auto& input = World::Current()->Get<Input>();
	InputContext context{*this, phase, value_, input.ById(device_)};
	(phase == InputPhase::Started ? started : phase == InputPhase::Performed ? performed : canceled)(context);
	// After the action's own listeners.
	if (phase == InputPhase::Performed) input.onPerformed(context);
}

// ---- Maps

InputAction* InputMap::Find(std::string_view wanted) {
	// Without the test for an empty id, actions that have none would answer to "". The pointer is
	// into the vector and doesn't survive its growth.
	for (InputAction& a : actions)
		if (a.name == wanted || (!a.id.empty() && a.id == wanted)) return &a;
	return nullptr;
}
void InputMap::Enable() {
	for (InputAction& a : actions) a.Enable();
}
void InputMap::Disable() {
	for (InputAction& a : actions) a.Disable();
}
bool InputMap::IsEnabled() const {
	// One action that was switched on by itself is enough; an empty map is off.
	return std::any_of(actions.begin(), actions.end(), [](auto& a) { return a.IsEnabled(); });
}

void InputActions::OnLoad() {
	// Keeps the order, since the parts of a composite have to follow it. Each part must name the
	// action as well, or it ends up elsewhere. A second call would add all bindings again.
	for (InputMap& map : maps)
		for (const InputBinding& b : map.bindings)
			if (InputAction* a = map.Find(b.action))
				a->bindings.push_back(b);
			else
				LogError("input map " + map.name + ": a binding names no action: '" + b.action + "'");
}
InputMap* InputActions::FindMap(std::string_view wanted) {
	for (InputMap& m : maps)
		if (m.name == wanted || (!m.id.empty() && m.id == wanted)) return &m;
	return nullptr;
}
InputAction* InputActions::Find(std::string_view wanted) {
	// "Player/Jump" looks in maps of that name alone; without a slash the first map that has the
	// action wins.
	size_t slash = wanted.find('/');
	for (InputMap& m : maps) {
		if (slash != wanted.npos && m.name != wanted.substr(0, slash)) continue;
		if (InputAction* a = m.Find(slash == wanted.npos ? wanted : wanted.substr(slash + 1))) return a;
	}
	return nullptr;
}
void InputActions::Enable() {
	for (InputMap& m : maps) m.Enable();
}
void InputActions::Disable() {
	for (InputMap& m : maps) m.Disable();
}
// Works on actions that are on, too: ReadAll looks at the mask at each reading, so the change
// shows at their next update.
void InputActions::SetBindingMask(const std::string& group) {
	for (InputMap& m : maps)
		for (InputAction& a : m.actions) a.bindingMask = group;
}
void InputActions::SetDevices(const std::vector<int>& ids) {
	for (InputMap& m : maps)
		for (InputAction& a : m.actions) a.devices = ids;
}
REGISTER_DATA_ASSET(InputActions)

void Value<InputAction>::Read(InputAction& v, const Json& j, Loading& in) {
	if (JsonOf::IsObject(j)) return ReadFields(FieldsOf<InputAction>(), &v, j, in);
	std::string path;
	Value<std::string>::Read(path, j, in);
	if (path.empty()) return;
	size_t cut = path.rfind('/', path.rfind('/') - 1); // "settings/Actions" + "Map/Action"
	// With fewer than two slashes cut is npos, no asset is loaded and the path is reported as a
	// fault.
	auto* asset = cut < path.size() ? CurrentAssets().Load<InputActions>(path.substr(0, cut)) : nullptr;
	InputAction* action = asset ? asset->Find(path.substr(cut + 1)) : nullptr;
	if (!action) return in.Fault("there is no input action '" + path + "'");
	// A copy, so switching this action leaves the asset's alone.
	v = *action;
}
// Writes the whole action, even when it was read from a path.
void Value<InputAction>::Write(const InputAction& v, Json& j) { WriteFields(FieldsOf<InputAction>(), &v, j); }
