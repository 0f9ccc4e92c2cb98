#pragma once

struct StageRow;

/// The defence of the city, as rooms and enemies ask for it. It can't be played yet, so the answers are neutral.
namespace CrazyStageManager {
/// Null while no stage is loaded.
inline const StageRow* CurrentStageConfig() { return nullptr; }
/// The battle for the city itself, not one of the two lesser kinds.
inline bool CrazyBattleMode() { return false; }
inline void StartSurvive() {}
inline void StageFail(bool /*isGiveUp*/) {}
} // namespace CrazyStageManager
