/*
 * Turns what SDL reports, and what tests push, into device values, pointers, strokes and action
 * updates. Both sources go through one queue, which BeginFrame empties once a frame through Apply;
 * what has to wait stays for the next frame. Apply leads to SetControl or ApplyPointer, and these
 * fill the lists that Pressed, Released and Held read. The keyboard must stay the first device and
 * the mouse the second, as much code here takes them by index. Without a window SDL's events are
 * not read, and pushed happenings are the only source.
 */
#include "engine/input/Input.h"

#include <SDL.h>
#include <stb_image.h>

#include <algorithm>

#include "engine/render/Screen.h"
#include "engine/render/XDesktop.h"

// Where a mouse and a touchscreen keep what they say; ControlNames in InputAction.cpp knows the rest.
static constexpr int Place = 5, Delta = 7, Wheel = 9;
// Sticks take two places each, x and then y: 16 and 17 for the left, 18 and 19 for the right. The
// triggers follow at 20 and 21.
static constexpr int LeftStickControl = 16, LeftTriggerControl = 20;
static constexpr SDL_Keycode EndOfLatin = 0x250; // letters of other scripts have higher numbers
static constexpr float DeadZone = 0.125f, FullZone = 0.925f; // of a real stick

// Holds what belongs to SDL and has to be given back: the opened pads and the current cursor.
struct InputSystem {
	bool opened = false;
	std::map<int, SDL_GameController*> pads; // by device id
	SDL_Cursor* cursor = nullptr;
	std::optional<Vec2> warpedTo; // the movement there is not the player's
	int screenHeight = 0; // in the last frame
	std::string clipboard; // without a window
	SDL_Rect caret{0, 0, 0, 0};

	~InputSystem() {
		for (auto& [id, pad] : pads) SDL_GameControllerClose(pad);
		SetCursor(nullptr);
	}
	void SetCursor(SDL_Cursor* next) {
		// The new cursor is set before the old one is freed, so the one in use is not pulled away.
		// With neither old nor new, SDL isn't called at all, which suits a run without a window.
		if (next || cursor) SDL_SetCursor(next ? next : SDL_GetDefaultCursor());
		if (cursor) SDL_FreeCursor(cursor);
		cursor = next;
	}
	// SDL's events name a pad by its joystick instance, not by our device id. 0 means that it is
	// none of ours, and callers test for that.
	int DeviceOf(SDL_JoystickID joystick) const {
		for (auto& [id, pad] : pads)
			if (SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad)) == joystick) return id;
		return 0;
	}
};

// ---- Devices

static DeviceKind KindOf(std::string_view layout) {
	// A name that isn't known counts as a gamepad, so "XInputController" and "DualShockGamepad"
	// need no case of their own.
	if (layout == "Keyboard") return DeviceKind::Keyboard;
	if (layout == "Touchscreen") return DeviceKind::Touchscreen;
	return layout.ends_with("Mouse") ? DeviceKind::Mouse : DeviceKind::Gamepad;
}
// A keyboard's values are indexed by scancode, those of other devices by control number. 24 places
// have room for the triggers at 20 and 21.
InputDevice::InputDevice(int number, DeviceKind deviceKind, std::string layoutName, bool isNative)
    : id(number), kind(deviceKind), layout(std::move(layoutName)), native(isNative),
      values_(deviceKind == DeviceKind::Keyboard ? SDL_NUM_SCANCODES : 24) {}
bool InputDevice::Is(std::string_view wanted) const {
	return wanted == layout || wanted == ToText(kind) || (wanted == "Pointer" && IsPointer());
}

Input::Input(World& world) : world_(world), system_(std::make_unique<InputSystem>()) {
	// The order matters: devices_[0] is taken for the keyboard and devices_[1] for the mouse,
	// without a check.
	for (const char* layout : {"Keyboard", "Mouse"}) Connect(layout, true);
	lastUsed_ = devices_[0].get();
}
// Defined here and not in the header, because the unique_ptr can only delete an InputSystem whose
// definition is known.
Input::~Input() = default;

std::vector<InputDevice*> Input::Devices() const {
	std::vector<InputDevice*> all;
	for (auto& d : devices_) all.push_back(d.get());
	return all;
}
InputDevice* Input::Find(DeviceKind kind) const {
	for (auto& d : devices_)
		if (d->kind == kind) return d.get();
	return nullptr;
}
InputDevice* Input::ById(int id) const {
	for (auto& d : devices_)
		if (d->id == id) return d.get();
	return nullptr;
}

