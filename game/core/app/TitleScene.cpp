#include "game/core/app/TitleScene.h"

#include "engine/app/App.h"
#include "engine/ui/Graphic.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/modes/waves/PotatoProgressData.h"

using namespace GameConstant;

REGISTER_COMPONENT(TitleScene)
REGISTER_COMPONENT(AppVersionText)

static void Go(GameType type, const char* scene, const char* screen) {
	GameData::SetCurrentGameType(type);
	LoadingScene::GotoScene(scene, screen);
}

void TitleScene::OnStartGameClick() {
	if (GameData::Instance()->IsGameProcessFinish(Process_FinishLearning))
		CheckSavedEndlessData();
	else
		LoadingScene::GotoScene(SCENE_LEARNING, SCENE_LOADINGSCENE);
}

void TitleScene::CheckSavedEndlessData() {
	if (EndlessProgressData::LoadData().haveData) return Go(GameType::EndlessStage, SCENE_ENDLESS, SCENE_LOADINGROCKET);
	if (auto waves = PotatoProgressData::LoadData(); waves.haveData) {
		PotatoManager::Instance()->IsEasy = waves.IsEasy;
		return Go(GameType::Potato, SCENE_POTATO, SCENE_LOADINGSCENE);
	}
	Go(GameType::None, SCENE_MAINBASE, SCENE_LOADINGSCENE);
}

void TitleScene::OnQuitGameClick() {
	GamePlayerPrefs::SaveImmediate();
	world->Quit();
}

void AppVersionText::OnStart() {
	if (auto* text = GetComponent<Text>()) text->SetText(AppVersion);
}
