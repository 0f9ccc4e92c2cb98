#pragma once
#include "game/core/Singleton.h"

/// How high a panel lies: the topmost open one owns pad and keys.
class UISortOrder : public Component {
	COMPONENT(UISortOrder, Component)

public:
	int sortOrder = 0;
	FIELDS(sortOrder)
	/// The number of the panel to which an object belongs; 0 without one.
	static int Of(const SceneObject* object);

private:
	void OnEnable() override;
	void OnDisable() override;
};

/// Knows which open panel lies on top.
class UIManager : public Singleton<UIManager> {
	COMPONENT(UIManager, Singleton<UIManager>)

public:
	/// The largest number of an open panel; 0 when there is none.
	static int TopOrder();
	Event<> OnSortOrderChange;

	void AddSortOrder(UISortOrder* panel);
	void RemoveSortOrder(UISortOrder* panel);

private:
	/// A frame later, so that one panel can take over from another in between.
	Task ResortLater();
	void ResortOrder();
	std::vector<Ref<UISortOrder>> sortOrders_;
	int topOrder_ = 0;
};
