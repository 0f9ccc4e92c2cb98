#include "engine/app/App.h"

#include <SDL.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <thread>

#include "engine/app/Check.h"
#include "engine/app/Doorbell.h"
#include "engine/app/Scenario.h"
#include "engine/core/Faults.h"
#include "engine/core/File.h"
#include "engine/core/ScratchFolder.h"
#include "engine/core/Silence.h"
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
constexpr double RestingFrame = 0.1; // s, without the focus: it only waits for it to come back
constexpr double ScenarioDate = 1736942400; // s since 1970: scenarios begin on Wednesday, 15 January 2025, at noon
constexpr double ScenarioUptime = 3600; // s

constexpr const char* Help = R"(
  --scene NAME       start in this scene of assets/scenes, such as samples/gallery
  --seed N           makes chance repeatable
  --data-dir DIR     where saves are kept
  --size WxH         of the window or picture
  --shot FILE.png    write a picture after --after SECONDS (1)
  --language zh_CN   as if the device were set to it; the language in a save wins
  --developer        switch the developer's keys and panels on
  --headless         no window, no sound, as fast as it can; ends after --after SECONDS
  --scenario FILE    play a written input script (engine/app/Scenario.h tells how to write one)
  --shots DIR        where its pictures go (build/shots)
  --check            look through all content, then end
)";

/// What the command line says.
struct Settings {
	const Program& program;
	std::string scene, scenario, shot, shots = "build/shots", dataDir, language;
	std::optional<uint64_t> seed;
	std::optional<Int2> size;
	std::optional<double> after; // s, until the picture is taken or a start without a window ends
	bool headless = false, developer = false, check = false, help = false;
};

std::string HelpOf(const Program& program) { return program.about + "\n" + Help; }

std::string SaveFolder(const std::string& name) {
	if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/" + name;
	return HomeFolder() + "/.local/share/" + name;
}

/// As "zh_CN".
std::string DeviceLanguage() {
	SDL_Locale* locales = SDL_GetPreferredLocales();
	std::string language = locales && locales->language ? locales->language : "en";
	if (locales && locales->country) language += std::string("_") + locales->country;
	SDL_free(locales);
	return language;
}

bool ReadOption(const std::string& option, const std::string& value, Settings& s) {
	const std::pair<const char*, std::string*> texts[] = {{"--scene", &s.scene}, {"--scenario", &s.scenario}, {"--shot", &s.shot},
	    {"--shots", &s.shots}, {"--data-dir", &s.dataDir}, {"--language", &s.language}};
	if (value.empty()) return false;
	for (auto [name, text] : texts)
		if (option == name) return *text = value, true;
	if (option == "--size") return (s.size = ReadScreenSize(value)).has_value();
	char* end = nullptr;
	if (option == "--seed") s.seed = std::strtoull(value.c_str(), &end, 10);
	if (option == "--after") s.after = std::strtod(value.c_str(), &end);
	return end && !*end;
}

/// False, with a message, when the command line can't be understood.
bool ReadCommandLine(const std::vector<std::string>& words, Settings& s) {
	for (size_t i = 0; i < words.size(); i++) {
		const std::string& option = words[i];
		auto flag = [&](const char* name, bool& value) { return option == name && (value = true); };
		if (flag("--headless", s.headless) || flag("--developer", s.developer) || flag("--check", s.check) ||
		    flag("--help", s.help) || flag("-h", s.help))
			continue;
		std::string value = ++i < words.size() ? words[i] : "";
		if (ReadOption(option, value, s)) continue;
		std::fprintf(
		    stderr, "can't use '%s'\n%s", (value.empty() ? option : option + " " + value).c_str(), HelpOf(s.program).c_str());
		return false;
	}
	s.headless |= s.check;
	return true;
}

World::Options UsualOptions(const Settings& s) {
	World::Options options;
	options.program = s.program.name;
	options.assets = {AssetsFolder()};
	options.headless = s.headless;
	options.picture = !s.headless || !s.shot.empty() || !s.scenario.empty();
	options.online = !s.headless && s.scenario.empty();
	if (options.online) {
		options.language = DeviceLanguage();
		options.seed = std::random_device()();
	}
	options.dataDir = s.dataDir.empty() && options.online ? SaveFolder(s.program.saves) : s.dataDir;
	return options;
}
void Overrule(World::Options& options, std::string& scene, const Settings& s) {
	if (!s.scene.empty()) scene = s.scene;
	if (!s.language.empty()) options.language = s.language;
	options.seed = s.seed.value_or(options.seed);
	options.screen = s.size.value_or(options.screen);
	options.isSizeAsked = s.size.has_value();
	options.developer |= s.developer;
}

/// Without one, SDL draws into memory or takes no driver at all; then whoever asks next chooses anew.
bool HasDisplay() {
	Silence silence; // the drivers that find none complain
	std::string_view driver = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 ? SDL_GetCurrentVideoDriver() : "";
	if (driver != "" && driver != "offscreen" && driver != "dummy" && driver != "evdev") return true;
	SDL_QuitSubSystem(SDL_INIT_VIDEO);
	return false;
}

