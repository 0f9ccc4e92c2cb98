#include "game/core/scenes/SceneParts.h"

#include "engine/render/Texture.h"
#include "engine/sound/Sound.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/GameData.h"

REGISTER_COMPONENT(SceneMusic)
REGISTER_COMPONENT(ScenePreload)
REGISTER_COMPONENT(SceneRules)
REGISTER_COMPONENT(SceneDoor)

void SceneMusic::OnStart() { Sound2D::PlayBackground(clip, volume, fadeIn); }

template <class T>
static void LoadAllBelow(const std::vector<std::string>& beginnings) {
	for (const std::string& beginning : beginnings)
		for (const std::string& path : CurrentAssets().List(beginning)) CurrentAssets().Load<T>(path);
}

void ScenePreload::OnCreate() {
	LoadAllBelow<Template>(templates);
	LoadAllBelow<Texture>(pictures);
	LoadAllBelow<SoundClip>(sounds);
}

void SceneRules::OnCreate() { GameData::SetCurrentGameType(gameType); }

void SceneDoor::Enter() { LeaveForScene(scene, loadingScene, gameType); }

void LeaveForScene(const std::string& scene, const std::string& loadingScene, GameConstant::GameType gameType) {
	if (LoadingScene::Loading()) return;
	GameData::SetCurrentGameType(gameType);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	LoadingScene::GotoScene(scene, loadingScene);
}
