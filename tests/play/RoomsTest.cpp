/*
 * Puts rooms one after another into a started game and checks by physics queries, path searches
 * and simulated play that they can be walked, fought and won. The fixture starts a new game with
 * its own save folder for each test, and `Enter` brings in the room to look at. Some tests only
 * ask the world about walls, floor and ways, through `IsBlocked`, `WayLeads` and `Roll`; others
 * move the player, push the stick or leave the play to `Autopilot` and judge the outcome.
 */
#include <set>

#include "engine/input/Input.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameConstant.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/data/WeaponData.h"
#include "game/effects/Building.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ZoneKit.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/WingControl.h"
#include "game/weapons/Weapon.h"
#include "samples/RoomTour.h"
#include "tests/Started.h"
#include "tests/play/Autopilot.h"
#include "tests/play/Onlooker.h"

namespace {
class Rooms : public testing::Test {
protected:
	// `Enter` and `Slime` rely on the tour and the master player being there, so the scene gets
	// 0.1 s first.
	void SetUp() override { game.Play(0.1f); }

	LevelPart& Enter(const std::string& piece) {
		RoomTour& tour = *world.Find<RoomTour>();
		tour.Enter(piece);
		game.Play(0.06f);
		return *tour.room;
	}
	/// The garden has all floor plans but one.
	static std::vector<std::string> OfEachPlan() {
		std::vector<std::string> rooms = RoomTour::Rooms("Garden_");
		return rooms.push_back(RoomTour::Rooms("_Pit").at(0)), rooms;
	}
	// The height of `at` doesn't count. With a radius of 0.3 the sphere spans 0.1 to 0.7 m above
	// zero, clear of the floor; a bigger one dips below it, which does no harm as only the wall
	// layer is asked.
	bool IsBlocked(Vec3 at, float radius) {
		std::vector<Collider*> found;
		world.Get<Physics>().OverlapSphere(Flat(at) + Up * 0.4f, radius, world.LayerMask("Wall"), found, Triggers::Ignored);
		return !found.empty();
	}
	// A path that ends short of the goal is no way, hence the look at its last point.
	bool WayLeads(Vec3 from, Vec3 to) {
		std::vector<Vec3> way;
		world.Get<Navigation>().FindPath(from, to, way);
		return !way.empty() && Distance(Flat(way.back()), Flat(to)) < 0.3f;
	}

	struct Reach {
		float north = -1e9f;
		std::string hole; // where it falls off the floor
	};
	/// Where a ball that is smaller than the slime can roll from there.
	Reach Roll(Vec3 from) {
		// A wall between two neighbouring places is at most 0.15 m from one of them, well within
		// the radius, so the ball can't jump even a thin one.
		constexpr float Step = 0.3f, Radius = 0.3f; // m
		Reach reach;
		std::vector<Collider*> found;
		std::set<std::pair<int, int>> seen;
		// A flood fill over grid cells counted from the start. It ends when walls enclose all that
		// was reached, or at the first place without floor.
		for (std::vector<std::pair<int, int>> open{{0, 0}}; !open.empty();) {
			auto [x, z] = open.back();
			open.pop_back();
			Vec3 at = from + Vec3(float(x) * Step, 0, float(z) * Step);
			// Each cell is marked before it is tested, so a blocked one isn't asked again. Walls
			// come before floor, because there need be no ground inside a wall.
			if (!seen.insert({x, z}).second || IsBlocked(at, Radius)) continue;
			// The small sphere stays at the height of `from`: the start has to lie on the floor,
			// and ground that is more than 5 cm lower counts as a hole.
			world.Get<Physics>().OverlapSphere(at, 0.05f, world.LayerMask("Ground"), found, Triggers::Ignored);
			if (found.empty()) return {.hole = std::to_string(at.x) + ", " + std::to_string(at.z)};
			reach.north = std::max(reach.north, at.z);
			open.insert(open.end(), {{x + 1, z}, {x - 1, z}, {x, z + 1}, {x, z - 1}});
		}
		return reach;
	}
	QuibPlayer& Slime() { return *PlayerContainer::Instance()->MasterPlayer; }

	// Order matters: the folder is made before the game that is given it and goes after it, and
	// `world` refers into `game`.
	TempFolder saves;
	Started game{saves, "samples/rooms"};
	World& world = game.world;
};
} // namespace

