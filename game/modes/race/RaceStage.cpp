/*
 * Loads a race track, follows the car along it and books the result. The generator asks the
 * manager for the stage of the saved level and, once the track is there, takes the two ends of the
 * course from its walls. Each frame it turns the controlled player's position into progress for
 * the title panel. Score is kept in the manager, so the closing panel can read it after the race;
 * the saved level rises when the race is booked.
 */
#include "game/modes/race/RaceStage.h"

#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/modes/AdEnemies.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/modes/race/RacePanels.h"
#include "game/modes/rules/SideStage.h"

using namespace GameConstant;

REGISTER_COMPONENT(RaceStageManager)
REGISTER_COMPONENT(RaceStageGenerator)

static constexpr const char* RaceLevelKey = "RaceStageLevel";

int RaceStageManager::GetCurrentStageLevel() const { return SavedLevel(RaceLevelKey); }

void RaceStageManager::CreateStage(int stageNo, SceneObject* rootGo, std::function<void()> onload) {
	GameData::SetCurrentGameType(GameType::Race);
	auto rows = RaceStageTemplate::Lis();
	if (rows.empty()) return LogError("Stage Config Error" + std::to_string(stageNo));
	RaceStageTemplate::Row row = RaceStageTemplate::Tem(stageNo);
	if (!row) row = world->random.Pick(rows);
	// With 10 rows, stage 14 drives a track drawn at random but takes its config from the tenth
	// row.
	CurrentStageConfig = stageNo >= int(rows.size()) ? rows.back() : row;
	CurrentStageNo = stageNo;
	StageScore = 0;
	// Taken from the track that is loaded and not from CurrentStageConfig, since the score to be
	// had depends on what stands on it.
	StageMaxScore = row->maxScore;
	GameManager::SetStageLoading(true);
	GameReportManager::Instance()->SetGameName("racing");
	ResMgr::InstantiatePrefab(row->path + row->templateName, Pose{}, rootGo, [this, row, onload](SceneObject* track) {
		GameManager::SetStageLoading(false);
		if (!track) return LogError("Stage Config Error" + std::to_string(CurrentStageNo));
		// OnUpdate counts all the time, so the time restarts when the track is there.
		stageTime = 0;
		if (auto* stand = track->GetInChildren<AdEnemyRace>()) stand->Offer(*row, CurrentStageNo);
		GameData::EngineAnalyticsCustom("RaceStageStart", {{"stageNo", std::to_string(CurrentStageNo)}});
		SideStage::ReportStart(CurrentStageNo);
		GameManager::Instance()->StartRecord();
		onload();
	});
}

void RaceStageManager::ReportFinish(bool useDouble) const {
	GameData::EngineAnalyticsCustom("RaceStageFinish",
	    {{"stageNo", std::to_string(CurrentStageNo)}, {"stageTime", std::to_string(int(stageTime))},
	        {"isDouble", useDouble ? "True" : "False"}});
}

void RaceStageManager::StageFinish() {
	SideStage::ReportComplete(CurrentStageNo);
	DailyTaskManager::TaskFireOnce(DailyTaskName::FinishRaceGame);
	GameData::Instance()->FinishMiniGame(GameType::Race);
	// The steps before don't read the saved level, and ReportFinish uses CurrentStageNo, so both
	// name the race that was driven.
	AddStageLevel();
}

void RaceStageManager::AddStageLevel() {
	GamePlayerPrefs::SetInt(RaceLevelKey, GetCurrentStageLevel() + 1);
	SideStage::StampFinish(GameType::Race);
}

// ---- In the scene

RaceStageGenerator* RaceStageGenerator::Instance() { return SceneInstance<RaceStageGenerator>(); }

void RaceStageGenerator::OnStart() {
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	RaceStageManager& race = *RaceStageManager::Instance();
	// The scene may be left while the track loads; the Ref then keeps the callback from touching a
	// dead generator.
	race.CreateStage(race.GetCurrentStageLevel(), object, [self = Ref(this)] {
		if (self) self->OnStageLoaded();
	});
}

void RaceStageGenerator::OnStageLoaded() {
	for (LevelPart* part : object->GetAllInChildren<LevelPart>()) {
		LogicWallControl* walls = part->logicWallControl;
		if (!walls) continue;
		// The course runs from the end wall of the battle part to the start wall of the boss part.
		// Should several parts of a type have such a wall, the last one found counts.
		if (part->partType == LevelPart::PartType::BossPart && walls->StartWall)
			endPoint_ = walls->StartWall->object->Position().z;
		if (part->partType == LevelPart::PartType::BattlePart && walls->EndWall)
			startPoint_ = walls->EndWall->object->Position().z;
	}
}

void RaceStageGenerator::OnUpdate(float) {
	auto* party = PlayerContainer::Instance();
	if (!party || !party->IsControlled()) return;
	// True from the first frame in which the player has control, so the gauges slide in and the
	// sound plays once.
	if (!std::exchange(hasSetOff_, true)) {
		racingTitlePanel->ShowTopUI();
		Sound2D::PlayEffect("Audio/world/start");
	}
	float covered = party->SlavePlayer->object->Position().z - startPoint_;
	// With the start at 20 and the end at 220, a car at 70 has covered 50 / 200 = 0.25. Both ends
	// are 0 until the track is loaded, and the test avoids dividing by zero then.
	racingTitlePanel->UpdateDistance(endPoint_ == startPoint_ ? 0 : Clamp01(covered / (endPoint_ - startPoint_)));
}

// Cut to whole m/s before the panel scales it: 12.9 becomes 12.
void RaceStageGenerator::UpdateSpeed(float speed) { racingTitlePanel->UpdateSpeed(int(speed)); }
void RaceStageGenerator::AddScore(int addScore) {
	racingTitlePanel->UpdateScore(RaceStageManager::Instance()->StageScore += addScore);
}
void RaceStageGenerator::ShowCrash() { racingTitlePanel->Tips(); }
