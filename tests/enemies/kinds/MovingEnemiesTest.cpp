/*
 * Puts enemies into a small simulated fight, moves the player about and lets time run, then checks
 * where they walk, whom they target and when they may fire. Patrol paths are questioned directly,
 * while the enemies are driven through Dummies, whose Play and PlayUntil advance the world.
 * Enemies react as the world advances, so where a test plays time between a change and its check,
 * that order matters. Many distances are bounds with slack, because walking does not end on an
 * exact spot.
 */
#include "engine/nav/Navigation.h"
#include "game/enemies/PatrolPath.h"
#include "tests/enemies/Dummies.h"

namespace {
// Builds the whole path before the component is added, so PatrolPath cannot meet a half-built list
// of nodes. The order of the vector gives the indexes that the tests use.
PatrolPath& AddPath(World& world, const std::vector<Vec3>& nodes) {
	SceneObject* path = world.Create("Path");
	for (Vec3 at : nodes) world.Create("Node", path)->SetPosition(at);
	return *path->AddComponent<PatrolPath>();
}
float Away(const EnemyBase& enemy, Vec3 from) { return FlatDistance(enemy.object->Position(), from); }
} // namespace

TEST(PatrolPath, KnowsItsNodes) {
	World world({});
	PatrolPath& path = AddPath(world, {{1, 0, 0}, {-1, 0, 0}, {-1, 0, 3}});
	// Nodes 0 and 1 both lie 1 m from the origin, so this also settles that the lower index wins a
	// tie.
	EXPECT_EQ(path.GetClosetPathNodeIndex({0, 0, 0}), 0);
	EXPECT_EQ(path.GetClosetPathNodeIndex({0, 0, 2}), 2);
	EXPECT_EQ(path.GetNextNodeIndex(2), 0);
	// The legs are 2 m and 3 m. The way back from the last node to the first is not counted,
	// although GetNextNodeIndex wraps round to it.
	EXPECT_EQ(path.GetTotalDistance(), 5);
	// One index below the range and one past its end: the answers are a zero vector and a distance
	// of -1.
	for (int none : {-1, 3}) {
		EXPECT_EQ(path.GetPositionOfPathNode(none), Vec3(0));
		EXPECT_EQ(path.GetDistanceToNode({}, none), -1);
	}
}

TEST(Guard, SeesOnlyWhatIsInHisConeAndNotBehindAWall) {
	struct Case {
		Vec3 player; // the guard stands at z = 10 and looks along z
		bool wall, seen;
	};
	// Straight ahead he sees 7 m but not 9 m. At 5 m ahead, 2.8 m to either side is about 29
	// degrees and seen; 4.5 m is 42 degrees and unseen, though at 6.7 m it is near enough. The
	// last player stands 2 m behind him.
	for (Case c :
	    {Case{{0, 0, 17}, false, true}, {{0, 0, 17}, true, false}, {{0, 0, 19}, false, false}, {{2.8f, 0, 15}, false, true},
	        {{-2.8f, 0, 15}, false, true}, {{4.5f, 0, 15}, false, false}, {{0, 0, 8}, false, false}}) {
		Dummies fight;
		if (c.wall) fight.world.Instantiate("Prefabs/Test/Wall", {.pose = Pose{{0, 0, 13}}});
		fight.MovePlayer(c.player);
		EnemyBase& guard = fight.Add("Guard", {0, 0, 10});
		fight.Play(0.2f);
		EXPECT_EQ(guard.HaveTarget, c.seen) << c.player.x << " " << c.player.z;
		EXPECT_EQ(guard.object->GetInChildren<PoolAutoRecycle>() != nullptr, c.seen) << "the sign over his head";
	}
}

TEST(Guard, GivesUpALongChaseAndWalksHome) {
	Dummies fight;
	Vec3 home{0, 0, 10};
	fight.MovePlayer({0, 0, 15});
	EnemyBase& guard = fight.Add("Guard", home);
	fight.Play(0.2f);
	fight.MovePlayer({25, 0, -25});
	ASSERT_TRUE(fight.PlayUntil([&] { return !guard.HaveTarget; }));
	// The player is far beyond this point, so the chase ends by the guard's distance from home and
	// not by catching up.
	EXPECT_NEAR(Away(guard, home), 9.5f, 1);
	// This corner is about 29 m from his home, so he does not pick up the chase again on his way
	// back.
	fight.MovePlayer({-25, 0, 25});
	EXPECT_TRUE(fight.PlayUntil([&] { return Away(guard, home) < 0.7f; }, 45));
	EXPECT_TRUE(guard.IsIn(State::Patrol));
}

