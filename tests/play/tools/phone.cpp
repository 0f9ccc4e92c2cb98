#include <SDL.h>
#include <dlfcn.h>
#include <unistd.h>

#include <fstream>

#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "game/core/GameManager.h"
#include "game/data/SettingData.h"
#include "game/data/WeaponData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/PanelBase.h"
#include "samples/RoomTour.h"
#include "tests/play/FullScenes.h"
#include "tests/play/GpuMeter.h"
#include "tests/play/ShaderCost.h"
#include "tests/play/tools/Trial.h"
#include "tests/ui/screens/Screens.h"

/// Only OpenGL for desktops tells how many pixels pass. It takes the same shaders.
extern "C" int SDL_GL_SetAttribute(SDL_GLattr attribute, int value) {
	if (attribute == SDL_GL_CONTEXT_PROFILE_MASK) value = SDL_GL_CONTEXT_PROFILE_CORE;
	if (attribute == SDL_GL_CONTEXT_MAJOR_VERSION) value = 4;
	if (attribute == SDL_GL_CONTEXT_MINOR_VERSION) value = 5;
	static auto real = reinterpret_cast<decltype(&SDL_GL_SetAttribute)>(dlsym(RTLD_NEXT, "SDL_GL_SetAttribute"));
	return real(attribute, value);
}

namespace {
// A four-year-old phone of the middle class.
constexpr Int2 Size{2400, 1080};
constexpr int Quality = 2;
constexpr double Speed = 50e9; // operations/s that it has to spare
constexpr double Bandwidth = 10e9; // bytes/s
constexpr double Rate = 60; // pictures/s that it can show
constexpr double Showing = 3 * 4; // bytes a pixel, to get a finished picture from memory onto the display

constexpr int Looks = 5; // pictures that are averaged
constexpr float Pause = 1.5f; // s between them

struct Stage {
	World& world;
	Autopilot& player;
	void Wait(float seconds) const {
		for (double end = world.time.realNow + double(seconds); world.time.realNow < end;) world.Frame(1 / 60.0f);
	}
	void Fight(float seconds) const {
		player.PlayUntil([this, end = world.time.realNow + double(seconds)] { return world.time.realNow >= end; });
	}
	/// As late in a run.
	void TakeCompanions() const {
		for (size_t i = 0; i < 5; i++) TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[i], 3);
	}
	void EnterRoom(const char* piece) const {
		world.LoadScene("samples/rooms"), Wait(0.3f);
		TakeCompanions();
		world.Find<RoomTour>()->Enter(piece), Fight(5);
	}
	void OpenVillage() const {
		for (auto& item : BuilderDataControl::Instance()->builderList) BuilderGameData::Instance().Unlock(item.builderItemType);
		world.LoadScene("Mainbase"), Wait(3);
	}
	void Open(const char* scene) const { world.LoadScene(scene), Wait(4); }
};

void EnterWave(const Stage& on, int wave) {
	on.Open("Potato");
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	on.Wait(1);
	on.world.Find<PotatoGenerator>()->testWave = wave - 1;
	on.world.Find<PotatoGenerator>()->TestWave();
	on.TakeCompanions();
	on.Fight(12);
}
void OpenMuseum(const Stage& on) {
	for (const ItemDataSO* item : ItemDataControl::Instance()->itemDataList) item->Use();
	on.OpenVillage();
	for (ModalPanel* panel : on.world.FindAll<ModalPanel>(true))
		if (panel->object->Name() == "Codex") panel->Show();
}

const struct {
	const char* name;
	void (*enter)(const Stage&);
	bool isFight = false;
} Scenes[] = {
    {"room", [](const Stage& on) { on.EnterRoom("Carnival_P4"); }, true},
    {"boss", [](const Stage& on) { on.EnterRoom("Sewer_Boss"); }, true},
    {"wave", [](const Stage& on) { EnterWave(on, 20); }, true},
    {"village", [](const Stage& on) { on.OpenVillage(); }},
    {"front", [](const Stage& on) { OpenFront(on.world, 100, 70), on.Wait(20); }},
    {"farm", [](const Stage& on) { OpenFullFarm(on.world); }},
    {"race", [](const Stage& on) { on.Open("Race"); }},
    {"hole", [](const Stage& on) { on.Open("ClearRubbish"); }},
    {"title", [](const Stage& on) { on.Open("Title"); }},
    {"museum", OpenMuseum},
};