// Devices live on the heap, so the reference outlasts later growth of the list, up to
// RemoveDevice. Listeners hear of the device when it can already be found.
InputDevice& Input::Connect(std::string_view layout, bool native) {
	devices_.push_back(std::make_unique<InputDevice>(++lastId_, KindOf(layout), std::string(layout), native));
	InputDevice& device = *devices_.back();
	onDeviceListChange(device, true);
	return device;
}
InputDevice& Input::AddDevice(std::string_view layout) { return Connect(layout, false); }
void Input::RemoveDevice(InputDevice& device) {
	// Listeners are told while the device still exists. Then its controls are let go, so that no
	// action stays pressed, and lastUsed_ falls back to the keyboard before the last line destroys
	// the device. The reference is dead afterwards.
	onDeviceListChange(device, false);
	ReleaseAll(device);
	std::erase_if(pointers_, [&](auto& p) { return p.device == device.id; });
	if (lastUsed_ == &device) Used(*devices_[0]);
	std::erase_if(devices_, [&](auto& d) { return d.get() == &device; });
}
void Input::EnableDevice(InputDevice& device, bool enabled) {
	if (!enabled) {
		// This has to come now: Apply drops the happenings of a disabled device, so a later
		// release would not arrive.
		ReleaseAll(device);
		std::erase_if(pointers_, [&](auto& p) { return p.device == device.id; });
	}
	device.enabled_ = enabled;
}

void Input::Used(InputDevice& device) {
	if (!device.native || lastUsed_ == &device) return; // those of the game are driven by others
	lastUsed_ = &device;
	onDeviceChange(device);
}

// ---- Asking

const ControlPath& Input::PathOf(std::string_view control) const {
	// A name that isn't found is kept as an unset path as well, so its error is logged only the
	// first time.
	auto it = paths_.find(control);
	if (it != paths_.end()) return it->second;
	ControlPath path = ControlPath::Find(control);
	if (!path.IsSet()) LogError("there is no key or control '" + std::string(control) + "'");
	return paths_.emplace(control, std::move(path)).first->second;
}
// Half of the full range counts as held. The sign picks a direction: a value of -0.7 with sign -1
// gives 0.7 and is held, with sign 1 it is not. A negative index means that this kind of device
// lacks the control.
bool Input::Held(std::string_view control) const {
	const ControlPath& path = PathOf(control);
	for (auto& d : devices_)
		if (int i = path.index[d->kind]; i >= 0 && d->Is(path.layout) && d->At(i) * path.sign >= 0.5f) return true;
	return false;
}
// Goes by the changes of this frame, not by the present value, so a key tapped within one frame is
// both pressed and released. The device may have been removed since, hence the check.
bool Input::Changed(std::string_view control, bool pressed) const {
	const ControlPath& path = PathOf(control);
	for (const Change& c : changes_) {
		InputDevice* d = ById(c.device);
		if (d && c.pressed == pressed && path.index[d->kind] == c.control && d->Is(path.layout)) return true;
	}
	return false;
}
bool Input::Pressed(std::string_view control) const { return Changed(control, true); }
bool Input::Released(std::string_view control) const { return Changed(control, false); }
bool Input::IsBound(std::string_view control) const {
	// Compares the text as written; two spellings of one control count as different here.
	auto names = [&](const InputBinding& b) { return b.path == control; };
	return actions_.First([&](const InputAction* a) { return std::ranges::any_of(a->bindings, names); });
}
Vec2 Input::MousePosition() const {
	// Id 0 belongs to the machine's own mouse, as PointerOf gives it. Until that has a pointer the
	// answer is zero.
	for (const Pointer& p : pointers_)
		if (p.id == 0) return p.position;
	return Vec2(0);
}

// ---- What happens

