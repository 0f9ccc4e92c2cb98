/*
 * Decides where the buttons of the title screen lead. Start opens the learning scene until that
 * process is finished; from then on it looks for a run left in endless mode, then for one in
 * potato mode, and else goes to the main base. Of a saved record just the flag haveData is read
 * here.
 */
#include "game/core/TitleScene.h"

#include "engine/app/App.h"
#include "engine/ui/Graphic.h"
#include "game/core/GamePlayerPrefs.h"
#include "game/core/LoadingScene.h"
#include "game/data/GameData.h"

using namespace GameConstant;

REGISTER_COMPONENT(TitleScene)
REGISTER_COMPONENT(AppVersionText)

/// Whether a run that was left waits in this saved record.
static bool IsRunSaved(const char* record) {
	// Stays false unless the record is an object whose haveData says otherwise, so a record of
	// another shape counts as no run.
	bool saved = false;
	std::string text = GamePlayerPrefs::GetString(record);
	if (text.empty()) return false;
	JsonOf::Parse(text, record, [&](const Json& json) {
		if (!JsonOf::IsObject(json)) return;
		Loading in(record);
		JsonOf::Each(json, [&](const std::string& key, const Json& value) {
			if (key == "haveData") Value<bool>::Read(saved, value, in);
		});
	});
	return saved;
}

static void Go(GameType type, const char* scene, const char* screen) {
	// Set before the scene change is asked for, so that whatever GotoScene starts finds the new
	// type.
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
	// When both records hold a run, the endless one wins.
	if (IsRunSaved("EndlessProgressData")) return Go(GameType::EndlessStage, SCENE_ENDLESS, SCENE_LOADINGROCKET);
	if (IsRunSaved("PotatoProgressData")) return Go(GameType::Potato, SCENE_POTATO, SCENE_LOADINGSCENE);
	Go(GameType::None, SCENE_MAINBASE, SCENE_LOADINGSCENE);
}

void TitleScene::OnQuitGameClick() {
	GamePlayerPrefs::SaveImmediate();
	world->Quit();
}

void AppVersionText::OnStart() {
	if (auto* text = GetComponent<Text>()) text->SetText(AppVersion);
}
