#pragma once
#include "engine/ui/Graphic.h"

enum class MoveDirection : int;

/// A widget that can hold the focus: base of buttons, sliders and the like.
class Selectable : public Component {
	COMPONENT(Selectable, Component)

public:
	bool interactable = true;
	Ref<Graphic> target; // what changes its colour; the own picture when not set
	Color normal{1, 1, 1, 1}, highlighted{1.08f, 1.08f, 1.08f, 1}, pressed{0.86f, 0.86f, 0.86f, 1},
	    disabled{0.62f, 0.62f, 0.66f, 0.7f};
	float squash = 0.06f; // how far it gives way under a press, part of its size
	bool focusable = true; // off: only for the pointer, pad and keys pass it by
	bool focusFrame = true; // a golden frame shows that pad or keys are on it

	/// Interactable, visible, and no group above says otherwise.
	bool CanInteract() const;
	void SetInteractable(bool can) { interactable = can; }
	void Select();
	bool IsSelected() const;
	/// Scrolls the list around it until it is fully seen: in the next frame, when new lines have their places.
	void HandleScrollView() { Run(ShowInList()); }
	bool IsPressed() const { return presser_.has_value(); }
	/// The look of being under the pointer, also without one.
	void Highlight(bool on);
	Rect* GetRect() const { return object->GetComponent<Rect>(); }
	/// The next widget in a direction, or null.
	Selectable* Neighbour(MoveDirection direction) const;
	/// What its state does to its look: a colour to multiply with and one to mix in, and by what part it is smaller.
	Color Tint() const { return tint_; }
	Color Wash() const { return disabled.WithAlpha(wash_); }
	float GiveWay() const { return squash * give_; }

protected:
	void OnDisable() override;
	void OnPointerDown(const PointerEvent& e) override;
	void OnPointerUp(const PointerEvent& e) override;
	void OnPointerEnter(const PointerEvent& e) override;
	void OnPointerExit(const PointerEvent& e) override;
	/// Another finger holds it already.
	bool IsHeldAgainst(int pointer) const { return presser_ && presser_ != pointer; }
	/// Moves the selection on to the neighbour.
	void OnMove(const MoveEvent& e) override;
	FIELDS(interactable, normal, highlighted, pressed, disabled, squash, focusable, focusFrame)
	OPERATIONS(SetInteractable, Select)

private:
	friend class UiSystem;
	void ShowState(bool usable, float dt);
	Task ShowInList();
	Color tint_;
	std::optional<int> presser_; // the pointer that presses it, the first of several
	bool isOver_ = false, isShown_ = false;
	float wash_ = 0;
	float give_ = 0; // 0 to 1, how far it is pressed in
};

/// A thing to press.
class Button : public Selectable {
	COMPONENT(Button, Selectable)

public:
	BoundEvent<> onClick;

	/// As if it had been pressed; does nothing while it can't be.
	void Click();

protected:
	void OnPointerClick(const PointerEvent& e) override;
	void OnSubmit() override;
	FIELDS(onClick)
	OPERATIONS(Click)
};

/// A switch, alone or one of a ToggleGroup.
class Toggle : public Selectable {
	COMPONENT(Toggle, Selectable)

public:
	BoundEvent<bool> onChange;
	Ref<SceneObject> mark; // active while it is on
	Ref<SceneObject> offMark; // active while it is off

	bool IsOn() const { return isOn; }
	/// Tells the listeners when that is a change.
	void SetOn(bool on);
	/// Without telling anybody.
	void ShowOn(bool on);

protected:
	void OnCreate() override;
	void OnPointerClick(const PointerEvent& e) override;
	void OnSubmit() override;
	bool isOn = false;
	FIELDS(isOn, onChange, mark, offMark)
	OPERATIONS(SetOn)

private:
	friend class ToggleGroup;
	void Press();
	Ref<class ToggleGroup> group_; // the nearest one above
};

/// Of the toggles below it one is on at a time.
class ToggleGroup : public Component {
	COMPONENT(ToggleGroup, Component)

public:
	bool allowNone = false; // the one that is on can be switched off

	std::vector<Toggle*> Toggles() const;
	Toggle* Active() const;
	/// Switches on the one that is so many further, if there is one.
	void Step(int by);

protected:
	FIELDS(allowNone)
	OPERATIONS(Step)
};

/// A value that is set by dragging, or by left and right.
class Slider : public Selectable {
	COMPONENT(Slider, Selectable)

public:
	float min = 0, max = 1;
	bool whole = false; // whole numbers only
	float step = 0; // of a push to the left or right; 0: a tenth of the range
	bool vertical = false;
	Ref<Rect> fill; // its far edge follows the value
	Ref<Rect> handle;
	BoundEvent<float> onChange;