void Input::BeginFrame() {
	changes_.clear();
	strokes_.clear();
	anyPress_ = false;
	// A lifted finger stays for the rest of its frame, so that its release can be seen, and goes
	// only here.
	std::erase_if(pointers_, [](auto& p) { return p.IsTouch() && !p.held; });
	for (Pointer& p : pointers_) {
		p.delta = p.wheel = Vec2(0);
		p.pressed = p.released = 0;
	}
	// Movement and wheel are sums over one frame and start anew; the place and the buttons last.
	for (auto& d : devices_)
		if (d->IsPointer())
			for (int i : {Delta, Delta + 1, Wheel, Wheel + 1}) d->values_[size_t(i)] = 0;

	ReadSystem();
	size_t done = 0;
	// Stops at the first happening that has to wait, and all behind it wait too, even those of
	// other devices, so the order is kept. Each is copied, because a listener may push more and
	// move the queue's memory.
	for (; done < queue_.size() && !HasToWait(queue_[done]); done++) Apply(Happening(queue_[done]));
	queue_.erase(queue_.begin(), queue_.begin() + long(done));
	// The flag is cleared before the update, so a change made during it is picked up in the next
	// frame.
	if (std::exchange(actionsChanged_, false)) UpdateActions(nullptr);
	onUpdated();
}

/// A press and its release never fall into one frame, so that nobody overlooks them. Nor does the pointer move
/// on in that frame: they would seem to have happened where it went afterwards.
bool Input::HasToWait(const Happening& h) const {
	InputDevice* device = ById(h.device);
	if (!device || !device->IsPointer() || h.control < 0 || h.control > Place) return false;
	// A move waits for a change of any button, a button only for its own. If button 1 went down in
	// this frame, its release waits, but a press of button 2 goes through. Keys don't wait, as
	// changes_ keeps both their press and their release.
	unsigned buttons = h.control == Place ? ~0u : 1u << h.control;
	for (const Pointer& p : pointers_)
		if (p.device == h.device && p.finger == h.finger) return (p.pressed | p.released) & buttons;
	return false;
}

/// All but those by which a text is left.
static bool IsForWriting(int key) {
	static constexpr int Others[] = {SDL_SCANCODE_ESCAPE, SDL_SCANCODE_RETURN, SDL_SCANCODE_UP, SDL_SCANCODE_DOWN};
	bool isFunction = key >= SDL_SCANCODE_F1 && key <= SDL_SCANCODE_F12;
	return !isFunction && std::ranges::find(Others, key) == std::end(Others);
}
/// Shift and the like, which only change what others do.
static bool IsModifier(int key) { return key >= SDL_SCANCODE_LCTRL && key <= SDL_SCANCODE_RGUI; }

/// Keyboards of other scripts have Latin letters, too, and their players know them by those: as in the Latin layout that was
/// used before, or else as on most.
std::string Input::NameOfKey(int place) {
	// Remembers the last Latin key for each scancode. If a layout now gives the Cyrillic letter
	// 0x444, the entry from before stays; if there was none, it is 0, has no name, and the
	// scancode's name is used. Keys without a character, such as F1, carry the mask and are taken
	// as they are.
	static std::array<SDL_Keycode, SDL_NUM_SCANCODES> latin;
	SDL_Keycode key = SDL_GetKeyFromScancode(SDL_Scancode(place)), &last = latin[size_t(place)];
	if (key < EndOfLatin || key & SDLK_SCANCODE_MASK) last = key;
	std::string name = SDL_GetKeyName(last);
	return name.empty() ? SDL_GetScancodeName(SDL_Scancode(place)) : name; // which keyboard it is shows with the first window
}

void Input::Apply(const Happening& h) {
	InputDevice* device = ById(h.device);
	if (!device || !device->enabled_) return;
	// Text is taken whether or not isWriting_ is set.
	if (h.control == Text) {
		strokes_.push_back({h.text, ""});
	} else if (isWriting_ && device->kind == DeviceKind::Keyboard && h.value.x > 0 && IsForWriting(h.control)) {
		// Sets the value without a change or an action update: Held then knows of Shift for the
		// next stroke, but Pressed does not report it.
		if (IsModifier(h.control)) return void(device->values_[size_t(h.control)] = h.value.x);
		bool isShift = Held("leftShift") || Held("rightShift"), isCtrl = Held("leftCtrl") || Held("rightCtrl");
		strokes_.push_back({"", NameOfKey(h.control), isShift, isCtrl});
	} else if (device->IsPointer()) {
		ApplyPointer(h, *device);
	} else {
		SetControl(*device, h.control, h.value.x);
		if (device->kind == DeviceKind::Gamepad && h.control >= LeftStickControl && h.control < LeftTriggerControl)
			SetControl(*device, h.control + 1, h.value.y);
	}
	// Runs after each happening and not once a frame, so that actions notice a key that goes down
	// and up within one frame.
	UpdateActions(device);
}

