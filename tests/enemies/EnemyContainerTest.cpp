/*
 * Plays short fights in a test room and checks how its EnemyContainer counts deaths, shares out
 * gold, picks targets and gets new enemies from spawners. Each test builds its own Dummies fight,
 * puts enemies into the room, strikes or removes them, and reads the counters of room and run.
 * Spawned enemies show up in the same aliveEnemyList, so the spawner tests watch that list grow
 * and shrink. Time passes only through Play and PlayUntil: a check before them sees the direct
 * effect of a call, a check after them what timers have added.
 */
#include "engine/physics/Collider.h"
#include "game/data/GameConfig.h"
#include "game/enemies/EnemyRewards.h"
#include "game/enemies/spawning/EnemyNewSpawner.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/panels/RewardShops.h"
#include "tests/RunGold.h"
#include "tests/enemies/Dummies.h"

namespace {
using Enemies = std::vector<EnemyBase*>;
constexpr Vec3 Origin{0, 0, 0};

// The spawner hangs below the room's object and stays idle until Active is called, so a test can
// still change its limits and order first.
EnemyNewSpawner& AddSpawner(Dummies& fight) {
	return *fight.world.Instantiate("Prefabs/Test/Spawner", {fight.Room().object})->GetComponent<EnemyNewSpawner>();
}
// Must run before the room is entered or activated, because the gold per kill is worked out from
// BaseGold. The single part added here is the one the run takes for the current zone, and its kind
// can change the number of kills needed.
void BeginRun(int baseGold, EndlessPartType kind = EndlessPartType::Empty) {
	auto* run = EndlessStageControl::Instance();
	run->BaseGold = baseGold;
	run->CurrentZone = run->TotalShowPartCount = 1;
	run->chooseLevelPartData.emplace_back().currentPartType = kind;
}
} // namespace

// ---- Winning a room

TEST(Registry, SharesOutTheRoomsGold) {
	struct Case {
		int gold;
		EndlessPartType kind;
		int kills, share;
	};
	// The share is the gold divided by the kills, rounded down but at least 1: 100 / 50 gives 2,
	// 100 / 51 gives 1, and 30 / 50 would give 0 but is raised to 1. A GoldPig part adds one kill
	// to the 50 asked for, which is what pushes the third share below 2.
	for (Case c :
	    {Case{100, EndlessPartType::Empty, 50, 2}, {30, EndlessPartType::Empty, 50, 1}, {100, EndlessPartType::GoldPig, 51, 1}}) {
		Dummies fight;
		BeginRun(c.gold, c.kind);
		LevelPart& room = fight.LoadGatedRoom();
		room.enemyContainer->needKillEnemyCount = 50;
		room.enemyContainer->Active();
		EXPECT_EQ(fight.Room().needKillEnemyCount, c.kills);
		EXPECT_EQ(fight.Room().avgGold, c.share);
	}
}

TEST(Registry, PropsFriendsAndAdvertsDontHoldARoom) {
	Dummies fight;
	fight.EnterGatedRoom();
	// A copy, because turning or killing an enemy takes it out of the live list and would shift
	// the indexes used below.
	auto placed = fight.Room().aliveEnemyList;
	EnemyBase& prop = fight.Add("Prop", {0, 0, 15});
	fight.Add("Dummy", {2, 0, 15}).IsAdEnemy = true;
	// Turning into a friend counts as a fall at once. With the kill of placed[1] that makes the
	// two kills that win the room, though the prop and the advert still stand.
	placed[0]->ChangeToFriend();
	EXPECT_EQ(Dummies::Strike(prop, {.dmg = 10}), 0);
	Dummies::Kill(*placed[1]);
	EXPECT_EQ(fight.roomsWon, 1);
	EXPECT_FALSE(prop.object->IsActive());
	EXPECT_EQ(std::count(fight.killed.begin(), fight.killed.end(), &prop), 1);
	EXPECT_EQ(fight.Room().KillEnemyCount, 2) << "the prop is no kill";
	EXPECT_TRUE(fight.Room().friendEnemyList.empty());
}