TEST_F(Rooms, TheWallsHaveNoGapAndOnlyTheOpenGateLeadsToTheDoors) {
	for (const std::string& path : OfEachPlan()) {
		LogicWallControl& walls = *Enter(path).logicWallControl;
		Vec3 stand = walls.standPointTrans->Position();
		float gate = walls.EndWall->object->Position().z;
		// A roll that ends in a hole leaves `north` at its lowest and passes here too; the second
		// roll from the same stand asks for holes.
		EXPECT_LT(Roll(stand).north, gate) << path;
		auto porchHasPaths = [&] { return world.Get<Navigation>().NearestPoint({2.4f, 0, gate + 4}, 1, nullptr); };
		EXPECT_FALSE(porchHasPaths()) << path << ": enemies would get behind the bars";
		// No frame is played after this, so hiding the gate has to open both the wall and the
		// navigation at once.
		walls.EndWall->Hide();
		EXPECT_TRUE(porchHasPaths()) << path;
		Reach reach = Roll(stand);
		EXPECT_EQ(reach.hole, "") << path;
		EXPECT_GT(reach.north, gate + 4) << path;
	}
}

TEST_F(Rooms, RewardsPigAndWavesHaveFreeFloorThatCanBeReached) {
	for (const std::string& path : OfEachPlan()) {
		LevelPart& room = Enter(path);
		Vec3 stand = room.logicWallControl->standPointTrans->Position();
		EXPECT_FALSE(IsBlocked(world.assets.Load<Template>(path)->Original()->Find("Rewards")->Position(), 2.9f)) << path;
		EXPECT_TRUE(WayLeads(stand, room.enemyContainer->object->Position() + Forward * 30.0f)) << path;
		for (auto* point : room.object->GetAllInChildren<NewSpawnPoint>())
			EXPECT_TRUE(WayLeads(stand, point->object->Position())) << point->object->Path();
	}
}

/// Of things, and of whoever stands between it and the camera.
TEST_F(Rooms, AHintOnTheFloorLiesClear) {
	int found = 0;
	for (const std::string& path : RoomTour::Rooms("")) {
		if (!world.assets.Load<Template>(path)->Original()->Find("Sign")) continue;
		LevelPart& room = Enter(path);
		constexpr float Unit = 0.01f, Tall = 1.8f; // m
		auto& text = *room.object->Find("Sign")->GetInChildren<Text>();
		Vec3 middle = text.object->Position(), half{0};
		// Of text and rectangle the narrower counts: 600 units of text in a rectangle of 400 give
		// a half width of 400 * 0.01 / 2 = 2 m.
		half.x = std::min(text.Measure().x, text.GetRect()->Size().x) * Unit / 2, half.z = text.GetRect()->Size().y * Unit / 2;
		for (float x = -half.x; x <= half.x; x += 0.5f)
			for (float z = -half.z; z <= half.z; z += 0.5f)
				EXPECT_FALSE(IsBlocked(middle + Vec3(x, 0, z), 0.1f)) << path << ": " << x << ", " << z;
		for (auto* enemy : room.object->GetAllInChildren<EnemyBase>()) {
			Vec3 apart = enemy->object->Position() - middle;
			// Clear is who stands to the side by more than his own radius, north of the text, or
			// so far south that his height doesn't cover it: with a half depth of 0.5 m, more than
			// 2.3 m from the middle.
			bool isClear = std::abs(apart.x) > half.x + enemy->radius || apart.z > half.z || apart.z < -half.z - Tall;
			EXPECT_TRUE(isClear) << path << ": " << enemy->object->Path();
		}
		found++;
	}
	// Rooms without a sign are skipped, so this keeps the test from passing with nothing checked.
	EXPECT_GT(found, 5);
}

