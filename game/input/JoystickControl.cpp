/*
 * Turns a finger, the mouse or the move action into a direction, a deflection and events for touch
 * and attack. A pointer goes from OnPointerDown through Grasp and Follow to OnPointerUp; the
 * action goes through MoveStart, Moving and MoveEnd, and gives way while a pointer steers. Both
 * write the same outputs and share isTouching_, while isPointerDrag_ tells which is at work.
 * CancelTouch leaves held_ set, so that EnableDrag can grasp the same finger again.
 */
#include "game/input/JoystickControl.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Graphic.h"
#include "engine/ui/UiSystem.h"
#include "game/core/GameConstant.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/Numbers.h"
#include "game/input/UIManager.h"

REGISTER_COMPONENT(JoystickControl)

namespace {
constexpr Vec2 RestPlace{0, -200}; // units
constexpr Vec2 ShownAtRest{-720, -20}; // units: clear of the fight and of the bar at the bottom
constexpr float RestAlpha = 0.4f;
constexpr float ThumbsApart = 300, Push = 30; // units

Vec2 Clamped(Vec2 v, float length) {
	float l = glm::length(v);
	return l > length ? v * (length / l) : v;
}
// Right (1, 0) gives 0 degrees, up (0, 1) gives 90 and left 180. A stick at zero gives 90 as well,
// so the angle alone does not tell that it rests.
Vec3 YawOf(Vec2 stick) { return {0, std::atan2(stick.x, stick.y) / -DegToRad + 90, 0}; }
} // namespace

JoystickControl* JoystickControl::Instance() { return SceneInstance<JoystickControl>(); }

void JoystickControl::OnCreate() {
	moveAction.started.Add(this, [this](const InputContext&) { MoveStart(); });
	moveAction.performed.Add(this, [this](const InputContext& c) { Moving(c.value); });
	moveAction.canceled.Add(this, [this](const InputContext&) { MoveEnd(); });
	// The mouse comes as a pointer, and only where no button lies under it.
	std::erase_if(attackAction.bindings, [](auto& binding) { return binding.path.starts_with("<Mouse>"); });
	// A press that comes while dragging is off or a panel is up counts as not held, and stays so
	// until the next press.
	attackAction.started.Add(this, [this](const InputContext&) { HoldAttack(enableDrag_ && UIManager::TopOrder() == 0); });
	attackAction.canceled.Add(this, [this](const InputContext&) { HoldAttack(false); });
	UIManager::Instance()->OnSortOrderChange.Add(this, &JoystickControl::ResumeAction);
	ResetToInit();
}
void JoystickControl::OnEnable() {
	moveAction.Enable();
	attackAction.Enable();
}
void JoystickControl::OnDisable() {
	moveAction.Disable();
	attackAction.Disable();
	OnFocus(false); // nobody will tell when a finger lifts
}
/// A finger that lifts while nobody listens must not leave the body running.
void JoystickControl::OnFocus(bool focused) {
	if (!focused) CancelTouch(), held_.reset(), left_.reset();
}
/// A thumb that came down on a curtain, or in the scene before, wants to steer.
void JoystickControl::OnUpdate(float) {
	if (enableDrag_ && !isPointerDrag_) world->Get<UiSystem>().TakeUpPress(*object);
}

void JoystickControl::EnableDrag() {
	enableDrag_ = true;
	// OnDrag keeps finger_ current even while nothing steers, so the knob goes straight to where
	// the finger is now.
	if (held_ && !isPointerDrag_) Grasp(), Follow(finger_);
	ResumeAction();
}
Vec2 JoystickControl::CanvasSize() const { return Rect::Of(*object).Size(); }

Vec2 JoystickControl::ScreenToUI(Vec2 screen) const {
	Vec2 local{0, 0};
	if (auto* rect = GetComponent<Rect>()) rect->ScreenToLocal(screen, local);
	return local;
}
void JoystickControl::Put(Image* image, Vec2 at) {
	if (image) image->GetRect()->SetPosition(at);
}
void JoystickControl::Show(float alpha) {
	for (Image* image : {joystickBgImage.Get(), joystickImage.Get()})
		if (image) image->color = Color{1, 1, 1, alpha};
}
void JoystickControl::ClearOutputs() {
	mDirection = Vec2(0);
	mDirectionIn3D = Vec3(0);
	mValue = mDashValue = 0;
}

// Leaves isTouching_ and the pointer's state to the caller. OnTouchUp is raised on each call, even
// if no touch was on.
void JoystickControl::ResetToInit() {
	base_ = knob_ = RestPlace;
	Put(joystickBgImage, ShownAtRest);
	Put(joystickImage, ShownAtRest);
	Show(world->ActiveScene() == GameConstant::SCENE_MAINBASE ? 0 : RestAlpha);
	ClearOutputs();
	OnTouchUp();
	IsAttackPress = isAttackHeld_;
}

void JoystickControl::BeginTouch() {
	ClearOutputs();
	isTouching_ = true;
}
void JoystickControl::EndTouch() {
	ResetToInit();
	isTouching_ = false;
}

// ---- A finger, or the mouse