TEST(Registry, AnArmedTriggerHoldsTheRoomUntilEnoughHaveFallen) {
	Dummies fight;
	fight.Room().needKillEnemyCount = 2;
	Dummies::Kill(fight.Add("Dummy", {0, 0, 10}));
	EnemyBase& support = fight.Add("Dummy", {0, 0, 10});
	// A support enemy's death adds nothing to the objective. After it the count is still 1 of 2,
	// so only the next ordinary Dummy wins the room.
	support.IsSupportEnemy = true;
	Dummies::Kill(support);
	fight.Play(1.1f);
	EXPECT_EQ(fight.roomsWon, 0);
	Dummies::Kill(fight.Add("Dummy", {0, 0, 10}));
	EXPECT_EQ(fight.roomsWon, 1);
}

TEST(Registry, KillsDontMeetTheObjectiveWhileAnEliteLives) {
	Dummies fight;
	fight.Room().needKillEnemyCount = 1;
	// The one kill asked for is reached by the Dummy, yet the room must not begin to clear as long
	// as the Elite stands.
	fight.Add("Elite", {0, 0, 10});
	Dummies::Kill(fight.Add("Dummy", {3, 0, 10}));
	fight.Play(1.1f);
	EXPECT_FALSE(fight.Room().IsPrepareClear);
}

TEST(Registry, ABossTakesTheRestAlongEachOfThemOnce) {
	Dummies fight;
	Enemies all;
	for (auto kind : {"Boss", "Dummy", "Elite", "Dummy", "Elite"}) all.push_back(&fight.Spawn(kind, {0, 0, 10}));
	// As a death blast would: each death strikes everybody, the dying included.
	EventManager::StartListening(GameConstant::EVENT_KILL_ENEMY, &fight.Room(), [&](EnemyBase* dead) {
		// Removes and strikes the enemy again while its death is still being handled. Each of the
		// five must nevertheless be counted once, by the room as well as by the run, and the room
		// must be won once.
		fight.Room().RemoveEnemy(dead);
		Dummies::Kill(*dead);
		Dummies::Kill(*all[3]);
	});
	Dummies::Kill(*all[0]);
	EXPECT_EQ(fight.killed.size(), 5u);
	EXPECT_EQ(fight.Room().KillEnemyCount, 5);
	EXPECT_EQ(TheRun().enemyKillNumber, 5);
	EXPECT_EQ(fight.roomsWon, 1);
	EXPECT_FLOAT_EQ(fight.world.time.scale, 0.2f);
	fight.Play(2);
	EXPECT_EQ(fight.world.time.scale, 1);

	std::set<EnemyBase*> again;
	// An enemy recycled twice would be handed out twice, and the set would then hold fewer than
	// the four spawned. Finding all[1] and all[3] among them proves that the pool really reused
	// the dead.
	for (int i = 0; i < 4; i++) again.insert(&fight.Spawn("Dummy", {0, 0, 10}));
	EXPECT_EQ(again.size(), 4u) << "one of them was in the pool twice";
	EXPECT_TRUE(again.contains(all[1]) && again.contains(all[3]));
}

TEST(Registry, SlowMotionNeverEndsAPause) {
	for (auto kind : {"Dummy", "Elite", "Boss"}) {
		Dummies fight;
		BeginRun(100);
		fight.EnterGatedRoom();
		fight.Add(kind, {0, 0, 10}).TakeDamage({.dmg = 1000, .killSlowMotion = true});
		EXPECT_FLOAT_EQ(fight.world.time.scale, 0.2f) << kind;
		GameManager::Instance()->GamePause();
		// The slow motion would run out within these 2 seconds. Its end must leave the pause's
		// scale of 0 alone, and the resume must then return to 1 and not to the 0.2 from before
		// the pause.
		EXPECT_FALSE(fight.PlayUntil([&] { return fight.world.time.scale != 0; }, 2)) << kind;
		GameManager::Instance()->GameResume();
		EXPECT_EQ(fight.world.time.scale, 1) << kind;
	}
}

TEST(Registry, OutsideTheEndlessRunOnlyABossEndsTheRoomAndTheGame) {
	Dummies fight;
	fight.EnterGatedRoom(GameType::TimeRush);
	// The loop needs a copy, since each kill changes the list it would otherwise walk through.
	for (auto& enemy : std::vector(fight.Room().aliveEnemyList)) Dummies::Kill(*enemy);
	fight.Play(1.1f);
	EXPECT_EQ(fight.roomsWon, 0);
	Dummies::Kill(fight.Add("Boss", {0, 0, 10}));
	fight.Play(0.6f);
	EXPECT_EQ(fight.roomsWon, 1);
	// The waits add up from the boss's death: 0.6 + 2.8 = 3.4 seconds is still Playing, 3.7
	// seconds is Success. The room itself is won within the first 0.6.
	fight.Play(2.8f);
	EXPECT_EQ(GameManager::State(), GameState::Playing);
	fight.Play(0.3f);
	EXPECT_EQ(GameManager::State(), GameState::Success);
}