/// Bytes that the program holds, its own code included.
double Resident() {
	long pages = 0;
	std::ifstream("/proc/self/statm") >> pages >> pages;
	return double(pages * sysconf(_SC_PAGESIZE));
}

/// With all its samples, which this driver can't keep to itself.
void SavePicture(World& world, const char* file) {
	for (Int2 size : {Size / 2, Size}) { // into something new
		world.Get<Screen>().Resize(size);
		world.Get<Screen>().Pixels();
	}
	world.Get<Screen>().SavePicture(file);
}

void Measure(const char* name, const Stage& on, bool isFight, const char* file) {
	GpuMeter meter;
	meter.countsPixels = true;
	on.world.Get<Renderer>().passes.quality = Quality;
	on.world.Get<Renderer>().passes.mostLines = SettingData::PhoneLines;
	double withoutCard = Resident(), pixels = 0, operations = 0;
	GpuMeter::Figures sum;
	on.world.Get<Screen>().Pixels(); // all that is needed is made now
	meter.Take();
	for (int look = 0; look < Looks; look++) {
		on.world.Get<Renderer>().DrawNow();
		GpuMeter::Figures f = meter.Take();
		sum.calls += f.calls;
		sum.triangles += f.triangles;
		sum.traffic += f.traffic;
		for (auto& [shader, count] : f.pixels) pixels += count, operations += count * OperationsOf(shader);
		if (isFight)
			on.Fight(Pause);
		else
			on.Wait(Pause);
	}
	double all = double(Size.x) * Size.y;
	double computing = operations / Looks / Speed, moving = (sum.traffic / Looks + all * Showing) / Bandwidth;
	std::printf("%-16s %5d %9.0f %8.1f %10.0f %7.0f %6.0f %5.0f %5.0f\n", name, sum.calls / Looks, sum.triangles / Looks / 1000,
	    pixels / all / Looks, operations / all / Looks, sum.traffic / Looks / 1e6, (withoutCard + double(meter.Bytes())) / 1e6,
	    std::min(Rate, 1 / (computing + moving)), std::min(Rate, 1 / std::max(computing, moving)));
	meter.keepsSamples = false;
	if (file) SavePicture(on.world, file);
}
void MeasureScreen(const ScreenCase& screen, const char* file) {
	TempFolder saves;
	Started game(saves, screen.scene, "zh_CN", true);
	game.world.Get<Screen>().Resize(Size);
	Autopilot player(game.world);
	if (!game.Reaches(screen.scene)) return;
	screen.open(game);
	game.Play(1.5f);
	Measure(screen.name, {game.world, player}, false, file);
}
} // namespace

/// Prints what a picture of a scene costs a phone, and how many it would show in a second: when its memory waits for its
/// computing, and when both work at the same time. With a file, a picture goes there. Without a name it lists the scenes, and
/// with "panels" the screens that the tests open. tools/phone prints all of either.
int main(int argc, char** argv) {
	std::string_view wanted = argc > 1 ? argv[1] : "";
	const char* file = argc > 2 ? argv[2] : nullptr;
	bool isKnown = wanted.empty() || wanted == "panels";
	for (auto* screens : {&HomeScreens, &RunScreens})
		for (const ScreenCase& screen : *screens) {
			if (wanted == "panels") std::puts(screen.name);
			if (wanted != screen.name) continue;
			isKnown = true;
			MeasureScreen(screen, file);
		}
	for (auto& [name, enter, isFight] : Scenes) {
		if (wanted.empty()) std::puts(name);
		if (wanted != name) continue;
		isKnown = true;
		World world(TrialOptions("4", true));
		MakeEngineParts(world);
		world.Get<Screen>().Resize(Size);
		world.Get<Renderer>().passes.quality = Quality;
		Autopilot player(world);
		enter({world, player});
		Measure(name, {world, player}, isFight, file);
	}
	if (!isKnown) std::fprintf(stderr, "there is no scene %s\n", argv[1]);
	return isKnown ? 0 : 1;
}
