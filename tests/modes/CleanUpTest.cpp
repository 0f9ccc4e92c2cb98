/*
 * Plays the two clean-up games, the hole of ClearRubbish and the robot of PushRubbish, both as
 * modes of their own and as rooms within a main stage. Yard starts one of the scenes at a chosen
 * level and steers it by gamepad; Cleaner plays a whole field by itself. The cases cover scoring,
 * chests, the clock, stuns and falls, then the way in from the main base and back. For the rooms,
 * EnterCleanUpRoom leads a main stage to the point where the party is gone, and the cases check
 * that it comes back or that the stage goes on.
 */
#include "engine/physics/Body.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/input/JoystickControl.h"
#include "game/modes/cleanup/CleanActors.h"
#include "game/modes/cleanup/CleanField.h"
#include "game/modes/cleanup/CleanPanels.h"
#include "game/modes/race/RaceScore.h"
#include "game/ui/hud/DashButton.h"
#include "tests/Started.h"
#include "tests/play/ChestClaim.h"
#include "tests/play/Cleaner.h"
#include "tests/play/Villager.h"

using GameConstant::ResType;

namespace {
/// The scene of a clean-up at some level, before the first press.
struct Yard {
	// Both level keys are written, so the caller needn't know which one the scene reads. It
	// happens before the first half second is played.
	explicit Yard(const char* scene, int level = 1) : game(saves, scene) {
		for (const char* key : {"CleanStageLevelClean", "CleanStageLevelSweeping"}) GamePlayerPrefs::SetInt(key, level);
		game.Play(0.5f);
	}
	// Each case that uses a Yard thereby also checks that nothing was logged as an error.
	~Yard() { EXPECT_EQ(game.world.errors, std::vector<std::string>()); }

	PlayerClearRubbish& Player() { return *game.world.Find<PlayerClearRubbish>(); }
	SceneObject* Put(const std::string& thing, Vec3 at) {
		SceneObject* piece = game.world.Instantiate("Prefabs/CleanStage/Things/" + thing, {nullptr, Pose{at}});
		piece->SetName(thing);
		return piece;
	}
	// Holds a direction, lets go and plays 0.04 s more, so that the game has seen the release
	// before the next check. The robot's shove depends on that release.
	void Steer(Vec3 way, float seconds) {
		hand.Hold(way);
		game.Play(seconds);
		hand.Hold(Vec3(0));
		game.Play(0.04f);
	}
	// StageCount runs down from StageMaxCount, so the score is what has gone from it.
	static int Score() { return CleanStageManager::Instance()->StageMaxCount - CleanStageManager::Instance()->StageCount; }

	TempFolder saves;
	// Built after the saves it uses and before the hand that steers its world; the order of these
	// members matters.
	Started game;
	Cleaner hand{game.world, DeviceKind::Gamepad};
};
} // namespace

TEST(CleanUp, OnEachFieldTheLastChestCanBeReached) {
	std::vector<DeviceKind> devices{DeviceKind::Gamepad, DeviceKind::Touchscreen, DeviceKind::Keyboard};
	std::set<std::string> fields;
	// The Yard on the left of the comma is there only to start a game before the table is asked
	// for.
	for (auto& row : (Yard("ClearRubbish"), CleanStageTemplate::Lis())) {
		// Several rows can share a field; the first row of each is played and the others are
		// skipped.
		if (!fields.insert(row->templateName).second) continue;
		SCOPED_TRACE(row->key);
		// Another device for each field: the first is played by touch, the second by keyboard, the
		// third by gamepad, and so on.
		std::rotate(devices.begin(), devices.begin() + 1, devices.end());
		// The row's key names both the scene and the level. The number starts at the first digit
		// that isn't zero, so a key ending in 010 gives level 10; a key without such a digit would
		// throw.
		Yard yard(row->key.starts_with("Clean") ? "ClearRubbish" : "PushRubbish",
		    std::stoi(row->key.substr(row->key.find_first_of("123456789"))));
		ASSERT_EQ(Cleaner(yard.game.world, devices[0]).Play(), "");
		EXPECT_EQ(GameManager::State(), GameState::Success) << Yard::Score();
	}
}