TEST(Rewards, WhoPaysInTheEndlessRun) {
	struct Case {
		const char* kind;
		std::function<void(EnemyBase&)> end;
		int gold;
	};
	auto inFinishedRoom = [](EnemyBase& e) {
		EndlessStageControl::Instance()->FinishCurrentLevelPart();
		Dummies::Kill(e);
	};
	const Case cases[] = {
	    {"Dummy", Dummies::Kill, 22}, // 11 and as much again
	    {"Dummy", [](EnemyBase& e) { e.ChangeToFriend(), Dummies::Kill(e); }, 22},
	    {"Elite", Dummies::Kill, 66 + 2 * 22},
	    {"Dummy", [](EnemyBase& e) { e.IsSupportEnemy = true, Dummies::Kill(e); }, 0},
	    {"Dummy", [](EnemyBase& e) { e.Room()->levelPart->IsBossPart = true, Dummies::Kill(e); }, 0},
	    {"Dummy", [](EnemyBase& e) { e.Room()->levelPart->partType = LevelPart::PartType::BossPart, Dummies::Kill(e); }, 0},
	    {"Dummy", [](EnemyBase& e) { e.PrepareControl(nullptr), e.CancelControl(); }, 0},
	    {"Dummy", [](EnemyBase& e) { e.ClearByLevelEnd(); }, 0},
	    {"Dummy", inFinishedRoom, 0},
	    {"Boss", inFinishedRoom, 0},
	};
	for (const Case& c : cases) {
		Dummies fight;
		BeginRun(33);
		fight.EnterGatedRoom();
		// An effect value of 1 adds the whole amount once more, which turns 11 into 22. The gold
		// is read after this line, so that only the enemy's end can change the difference.
		fight.Hold(ItemEffectType::EffectCoinMulti, 1);
		int before = RunGold();
		c.end(fight.Add(c.kind, {0, 0, 10}));
		fight.Play(2);
		// An Elite's reward can come through the shop, so it is closed before the loot is
		// collected. The second Play gives the collected gold time to arrive in the run's account.
		EliteShop::GetEliteShop()->Close();
		LootControl::Instance()->CollectAll();
		fight.Play(2);
		EXPECT_EQ(RunGold() - before, c.gold) << "case " << &c - cases;
	}
}

TEST(Rewards, OneKillInNineTriesForAHeartOrMagnetInTheCity) {
	Dummies fight;
	GameData::SetCurrentGameType(GameType::CrazyStage);
	auto& drops = OneAsset<GameConfig>("GameConfig");
	drops.resDropWeight.clear(); // who leaves no resource tries, too
	drops.itemDropWeight = {{GameConstant::LootObject::Clock, 1}};
	EnemyBase& enemy = fight.Add("Dummy", {0, 0, 10});
	// 2000 tries at one in nine give about 222 drops. The spread of such a count is about 14, so a
	// tolerance of 60 fails only if the odds are really different.
	for (int kill = 0; kill < 2000; kill++) EnemyRewards::Pay(enemy, {0, 0, 10});
	EXPECT_NEAR(double(fight.world.FindAll<LootMagnet>().size()), 220, 60) << "a clock falls as a magnet";
}

// ---- Who to aim at

