/*
 * Runs the daily fight for points, from choosing the day's stage to booking its result. The
 * generator asks for a stage, CreateStage loads the arena and places the party, and StartSurvive
 * sets the clock going. Until the time is up, kills add to the score and an event tells the
 * panels. Results are kept in the preferences under the stage's number, which the day of play
 * decides.
 */
#include "game/modes/survive/SurviveStageManager.h"

#include <algorithm>

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameConfig.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/modes/rules/SideStage.h"
#include "game/modes/survive/SurvivePanels.h"

using namespace GameConstant;

REGISTER_COMPONENT(SurviveStageConfig)
REGISTER_COMPONENT(SurviveStageManager)
REGISTER_COMPONENT(SurviveStageGenerator)

static constexpr int LastSurviveStage = 50;

// The score of stage 7 is kept under "SurviveStageScore7".
static std::string StageKey(const char* what, int stageNo) {
	return std::string("SurviveStage") + what + std::to_string(stageNo);
}

// Day 0 gives stage 1, day 7 stage 7, and day 63 stays at stage 50.
int SurviveStageManager::GetCurrentStageLevel() const {
	return std::clamp(GameManager::Instance()->GetGamePlayDay(), 1, LastSurviveStage);
}
int SurviveStageManager::GetTodayBestTime() const { return GamePlayerPrefs::GetInt(StageKey("Time", GetCurrentStageLevel())); }
int SurviveStageManager::GetTodayBestScore() const { return GamePlayerPrefs::GetInt(StageKey("Score", GetCurrentStageLevel())); }

/// The last stage stays from its day on, so each later day forgets the result of the day before.
void SurviveStageManager::BeginDay() {
	constexpr const char* DayKey = "SurviveStageDay";
	int today = GameManager::Instance()->GetGamePlayDay();
	// Up to day 50 a new day has a new key, so there is nothing to forget. On day 51 the stored
	// day differs and stage 50 is cleared once; later calls on that day find 51 stored and return.
	if (today <= LastSurviveStage || GamePlayerPrefs::GetInt(DayKey) == today) return;
	GamePlayerPrefs::SetInt(DayKey, today);
	ForgetResult();
}
void SurviveStageManager::ForgetResult() {
	for (const char* result : {"Time", "Score"}) GamePlayerPrefs::SetInt(StageKey(result, GetCurrentStageLevel()), 0);
}

void SurviveStageManager::CreateStage(int stageNo, SceneObject* rootGo) {
	GameData::SetCurrentGameType(GameType::SurviveStage);
	EndSurvive(); // the last may have been left through the pause menu
	// Has to come before the panel reads today's best in InitStageInfo, or yesterday's chests
	// would stand open on the last stage.
	BeginDay();
	CurrentStageConfig = SurviveTemplate::Tem(stageNo);
	if (!CurrentStageConfig) return LogError("Survive Stage Config Error" + std::to_string(stageNo));
	CurrentStageNo = stageNo;
	GameReportManager::Instance()->SetGameName("challenge");
	GameManager::SetStageLoading(true);
	ResMgr::InstantiatePrefab(CurrentStageConfig->LevelPath(), Pose{}, rootGo, [this](SceneObject* stageGo) {
		// Cleared before the check, so that a failed load doesn't leave the game marked as
		// loading.
		GameManager::SetStageLoading(false);
		if (!stageGo) return LogError("Survive Stage Config Error" + std::to_string(CurrentStageNo));
		StageTime = 0;
		TotalScore = 0;
		InitStageInfo(*stageGo);
		GameData::EngineAnalyticsCustom("SurviveStageStart", {{"stageNo", std::to_string(CurrentStageNo)}});
		SideStage::ReportStart(CurrentStageNo);
		GameManager::Instance()->StartRecord();
	});
}

