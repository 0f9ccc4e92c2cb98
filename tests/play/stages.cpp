#include <cstdio>
#include <cstdlib>
#include <span>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "tests/play/StageHand.h"

static constexpr uint64_t FirstVeteran = 1000; // seeds above it play with lasting upgrades

static Task TakePictures(World& world, std::string folder) {
	for (int number = 1000;; number++) {
		co_await RealSeconds(3);
		world.Get<Screen>().SavePicture(folder + "/" + std::to_string(number) + ".png");
	}
}

/// "3" is a stage, "3h" its hard form, "3c" the chapter stage of that row. What is shut is opened first.
static std::string PlayNamed(StageHand& hand, const char* name) {
	char* kind = nullptr;
	int stageNo = int(std::strtol(name, &kind, 10));
	MainStageNewData& stages = MainStageNewData::Instance();
	auto entry = stages.GetStageData(*kind == 'c' ? StageControl::Instance()->MaxStageCount : stageNo, *kind == 'h');
	if (!entry.isUnlock || *kind == 'c') {
		std::printf("opened %s\n", name);
		entry.isUnlock = true;
		entry.isClear |= *kind == 'c';
		stages.SaveStageData(entry);
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, stageNo);
		LoadingScene::GotoScene(GameConstant::SCENE_MAINBASE, GameConstant::SCENE_LOADINGSCENE);
		while (LoadingScene::Loading()) World::Current()->Frame(1 / 60.0f);
	}
	return *kind == 'c' ? hand.PlayChapter() : hand.PlayStage(stageNo, *kind == 'h');
}

/// Lets the autopilot play main stages one after the other, each from home to home, and prints how it fared in each room.
/// With a folder in SHOTS, a picture goes there every three seconds.
int main(int argc, char** argv) {
	if (argc < 3) return std::fprintf(stderr, "stagetrial SEED STAGE...    such as: 1001 1 2 3 4 5 6 7 1h 7c\n"), 2;
	const char* shots = std::getenv("SHOTS");
	World::Options options;
	options.assets = {AssetsFolder()};
	options.headless = true;
	options.seed = std::strtoull(argv[1], nullptr, 10);
	options.picture = shots;
	std::setvbuf(stdout, nullptr, _IOLBF, 0);
	World world(WithClocksOfFrames(options));
	MakeEngineParts(world);
	Autopilot player(world);
	if (options.seed > FirstVeteran) player.BecomeVeteran();
	world.LoadScene(GameConstant::SCENE_MAINBASE);
	while (world.ActiveScene() != GameConstant::SCENE_MAINBASE) world.Frame(1 / 60.0f);
	if (shots) world.Run(TakePictures(world, shots));

	StageHand hand(world, player);
	for (int i = 2; i < argc; i++) {
		size_t first = player.visits.size();
		std::string fault = PlayNamed(hand, argv[i]);
		for (auto& v : std::span(player.visits).subspan(first))
			std::printf("%s %-14s %4.0f s %2d bodies %4d damage %d deaths\n", argv[i], v.room.c_str(), double(v.seconds),
			    v.bodies, v.damage, v.deaths);
		if (!fault.empty()) return std::fprintf(stderr, "stage %s: %s\n", argv[i], fault.c_str()), 1;
	}
}