TEST(Targets, TheNearestInSight) {
	Dummies fight;
	EnemyContainer& room = fight.Room();
	// Both stand 6 away from the origin. Range 5.5 reaches the first and 5.4 does not, so the
	// range is measured to the body's edge, about half a unit before its centre. The prop is much
	// nearer but is never a target.
	EnemyBase &first = fight.Add("Dummy", {0, 0, 6}), &second = fight.Add("Dummy", {6, 0, 0});
	fight.Add("Prop", {1, 0, 1});
	EXPECT_EQ(room.GetNearestTarget(Origin, 5.5f), &first) << "its edge counts, and the first of equals";
	EXPECT_EQ(room.GetNearestTarget(Origin, 5.4f), nullptr);
	EXPECT_EQ(room.GetNearestTarget(Origin, 9, {&first}), &second);
	// The wall stands between the origin and the first enemy and hides it. The last argument of
	// the later calls, true, makes the search ignore walls.
	fight.world.Instantiate("Prefabs/Test/Wall", {.pose = Pose{{0, 0, 3}}});
	EXPECT_EQ(room.GetNearestTarget(Origin, 9), &second);
	EXPECT_EQ(room.GetNearestTarget(Origin, 9, {}, true), &first);
	first.OnEnterHypnotized();
	EXPECT_EQ(room.GetNearestTarget(Origin, 9, {}, true), &second);
	second.ChangeToFriend();
	EXPECT_EQ(room.GetNearestTarget(Origin, 9, {}, true), &first) << "the hypnotized, when nobody else is left";

	EnemyBase& foe = fight.Add("Dummy", {1, 0, -1});
	// An enemy prefers the hypnotized, then friends, then the player. The first is about 7.1 away
	// and the second about 5.1, yet the hypnotized first wins. The player, within 2, is chosen
	// only when the range shuts out both others.
	EXPECT_EQ(room.GetPlayerTargetInRange(foe.object, 9), first.object);
	first.OnLeaveHypnotized();
	EXPECT_EQ(room.GetPlayerTargetInRange(foe.object, 9), second.object);
	EXPECT_EQ(room.GetPlayerTargetInRange(foe.object, 2), fight.Player().object);
	EXPECT_EQ(room.GetPlayerTargetInRange(foe.object, 1), nullptr);
}

TEST(Targets, ToOneSide) {
	struct Case {
		float degrees, maxAngle;
		bool found;
	};
	Dummies fight;
	SceneObject* from = fight.world.Create("Gunman");
	EnemyBase& enemy = fight.Add("Dummy", Origin);
	// The sign of maxAngle picks the side: 60 finds an enemy at 30 degrees but not at -30, and -60
	// the reverse. A little of the other side still counts, as -15 is found with 60. An angle of 0
	// sets no limit, so even 170 is found.
	for (Case c : {Case{30, 60, true}, {-30, 60, false}, {0, 60, true}, {-15, 60, true}, {70, 60, false}, {-30, -60, true},
	         {30, -60, false}, {170, 0, true}}) {
		enemy.object->SetPosition(Euler({0, c.degrees, 0}) * Forward * 5.0f);
		EXPECT_EQ(fight.Room().GetNearestTargetWithAngle(from, 9, c.maxAngle) != nullptr, c.found)
		    << c.degrees << " " << c.maxAngle;
	}
}

TEST(Targets, FarAhead) {
	Dummies fight;
	SceneObject* from = fight.world.Create("Car");
	EnemyBase &near = fight.Add("Dummy", Origin), &aside = fight.Add("Dummy", {4, 0, 12}), &far = fight.Add("Dummy", {1, 0, 20});
	near.object->SetPosition({0, 0, 10});
	// Despite its name this takes the farthest enemy within range: at 30 the one 20 ahead, at 15
	// the one about 12.6 away, although another stands at 10.
	EXPECT_EQ(fight.Room().GetNearestTargetWithRace(from, 30), &far);
	EXPECT_EQ(fight.Room().GetNearestTargetWithRace(from, 15), &aside);
	EXPECT_EQ(fight.Room().GetFarthestTarget(Origin, 2), (Enemies{&far, &aside}));
	EXPECT_EQ(fight.Room().GetFarthestTarget(Origin, -1), Enemies{});
	// Returns nothing here. The result is left in enemyTargetsInRange, in the order of the room's
	// list.
	fight.Room().GetAllEnemyInRange(from, 15);
	EXPECT_EQ(fight.Room().enemyTargetsInRange, (std::vector<Ref<EnemyBase>>{&near, &aside}));
}

