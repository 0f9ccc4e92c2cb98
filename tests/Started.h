#pragma once
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/core/World.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/scenes/LoadingScene.h"
#include "tests/TempFolder.h"

/// The whole game, started like a program. Saves outlive it in the given folder.
class Started {
public:
	explicit Started(
	    const TempFolder& saves, const char* scene = "Application", const char* language = "en", bool picture = false)
	    : world(Options(saves, language, picture)) {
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
	void Play(float seconds) {
		for (long frame = std::lround(seconds * 50); frame > 0; frame--) world.Frame(0.02f);
	}
	/// Something on the screen has this text in it.
	bool Shows(std::string_view part) {
		auto texts = world.Get<UiSystem>().VisibleTexts();
		return std::any_of(texts.begin(), texts.end(), [part](auto& text) { return text.find(part) != text.npos; });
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
	double clock = 1.7e9; // s since 1970 that the device showed at the start; its clocks run with the frames
	World world;

private:
	World::Options Options(const TempFolder& saves, const char* language, bool picture) {
		World::Options options;
		options.assets = {AssetsFolder()};
		options.dataDir = saves.path;
		options.headless = true;
		options.picture = picture;
		options.language = language;
		options.deviceClock = [this] { return clock + world.time.realNow; };
		options.uptime = [this] { return 1000 + world.time.realNow; };
		return options;
	}
};