// Only crossing a half counts as a change. A trigger going from 0.3 to 0.6 is a press, from 0.6 to
// 0.9 it is nothing new. The size decides, so a stick at -0.6 is pressed as well. Slight movements
// therefore don't make a device the last used.
void Input::SetControl(InputDevice& device, int control, float value) {
	float& now = device.values_[size_t(control)];
	bool before = std::abs(now) >= 0.5f, after = std::abs(value) >= 0.5f;
	now = value;
	if (before == after) return;
	changes_.push_back({device.id, control, after});
	if (!after) return;
	anyPress_ = true;
	Used(device);
}

// Finds the pointer or makes one. The machine's mouse gets id 0, other mice their negative device
// id, and fingers the lowest number free from 1. The reference holds only until pointers_ changes.
Pointer& Input::PointerOf(const InputDevice& device, int64_t finger) {
	for (Pointer& p : pointers_)
		if (p.device == device.id && p.finger == finger) return p;
	Pointer p;
	p.device = device.id;
	p.finger = finger;
	if (device.kind == DeviceKind::Mouse) {
		p.id = device.native ? 0 : -device.id;
	} else {
		auto taken = [&](int id) {
			return std::any_of(pointers_.begin(), pointers_.end(), [id](auto& o) { return o.id == id; });
		};
		for (p.id = 1; taken(p.id);) p.id++;
	}
	p.position = {device.At(Place), device.At(Place + 1)};
	pointers_.push_back(p);
	return pointers_.back();
}

void Input::ApplyPointer(const Happening& h, InputDevice& device) {
	// Has to be asked before PointerOf, which would add the pointer.
	bool fresh =
	    std::none_of(pointers_.begin(), pointers_.end(), [&](auto& p) { return p.device == h.device && p.finger == h.finger; });
	if (fresh && h.finger >= 0 && h.control == 0 && h.value.x <= 0) return; // the end of a touch that never began
	Pointer& p = PointerOf(device, h.finger);
	// A finger speaks for the device if no finger with a lower id is held on it. With 1 and 2 down
	// only 1 moves the device's values; once 1 is up, 2 does.
	bool first = h.finger < 0 ||
	    std::none_of(pointers_.begin(), pointers_.end(), [&](auto& o) { return o.device == h.device && o.id < p.id && o.held; });
	if (h.control == Place) {
		// A new pointer has no earlier place, so its first one is not a movement.
		Vec2 by = fresh ? Vec2(0) : h.value - p.position;
		p.position = h.value;
		p.delta += by;
		if (!first) return; // the device speaks for its first finger
		for (int i : {0, 1}) {
			device.values_[size_t(Place + i)] = h.value[i];
			device.values_[size_t(Delta + i)] += by[i];
		}
		// The warp reaches the system in whole numbers, so the move it reports back may be
		// slightly off; hence the tolerance.
		bool warped = system_->warpedTo && glm::distance(*system_->warpedTo, h.value) < 1.5f;
		if (by != Vec2(0) && !warped) Used(device);
	} else if (h.control == Wheel) {
		p.wheel += h.value;
		for (int i : {0, 1}) device.values_[size_t(Wheel + i)] += h.value[i];
	} else {
		unsigned bit = 1u << h.control;
		bool down = h.value.x > 0;
		// A repeated press must end here, since the toggle below would turn it into a release.
		if (down == bool(p.held & bit)) return;
		(down ? p.pressed : p.released) |= bit;
		p.held ^= bit;
		// Set here as well as in SetControl, which further fingers don't reach.
		if (down) anyPress_ = true;
		if (first) SetControl(device, h.control, down);
	}
}

void Input::UpdateActions(const InputDevice* cause) {
	actions_.Each([&](InputAction* a) { a->Update(cause); });
}

void Input::ReleaseAll(InputDevice& device) {
	for (Pointer& p : pointers_)
		if (p.device == device.id) p.released |= std::exchange(p.held, 0);
	// A mouse or touchscreen keeps its place and only lets go of its buttons; a keyboard or pad
	// goes back to zero altogether. Setting 0 is not a press, so the device doesn't become the
	// last used.
	for (size_t i = 0; i < device.values_.size(); i++)
		if (!device.IsPointer() || i < size_t(Place)) SetControl(device, int(i), 0);
	UpdateActions(&device);
}

