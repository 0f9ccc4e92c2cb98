#pragma once
#include "game/core/ResMgr.h"

/// Shows an effect that ends by itself. It is at its place from the first moment, so its sound comes from there too.
inline void PlaceEffect(std::string_view path, Vec3 at) { ResMgr::InstantiatePrefab(path, Pose{at}, nullptr); }