TEST(Targets, TheBodyToSwallowStaysTheSameWhileItIsInReach) {
	Dummies fight;
	SceneObject* from = fight.world.Create("Slime");
	auto offered = [&] { return fight.Room().GetAllCanControlEnemy(from, 5); };
	fight.Add("Elite", {1, 0, 20});
	from->SetPosition({0, 0, 20});
	EnemyBase &far = fight.Add("Dummy", {4, 0, 20}), &near = fight.Add("Dummy", {3, 0, 20}),
	          &prop = fight.Add("Prop", {0, 0, 22});
	// Of the two Dummies only the nearer is offered, beside the prop. The Elite is nearest of all
	// but cannot be swallowed this way.
	EXPECT_EQ(offered(), (Enemies{&near, &prop}));
	far.object->SetPosition({1, 0, 20});
	EXPECT_EQ(offered(), (Enemies{&near, &prop}));
	EnemyBase& hunter = fight.Add("Hunter", {0, 0, 19.5f});
	EXPECT_EQ(offered(), (Enemies{&near, &prop, &hunter}));
	// At 6 it is beyond the reach of 5 and loses its place. Those still offered keep their order,
	// and the other Dummy is added behind them.
	near.object->SetPosition({6, 0, 20});
	EXPECT_EQ(offered(), (Enemies{&prop, &hunter, &far})) << "the next in the list follows, not the nearest";
}

// ---- Spawners

TEST(Spawner, KeepsItsTimesAndItsLimit) {
	Dummies fight;
	EnemyNewSpawner& spawner = AddSpawner(fight);
	spawner.limitEnemyNumbers = 3;
	auto& made = fight.Room().aliveEnemyList;
	spawner.Active();
	fight.Play(0.9f);
	EXPECT_EQ(made.size(), 0u);
	fight.Play(0.7f);
	ASSERT_EQ(made.size(), 2u);
	EXPECT_FALSE(made[0]->object->IsActive());
	fight.Play(3);
	ASSERT_EQ(made.size(), 3u);
	EXPECT_TRUE(made[0]->IsActive);
	// A Dummy has 100 hit points at level 1 and 10 more for each further level, so level 3 gives
	// 100 + 2 * 10 = 120.
	EXPECT_EQ(made[0]->MaxHp, 120) << "of level 3";
	EXPECT_EQ(made[0]->SearchRange, 999);

	// The plus turns the lambda into a plain function pointer, as the list needs two elements of
	// one type. Dying and becoming a fan must both free a place under the limit of 3.
	for (auto leave : {Dummies::Kill, +[](EnemyBase& e) { e.ChangeToFans(); }}) {
		leave(*made[0]);
		size_t left = made.size();
		fight.Play(0.4f);
		EXPECT_EQ(made.size(), left) << "the next one comes an interval later";
		fight.Play(0.2f);
		EXPECT_EQ(made.size(), left + 1);
	}
	// Up to here 0.9 + 0.7 + 3 + 2 * 0.6 = 5.8 seconds have passed. The spawner therefore still
	// runs at 30.8 seconds and has stopped by 31.2.
	fight.Play(25);
	EXPECT_TRUE(spawner.IsActive);
	fight.Play(0.4f);
	EXPECT_FALSE(spawner.IsActive);
}

TEST(Spawner, GoesThroughItsPointsInOrder) {
	using Loop = SpawnPointLoopType;
	for (auto [order, points] : {std::pair{Loop::Loop, "12312312"}, {Loop::Yoyo, "12332112"}}) {
		Dummies fight;
		EnemyNewSpawner& spawner = AddSpawner(fight);
		spawner.pointLoopType = order;
		spawner.onceSpawnCount = 8;
		spawner.Active();
		fight.Play(1.2f);
		std::string used;
		// The spawn points lie at x = 1, 2 and 3, so the rounded x names the point used. Yoyo uses
		// each end twice in a row: 123, 321, 12.
		for (auto& enemy : fight.Room().aliveEnemyList) used += std::to_string(std::lround(enemy->object->Position().x));
		EXPECT_EQ(used, points);
	}
}

