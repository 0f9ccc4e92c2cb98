#include "game/core/GameApplication.h"

#include "engine/render/Screen.h"
#include "game/core/DateUtils.h"
#include "game/core/GameManager.h"
#include "game/core/LoadingScene.h"
#include "game/data/SettingData.h"

REGISTER_COMPONENT(GameApplication)

namespace {
struct Registered {
	Ref<GameApplication> application;
};
Ref<GameApplication>& TheApplication() { return World::Current()->Get<Registered>().application; }
} // namespace

GameApplication* GameApplication::Instance() {
	if (GameApplication* there = TheApplication()) return there;
	return World::Current()->Create("GameApplication")->AddComponent<GameApplication>();
}

void GameApplication::OnCreate() {
	TheApplication() = this;
	VTApplication::OnCreate();
	world->Get<Screen>().frameRate = 60;
	Login();
}

void GameApplication::OnStart() { Run(DelayStartGame()); }

Task GameApplication::DelayStartGame() {
	LogTrace("DelayStartGame Start");
	SettingData::Instance();
	DateUtils::AskAhead(); // the language chooses the server
	bool isFirstScene = world->ActiveScene() == "Application";
	if (isFirstScene) co_await NextFrame(); // there is a picture in the window while the clock waits for the network
	GameManager::Instance();
	if (isFirstScene) LoadingScene::GotoScene(GameConstant::SCENE_Title, GameConstant::SCENE_LOADINGSCENE);
	LogTrace("DelayStartGame Finish");
}
