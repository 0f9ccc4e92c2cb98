#pragma once
#include <cstddef>

class MergeControl;
class World;

// Places as full as players get them, to be measured. Each wants a new world.

inline constexpr size_t FarmCrowd = 40; // slimes

/// Every level twice, all droppings, four eggs, and both devices at work.
MergeControl& OpenFullFarm(World& world);
/// Home, with all four towers at that level and a robot that never rests. The player stands at the way in, and watches.
void OpenFront(World& world, int batch, int level);
