#pragma once
#include "game/core/Singleton.h"

/// The points at which modes, adverts and the lesson report to a publisher's channel. The game has none, so the
/// reports go nowhere.
class GameReportManager : public Singleton<GameReportManager> {
	COMPONENT(GameReportManager, Singleton<GameReportManager>)

public:
	/// The number by which reports name a room: stage 3, room 2 is 103002, on hard 203002.
	static int GetModeLevel(int stage, int partNo, bool isHard) { return (isHard ? 200'000 : 100'000) + stage * 1000 + partNo; }
	/// What goes with that number.
	int GetModelLevelParma1(std::string_view /*level*/) const { return 0; }

	void SetGameName(std::string_view /*mode*/) {}
	void ReportActivityStart(std::string_view /*lesson*/) {}

	void ReportVideoClick(std::string_view /*placement*/) {}
	void ReportVideoPlay(std::string_view /*placement*/) {}
	void ReportVideoSuccess(std::string_view /*placement*/) {}

	void ReportGameStart(int /*level*/, int /*detail*/) {}
	void ReportGameComplete(int /*level*/, int /*detail*/) {}
	void ReportGameFail(int /*level*/, int /*detail*/) {}
	void ReportGameRevive(int /*level*/, int /*detail*/) {}
};
