#pragma once
#include "engine/core/Reflect.h"

/// A value that grows with each room or wave of a zone, and with each zone.
struct ZoneGrowth {
	float partBaseValue = 1, partValue = 0; // in the zone's first room or wave; more for each further one
	float zoneBaseValue = 1, zoneValue = 0; // in zone 1; more for each further one
	std::vector<float> zoneValueFixList{}; // a correction for each zone, where it needs one
	FIELDS(partBaseValue, partValue, zoneBaseValue, zoneValue, zoneValueFixList)

protected:
	float After(int zones, int parts, float correction) const {
		return (partBaseValue + partValue * float(parts)) * (zoneBaseValue + zoneValue * float(zones) + correction);
	}
};

/// What a room or a wave pays: `baseValue` in zone 1, `addValue` more in each further one, and shares of it for what is
/// built, for items of the run, and `more`.
int RewardInZone(int zone, int baseValue, float addValue, float more = 0);
