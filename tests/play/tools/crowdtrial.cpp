#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
#include "game/core/GameConstant.h"
#include "game/data/GameData.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/tools/Trial.h"

static constexpr int LastWave = 60;

/// Lets the autopilot play one of the modes in which crowds come, and prints which wave it reached, or whether it won the battle.
int main(int argc, char** argv) {
	if (argc < 3) return std::fprintf(stderr, "crowdtrial SEED waves|easy|drill|outskirts|city\n"), 2;
	World::Options options = TrialOptions(argv[1]);
	World world(options);
	MakeEngineParts(world);
	Autopilot player(world);
	if (options.seed > FirstVeteran) player.BecomeVeteran();
	for (auto building : {BuilderItemType::BuildingCrazyStage, BuilderItemType::BuildingPotato})
		if (!BuilderDataControl::IsUnlock(building)) BuilderGameData::Instance().Unlock(building);
	GameData::Instance()->UnlockGame(GameConstant::GameType::CrazyStage);
	world.LoadScene(GameConstant::SCENE_MAINBASE);
	while (world.ActiveScene() != GameConstant::SCENE_MAINBASE) world.Frame(1 / 60.0f);

	CrowdFighter fighter(world, player);
	std::string mode = argv[2], fault;
	double begun = 0;
	int wave = 0;
	fighter.afterFrame = [&] {
		if (!begun) begun = world.time.now;
		if (PotatoStageControl::Instance()) wave = std::max(wave, PotatoStageControl::Instance()->Wave);
	};
	if (mode == "waves" || mode == "easy") fault = fighter.SurviveWaves(mode == "easy", LastWave);
	if (mode == "drill") fault = fighter.Drill();
	if (mode == "outskirts") fault = fighter.HoldOutskirts();
	if (mode == "city") fault = fighter.DefendCity();
	std::printf(
	    "%s %s: wave %d, %s after %.0f s\n", argv[1], argv[2], wave, fighter.hasWon ? "won" : "lost", world.time.now - begun);
	if (!fault.empty()) return std::fprintf(stderr, "%s\n", fault.c_str()), 1;
}
