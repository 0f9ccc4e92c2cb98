#pragma once
#include <list>
#include <memory>
#include <utility>

#include "engine/core/World.h"
#include "engine/render/ScreenBox.h"

class Canvas;
class Graphic;
class Selectable;
class UiPainter;
struct UiPlace;

ENUM(MoveDirection, Left, Up, Right, Down, None)

/// A step of the pad or the arrow keys, sent to the selected object.
struct MoveEvent {
	MoveDirection direction = MoveDirection::None;
	Vec2 move{0, 0};
};

/// What a finger or the mouse does. Components answer it in OnPointerDown and the like; the object under the
/// pointer hears it, or the nearest of its parents that answers.
struct PointerEvent {
	int pointer = 0; // 0 the mouse, from 1 on fingers, below 0 mice that the game made
	int button = 0; // a MouseButton; a finger has the left one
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
	/// Selects it, if it isn't null, shows that, and scrolls to it.
	void MoveTo(Selectable* widget);
	/// To the next widget as one reads them, or the one before; from the last to the first.
	void Step(bool back);
	void Submit();
	/// The pad or the keys were used last, so the selection shows.
	bool ShowsFocus() const { return showsFocus_; }
	void ShowFocus() { showsFocus_ = true; }

	// --- Pointer
	/// Over anything of the interface that blocks rays (any pointer, or one).
	bool IsPointerOver(std::optional<int> pointer = {}) const;
	/// The topmost thing of the interface that the pointer can hit at a place, or null.
	SceneObject* ObjectAt(Vec2 screen) const;
	/// Ends the press of a pointer (or of all): what was pressed hears of its release, not of a click.
	void CancelPress(std::optional<int> pointer = {});
	/// Hands it the press of a finger that is still down though nothing answers to it: it fell on a curtain, or what it fell on
	/// is gone; then it begins anew once the finger moves. Not while something lies above.
	void TakeUpPress(SceneObject& taker);
	/// Takes no press for some real seconds. For what opens by itself: presses that were meant for the play must not choose in
	/// it.
	void Rest(float seconds = 0.5f);
	/// The same when a key or a pad's button has done it, for what puts the focus on a price. Fingers aren't held up.
	void RestAfterKey();
	bool IsResting() const;
	/// Just now a widget answers a click, or a key has gone down: what happens is the player's wish.
	bool IsAnswering() const;

	// --- For played scenarios
	/// An active widget: by name or path; else by the text on it. Hidden ones don't count.
	SceneObject* FindWidget(std::string_view nameOrText) const;
	/// Where to press it. Nothing when it is hidden, off the screen or covered, and while no press is taken.
	std::optional<Vec2> ScreenPointOf(SceneObject* object) const;
	/// What can be seen at the moment, in drawing order, and where on the screen.
	struct Sight {
		Graphic* graphic;
		ScreenBox box;
		float alpha; // with that of the groups above
		bool isInScene; // on a board that stands there
	};
	std::vector<Sight> VisibleGraphics() const;
	/// Where a graphic really is, low and high in pixels: writing is seldom as large as its rectangle.
	static ScreenBox ShownBox(const Graphic& graphic);
	/// All that can be read at the moment, in drawing order, without tags.
	std::vector<std::string> VisibleTexts() const;

	/// What a phone's notch and round corners take from the screen: pixels at its left, bottom, right and top.
	Vec4 safeMargins{0, 0, 0, 0};

	/// Arranges everything now: for who reads sizes in the frame that changed them.
	void LayoutNow();
	/// Renews the list of what is drawn where it changed. Happens by itself before each picture.
	void Paint();

	const char* Work() const override { return "interface"; }
	void BeginFrame() override;
	void EndFrame() override;

private:
	friend class Canvas;
	struct Contact;
	struct Around;
	struct Drawn;
	struct Hit {
		SceneObject* object = nullptr;
		bool inInterface = false;
		Vec3 point{0, 0, 0};
	};

	// What there is
	bool Walk(SceneObject& object, Around around);
	static void Measure(Drawn& drawn, const Mat4& lens);
	void PaintFocus(const Around& around);
	UiPlace PlaceOf(const SceneObject& object, const Around& around) const;
	uint64_t Look() const;

	// Pointer
	void Follow(Contact& contact, const struct Pointer& pointer);
	void Hover(Contact& contact, const Hit& hit);
	void Press(Contact& contact, const Hit& hit, int button);
	void Drag(Contact& contact, const Hit& hit);
	bool BeginDrag(Contact& contact, const Hit& hit);
	void Release(Contact& contact, const Hit& hit, bool click);
	Hit HitAt(Vec2 screen, bool byFinger) const;
	SceneObject* ButtonInReach(Vec2 finger, SceneObject& under) const;
	Hit WorldHitAt(Vec2 screen) const;
	PointerEvent EventFor(const Contact& contact, const Hit& hit) const;
	static SceneObject* Answering(SceneObject* from, unsigned hooks);
	static void Send(SceneObject* to, void (Component::*call)(const PointerEvent&), unsigned hook, const PointerEvent& e);

	// Pad and keys
	void ReadNavigation();
	void ReadDeskKeys();
	std::vector<Selectable*> InReadingOrder() const;
	Selectable* FirstWidget() const;
	bool IsReachable(const Selectable& widget, const SceneObject* from) const;

	World& world_;
	std::vector<Ref<Canvas>> canvases_;
	struct Widget {
		Ref<Selectable> widget;
		bool usable;
	};
	std::vector<Widget> widgets_; // that are visible
	std::vector<Drawn> drawn_; // what is visible, in drawing order
	std::list<Contact> contacts_; // stay in place while they call others
	Ref<SceneObject> selected_;
	bool showsFocus_ = false, isAnswering_ = false;
	bool isMarked_ = true; // the player saw what has the focus when he pressed what this frame heard
	Vec2 strayed_{0, 0}; // pixels that a pointer went since the focus shows
	bool spaceIsGames_ = false; // it did something in play, and no other key was pressed since
	double restsUntil_ = 0, doubtsSpaceUntil_ = 0; // s
	struct Navigation;
	std::unique_ptr<Navigation> navigation_;
	std::unique_ptr<UiPainter> painter_;
	uint64_t painted_ = 0;
};
