#pragma once

/// How hard the mode that is being played makes its enemies by now: one place that knows the modes.
namespace RunCurves {
/// On an enemy's damage.
float AttackFactor(bool isBoss);
/// On its attack speed.
float AttackSpeedFactor(bool isBoss);
/// On its hit points.
float HpFactor(bool isBoss);
} // namespace RunCurves