/// Says why the game can't start, also to a player who has no terminal.
int Refuse(const Settings& s, const char* why) {
	std::fprintf(stderr, "%s\n", why);
	if (s.headless) return 1;
	for (int end : {SIGINT, SIGTERM}) std::signal(end, SIG_DFL); // SDL would keep them from the box
	SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, s.program.name.c_str(), why, nullptr);
	return 1;
}

using WallClock = std::chrono::steady_clock;

/// The time since the last frame, in seconds.
float WaitForFrame(WallClock::time_point& last, bool hasFocus) {
	std::this_thread::sleep_until(last + std::chrono::duration<double>(hasFocus ? ShortestFrame : RestingFrame));
	auto now = WallClock::now();
	return std::chrono::duration<float>(now - std::exchange(last, now)).count();
}

/// Plays until somebody ends it: the player, the scenario, or headless the clock.
void Play(World& world, const Settings& s, const Doorbell* bell = nullptr) {
	bool shotDue = !s.shot.empty();
	for (auto last = WallClock::now(); !world.WantsToQuit();) {
		world.Frame(world.options.headless ? HeadlessFrame : WaitForFrame(last, world.HasFocus()));
		if (bell && bell->HasRung()) world.Get<Screen>().ComeToFront();
		if (world.time.realNow < s.after.value_or(1)) continue;
		if (std::exchange(shotDue, false)) world.Get<Screen>().SavePicture(s.shot);
		if (world.options.headless && s.scenario.empty()) break;
	}
}

/// Unless the command line names a folder, a scenario begins without saves and leaves none. Its device has a
/// clock of its own that runs with the frames, so that it plays the same way every time.
int PlayScenario(const Settings& s, std::string scene) {
	Scenario script(s.scenario, s.shots);
	ScratchFolder saves;
	World::Options options = UsualOptions(s);
	if (options.dataDir.empty()) options.dataDir = saves.path;
	double played = 0; // s, before the last restart
	auto passed = [&] { return played + script.TimeAway() + World::Current()->time.realNow; };
	options.deviceClock = [&] { return ScenarioDate + passed(); };
	options.uptime = [&] { return ScenarioUptime + passed(); };
	for (bool again = true; again;) {
		script.ReadStart(options, scene);
		Overrule(options, scene, s);
		World world(options);
		MakeEngineParts(world);
		world.LoadScene(scene);
		world.Run(script.Play(world));
		Play(world, s);
		again = script.TakeRestart();
		if (!again && !script.HasEnded()) LogError(s.scenario + ": the program ended before the script did");
		if (world.errorCount) return 1;
		played += std::exchange(world.time.realNow, 0);
	}
	return 0;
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
	Screen& screen = world.Get<Screen>();
	if (!world.options.headless) screen.Open(); // else by the first picture that somebody wants
}

/// Who closes the terminal ends the game like who kills it, with a last save; unless he has asked it to stay, by nohup.
static void EndWithTerminal() {
	if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

int RunApp(const std::vector<std::string>& commandLine, const Program& program) {
	EndWithTerminal();
	Settings settings{.program = program};
	std::string scene = program.firstScene;
	if (!ReadCommandLine(commandLine, settings)) return 2;
	if (settings.help) return std::fputs(HelpOf(program).c_str(), stdout), 0;
	SDL_SetHint(SDL_HINT_APP_NAME, program.name.c_str()); // for desktops that show who keeps the computer awake
	if (!settings.headless && !HasDisplay()) {
		settings.headless = true;
		if (settings.shot.empty() && settings.scenario.empty()) // those need none
			return Refuse(settings, "There is no display to open a window on. With --headless the game runs without one.");
	}
	World::Options options = UsualOptions(settings);
	if (!fs::is_directory(options.assets[0]))
		return Refuse(settings, "There is no folder 'assets' beside the program or above it.");
	FolderLock saves(options.dataDir);
	if (saves.IsTaken()) {
		bool isPlayer = !settings.headless && (settings.scene + settings.shot + settings.scenario).empty(); // nobody with a task
		return isPlayer && Doorbell::Ring(options.dataDir) ? 0 : Refuse(settings, "The game is running already.");
	}
	if (!settings.scenario.empty() && !settings.check) return PlayScenario(settings, scene);
	std::optional<Doorbell> bell; // before all that takes its time: some press the icon twice
	if (!options.headless) bell.emplace(options.dataDir);
	Overrule(options, scene, settings);
	World world(options);
	MakeEngineParts(world);
	if (!options.headless && !world.Get<Screen>().IsOpen()) return Refuse(settings, "No window could be opened to draw in.");
	if (settings.check) {
		CheckContent(world);
		std::printf("%zu files looked through, %d fault%s\n", world.assets.List("").size(), world.errorCount,
		    world.errorCount == 1 ? "" : "s");
		if (int more = world.Get<Faults>().HeldBack())
			std::printf("%d more may come of that, and wait until it is mended\n", more);
		return world.errorCount ? 1 : 0;
	}
	bool began = true;
	world.LoadScene(scene, false, [&](bool there) {
		if (!(began = there)) world.Quit();
	});
	if (settings.headless && settings.shot.empty() && !settings.after)
		std::puts("Without a window it ends after a second; --after SECONDS plays longer.");
	Play(world, settings, bell ? &*bell : nullptr);
	return !began || (options.headless && world.errorCount) ? 1 : 0;
}
