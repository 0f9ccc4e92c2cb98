#pragma once
#include "game/core/Singleton.h"

class Group;

/// How high a panel lies: the topmost open one owns pad and keys.
class UISortOrder : public Component {
	COMPONENT(UISortOrder, Component)

public:
	int sortOrder = 0;
	FIELDS(sortOrder)

	/// The number of the panel to which an object belongs; 0 without one.
	static int Of(const SceneObject* object);
	/// The panel to which an object belongs. Where data forgot it, `name` is reported and the object becomes one.
	static UISortOrder& Require(SceneObject& object, const std::string& name);
	/// No open panel lies higher.
	bool OwnsInput() const;

private:
	void OnEnable() override;
	void OnDisable() override;
};

/// Knows which open panel lies on top.
class UIManager : public Singleton<UIManager> {
	COMPONENT(UIManager, Singleton<UIManager>)

public:
	/// The largest number of an open panel; 0 when there is none. It follows a frame after they open and close.
	static int TopOrder();
	/// The open panel with the largest number, of several the one that opened last; null without any.
	UISortOrder* Highest() const;
	/// What TopOrder is going to be.
	int HighestOrder() const;
	Event<> OnSortOrderChange;

	void AddSortOrder(UISortOrder* panel);
	void RemoveSortOrder(UISortOrder* panel);

private:
	/// A frame later, so that the press that closes one panel doesn't reach the next.
	Task ResortOrder();
	std::vector<Ref<UISortOrder>> sortOrders_;
	int topOrder_ = 0;
};

/// A panel that is worked without a pointer. While it is the topmost it holds the focus; below another one it hides,
/// and afterwards the focus is where it was.
class UINavBind : public Component {
	COMPONENT(UINavBind, Component)

public:
	Ref<SceneObject> firstSelectUIGo; // has the focus when the panel opens
	FIELDS(firstSelectUIGo)

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override;
	void OnLateUpdate(float dt) override;
	void OnSortOrderChange();
	void SetShown(bool shown);

	Ref<UISortOrder> panel_;
	Ref<Group> group_;
	Ref<SceneObject> focused_;
	Ref<SceneObject> focusedBelow_; // gets the focus back
	bool isHidden_ = false;
	bool wasOurs_ = false; // the input, in the last frame
};
