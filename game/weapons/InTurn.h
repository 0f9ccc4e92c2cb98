#pragma once
#include "engine/core/World.h"

/// Calls `fire` so many times, `gap` seconds apart, and waits one more gap. Long frames don't stretch it.
Task InTurn(World& world, int count, float gap, std::function<void(int)> fire);
