/*
 * Plays rooms one after the other without a person and prints a row of figures for each that had
 * enemies, then a row for them all. Each room gets a world of its own, is entered through the tour
 * in the sample scene and is fought by the autopilot, whose callback counts the crowd meanwhile.
 * Counts and visits go into two sums, one for the room and one for the last row.
 */
#include <cstdio>
#include <cstdlib>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "samples/RoomTour.h"
#include "tests/play/Autopilot.h"
#include "tests/play/Crowding.h"
#include "tests/play/tools/Trial.h"

namespace {
/// Sums over the rooms that were fought.
struct Figures {
	int rooms = 0, bodies = 0, damage = 0;
	float seconds = 0;
	Crowding crowding;
};

void Print(const std::string& name, const Figures& sum) {
	const Crowding& screen = sum.crowding;
	auto commonest = std::ranges::max_element(screen.byRole, {}, [](auto& role) { return role.second; });
	if (commonest == screen.byRole.end()) return; // a rest room
	// Seconds and damage are averages per room, while bodies go by the minute: 5 in 20 s print as
	// 15.0. Whole numbers are cut, not rounded, so 50 damage over 3 rooms prints as 16.
	std::printf("%-28s %5.0f %7d %13.1f %10.1f %9d%% %9d%% %s\n", name.c_str(), double(sum.seconds) / sum.rooms,
	    sum.damage / sum.rooms, 60.0 * sum.bodies / double(sum.seconds), double(screen.enemies) / screen.frames,
	    100 * screen.lonelyFrames / screen.frames, 100 * commonest->second / screen.enemies, ToText(commonest->first).c_str());
	std::fflush(stdout);
}

// The list is returned by value and this world ends with the call, before main builds its first
// one.
std::vector<std::string> RoomsLike(const char* piece, const World::Options& options) {
	World world(options);
	return RoomTour::Rooms(piece);
}
} // namespace

/// Lets the autopilot fight each room that has PIECE in its path, with a new slime each time, and prints how it went.
/// With a folder, a picture of each fight goes there.
int main(int argc, char** argv) {
	constexpr int PictureFrame = 420;
	if (argc < 3) return std::fprintf(stderr, "roomtrial SEED PIECE [PICTURE-FOLDER]\n"), 2;
	World::Options options = TrialOptions(argv[1], argc > 3);

	std::printf("%-28s %5s %7s %13s %10s %10s %10s\n", "room", "s", "damage", "swallows/min", "on screen", "0 or 1", "commonest");
	Figures all;
	bool failed = false;
	for (const std::string& path : RoomsLike(argv[2], options)) {
		World world(options);
		MakeEngineParts(world);
		auto settle = [&] {
			for (int frame = 0; frame < 20; frame++) world.Frame(1 / 60.0f);
		};
		world.LoadScene("samples/rooms"), settle();
		world.Find<RoomTour>()->Enter(path), settle();
		std::string name = path.substr(path.rfind('/') + 1);
		Figures one;
		Autopilot player(world);
		std::string fault = player.PlayRoom([&] {
			one.crowding.Count(world), all.crowding.Count(world);
			if (options.picture && one.crowding.frames == PictureFrame)
				world.Get<Screen>().SavePicture(argv[3] + ("/" + name) + ".png");
		});
		// A fault doesn't end the trial: the other rooms are still played, and the exit code tells
		// of it.
		if (!fault.empty()) failed = true, std::fprintf(stderr, "%s: %s\n", name.c_str(), fault.c_str());
		if (player.visits.empty()) continue;
		const Autopilot::Visit& visit = player.visits.back();
		for (Figures* sum : {&one, &all})
			sum->rooms++, sum->bodies += visit.bodies, sum->damage += visit.damage, sum->seconds += visit.seconds;
		Print(name, one);
	}
	Print(std::string("all of ") + argv[2], all);
	return failed;
}
