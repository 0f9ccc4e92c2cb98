#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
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

	CrowdFighter fighter(world, player);
	double begun = 0;
	int wave = 0;
	fighter.afterFrame = [&] {
		if (!begun) begun = world.time.now;
		if (PotatoStageControl::Instance()) wave = std::max(wave, PotatoStageControl::Instance()->Wave);
	};
	std::string fault = fighter.Play(argv[2], LastWave);
	std::printf(
	    "%s %s: wave %d, %s after %.0f s\n", argv[1], argv[2], wave, fighter.hasWon ? "won" : "lost", world.time.now - begun);
	if (!fault.empty()) return std::fprintf(stderr, "%s\n", fault.c_str()), 1;
}
