#pragma once

struct StageRow;

/// The daily fight for points, as rooms and enemies ask for it. It can't be played yet, so the answers are neutral.
namespace SurviveStageManager {
/// Null while no stage is loaded.
inline const StageRow* CurrentStageConfig() { return nullptr; }
inline void StartSurvive() {}
inline int CurrentStageNo() { return 1; }
inline void EndSurvive() {}
inline void KillOne() {}
} // namespace SurviveStageManager
