#include "game/core/scenes/SceneParts.h"

#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameData.h"

REGISTER_COMPONENT(SceneMusic)
REGISTER_COMPONENT(SceneRules)
REGISTER_COMPONENT(SceneDoor)

void SceneMusic::OnStart() { Sound2D::PlayBackground(clip, volume, fadeIn); }

void SceneRules::OnCreate() { GameData::SetCurrentGameType(gameType); }

void SceneDoor::Enter() { LeaveForScene(scene, loadingScene, gameType); }

void LeaveForScene(const std::string& scene, const std::string& loadingScene, GameConstant::GameType gameType) {
	if (LoadingScene::Loading()) return;
	GameData::SetCurrentGameType(gameType);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	LoadingScene::GotoScene(scene, loadingScene);
}
