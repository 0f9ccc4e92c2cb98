#pragma once

/// The wing that flies along and fights.
namespace WingControl {
inline void LoadWing() {}
} // namespace WingControl
