#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"

// What the .cpp files of the UiSystem share.

/// What an object inherits from those above it.
struct UiSystem::Around {
	float alpha = 1;
	bool interactable = true, blocks = true;
	Vec4 clip{0, 0, 0, 0}; // screen pixels: low and high
	CanvasMode mode = CanvasMode::Screen;
	bool inCanvas = false; // the topmost canvas has been passed
	bool onTop = false; // of the scene, though it stands in it
	int order = 0;
	float distance = 0; // m from the camera, of a world canvas
	float pixels = 1; // a unit
	const Selectable* widget = nullptr;
};

/// One visible graphic.
struct UiSystem::Drawn {
	Ref<Graphic> graphic;
	const Rect* rect; // only while everything is arranged
	Around around;
	Vec2 low{0, 0}, high{0, 0}; // on the screen
	bool inFront = true; // of the camera
	/// With its shadow.
	bool IsOnScreen() const {
		const Vec4& c = around.clip;
		float rim = 60 * around.pixels;
		return inFront && high.x + rim > c.x && high.y + rim > c.y && low.x - rim < c.z && low.y - rim < c.w;
	}
	bool IsUnder(Vec2 p) const {
		const Vec4& c = around.clip;
		return inFront && p.x >= low.x && p.y >= low.y && p.x <= high.x && p.y <= high.y && p.x >= c.x && p.y >= c.y &&
		    p.x <= c.z && p.y <= c.w;
	}
};

/// A mouse or a finger and what it is busy with.
struct UiSystem::Contact {
	int id = 0;
	bool seen = true;
	Vec2 position{0, 0}, delta{0, 0}, pressPosition{0, 0};
	float strayed = 0; // pixels that it has been away from where it was pressed
	Ref<SceneObject> over; // the thing under it
	bool overInterface = false;
	std::vector<Ref<SceneObject>> entered; // innermost first
	int button = -1; // that is held
	Ref<SceneObject> pressed; // hears of the release
	Ref<SceneObject> clicked; // hears of a click, when the release is still over it
	Ref<SceneObject> dragged;
	bool dragging = false;
	bool isUnanswered = false; // the press fell on nothing that answers
};

/// Steps and presses of pad and keys.
struct UiSystem::Navigation {
	InputAction move, submit;
	MoveDirection held = MoveDirection::None;
	double nextAt = 0; // s, when a held direction counts again
	bool repeats = false; // it moved the focus, and isn't held to steer
	Vec2 pushed{0, 0}; // the last push of this frame, which may be over again
	bool submitted = false;
};

/// Where something lies open on the screen, also while no press is taken.
std::optional<Vec2> OpenPointOf(SceneObject* object);
