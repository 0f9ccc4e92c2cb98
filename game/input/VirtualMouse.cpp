/*
 * Turns pad actions into the input of an extra mouse device, and lets a pointer drag things that
 * have a collider. While enabled, the virtual mouse follows Input's updates, adds the stick to its
 * position and sends that to the device, and also to the system's cursor or a drawn one. The
 * device is created at the first enable, only switched off on disable, and removed on destroy. A
 * draggable starts a task when a press hits it and stops the task when the press ends.
 */
#include "game/input/VirtualMouse.h"

#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Graphic.h"

REGISTER_COMPONENT(MyVirtualMouseInput)
REGISTER_COMPONENT(DragDropable)

static constexpr int MouseButtons = 5;
static constexpr float WheelNotch = 120; // of what a scroll action says, times the scroll speed

// ---- MyVirtualMouseInput

std::array<InputAction*, 7> MyVirtualMouseInput::Actions() {
	return {&leftButtonAction, &rightButtonAction, &middleButtonAction, &forwardButtonAction, &backButtonAction, &stickAction,
	    &scrollWheelAction};
}

void MyVirtualMouseInput::OnCreate() {
	for (int i = 0; i < MouseButtons; i++) {
		InputAction& button = *Actions()[size_t(i)];
		// The device doesn't exist yet at this point. The listeners read mouse_ only when they
		// fire, and the actions are enabled after OnEnable has created it.
		button.started.Add(this, [this, i](auto&) { world->Get<Input>().PressMouse(MouseButton(i), mouse_->id); });
		button.canceled.Add(this, [this, i](auto&) { world->Get<Input>().ReleaseMouse(MouseButton(i), mouse_->id); });
	}
}
void MyVirtualMouseInput::OnEnable() {
	auto& input = world->Get<Input>();
	if (!mouse_) mouse_ = &input.AddDevice("VirtualMouse");
	input.EnableDevice(*mouse_, true);
	// Comes before the first MoveTo, which needs movesHardware_. It may also put savePos at the
	// middle of the screen, and the line after next can start from there.
	TryEnableHardwareCursor();
	bool drawn = cursorTransform && cursorMode == CursorMode::SoftwareCursor;
	MoveTo(drawn ? Vec2(cursorTransform->object->Position()) : savePos);
	input.onUpdated.Add(this, &MyVirtualMouseInput::UpdateMotion);
	for (InputAction* action : Actions()) action->Enable();
}
void MyVirtualMouseInput::OnDisable() {
	auto& input = world->Get<Input>();
	// The actions go first: a button still held is let go while the device is on, so its release
	// can reach it.
	for (InputAction* action : Actions()) action->Disable();
	input.onUpdated.Remove(this);
	input.EnableDevice(*mouse_, false);
	isMoving_ = false;
}
void MyVirtualMouseInput::OnDestroy() {
	if (mouse_) world->Get<Input>().RemoveDevice(*std::exchange(mouse_, nullptr));
}

void MyVirtualMouseInput::SetCursorMode(CursorMode mode) {
	if (std::exchange(cursorMode, mode) != mode) TryEnableHardwareCursor();
}
void MyVirtualMouseInput::SetAction(InputAction& own, const InputAction& other) {
	own.Disable(); // lets go of a button that it holds
	own = other; // its listeners stay
	if (IsActive()) own.Enable();
}
void MyVirtualMouseInput::TryEnableHardwareCursor() {
	auto devices = world->Get<Input>().Devices();
	auto isRealMouse = [](InputDevice* device) { return device->native && device->kind == DeviceKind::Mouse; };
	// Looked up on enable and on a change of mode only, so a mouse plugged in between doesn't
	// change the choice.
	movesHardware_ =
	    cursorMode == CursorMode::HardwareCursorIfAvailable && std::any_of(devices.begin(), devices.end(), isRealMouse);
	if (cursorGraphic) cursorGraphic->SetEnabled(!movesHardware_);
	if (!movesHardware_) return;
	savePos = Vec2(world->Get<Screen>().Size()) / 2.f;
	if (IsActive()) MoveTo(savePos);
}

void MyVirtualMouseInput::UpdateMotion() {
	Vec2 stick = stickAction.Read(), scroll = scrollWheelAction.Read();
	bool wasMoving = std::exchange(isMoving_, stick != Vec2(0));
	// The first update of a push only sets isMoving_; motion begins with the second. At speed 400,
	// half deflection over 0.02 s moves it 4 pixels.
	if (isMoving_ && wasMoving) MoveTo(position_ + stick * cursorSpeed * world->time.realDelta);
	// With the default speed of 45, a scroll value of 1 turns the wheel by 45 / 120 = 0.375.
	if (scroll != Vec2(0)) world->Get<Input>().TurnWheel(scroll * scrollSpeed / WheelNotch, mouse_->id);
}
void MyVirtualMouseInput::MoveTo(Vec2 to) {
	auto& input = world->Get<Input>();
	position_ = glm::clamp(to, Vec2(0), Vec2(world->Get<Screen>().Size()));
	input.MoveMouse(position_, mouse_->id);
	if (movesHardware_)
		input.WarpCursor(position_);
	else if (cursorTransform)
		cursorTransform->object->SetPosition({position_, 0});
}

// ---- DragDropable

void DragDropable::OnCreate() {
	press.started.Add(this, [this](auto&) {
		if (IsClickedOn()) drag_ = Run(Drag());
	});
	press.canceled.Add(this, [this](auto&) { Stop(drag_); });
}
void DragDropable::OnEnable() {
	screenPos.Enable();
	press.Enable();
}
void DragDropable::OnDisable() {
	screenPos.Disable();
	press.Disable();
}

bool DragDropable::IsClickedOn() const {
	const View& view = world->Get<Cameras>().Now();
	View::Ray ray = view.ScreenRay(screenPos.Read());
	RayHit hit;
	// The hit must be on this very object: a collider on a child or on something else doesn't
	// start a drag.
	return world->Get<Physics>().Raycast(ray.origin, ray.direction, view.far, Physics::AllLayers, &hit) &&
	    hit.collider->object == object;
}
Vec3 DragDropable::WorldPos() const {
	const View& view = world->Get<Cameras>().Now();
	return view.ToWorld({screenPos.Read(), view.ToScreen(object->Position()).z});
}
Task DragDropable::Drag() {
	// Keeps the grabbed spot under the pointer instead of jumping to the centre: with the thing at
	// x 5 and the pointer at 4 the offset is 1, so a pointer at 7 puts it at 8.
	Vec3 offset = object->Position() - WorldPos();
	// Has no end of its own; the canceled listener of the press stops it.
	for (;;) {
		object->SetPosition(Flat(WorldPos() + offset));
		co_await NextFrame();
	}
}
