/*
 * Parts that a scene is furnished with, and the two ways out of it. SceneDoor hands its settings
 * to LeaveForScene, which sets the mode and the game state and then leaves the change itself to
 * LoadingScene. LeaveGame saves first and ends the program only after a successful write or
 * through the dialog.
 */
#include "game/core/scenes/SceneParts.h"

#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Font.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SaveTrouble.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/DialogPanel.h"

REGISTER_COMPONENT(SceneMusic)
REGISTER_COMPONENT(ScenePreload)
REGISTER_COMPONENT(SceneRules)
REGISTER_COMPONENT(SceneDoor)

void SceneMusic::OnStart() { Sound2D::PlayBackground(clip, volume, fadeIn); }

template <class T>
static std::vector<T*> LoadAllBelow(const std::vector<std::string>& beginnings) {
	// What can't be loaded is left out. Most callers drop the list, since they want the loading
	// itself; the sounds are also prepared one by one.
	std::vector<T*> all;
	for (const std::string& beginning : beginnings)
		for (const std::string& path : CurrentAssets().List(beginning))
			if (T* asset = CurrentAssets().Load<T>(path)) all.push_back(asset);
	return all;
}

void ScenePreload::OnCreate() {
	LoadAllBelow<Template>(templates);
	LoadAllBelow<Model>(models);
	LoadAllBelow<DataAsset>(data);
	LoadAllBelow<Texture>(pictures);
	for (SoundClip* clip : LoadAllBelow<SoundClip>(sounds)) world->Get<Sound>().Prepare(*clip);
	for (bool bold : {false, true}) world->Get<Font>().Advance(U'0', bold); // the first letter opens its typeface
}

void SceneRules::OnCreate() { GameData::SetCurrentGameType(gameType); }

void SceneDoor::Enter() { LeaveForScene(scene, loadingScene, gameType); }

void LeaveForScene(const std::string& scene, const std::string& loadingScene, GameConstant::GameType gameType) {
	// GotoScene would ignore the request anyway, but by then the mode and the game state would be
	// changed under the scene that is still on its way.
	if (LoadingScene::Loading()) return;
	GameData::SetCurrentGameType(gameType);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	LoadingScene::GotoScene(scene, loadingScene);
}

void LeaveGame() {
	auto quit = [] { World::Current()->Quit(); };
	GamePlayerPrefs::SaveImmediate();
	// IsSaved waits for the write, so the program doesn't end in the middle of it.
	if (GamePlayerPrefs::IsSaved()) return quit();
	GamePlayerPrefs::TakeTrouble(); // it is told here
	std::string question = FillText(StringTemplate::TextOf("DialogDesc:NotSaved"), {GamePlayerPrefs::SavesFolder()});
	DialogPanel::ShowDialog(StringTemplate::TextOf("DialogTitle:NotSaved"), question, quit, true);
}
