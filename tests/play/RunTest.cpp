/*
 * Lets the autopilot play runs from a fresh save and checks what it did. Its playing and walking
 * methods return an empty text when all went well and else the fault, so each step is asserted
 * before the next builds on it. One test draws pictures on the way, to learn when shaders are
 * linked; the last one spoils a room on purpose and expects the fitting fault.
 */
#include <set>

#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/hud/ControlPanel.h"
#include "tests/Started.h"
#include "tests/play/Autopilot.h"
#include "tests/play/GpuMeter.h"

TEST(WholeRun, TheAutopilotWinsAZoneAndFliesOn) {
	TempFolder saves;
	Started game(saves, "Endless");
	Autopilot player(game.world);
	ASSERT_EQ(player.PlayUntil([] { return EndlessStageControl::Instance()->CurrentZone == 2; }), "");
	EXPECT_GE(player.visits.size(), 11u);
	// The check comes as soon as the zone turns to 2, so the boss's room must still be the last of
	// the visits.
	EXPECT_NE(player.visits.back().room.find("Boss"), std::string::npos);
	EXPECT_FALSE(TheRun().ItemDicts.empty());
}

/// From the title by way of home into the first rooms.
TEST(WholeRun, NoShaderIsMadeWhileThePlayerIsInControl) {
	constexpr int FramesOfAPicture = 6;
	TempFolder saves;
	// Made before the game, so that it is there while the game starts.
	GpuMeter meter;
	Started game(saves, "Title", "en", true);
	World& world = game.world;
	world.Get<Screen>().Resize({192, 108});
	GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
	std::set<std::string> late;
	int pictures = 0;
	auto look = [&] {
		if (world.time.frame % FramesOfAPicture) return;
		auto* party = PlayerContainer::Instance();
		bool inControl = GameManager::IsRunning() && !GameManager::IsStageLoading() && !LoadingScene::Loading() && party &&
		    party->ControlledPlayerBase && !party->ControlledPlayerBase->IsScaleHide; // no rocket carries him
		// The first `Take` drops what was linked since the last picture, the second tells what
		// this one linked. Pictures out of control are drawn as well: what they link is in time.
		meter.Take();
		world.Get<Renderer>().DrawNow();
		pictures += inControl;
		for (const std::string& shader : meter.Take().linked)
			if (inControl) late.insert(world.ActiveScene() + ": " + shader.substr(0, shader.find("\nuniform"))); // its switches
	};
	Autopilot player(world);
	auto reach = [&](const char* scene) {
		return player.PlayUntil([&] { return world.ActiveScene() == scene && !LoadingScene::Loading(); }, look);
	};
	ASSERT_EQ(reach("Title"), "");
	game.Click("Start");
	ASSERT_EQ(reach("Mainbase"), "");
	game.Play(0.1f);
	ASSERT_EQ(player.WalkTo(world.FindObject("MainBase/Buildings/Rocket/Built/Circle")->Position(), look), "");
	// The condition acts too: it taps Launch again until the tap takes or the scene has changed.
	ASSERT_EQ(player.PlayUntil([&] { return player.Tap("Launch") || world.ActiveScene() != "Mainbase"; }, look), "");
	ASSERT_EQ(reach("Endless"), "");
	ASSERT_EQ(player.PlayUntil([&] { return player.visits.size() > 3; }, look), "");
	// More than 100 pictures are some 600 frames in control; without them an empty `late` would
	// mean nothing.
	EXPECT_GT(pictures, 100);
	EXPECT_EQ(late, std::set<std::string>());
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
	// For 0.1 s the interface takes no taps; after 0.2 s the same one has to work.
	game.world.Get<UiSystem>().Rest(0.1f);
	EXPECT_FALSE(player.Tap("Pause"));
	game.Play(0.2f);
	ASSERT_TRUE(player.Tap("Pause"));
	game.Play(0.5f);
	EXPECT_TRUE(GameManager::IsGamePause());
	// Named by object instead of path, a button that doesn't show must be refused as well.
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
			// Spoils once, and not before there is a room: `&&` skips the exchange until then.
			if (auto* room = EnemyContainer::Instance(); room && !std::exchange(spoiled, true)) each.second(game.world, *room);
		});
		// Only the opening words are compared, as details may follow them; an empty fault fails.
		EXPECT_TRUE(fault.starts_with(each.first)) << each.first << " / " << fault;
	}
}