TEST(Guard, WalksHisRoundFromTheNearestNodeOn) {
	Dummies fight;
	std::vector<Vec3> nodes{{10, 0, 10}, {14, 0, 10}, {14, 0, 14}};
	EnemyBase& guard = fight.Add("Guard", nodes[1]);
	guard.patrolStyle = EnemyBase::PatrolStyle::PatrolWithPath;
	guard.patrolPath = &AddPath(fight.world, nodes);
	// The style and the path are set after Add has made the guard, so his states are started anew
	// to work with them.
	guard.StartFsm();
	// He stands on node 1, the nearest, and so makes for node 2 first; node 0 after it shows that
	// the round closes.
	for (size_t node : {2, 0, 1, 2}) EXPECT_TRUE(fight.PlayUntil([&] { return Away(guard, nodes[node]) < 0.7f; }, 4)) << node;
}

TEST(Stroller, WalksAndRestsAroundWhereItBegan) {
	Dummies fight;
	EnemyBase& stroller = fight.Add("Stroller", {5, 0, 5});
	int rests = 0;
	for (; rests < 4; rests++) {
		auto* agent = stroller.GetComponent<NavAgent>();
		// One round is a walk that ends within 20 s and a rest that ends within 3.1 s. If either
		// takes longer, the loop breaks and the count below falls short of 4.
		if (!fight.PlayUntil([&] { return !agent->HasPath(); }, 20) || !fight.PlayUntil([&] { return agent->HasPath(); }, 3.1f))
			break;
		EXPECT_LT(Away(stroller, {5, 0, 5}), 15.5f);
	}
	EXPECT_EQ(rests, 4);
}

TEST(Hunter, ComesFromAnyDistanceAndStrikesOnlyAtRest) {
	Dummies fight;
	fight.MovePlayer({0, 0, 0});
	MovableEnemyBase& hunter = fight.Walker("Hunter", {0, 0, 25});
	fight.Play(1);
	hunter.EnterFrighten(); // afterwards he must set out anew, though the player stands where he stood
	fight.Play(1.4f);
	EXPECT_TRUE(hunter.IsStun && !hunter.HaveTarget);
	ASSERT_TRUE(fight.PlayUntil([&] { return hunter.CanFire(); }, 15));
	EXPECT_LE(Away(hunter, {0, 0, 0}), 2);
	// He could fire a moment ago from the same place, so the speed alone must forbid it.
	hunter.GetComponent<NavAgent>()->SetVelocity({1, 0, 0});
	EXPECT_FALSE(hunter.CanFire());
}

TEST(Hunter, WalksAroundWhoeverCannotMove) {
	Dummies fight;
	fight.MovePlayer({0, 0, 0});
	MovableEnemyBase &stunned = fight.Walker("Hunter", {0, 0, 6}), &hunter = fight.Walker("Hunter", {0.1f, 0, 10});
	EnemyBase& turret = fight.Add("TowerGatling", {0, 0, 4});
	stunned.Stun(5);
	// The stunned one is also pushed by 1 m, yet has to be found within 0.1 m of its place at the
	// end.
	stunned.TakeDamage({.direction = Forward, .hitBackDistance = 1});
	float nearest = 100;
	EXPECT_TRUE(fight.PlayUntil(
	    [&] {
		    // The closest approach is gathered on the way, since the final positions would not
		    // show that he had walked through somebody.
		    for (EnemyBase* other : {static_cast<EnemyBase*>(&stunned), &turret})
			    nearest = std::min(nearest, Away(hunter, other->object->Position()));
		    return Away(hunter, {0, 0, 0}) < 2.1f;
	    },
	    6));
	EXPECT_GT(nearest, 0.95f); // they are 1.1 m wide
	EXPECT_LT(Away(stunned, {0, 0, 6}), 0.1f);
}

TEST(Hunter, GoesRoundThoseWhoStandAndShoot) {
	Dummies fight;
	fight.MovePlayer({0, 0, 0});
	// The row is 5.2 m long with 1.3 m between centres, too tight for a walker 1.1 m wide if the
	// throwers are as wide. He has to go round an end.
	for (float x : {-2.6f, -1.3f, 0.0f, 1.3f, 2.6f}) fight.Add("Thrower", {x, 0, 7});
	fight.Play(1);
	EnemyBase& hunter = fight.Add("Hunter", {0.1f, 0, 11});
	EXPECT_TRUE(fight.PlayUntil([&] { return Away(hunter, {0, 0, 0}) < 2.1f; }, 8)) << Away(hunter, {0, 0, 0}) << " m away";
}

