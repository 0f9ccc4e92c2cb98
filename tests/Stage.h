#pragma once
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/input/Input.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "tests/Content.h"

/// A scene with the game's top canvases and a canvas of the test's own, whose children it gives. The screen has
/// 1920 x 1080 pixels, one for each unit. Any error message that is left at the end fails the test.
class Stage {
	std::string scene_;
	Content content_;

public:
	explicit Stage(const std::string& children = "", bool developer = false)
	    : scene_(R"({"Events": {"EventManager": {}}, "Common": {"from": "Prefabs/Scene/CommonTop"},
			"Canvas": {"Canvas": {}, "UISortOrder": {}, "children": {)" +
	          children + "}}}"),
	      content_{{"scenes/Stage.json", scene_.c_str()}}, world(Options(developer)), input(world.Get<Input>()) {
		MakeEngineParts(world);
		world.LoadScene("Stage");
		Frames(8);
	}
	~Stage() { EXPECT_EQ(world.errors, std::vector<std::string>()); }

	void Frames(int count) {
		while (count-- > 0) world.Frame(1 / 60.0f);
	}
	void Play(float seconds) { Frames(int(seconds * 60 + 0.5f)); }
	/// Down for a frame, up for a frame.
	void Key(const char* key) {
		input.PressKey(key);
		Frames(1);
		input.ReleaseKey(key);
		Frames(1);
	}
	void Pad(const char* button) {
		input.PadButton(0, button, true);
		Frames(1);
		input.PadButton(0, button, false);
		Frames(1);
	}
	void Tap(Vec2 at) {
		input.TouchDown(1, at);
		input.TouchUp(1);
		Frames(3);
	}

	/// By its path from the test's canvas.
	SceneObject& At(const std::string& path) { return *world.FindObject("Canvas/" + path); }
	template <class T>
	T& Get(const std::string& path) {
		return *At(path).GetComponent<T>();
	}
	bool Reads(const std::string& text) {
		auto texts = world.Get<UiSystem>().VisibleTexts();
		return std::find(texts.begin(), texts.end(), text) != texts.end();
	}
	/// How many children of an object have this name.
	int Count(const char* parent, const std::string& name) {
		auto& all = world.FindObject(parent)->Children();
		return int(std::count_if(all.begin(), all.end(), [&](SceneObject* o) { return o->Name() == name; }));
	}

	World world;
	Input& input;

private:
	World::Options Options(bool developer) const {
		World::Options options;
		options.assets = {AssetsFolder(), content_.Folder()};
		options.headless = true;
		options.picture = false;
		options.developer = developer;
		options.screen = {1920, 1080};
		return options;
	}
};
