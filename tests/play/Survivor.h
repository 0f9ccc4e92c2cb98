#pragma once
#include "tests/play/Autopilot.h"

/// Fights the day's survive stage until its time is up or the slime is dead. Returns what kept it from that: nothing, when all
/// went well. From home: `Villager::Enter("Survive")`, this, `ClaimChests`.
std::string FightForPoints(World& world, Autopilot& pilot);
