#pragma once

class LevelPart;
struct StageRow;

/// The main mode in chapters, as rooms and enemies ask for it. It can't be played yet, so the answers are neutral.
namespace MainStageManager {
/// Null while no stage is loaded.
inline const StageRow* CurrentStageConfig() { return nullptr; }
inline int CurrentStageNo() { return 0; }
inline int CurrentBattlePartIndex() { return 0; }
inline void ActiveLevelPart(LevelPart&) {}
inline void LevelClear(LevelPart&) {}
inline void HideAllWall() {}
} // namespace MainStageManager
