#pragma once
#include "game/homebase/rules/GradesType.h"
#include "tests/play/Villager.h"

/// Serves at the front north of the village, with a player's input alone. Each errand may begin anywhere at home, and returns
/// what kept it from its end: nothing, when all went well.
class Gunner {
public:
	Gunner(World& world, Autopilot& pilot) : world_(world), pilot_(pilot), villager_(world, pilot) {}

	/// Stands at the depot until he can carry no more.
	std::string FetchAmmo();
	/// Fetches ammunition, and stands at the tower until he has none left or it is full.
	std::string Load(GradesType tower);
	/// Keeps the towers loaded until the boss of this batch has fallen.
	std::string WinBatch();
	std::string OpenChests();
	/// Buys one level in the armoury, and closes its panel.
	std::string Upgrade(GradesType grade);
	std::string StartRobot();
	/// Back to the village.
	std::string Leave();

private:
	std::string Walk(const std::string& circle);
	std::string WalkTo(Vec3 place);
	std::string Press(const std::string& button);
	/// False when that takes too long.
	bool WaitUntil(const std::function<bool()>& done);
	bool IsAtFront() const;

	World& world_;
	Autopilot& pilot_;
	Villager villager_;
};
