#include <cctype>
#include <map>

#include "engine/render/Screen.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "samples/RoomTour.h"
#include "tests/play/Cleaner.h"
#include "tests/play/CrowdFighter.h"
#include "tests/play/Onlooker.h"
#include "tests/play/Racer.h"
#include "tests/play/StageHand.h"
#include "tests/play/Survivor.h"
#include "tests/play/tools/Trial.h"

using namespace GameConstant;

namespace {
using Scenes = std::map<std::string, Onlooker::Figures>;

/// Plays one fight, watches twice a second, and keeps apart what it saw where.
class Film {
public:
	Film(World::Options options, std::string folder, std::string piece)
	    : folder_(std::move(folder)), piece_(std::move(piece)), world_(std::move(options)) {
		MakeEngineParts(world_);
		world_.Get<Screen>().Resize({1136, 640});
		if (world_.options.seed % 4 == 0) DifficultDataControl::SetDifficult(DifficultType::RandomLevel, 2);
		if (world_.options.seed > FirstVeteran) player_.BecomeVeteran();
		world_.Run(Watch());
	}

	std::string PlayRun() {
		world_.LoadScene("Endless");
		return player_.PlayRun();
	}
	std::string PlayRoom(const std::string& path) {
		world_.LoadScene("samples/rooms"), Settle();
		world_.Find<RoomTour>()->Enter(path), Settle();
		std::string fault = player_.PlayRoom();
		if (!folder_.empty() && fault.empty()) ShowVictory();
		return fault;
	}
	std::string PlayStage(NamedStage stage) {
		mode_ = stage.isChapter ? "chapter" : stage.isHard ? "hard-stage" : "stage";
		GoHome();
		StageHand::Open(stage);
		std::string fault = StageHand(world_, player_).Play(stage);
		return fault == StageHand::Lost ? "" : fault;
	}
	/// From home. False when there is no such game.
	bool PlaySmallGame(const std::string& name, std::string& fault) {
		using enum BuilderItemType;
		auto clean = [this] { return Cleaner(world_, DeviceKind::Gamepad).Play(); };
		struct Game {
			const char *name, *building;
			BuilderItemType key;
			std::function<std::string()> play;
		};
		for (const Game& game : {Game{"arena", "Survive", BuildingSurvive, [this] { return FightForPoints(world_, player_); }},
		         {"race", "Racing", BuildingRacing, [this] { return Racer(world_, DeviceKind::Gamepad).Drive(); }},
		         {"hole", "Push", BuildingPush, clean}, {"robot", "BlackHole", BuildingBlackHole, clean}}) {
			if (game.name != name) continue;
			mode_ = name;
			BuilderGameData::Instance().Unlock(game.key);
			GoHome();
			fault = Villager(world_, player_).Enter(game.building);
			if (fault.empty()) fault = game.play();
			return true;
		}
		return false;
	}
	std::string PlayMode(const std::string& mode) {
		constexpr int LastWave = 30;
		mode_ = mode;
		return CrowdFighter(world_, player_).Play(mode, LastWave);
	}

	Scenes scenes;

private:
	void Settle() {
		for (int frame = 0; frame < 20; frame++) world_.Frame(1 / 60.0f);
	}
	/// The end of a film: the last one falls, "Cleared!" and the reward. It doesn't count, for nobody fights any more.
	void ShowVictory() {
		constexpr int Frames = 240;
		isOver_ = true;
		player_.LetGo();
		for (int frame = 0; frame < Frames; frame++) world_.Frame(1 / 60.0f);
	}
	void GoHome() {
		world_.LoadScene(SCENE_MAINBASE);
		while (world_.ActiveScene() != SCENE_MAINBASE) world_.Frame(1 / 60.0f);
	}
	/// "Garden_Boss" for a zone's boss, "Garden_P3_Square" for a room; else the mode.
	std::string Place() const { return mode_.empty() && !player_.visits.empty() ? player_.visits.back().room : mode_; }

	Task Watch() {
		constexpr int FramesOfALook = 30, FramesOfAPicture = 10;
		for (;; co_await EndOfFrame()) {
			std::string where = Place();
			if (where.empty() || world_.ActiveScene() == SCENE_MAINBASE) continue;
			if (!isOver_ && world_.time.frame % FramesOfALook == 0) viewer_.Look(), scenes[where].Add(viewer_.TakeSeen());
			if (folder_.empty() || world_.time.frame % FramesOfAPicture || where.find(piece_) == where.npos) continue;
			std::string number = std::to_string(100000 + world_.time.frame / FramesOfAPicture);
			world_.Get<Screen>().SavePicture(folder_ + "/" + where + "-" + number + ".png");
		}
	}

	std::string mode_, folder_, piece_;
	bool isOver_ = false;
	World world_;
	Autopilot player_{world_};
	Onlooker viewer_{world_};
};

std::string Play(Film& film, const std::string& place) {
	if (place == "run") return film.PlayRun();
	std::string fault;
	if (film.PlaySmallGame(place, fault)) return fault;
	if (std::isdigit(uint8_t(place[0]))) return film.PlayStage(place.c_str());
	return film.PlayMode(place);
}
} // namespace

/// Films the autopilot's fights at a phone's size: a whole run, a mode, a stage ("3", "3h" for its hard form, "3c" for a
/// chapter), or each room that has PLACE in its path, with a new slime. A line for each room has the looks, and what was seen in
/// them: how often the hero was hidden, the enemies, those crowded together and those under the interface, the damage numbers and
/// those that overlap, the picture's part beyond the floor, the names and those under the interface, and how often the hero stood
/// at the picture's edge or under a button. Further lines tell who hid him, and at how many looks, shared between them; and who
/// stood in whom. tools/films sums that up. With a folder, six pictures a second go there, of places with PIECE in their name.
int main(int argc, char** argv) {
	if (argc < 3)
		return std::fprintf(
		           stderr, "film SEED run|waves|drill|outskirts|city|arena|race|hole|robot|STAGE|PLACE [FOLDER [PIECE]]\n"),
		       2;
	std::string place = argv[2];
	std::vector<std::string> rooms;
	if (std::isupper(uint8_t(place[0])) || place[0] == '_') {
		World world(TrialOptions(argv[1]));
		rooms = RoomTour::Rooms(place);
	}
	bool failed = false;
	auto play = [&](auto fight) {
		Film film(TrialOptions(argv[1], true), argc > 3 ? argv[3] : "", argc > 4 ? argv[4] : "");
		std::string fault = fight(film);
		for (auto& [scene, f] : film.scenes) {
			if (f.looks)
				std::printf("film %s %d %d %d %d %d %d %d %.2f %d %d %d\n", scene.c_str(), f.looks, f.hidden, f.enemies,
				    f.crowded, f.covered, f.numbers, f.blurred, f.Beyond(), f.names, f.coveredNames, f.aside);
			for (auto& [pair, count] : f.crowds) std::printf("crowd %s %d\n", pair.c_str(), count);
			for (auto& [name, part] : f.hiders) std::printf("hider %s %.2f\n", name.c_str(), part);
		}
		if (!fault.empty()) failed = true, std::fprintf(stderr, "seed %s, %s: %s\n", argv[1], place.c_str(), fault.c_str());
	};
	for (const std::string& room : rooms) play([&](Film& film) { return film.PlayRoom(room); });
	if (rooms.empty()) play([&](Film& film) { return Play(film, place); });
	return failed;
}
