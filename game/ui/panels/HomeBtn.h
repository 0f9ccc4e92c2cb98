#pragma once
#include <string>

/// Asks first. Then the side mode or chapter stage that is played is given up, and the player goes home. One that is decided
/// shows its result instead.
void AskToGiveUp();
/// What it asks.
std::string CostOfGivingUp();
