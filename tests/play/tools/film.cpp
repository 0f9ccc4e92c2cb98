#include <map>

#include "engine/render/Screen.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/Onlooker.h"
#include "tests/play/tools/Trial.h"

namespace {
/// Watches twice a second, and keeps apart what it saw where.
struct Film {
	void AfterFrame() {
		constexpr int FramesOfALook = 30, FramesOfAPicture = 10;
		std::string where = Place();
		if (world.time.frame % FramesOfALook == 0) viewer.Look(), scenes[where].Add(viewer.TakeSeen());
		if (folder.empty() || world.time.frame % FramesOfAPicture || where.find(piece) == where.npos) return;
		std::string number = std::to_string(100000 + world.time.frame / FramesOfAPicture);
		world.Get<Screen>().SavePicture(folder + "/" + where + "-" + number + ".png");
	}

	/// "Garden_Boss" for a zone's boss, "Garden_P3_Square" for a room; else the mode.
	std::string Place() const { return mode == "run" && !player.visits.empty() ? player.visits.back().room : mode; }

	World& world;
	Autopilot& player;
	std::string mode, folder, piece;
	Onlooker viewer{world};
	std::map<std::string, Onlooker::Figures> scenes = {};
};

std::string Play(Film& film) {
	auto afterFrame = [&film] { film.AfterFrame(); };
	if (film.mode == "run") {
		film.world.LoadScene("Endless");
		return film.player.PlayRun(afterFrame);
	}
	constexpr int LastWave = 30;
	CrowdFighter fighter(film.world, film.player);
	fighter.afterFrame = afterFrame;
	return fighter.Play(film.mode, LastWave);
}
} // namespace

/// Films the autopilot's fights at a phone's size. A line for each room has the looks, and what was seen in them: how often the
/// hero was hidden, the enemies, those crowded together and those under the interface, the damage numbers and those that overlap,
/// the picture's part beyond the floor, the names and those under the interface. tools/films sums that up.
/// With a folder, six pictures a second go there, of places with PIECE in their name.
int main(int argc, char** argv) {
	if (argc < 3) return std::fprintf(stderr, "film SEED run|waves|drill|outskirts|city [FOLDER [PIECE]]\n"), 2;
	World world(TrialOptions(argv[1], true));
	MakeEngineParts(world);
	world.Get<Screen>().Resize({1136, 640});
	if (world.options.seed % 4 == 0) DifficultDataControl::SetDifficult(DifficultType::RandomLevel, 2);
	Autopilot player(world);
	if (world.options.seed > FirstVeteran) player.BecomeVeteran();
	Film film{world, player, argv[2], argc > 3 ? argv[3] : "", argc > 4 ? argv[4] : ""};
	std::string fault = Play(film);
	for (auto& [place, f] : film.scenes)
		if (f.looks)
			std::printf("film %s %d %d %d %d %d %d %d %.2f %d %d\n", place.c_str(), f.looks, f.hidden, f.enemies, f.crowded,
			    f.covered, f.numbers, f.blurred, f.beyond, f.names, f.coveredNames);
	if (!fault.empty()) return std::fprintf(stderr, "seed %s: %s\n", argv[1], fault.c_str()), 1;
}
