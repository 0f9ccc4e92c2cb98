#pragma once
#include "engine/core/World.h"
#include "engine/input/InputAction.h"
#include "engine/render/Texture.h"

/// Announces on which kind of device each action was performed, whenever that was plugged in. The scene says what follows.
class InputDeviceDetector : public Component {
	COMPONENT(InputDeviceDetector, Component)

public:
	/// The scene's detector, or null.
	static InputDeviceDetector* Instance();

	bool hideCursorAtBeginning = false;
	InputAction pointerAction; // so that a mouse or finger counts without pressing anything that is bound
	BoundEvent<> onSwitchToMouse, onSwitchToKeyboard, onSwitchToGamepad, onSwitchToTouchscreen;
	FIELDS(hideCursorAtBeginning, pointerAction, onSwitchToMouse, onSwitchToKeyboard, onSwitchToGamepad, onSwitchToTouchscreen)

	/// Also keeps the mouse inside the window, until it is shown again.
	void HideCursor();
	void ShowCursor();
	void DebugLog(std::string text) { LogTrace(text); }
	OPERATIONS(HideCursor, ShowCursor, DebugLog)

private:
	void OnCreate() override;
	void OnEnable() override;
	/// A new scene begins with the device that was in use in the last.
	void OnStart() override;
	void OnDisable() override;
	void DetectCurrentInputDevice(const InputContext& performed);
	void SwitchTo(const InputDevice& device);
};

/// Gives the mouse the game's own arrow, and hides it while the mouse rests.
class CursorChange : public Component {
	COMPONENT(CursorChange, Component)

	Asset<Texture> cursorTexture;
	float durationToHide = 5; // s of game time: in a pause it stays
	FIELDS(cursorTexture, durationToHide)

	void OnEnable() override;
	void OnDisable() override;
	void OnUpdate(float dt) override;

	Vec2 lastMousePos_{0, 0};
	double lastTime_ = 0;
};

/// Shows its object for some kinds of device only.
class InputDeviceCheck : public Component {
	COMPONENT(InputDeviceCheck, Component)

public:
	bool enableGamepad = false, enablePointer = false, enableKeyboard = false;
	FIELDS(enableGamepad, enablePointer, enableKeyboard)

	/// Null, for no device, hides it.
	void OnActiveDeviceChange(const InputDevice* device);
};
