/*
 * Drives a gated room through its life, from shut and asleep to awake, won and left, and checks
 * its walls, enemies, counter and events at each stage. The tests load a room through Dummies,
 * move the player or call the room directly, then let time pass with Play, because waking, fading
 * and sinking take time.
 */
#include "game/flow/rooms/LevelPart.h"

#include "engine/physics/Collider.h"
#include "engine/ui/Canvas.h"
#include "game/flow/rules/StageControl.h"
#include "tests/enemies/Dummies.h"

namespace {
bool IsShut(const LogicWall& wall) { return wall.wallGo->IsActive(); }
} // namespace

TEST(Room, WakesBehindItsFirstWallAndOpensWhenWon) {
	Dummies fight;
	LevelPart& room = fight.LoadGatedRoom();
	LogicWall &start = *room.logicWallControl->StartWall, &end = *room.logicWallControl->EndWall;
	Text& count = *fight.world.Find<WallLocker>()->mEnemyNumberText;
	// A copy, so that indexes 0 and 1 keep naming the same enemies whatever the kills do to the
	// live list.
	auto enemies = room.enemyContainer->aliveEnemyList;
	EXPECT_FALSE(IsShut(start));
	EXPECT_TRUE(IsShut(end));
	EXPECT_EQ(count.text, "0/3");

	fight.MovePlayer({0, 0, 4.5f}); // in the trigger, but not past its middle
	fight.Play(0.2f);
	EXPECT_FALSE(room.IsActive);
	fight.MovePlayer({0, 0, 5.5f});
	ASSERT_TRUE(fight.PlayUntil([&] { return room.IsActive; }, 0.2f));
	EXPECT_TRUE(IsShut(start));
	EXPECT_EQ(start.wallGo->GetInChildren<BoxCollider>()->Center().z, -1);
	EXPECT_EQ(StageControl::CurrentLevelPart(), &room);
	EXPECT_FALSE(room.enemyContainer->IsActive);
	// 0.9 s is still too early although the delay is 0.8 s, since the delay runs from the registry
	// of the enemies and the container was not yet active when the room woke.
	fight.Play(0.9f);
	EXPECT_EQ(Dummies::Strike(*enemies[0], {.dmg = 5}), 0) << "they wake 0.8 s after their registry";
	fight.Play(0.2f);

	Dummies::Kill(*enemies[0]);
	EXPECT_EQ(count.text, "1/3");
	EXPECT_TRUE(IsShut(end));
	Dummies::Kill(*enemies[1]); // too few kills, but nobody is left or still to come
	EXPECT_FALSE(IsShut(end));
	EXPECT_EQ(fight.roomsWon, 1);

	int passed = 0;
	EventManager::StartListening(GameConstant::EVENT_DOOR_PASS, &room, [&] { passed++; });
	fight.MovePlayer({0, 0, 26});
	fight.Play(0.3f);
	// Leaving shuts the end gate behind the player and announces the pass once, without booking
	// the room again.
	EXPECT_TRUE(IsShut(end));
	EXPECT_EQ(passed, 1);
	EXPECT_EQ(fight.roomsBegun, 1);
	EXPECT_EQ(fight.roomsWon, 1);
}

TEST(Room, TheLockOfTheEndGateIsSeenToOpen) {
	Dummies fight;
	SceneObject* gate = fight.world.Instantiate("Prefabs/Room/EndGate", {.pose = Pose{{100, 0, 0}}});
	SceneObject *lock = gate->Find("Lock"), *shackle = lock->Find("Shackle");
	fight.Play(0.1f);
	Vec3 shut = shackle->LocalPosition();
	gate->GetComponent<LogicWall>()->Hide();
	// Halfway through, the lock must still be visible with its shackle moved; a lock hidden at
	// once would fail here.
	fight.Play(0.6f);
	EXPECT_TRUE(lock->IsActive());
	EXPECT_GT(Distance(shackle->LocalPosition(), shut), 0.2f);
	fight.Play(0.6f);
	EXPECT_FALSE(lock->IsActive());
}

TEST(Room, ActivatingItAgainDoesNothing) {
	Dummies fight;
	LevelPart& room = fight.EnterGatedRoom();
	EnemyBase& enemy = *fight.Room().aliveEnemyList[0];
	// Control serves as a marker: waking the enemy again would clear it.
	enemy.PrepareControl(nullptr);
	room.ActiveLevelPart();
	fight.Play(1.5f);
	EXPECT_EQ(fight.roomsBegun, 1);
	EXPECT_TRUE(enemy.IsControlled) << "it was woken a second time";
}

TEST(Room, APlayerWhoStartsInsideFindsTheWallShutAndOnlyARestRoomAwake) {
	for (bool rest : {false, true}) {
		Dummies fight;
		fight.world.LoadScene("Endless");
		fight.Play(0.1f);
		LevelPart& room = *fight.world.Find<LevelPart>();
		room.logicWallControl->IsRestPart = rest;
		fight.MovePlayer({0, 0, 12});
		fight.Play(0.3f);
		EXPECT_TRUE(IsShut(*room.logicWallControl->StartWall));
		EXPECT_EQ(IsShut(*room.logicWallControl->EndWall), !rest);
		EXPECT_EQ(room.IsActive, rest);
	}
}

TEST(Room, TheFinishOfARaceIsASuccessAfterThreeRealSeconds) {
	Dummies fight;
	LevelPart& room = fight.LoadGatedRoom(GameType::Race);
	room.partType = LevelPart::PartType::BossPart;
	room.ActiveLevelPart();
	// At a fifth of the speed, 3.1 real seconds are only 0.62 s of game time, so a timer on game
	// time would still be far from 3.
	fight.world.time.scale = 0.2f;
	fight.Play(2.9f);
	EXPECT_EQ(GameManager::State(), GameState::Playing);
	fight.Play(0.2f);
	EXPECT_EQ(GameManager::State(), GameState::Success);
}

TEST(Room, PanelsGoForTheFightAndSceneryWhenItIsWon) {
	Dummies fight;
	LevelPart& room = fight.LoadGatedRoom();
	SceneObject *panel = fight.world.Create("Panel"), *fence = fight.world.Create("Fence");
	auto* group = panel->AddComponent<Group>();
	panel->AddComponent<LevelStatusResCheck>();
	fence->AddComponent<LevelEndHide>();
	room.ActiveLevelPart();
	fight.Play(0.6f);
	EXPECT_FALSE(panel->IsActive());
	room.LevelClear();
	fight.Play(2.1f);
	EXPECT_TRUE(panel->IsActive());
	EXPECT_EQ(group->alpha, 1);
	EXPECT_EQ(fence->Position().y, -5);
}
