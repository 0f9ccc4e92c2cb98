/*
 * Judges whether a ware does what it promises, by comparing readings taken at successive levels.
 * Read takes one reading, with level 0 as the base without a purchase; ResultOf compares a level
 * with the one below and puts the gain beside the promise; Passes asks this for every level that
 * has a promise to check. An empty reading stands for a failure and ends as "BROKE".
 */
#include "tests/play/Verdicts.h"

#include <cmath>
#include <cstdio>

using Verdicts::Readings, Verdicts::Result;

namespace {
constexpr float TooFaint = 0.05f; // of what is promised
constexpr float Noticeable = 0.002f; // share of a reading by which a thing without a promised size has to change it

/// What the step to this level adds, on average over the readings that it could change.
float Gain(const Readings& readings, size_t level, Ware::Unit unit) {
	// The level must be at least 1, as it is compared with the one below.
	const Futures::Answer &before = readings[level - 1], &now = readings[level];
	// With readings of 100, 120 and 150, level 2 gains 30 / 100 = 0.3 as a Portion, but 30 / 120 =
	// 0.25 as Growth.
	const Futures::Answer& base = unit == Ware::Unit::Growth ? before : readings[0];
	float sum = 0;
	int count = 0;
	for (size_t i = 0; i < now.size(); i++) {
		float whole = unit == Ware::Unit::Portion || unit == Ware::Unit::Growth ? base[i] : 1;
		// A base of zero has no share to speak of and is left out of the average. Whole takes the
		// reading itself, not the difference.
		if (whole != 0) sum += (now[i] - (unit == Ware::Unit::Whole ? 0 : before[i])) / whole, count++;
	}
	return count ? sum / float(count) : 0;
}
bool HasChanged(const Futures::Answer& before, const Futures::Answer& now) {
	// The tolerance follows the larger value: 1000 and 1002 count as equal, 1000 and 1003 don't.
	return !std::ranges::equal(
	    before, now, [](float a, float b) { return std::abs(a - b) <= Noticeable * std::max(std::abs(a), std::abs(b)); });
}

const char* VerdictOn(float gain, float promised, float precision) {
	if (promised == 0) return "PROMISES NOTHING";
	float part = gain / promised;
	// Before the sign is looked at, so a tiny loss is "NOTHING" and not "BACKWARDS".
	if (std::abs(part) < TooFaint) return "NOTHING";
	if (part < 0) return "BACKWARDS";
	// With a precision of 0.25, anything from 0.8 to 1.25 times the promise is fine.
	return part < 1 / (1 + precision) ? "TOO LITTLE" : part > 1 + precision ? "TOO MUCH" : Verdicts::Ok;
}
} // namespace

Futures::Answer Verdicts::Read(ProvingGround& ground, const Ware& ware, int level, const std::function<bool()>& begin) {
	// The ware is prepared and bought before the fight begins, and its moment comes after.
	if (ware.given) ware.given();
	if (level) ware.buy(level);
	if (!begin()) return {};
	if (ware.moment) ware.moment(ground);
	ground.world.random.Seed(1); // what was bought may have used up another amount of chance
	Futures::Answer answer = ware.yardstick(ground);
	return ground.world.errorCount ? Futures::Answer() : answer;
}

Result Verdicts::ResultOf(const Ware& ware, const Readings& readings, size_t level) {
	const Futures::Answer &before = readings[level - 1], &now = readings[level];
	// Equal lengths also keep Gain within the bounds of all three readings.
	if (now.empty() || before.size() != now.size() || readings[0].size() != now.size()) return {"BROKE"};
	float promised = ware.promise(int(level)), gain = Gain(readings, level, ware.unit);
	if (std::isnan(gain)) return {"BROKE"};
	bool changed = HasChanged(before, now);
	if (promised == Ware::Nothing) return {changed ? "A GHOST" : Ok, gain};
	// A promise that is NAN has no size to compare, so any noticeable change fulfils it.
	if (std::isnan(promised) || !changed) return {changed ? Ok : "NOTHING", gain};
	return {VerdictOn(gain, promised, ware.precision), gain};
}
bool Verdicts::Passes(const Ware& ware, const Readings& readings) {
	// Level 0 is only the base, so a ware with no further readings passes.
	for (size_t level = 1; level < readings.size(); level++)
		if (ware.promise(int(level)) != Ware::Unread && ResultOf(ware, readings, level).verdict != Ok) return false;
	return true;
}

std::string Verdicts::Written(float value, Ware::Unit unit) {
	if (std::isnan(value)) return "something";
	if (value == Ware::Nothing) return "nothing";
	char text[40];
	bool isShare = unit == Ware::Unit::Portion || unit == Ware::Unit::Growth;
	// A share of 0.125 is written "+12.5%", a plain 12.345 "+12.3".
	std::snprintf(text, sizeof text, isShare ? "%+.1f%%" : "%+.3g", double(isShare ? value * 100 : value));
	return text;
}
