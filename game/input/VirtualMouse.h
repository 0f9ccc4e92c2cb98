#pragma once
#include "engine/core/World.h"
#include "engine/input/InputAction.h"

class Graphic;
class Rect;

/// A mouse for who has a pad: a stick moves it, buttons press it, and the interface takes it for a real one.
class MyVirtualMouseInput : public Component {
	COMPONENT(MyVirtualMouseInput, Component)

public:
	/// Draw an arrow, or move the machine's own where there is a mouse.
	CLASS_ENUM(CursorMode, SoftwareCursor, HardwareCursorIfAvailable)

	Vec2 savePos{0, 0}; // pixels; where it begins without an arrow of its own
	Ref<Graphic> cursorGraphic;
	Ref<Rect> cursorTransform; // follows the pointer
	float cursorSpeed = 400; // pixels/s at full deflection
	float scrollSpeed = 45;
	InputAction stickAction, leftButtonAction, rightButtonAction, middleButtonAction, forwardButtonAction, backButtonAction,
	    scrollWheelAction;

	void SetCursorMode(CursorMode mode);
	/// Puts another action in the place of one of its own, also while it is in use: `SetAction(mouse.stickAction, other)`.
	void SetAction(InputAction& own, const InputAction& other);
	/// Null before it was first switched on.
	InputDevice* VirtualMouse() const { return mouse_; }
	Vec2 Position() const { return position_; }

private:
	CursorMode cursorMode = CursorMode::SoftwareCursor;
	FIELDS(savePos, cursorMode, cursorGraphic, cursorTransform, cursorSpeed, scrollSpeed, stickAction, leftButtonAction,
	    rightButtonAction, middleButtonAction, forwardButtonAction, backButtonAction, scrollWheelAction)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnDestroy() override;
	void UpdateMotion();
	void MoveTo(Vec2 to);
	void TryEnableHardwareCursor();
	/// The buttons first, in the order of MouseButton.
	std::array<InputAction*, 7> Actions();

	InputDevice* mouse_ = nullptr; // Input keeps it until OnDestroy
	Vec2 position_{0, 0};
	bool movesHardware_ = false, isMoving_ = false;
};

/// A thing with a collider that a pointer picks up and drags over the ground.
class DragDropable : public Component {
	COMPONENT(DragDropable, Component)

	InputAction press, screenPos;
	FIELDS(press, screenPos)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	bool IsClickedOn() const;
	/// Under the pointer, as far from the camera as the thing is.
	Vec3 WorldPos() const;
	Task Drag();

	TaskHandle drag_;
};
