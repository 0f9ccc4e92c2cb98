/*
 * Leads the player from the title into the lesson, a saved run or home. The start label and the
 * start button go by the same lesson flag and the same two saves: the label reads them once in
 * OnStart, the click reads them anew.
 */
#include "game/core/app/TitleScene.h"

#include "engine/app/App.h"
#include "engine/ui/Graphic.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/scenes/SceneParts.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/modes/waves/PotatoProgressData.h"
#include "game/ui/widgets/LanguageAdapters.h"

using namespace GameConstant;

REGISTER_COMPONENT(TitleScene)
REGISTER_COMPONENT(AppVersionText)

static bool HasLearned() { return GameData::Instance()->IsGameProcessFinish(Process_FinishLearning); }

void TitleScene::OnStart() {
	bool waits = EndlessProgressData::LoadData().haveData || PotatoProgressData::LoadData().haveData;
	if (HasLearned() && waits) startLabel->SetKey("Title:Continue");
}

void TitleScene::OnStartGameClick() {
	if (HasLearned())
		CheckSavedEndlessData();
	else
		LoadingScene::GotoScene(SCENE_LEARNING, SCENE_LOADINGSCENE);
}

void TitleScene::CheckSavedEndlessData() {
	// The endless run is asked first, so when both saves hold a run, this one is continued and the
	// wave run is not looked at.
	if (EndlessProgressData::LoadData().haveData)
		return LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGROCKET, GameType::EndlessStage);
	if (auto waves = PotatoProgressData::LoadData(); waves.haveData) {
		// LeaveForScene is given only the scenes and the game type, so the saved difficulty goes
		// to the manager beforehand.
		PotatoManager::Instance()->IsEasy = waves.IsEasy;
		return LeaveForScene(SCENE_POTATO, SCENE_LOADINGSCENE, GameType::Potato);
	}
	LeaveForScene(SCENE_MAINBASE, SCENE_LOADINGSCENE, GameType::None);
}

void TitleScene::OnQuitGameClick() { LeaveGame(); }

void AppVersionText::OnStart() {
	if (auto* text = GetComponent<Text>()) text->SetText(AppVersion);
}