/// Wherever the player stands; he himself keeps clear of the picture's edges.
TEST_F(Rooms, ThePictureShowsTheRoomAndNotWhatLiesAroundIt) {
	auto expectFloor = [&](const std::string& where, Vec2 from, Vec2 to) {
		double beyond = 0;
		int places = 0;
		for (float x = from.x; x <= to.x; x += 3)
			for (float z = from.y; z <= to.y; z += 3) {
				Vec3 place;
				if (!world.Get<Navigation>().NearestPoint({x, 0, z}, 0.5f, &place)) continue;
				Slime().object->SetPosition(place);
				game.Play(0.02f);
				// Without the snap the camera might still be on its way from the last place.
				PlayerContainer::Instance()->virtualCamera->Snap();
				game.Play(0.02f);
				beyond += Onlooker::ShareBeyondFloor(world, 0), places++;
				const View& view = world.Get<Cameras>().Now();
				// From pixels to -1..1 across the picture: on a width of 1000, x = 750 gives 0.5
				// and passes, 850 gives 0.7 and fails.
				Vec2 seen = view.ToScreen(Slime().object->Position() + Up * 0.5f) / Vec3(view.screen, 1) * 2.0f - 1.0f;
				EXPECT_TRUE(std::abs(seen.x) < 0.6f && std::abs(seen.y) < 0.6f) << where << ": " << x << ", " << z;
			}
		// A room's grid has 7 times 6 places, of which about half need floor. With none at all the
		// mean would not be a number and fail as well.
		EXPECT_GT(places, 20) << where;
		EXPECT_LT(beyond / places, 0.3) << where;
	};
	for (const std::string& path : OfEachPlan()) Enter(path), expectFloor(path, {-9, 2}, {9, 17});
	world.LoadScene(GameConstant::SCENE_POTATO), game.Play(0.5f);
	expectFloor("waves", {-12, -9}, {12, 9});
}

/// Enemies don't give way, and they walk right up to the bars.
TEST_F(Rooms, WhomACrowdPressesIntoTheShutGateComesOutInsideTheRoom) {
	Vec3 gate = Enter("Garden_P1_").logicWallControl->EndWall->object->Position();
	Slime().object->SetPosition(gate + Forward * 0.6f);
	game.Play(1);
	EXPECT_LT(Slime().object->Position().z, gate.z);
}

/// With the player at the shut gate, behind which there is floor too. Other chances come with --gtest_random_seed.
TEST_F(Rooms, PigsAndBossesStayWhereThePlayerCanGetAtThem) {
	// The flag is 0 unless given, which makes the seed 1 and the run repeatable.
	world.random.Seed(uint64_t(1 + GTEST_FLAG_GET(random_seed)));
	std::vector<std::string> rooms = OfEachPlan();
	std::erase_if(rooms, [](auto& path) { return path.find("_Rest") != path.npos; });
	for (const std::string& path : RoomTour::Rooms("_Boss")) rooms.push_back(path);
	for (const std::string& path : rooms) {
		LevelPart& room = Enter(path);
		EnemyContainer& enemies = *room.enemyContainer;
		Vec3 stand = room.logicWallControl->standPointTrans->Position(),
		     gate = room.logicWallControl->EndWall->object->Position();
		PlayerContainer::Instance()->IsPlayerDebug = true;
		// Else he might kill whom the test wants to watch.
		Slime().object->GetInChildren<Weapon>()->IsAutoAttackByWeapon = false;
		GameManager::Instance()->ChangeGameState(GameState::Playing);
		if (path.find("_Boss") != path.npos) {
			Slime().object->SetPosition(stand + Forward * 7.0f); // he comes
		} else {
			enemies.ClearAllEnemy();
			SceneObject* pig = PoolManager::CreatePool("Prefabs/AllItem/Enemy/Enemy_Piggy", enemies.object);
			pig->SetLocalPosition(Forward * 30.0f);
			pig->GetInChildren<EnemyBase>()->OnActive();
		}
		game.Play(0.5f);
		std::string astray;
		// Up to 90 looks, 0.2 s apart, make 18 s. He is put back before each look, so being pushed
		// about doesn't change where he stands as bait.
		for (int look = 0; look < 90 && astray.empty(); look++, game.Play(0.2f)) {
			Slime().object->SetPosition(gate - Forward * 2.5f);
			for (EnemyBase* e : enemies.aliveEnemyList)
				if (Vec3 at = e->object->Position(); e->IsActive && (at.z > gate.z || !WayLeads(stand, at)))
					astray = e->object->Path() + " at " + std::to_string(at.x) + ", " + std::to_string(at.z);
		}
		EXPECT_EQ(astray, "") << path;
		// An empty list would find nobody astray, so a pig or boss must be alive at the end.
		auto isStar = [](auto& e) { return e->IsBoss() || e->roleType == GameConstant::RoleType::Piggy; };
		EXPECT_TRUE(std::ranges::any_of(enemies.aliveEnemyList, isStar)) << path << ": nobody was watched";
	}
}