TEST(Spawner, StartsTheNextWaveWhenAllOfItsNumberHaveFallen) {
	Dummies fight;
	EnemyNewSpawner& next = AddSpawner(fight);
	SceneObject* first = fight.world.Instantiate("Prefabs/Test/Spawner", {fight.world.Create("Shelf")});
	// The second spawner becomes part of a template kept outside the room. Instantiating the
	// template copies both, so the one to watch is found below the copy and is not next itself.
	next.object->SetParent(first->Find("Child"));
	EnemyNewSpawner& spawner = *fight.world.Instantiate(*first, {fight.Room().object})->GetComponent<EnemyNewSpawner>();
	auto* chained = spawner.object->Find("Child")->GetInChildren<EnemyNewSpawner>();
	spawner.finishType = SpawnerFinishType::ByCount;
	// Batches of 3 do not divide 5, so the second batch must be cut to 2.
	spawner.finishSpawnCount = 5;
	spawner.onceSpawnCount = 3;
	spawner.Active();
	fight.Play(5);
	auto made = fight.Room().aliveEnemyList;
	ASSERT_EQ(made.size(), 5u);
	for (auto& enemy : made) {
		EXPECT_FALSE(chained->IsActive);
		Dummies::Kill(*enemy);
		fight.Play(0.1f);
	}
	EXPECT_FALSE(spawner.IsActive);
	EXPECT_TRUE(chained->IsActive);
}

TEST(Spawner, WhoIsStillOnTheWayWhenTheRoomEndsNeverComesAndCanBeUsedAgain) {
	Dummies fight;
	AddSpawner(fight).Active();
	fight.Play(1.6f);
	auto waiting = fight.Room().aliveEnemyList;
	ASSERT_EQ(waiting.size(), 2u);
	// Both enemies are already in the list but not yet active. The clearing must cancel their
	// arrival, count no kill for them and give them back to the pool, from which the next spawn
	// draws the first.
	fight.Room().levelPart->LevelClear();
	EXPECT_FALSE(fight.PlayUntil([&] { return waiting[0]->object->IsActive() || waiting[1]->object->IsActive(); }, 3));
	EXPECT_TRUE(fight.Room().aliveEnemyList.empty());
	EXPECT_EQ(TheRun().enemyKillNumber, 0);
	EXPECT_EQ(&fight.Spawn("Dummy", {0, 0, 10}), waiting[0]);
}

TEST(Spawner, ABatchComesOneByOneAndWaitsWithTheGameAndEndsWithTheRoom) {
	Dummies fight;
	EnemyNewSpawner& spawner = AddSpawner(fight);
	spawner.onceSpawnCount = 8;
	spawner.Active();
	auto& made = fight.Room().aliveEnemyList;
	// Stopping at exactly 3 of 8 is possible only because a batch is spread over several frames.
	// The pause and the clearing can then fall in the middle of it.
	ASSERT_TRUE(fight.PlayUntil([&] { return made.size() == 3; }));
	GameManager::Instance()->GamePause();
	fight.Play(0.2f);
	EXPECT_EQ(made.size(), 3u);
	GameManager::Instance()->GameResume();
	ASSERT_TRUE(fight.PlayUntil([&] { return made.size() == 5; }));
	fight.Room().levelPart->LevelClear();
	size_t left = made.size();
	fight.Play(0.2f);
	EXPECT_LE(made.size(), left);
}

TEST(Spawner, ATriggerStartsItUnlessTheModeOrTheDifficultySaysOtherwise) {
	struct Case {
		GameType mode;
		bool pressure, chosen, starts;
	};
	for (Case c : {Case{GameType::EndlessStage, false, false, true}, {GameType::Potato, false, false, false},
	         {GameType::EndlessStage, true, false, false}, {GameType::EndlessStage, true, true, true}}) {
		Dummies fight;
		GameData::SetCurrentGameType(c.mode);
		if (c.chosen) DifficultGameData::Instance().SetDifficultData(DifficultType::EnemyAdd, 1);
		EnemyNewSpawner* spawner = &AddSpawner(fight);
		// The object is remembered before its spawner is destroyed, since the replacement has to
		// go onto the same object. A pressure spawner starts only if the EnemyAdd difficulty was
		// chosen.
		if (SceneObject* home = spawner->object; c.pressure) {
			fight.world.Destroy(spawner);
			spawner = home->AddComponent<EnemyPressureSpawner>();
		}
		SceneObject* trigger = fight.world.Create("Trigger", spawner->object);
		trigger->SetPosition({0, 0.5f, 10});
		trigger->AddComponent<BoxCollider>()->isTrigger = true;
		trigger->AddComponent<EnemyNewSpawnerTrigger>();
		fight.Play(0.1f);
		fight.MovePlayer({0, 0, 10});
		fight.Play(0.1f);
		// The trigger is used up in every case, even where the spawner refuses to start.
		EXPECT_FALSE(trigger->IsActive());
		EXPECT_EQ(spawner->IsActive, c.starts);
	}
}
