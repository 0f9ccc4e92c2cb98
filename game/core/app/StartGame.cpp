#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/DateUtils.h"
#include "game/data/SettingData.h"

Task GameApplication::DelayStartGame() {
	LogTrace("DelayStartGame Start");
	SettingData::Instance();
	DateUtils::AskAhead(); // the language chooses the server
	bool isFirstScene = world->ActiveScene() == "Application";
	if (isFirstScene) co_await NextFrame(); // there is a picture in the window while the clock waits for the network
	GameManager::Instance();
	managersStand_ = true;
	if (isFirstScene) LoadingScene::GotoScene(GameConstant::SCENE_Title, GameConstant::SCENE_LOADINGSCENE);
	LogTrace("DelayStartGame Finish");
}
