#include <set>

#include "engine/physics/Physics.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/rooms/LevelPart.h"
#include "tests/Started.h"

namespace {
/// The run's rooms, all laid and none of them entered.
class Rooms : public testing::Test {
protected:
	void SetUp() override {
		game.Play(0.5f);
		for (size_t laid = 0; laid < world.FindAll<LevelPart>().size(); laid++) {
			LevelPart* room = world.FindAll<LevelPart>()[laid];
			rooms.push_back(room);
			if (room->logicWallControl->EndWall) EventManager::TriggerEvent(GameConstant::EVENT_LEVELPART_CLEAR);
			game.Play(0.3f);
		}
		ASSERT_GE(rooms.size(), 5u);
	}

	struct Reach {
		float south = 1e9f, north = -1e9f;
		std::string hole; // where it falls off the floor
	};
	/// Where a ball that is smaller than the slime can roll from there.
	Reach Roll(Vec3 from) {
		constexpr float Step = 0.2f, Radius = 0.3f; // m
		Physics& physics = world.Get<Physics>();
		uint32_t walls = world.LayerMask("Wall"), floors = world.LayerMask("Ground");
		Reach reach;
		std::vector<Collider*> found;
		std::set<std::pair<int, int>> seen;
		for (std::vector<std::pair<int, int>> open{{0, 0}}; !open.empty();) {
			auto [x, z] = open.back();
			open.pop_back();
			if (!seen.insert({x, z}).second) continue;
			Vec3 at = from + Vec3(float(x) * Step, 0.4f, float(z) * Step);
			physics.OverlapSphere(at, Radius, walls, found, Triggers::Ignored);
			if (!found.empty()) continue;
			physics.OverlapSphere(Flat(at), 0.05f, floors, found, Triggers::Ignored);
			if (found.empty()) return {.hole = std::to_string(at.x) + ", " + std::to_string(at.z)};
			reach.south = std::min(reach.south, at.z), reach.north = std::max(reach.north, at.z);
			open.insert(open.end(), {{x + 1, z}, {x - 1, z}, {x, z + 1}, {x, z - 1}});
		}
		return reach;
	}
	QuibPlayer& Slime() { return *PlayerContainer::Instance()->MasterPlayer; }
	/// The slime sails along at that height, as in a leap.
	void Fly(Vec3 from, float length, float height) {
		for (float z = 0; z < length; z += 0.25f) Slime().object->SetPosition(from + Vec3(0, height, z)), game.Play(0.02f);
	}

	TempFolder saves;
	Started game{saves, "Endless"};
	World& world = game.world;
	std::vector<LevelPart*> rooms;
};
} // namespace

TEST_F(Rooms, TheWallsHaveNoGapAndTheWayLeadsToTheLastRoom) {
	for (LevelPart* room : rooms) room->HideAllWall();
	Reach reach = Roll(Flat(Slime().object->Position()));
	EXPECT_EQ(reach.hole, "");
	EXPECT_GT(reach.north, rooms.back()->object->Position().z + 10);
}

TEST_F(Rooms, NoWayLeadsAroundAShutGate) {
	for (LevelPart* room : rooms) {
		LogicWallControl& walls = *room->logicWallControl;
		walls.StartWall->Show(false, false);
		Reach reach = Roll(room->object->Position());
		EXPECT_EQ(reach.hole, "") << room->object->Name();
		EXPECT_GT(reach.south, walls.StartWall->object->Position().z) << room->object->Name();
		if (walls.EndWall) EXPECT_LT(reach.north, walls.EndWall->object->Position().z) << room->object->Name();
	}
}

/// Enemies don't give way, and they walk right up to the bars.
TEST_F(Rooms, WhomACrowdPressesIntoAShutGateComesOutInsideTheRoom) {
	LogicWallControl& walls = *rooms[0]->logicWallControl;
	for (auto [gate, outwards] : {std::pair{walls.StartWall, -Forward}, {walls.EndWall, Forward}}) {
		gate->Show(false, false);
		Slime().object->SetPosition(gate->object->Position() + outwards * 0.6f);
		game.Play(1);
		EXPECT_LT(glm::dot(Slime().object->Position() - gate->object->Position(), outwards), 0) << gate->object->Name();
	}
}

TEST_F(Rooms, WhoLeapsThroughTheGateBeginsTheRoom) {
	Fly(rooms[0]->logicWallControl->StartWall->object->Position(), 4, 4.5f);
	EXPECT_TRUE(rooms[0]->IsActive);
}

TEST_F(Rooms, LeavingOneHeals) {
	Slime().CurrentHp = 1;
	rooms[0]->HideAllWall();
	Fly(rooms[0]->logicWallControl->EndWall->object->Position(), 4, 0);
	EXPECT_GT(Slime().CurrentHp, 1);
}

/// Else the room stands empty with its way out locked, and nothing tells the player why.
TEST_F(Rooms, WhoSwallowsSomebodyBeyondATripwireHasCrossedIt) {
	for (LevelPart* room : rooms)
		for (auto& wire : room->enemyContainer->spawnerTriggers) {
			Vec3 line = wire->object->Position();
			Slime().object->SetPosition(line - Forward * 1.5f);
			game.Play(0.1f);
			EXPECT_TRUE(wire->object->IsActive()) << wire->object->Path();
			Slime().object->SetPosition(line + Forward * (Slime().AttachRange - 1.5f));
			game.Play(0.1f);
			EXPECT_FALSE(wire->object->IsActive()) << wire->object->Path();
		}
}

TEST_F(Rooms, TheLockCountsTheEnemiesThatThereAre) {
	for (LevelPart* room : rooms) {
		EnemyContainer& enemies = *room->enemyContainer;
		int count = int(enemies.targetEnemyList.size());
		for (auto& wave : enemies.allEnemySpawner) count += wave->IsSupportSpawner ? 0 : wave->finishSpawnCount;
		EXPECT_EQ(enemies.needKillEnemyCount, count) << room->object->Name();
	}
}
