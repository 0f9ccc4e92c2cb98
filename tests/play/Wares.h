#pragma once
#include <limits>

#include "tests/play/Yardsticks.h"

/// Something that a player can buy, win or choose, and what its text promises.
struct Ware {
	/// What a promise is a share of: of the reading without the ware, or of that of the level before. Or it is an amount: what
	/// the reading gains, or the whole of it.
	CLASS_ENUM(Unit, Portion, Growth, Amount, Whole)
	/// By how much a gain may differ from its promise: 0.1 is a tenth more or less. Where chance plays a part, twice as much or
	/// half as much will do.
	static constexpr float Exactly = 0.02f, Closely = 0.2f, Roughly = 1;
	/// Promises no size, but it has to show; or only what `whyNot` tells, or what another ware of that name reads; or must not
	/// show at all, as a placebo.
	static constexpr float Something = std::numeric_limits<float>::quiet_NaN(), Unread = std::numeric_limits<float>::infinity(),
	                       Nothing = -Unread;

	std::string family, name;
	int levels = 1;
	/// Brings it from nothing to that level, 1 or more.
	std::function<void(int level)> buy;
	Yardstick yardstick = nullptr; // null: nothing measures it
	Unit unit = Unit::Portion;
	std::function<float(int level)> promise; // what this level adds to those before
	std::vector<FightMode> modes;
	std::function<void()> given; // what it builds on; may be none
	std::string whyNot; // it, or one of its levels, has no yardstick
	std::function<void(ProvingGround&)> moment = {}; // brings about what it waits for, once the fight runs; may be none
	float precision = Roughly;
	bool takesLong = false; // it shows only in a long fight
	/// Without it all is as without any other such ware.
	bool IsPlain() const { return !given && !moment; }
};

namespace Wares {
/// What lasts from run to run, and is bought before the fight.
std::vector<Ware> Lasting();
/// What a run sells. It is bought in the fight.
std::vector<Ware> OfRuns();
/// All that one item brings, each thing by itself.
std::vector<Ware> OfItem(const ItemDataSO& item, const char* family);
/// Comes from home with the genes that runs' wares build on.
bool EnterShopping(ProvingGround& ground, FightMode mode);
/// How an effect of items shows, and its promise for a value of 1.
Ware OfEffect(ItemEffectType type);
/// Whether the fight's own shops may offer something that a run sells.
bool IsOffered(const Ware& ware);
} // namespace Wares
