#pragma once
#include <cmath>

#include "tests/play/Deeds.h"
#include "tests/play/Wares.h"

/// How each effect of items shows in a fight: the one table for the gauge and the tests.
namespace Effects {
/// What an effect adds to a reading.
struct Measure {
	Yardstick yardstick = nullptr;
	Ware::Unit unit = Ware::Unit::Amount;
	float sign = 1;
	float value = NAN; // of an effect that has none of its own
	float precision = Ware::Closely;
	bool takesLong = false;
};
std::optional<Measure> MeasureOf(ItemEffectType type);
/// The same for an item whose condition has just come about.
std::optional<Measure> MeasureOf(const ItemDataSO& item, const EffectData& effect);
/// What has to happen before the item's effect can be read.
Deeds::Deed DeedFor(const ItemDataSO& item, const EffectData& effect);

/// What an item does that has no value to add, only a text.
struct Act {
	Yardstick yardstick;
	Ware::Unit unit = Ware::Unit::Growth;
	float promise = Ware::Something;
	float precision = Ware::Roughly;
	float hit = 0; // the size of hit that its text names, as a share of his damage
};
Act ActOf(const ItemDataSO& item);
} // namespace Effects
