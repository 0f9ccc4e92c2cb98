#pragma once
#include <set>

#include "engine/core/Event.h"
#include "game/core/Singleton.h"

/// What a purchase brings for good. Names are keys of the package table.
ENUM(VipType, automerge, autocollect, autoreload, eggslot, hatchtime, rewards_skin01, rewards_skin02, rewards_auto,
    rewards_master, rewards_wing01 = 10, rewards_wing02, rewards_wing03, rewards_vipToken, specialskin01 = 101, specialskin02,
    specialskin03, specialskin04, specialskin05, specialskin06, specialskin07, wing01 = 200, wing02, wing03, vipToken = 300)

/// What the player has bought.
class IapManager : public Singleton<IapManager> {
	COMPONENT(IapManager, Singleton<IapManager>)

public:
	bool IsUnlockVip(VipType type) const { return owned_.contains(type); }
	/// Raised whenever what is owned was worked out anew.
	Event<> OnIapStatusChanged;

private:
	std::set<VipType> owned_;
};