	float Value() const { return value; }
	void SetValue(float newValue);
	void ShowValue(float newValue); // without telling anybody

protected:
	void OnEnable() override;
	void OnPointerDown(const PointerEvent& e) override;
	void OnDrag(const PointerEvent& e) override;
	void OnMove(const MoveEvent& e) override;
	float value = 0;
	FIELDS(min, max, whole, step, vertical, fill, handle, value, onChange)
	OPERATIONS(SetValue)

private:
	void Follow(const PointerEvent& e);
};

/// One of several texts; pressing it opens the list.
class OptionList : public Selectable {
	COMPONENT(OptionList, Selectable)

public:
	std::vector<std::string> options;
	Ref<Text> label; // shows the chosen one
	Ref<SceneObject> list; // opened by a press
	Ref<SceneObject> entry; // a Button with a Text, somewhere in the list: copied for each option
	BoundEvent<int> onChange;

	int Value() const { return value; }
	void SetValue(int index);
	void ShowValue(int index); // without telling anybody
	void SetOptions(std::vector<std::string> texts, int index = 0);
	void Open();
	void Close();
	bool IsOpen() const;

protected:
	void OnEnable() override;
	void OnDisable() override;
	void OnUpdate(float dt) override;
	void OnPointerClick(const PointerEvent& e) override;
	void OnSubmit() override;
	int value = 0;
	FIELDS(options, label, list, entry, value, onChange)
	OPERATIONS(SetValue, Open, Close)

private:
	void Choose(int index);
	std::vector<Ref<SceneObject>> entries_;
	float raised_ = 0; // units, to stay on the screen
};

/// Shows a part of its content, which is dragged, swept or scrolled. Whatever reaches over its rectangle is cut off.
class ScrollView : public Component {
	COMPONENT(ScrollView, Component)

public:
	Ref<Rect> content; // its first child when not set
	bool horizontal = false, vertical = true;
	bool elastic = true; // gives way at the ends and springs back
	float wheelStep = 90; // units a notch
	Ref<Rect> bar; // a handle that shows where one is; it gets its size from the content
	BoundEvent<Vec2> onScroll;

	Rect* GetRect() const { return object->GetComponent<Rect>(); }
	Rect* Content() const;
	/// How many units are scrolled away at the left and at the top.
	Vec2 Offset() const;
	void SetOffset(Vec2 offset);
	/// The largest offset.
	Vec2 Room() const;
	/// The same from 0 to 1.
	Vec2 ScrolledPart() const;
	/// On to the right and down, and no further than the end.
	void Scroll(Vec2 byUnits);
	/// Scrolls until the child lies fully inside; at once or smoothly.
	void ShowChild(const Rect& child, bool smooth = true);
	void StopMoving();

protected:
	void OnDisable() override { isDragged_ = false; }
	void OnLateUpdate(float dt) override;
	void OnBeginDrag(const PointerEvent& e) override;
	void OnDrag(const PointerEvent& e) override;
	void OnEndDrag(const PointerEvent& e) override;
	FIELDS(content, horizontal, vertical, elastic, wheelStep, bar, onScroll)

private:
	void ShowBar(Vec2 offset);
	Vec2 speed_{0, 0}; // units/s
	Vec2 told_{-1, -1};
	bool isDragged_ = false;
};

/// One line of text that the player types, with the keys and the mouse as on any desk.
class InputField : public Selectable {
	COMPONENT(InputField, Selectable)

public:
	Ref<Text> label; // shows what was typed
	Ref<SceneObject> hint; // shows while nothing is typed
	Ref<Rect> caret, marked; // below the label: where the next letter goes, and what it will replace
	int limit = 0; // letters; 0: any number
	BoundEvent<std::string> onChange, onFinish; // while typing; at Enter or when the focus leaves

	std::string text;
	void SetText(std::string newText);
	/// The player types here.
	bool IsEditing() const { return IsSelected(); }

protected:
	void OnEnable() override;
	void OnDisable() override;
	void OnUpdate(float dt) override;
	void OnSelect() override;
	void OnDeselect() override;
	void OnSubmit() override;
	void OnPointerDown(const PointerEvent& e) override;
	void OnDrag(const PointerEvent& e) override;
	FIELDS(label, hint, caret, marked, limit, onChange, onFinish, text)
	OPERATIONS(SetText)

private:
	void Take(const struct Stroke& stroke);
	void Write(std::string_view written);
	void PutCaret(size_t to, bool marks);
	size_t Beside(size_t place, int way, bool byWord) const;
	size_t PlaceAt(Vec2 screen) const;
	void Show();
	void ShowCaret();
	size_t caret_ = 0, anchor_ = 0; // places in the text, in bytes; what lies between them is marked
	double rests_ = 0; // s, since when the caret stands where it is
	double pressed_ = -1; // s, when the last press was
};
