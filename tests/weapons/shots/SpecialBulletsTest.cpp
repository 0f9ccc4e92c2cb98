// The game's own boomerang, bomb, words, cans, ring and shells.
#include "game/weapons/shots/SpecialBullets.h"

#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/render/MeshShape.h"
#include "tests/weapons/Posts.h"

namespace {
struct SpecialShots : testing::Test, Posts {
	BulletBase& Fire(const std::string& kind, const BulletData& data = {}, Vec3 from = Up) {
		return Shoot("Prefabs/Weapon/Bullet/Bullet_" + kind, data, from);
	}
	void PlayOut(BulletBase& shot, float rate = 60) {
		// The cap of six seconds, 360 frames at 60 Hz, keeps a shot that never ends from hanging
		// the test.
		for (int frames = int(rate * 6); frames > 0 && shot.IsFlying(); frames--) world.Frame(1 / rate);
	}
};
} // namespace

TEST_F(SpecialShots, AllFlyTheSameAtAnyFrameRateAndStandStillInAPause) {
	for (const char* kind : {"Boomerang", "Word", "Can", "Ring", "Shell", "Bomb"}) {
		SCOPED_TRACE(kind);
		std::vector<Vec3> ends;
		for (float rate : {30.0f, 144.0f}) {
			BulletBase& shot = Fire(kind, {.startSpeed = 10}, Up * 5.0f);
			Play(0.5f, rate);
			ends.push_back(shot.object->Position());
			GameManager::Instance()->GamePause();
			Play(0.5f, rate);
			EXPECT_EQ(shot.object->Position(), ends.back());
			GameManager::Instance()->GameResume();
			shot.OnHitDestroy();
		}
		// Half a second at speed 10 covers about 5; without this bound, two shots that never moved
		// would pass the comparison below.
		EXPECT_GT(ends[0].z, 4);
		EXPECT_LT(Distance(ends[0], ends[1]), kind == std::string("Bomb") ? 0.25f : 0.02f); // a bomb goes by physics steps
	}
}

TEST_F(SpecialShots, ABoomerangStrikesOnBothWaysAndIsCaughtHoweverLongItsSteps) {
	Post& between = Stand(Side::Enemy, {0, 0, 3});
	SceneObject* hand = world.Create("Hand");
	hand->SetPosition(Up);
	for (float rate : FrameRates) {
		BulletBase& shot = Fire("Boomerang", {.multiHit = true, .multiHitInterval = 0.25f});
		shot.SetMuzzleTrans(hand);
		PlayOut(shot, rate);
		EXPECT_NEAR(shot.TimeElapsed(), 1, 0.07f) << rate;
		EXPECT_LT(Distance(shot.object->Position(), Up), 0.2f) << rate;
		// Emptying the list lets the next frame rate count from zero on the same post.
		EXPECT_EQ(std::exchange(between.hits, {}).size(), 2u) << rate;
	}
}

TEST_F(SpecialShots, ABombBouncesBackWarnsAndGoesOffByItsFuseOrOnAFoe) {
	Wall(3, 1);
	Post& aside = Stand(Side::Enemy, {3, 0, 0});
	BulletBase& timed = Fire("Bomb");
	Play(0.8f);
	EXPECT_LT(timed.GetComponent<Body>()->Velocity().z, 0);
	EXPECT_FALSE(timed.GetComponent<Animator>()->IsIn("Hint"));
	Play(0.5f);
	EXPECT_TRUE(timed.GetComponent<Animator>()->IsIn("Hint"));
	// After this 1.8 seconds have passed: no warning at 0.8, the warning at 1.3, and the blast
	// before the next check.
	Play(0.5f);
	ASSERT_EQ(aside.hits.size(), 1u);
	EXPECT_EQ(aside.hits[0].dmg, 50) << "its own, where the weapon names no radius";

	// Aimed at the post from two units away, it has to go off within 0.3 seconds, before the fuse
	// would even warn.
	Fire("Bomb", {.explosionRadius = 1, .explosionDamage = 9}, {3, 1, -2});
	Play(0.3f);
	EXPECT_EQ(aside.hits.size(), 2u);
	// Outlasts the fuse: a bomb spent on a foe must not go off again.
	Play(2);
	EXPECT_EQ(aside.hits.size(), 2u);
}

