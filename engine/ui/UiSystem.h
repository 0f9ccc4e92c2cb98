#pragma once
#include <memory>

#include "engine/ui/Canvas.h"

class Graphic;
class Selectable;

ENUM(MoveDirection, Left, Up, Right, Down, None)

/// A step of the pad or the arrow keys, sent to the selected object.
struct MoveEvent {
	MoveDirection direction = MoveDirection::None;
	Vec2 move{0, 0};
};

/// What a finger or the mouse does. Components answer it in OnPointerDown and the like; the object under the
/// pointer hears it, or the nearest of its parents that answers.
struct PointerEvent {
	int pointer = 0; // 0 the mouse, from 1 on fingers
	int button = 0; // 0 left, 1 right, 2 middle
	Vec2 position{0, 0}; // screen pixels from the lower left
	Vec2 delta{0, 0}; // since the last event
	Vec2 pressPosition{0, 0};
	SceneObject* target = nullptr; // the thing under the pointer
	SceneObject* pressed = nullptr; // the one that got the press
	Vec3 worldPoint{0, 0, 0}; // where it hit a collider of the scene
	bool dragging = false;
};

/// The interface as a whole: who is hit, who is selected, what is drawn in which order.
class UiSystem : public WorldPart {
public:
	explicit UiSystem(World& world);
	~UiSystem() override;

	// --- Selection: where pad and keys are
	SceneObject* Selected() const { return selected_; }
	/// Sends OnDeselect and OnSelect; null selects nothing.
	void Select(SceneObject* object);
	/// The next widget in a direction, or null. Those of canvases below and hidden ones don't count.
	Selectable* Neighbour(const Selectable& from, MoveDirection direction) const;
	/// As if the pad or a key had been used.
	void Move(MoveDirection direction);
	void Submit();
	/// The pad or the keys were used last, so the selection shows.
	bool ShowsFocus() const { return showsFocus_; }

	// --- Pointer
	/// Over anything of the interface that blocks rays (-1: any pointer).
	bool IsPointerOver(int pointer = -1) const;
	/// The topmost thing of the interface at a place, or null.
	SceneObject* ObjectAt(Vec2 screen) const;
	/// Everything at that place, topmost first.
	std::vector<SceneObject*> AllAt(Vec2 screen) const;
	/// Ends the press of a pointer: what was pressed hears of its release, not of a click.
	void CancelPress(int pointer = 0);

	// --- For played scenarios
	/// An active widget: by name or path; else by the text on it. Hidden ones don't count.
	SceneObject* FindWidget(std::string_view nameOrText) const;
	/// Where to press it. Nothing when it is hidden, off the screen or covered by something else.
	std::optional<Vec2> ScreenPointOf(SceneObject* object) const;
	/// All that can be read at the moment, in drawing order, without tags.
	std::vector<std::string> VisibleTexts() const;

	/// Where the interface may go, in screen pixels: left, bottom, right, top margins kept free for a phone's notch.
	Vec4 safeMargins{0, 0, 0, 0};

	/// Arranges everything now: who reads sizes in the frame that changed them needs it.
	void LayoutNow();

	void BeginFrame() override;
	void EndFrame() override;

private:
	friend class Canvas;
	struct Pointer;
	struct Drawn;

	World& world_;
	std::vector<Ref<Canvas>> canvases_;
	Ref<SceneObject> selected_;
	bool showsFocus_ = false;
	std::vector<Pointer> pointers_;
	std::vector<Drawn> drawn_; // what is visible, in drawing order
	std::unique_ptr<class UiPainter> painter_;
};
