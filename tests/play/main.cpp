#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/app/App.h"
#include "engine/render/Screen.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PlayerBase.h"
#include "game/core/GameManager.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "tests/play/Autopilot.h"

/// Lets the autopilot play and tells how it fared: autopilot SCENE SEED SECONDS [PICTURES-FOLDER]
int main(int argc, char** argv) {
	if (argc < 4) return std::fprintf(stderr, "autopilot SCENE SEED SECONDS [FOLDER]\n"), 2;
	World::Options options;
	options.assets = {AssetsFolder()};
	options.headless = true;
	options.seed = std::strtoull(argv[2], nullptr, 10);
	options.picture = argc > 4;
	World world(options);
	MakeEngineParts(world);
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	world.LoadScene(argv[1]);
	Autopilot player(world);
	double end = std::atof(argv[3]), next = 0;
	for (int picture = 0; world.time.realNow < end && player.stuck < 20;) {
		player.Steer();
		world.Frame(1 / 60.0f);
		if (world.time.realNow < next) continue;
		next += 1;
		auto* party = PlayerContainer::Instance();
		auto* room = EnemyContainer::Instance();
		PlayerBase* body = party ? party->ControlledPlayerBase.Get() : nullptr;
		if (options.picture) {
			char name[64];
			std::snprintf(name, sizeof name, "/%03d.png", picture++);
			world.Get<Screen>().SavePicture(argv[4] + std::string(name));
		}
		if (std::getenv("TALK") && body)
			std::printf("%5.1f s  %-12s hp %d/%d  at %.1f %.1f  left %.1f  enemies %zu  state %s\n", world.time.realNow,
			    ToText(body->roleType).c_str(), body->CurrentHp, body->MaxHp, double(body->object->Position().x),
			    double(body->object->Position().z), double(body->LeftAttachDuration), room ? room->aliveEnemyList.size() : 0,
			    ToText(GameManager::State()).c_str());
	}
	std::printf("seed %s: %.0f s, %d rooms won, %d bodies taken, %d deaths, %d errors%s\n", argv[2], world.time.realNow, player.roomsWon,
	    player.swallowed, player.deaths, world.errorCount, player.stuck >= 20 ? ", STUCK" : "");
	return world.errorCount || player.stuck >= 20;
}
