#pragma once

class PlayerBase;

/// The car in a race. There is no race yet.
namespace RacePlayer {
/// Lets the body roll out, if it is such a car.
inline void CrossFinishLine(PlayerBase*) {}
} // namespace RacePlayer