void Input::ChangeFocus(bool focused) {
	if (world_.Get<Screen>().Window()) focused ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
	world_.SetFocus(focused); // first: what follows is none of the player's doing
	for (size_t i = 0; !focused && i < devices_.size(); i++) ReleaseAll(*devices_[i]); // we won't hear of their release
}

// ---- What tests and scenarios do

void Input::PushKey(std::string_view key, float value) {
	const ControlPath& path = PathOf(key);
	if (int i = path.index[DeviceKind::Keyboard]; i >= 0) Push({devices_[0]->id, i, {value, 0}});
}
void Input::PressKey(std::string_view key) { PushKey(key, 1); }
void Input::ReleaseKey(std::string_view key) { PushKey(key, 0); }
void Input::Type(std::string_view text) { Push({devices_[0]->id, Text, {0, 0}, -1, std::string(text)}); }

// A touchscreen is connected when first asked for, so there is none in the list until a finger or
// a test needs it.
InputDevice& Input::Touchscreen() {
	InputDevice* there = Find(DeviceKind::Touchscreen);
	return there ? *there : Connect("Touchscreen", true);
}
// Device 0 stands for the first mouse, which the constructor has connected.
static int MouseOr(const Input& input, int device) { return device ? device : input.Find(DeviceKind::Mouse)->id; }
void Input::MoveMouse(Vec2 to, int device) { Push({MouseOr(*this, device), Place, to}); }
void Input::PressMouse(MouseButton button, int device) { Push({MouseOr(*this, device), int(button), {1, 0}}); }
void Input::ReleaseMouse(MouseButton button, int device) { Push({MouseOr(*this, device), int(button), {0, 0}}); }
void Input::TurnWheel(Vec2 notches, int device) { Push({MouseOr(*this, device), Wheel, notches}); }
void Input::TouchDown(int finger, Vec2 at) {
	int screen = Touchscreen().id;
	// The place comes first, or the press would happen where the device was touched last.
	Push({screen, Place, at, finger});
	Push({screen, 0, {1, 0}, finger});
}
void Input::TouchMove(int finger, Vec2 to) { Push({Touchscreen().id, Place, to, finger}); }
void Input::TouchUp(int finger) { Push({Touchscreen().id, 0, {0, 0}, finger}); }

// Gives the pad's number, counted from 0 among pads only, as Pad takes it. When a pad is removed,
// those after it move down by one.
int Input::ConnectPad(std::string_view layout) {
	int before = int(std::count_if(devices_.begin(), devices_.end(), [](auto& d) { return d->kind == DeviceKind::Gamepad; }));
	Connect(layout, true);
	return before;
}
// Connects pads until there are enough: Pad(2) without any connects three.
InputDevice& Input::Pad(int number) {
	for (;;) {
		int n = number;
		for (auto& d : devices_)
			if (d->kind == DeviceKind::Gamepad && n-- == 0) return *d;
		ConnectPad();
	}
}
void Input::DisconnectPad(int pad) { RemoveDevice(Pad(pad)); }
void Input::PadButton(int pad, std::string_view button, bool pressed) {
	// Turns short names into those of control paths: "DpadUp" into "Dpad/Up", "South" into
	// "buttonSouth".
	std::string name(button);
	if (name.starts_with("Dpad")) name.insert(4, "/");
	for (const char* place : {"South", "East", "West", "North"})
		if (name == place) name = "button" + name;
	int i = PathOf("<Gamepad>/" + name).index[DeviceKind::Gamepad];
	if (i >= 0) Push({Pad(pad).id, i, {pressed, 0}});
}
void Input::PadStick(int pad, std::string_view stick, Vec2 value) {
	// "left" becomes "leftStick", while "leftTrigger" stays. The value is used as given, without
	// the dead zone of a real stick.
	std::string name(stick);
	if (!name.ends_with("Trigger")) name += "Stick";
	int i = PathOf("<Gamepad>/" + name).index[DeviceKind::Gamepad];
	if (i >= 0) Push({Pad(pad).id, i, value});
}

// ---- The machine's own