TEST(CleanUp, TheTimeRunsFromTheFirstPressAndIdlingEarnsNoChest) {
	for (auto [scene, seconds] : {std::pair{"ClearRubbish", 75}, {"PushRubbish", 60}}) {
		Yard yard(scene);
		// Three seconds without a press must leave the full time on the clock.
		yard.game.Play(3);
		EXPECT_TRUE(yard.game.Shows(std::to_string(seconds) + "s"));
		// The press starts the clock. The finger then rests in the middle, so nothing is steered.
		yard.game.world.Get<Input>().TouchDown(0, Vec2(yard.game.world.options.screen) / 2.0f);
		yard.game.Play(float(seconds) + 0.8f);
		EXPECT_TRUE(GameManager::IsPlaying());
		yard.game.Play(5);
		EXPECT_EQ(GameManager::State(), GameState::Fail);
		EXPECT_TRUE(yard.game.Shows("Time's up!"));
		EXPECT_FALSE(yard.game.Shows("double reward")) << "twice nothing is not worth an advert";
		EXPECT_EQ(yard.game.world.Find<ChestBarPanel>()->Reward(), 0);
	}
}

TEST(CleanUp, NoLaterFieldGivesAChestToWhoLetsGoAtOnce) {
	for (const char* scene : {"ClearRubbish", "PushRubbish"})
		for (int level : {2, 3}) {
			Yard yard(scene, level);
			yard.Steer(Forward, 0.1f);
			// Long enough for the time to run out on both scenes; the short push at the start is
			// all the player does.
			yard.game.Play(82);
			EXPECT_EQ(GameManager::State(), GameState::Fail);
			EXPECT_EQ(yard.game.world.Find<ChestBarPanel>()->Reward(), 0) << scene << level;
		}
}

TEST(CleanUp, BeyondTheTableAnyFieldOfTheKindPaysItsLastChests) {
	Yard yard("ClearRubbish", 500);
	EXPECT_TRUE(yard.game.world.Find<Ring>());
	auto rows = CleanStageTemplate::Lis();
	// Works on a copy of the list, so the table itself keeps its rows.
	std::erase_if(rows, [](auto& row) { return !row->key.starts_with("Clean"); });
	EXPECT_EQ(CleanStageManager::Instance()->CurrentStageConfig, rows.back());
}

TEST(CleanUp, RubbishThatTheHoleIsNotUnderLiesStill) {
	Yard yard("ClearRubbish");
	// She runs about by herself and could knock pieces over, which would spoil the comparison
	// below.
	yard.game.world.Destroy(yard.game.world.Find<CleanGirl>()->object);
	yard.game.Play(3);
	std::vector<std::pair<Ref<Rubbish>, Vec3>> far;
	for (Rubbish* piece : yard.game.world.FindAll<Rubbish>())
		if (Vec3 at = piece->object->Position(); at.z > -12) far.emplace_back(piece, at);
	// Without this the loop at the end could pass with hardly a piece to look at.
	ASSERT_GT(far.size(), 100u);
	// Right, left, left, right: the hole sweeps both sides and ends about where it began.
	for (float side : {1, -1, -1, 1}) yard.Steer(Right * side, 0.8f);
	EXPECT_GT(Yard::Score(), 10) << "sleepers fall too";
	for (auto& [piece, at] : far) {
		EXPECT_TRUE(piece->rig->IsSleeping()) << piece->object->Name();
		EXPECT_LT(Distance(piece->object->Position(), at), 0.001f) << piece->object->Name();
	}
}

TEST(CleanUp, WhatFitsScoresOnceAndChestsWidenTheHole) {
	Yard yard("ClearRubbish");
	// A touch of the stick, just to start the game.
	yard.Steer(Right, 0.04f);
	Vec3 hole = yard.Player().object->Position();
	Ref<SceneObject> can = yard.Put("Can", hole);
	yard.game.Play(1);
	EXPECT_EQ(Yard::Score(), 2);
	// The can still exists after it has scored. Put back above the hole it falls a second time and
	// must not count again.
	can->SetPosition(hole + Up);
	yard.Put("Car", hole);
	yard.game.Play(3);
	EXPECT_EQ(Yard::Score(), 2) << "the can has counted, and the car is too large";
	EXPECT_FALSE(can);
	// A can worth 300 reaches the chests that widen the hole without clearing half the field.
	yard.Put("Can", hole - Up * 3.0f)->GetComponent<RaceScore>()->Score = 300;
	yard.game.Play(3);
	EXPECT_FLOAT_EQ(yard.game.world.Find<Ring>()->innerRadius, 2.5f);
	// 2 + 300 are 302, so at least 12 more must come from other pieces.
	EXPECT_GE(Yard::Score(), 314);
}

