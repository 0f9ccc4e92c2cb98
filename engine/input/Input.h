#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/core/WalkList.h"
#include "engine/core/World.h"
#include "engine/input/InputAction.h"

/// One keyboard, mouse, pad or touchscreen.
class InputDevice {
public:
	InputDevice(int number, DeviceKind deviceKind, std::string layoutName, bool isNative);
	const int id;
	const DeviceKind kind;
	/// "Keyboard", "Mouse", "VirtualMouse", "Gamepad", "DualShockGamepad", "XInputController", "Touchscreen"
	const std::string layout;
	const bool native; // a real one, not made by the game
	bool IsPointer() const { return kind == DeviceKind::Mouse || kind == DeviceKind::Touchscreen; }
	/// Also true for the layout it is a kind of: every pad is a "Gamepad".
	bool Is(std::string_view layoutName) const;
	/// What a control says: a button 0 to 1, an axis -1 to 1. By index, see Input.cpp.
	float At(int control) const { return values_[size_t(control)]; }
	bool IsEnabled() const { return enabled_; }

private:
	friend class Input;
	std::vector<float> values_;
	bool enabled_ = true;
};

/// A mouse or a finger on the screen, as the interface sees it. Points are pixels from the lower left.
struct Pointer {
	int id = 0; // 0 the mouse, from 1 on fingers, below 0 mice that the game made
	int device = 0; // InputDevice::id
	Vec2 position{0, 0}, delta{0, 0};
	Vec2 wheel{0, 0}; // notches in this frame, up is positive
	unsigned held = 0, pressed = 0, released = 0; // a bit for each MouseButton; a finger has the left one
	bool IsTouch() const { return id > 0; }
	int64_t finger = -1; // the system's number
};
ENUM(MouseButton, Left, Right, Middle, Forward, Back)

/// One thing that somebody does who writes. A key that is held does it again and again.
struct Stroke {
	std::string text; // what is written; empty for a key that does something with the text:
	std::string key; // "Left", "Home", "Delete"; letters by what the keyboard has printed there, "A"
	bool isShift = false, isCtrl = false;
};

/// Everything that players do with keys, mouse, fingers and pads. Controls go by paths like
/// "<Keyboard>/space", "<Gamepad>/buttonSouth" or "<Mouse>/leftButton"; a name alone is a key.
class Input : public WorldPart {
public:
	explicit Input(World& world);
	~Input() override;

	bool Held(std::string_view control) const;
	/// In this frame.
	bool Pressed(std::string_view control) const;
	bool Released(std::string_view control) const;
	/// An action that is switched on listens to it.
	bool IsBound(std::string_view control) const;
	/// Any key, button or touch began in this frame.
	bool AnyPress() const { return anyPress_; }
	/// The same, by a key or a pad's button.
	bool AnyKeyPress() const { return anyPress_ && !lastUsed_->IsPointer(); }
	/// What was done to a text in this frame.
	const std::vector<Stroke>& Strokes() const { return strokes_; }
	/// Whether keys write. Those that do count as nothing else meanwhile. On a phone that opens the keyboard.
	void WantText(bool wanted);
	bool WantsText() const { return isWriting_; }
	/// Where the next letter goes, low and high on the screen: the system shows there what it offers for it.
	void ShowCaretAt(Vec2 low, Vec2 high);
	/// What was copied last, here or in another program.
	std::string Clipboard() const;
	void SetClipboard(const std::string& text);

	/// All that are there: each mouse from its first use on, and each finger up to the frame in which it leaves.
	/// A button of them changes once a frame at most; what comes faster waits.
	const std::vector<Pointer>& Pointers() const { return pointers_; }
	/// Where the mouse is.
	Vec2 MousePosition() const;

	// --- Devices
	std::vector<InputDevice*> Devices() const;
	/// The first of its kind, or null.
	InputDevice* Find(DeviceKind kind) const;
	/// The one that was used last; a keyboard at the beginning.
	InputDevice* LastUsed() const { return lastUsed_; }
	/// Another device is used now than before, or the keyboard has other letters.
	Event<InputDevice&> onDeviceChange;
	/// What the player's keyboard has printed on a key. Keys go by their place: "q" is "A" on a French one.
	static std::string KeyLabel(std::string_view key);
	/// The same for keys that a text names, each by one letter: "<keys=WASD>".
	static std::string WithKeyLabels(std::string_view text);
	/// A device came (true) or is about to go (false).
	Event<InputDevice&, bool> onDeviceListChange;
	/// Some action was performed.
	InputEvent onPerformed;
	/// All input of this frame is known.
	Event<> onUpdated;

