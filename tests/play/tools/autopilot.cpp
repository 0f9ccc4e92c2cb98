#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "tests/play/Autopilot.h"
#include "tests/play/Crowding.h"
#include "tests/play/tools/Trial.h"

static void PrintVisit(const Autopilot::Visit& v, const Crowding& screen) {
	std::printf("room %s %.1f %d %d %d %d %d %d %d %d %d\n", v.room.c_str(), double(v.seconds), v.bodies, v.damage, v.deaths,
	    v.shops, v.bought, screen.frames, screen.enemies, screen.lonelyFrames, v.richShops);
	for (auto [role, frames] : screen.byRole) std::printf("seen %s %s %d\n", v.room.c_str(), ToText(role).c_str(), frames);
}

/// Lets the autopilot play one run, and prints what tools/playtest sums up. A line "room" has: name, seconds, bodies,
/// damage taken, deaths, item shops, items bought, frames, enemies on the screen summed over them, frames with one or
/// none, shops in which it could have bought everything.
/// A line "seen" has a room, a role and its part of that sum. The line "run" has the seconds, and the place in
/// the run of the zone of the first death (0: none); then the frames in which the player was in control, how many of them
/// took over 2 ms, and the slowest. Every fourth seed chooses the zones by chance, so that all are seen.
/// A line "frame" has the seed, the number and the ms of such a frame that took over 1 ms: see tools/slowframes.
/// With a folder, a picture goes there every two seconds.
int main(int argc, char** argv) {
	if (argc < 2) return std::fprintf(stderr, "autopilot SEED [PICTURE-FOLDER]\n"), 2;
	World::Options options = TrialOptions(argv[1], argc > 2);
	World world(options);
	MakeEngineParts(world);
	if (options.seed % 4 == 0) DifficultDataControl::SetDifficult(DifficultType::RandomLevel, 2);
	Autopilot player(world);
	if (options.seed > FirstVeteran) player.BecomeVeteran();
	world.LoadScene("Endless");

	std::vector<Crowding> screens; // of each visit
	int zoneOfFirstDeath = 0;
	std::string fault = player.PlayRun([&] {
		screens.resize(player.visits.size());
		if (!screens.empty()) screens.back().Count(world);
		if (!zoneOfFirstDeath && !screens.empty() && player.visits.back().deaths)
			zoneOfFirstDeath = EndlessStageControl::Instance()->CurrentZone;
		if (options.picture && world.time.frame % 120 == 0)
			world.Get<Screen>().SavePicture(argv[2] + ("/" + std::to_string(1000 + world.time.frame / 60)) + ".png");
	});
	for (size_t i = 0; i < screens.size(); i++)
		if (player.visits[i].won) PrintVisit(player.visits[i], screens[i]);
	auto& work = player.frameWork;
	for (size_t i = 0; i < work.size(); i++)
		if (work[i] > 1) std::printf("frame %s %zu %.2f\n", argv[1], i, double(work[i]));
	std::printf("run %.0f %d %zu %td %.2f\n", world.time.realNow, zoneOfFirstDeath, work.size(),
	    std::ranges::count_if(work, [](float ms) { return ms > 2; }), work.empty() ? 0 : double(std::ranges::max(work)));
	if (!fault.empty()) std::fprintf(stderr, "seed %s, after %.0f s: %s\n", argv[1], world.time.realNow, fault.c_str());
	return !fault.empty();
}
