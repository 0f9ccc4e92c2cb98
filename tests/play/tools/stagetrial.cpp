#include <cstdio>
#include <cstdlib>
#include <span>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "game/core/util/Numbers.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/missions/panels/DailyPanel.h"
#include "game/missions/panels/MissionPanel.h"
#include "game/skills/panels/TalentPanel.h"
#include "tests/play/StageHand.h"
#include "tests/play/tools/Trial.h"

static Task TakePictures(World& world, std::string folder) {
	for (int number = 1000;; number++) {
		co_await RealSeconds(3);
		world.Get<Screen>().SavePicture(folder + "/" + std::to_string(number) + ".png");
	}
}

/// From home to home; prints how it fared in each room.
static std::string PlayAndTell(Autopilot& player, NamedStage stage) {
	size_t first = player.visits.size();
	std::string fault = StageHand(*World::Current(), player).Play(stage);
	for (auto& v : std::span(player.visits).subspan(first))
		std::printf("%s %-14s %4.0f s %2d bodies %4d damage %d deaths\n", stage.name, v.room.c_str(), double(v.seconds), v.bodies,
		    v.damage, v.deaths);
	return fault;
}

/// What the stages' progress has opened, as it is found at home.
static std::string OpenAtHome(World& world) {
	const MainStageNewData& stages = MainStageNewData::Instance();
	std::string open = "stage " + std::to_string(stages.GetMaxUnlockStage(false));
	if (int hard = stages.GetMaxUnlockStage(true); hard > 0) open += ", hard " + std::to_string(hard);
	if (world.Find<MissionBtn>()) open += ", missions";
	if (world.Find<DailyBtn>()) open += ", daily";
	if (world.Find<TalentBtnUnlock>()) open += ", talents";
	if (world.Find<MainStageGates>()->object->Find("Chapters")->IsActive()) open += ", chapters";
	return open;
}

/// All stages in a row by a player's means: nothing is opened for it, and after a death it begins the stage anew.
static std::string PlayCareer(Autopilot& player) {
	constexpr int Attempts = 3;
	const struct {
		NamedStage stage;
		const char* opens;
	} steps[] = {
	    {"1", "stage 2, missions, daily"},
	    {"2", "stage 3, missions, daily"},
	    {"3", "stage 4, missions, daily"},
	    {"4", "stage 5, missions, daily, talents"},
	    {"5", "stage 6, missions, daily, talents"},
	    {"6", "stage 7, missions, daily, talents"},
	    {"7", "stage 7, hard 1, missions, daily, talents, chapters"},
	    {"1h", "stage 7, hard 2, missions, daily, talents, chapters"},
	    {"1c", "stage 7, hard 2, missions, daily, talents, chapters"},
	};
	player.revives = false;
	for (auto& [stage, opens] : steps) {
		std::string fault = StageHand::Lost;
		for (int attempt = 0; attempt < Attempts && fault == StageHand::Lost; attempt++) fault = PlayAndTell(player, stage);
		if (!fault.empty()) return FillText("stage {0}: {1}", {stage.name, fault});
		if (std::string open = OpenAtHome(*World::Current()); open != opens)
			return FillText("stage {0} has opened '{1}', not '{2}'", {stage.name, open, opens});
	}
	return "";
}

static std::string PlayNamed(Autopilot& player, std::span<char*> names) {
	for (const char* name : names) {
		StageHand::Open(name);
		if (std::string fault = PlayAndTell(player, name); !fault.empty()) return FillText("stage {0}: {1}", {name, fault});
	}
	return "";
}

/// Lets the autopilot play the named stages, or without names the whole career from the first stage to the chapters.
/// With a folder in SHOTS, a picture goes there every three seconds.
int main(int argc, char** argv) {
	if (argc < 2) return std::fprintf(stderr, "stagetrial SEED [STAGE...]    such as: 1 3 3h 7c\n"), 2;
	const char* shots = std::getenv("SHOTS");
	World::Options options = TrialOptions(argv[1], shots);
	World world(options);
	MakeEngineParts(world);
	Autopilot player(world);
	if (options.seed > FirstVeteran) player.BecomeVeteran();
	world.LoadScene(GameConstant::SCENE_MAINBASE);
	while (world.ActiveScene() != GameConstant::SCENE_MAINBASE) world.Frame(1 / 60.0f);
	if (shots) world.Run(TakePictures(world, shots));

	std::string fault = argc == 2 ? PlayCareer(player) : PlayNamed(player, {argv + 2, argv + argc});
	if (!fault.empty()) return std::fprintf(stderr, "%s\n", fault.c_str()), 1;
}
