/*
 * Turns performed actions into announcements of the device behind them, and lets the cursor and
 * scene objects depend on the mouse and the device. The detector subscribes while it is enabled
 * and raises an event by kind of device. The cursor part polls the mouse position instead, and the
 * last part waits to be told of a device.
 */
#include "game/input/InputDevices.h"

#include "engine/input/Input.h"
#include "game/core/SceneInstance.h"

REGISTER_COMPONENT(InputDeviceDetector)
REGISTER_COMPONENT(CursorChange)
REGISTER_COMPONENT(InputDeviceCheck)

// ---- InputDeviceDetector

InputDeviceDetector* InputDeviceDetector::Instance() { return SceneInstance<InputDeviceDetector>(); }

void InputDeviceDetector::OnCreate() {
	if (hideCursorAtBeginning) HideCursor();
}
void InputDeviceDetector::OnEnable() {
	pointerAction.Enable();
	world->Get<Input>().onPerformed.Add(this, &InputDeviceDetector::DetectCurrentInputDevice);
}
void InputDeviceDetector::OnStart() { SwitchTo(*world->Get<Input>().LastUsed()); }
void InputDeviceDetector::OnDisable() {
	world->Get<Input>().onPerformed.Remove(this);
	pointerAction.Disable();
}
void InputDeviceDetector::DetectCurrentInputDevice(const InputContext& performed) {
	if (performed.device && performed.device->native) SwitchTo(*performed.device); // a mouse that a pad drives is still the pad
}
// Keeps no last device, so the event is raised again even when the kind has not changed.
void InputDeviceDetector::SwitchTo(const InputDevice& device) {
	switch (device.kind) {
		case DeviceKind::Mouse: return onSwitchToMouse();
		case DeviceKind::Keyboard: return onSwitchToKeyboard();
		case DeviceKind::Gamepad: return onSwitchToGamepad();
		case DeviceKind::Touchscreen: return onSwitchToTouchscreen();
	}
}

static void SetCursor(Input& input, bool shown) {
	input.ShowCursor(shown);
	input.ConfineCursor(!shown);
}
void InputDeviceDetector::HideCursor() { SetCursor(world->Get<Input>(), false); }
void InputDeviceDetector::ShowCursor() { SetCursor(world->Get<Input>(), true); }

// ---- CursorChange

void CursorChange::OnEnable() {
	auto& input = world->Get<Input>();
	input.SetCursorPicture(cursorTexture.Path());
	// Starting from the present place and time grants the full delay before the first hiding.
	lastMousePos_ = input.MousePosition();
	lastTime_ = world->time.now;
}
void CursorChange::OnDisable() { world->Get<Input>().SetCursorPicture(""); }
void CursorChange::OnUpdate(float) {
	auto& input = world->Get<Input>();
	// The exchange stores the new position and yields the old one. With a delay of 5, a mouse last
	// moved at 12 s is hidden by the first update from 17 s on.
	if (std::exchange(lastMousePos_, input.MousePosition()) != input.MousePosition()) {
		lastTime_ = world->time.now;
		if (!input.IsCursorShown()) input.ShowCursor(true);
	} else if (input.IsCursorShown() && world->time.now - lastTime_ >= durationToHide) {
		input.ShowCursor(false);
	}
}

// ---- InputDeviceCheck

void InputDeviceCheck::OnActiveDeviceChange(const InputDevice* device) {
	if (!device) return object->SetActive(false);
	// Pointers are asked first; what is neither pointer nor gamepad counts as a keyboard.
	object->SetActive(device->IsPointer() ? enablePointer : device->kind == DeviceKind::Gamepad ? enableGamepad : enableKeyboard);
}
