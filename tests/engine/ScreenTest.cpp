/*
 * Opens real windows on SDL's offscreen driver and checks where they land and what Screen does to
 * the screen saver. The first test starts several Worlds on one data folder, so that what one
 * saves is what the next one finds. Place reads a window's corner and size from SDL, and Rest
 * turns frames so that Screen can take note of changes.
 */
#include "engine/render/Screen.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/core/Preferences.h"
#include "engine/input/Input.h"
#include "tests/TempFolder.h"

namespace {
struct Place {
	Int2 corner{0, 0}, size{0, 0};
	explicit Place(SDL_Window* window) {
		SDL_GetWindowPosition(window, &corner.x, &corner.y);
		SDL_GetWindowSize(window, &size.x, &size.y);
	}
	Place(Int2 at, Int2 wide) : corner(at), size(wide) {}
	bool operator==(const Place&) const = default;
};
void Rest(World& w) {
	for (int i = 0; i < 10; i++) w.Frame(0.1f);
}
} // namespace

TEST(Screen, TheWindowComesBackWhereThePlayerPutIt) {
	// SDL picks its driver when video starts, so the hint has to come before Open.
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen"); // a display of 1024x768
	TempFolder saves;
	// 700 + 800 = 1500 goes past the width of 1024, yet this place must be kept as it is.
	const Place put({700, 50}, {800, 500}); // it hangs over the edge
	for (int start = 0; start < 3; start++) {
		World w({.dataDir = saves.path, .screen = {640, 360}});
		auto& screen = w.Get<Screen>();
		if (!screen.Open()) GTEST_SKIP() << "there is no way to draw here";
		// The first start has nothing saved to come back to.
		if (start > 0) EXPECT_EQ(Place(screen.Window()), put);
		Rest(w);
		SDL_SetWindowSize(screen.Window(), put.size.x, put.size.y);
		SDL_SetWindowPosition(screen.Window(), put.corner.x, put.corner.y);
		Rest(w);
		// The next start must still find the place of the window, not the size of the full screen.
		screen.ToggleFull();
		Rest(w);
	}
	// Places that can't be used as noted: a display that is missing, corners off the screen or
	// nearly so (760 leaves 8 of 768 rows), sizes too large, and text without numbers.
	struct {
		const char* noted;
		int display;
	} lost[] = {{"10,10 700x400", 3}, {"5000,10 700x400", 0}, {"10,760 700x400", 0}, {"10,-300 700x400", 0},
	    {"10,10 5000x400", 0}, {"10,10 99999x400", 0}, {"wrong", 0}};
	for (auto& [noted, display] : lost) {
		World w({.dataDir = saves.path, .screen = {640, 360}});
		// Written before Open, so that it meets these values and not those of the turn before.
		Preferences::SetString("Window", noted);
		Preferences::SetInt("Display", display);
		auto& screen = w.Get<Screen>();
		screen.Open();
		Place now(screen.Window());
		EXPECT_TRUE(now.corner.x >= 0 && now.corner.y >= 0) << noted;
		EXPECT_TRUE(now.corner.x + now.size.x <= 1024 && now.corner.y + now.size.y <= 768) << noted;
		Rest(w);
		EXPECT_EQ(Preferences::GetInt("Display"), display); // it may be plugged in again
	}
}

TEST(Screen, AWindowThatIsAskedForFitsTheDisplay) {
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen"); // a display of 1024x768
	World w({.screen = {3000, 2000}, .isSizeAsked = true});
	auto& screen = w.Get<Screen>();
	if (!screen.Open()) GTEST_SKIP() << "there is no way to draw here";
	Place now(screen.Window());
	EXPECT_TRUE(now.corner.x >= 0 && now.corner.y >= 0 && now.corner.x + now.size.x <= 1024 && now.corner.y + now.size.y <= 768);
}

TEST(Screen, KeepsTheComputerAwakeOnlyWithTheFocus) {
	SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
	World w({});
	if (!w.Get<Screen>().Open()) GTEST_SKIP() << "there is no way to draw here";
	EXPECT_TRUE(SDL_IsScreenSaverEnabled());
	// The second true shows that the screen saver is switched off again after it was allowed.
	for (bool focused : {true, false, true}) {
		w.Get<Input>().ChangeFocus(focused);
		EXPECT_EQ(bool(SDL_IsScreenSaverEnabled()), !focused);
	}
}
