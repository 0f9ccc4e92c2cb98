#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/panels/RunResultPanel.h"
#include "game/input/JoystickControl.h"
#include "tests/Started.h"
#include "tests/play/Autopilot.h"

namespace {
void Play(World& world, int frames) {
	while (frames--) world.Frame(1 / 60.0f);
}
std::string Result(World& world, const std::string& line) {
	return world.Find<RunResultPanel>()->object->Find("Window/Content/" + line + "/Number")->GetComponent<Text>()->text;
}
} // namespace

TEST(WholeRun, TheAutopilotWinsFiveRoomsAndGoesHome) {
	TempFolder saves;
	Started game(saves, "Endless");
	Autopilot player(game.world);
	ASSERT_EQ(player.PlayRun(), "");
	ASSERT_EQ(player.visits.size(), 5u);
	for (auto& visit : player.visits) EXPECT_TRUE(visit.won) << visit.room;

	Play(game.world, 150);
	ASSERT_TRUE(game.world.Find<RunResultPanel>());
	EXPECT_EQ(Result(game.world, "Rooms"), "5");
	game.Click("Home");
	EXPECT_TRUE(game.Reaches("Mainbase"));
	EXPECT_EQ(game.world.time.scale, 1);
	EXPECT_EQ(game.world.errorCount, 0);
}

TEST(WholeRun, WhoFallsCanBeginAgain) {
	TempFolder saves;
	Started game(saves, "Endless");
	Autopilot player(game.world);
	for (int frame = 0; frame < 600; frame++) Play(game.world, 1), player.Steer();
	DamageInfo blow;
	blow.dmg = 9999;
	for (int second = 0; second < 30 && !game.world.Find<RunResultPanel>(); second++) {
		PlayerContainer::Instance()->ControlledPlayerBase->TakeDamage(blow);
		Play(game.world, 60);
	}
	ASSERT_EQ(GameManager::State(), GameState::Fail);
	EXPECT_EQ(Result(game.world, "Rooms"), "0");

	game.Click("Again");
	ASSERT_TRUE(game.Reaches("Endless"));
	EXPECT_EQ(GameManager::State(), GameState::Prepare);
	EXPECT_EQ(Autopilot(game.world).PlayRun(), "");
}

TEST(WholeRun, TheAutopilotTellsWhatIsWrong) {
	using Spoil = std::function<void(World&, EnemyContainer&)>;
	const std::pair<const char*, Spoil> cases[] = {
	    {"a message", [](World&, EnemyContainer&) { LogError("a message"); }},
	    {"no way leads to",
	        [](World& world, EnemyContainer& room) {
		        Pose behindTheWall{{14, 0, 10}};
		        world.Instantiate("Prefabs/AllItem/Enemy/Enemy_TowerGatling", {room.object, behindTheWall});
	        }},
	    {"it is out of the room",
	        [](World&, EnemyContainer&) {
		        PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition({0, 0, -7});
	        }},
	    {"it gets nowhere", [](World&, EnemyContainer&) { GameManager::Instance()->GamePause(); }},
	};
	for (auto& each : cases) {
		TempFolder saves;
		Started game(saves, "Endless");
		bool spoiled = false;
		std::string fault = Autopilot(game.world).PlayRun([&] {
			if (auto* room = EnemyContainer::Instance(); room && !std::exchange(spoiled, true)) each.second(game.world, *room);
		});
		EXPECT_TRUE(fault.starts_with(each.first)) << each.first << " / " << fault;
	}
}

TEST(WholeRun, TheFirstGuardIsAwakeWhenARunningSlimeReachesHim) {
	TempFolder saves;
	Started game(saves, "Endless");
	Play(game.world, 10);
	QuibPlayer& slime = *PlayerContainer::Instance()->MasterPlayer;
	JoystickControl::Instance()->MoveStart();
	std::vector<EnemyBase*> prey;
	for (int frame = 0; frame < 300 && prey.empty(); frame++) {
		JoystickControl::Instance()->Moving({0.3f, 0.95f});
		Play(game.world, 1);
		if (auto* room = EnemyContainer::Instance()) prey = room->GetAllCanControlEnemy(slime.object, slime.AttachRange);
	}
	ASSERT_FALSE(prey.empty());
	EXPECT_GT(Distance(prey[0]->object->Position(), slime.object->Position()), slime.AttachRange - 1)
	    << "he was deep in the ring and letting go did nothing";
}
