#pragma once
#include "tests/play/Wares.h"

/// Whether a ware brings what its text promises, by what was read with it and without.
namespace Verdicts {
/// All readings of one ware in one mode, by level from 0; an empty one broke.
using Readings = std::vector<Futures::Answer>;

inline constexpr const char* Ok = "ok";

/// What its yardstick reads with that level of a ware, 0 for none. Everything that happens changes this very world. `begin` leads
/// from the purchase to the fight. Nothing when that fails, or when the fight reports an error.
Futures::Answer Read(ProvingGround& ground, const Ware& ware, int level, const std::function<bool()>& begin);

struct Result {
	const char* verdict; // Ok, or in capitals what is wrong
	float gain = 0; // what that level brought
};
Result ResultOf(const Ware& ware, const Readings& readings, size_t level);
/// All its levels are as promised.
bool Passes(const Ware& ware, const Readings& readings);
/// "+12.5%", "something": a promise or a gain.
std::string Written(float value, Ware::Unit unit);
} // namespace Verdicts
