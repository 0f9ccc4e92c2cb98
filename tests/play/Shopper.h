#pragma once
#include "game/store/panels/IapResBtn.h"
#include "game/store/rules/IapManager.h"
#include "tests/play/Villager.h"

/// Uses the store, the missions and the login bonus with a player's input alone, from standing at home to standing there
/// again. Each errand returns what kept it from its end: nothing, when all went well.
class Shopper {
public:
	Shopper(World& world, Autopilot& pilot) : world_(world), villager_(world, pilot) {}

	/// By way of its details.
	std::string Buy(VipMasterType package);
	/// Pays with whatever the pack asks for: money, cards, an advert or nothing.
	std::string Take(ResIapType pack);
	static constexpr const char* NotNow = " can't be had now"; // so ends Take's fault for a pack that makes a pause
	/// Today's card, if the button's dot says that it waits.
	std::string TakeDailyGift();
	/// All that are finished, and the chests that open with them, if the button's dot says that there are any.
	std::string CollectAchievements();

private:
	/// Presses them one after the other, by name or path.
	std::string Press(const std::vector<std::string>& widgets);
	SceneObject* Shown(const std::string& widget) const;

	World& world_;
	Villager villager_;
};