TEST(CleanUp, ASecondBombStunsAnew) {
	Yard yard("ClearRubbish");
	Vec3 start = yard.Player().object->Position();
	// Each round takes 0.06 + 0.7 + 0.04 = 0.8 s, and the stick is held to the right for most of
	// it. If the second bomb didn't stun anew, the hole would get away from the start in the
	// second round.
	for (int bomb = 0; bomb < 2; bomb++) {
		yard.Put("Bomm", start - Up * 12.0f);
		yard.game.Play(0.06f);
		yard.Steer(Right, 0.7f);
	}
	EXPECT_LT(Distance(yard.Player().object->Position(), start), 0.01f);
	yard.Steer(Right, 0.6f);
	EXPECT_GT(yard.Player().object->Position().x, 1);
}

TEST(CleanUp, TheGirlRunsFromTheHoleAndFallsOnlyAfterAWhileAboveIt) {
	Yard yard("ClearRubbish");
	Ref<CleanGirl> girl = yard.game.world.Find<CleanGirl>();
	Vec3 hole = yard.Player().object->Position();
	yard.Steer(Right, 0.02f);
	yard.game.Play(0.6f);
	EXPECT_GT(Distance(girl->object->Position(), hole), 4.5f);
	for (bool falls : {false, true}) {
		// She is put back at every step because she would run off. 20 steps of 0.02 s are 0.4 s:
		// too short to fall in the first round, long enough by the end of the second, at 0.8 s.
		for (int step = 0; step < 20; step++) girl->object->SetPosition(hole), yard.game.Play(0.02f);
		EXPECT_EQ(girl->IsDead(), falls);
	}
	yard.game.Play(1);
	EXPECT_GE(Yard::Score(), 10);
}

TEST(CleanUp, TheRobotShovesWhenLetGoAndComesBackAfterAFall) {
	Yard yard("PushRubbish");
	Vec3 start = yard.Player().object->Position();
	SceneObject* parcel = yard.Put("Parcel", start + Forward * 2.0f);
	// Press and release: the release sets off the shove, and the steering to the right that
	// follows comes while it lasts.
	yard.Steer(Forward, 0.04f);
	yard.Steer(Right, 0.4f);
	EXPECT_GT(parcel->Position().z, start.z + 5);
	EXPECT_NEAR(yard.Player().object->Position().x, start.x, 0.05f) << "it doesn't drive while it shoves";
	yard.game.Play(1);
	// Backwards until it drops off the field.
	yard.Steer(-Forward, 2.4f);
	EXPECT_TRUE(yard.Player().IsDie);
	yard.game.Play(1.6f);
	// It is back at its start without any input, and the lines below check that it can be steered
	// again.
	EXPECT_LT(Distance(yard.Player().object->Position(), start), 0.1f);
	yard.Steer(Forward, 0.3f);
	EXPECT_GT(yard.Player().object->Position().z, start.z + 1);
}

TEST(CleanUp, BothAreEnteredFromHomeAndPayAndBookThere) {
	TempFolder saves;
	Started game(saves);
	ASSERT_TRUE(game.Reaches("Title"));
	GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
	for (auto building : {BuilderItemType::BuildingPush, BuilderItemType::BuildingBlackHole})
		BuilderGameData::Instance().Unlock(building);
	LoadingScene::GotoScene("Mainbase", "LoadingScene");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	Autopilot pilot(game.world);
	Villager villager(game.world, pilot);
	// Push books under Clean and BlackHole under Sweeping, so the saved keys don't follow the
	// names of the buildings. The first name is a std::string so that it can be joined to the
	// literals below.
	for (auto [place, mode, diamonds] : {std::tuple{"Push", std::string("Clean"), 170}, {"BlackHole", "Sweeping", 110}}) {
		// Read anew in each round, as the first game's pay is already in it in the second.
		int before = GameData::Instance()->GetResourceByType(ResType::Diamond);
		ASSERT_EQ(villager.Enter(place), "");
		ASSERT_EQ(Cleaner(game.world, DeviceKind::Touchscreen).Play(), "");
		ASSERT_EQ(ClaimChests(game.world, pilot, true), "");
		EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Diamond), before + 2 * diamonds);
		EXPECT_EQ(GamePlayerPrefs::GetInt("Finish_" + mode), 1);
		EXPECT_EQ(GamePlayerPrefs::GetInt("CleanStageLevel" + mode), 2);
	}
}