TEST_F(Rooms, NoSwordDashOrCarGetsThroughAWall) {
	for (const char* role : {"SwordMan", "Car", "Truck"}) {
		Enter("Garden_Boss");
		PlayerContainer& party = *PlayerContainer::Instance();
		party.IsPlayerDebug = true;
		if (party.SlavePlayer) party.SlavePlayer->EndControl(false, true);
		game.Play(1);
		Slime().ChangeToSlaveDirect(role);
		game.Play(1);
		JoystickControl& stick = *JoystickControl::Instance();
		for (float degrees = 0; degrees < 360; degrees += 45) {
			PlayerBase& body = *party.SlavePlayer;
			body.object->SetPosition({0, 0, 9});
			stick.MoveStart();
			stick.Moving({std::sin(degrees * DegToRad), std::cos(degrees * DegToRad)});
			for (int dashes = 0; dashes < 4; dashes++) body.ReleaseAttack(), game.Play(0.7f);
			stick.MoveEnd();
			Vec3 at = body.object->Position();
			EXPECT_TRUE(std::abs(at.x) < 11 && at.z > 0 && at.z < 18) << role << " at " << at.x << ", " << at.z;
			// A body that never moved would stay within the walls too.
			EXPECT_GT(FlatDistance(at, {0, 0, 9}), 3) << role << ", " << degrees;
		}
	}
}

/// Else enemies come while the rocket is still falling, or the room stands empty with its way out locked.
TEST_F(Rooms, TheWavesWaitForThePlayerAndBeginWhenHeSwallowsSomebodyAhead) {
	EnemyContainer& enemies = *Enter("Garden_P1_").enemyContainer;
	auto running = [&] { return std::ranges::count_if(enemies.allEnemySpawner, [](auto& wave) { return wave->IsActive; }); };
	game.Play(1);
	EXPECT_EQ(running(), 0);
	Slime().object->SetPosition(Slime().object->Position() + Forward * Slime().AttachRange);
	game.Play(0.1f);
	EXPECT_EQ(running(), 3); // those for more enemies were not chosen
}

TEST_F(Rooms, EachIsDressedAndItsLockCountsTheEnemiesThatThereAre) {
	for (const std::string& path : RoomTour::Rooms()) {
		LevelPart& room = Enter(path);
		for (auto* place : room.object->GetAllInChildren<ZonePlace>())
			EXPECT_EQ(place->object->Children().size(), 1u) << place->object->Path();
		EnemyContainer& enemies = *room.enemyContainer;
		auto count = std::ranges::count_if(enemies.targetEnemyList, [](auto& e) { return !e->IsStaticProp() && !e->IsAdEnemy; });
		// Two targets, a wave of 5 and a support wave of 3 make 2 + 5 + 0 = 7.
		for (auto& wave : enemies.allEnemySpawner) count += wave->enemyData[0].isSupport ? 0 : wave->finishSpawnCount;
		EXPECT_EQ(enemies.needKillEnemyCount, count) << path;
	}
	EXPECT_EQ(world.errorCount, 0);
}

/// The player goes to the body, and the pen sinks.
TEST_F(Rooms, WhoTakesAnAdvertsBodyCanWalkBack) {
	LevelPart& room = Enter("Harbour_Rest");
	for (const char* stand : {"Stand1", "Stand2", "Stand3"}) {
		Vec3 place = room.object->Find(std::string("Enemies/Cast/Adverts/") + stand)->Position();
		EXPECT_TRUE(WayLeads(room.logicWallControl->standPointTrans->Position(), place)) << stand;
	}
}

/// A room wakes while the rocket still hides him, and an item may heal him then.
TEST_F(Rooms, WhatIsPlacedOnAHiddenPlayerHasAPlace) {
	Slime().HideScale(false);
	Vec3 place = Slime().object->ToLocal(Slime().object->Position());
	EXPECT_LT(glm::length(place), 1); // fails when it is not a number
}