void JoystickControl::OnPointerDown(const PointerEvent& e) {
	if (e.button != 0) return;
	Vec2 finger = ScreenToUI(e.position);
	// With a start at x = 200 the limit is -100: a second finger at -150 is noted as the left one,
	// one at -50 is ignored.
	if (isPointerDrag_ || (held_ && !enableDrag_)) {
		if (finger.x < startPos_.x - ThumbsApart) left_ = e.pointer, leftStart_ = finger;
		return;
	}
	if (finger.x < leftStart_.x + ThumbsApart) left_.reset(); // it is the left one no more
	held_ = e.pointer;
	startPos_ = finger_ = finger;
	if (enableDrag_) Grasp();
}
void JoystickControl::Grasp() {
	BeginTouch();
	isPointerDrag_ = true;
	isAdrift_ = false;
	base_ = knob_ = startPos_;
	Put(joystickBgImage, base_);
	Put(joystickImage, knob_);
	Show(1);
	OnTouchDown();
	// Steering by pointer attacks from the first contact, before any push.
	OnAttack(true);
	IsAttackPress = true;
}

void JoystickControl::OnDrag(const PointerEvent& e) {
	if (held_ == e.pointer) {
		finger_ = ScreenToUI(e.position);
		if (isPointerDrag_) Follow(finger_);
	}
	if (left_ == e.pointer) LeftPushes(ScreenToUI(e.position));
}
void JoystickControl::LeftPushes(Vec2 finger) {
	bool maySteer = isPointerDrag_ || (enableDrag_ && !held_); // else its touch was cancelled with the other's
	if (!maySteer || glm::distance(finger, leftStart_) < Push) return;
	// The finger that steered before is now in neither field, so its lifting ends nothing.
	held_ = std::exchange(left_, {});
	startPos_ = base_ = leftStart_;
	finger_ = finger;
	if (!isPointerDrag_) Grasp(); // the other one has lifted meanwhile
	Follow(finger);
}
void JoystickControl::Follow(Vec2 finger) {
	if (std::exchange(isAdrift_, false)) {
		startPos_ = base_ = finger;
		Show(1);
	}
	if (IsStickBgMove) {
		// With a range of 100 and a finger 250 from the base, the base moves 150 towards it and
		// the knob sits under the finger, at a deflection of 1.
		base_ = finger - Clamped(finger - base_, float(MovementRange));
		knob_ = base_ + Clamped(finger - base_, float(MovementRange));
	} else {
		// Here the base stays: with ranges of 140 and 100, the same finger leaves the knob at 140,
		// so mDashValue is 1.4 and mValue 1.
		knob_ = startPos_ + Clamped(finger - startPos_, float(DashRange));
	}
	Put(joystickBgImage, base_);
	Put(joystickImage, knob_);
	Vec2 way = knob_ - base_;
	float length = glm::length(way);
	mDashValue = length / float(MovementRange);
	mValue = std::min(1.0f, mDashValue);
	mDirection = length > 0.00001f ? way / length * mValue : Vec2(0);
	mDirectionIn3D = YawOf(mDirection);
}

void JoystickControl::OnPointerUp(const PointerEvent& e) {
	if (left_ == e.pointer) left_.reset();
	if (held_ != e.pointer) return;
	held_.reset();
	// Cleared before the calls below, because MoveStart and Moving refuse while it is set. A
	// finger whose touch was cancelled earlier stops here.
	if (!std::exchange(isPointerDrag_, false)) return;
	if (!isAttackHeld_) OnAttack(false);
	EndTouch();
	ResumeAction();
}

void JoystickControl::CancelTouchOnly() {
	ResetToInit();
	isAdrift_ = true;
}

void JoystickControl::CancelTouch() {
	if (!IsDrag()) return;
	// Has to come before ResetToInit, which moves base_ to the rest place. Adrift, base_ is there
	// already, so the finger's own place serves.
	if (std::exchange(isPointerDrag_, false)) startPos_ = isAdrift_ ? finger_ : base_; // it may steer on in the next room
	isTouching_ = false;
	if (!isAttackHeld_) OnAttack(false);
	ResetToInit();
}

// ---- Keys and pads; a pointer that steers goes first

void JoystickControl::HoldAttack(bool held) {
	// The state is stored even while a pointer steers, so that OnPointerUp knows whether the key
	// still holds the attack.
	if (std::exchange(isAttackHeld_, held) == held || isPointerDrag_) return;
	IsAttackPress = held;
	OnAttack(held);
}

void JoystickControl::MoveStart() {
	if (!enableDrag_ || isPointerDrag_ || UIManager::TopOrder() != 0) return;
	BeginTouch();
	OnTouchDown();
}
void JoystickControl::Moving(Vec2 value) {
	if (!enableDrag_ || isPointerDrag_ || UIManager::TopOrder() != 0 || !IsDrag()) return;
	// Neither the knob nor mDashValue changes here; the latter stays 0 while the action steers.
	mValue = glm::length(value);
	mDirection = value;
	mDirectionIn3D = YawOf(value);
}
void JoystickControl::MoveEnd() {
	// Asks neither for enableDrag_ nor for open panels, so a key released under a panel still ends
	// its touch.
	if (isTouching_ && !isPointerDrag_) EndTouch();
}
void JoystickControl::InputValue(Vec2 value) { LogTrace(FillText("({0}, {1})", {value.x, value.y})); }
void JoystickControl::ResumeAction() {
	if (!moveAction.IsPressed()) return;
	// MoveStart may refuse; isTouching_ then stays false and Moving drops the value.
	if (!IsDrag()) MoveStart();
	Moving(moveAction.Read());
}