/// Leads a main stage on into its clean-up room, until the party has stepped aside.
static Ref<CleanStageGenerator> EnterCleanUpRoom(Started& game, Autopilot& pilot, int stageNo) {
	MainStageNewManager::Instance()->ChooseStage(stageNo, false);
	game.Play(6);
	// The stage's next part is replaced by the clean-up room alone, so LoadNextPart can't choose
	// another one.
	StageControl::Instance()->LevelParts.front().levelPartNames = {"4_CleanUp"};
	MainStageNewManager::Instance()->LoadNextPart();
	EXPECT_EQ(pilot.PlayUntil([&] { return !game.world.Find<PlayerContainer>(); }), "");
	return game.world.Find<CleanStageGenerator>();
}

TEST(CleanUp, TheHolesRoomPaysGoldEndsOnceAndHandsBackToTheParty) {
	TempFolder saves;
	Started game(saves, "MainStageNewScene");
	Autopilot pilot(game.world);
	Ref<CleanStageGenerator> room = EnterCleanUpRoom(game, pilot, 2);
	auto gold = [] { return GameData::Instance()->GetTempResByType(ResType::Gold); };
	int before = gold(), ends = 0;
	EXPECT_FALSE(game.world.Find<DashButton>()) << "a hole can't dash";
	Ref<CleansweepingTitlePanel> countdown = game.world.Find<CleansweepingTitlePanel>();
	room->ED_OnTimeOver.Add([&] {
		// Calls the countdown's end from within the room's own end. Counting up before the call
		// keeps a second end from calling it again without limit; the count must stay at 1.
		if (ends++ == 0) countdown->ED_OnTimeOver(false); // the time runs out in the same frame
	});
	ASSERT_EQ(pilot.PlayUntil([&] { return room->IsOver(); }), "");
	EXPECT_EQ(ends, 1);
	EXPECT_EQ(gold() - before, 300);
	EXPECT_TRUE(game.world.Find<PlayerContainer>() && GameManager::IsPlaying());
	EXPECT_TRUE(game.world.Find<DashButton>());
	// The countdown is destroyed with the game, while the room itself stays until the portal is
	// taken.
	EXPECT_FALSE(countdown);
	EXPECT_EQ(pilot.PlayUntil([&] { return !room; }), "") << "the portal leads on";
}

TEST(CleanUp, TheRobotsRoomLeadsOnAlsoWhenItEndsWithTheRobotInTheWater) {
	for (bool falls : {false, true}) {
		TempFolder saves;
		Started game(saves, "MainStageNewScene");
		Autopilot pilot(game.world);
		Ref<CleanStageGenerator> room = EnterCleanUpRoom(game, pilot, 3);
		if (falls) {
			// Below the ground and outside the field, so the time runs out during the robot's
			// fall.
			game.world.Find<PlayerClearRubbish>()->object->SetPosition({14, -1, 9});
			game.Play(0.2f);
			game.world.Find<CleansweepingTitlePanel>()->ED_OnTimeOver(false);
			game.Play(0.2f);
			EXPECT_TRUE(game.world.Find<JoystickControl>());
		}
		EXPECT_EQ(pilot.PlayUntil([&] { return !room; }), "");
	}
}

TEST(CleanUp, ARoomCanBePausedAndLeftWhileThePartyIsAway) {
	TempFolder saves;
	Started game(saves, "MainStageNewScene");
	Autopilot pilot(game.world);
	ASSERT_TRUE(EnterCleanUpRoom(game, pilot, 2));
	// Each key is held and released for 0.6 s. The first two must do no harm without a party, and
	// after Escape the game has to be paused.
	for (const char* key : {"Space", "LeftShift", "Escape"}) {
		game.world.Get<Input>().PressKey(key);
		game.Play(0.6f);
		game.world.Get<Input>().ReleaseKey(key);
		game.Play(0.6f);
	}
	ASSERT_TRUE(GameManager::IsGamePause());
	for (const char* button : {"Tabs/Option", "Options/Home", "OK"}) {
		ASSERT_TRUE(pilot.Tap(button)) << button;
		game.Play(0.7f);
	}
	EXPECT_TRUE(game.Reaches("Mainbase"));
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}
