/*
 * Drives the race scene from the pit to the finish and checks the tracks, the chests and the car's
 * own rules. Pit starts a race at a chosen level; OnEmptyRoad clears the road and brings the car
 * to full speed, and PutAhead then places single things before it. The score is read from
 * RaceStageManager, so the cases on one road compare it with its value before each thing. The
 * first half is about whole races, the RaceCar cases about combos, hits, boosts, jumps, steering
 * and the turret.
 */
#include "engine/render/Particles.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/modes/RacePlayer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/modes/AdEnemies.h"
#include "game/modes/race/RaceStage.h"
#include "tests/Started.h"
#include "tests/play/Racer.h"

using StrikeType = RacePlayer::StrikeType;

namespace {
/// The scene of a race at some level, with the slime still in the pit.
struct Pit {
	explicit Pit(int level = 1) {
		// Written before the first half second is played, so that the stage is set up for this
		// level.
		GamePlayerPrefs::SetInt("RaceStageLevel", level);
		game.Play(0.5f);
	}
	~Pit() { EXPECT_EQ(game.world.errors, std::vector<std::string>()); }

	/// At full speed on a road without anything on it.
	RacePlayer& OnEmptyRoad() {
		for (SceneObject* stretch : game.world.FindObject("Level")->FindDeep("Run")->Find("Enemies")->Children())
			game.world.Destroy(stretch);
		EXPECT_EQ(Racer(game.world, DeviceKind::Keyboard).GetIn(), "");
		game.Play(4);
		return *PlayerContainer::Steered()->GetComponent<RacePlayer>();
	}
	SceneObject* PutAhead(const std::string& thing, Vec3 way) {
		// The place is counted from the steered car at this moment, so a moving car meets things
		// placed later farther down the road.
		return game.world.Instantiate("Prefabs/RaceStage/Things/" + thing,
		    {EnemyContainer::Instance()->object, Pose{PlayerContainer::Steered()->Position() + way}});
	}
	static int Score() { return RaceStageManager::Instance()->StageScore; }

	TempFolder saves;
	Started game{saves, "Race"};
};
} // namespace

TEST(Race, OnEachTrackIdlingEarnsNoChestAndDrivingWellTheLast) {
	std::map<std::string, std::pair<int, int>> tracks; // their easiest and hardest level
	for (auto& row : (Pit(), RaceStageTemplate::Lis())) {
		int level = std::stoi(row->key);
		// The first row of a track sets both levels and each later one moves the second. With rows
		// in rising order, levels 1, 4 and 7 of one track give 1 and 7.
		tracks.try_emplace(row->templateName, level, level).first->second.second = level;
	}
	std::vector<DeviceKind> devices{DeviceKind::Gamepad, DeviceKind::Touchscreen, DeviceKind::Keyboard};
	for (auto& [track, levels] : tracks) {
		std::rotate(devices.begin(), devices.begin() + 1, devices.end());
		for (bool steers : {false, true}) {
			SCOPED_TRACE(track);
			// The harder claim each time: driving well must reach the full score on the hardest
			// level, and idling must stay under a quarter of it even on the easiest.
			Pit pit(steers ? levels.second : levels.first);
			Racer racer(pit.game.world, devices[0]);
			racer.steers = steers;
			ASSERT_EQ(racer.Drive(), "");
			int goal = RaceStageManager::Instance()->StageMaxScore;
			EXPECT_TRUE(steers ? Pit::Score() >= goal : Pit::Score() < goal / 4) << Pit::Score() << " of " << goal;
			EXPECT_EQ(GameManager::State(), GameState::Success);
			EXPECT_LT(PlayerContainer::Steered()->GetComponent<RacePlayer>()->Speed(), 0.1f) << "it has rolled out";
		}
	}
}

TEST(Race, IsThePlayersFromTheFinishLineOn) {
	Pit pit;
	RacePlayer& car = pit.OnEmptyRoad();
	// At most 90 s, so a car that never arrives fails the test instead of hanging it.
	for (int tries = 0; tries < 900 && !car.b_GameEnd; tries++) pit.game.Play(0.1f);
	ASSERT_TRUE(car.b_GameEnd && GameManager::IsPlaying());
	// The level is booked and saved while the car still rolls, before the state turns to Success.
	EXPECT_EQ(RaceStageManager::Instance()->GetCurrentStageLevel(), 2);
	EXPECT_TRUE(GamePlayerPrefs::IsSaved());
}

