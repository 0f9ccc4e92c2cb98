#pragma once
#include "engine/core/World.h"

/// What a hand does with the mouse or a finger, as real input and frame by frame. Points are pixels from the lower left.
namespace Pointing {
constexpr int TheMouse = -1; // in the place of a finger's number

Task Down(World& world, int finger, Vec2 at);
Task Up(World& world, int finger);
/// Down, and up again at the same place.
Task Tap(World& world, int finger, Vec2 at);
} // namespace Pointing
