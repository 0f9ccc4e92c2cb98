/*
 * Starts the game on a temporary save folder and drives it as a player would, clicking widgets and
 * letting frames pass until a named scene is reached. One group follows the title screen: where
 * Start leads, what a restart brings back, when quitting is held up. The other follows a change of
 * scene through its loading screen, also to targets that are missing or broken. Saves outlive a
 * Started but not its TempFolder, so a test that needs a restart opens a second Started on the
 * same folder after the first has ended.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/sound/Sound.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/scenes/SceneParts.h"
#include "game/data/GameData.h"
#include "game/data/SettingData.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/ui/widgets/PanelBase.h"
#include "tests/Content.h"
#include "tests/Started.h"

using namespace GameConstant;

TEST(Start, LeadsANewPlayerToTheLessonAndOthersOn) {
	// All the starts below share this folder, so the lesson finished in the first block is what
	// lets the later ones go past it.
	TempFolder saves;
	{
		Started game(saves);
		ASSERT_TRUE(game.Reaches("Title"));
		EXPECT_EQ(game.world.Get<Sound>().Music(), "Audio/Music/Title");
		EXPECT_EQ(GameApplication::Instance()->object->Name(), "__vtapplication__");
		game.Click("Start");
		ASSERT_TRUE(game.Reaches("LearningScene"));
		GameData::Instance()->FinishGameProcess(Process_FinishLearning);
		EXPECT_EQ(game.world.errorCount, 0);
	}
	struct Case {
		const char *record, *saved, *scene;
		GameType type;
	};
	// The first case has an empty record, so Continue is not shown and Start leads to the main
	// base with no game type. The others have haveData and go straight back into their mode.
	for (auto& [record, saved, scene, type] : {
	         Case{"PotatoProgressData", "", "Mainbase", GameType::None},
	         Case{"PotatoProgressData", R"({"haveData": true, "IsEasy": true})", "Potato", GameType::Potato},
	         Case{"EndlessProgressData", R"({"haveData": true})", "Endless", GameType::EndlessStage},
	     }) {
		Started game(saves);
		ASSERT_TRUE(game.Reaches("Title"));
		GamePlayerPrefs::SetString(record, saved);
		// The record is written while the title is already up, so the title is loaded again to
		// take notice of it.
		game.world.LoadScene("Title"), game.Play(0.1f);
		EXPECT_EQ(game.Shows("Continue"), type != GameType::None);
		game.Click("Start");
		EXPECT_TRUE(game.Reaches(scene));
		EXPECT_EQ(GameData::CurrentGameType(), type);
		EXPECT_EQ(PotatoManager::Instance()->IsEasy, type == GameType::Potato);
		EXPECT_EQ(game.world.errors, std::vector<std::string>());
	}
}

TEST(Start, FindsSettingsAndCoinsAsTheyWere) {
	TempFolder saves;
	{
		Started game(saves, "Application", "zh_CN");
		ASSERT_TRUE(game.Reaches("Title"));
		EXPECT_TRUE(game.world.Get<UiSystem>().FindWidget("开始"));
		game.Click("设置");
		EXPECT_TRUE(GameManager::IsGamePause());
		game.Widget<OptionList>("Choices/Language")->SetValue(0);
		EXPECT_TRUE(game.world.Get<UiSystem>().FindWidget("Start")); // at once
		game.Widget<Toggle>("Left/Music/Switch")->SetOn(false);
		game.Widget<Toggle>("Right/VSync/Switch")->SetOn(false);
		game.world.Frame(1 / 60.0f);
		game.Click("Close");
		EXPECT_FALSE(GameManager::IsGamePause());
		GameManager::Instance()->AddCoin(30, false);
		GameData::Instance()->SetResourceByType(ResType::Coin, 7); // not the first start's present again
	}
	// zh_CN is passed again, yet the English button must appear: the language chosen by the player
	// outranks the one given at the start.
	Started game(saves, "Application", "zh_CN");
	ASSERT_TRUE(game.Reaches("Title"));
	EXPECT_TRUE(game.world.Get<UiSystem>().FindWidget("Start"));
	EXPECT_TRUE(game.world.Get<Sound>().MusicMuted());
	EXPECT_FALSE(SettingData::Instance()->VSync);
	// The two coin amounts are kept apart: 30 belongs to GameManager, 7 to the resource in
	// GameData.
	EXPECT_EQ(GameManager::Instance()->GetCurrentCoin(), 30);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin), 7);
}

TEST(Start, NobodyQuitsUnawareThatNothingIsSaved) {
	TempFolder saves;
	Started game(saves);
	ASSERT_TRUE(game.Reaches("Title"));
	std::string blocker = saves.path + "/PlayerData.dat.new"; // no save can be written while it is a folder
	std::filesystem::create_directory(blocker);
	GamePlayerPrefs::SetInt("coin", 7);
	game.Click("Quit");
	game.Play(0.5f);
	EXPECT_FALSE(game.world.WantsToQuit());
	EXPECT_TRUE(game.Shows("Saving failed"));
	EXPECT_TRUE(game.Shows(saves.path)); // the folder
	// No keeps the game running. Once the blocking folder is gone and half a second has passed,
	// the same click on Quit goes through.
	game.Click("No");
	std::filesystem::remove(blocker);
	game.Play(0.5f);
	game.Click("Quit");
	EXPECT_TRUE(game.world.WantsToQuit());
}

TEST(Start, WithoutADisplayItSaysSoAndEndsUnlessItNeedsNone) {
	TempFolder files;
	setenv("SDL_VIDEODRIVER", "offscreen", true);
	// Joins exit code and error output into one text, so that both are compared at once. The data
	// folder is added each time to keep the saves of the run inside the temporary folder.
	auto start = [&](std::vector<std::string> words) {
		words.insert(words.end(), {"--data-dir", files.path + "/saves"});
		testing::internal::CaptureStderr();
		int result = RunApp(words, {.firstScene = "samples/switches"});
		return std::to_string(result) + " " + testing::internal::GetCapturedStderr();
	};
	EXPECT_EQ(start({}), "1 There is no display to open a window on. With --headless the game runs without one.\n");
	EXPECT_EQ(start({"--shot", files.path + "/picture.png"}), "0 ");
	EXPECT_TRUE(files.Has("picture.png"));
	// The variable belongs to the whole process and would otherwise reach the tests that run after
	// this one.
	unsetenv("SDL_VIDEODRIVER");
}

TEST(SceneChange, TurnsBackToTheTitleWhenTheTargetIsMissing) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	GameManager::SetStageLoading(true); // and its builder goes with it
	GameData::SetCurrentGameType(GameType::Race);
	LoadingScene::GotoScene("NoSuchPlace", SCENE_LOADINGROCKET);
	LoadingScene::GotoScene("Potato", SCENE_LOADINGSCENE); // too late
	EXPECT_TRUE(game.Reaches("Title"));
	EXPECT_EQ(GameData::CurrentGameType(), GameType::None);
	EXPECT_EQ(game.world.errorCount, 1);
}

TEST(SceneChange, TurnsBackToTheTitleWhenTheTargetIsBroken) {
	for (const char* text : {"", "{\"Events\": {", "[1]"}) {
		Content content{{"scenes/Broken.json", text}};
		World world({.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false});
		LoadingScene::GotoScene("Broken", SCENE_LOADINGSCENE);
		// At most 100 frames of 0.1 s, so a change that never ends fails the test instead of
		// hanging it.
		for (int frame = 0; frame < 100 && LoadingScene::Loading(); frame++) world.Frame(0.1f);
		EXPECT_EQ(world.ActiveScene(), "Title") << text;
		EXPECT_EQ(world.errorCount, 1) << text;
	}
}

TEST(SceneChange, GoesOnWithoutItsScreen) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	LoadingScene::GotoScene(SCENE_Title, "NoSuchScreen");
	EXPECT_TRUE(game.Reaches("Title"));
	EXPECT_EQ(game.world.errorCount, 1);
}

TEST(SceneChange, EachScreenWaitsForTheStageEndsOnePauseAndEmptiesThePool) {
	for (const char* screen : {SCENE_LOADINGSCENE, SCENE_LOADINGROCKET, SCENE_LOADINGCRAZY}) {
		SCOPED_TRACE(screen);
		TempFolder saves;
		Started game(saves, "Mainbase");
		ASSERT_TRUE(game.Reaches("Mainbase"));
		PoolManager::RecycleObj(PoolManager::CreatePool("Prefabs/Shapes/Coin"));
		// The first coin has been through the pool and is in use again, the second is returned and
		// lies idle. Both references must be empty after the change, so neither kind may survive
		// it.
		Ref<SceneObject> reused = PoolManager::CreatePool("Prefabs/Shapes/Coin"),
		                 waiting = PoolManager::CreatePool("Prefabs/Shapes/Coin");
		PoolManager::RecycleObj(waiting);
		// Two pauses against the one that the change ends, which leaves a count of 1 below.
		GameManager::Instance()->GamePause();
		GameManager::Instance()->GamePause();

		LoadingScene::GotoScene(SCENE_Title, screen);
		while (game.world.ActiveScene() == SCENE_MAINBASE) game.world.Frame(1 / 60.0f);
		// Set only after the old scene has gone: the loading screen must now hold on, at 99% where
		// it is the slime's, until the flag is cleared.
		GameManager::SetStageLoading(true);
		EXPECT_FALSE(game.Reaches("Title"));
		if (auto* slime = game.world.Find<LoadingSceneSlime>()) EXPECT_EQ(slime->progressText->text, "99%");
		GameManager::SetStageLoading(false);
		EXPECT_TRUE(game.Reaches("Title"));
		EXPECT_EQ(GameManager::Instance()->PauseCount(), 1);
		EXPECT_FALSE(reused);
		EXPECT_FALSE(waiting);
		game.world.Frame(1 / 60.0f);
		EXPECT_FALSE(game.world.Find<LoadingScene>(true));
	}
}

TEST(SceneChange, TheOldSceneStandsStillUnderEachScreen) {
	for (const char* screen : {SCENE_LOADINGSCENE, SCENE_LOADINGROCKET, SCENE_LOADINGCRAZY, "LoadingSceneFade"}) {
		SCOPED_TRACE(screen);
		TempFolder saves;
		Started game(saves, "Mainbase");
		ASSERT_TRUE(game.Reaches("Mainbase"));
		double now = game.world.time.now;
		auto& ui = game.world.Get<UiSystem>();
		Vec2 pause = ui.ScreenPointOf(ui.FindWidget("CanvasUI/Pause")).value();
		LoadingScene::GotoScene(SCENE_Title, screen);
		for (int frame = 0; frame < 60 && game.world.ActiveScene() == SCENE_MAINBASE; frame++) {
			// Presses the pause button on frames 0, 4, 8 and so on and lets go on the others, so
			// that repeated clicks fall into the change.
			frame % 4 ? game.world.Get<Input>().TouchUp(1) : game.world.Get<Input>().TouchDown(1, pause);
			game.world.Frame(1 / 60.0f);
			EXPECT_EQ(game.world.time.now, now);
			EXPECT_FALSE(game.world.Find<ModalPanel>()) << "its buttons are dead";
		}
		EXPECT_TRUE(game.Reaches("Title"));
		EXPECT_GT(game.world.time.now, now);
	}
}

TEST(SceneChange, TheSlimeComesFromAboveAndFromBelowInTurn) {
	TempFolder saves;
	Started game(saves, "Title");
	// One game serves all three rounds because the side alternates from one change to the next.
	for (bool fromAbove : {true, false, true}) {
		ASSERT_TRUE(game.Reaches("Title"));
		LoadingScene::GotoScene(SCENE_Title, SCENE_LOADINGSCENE);
		game.Play(0.1f);
		float side = game.world.Find<LoadingScene>()->object->Find("Curtain")->LocalPosition().y;
		EXPECT_EQ(side > 0, fromAbove) << side;
	}
}

TEST(Scenes, HoldABusNoManagerAndDoorsThatLeadSomewhere) {
	TempFolder saves;
	for (const std::string& path : World({.assets = {AssetsFolder()}}).assets.List("scenes/")) {
		std::string scene = path.substr(7);
		if (scene.starts_with("samples/") || scene.starts_with("Loading") || scene == "Application") continue;
		SCOPED_TRACE(scene);
		Started game(saves, scene.c_str());
		ASSERT_TRUE(game.Reaches(scene));
		EXPECT_EQ(game.world.FindAll<EventManager>().size(), 1u);
		// A singleton must sit on an object whose name begins with (singleton), so one that a
		// scene brings along under another name is caught.
		for (Component* c : game.world.FindAll<Component>(true))
			if (dynamic_cast<AnySingleton*>(c)) EXPECT_TRUE(c->object->Name().starts_with("(singleton)")) << c->object->Path();
		for (SceneDoor* door : game.world.FindAll<SceneDoor>(true))
			for (const std::string& next : {door->scene, door->loadingScene})
				EXPECT_TRUE(game.world.assets.Exists("scenes/" + next)) << next;
	}
}

TEST(Start, KeepsDamagedRecordsOfPurchasesAside) {
	for (std::string file : {"preferences.json", "Device/state.json"}) {
		TempFolder saves;
		saves.Write(file, R"({"half of it": 1, "and th)");
		EXPECT_TRUE(Started(saves).Reaches("Title"));
		EXPECT_EQ(saves.Read(file + ".unread1"), R"({"half of it": 1, "and th)") << file;
	}
}