TEST(Race, BeyondTheTableAnyTrackPaysTheLastChests) {
	Pit pit(500);
	EXPECT_TRUE(pit.game.world.FindObject("Level")->FindDeep("Finish"));
	EXPECT_EQ(RaceStageManager::Instance()->CurrentStageConfig, RaceStageTemplate::Lis().back());
}

TEST(Race, TheAdvertsCarIsOutOfReachUntilTheAdvertIsWatched) {
	Pit pit;
	Input& input = pit.game.world.Get<Input>();
	Ref<EnemyBase> offered = pit.game.world.Find<AdEnemyRace>()->OfferedAt(1);
	ASSERT_TRUE(offered);
	PlayerContainer::Steered()->SetPosition({4.5f, 0, 2.6f}); // between the circle and the fence
	input.PressKey("W");
	pit.game.Play(1);
	// The offered car must not be among those the slime could take within a radius of 4, however
	// close the fence lets it come.
	EXPECT_FALSE(
	    std::ranges::count(EnemyContainer::Instance()->GetAllCanControlEnemy(PlayerContainer::Steered(), 4), offered.Get()));
	input.ReleaseKey("W");
	pit.game.Play(0.1f);
	PlayerContainer::Steered()->SetPosition({4.5f, 0, 1.5f});
	// No key is held now: standing in the circle is enough, and the car sets off by itself.
	pit.game.Play(12);
	ASSERT_TRUE(PlayerContainer::Instance()->IsControlled());
	EXPECT_NEAR(PlayerContainer::Steered()->Position().x, 4.5f, 0.01f);
	EXPECT_GT(PlayerContainer::Steered()->Position().z, 10);
}

TEST(RaceCar, QuickStrikesAreACombo) {
	Pit pit;
	RacePlayer& car = pit.OnEmptyRoad();
	// Strikes worth 10 add 10, 10, 12 and 13, as the third and fourth of a combo count for more.
	// Half the combo time between them keeps it alive.
	for (int total : {10, 20, 32, 45}) {
		car.Strike(StrikeType::Enemy, 10);
		EXPECT_EQ(Pit::Score(), total);
		pit.game.Play(car.f_ComboTime / 2);
	}
	EXPECT_TRUE(pit.game.Shows("Combo x4"));
	pit.game.Play(car.f_ComboTime / 2 + 0.1f);
	// A new combo begins at the plain value: 10 + 10 + 12 brings 45 to 77, and the single strike
	// at the end makes 87.
	for (int i = 0; i < 3; i++) car.Strike(StrikeType::Enemy, 10);
	pit.game.Play(0.25f);
	EXPECT_TRUE(pit.game.Shows("Combo x3")) << "the end of the first doesn't hide the second";
	pit.game.Play(1);
	EXPECT_FALSE(pit.game.Shows("Combo"));
	car.Strike(StrikeType::Enemy, 10);
	EXPECT_EQ(Pit::Score(), 87);
}

TEST(RaceCar, AZombieSpraysWhenItIsRunOver) {
	Pit pit;
	pit.OnEmptyRoad();
	// The mummy comes first, since a spray left over from the zombie would be found in its turn,
	// too.
	for (auto [victim, sprays] : {std::pair("Mummy", false), {"Zombie", true}}) {
		int before = Pit::Score();
		pit.PutAhead(victim, Forward * 6.0f);
		pit.game.Play(0.5f);
		EXPECT_GT(Pit::Score(), before) << victim;
		auto isSpray = [](auto* effect) { return effect->object->Name() == "Effect/Prefabs/Zombie_Hit_once"; };
		EXPECT_EQ(std::ranges::any_of(pit.game.world.FindAll<PoolAutoRecycle>(), isSpray), sprays) << victim;
	}
}