TEST_F(SpecialShots, WordsAndCansShowOneModelAndStrikeOnlyTheFirstInARow) {
	Post &first = Stand(Side::Enemy, {0, 0, 2}), &second = Stand(Side::Enemy, {0, 0, 3});
	for (const char* kind : {"Word", "Word", "Word", "Word", "Can"}) { // the same word, out of the pool again
		BulletBase& shot = Fire(kind);
		// A pooled shot that kept the model of its last flight would count two here.
		EXPECT_EQ(shot.object->GetAllInChildren<MeshShape>().size(), 1u);
		Play(1, 15);
	}
	EXPECT_EQ(first.hits.size(), 5u);
	EXPECT_TRUE(second.hits.empty());
	// The can was fired last, so after this it is 7.5 seconds old and still there; one second
	// later it has to be gone.
	Play(6.5f);
	auto* can = world.Find<BulletShoumaiji>();
	ASSERT_TRUE(can);
	EXPECT_NEAR(can->object->Position().y, 0.15f, 0.1f) << "it lies on the ground";
	Play(1);
	EXPECT_FALSE(world.Find<BulletShoumaiji>());
}

TEST_F(SpecialShots, AShakenCanBurstsAndStrikesAllAroundOnce) {
	Post &met = Stand(Side::Enemy, {0, 0, 3}), &beside = Stand(Side::Enemy, {1.3f, 0, 3}), &far = Stand(Side::Enemy, {4, 0, 3});
	// The two damages differ to show that the burst uses the shot's own 7. One hit on the post it
	// met also rules out a direct hit on top.
	Fire("ShakenCan", {.damage = 7, .explosionDamage = 99});
	Play(0.5f);
	for (Post* victim : {&met, &beside}) {
		ASSERT_EQ(victim->hits.size(), 1u);
		EXPECT_TRUE(victim->hits[0].dmg == 7 && victim->hits[0].damageType == DamageType::Explosion);
	}
	EXPECT_TRUE(far.hits.empty());
	EXPECT_FALSE(world.Find<BulletShoumaiji>()) << "it doesn't lie about";
}

TEST_F(SpecialShots, ThePlayersRingGoesOnToTheWallAndAnEnemysEndsAtItsVictim) {
	Wall(7);
	for (Side side : {Side::Enemy, Side::Player}) {
		Post &first = Stand(side, {0, 0, 3}), &second = Stand(side, {0, 0, 5}), &hidden = Stand(side, {0, 0, 9});
		// Tilted 30 degrees down from height one, a straight flight would meet the ground after
		// about 1.7 units, short of the first post.
		Pose downwards{Up, Euler({30, 0, 0})};
		PlayOut(*BulletBase::Launch("Prefabs/Weapon/Bullet/Bullet_Ring", downwards, side == Side::Enemy, {}));
		EXPECT_EQ(first.hits.size(), 1u);
		EXPECT_EQ(second.hits.size(), side == Side::Enemy ? 1u : 0u);
		EXPECT_TRUE(hidden.hits.empty());
	}
}

TEST_F(SpecialShots, AnAimedShellComesDownNearItsPointAndLeavesTheNextFlightAlone) {
	auto landing = [&](const BulletData& data) {
		BulletBase& shell = Fire("Shell", data, Up * 2.0f);
		PlayOut(shell);
		float z = shell.object->Position().z;
		// The next shot has to reuse this shell, or the last check could not catch an aim left
		// over from an earlier flight.
		Play(0.1f); // back in the pool
		return z;
	};
	float unaimed = landing({});
	EXPECT_NEAR(landing({.isForceToTarget = true, .targetPoint = {0, 0, 8}}), 7.5f, 0.5f);
	EXPECT_NEAR(landing({.isForceToTarget = true}), 0, 0.01f) << "aimed at its own feet";
	EXPECT_NEAR(landing({}), unaimed, 0.01f);
}

TEST_F(SpecialShots, ADroppedThingLandsOnItsPointOnTime) {
	for (auto [speed, rate, halfWay] :
	    {std::tuple{5.0f, 30.0f, Vec3(0, 3.75f, 5)}, {5, 144, {0, 3.75f, 5}}, {0, 60, {0, 0, 10}}}) {
		SceneObject* thing = world.Create("Thing");
		thing->SetPosition(Up * 5.0f);
		auto* motion = thing->AddComponent<ProjectileMotion>();
		// The height of 3 plays no part: the thing ends at height 0. Ten units at speed 5 take 2
		// seconds, and halfway it has fallen 5 * 0.5 * 0.5 = 1.25, to 3.75. At speed 0 it is there
		// by the first check.
		motion->targetPosition = {0, 3, 10};
		motion->initialVelocity = speed;
		Play(1, rate);
		EXPECT_LT(Distance(thing->Position(), halfWay), 0.01f);
		Play(2, rate);
		EXPECT_EQ(thing->Position(), Vec3(0, 0, 10));
	}
}
