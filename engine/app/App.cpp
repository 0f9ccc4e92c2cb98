#include "engine/app/App.h"

#include <SDL.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "engine/app/Check.h"
#include "engine/app/Scenario.h"
#include "engine/core/World.h"
#include "engine/input/Input.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"

namespace fs = std::filesystem;

namespace {
constexpr float HeadlessFrame = 1 / 60.0f; // s
constexpr double ShortestFrame = 1 / 240.0; // s; without it an idle window would fill a core

constexpr const char* Help = R"(slime: swallow an enemy and fight in its body

  --scene NAME       start in this scene
  --seed N           makes chance repeatable
  --data-dir DIR     where saves are kept
  --size WxH         of the window or picture
  --shot FILE.png    write a picture after --after SECONDS (1)
  --developer        switch the developer's keys and panels on
  --headless         no window, no sound, as fast as it can
  --scenario FILE    play a written input script
  --check            look through all content, then end
)";

struct Settings {
	World::Options world;
	std::string scene, scenario, shot;
	double after = 1; // s, until the picture is taken
	bool check = false;
};

std::string SaveFolder() {
	if (const char* data = std::getenv("XDG_DATA_HOME")) return std::string(data) + "/slime";
	const char* home = std::getenv("HOME");
	return std::string(home ? home : ".") + "/.local/share/slime";
}

/// As "zh_CN".
std::string DeviceLanguage() {
	SDL_Locale* locales = SDL_GetPreferredLocales();
	std::string language = locales && locales->language ? locales->language : "en";
	if (locales && locales->country) language += std::string("_") + locales->country;
	SDL_free(locales);
	return language;
}

/// False, with a message, when the command line can't be understood.
bool ReadCommandLine(int argc, char** argv, Settings& s) {
	std::string dataDir;
	for (int i = 1; i < argc; i++) {
		std::string option = argv[i];
		auto flag = [&](const char* name, bool& value) { return option == name && (value = true); };
		if (flag("--headless", s.world.headless) || flag("--developer", s.world.developer) || flag("--check", s.check)) continue;
		std::string value = i + 1 < argc ? argv[++i] : "";
		if (option == "--scene" && !value.empty()) {
			s.scene = value;
		} else if (option == "--scenario" && !value.empty()) {
			s.scenario = value;
		} else if (option == "--shot" && !value.empty()) {
			s.shot = value;
		} else if (option == "--data-dir" && !value.empty()) {
			dataDir = value;
		} else if (option == "--seed" && !value.empty()) {
			s.world.seed = std::strtoull(value.c_str(), nullptr, 10);
		} else if (option == "--after" && !value.empty()) {
			s.after = std::strtod(value.c_str(), nullptr);
		} else if (option != "--size" || std::sscanf(value.c_str(), "%dx%d", &s.world.screen.x, &s.world.screen.y) != 2 ||
		    s.world.screen.x < 1 || s.world.screen.y < 1) {
			std::fprintf(stderr, "can't use '%s %s'\n%s", option.c_str(), value.c_str(), Help);
			return false;
		}
	}
	s.world.headless |= s.check;
	s.world.picture = !s.world.headless || !s.shot.empty();
	s.world.dataDir = dataDir.empty() && !s.world.headless ? SaveFolder() : dataDir;
	s.world.assets = {AssetsFolder()};
	s.world.online = !s.world.headless;
	if (!s.world.headless) s.world.language = DeviceLanguage();
	return true;
}

/// The time since the last call, in seconds.
float WaitForFrame() {
	using Clock = std::chrono::steady_clock;
	static thread_local Clock::time_point last = Clock::now();
	std::this_thread::sleep_until(last + std::chrono::duration<double>(ShortestFrame));
	auto now = Clock::now();
	return std::chrono::duration<float>(now - std::exchange(last, now)).count();
}

/// Plays until somebody ends it: the player, the scenario, or headless the clock.
void Play(World& world, const Settings& s) {
	bool shotDue = !s.shot.empty();
	if (!s.scenario.empty()) world.Run(PlayScenario(world, s.scenario));
	while (!world.WantsToQuit()) {
		world.Frame(world.options.headless ? HeadlessFrame : WaitForFrame());
		if (world.time.realNow < s.after) continue;
		if (std::exchange(shotDue, false)) world.Get<Screen>().SavePicture(s.shot);
		if (world.options.headless && s.scenario.empty()) break;
	}
}
} // namespace

std::string AssetsFolder() {
	std::error_code ignored;
	for (fs::path place : {fs::read_symlink("/proc/self/exe", ignored).parent_path(), fs::current_path()})
		for (;; place = place.parent_path()) {
			if (fs::is_directory(place / "assets", ignored)) return (place / "assets").string();
			if (!place.has_relative_path()) break;
		}
	return "assets";
}

void MakeEngineParts(World& world) {
	world.Get<Input>();
	world.Get<Physics>();
	world.Get<Navigation>();
	world.Get<Cameras>();
	world.Get<UiSystem>();
	world.Get<Renderer>();
	world.Get<Screen>().Open();
}

int RunApp(int argc, char** argv, const std::string& firstScene) {
	Settings settings;
	settings.scene = firstScene;
	if (!ReadCommandLine(argc, argv, settings)) return 2;
	World world(settings.world);
	MakeEngineParts(world);
	if (settings.check) {
		int faults = CheckContent(world);
		std::printf("%zu files looked through, %d faults\n", world.assets.List("").size(), faults);
		return faults ? 1 : 0;
	}
	world.LoadScene(settings.scene);
	Play(world, settings);
	bool strict = world.options.headless || !settings.scenario.empty();
	return strict && world.errorCount ? 1 : 0;
}