	// --- Cursor
	void ShowCursor(bool shown);
	bool IsCursorShown() const { return cursorShown_; }
	/// Keeps it inside the window. While a button is held it stays there anyway.
	void ConfineCursor(bool confined);
	void WarpCursor(Vec2 to);
	/// A picture from the content; "" brings the system's own arrow back. The hot spot counts from the upper left.
	void SetCursorPicture(std::string_view path, Vec2 hotSpot = {0, 0});

	// --- What tests, scenarios and software devices do; it counts from the next frame on, in this order.
	// `device` 0 is the first of its kind.
	void PressKey(std::string_view key);
	void ReleaseKey(std::string_view key);
	void Type(std::string_view text);
	void MoveMouse(Vec2 to, int device = 0);
	void PressMouse(MouseButton button = MouseButton::Left, int device = 0);
	void ReleaseMouse(MouseButton button = MouseButton::Left, int device = 0);
	void TurnWheel(Vec2 notches, int device = 0);
	void TouchDown(int finger, Vec2 at);
	void TouchMove(int finger, Vec2 to);
	void TouchUp(int finger);
	/// Pads count from 0; one that isn't there is connected first. "South", "Start", "DpadLeft", "LeftShoulder"...
	void PadButton(int pad, std::string_view button, bool pressed);
	/// "Left" or "Right"; also "LeftTrigger" and "RightTrigger", by x.
	void PadStick(int pad, std::string_view stick, Vec2 value);
	int ConnectPad(std::string_view layout = "Gamepad");
	void DisconnectPad(int pad);
	/// The window gained or lost the focus, at once; losing it lets go of everything that is held.
	void ChangeFocus(bool focused);
	/// A device that the game drives itself, at once.
	InputDevice& AddDevice(std::string_view layout);
	void RemoveDevice(InputDevice& device);
	/// A device that is switched off is not heard.
	void EnableDevice(InputDevice& device, bool enabled);

	void BeginFrame() override;

private:
	friend class InputAction;
	struct Happening {
		int device = 0; // its id
		int control = 0; // index; Text: something written
		Vec2 value{0, 0};
		int64_t finger = -1;
		std::string text = {};
	};
	static constexpr int Text = -1;
	struct Change {
		int device, control;
		bool pressed;
	};

	InputDevice* ById(int id) const;
	InputDevice& Connect(std::string_view layout, bool native);
	InputDevice& Touchscreen();
	InputDevice& Pad(int number);
	void Push(Happening h) { queue_.push_back(std::move(h)); }
	void PushKey(std::string_view key, float value);
	const ControlPath& PathOf(std::string_view control) const;
	bool Changed(std::string_view control, bool pressed) const;
	static std::string NameOfKey(int place);
	void FollowScreen();
	void ReadSystem();
	void HoldMouse();
	void Apply(const Happening& h);
	bool HasToWait(const Happening& h) const;
	Pointer& PointerOf(const InputDevice& device, int64_t finger);
	void ApplyPointer(const Happening& h, InputDevice& device);
	void SetControl(InputDevice& device, int control, float value);
	void Used(InputDevice& device);
	void UpdateActions(const InputDevice* cause);
	void ReleaseAll(InputDevice& device);

	World& world_;
	std::vector<std::unique_ptr<InputDevice>> devices_;
	std::vector<Happening> queue_;
	std::vector<Change> changes_; // of this frame
	std::vector<Pointer> pointers_;
	WalkList<InputAction*> actions_;
	mutable std::map<std::string, ControlPath, std::less<>> paths_; // that were asked for
	std::vector<Stroke> strokes_;
	bool isWriting_ = false;
	InputDevice* lastUsed_ = nullptr;
	std::unique_ptr<struct InputSystem> system_; // what SDL gave us
	int lastId_ = 0;
	bool anyPress_ = false, cursorShown_ = true, cursorConfined_ = false, actionsChanged_ = false;
};

/// Calls operations when an action happens, for scenes that bind them without code. Operations that take
/// an argument get the value: a Vec2 for sticks, else a number.
class ActionCalls : public Component {
	COMPONENT(ActionCalls, Component)

public:
	InputAction action;
	Calls started, performed, canceled;
	FIELDS(action, started, performed, canceled)

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
};
