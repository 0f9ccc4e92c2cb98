#pragma once
#include "tests/play/Autopilot.h"

/// Does what the tutorial's hints say, until its rocket leaves. Returns what kept it from that: nothing, when all went well.
std::string TakeLesson(World& world, Autopilot& pilot);