/// As after a rocket: his body is built anew at each step, and rounding errors in its rotation must not pile up.
TEST_F(Rooms, WhoGrowsForLongKeepsHisRotation) {
	for (float yaw : {-77.14f, 31.7f, 123.4f, 200.1f}) {
		SceneObject* body = world.Create("Growing");
		// The yaw serves as x too, which keeps the four bodies apart.
		body->SetPose({{yaw, 9, 4}, Euler({0, yaw, 0})});
		body->AddComponent<CapsuleCollider>()->SetCenter(Up * 0.85f);
		body->AddComponent<Body>()->useGravity = false;
		for (int step = 0; step < 200; step++) {
			body->SetLocalScale(Vec3(1 + 0.01f * float(step)));
			body->GetComponent<Body>()->SetVelocity(Forward);
			game.Play(0.02f);
		}
		// For directions of length 1 a distance of 0.01 is about 0.6 degrees.
		EXPECT_LT(Distance(body->Forward(), Euler({0, yaw, 0}) * Forward), 0.01f) << yaw;
	}
}

TEST_F(Rooms, TheAutopilotWinsOneOfEachKind) {
	for (const char* piece : {"Harbour_P2_", "Factory_Elite", "Graveyard_Rest", "Garden_Boss"}) {
		Enter(piece);
		game.Play(0.3f);
		EXPECT_EQ(Autopilot(world).PlayRoom(), "") << piece;
	}
}

TEST_F(Rooms, FiveCompanionsAndAWingKeepUpInNarrowRooms) {
	constexpr float Behind = 8; // m: further away they are off a phone's screen
	for (size_t i = 0; i < 5; i++) TheRun().OnLoadPartner(1, &WeaponDataControl::Instance()->weaponDataList[i], 1);
	SceneObject* wing = world.Instantiate(WingControl::PathOf(1));
	wing->GetComponent<Wing>()->InitWing(1);
	for (const char* piece : {"Garden_P7_Narrows", "Garden_P4_Hedges", "Factory_P9_Catwalks", "Sewer_P5_Mains"}) {
		Enter(piece);
		game.Play(1);
		std::vector<SceneObject*> party{wing};
		for (auto& partner : TheRun().SlimeWeaponDataList) party.push_back(partner.slime->object);
		ASSERT_EQ(party.size(), 6u);
		int frames = 0, behind = 0;
		// Handed to the autopilot to be called as it plays; a frame counts once, however many have
		// fallen behind.
		auto count = [&] {
			Vec3 player = PlayerContainer::Instance()->ControlledPlayerTrans()->Position();
			frames++;
			behind +=
			    std::ranges::any_of(party, [&](SceneObject* one) { return FlatDistance(one->Position(), player) > Behind; });
		};
		EXPECT_EQ(Autopilot(world).PlayRoom(count), "") << piece;
		// Less than a twentieth of the frames: of 1000, at most 49. The division is whole, so
		// under 20 frames would fail even with nobody behind.
		EXPECT_LT(behind, frames / 20) << piece;
	}
}

TEST_F(Rooms, NobodyIsPressedIntoAHouseAndWalledInByItsRuins) {
	for (bool isBroken : {false, true})
		for (float depth : {0.1f, 0.5f, 0.9f}) {
			LevelPart& room = Enter("Garden_P10_Meadow");
			room.enemyContainer->DebugKillAll();
			SceneObject& shed = *room.object->FindDeep("Shed");
			SceneObject& player = *PlayerContainer::Instance()->ControlledPlayerBase->object;
			Vec3 front = shed.Position() + Vec3(-0.5f, 0, -1.0f);
			player.SetPosition(front - Forward * 0.5f);
			game.Play(0.1f);
			if (isBroken) shed.GetComponent<Building>()->ChangeToPartBuilding();
			player.SetPosition(front + Forward * depth); // as a crowd does it
			game.Play(0.1f);
			// A whole shed breaks around him here, ruins get the call a second time; only then is
			// his place taken as the start of the walk.
			shed.GetComponent<Building>()->ChangeToPartBuilding();
			Vec3 from = player.Position();
			world.Get<Input>().PadStick(0, "Left", {-1, -0.2f});
			game.Play(0.5f);
			EXPECT_GT(Distance(player.Position(), from), 1) << depth << (isBroken ? " m into ruins" : " m into a whole one");
			// The stick keeps its tilt until told otherwise and would push him on in the next
			// round.
			world.Get<Input>().PadStick(0, "Left", {0, 0});
			game.Play(0.1f);
		}
}
