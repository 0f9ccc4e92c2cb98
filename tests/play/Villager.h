#pragma once
#include "game/homebase/rules/BuilderDataControl.h"
#include "tests/play/Autopilot.h"

/// Gets around the village with a player's input alone. Places go by their names below MainBase/Buildings. Each errand returns
/// what kept it from its end: nothing, when all went well.
class Villager {
public:
	Villager(World& world, Autopilot& pilot) : world_(world), pilot_(pilot) {}

	/// Walks into the circle of a place, and waits for its pop-up.
	std::string Visit(const std::string& place);
	/// The same, and presses the pop-up's main button, or the one with that name.
	std::string Enter(const std::string& place, const std::string& button = {});
	/// Buys an entry in the workshop, watches its show and closes the panel.
	std::string Build(BuilderItemType item);
	/// Stands before the rocket until the endless run has begun.
	std::string Launch();
	/// Closes the notice of new items, if it is open.
	std::string ReadNews();

	void Wait(float seconds);
	/// Drags the list around the widget, where it is out of sight.
	std::string Press(SceneObject* widget);

private:
	void DragListUp();

	World& world_;
	Autopilot& pilot_;
};