void SurviveStageManager::InitStageInfo(SceneObject& stageGo) {
	StageConfig = stageGo.GetComponent<SurviveStageConfig>();
	// The config is looked for on the arena's root, the walls anywhere below it. Without either
	// the party isn't moved.
	auto* walls = stageGo.GetInChildren<LogicWallControl>();
	if (!StageConfig || !walls || !walls->standPointTrans)
		return LogError(stageGo.Path() + ": an arena needs a SurviveStageConfig, and a room with a stand point");
	if (auto* panel = SceneInstance<SurvivePanel>()) panel->InitByStageInfo(*StageConfig.Get());
	PlayerContainer& party = *PlayerContainer::Instance();
	party.MasterPlayer->object->SetPosition(walls->standPointTrans->Position());
	party.ResetFollowerPos(walls->standPointTrans->Position());
}

void SurviveStageManager::StartSurvive() {
	// A second call during a fight returns here, so it can't set the clock and the score back.
	if (std::exchange(IsInSurvive, true)) return;
	StageTime = 0;
	TotalScore = 0;
}

void SurviveStageManager::OnUpdate(float dt) {
	if (!IsInSurvive) return;
	// The arena or the mode may have gone while the clock ran; the fight then ends without a
	// success.
	if (!StageConfig || GameData::CurrentGameType() != GameType::SurviveStage) return EndSurvive();
	StageTime += dt;
	if (StageTime <= float(StageConfig->Time)) return;
	// Ends the fight before the arena is cleared, so that a KillOne arriving during the clearing
	// scores nothing.
	EndSurvive();
	GameManager::Instance()->ChangeGameState(GameState::Success);
	if (auto* room = EnemyContainer::Instance()) room->ClearCurrentLevelPart();
}

void SurviveStageManager::KillOne() {
	if (!IsInSurvive) return;
	const GameConfig& tuning = *GameConfig::Instance();
	double now = world->time.realNow;
	// The first kill, or one after too long a gap, has combo 0; three quick kills give 0, 1 and 2.
	// The gap is in real seconds, as is the combo panel's fade.
	ComboCount = lastKillTime_ && now - *lastKillTime_ <= tuning.surviveComboInterval ? ComboCount + 1 : 0;
	lastKillTime_ = now;
	TotalScore += tuning.GetComboScore(ComboCount);
	// Comes after the totals have changed, since listeners read them from here.
	EventManager::TriggerEvent(EVENT_SURVIVE_SCORE_UPDATE);
}

void SurviveStageManager::StageFinish() {
	int seconds = int(StageTime);
	std::string bestKey = StageKey("Score", CurrentStageNo);
	// The time is that of the latest fight, in whole seconds, while the score below changes only
	// when it is beaten. So the two may come from different fights.
	GamePlayerPrefs::SetInt(StageKey("Time", CurrentStageNo), seconds);
	if (TotalScore > GamePlayerPrefs::GetInt(bestKey)) GamePlayerPrefs::SetInt(bestKey, TotalScore);
	GamePlayerPrefs::SetInt(StageKey("", CurrentStageNo), 1);
	GameData::Instance()->SetGameStatus(GameType::SurviveStage, GameData::GameStatus::Wait);
	// Passing takes the full MaxScore, not just a chest. If the arena is gone, the fight is
	// reported as not passed.
	bool passed = StageConfig && TotalScore >= StageConfig->MaxScore;
	GameData::EngineAnalyticsCustom("SurviveStageFinish",
	    {{"stageNo", std::to_string(CurrentStageNo)}, {"stageTime", std::to_string(seconds)},
	        {"pass", passed ? "True" : "False"}});
	SideStage::ReportComplete(CurrentStageNo);
	DailyTaskManager::TaskFireOnce(DailyTaskName::FinishSurviveGame);
	GameData::Instance()->FinishMiniGame(GameType::SurviveStage);
}

void SurviveStageGenerator::OnStart() {
	SurviveStageManager& mode = *SurviveStageManager::Instance();
	mode.CreateStage(DebugStage ? debugStageNo : mode.GetCurrentStageLevel(), object);
}
