#pragma once
#include <algorithm>

#include "game/core/save/GamePlayerPrefs.h"

// For numbers of the save store that rules calculate with: whatever a save says, they are within what play can reach.

/// 0 until it is set.
inline int SavedCount(std::string_view key) { return std::clamp(GamePlayerPrefs::GetInt(key), 0, 100'000'000); }
/// 1 until it is set.
inline int SavedLevel(std::string_view key) { return std::clamp(GamePlayerPrefs::GetInt(key), 1, 9999); }
