#pragma once

struct StageRow;

/// How hard the mode that is being played makes its enemies by now: the one place that knows the modes.
namespace RunCurves {
/// The four levels of an enemy that stands at `level` in its template or spawner.
struct Levels {
	int level, hp, attack, resource;
};
Levels EnemyLevels(int level, bool isBoss);
/// The same in one stage of a table.
Levels EnemyLevels(int level, bool isBoss, const StageRow& row);

// Factors; 1 where the mode has none.
float HpFactor(bool isBoss);
float AttackFactor(bool isBoss);
float AttackSpeedFactor(bool isBoss);
float SpeedFactor(bool isBoss);
/// What run items do to enemies' hit points.
float HpItemFactor();
} // namespace RunCurves
