#pragma once
#include "engine/ui/Rect.h"

class Camera;

/// Screen: on top of everything. Camera: on the screen too, below all Screen canvases. World: a board that
/// stands in the scene, one unit a metre times the object's scale.
ENUM(CanvasMode, Screen, Camera, World)

/// The top of a piece of interface. A canvas below another one belongs to that one and only sorts anew.
class Canvas : public Component {
	COMPONENT(Canvas, Component)

public:
	CanvasMode mode = CanvasMode::Screen;
	int order = 0; // higher ones are drawn later and hit first; below another canvas: added to its order
	Vec2 referenceSize{1920, 1080}; // units that fit on the screen, whatever its size
	float match = -1; // 0 keeps the reference's width, 1 its height; below 0 no part of it is ever cut off
	bool safeArea = true; // stays clear of a phone's rounded corners and notch
	Ref<SceneObject> first; // selected when pad or arrow keys are used and nothing is
	bool onTop = false; // World only: seen through walls

	/// Screen pixels a unit; 1 for a world canvas.
	float Scale() const;
	Rect* GetRect() const { return object->GetComponent<Rect>(); }
	/// The topmost canvas above this one, or itself.
	Canvas* RootCanvas() const;
	/// Fits the rectangle to the screen. Happens by itself once a frame.
	void Fit();

protected:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	FIELDS(mode, order, referenceSize, match, safeArea, first, onTop)
};

/// Fades and switches everything below it.
class Group : public Component {
	COMPONENT(Group, Component)

public:
	float alpha = 1; // 0 to 1
	bool interactable = true; // widgets answer
	bool blocksRays = true; // the pointer can hit anything here
	bool ignoreParents = false; // groups above don't count

	/// In real time, as all interface tweens.
	Tween& FadeTo(float alpha, float seconds);
	/// At once; for toggles and the like.
	void SetShown(bool shown) { object->SetActive(shown); }
	/// Switches the object on and lets it pop up.
	void Appear();
	/// Lets it fade, then switches the object off.
	void Vanish();

protected:
	FIELDS(alpha, interactable, blocksRays, ignoreParents)
	OPERATIONS(SetShown, Appear, Vanish)
};

/// Turns its object to the camera: health bars, names, floating numbers.
class Billboard : public Component {
	COMPONENT(Billboard, Component)

public:
	bool upright = false; // turns around the vertical only
	float screenSize = 0; // scale per metre of distance, so that it looks equally large from everywhere; 0: off

protected:
	void OnEnable() override { OnLateUpdate(0); }
	void OnLateUpdate(float dt) override;
	FIELDS(upright, screenSize)
};