TEST(RaceCar, WhatItHitsScoresOnceOrSlowsItUnlessItIsBoosted) {
	struct Case {
		const char* thing;
		int score;
		bool slows;
	};
	Pit pit;
	RacePlayer& car = pit.OnEmptyRoad();
	for (Case c : {Case{"Cone", 10, false}, {"Crate", 10, false}, {"Roadblock", 0, true}, {"Cottage", 0, true}}) {
		SCOPED_TRACE(c.thing);
		int before = Pit::Score();
		pit.PutAhead(c.thing, Forward * 6.0f);
		pit.game.Play(0.4f);
		// Looked at shortly after the hit, since the car picks up speed again; the 4 s that follow
		// make it fit for the next thing.
		EXPECT_EQ(car.Speed() < car.f_MoveSpeed * 0.7f, c.slows);
		pit.game.Play(4);
		EXPECT_EQ(Pit::Score() - before, c.score);
		EXPECT_FLOAT_EQ(car.object->Position().x, 0) << "nothing pushes it aside";
	}
	pit.PutAhead("Pad", Forward * 5.0f);
	// The same cottage that slowed the car above, now met on the boost of the pad.
	pit.PutAhead("Cottage", Forward * 15.0f);
	pit.game.Play(1);
	EXPECT_GT(car.Speed(), car.f_MoveSpeed * 1.5f);
	EXPECT_TRUE(car.lis_smoke[1]->IsPlaying());
	EXPECT_FALSE(car.lis_smoke[2]->IsPlaying());
	pit.game.Play(4);
	EXPECT_NEAR(car.Speed(), car.f_MoveSpeed, 0.1f);
}

TEST(RaceCar, ARampCarriesItOverARoadblockAndTheFlightScores) {
	Pit pit;
	RacePlayer& car = pit.OnEmptyRoad();
	pit.PutAhead("Ramp", Forward * 5.0f);
	pit.PutAhead("Roadblock", Forward * 16.0f);
	pit.game.Play(1.2f);
	EXPECT_GT(car.object->Position().y, 2);
	EXPECT_GT(car.Speed(), car.f_MoveSpeed * 0.95f);
	pit.game.Play(2);
	EXPECT_FALSE(car.IsFlying());
	// A roadblock scores nothing, so all 40 come from the flight.
	EXPECT_EQ(Pit::Score(), 40);
}

TEST(RaceCar, ItKeepsItsLaneAndTheRoad) {
	Pit pit;
	RacePlayer& car = pit.OnEmptyRoad();
	Input& input = pit.game.world.Get<Input>();
	Vec2 middle = Vec2(pit.game.world.options.screen) / 2.0f;
	// Plays first and then reads, so each call moves the game on.
	auto x = [&](float after) { return pit.game.Play(after), car.object->Position().x; };
	input.TouchDown(0, middle);
	pit.game.Play(0.1f);
	input.TouchMove(0, middle * Vec2(1.2f, 1));
	float lane = x(1);
	EXPECT_GT(lane, 2);
	EXPECT_NEAR(x(1), lane, 0.01f) << "a resting finger";
	input.TouchUp(0);
	pit.game.Play(0.1f);
	// Steering follows how far the finger has moved since it came down, not where it is, so a
	// touch at another place keeps the lane.
	input.TouchDown(0, middle / 2.0f);
	EXPECT_NEAR(x(1), lane, 0.01f) << "a new touch, elsewhere";
	input.TouchUp(0);
	input.PressKey("A");
	EXPECT_NEAR(x(2), -car.f_MaxPosX, 0.01f);
}

TEST(RaceCar, TheTurretTurnsByTimeAndItsShotsScore) {
	Pit pit(2);
	RacePlayer& car = pit.OnEmptyRoad();
	pit.PutAhead("Zombie", {0, 0, 28})->GetInChildren<EnemyBase>()->OnActive();
	pit.game.Play(0.8f);
	EXPECT_EQ(Pit::Score(), 10) << "long before the car is there";
	pit.game.Play(2);
	EXPECT_EQ(Pit::Score(), 10);

	car.paotaRotateSpeed = 50;
	pit.PutAhead("Zombie", {15, 0, 22})->GetInChildren<EnemyBase>()->OnActive();
	// 40 frames of 0.005 s are 0.2 s, and at 50 degrees a second that makes 10. The target lies
	// about 34 degrees to the side, so the turret is still turning; a turn counted by frames would
	// give another angle.
	for (int frame = 0; frame < 40; frame++) pit.game.world.Frame(0.005f);
	EXPECT_NEAR(EulerOf(car.mPaotaTrans->Rotation()).y, 10, 0.5f);
}
