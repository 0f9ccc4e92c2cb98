#pragma once
#include "tests/play/Autopilot.h"

/// At the end of a small game: waits for the bar of chests, doubles the reward by an advert if asked to, claims it and waits
/// until it stands at home. Returns what kept it from that: nothing, when all went well.
std::string ClaimChests(World& world, Autopilot& pilot, bool doubles = false);