static Vec2 CleanStick(Vec2 raw) {
	// Works on the length and keeps the direction. What lies between the zones is stretched to 0
	// to 1, so there is no jump at the edge: a length of 0.525 gives 0.4 / 0.8 = 0.5. Returning
	// early also avoids dividing by a length of zero.
	float length = glm::length(raw);
	if (length <= DeadZone) return Vec2(0);
	return raw / length * Clamp01((length - DeadZone) / (FullZone - DeadZone));
}
static const char* LayoutOf(SDL_GameController* pad) {
	switch (SDL_GameControllerGetType(pad)) {
		case SDL_CONTROLLER_TYPE_PS3:
		case SDL_CONTROLLER_TYPE_PS4:
		case SDL_CONTROLLER_TYPE_PS5: return "DualShockGamepad";
		case SDL_CONTROLLER_TYPE_XBOX360:
		case SDL_CONTROLLER_TYPE_XBOXONE: return "XInputController";
		default: return "Gamepad";
	}
}

static bool AsksForFullScreen(const SDL_Keysym& key) {
	return key.scancode == SDL_SCANCODE_F11 || (key.scancode == SDL_SCANCODE_RETURN && key.mod & KMOD_ALT);
}
/// Both Enter keys are one.
static int PlaceOf(const SDL_KeyboardEvent& e) {
	return e.keysym.scancode == SDL_SCANCODE_KP_ENTER ? SDL_SCANCODE_RETURN : e.keysym.scancode;
}
/// Points count from below, so those of a mouse at rest change with the window's height. The player hasn't touched it.
void Input::FollowScreen() {
	// If the height goes from 600 to 720, a mouse at 100 is now at 220. The values are written
	// directly, so neither a movement nor a use of the mouse is noted.
	int height = world_.Get<Screen>().Size().y, taller = height - std::exchange(system_->screenHeight, height);
	for (Pointer& p : pointers_)
		if (p.id == 0) devices_[1]->values_[size_t(Place + 1)] = p.position.y += float(taller);
}
void Input::ReadSystem() {
	auto& screen = world_.Get<Screen>();
	if (!screen.Window()) return;
	if (!std::exchange(system_->opened, true)) {
		// Otherwise SDL would report each touch a second time, as a mouse.
		SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
		SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER); // without pads, or without the right to them, nothing is lost
		// SDL may start with text input on, and Apply would take that text though nobody asked for
		// it.
		SDL_StopTextInput();
		HearLayoutSwitches(screen.Window());
	}
	// Comes before the events, whose places are already measured with the new height.
	FollowScreen();
	int keyboard = devices_[0]->id, mouse = devices_[1]->id;
	auto padStick = [&](SDL_ControllerAxisEvent& e) {
		// Expects a pad that is known; the caller has checked it.
		auto& [id, pad] = *system_->pads.find(system_->DeviceOf(e.which));
		if (e.axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT) {
			int trigger = LeftTriggerControl + e.axis - SDL_CONTROLLER_AXIS_TRIGGERLEFT;
			return Push({id, trigger, {float(e.value) / 32767, 0}});
		}
		// The dead zone needs the whole stick, so the other axis is asked for too. Axis 3 gives x
		// = 2: axes 2 and 3 are read and pushed as control 18. SDL's y points down, hence the
		// minus.
		int x = e.axis & ~1; // both axes count together
		auto axis = [&, pad = pad](int a) { return float(SDL_GameControllerGetAxis(pad, SDL_GameControllerAxis(a))) / 32767; };
		Push({id, LeftStickControl + x, CleanStick({axis(x), -axis(x + 1)})});
	};
	SDL_Event e;
	while (SDL_PollEvent(&e)) switch (e.type) {
			case SDL_QUIT: world_.Quit(); break;
			case SDL_WINDOWEVENT:
				if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
					ChangeFocus(false);
					SDL_SetWindowMouseGrab(screen.Window(), SDL_FALSE); // nor will we hear of the mouse's release
				}
				if (e.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) ChangeFocus(true);
				break;
			case SDL_APP_WILLENTERBACKGROUND: world_.SetPaused(true); break;
			case SDL_APP_DIDENTERFOREGROUND: world_.SetPaused(false); break;
			case SDL_RENDER_DEVICE_RESET: screen.TakeNewContext(); break;
			case SDL_SYSWMEVENT: FollowLayoutSwitch(*e.syswm.msg); break;
			// The keys may have other names now. Used would say nothing, as the device is still
			// the same.
			case SDL_KEYMAPCHANGED: onDeviceChange.Raise(*LastUsed()); break;
			case SDL_KEYDOWN:
				// Kept from the game, or Alt+Enter would also confirm something. The later release
				// does no harm, since SetControl ignores it for a key that isn't down.
				if (AsksForFullScreen(e.key.keysym)) {
					if (!e.key.repeat) screen.ToggleFull();
					break;
				}
				// Repeats matter only for writing, as when Backspace is kept down.
				if (!e.key.repeat || isWriting_) Push({keyboard, PlaceOf(e.key), {1, 0}});
				break;
			case SDL_KEYUP: Push({keyboard, PlaceOf(e.key), {0, 0}}); break;
			case SDL_TEXTINPUT: Type(e.text.text); break;
			case SDL_MOUSEMOTION: Push({mouse, Place, screen.FromWindow({e.motion.x, e.motion.y})}); break;
			case SDL_MOUSEBUTTONDOWN:
			case SDL_MOUSEBUTTONUP: {
				static constexpr MouseButton Buttons[] = {
				    MouseButton::Left, MouseButton::Middle, MouseButton::Right, MouseButton::Back, MouseButton::Forward};
				// SDL counts buttons from 1, with the middle one before the right; others have no
				// entry in the table.
				if (e.button.button < 1 || e.button.button > 5) break;
				// Pushed first, so that the click falls where it was made, even if no motion was
				// reported before it.
				Push({mouse, Place, screen.FromWindow({e.button.x, e.button.y})});
				Push({mouse, int(Buttons[e.button.button - 1]), {e.type == SDL_MOUSEBUTTONDOWN, 0}});
				HoldMouse();
				break;
			}
			case SDL_MOUSEWHEEL: Push({mouse, Wheel, {e.wheel.preciseX, e.wheel.preciseY}}); break;
			case SDL_FINGERDOWN:
			case SDL_FINGERMOTION:
			case SDL_FINGERUP: {
				int touch = Touchscreen().id;
				// SDL gives fractions of the window from its top. On a screen 800 high, 0.25
				// becomes 0.75 * 800 = 600 from below.
				Vec2 at = Vec2(e.tfinger.x, 1 - e.tfinger.y) * Vec2(screen.Size());
				Push({touch, Place, at, e.tfinger.fingerId});
				if (e.type != SDL_FINGERMOTION) Push({touch, 0, {e.type == SDL_FINGERDOWN, 0}, e.tfinger.fingerId});
				break;
			}
			case SDL_CONTROLLERDEVICEADDED:
				// Here which is an index among the connected joysticks; on removal it is the
				// instance id that DeviceOf looks for.
				if (SDL_GameController* pad = SDL_GameControllerOpen(e.cdevice.which)) {
					ConnectPad(LayoutOf(pad));
					system_->pads[devices_.back()->id] = pad;
				}
				break;
			case SDL_CONTROLLERDEVICEREMOVED:
				if (int id = system_->DeviceOf(e.cdevice.which)) {
					SDL_GameControllerClose(system_->pads[id]);
					system_->pads.erase(id);
					RemoveDevice(*ById(id));
				}
				break;
			case SDL_CONTROLLERBUTTONDOWN:
			case SDL_CONTROLLERBUTTONUP:
				// SDL's paddles have numbers from 16 on, where the sticks' values begin, so
				// buttons after the D-pad are left out.
				if (int id = system_->DeviceOf(e.cbutton.which); id && e.cbutton.button <= SDL_CONTROLLER_BUTTON_DPAD_RIGHT)
					Push({id, e.cbutton.button, {e.type == SDL_CONTROLLERBUTTONDOWN, 0}});
				break;
			case SDL_CONTROLLERAXISMOTION:
				if (system_->DeviceOf(e.caxis.which)) padStick(e.caxis);
				break;
		}
}

