#pragma once
#include "engine/core/World.h"

class Group;
class ScrollView;

/// Makes a list as high as its visible entries, with half an entry to spare.
class CalculateContentSize : public Component {
	COMPONENT(CalculateContentSize, Component)

public:
	void Calculate();
	OPERATIONS(Calculate)

private:
	void OnStart() override { Calculate(); }
};

/// On the content of a scrolling list: it is at its beginning whenever it is shown.
class ScrollContentRestPos : public Component {
	COMPONENT(ScrollContentRestPos, Component)
	void OnEnable() override;
};

/// Turns the ScrollView beside it into a pager: each child of the content is a page, and the view glides to one of them.
class PageView : public Component {
	COMPONENT(PageView, Component)

public:
	float smooting = 5; // 1/s, how fast it glides
	float limit = 0.3f; // pages that a drag must cover to turn one
	bool autoPlay = false;
	float autoPlaySeconds = 5;

	/// From 1; 0 without pages.
	int Page() const { return selectPage_; }
	/// To the next page, and to the one before; with `loop` the last and the first follow each other.
	void MoveLeft(bool loop) { Turn(1, loop); }
	void MoveRight(bool loop) { Turn(-1, loop); }
	void SetInteractable(bool can);

private:
	bool interactable = true; // it can be dragged
	FIELDS(interactable, smooting, limit, autoPlay, autoPlaySeconds)
	OPERATIONS(MoveLeft, MoveRight, SetInteractable)

	void OnCreate() override;
	void OnDisable() override { isDrag_ = false; }
	void OnUpdate(float dt) override;
	void OnBeginDrag(const PointerEvent&) override { isDrag_ = true; }
	void OnEndDrag(const PointerEvent& e) override;
	void InitializationPage();
	void Turn(int by, bool loop);
	/// Where the content stands while the current page shows.
	float RestPlace() const { return pageSize_.x * float(1 - selectPage_); }

	Ref<ScrollView> scroll_;
	Vec2 pageSize_{0, 0};
	int totalPage_ = 0, selectPage_ = 0;
	float sinceTurn_ = 0; // s
	bool isDrag_ = false;
};

/// A button at one end of a sideways list, which is there while more lies beyond that end: it glides on by most of a view.
class ScrollArrow : public Component {
	COMPONENT(ScrollArrow, Component)

	Needed<ScrollView> list;
	Needed<Group> look;
	bool isBack = false; // it stands at the beginning
	FIELDS(list, look, isBack)
	OPERATIONS(Glide)

	void OnLateUpdate(float dt) override;
	void Glide();

	bool isShown_ = true;
};

/// A button for thumbs in a hurry: it dips and sounds at the press, and clicks at the release, wherever that is.
class CustomButtonNoDrag : public Component {
	COMPONENT(CustomButtonNoDrag, Component)

public:
	bool NeedClickUpSound = false; // sounds at the release too
	bool withClickAni = true;
	bool haptic = true;
	BoundEvent<> onClick;
	FIELDS(NeedClickUpSound, withClickAni, haptic, onClick)

	void Touch();
	void Untouch();
	/// The pointer is over the button or a part of it.
	bool IsInButton(const PointerEvent& e) const;

private:
	void OnEnable() override { Untouch(); }
	void OnPointerDown(const PointerEvent&) override { Touch(); }
	void OnPointerUp(const PointerEvent& e) override;

	Vec3 savePos_{0, 0, 0};
	bool touched_ = false;
};

/// Gives the Image beside it the real time, so that its gleam goes on while the game stands still.
class UnscaleShaderTime : public Component {
	COMPONENT(UnscaleShaderTime, Component)
	void OnUpdate(float dt) override;
};

/// The button that allows or forbids notifications.
class BtnNotifi : public Component {
	COMPONENT(BtnNotifi, Component)

public:
	Ref<SceneObject> go_Open, go_Close; // shown while they are allowed, and while they aren't
	FIELDS(go_Open, go_Close)

	static bool IsOpenNotifiEffect();
	static void SetOpenNotifiEffect(bool on);
	void OnClickBtn();

private:
	void OnStart() override;
	void UpdateBtn();
};

/// Marks the dot that says that something waits behind a button.
class RedDotTip : public Component {
	COMPONENT(RedDotTip, Component)
};
