/*
 * Starts the whole game on a temporary save folder, clicks through its screens and checks which
 * scene, settings and objects come of it. Where a restart matters, one Started ends with its block
 * and another is built on the same TempFolder, so what the second finds has come from the disk.
 * The last two tests begin at the Mainbase and go through LoadingScene directly.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/sound/Sound.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/GameManager.h"
#include "game/core/GamePlayerPrefs.h"
#include "game/core/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/data/SettingData.h"
#include "tests/Started.h"

using namespace GameConstant;

TEST(Start, LeadsANewPlayerToTheLessonAndOthersOn) {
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
	for (auto& [record, saved, scene, type] : {
	         Case{"PotatoProgressData", "", "Mainbase", GameType::None},
	         Case{"PotatoProgressData", R"({"haveData": true})", "Potato", GameType::Potato},
	         Case{"EndlessProgressData", R"({"haveData": true})", "Endless", GameType::EndlessStage},
	     }) {
		Started game(saves);
		ASSERT_TRUE(game.Reaches("Title"));
		// Set after the title is up, so the click has to choose by the record as it stands then:
		// without data it leads to the Mainbase, with data back into that mode.
		GamePlayerPrefs::SetString(record, saved);
		game.Click("Start");
		// Only the chosen target is read, so the case need not wait for that scene to load.
		EXPECT_EQ(LoadingScene::NextScene(), scene);
		EXPECT_EQ(GameData::CurrentGameType(), type);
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
		// The test runs no frame after this, so the coins must reach the disk without one.
		GameManager::Instance()->AddCoin(30, false);
	}
	// Started with zh_CN once more: that the button says "Start" shows that the saved choice of
	// language wins over this argument.
	Started game(saves, "Application", "zh_CN");
	ASSERT_TRUE(game.Reaches("Title"));
	EXPECT_TRUE(game.world.Get<UiSystem>().FindWidget("Start"));
	EXPECT_TRUE(game.world.Get<Sound>().MusicMuted());
	EXPECT_FALSE(SettingData::Instance()->VSync);
	EXPECT_EQ(GameManager::Instance()->GetCurrentCoin(), 30);
}

TEST(SceneChange, TurnsBackToTheTitleWhenTheTargetIsMissing) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	// The first call wins while a change is under way. The Potato scene exists, so ending up at
	// the title proves that the second call was dropped.
	LoadingScene::GotoScene("NoSuchPlace", SCENE_LOADINGROCKET);
	LoadingScene::GotoScene("Potato", SCENE_LOADINGSCENE); // too late
	EXPECT_TRUE(game.Reaches("Title"));
	EXPECT_EQ(game.world.errorCount, 1);
}

TEST(SceneChange, LeavesNothingBehind) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	size_t objects = 0, components = 0, tasks = 0;
	for (int change = 0; change < 100; change++) {
		const char* screens[] = {SCENE_LOADINGSCENE, SCENE_LOADINGROCKET, SCENE_LOADINGCRAZY};
		const char* scene = change % 2 ? "Mainbase" : "Title";
		LoadingScene::GotoScene(scene, screens[change % 3]);
		ASSERT_TRUE(game.Reaches(scene));
		game.world.Frame(1 / 60.0f); // the screen itself ends with its frame
		// By now both scenes have been visited once. The last change, 99, is odd too and also ends
		// in the Mainbase, so the counts below compare the same scene.
		if (change == 1)
			objects = game.world.ObjectCount(), components = game.world.ComponentCount(), tasks = game.world.tasks.Count();
	}
	EXPECT_EQ(game.world.ObjectCount(), objects);
	EXPECT_EQ(game.world.ComponentCount(), components);
	// Tasks may have become fewer since then, but must not pile up.
	EXPECT_LE(game.world.tasks.Count(), tasks);
}
