#pragma once
#include "engine/core/World.h"

/// Something that lies over the whole game. It takes the focus of pad and keys, and gives it back when it goes.
class ScreenCover : public Component {
	COMPONENT(ScreenCover, Component)

protected:
	void OnEnable() override;
	void OnDisable() override;

private:
	Ref<SceneObject> focus; // its own first widget; none: nothing has the focus meanwhile
	FIELDS(focus)
	Ref<SceneObject> focusBefore_;
};

/// Covers the screen while the game waits for the device. There is one at most, and it ends with the scene.
class WaittingDialog : public ScreenCover {
	COMPONENT(WaittingDialog, ScreenCover)

public:
	static void Show();
	static void Hide();

private:
	void OnCreate() override;
	Tween& Fade(float alpha);
	TweenRef fade_;
};
