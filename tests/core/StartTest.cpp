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
#include "tests/TempFolder.h"

using namespace GameConstant;

namespace {
/// The whole game, started like a program. Saves outlive it in the given folder.
class Started {
public:
	explicit Started(const TempFolder& saves, const char* scene = "Application", const char* language = "en")
	    : world(Options(saves, language)) {
		world.LoadScene(scene);
	}
	/// Plays until a scene stands and its loading screen is gone; false when that never happens.
	bool Reaches(std::string_view scene) {
		for (int frame = 0; frame < 600; frame++) {
			world.Frame(1 / 60.0f);
			if (world.ActiveScene() == scene && !LoadingScene::Loading()) return true;
		}
		return false;
	}
	void Click(const char* widget) {
		SceneObject* object = world.Get<UiSystem>().FindWidget(widget);
		ASSERT_TRUE(object) << widget;
		object->GetComponent<Button>()->Click();
	}
	/// A widget of the settings.
	template <class T>
	T* Widget(const std::string& path) {
		return world.FindObject("Canvas/SettingPanel/Window/Content/" + path)->GetComponent<T>();
	}
	World world;

private:
	static World::Options Options(const TempFolder& saves, const char* language) {
		World::Options options;
		options.assets = {AssetsFolder()};
		options.dataDir = saves.path;
		options.headless = true;
		options.picture = false;
		options.language = language;
		return options;
	}
};
} // namespace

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
		GamePlayerPrefs::SetString(record, saved);
		game.Click("Start");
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
		game.Widget<OptionList>("Right/Language/List")->SetValue(0);
		EXPECT_TRUE(game.world.Get<UiSystem>().FindWidget("Start")); // at once
		game.Widget<Toggle>("Left/Music/Switch")->SetOn(false);
		game.Widget<Toggle>("Right/VSync/Switch")->SetOn(false);
		game.world.Frame(1 / 60.0f);
		game.Click("Close");
		EXPECT_FALSE(GameManager::IsGamePause());
		GameManager::Instance()->AddCoin(30, false);
	}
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
		if (change == 1)
			objects = game.world.ObjectCount(), components = game.world.ComponentCount(), tasks = game.world.tasks.Count();
	}
	EXPECT_EQ(game.world.ObjectCount(), objects);
	EXPECT_EQ(game.world.ComponentCount(), components);
	EXPECT_LE(game.world.tasks.Count(), tasks);
}
