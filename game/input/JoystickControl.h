#pragma once
#include "engine/core/Event.h"
#include "engine/core/World.h"
#include "engine/input/InputAction.h"

class Image;
class Rect;

/// The stick that appears under the thumb: wherever the screen is touched, it steers the player's body. Of two thumbs the left
/// one steers as soon as it pushes. Keys and pads reach it through its action, while no thumb steers.
class JoystickControl : public Component {
	COMPONENT(JoystickControl, Component)

public:
	/// The scene's stick, or null.
	static JoystickControl* Instance();

	int MovementRange = 100; // units of full deflection
	int DashRange = 140; // units that the knob travels while the base stays
	bool IsStickBgMove = false; // the base follows the finger
	Ref<Image> joystickBgImage, joystickImage;
	InputAction moveAction, attackAction; // keys and pads
	FIELDS(MovementRange, DashRange, IsStickBgMove, joystickBgImage, joystickImage, moveAction, attackAction)

	Vec2 mDirection{0, 0}; // as long as the deflection
	Vec3 mDirectionIn3D{0, 0, 0}; // Euler degrees
	float mValue = 0; // deflection, 0 to 1
	float mDashValue = 0; // the same, not cut at 1
	bool IsAttackPress = false, IsRunPress = false;
	Event<> OnTouchDown, OnTouchUp, OnSwallow;
	Event<bool> OnAttack, OnRun;

	/// A touch or the action steers now.
	bool IsDrag() const { return isTouching_; }
	/// It is a finger or the mouse, which alone move the knob.
	bool IsPointerDrag() const { return isPointerDrag_; }
	/// A thumb or a key that is held steers on at once, the way it was pushed.
	void EnableDrag();
	void DisableDrag() { enableDrag_ = false; }
	/// Ends the touch; what the finger does until it lifts counts no more, unless dragging is enabled anew meanwhile.
	void CancelTouch();
	/// Back to rest, but the touch goes on.
	void ResetToInit();
	/// The same, and the stick begins anew where the finger moves next.
	void CancelTouchOnly();

	/// Where the knob stands, and how large the field is in which it can.
	Vec2 KnobPosition() const { return knob_; }
	Vec2 CanvasSize() const;

	// What the action does.
	void MoveStart();
	void Moving(Vec2 value);
	void MoveEnd();
	void HoldAttack(bool held);
	/// For who looks into an action: writes its value to the trace.
	void InputValue(Vec2 value);
	OPERATIONS(MoveStart, Moving, MoveEnd, InputValue)

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;
	void OnPointerDown(const PointerEvent& e) override;
	void OnDrag(const PointerEvent& e) override;
	void OnPointerUp(const PointerEvent& e) override;
	void OnFocus(bool focused) override;
	void OnPause(bool paused) override { OnFocus(!paused); }
	/// The finger steers from `startPos_` on.
	void Grasp();
	void Follow(Vec2 finger);
	/// The left one of two thumbs steers as soon as it pushes: the other one has missed a button.
	void LeftPushes(Vec2 finger);
	void BeginTouch();
	void EndTouch();
	/// A key that is held already steers as soon as it may.
	void ResumeAction();
	void Show(float alpha);
	void Put(Image* image, Vec2 at);
	void ClearOutputs();
	Vec2 ScreenToUI(Vec2 screen) const;

	bool enableDrag_ = true, isTouching_ = false;
	bool isPointerDrag_ = false; // `held_` steers, and not the action
	bool isAdrift_ = false; // the finger is down, the stick at rest
	bool isAttackHeld_ = false; // by its action
	std::optional<int> held_; // the finger that steers, or would if dragging were enabled anew
	std::optional<int> left_; // another, that came down far to the left of it, at `leftStart_`
	Vec2 leftStart_{0, 0};
	Vec2 startPos_{0, 0}, finger_{0, 0}, base_{0, 0}, knob_{0, 0};
};
