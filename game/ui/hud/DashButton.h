#pragma once
#include "engine/core/World.h"
#include "engine/input/InputAction.h"

class Image;

/// Lets the steered body dash as soon as a finger lands on it or its key goes down, and shows when the next dash is ready.
class DashButton : public Component {
	COMPONENT(DashButton, Component)

	InputAction action; // keys and pads
	Ref<Image> coolDownImage; // covers the part of the wait that is left
	Needed<Image> face;
	Color unusableColor; // for bodies that can't dash; what is merely seen through works
	FIELDS(action, coolDownImage, face, unusableColor)

	void OnCreate() override;
	void OnEnable() override { action.Enable(); }
	void OnDisable() override { action.Disable(); }
	void OnPointerDown(const PointerEvent&) override { Press(true); }
	void OnPointerUp(const PointerEvent&) override { Press(false); }
	void OnUpdate(float dt) override;
	void Press(bool down);

	Color ownColor_;
	bool wasWaiting_ = false;
};
