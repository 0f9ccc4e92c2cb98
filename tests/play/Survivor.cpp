/*
 * Runs the world frame by frame and steers the pilot until the survive stage is won or lost, an
 * error turns up or the patience is spent.
 */
#include "tests/play/Survivor.h"

#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/modes/survive/SurviveStageManager.h"

static constexpr double SurvivorPatience = 120; // real s

std::string FightForPoints(World& world, Autopilot& pilot) {
	for (double until = world.time.realNow + SurvivorPatience; world.time.realNow < until;) {
		world.Frame(1 / 60.0f);
		if (world.errorCount) return world.errors.front();
		// While another scene is active or loading goes on, the state isn't looked at.
		if (world.ActiveScene() != GameConstant::SCENE_SURVIVESTAGE || LoadingScene::Loading()) continue;
		bool isOver = GameManager::State() == GameState::Success || GameManager::State() == GameState::Fail;
		if (isOver) return pilot.LetGo(), "";
		// Until the survival has begun, the pilot just pushes forward.
		SurviveStageManager::Instance()->IsInSurvive ? pilot.Steer() : pilot.Push(Forward);
	}
	return "the fight for points doesn't end";
}
