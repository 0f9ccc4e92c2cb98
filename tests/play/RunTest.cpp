#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/hud/ControlPanel.h"
#include "tests/Started.h"
#include "tests/play/Autopilot.h"

TEST(WholeRun, TheAutopilotWinsAZoneAndFliesOn) {
	TempFolder saves;
	Started game(saves, "Endless");
	Autopilot player(game.world);
	ASSERT_EQ(player.PlayUntil([] { return EndlessStageControl::Instance()->CurrentZone == 2; }), "");
	EXPECT_GE(player.visits.size(), 11u);
	EXPECT_NE(player.visits.back().room.find("Boss"), std::string::npos);
	EXPECT_FALSE(TheRun().ItemDicts.empty());
}

TEST(WholeRun, TheAutopilotGetsUpAgainWalksWhereItIsSentAndTapsOnlyWhatShows) {
	TempFolder saves;
	Started game(saves, "Endless");
	Autopilot player(game.world);
	ASSERT_EQ(player.PlayUntil([&] { return !player.visits.empty() && player.visits[0].seconds > 5; }), "");
	PlayerContainer::Instance()->ControlledPlayerBase->TakeDamage({.dmg = 9999});
	ASSERT_EQ(player.PlayRoom(), "");
	EXPECT_EQ(player.visits[0].deaths, 1);

	Vec3 place{-3, 0, 5};
	ASSERT_EQ(player.WalkTo(place), "");
	EXPECT_LT(Distance(PlayerContainer::Instance()->ControlledPlayerTrans()->Position(), place), 1);

	EXPECT_FALSE(player.Tap("Bar/Revive"));
	ASSERT_TRUE(player.Tap("Pause"));
	game.Play(0.5f);
	EXPECT_TRUE(GameManager::IsGamePause());
	EXPECT_FALSE(player.Tap(ControlPanel::Instance()->object->Find("Body/Leave")));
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
	        [](World&, EnemyContainer&) { PlayerContainer::Instance()->ControlledPlayerTrans()->SetPosition({0, 0, -7}); }},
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
