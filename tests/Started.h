#pragma once
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/core/World.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/LoadingScene.h"
#include "tests/TempFolder.h"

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
