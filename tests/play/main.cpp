#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "tests/play/Autopilot.h"

/// Lets the autopilot play one run, and prints a line for each room: name, seconds, bodies, damage taken, deaths,
/// item shops, items bought.
/// With a folder, a picture goes there every two seconds. tools/playtest plays many runs and sums them up.
int main(int argc, char** argv) {
	if (argc < 2) return std::fprintf(stderr, "autopilot SEED [PICTURE-FOLDER]\n"), 2;
	World::Options options;
	options.assets = {AssetsFolder()};
	options.headless = true;
	options.seed = std::strtoull(argv[1], nullptr, 10);
	options.picture = argc > 2;
	World world(options);
	MakeEngineParts(world);
	world.LoadScene("Endless");

	Autopilot player(world);
	std::string fault = player.PlayRun([&] {
		if (options.picture && world.time.frame % 120 == 0)
			world.Get<Screen>().SavePicture(argv[2] + ("/" + std::to_string(1000 + world.time.frame / 60)) + ".png");
	});
	for (const Autopilot::Visit& v : player.visits)
		if (v.won)
			std::printf(
			    "%s %.1f %d %d %d %d %d\n", v.room.c_str(), double(v.seconds), v.bodies, v.damage, v.deaths, v.shops, v.bought);
	if (!fault.empty()) std::fprintf(stderr, "seed %s, after %.0f s: %s\n", argv[1], world.time.realNow, fault.c_str());
	return !fault.empty();
}