std::string Input::Clipboard() const {
	if (!world_.Get<Screen>().Window()) return system_->clipboard;
	// The text belongs to us and must go back through SDL_free. Null counts as empty.
	char* copied = SDL_GetClipboardText();
	std::string text = copied ? copied : "";
	SDL_free(copied);
	return text;
}
void Input::SetClipboard(const std::string& text) {
	world_.Get<Screen>().Window() ? void(SDL_SetClipboardText(text.c_str())) : void(system_->clipboard = text);
}

void Input::WantText(bool wanted) {
	// From here on Apply turns key presses into strokes, with or without a window.
	isWriting_ = wanted;
	if (world_.Get<Screen>().Window()) wanted ? SDL_StartTextInput() : SDL_StopTextInput();
}
void Input::ShowCaretAt(Vec2 low, Vec2 high) {
	auto& screen = world_.Get<Screen>();
	if (!screen.Window()) return;
	Vec2 scale = screen.Density();
	// From pixels counted from below to window units counted from the top. With a height of 800
	// and a density of 2, a caret from (100, 200) to (102, 240) gives the corner (50, 280) and the
	// size (1, 20). One is added to the width so that a thin caret doesn't vanish.
	Vec2 corner = Vec2(low.x, float(screen.Size().y) - high.y) / scale, size = (high - low) / scale;
	SDL_Rect place{int(corner.x), int(corner.y), int(size.x) + 1, int(size.y)};
	// SDL is told only when the caret has moved.
	if (!SDL_RectEquals(&place, &system_->caret)) SDL_SetTextInputRect(&(system_->caret = place));
}
void Input::ShowCursor(bool shown) {
	cursorShown_ = shown;
	if (world_.Get<Screen>().Window()) SDL_ShowCursor(shown);
}
void Input::ConfineCursor(bool confined) {
	cursorConfined_ = confined;
	HoldMouse();
}
/// A mouse that steers and slips out of the window would press something else with its next click.
void Input::HoldMouse() {
	bool isHeld = cursorConfined_ || SDL_GetMouseState(nullptr, nullptr) != 0;
	if (auto* window = world_.Get<Screen>().Window()) SDL_SetWindowMouseGrab(window, SDL_bool(isHeld));
}
void Input::WarpCursor(Vec2 to) {
	auto& screen = world_.Get<Screen>();
	// Noted before the move is queued, so that ApplyPointer doesn't take it for the player's. The
	// queued move also makes the warp work without a window; with one, SDL's own report follows.
	system_->warpedTo = to;
	MoveMouse(to);
	if (!screen.Window()) return;
	Vec2 scale = screen.Density();
	SDL_WarpMouseInWindow(screen.Window(), int(to.x / scale.x), int((float(screen.Size().y) - to.y) / scale.y));
}
void Input::SetCursorPicture(std::string_view path, Vec2 hotSpot) {
	if (!world_.Get<Screen>().Window()) return;
	std::string file = path.empty() ? "" : world_.assets.FileOf(path);
	int w = 0, h = 0;
	unsigned char* pixels = file.empty() ? nullptr : stbi_load(file.c_str(), &w, &h, nullptr, 4);
	if (!pixels) {
		if (!path.empty()) LogError("there is no cursor picture '" + std::string(path) + "'");
		// An empty path asks for the default cursor, and a picture that can't be loaded ends there
		// too, after an error.
		return system_->SetCursor(nullptr);
	}
	// The surface only borrows the pixels, so they are freed after it. The 4 asked of stbi_load
	// makes each pixel four bytes, which the row length w * 4 relies on.
	SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels, w, h, 32, w * 4, SDL_PIXELFORMAT_RGBA32);
	system_->SetCursor(SDL_CreateColorCursor(surface, int(hotSpot.x), int(hotSpot.y)));
	SDL_FreeSurface(surface);
	stbi_image_free(pixels);
}

// ---- Bound in scenes

void ActionCalls::OnCreate() {
	// Connects each event of the action with the list of calls of the same name. Calls get a
	// vector only if the action is a Value that expects "Vector2"; otherwise they get x alone as a
	// number, as for a button.
	auto bind = [this](InputEvent& event, Calls ActionCalls::* calls) {
		event.Add(this, [this, calls](const InputContext& c) {
			bool vector = c.action.type == InputActionType::Value && c.action.expectedControlType == "Vector2";
			(this->*calls).Invoke(vector ? Argument(c.value) : Argument(double(c.value.x)));
		});
	};
	bind(action.started, &ActionCalls::started);
	bind(action.performed, &ActionCalls::performed);
	bind(action.canceled, &ActionCalls::canceled);
}
// The listeners stay from OnCreate on; only the action itself is switched.
void ActionCalls::OnEnable() { action.Enable(); }
void ActionCalls::OnDisable() { action.Disable(); }
REGISTER_COMPONENT(ActionCalls)