TEST(Hunter, FollowsThePlayerIntoAnotherBody) {
	Dummies fight;
	EnemyBase& hunter = fight.Add("Hunter", {0, 0, 9});
	fight.Play(0.2f);
	fight.Slime().ChangeToSlaveDirect("VendMachine");
	fight.Play(0.5f);
	// Without a real change of body the check below would pass for a hunter that still follows the
	// slime.
	ASSERT_NE(&fight.Player(), &fight.Slime());
	EXPECT_EQ(hunter.TargetTrans, fight.Player().object);
}

TEST(Walker, IsSlowedByWaterDroppingsAndItems) {
	struct Case {
		float normal, wet, item;
		bool slips;
		float speed, modifier;
	};
	// The parts add up: 1 - wet + item, less 0.8 for a slip, and not below 0. The last case gives
	// 1 - 0.5 + 0.25 = 0.75, and 4 * 0.75 = 3. In the first, 1.5 * 0.1 would be 0.15, but a walker
	// normally faster than 1 keeps a speed of 1; the second starts at 1 and does drop to 0.1.
	for (Case c : {Case{1.5f, 0.9f, 0, false, 1, 0.1f}, {1, 0.9f, 0, false, 0.1f, 0.1f}, {1, 0.9f, 0, true, 0, 0},
	         {10, 0, 0, true, 2, 0.2f}, {4, 0.5f, 0.25f, false, 3, 0.75f}}) {
		Dummies fight;
		fight.Hold(ItemEffectType::EnemySpeedModifier, c.item);
		EnemyBase& enemy = fight.Add("Dummy", {0, 0, 10});
		enemy.MoveSpeed = c.normal;
		enemy.OnActive();
		enemy.OnEnterWet(c.wet, 0);
		if (c.slips) enemy.StepOnShit();
		EXPECT_NEAR(enemy.GetComponent<NavAgent>()->speed, c.speed, 1e-5f);
		EXPECT_NEAR(enemy.GetSpeedModifier(), c.modifier, 1e-5f);
	}
}

TEST(Walker, ASecondPushReplacesTheFirstAndABlowStopsIt) {
	Dummies fight;
	EnemyBase& enemy = fight.Add("Dummy", {0, 0, 10});
	fight.Play(0.1f);
	enemy.TakeDamage({.direction = Forward, .hitBackDistance = 5});
	enemy.TakeDamage({.direction = Right, .hitBackDistance = 1, .damageType = DamageType::Melee});
	fight.Play(0.4f);
	// The blow of 1 carries him 1.7 m to the right, and z stays at 10, so nothing is left of the 5
	// m push forward.
	EXPECT_LT(Away(enemy, {1.7f, 0, 10}), 0.1f);
	// He is held for more than 0.4 s after the blow, but for no more than 0.6 s.
	EXPECT_TRUE(enemy.GetComponent<NavAgent>()->IsStopped());
	fight.Play(0.2f);
	EXPECT_FALSE(enemy.GetComponent<NavAgent>()->IsStopped());
}

TEST(Thrower, BacksAwayBeforeHeThrows) {
	Dummies fight;
	fight.MovePlayer({0, 0, 0});
	EnemyBase& thrower = fight.Add("Thrower", {0, 0, 2});
	fight.Play(0.2f);
	EXPECT_TRUE(thrower.IsIn(State::LeavingTarget));
	ASSERT_TRUE(fight.PlayUntil([&] { return thrower.CanFire(); }));
	EXPECT_GT(Away(thrower, {0, 0, 0}), 4);
	EXPECT_LT(Away(thrower, {0, 0, 0}), 7);
}

TEST(Tower, TurnsToWhoComesNearAndKeepsHim) {
	Dummies fight;
	EnemyBase& tower = fight.Add("Tower", {10, 0, 0});
	fight.Play(0.2f);
	EXPECT_FALSE(tower.CanFire());
	fight.MovePlayer({3, 0, 0});
	fight.Play(0.5f);
	// Half a second brings him halfway through the quarter turn, about 90 degrees a second, so 0.6
	// s more is enough to complete it.
	EXPECT_NEAR(Angle(tower.object->Forward(), Forward), 45, 4);
	fight.MovePlayer({-20, 0, 0});
	fight.Play(0.6f);
	// The player is now 30 m away, but a target once taken is kept.
	EXPECT_TRUE(tower.CanFire());
	EXPECT_LT(Angle(tower.object->Forward(), -Right), 1);

	EnemyBase& foe = fight.Add("Dummy", {10, 0, 6});
	tower.ChangeToFans();
	fight.Play(0.1f);
	EXPECT_EQ(tower.TargetTrans, foe.object) << "on the player's side it turns to his enemies";
}
