#pragma once

/// The choice of rewards after an elite has fallen. No scene has one yet.
namespace EliteShop {
inline void Show() {}
} // namespace EliteShop
