#pragma once
#include <array>

#include "engine/core/Assets.h"
#include "engine/core/Event.h"

class InputAction;
class InputDevice;

ENUM(DeviceKind, Keyboard, Mouse, Gamepad, Touchscreen)
ENUM(InputActionType, Value, Button)
ENUM(InputPhase, Started, Performed, Canceled)

/// A control of some kind of device: "<Gamepad>/leftStick", "<Keyboard>/space", "<Pointer>/press".
struct ControlPath {
	std::string layout;
	PerMember<DeviceKind, int16_t> index{-1}; // -1: it has no such control
	bool vector = false;
	float sign = 1; // of half a stick: "leftStick/down"
	bool IsSet() const { return index != decltype(index){-1}; }
	/// A name alone is a key. Not set when there is no such control.
	static ControlPath Find(std::string_view path);
};

/// What an action tells its listeners.
struct InputContext {
	InputAction& action;
	InputPhase phase;
	Vec2 value; // of a button: x is how far it is pressed, 0 to 1
	InputDevice* device; // whose control did it; null when the action was switched off meanwhile
};
using InputEvent = Event<const InputContext&>;

/// One control that drives an action, or a composite whose parts follow it in the list:
/// "2DVector" (up, down, left, right) and "TwoModifiers" (modifier1, modifier2, binding).
struct InputBinding {
	std::string name, id;
	std::string path; // "<Keyboard>/space", "<Gamepad>/leftStick", or the composite's kind
	std::string interactions, processors;
	std::string groups; // control schemes, with ";" between them
	std::string action; // in a map: which one it drives
	bool isComposite = false, isPartOfComposite = false;
	FIELDS(name, id, path, interactions, processors, groups, action, isComposite, isPartOfComposite)
};

/// Something that a player does, whatever the device. A button is started and performed by the press and
/// canceled by the release; a value is started as it leaves zero, performed at every change and canceled at
/// zero. A field of this type reads "Asset/Map/Action", or the action itself: {"bindings": [...]}.
/// A copy has the same bindings, but is switched off and has no listeners.
class InputAction {
public:
	std::string name;
	InputActionType type = InputActionType::Button;
	std::string id, expectedControlType, processors, interactions;
	/// A control that is held already when the action is switched on counts as pressed now; else it has to be
	/// let go first.
	bool initialStateCheck = false;
	std::vector<InputBinding> bindings;
	FIELDS(name, type, id, expectedControlType, processors, interactions, initialStateCheck, bindings)

	InputEvent started, performed, canceled;

	InputAction() = default;
	InputAction(const InputAction& o) { *this = o; }
	InputAction& operator=(const InputAction& o);
	~InputAction() { Disable(); }

	void Enable();
	void Disable();
	bool IsEnabled() const { return enabled_; }
	bool IsSet() const { return !bindings.empty(); }

	/// Zero while nothing is pressed.
	Vec2 Read() const { return value_; }
	bool IsPressed() const { return active_; }
	/// The device whose control moved it last; null when that is gone.
	InputDevice* Device() const;

	/// Only bindings of this control scheme count; "" lets all.
	std::string bindingMask;
	/// Only these devices count; empty lets all.
	std::vector<int> devices;

private:
	friend class Input;
	struct Source {
		enum Kind { Single, Vector, Modifiers } kind = Single;
		std::string groups;
		std::array<ControlPath, 4> parts; // Vector: up, down, left, right; Modifiers: both, then the control
	};
	void Resolve();
	bool Listens(const InputDevice& device) const;
	/// What a control says, over all devices that have it.
	Vec2 Read(const ControlPath& path, const InputDevice* cause, int& by) const;
	Vec2 ReadAll(const InputDevice* cause, int& by) const;
	void Update(const InputDevice* cause);
	void Tell(InputPhase phase);
	void Leave();

	std::vector<Source> sources_;
	Vec2 value_{0, 0};
	int device_ = 0;
	bool enabled_ = false, active_ = false, blocked_ = false;
};
template <>
struct Value<InputAction> {
	static void Read(InputAction& v, const Json& j, Loading& in);
	static void Write(const InputAction& v, Json& j);
};

/// Actions that are switched on together.
struct InputMap {
	std::string name, id;
	std::vector<InputAction> actions;
	std::vector<InputBinding> bindings;
	FIELDS(name, id, actions, bindings)

	InputAction* Find(std::string_view name);
	void Enable();
	void Disable();
	bool IsEnabled() const;
};

struct ControlScheme {
	struct Device {
		std::string devicePath;
		bool isOptional = false, isOR = false;
		FIELDS(devicePath, isOptional, isOR)
	};
	std::string name, bindingGroup;
	std::vector<Device> devices;
	FIELDS(name, bindingGroup, devices)
};

/// All actions of a game, in maps: `{"type": "InputActions", ...}`. Who wants to switch them without
/// touching others takes a copy.
class InputActions : public DataAsset {
	DATA_ASSET(InputActions, DataAsset)

public:
	std::string name;
	std::vector<InputMap> maps;
	std::vector<ControlScheme> controlSchemes;
	FIELDS(name, maps, controlSchemes)

	void OnLoad() override;
	InputMap* FindMap(std::string_view name);
	/// By "Map/Action", by the action's own name or by its id; null when there is none.
	InputAction* Find(std::string_view nameOrId);
	void Enable();
	void Disable();
	void SetBindingMask(const std::string& group);
	void SetDevices(const std::vector<int>& devices);
};
