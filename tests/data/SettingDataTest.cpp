/*
 * Checks how SettingData is loaded, applied and saved. The first call of Instance reads the stored
 * text, or makes defaults for a new player, and passes the values on to sound, renderer, screen
 * and vibration. Changes the player makes to the window travel the other way, from the screen into
 * the settings. The last test covers the choice of picture quality and frame rate.
 */
#include "game/data/SettingData.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/core/Preferences.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/sound/Sound.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/VTUtils.h"
#include "tests/Device.h"

TEST(SettingData, ANewPlayerHasTheDevicesLanguageAndKeepsTheWindow) {
	World w({.headless = true, .language = "nl_BE"});
	SettingData::Instance();
	// The whole text is compared, so a renamed, moved or added field shows up here. A resolution
	// of 0 by 0 means that none was chosen, and the window stays as it is.
	EXPECT_EQ(GamePlayerPrefs::GetString("SettingData"),
	    R"({"DataKey":"SettingData","IsFirstInit":true,"IsMusicOn":true,"IsSoundOn":true,"MasterVolume":1.0,"MusicVolume":1.0,)"
	    R"("SoundVolume":1.0,"IsVibrationOn":true,"IsPerformanceOn":true,"IsOutlineOn":true,"Resolution":{"x":0,"y":0},)"
	    R"("FullScreenMode":0,"VSync":true,"SSAO":false,"IsFloatingNumberOn":true,"Language":9})");
	EXPECT_EQ(VTUtils::GetLanguage(), "dutch");
	EXPECT_EQ(w.Get<Screen>().Mode(), ScreenMode::Windowed);
}

TEST(SettingData, AllThatWasSetHoldsFromTheStartOn) {
	World w({.headless = true});
	// Fields left out keep their defaults. IsMusicOn is missing, so music must still play while
	// effects are muted.
	GamePlayerPrefs::SetString("SettingData",
	    R"({"IsFirstInit":false,"IsSoundOn":false,"IsVibrationOn":false,"IsOutlineOn":false,"Resolution":{"x":800,"y":600},)"
	    R"("FullScreenMode":1,"VSync":false,"SSAO":true,"Language":6})");
	SettingData::Instance();
	EXPECT_TRUE(w.Get<Sound>().EffectsMuted());
	EXPECT_FALSE(w.Get<Sound>().MusicMuted());
	EXPECT_FALSE(VTUtils::IsOpenVibrateEffect());
	EXPECT_FALSE(w.Get<Renderer>().passes.outline);
	EXPECT_TRUE(w.Get<Renderer>().passes.ambientOcclusion);
	EXPECT_EQ(w.Get<Screen>().Size(), Int2(800, 600));
	EXPECT_EQ(w.Get<Screen>().Mode(), ScreenMode::FullScreenWindow);
	EXPECT_FALSE(w.Get<Screen>().VerticalSync());
	EXPECT_EQ(VTUtils::GetLanguage(), "chinese");
}

TEST(SettingData, FollowsWhatThePlayerDoesToTheWindow) {
	// The driver has to be chosen before SDL starts its video part, so this comes before the first
	// World.
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	// When a size was asked for at the start, the window obeys that, and what happens to it must
	// not overwrite the player's stored choice.
	for (bool isSizeAsked : {false, true}) {
		World w({.screen = {800, 600}, .isSizeAsked = isSizeAsked});
		auto& screen = w.Get<Screen>();
		if (!screen.Open()) GTEST_SKIP() << "there is no way to draw here";
		auto& input = w.Get<Input>();
		SettingData* settings = SettingData::Instance();
		// One second of frames, which gives a change of the window time to settle and reach the
		// settings.
		auto rest = [&] {
			for (int i = 0; i < 10; i++) w.Frame(0.1f);
		};
		rest();
		EXPECT_EQ(Int2(settings->Resolution), Int2(0)); // the first window is nobody's choice
		SDL_SetWindowSize(screen.Window(), 700, 500);
		rest();
		EXPECT_EQ(Int2(settings->Resolution), isSizeAsked ? Int2(0) : Int2(700, 500));

		// Each shortcut is pressed twice, to full screen and back, so the next one starts from a
		// window again.
		for (auto [key, modifier] : {std::pair(SDL_SCANCODE_F11, KMOD_NONE), {SDL_SCANCODE_RETURN, KMOD_LALT}})
			for (ScreenMode mode : {ScreenMode::FullScreenWindow, ScreenMode::Windowed}) {
				// The key goes through SDL's own queue and so takes the same path as a real press.
				SDL_Event e{};
				e.type = SDL_KEYDOWN;
				e.key.keysym.scancode = key;
				e.key.keysym.mod = uint16_t(modifier);
				SDL_PushEvent(&e);
				w.Frame(0.1f);
				EXPECT_FALSE(input.AnyPress()); // the focused button isn't meant
				EXPECT_EQ(screen.Mode(), mode);
				rest();
				if (!isSizeAsked) EXPECT_EQ(settings->FullScreenMode, int(mode));
			}
	}
}

TEST(SettingData, ThePictureFitsTheDevice) {
	struct {
		int system, best, sparing; // its API level; qualities
	} cases[] = {{24, 0, 0}, {25, 1, 0}, {28, 1, 0}, {29, 2, 1}, {-1, 1, 0}};
	for (auto& c : cases) {
		World w({.headless = true});
		bool isPhone = c.system < 29;
		// Stands in for the device: it answers whether this is a phone and gives the system's
		// number to any other question. It must be in place before the settings are first loaded.
		AnswerTheGame([&](auto& method, auto&) { return method == "IsPhone" ? NativePort::Value(isPhone) : c.system; });
		SettingData* settings = SettingData::Instance();
		EXPECT_EQ(w.Get<Renderer>().passes.mostLines, isPhone ? 810 : 0);
		EXPECT_EQ(w.Get<Renderer>().passes.quality, c.best) << c.system;
		// Turning performance off lowers the quality by one step, but not below 0. The frame rate
		// stays at 30 either way.
		settings->IsPerformanceOn = false;
		settings->SetPerformance();
		EXPECT_EQ(w.Get<Renderer>().passes.quality, c.sparing) << c.system;
		EXPECT_EQ(w.Get<Screen>().frameRate, 30);
	}
	// The result is the lowest whole fraction of the display's rate that isn't below 60: 144 gives
	// 72, and 240 gives 60. Half of 165 isn't whole, so 165 stays. A display slower than 60 keeps
	// its own rate, and 119.88 is cut to 119.
	for (auto [display, frames] :
	    {std::pair(50.0f, 50), {60, 60}, {90, 90}, {120, 60}, {144, 72}, {165, 165}, {240, 60}, {119.88f, 119}})
		EXPECT_EQ(SettingData::CalculateMinimumRefreshRate(display, 60), frames) << display;
}
