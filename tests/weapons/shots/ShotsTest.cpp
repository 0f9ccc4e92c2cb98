// Flights, whom they strike, and what they leave behind.
#include "engine/physics/Body.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "game/actors/PropHolder.h"
#include "game/core/PoolManager.h"
#include "game/effects/Building.h"
#include "game/weapons/shots/FlyingBullets.h"
#include "game/weapons/shots/GroundAreas.h"
#include "tests/weapons/Posts.h"

using namespace GameConstant;
using Side = Posts::Side;

// ---- Nothing is passed through

TEST(Shots, NeverPassAThinWallOrASmallEnemyAtAnyFrameRate) {
	Posts fight;
	// The small one is raised to 0.95 m so that his tiny body lies in the line of the shots at 1
	// m. The hidden one stands behind the wall, which must stop even a shot with a piercing budget
	// of 5.
	Post &small = fight.Stand(Side::Enemy, {3, 0.95f, 7}), &hidden = fight.Stand(Side::Enemy, {0, 0, 7.5f});
	small.object->SetLocalScale(Vec3(0.05f)); // 4 cm wide
	fight.Wall(7.05f, 0.01f);
	for (const char* kind : {"Test/Bullet", "Test/Dart", "Test/Dagger"})
		for (float rate : FrameRates)
			for (float speed : {10.0f, 47.0f, 300.0f})
				for (float start : {0.0f, 3.33f, 6.6f}) {
					SCOPED_TRACE(testing::Message() << kind << " at " << speed << " m/s from " << start << ", " << rate << " Hz");
					small.hits.clear();
					BulletBase& stopped = fight.Shoot(kind, {.startSpeed = speed, .PierceTime = 5}, {0, 1, start});
					BulletBase& hitting = fight.Shoot(kind, {.startSpeed = speed}, {3, 1, start});
					// Ends as soon as both have stopped, and after one second at the latest.
					for (int i = 0; i < rate && (stopped.IsFlying() || hitting.IsFlying()); i++) fight.world.Frame(1 / rate);
					// This allows 6.75 to 7.05 m, so the shot has to come to rest at the near face
					// of the wall and not behind it.
					ASSERT_NEAR(stopped.object->Position().z, 6.9f, 0.15f);
					ASSERT_EQ(hidden.hits.size(), 0u);
					// Counted by type because a dagger also leaves bleeding hits, which are no
					// second strike.
					ASSERT_EQ(std::ranges::count(small.hits, DamageType::Bullet, &DamageInfo::damageType), 1);
				}
}

TEST(Shots, ABarrelThatPokesThroughAWallOrAnEnemyDoesntShootBeyond) {
	Posts fight(R"({"WeaponCannon": {"mMuzzleGo": "Muzzle", "mBulletGo": "Test/Bullet"},
		"children": {"Muzzle": {"position": [0, 1, 2]}}})");
	fight.Holder(Side::Player);
	fight.Wall(-0.42f); // at his back
	// The muzzle is 2 m ahead of the holder, so the near one stands between him and the muzzle,
	// where a shot begun at the muzzle would miss him and strike the far one.
	Post &near = fight.Stand(Side::Enemy, {0, 0, 1}), &far = fight.Stand(Side::Enemy, {0, 0, 4});
	fight.Arms().Attack();
	fight.Play(1);
	// Now the wall is nearer than the enemy, so the second attack must add no hit. The wall at his
	// back must not have stopped the first.
	fight.Wall(0.5f);
	fight.Arms().Attack();
	fight.Play(1);
	EXPECT_EQ(near.hits.size(), 1u);
	EXPECT_EQ(far.hits.size(), 0u);
}

TEST(Shots, FollowTheirSpeedCurveOverTheirLife) {
	Posts fight;
	BulletBase& shot = fight.Shoot("Test/Bullet");
	shot.enableSpeedCurve = true;
	shot.speedCurve = Curve::Linear({{0, 1}, {0.5f, 0}, {1, 0}}); // stands after 1.5 s
	fight.Play(2);
	// The speed falls evenly from 10 m/s to nothing, 5 m/s on average over 1.5 s, which makes 7.5
	// m.
	EXPECT_NEAR(shot.object->Position().z, 7.5f, 0.1f);
}

// ---- Whom they strike

TEST(Shots, StrikeTheOtherSideOnly) {
	struct Case {
		Side shooter;
		std::vector<size_t> struck; // a player, an enemy, a friend, a hypnotized one; a shield stops it
	} const cases[] = {{Side::Player, {0, 1, 0, 1, 0}}, {Side::Enemy, {1, 0, 1, 1, 1}}, {Side::Friend, {0, 1, 0, 0, 0}},
	    {Side::Hypnotized, {1, 1, 1, 1, 1}}};
	for (const Case& c : cases) {
		Posts fight;
		Post& shooter = fight.Stand(c.shooter, {0, 0, 0});
		std::vector<Post*> row;
		for (Side side : {Side::Player, Side::Enemy, Side::Friend, Side::Hypnotized})
			row.push_back(&fight.Stand(side, {0, 0, 2 + float(row.size())}));
		fight.Wall(8, 0.1f, LayerMask_Shield).SetParent(row[0]->object); // carried, but no part of his body
		// A budget of 9 exceeds the four in the row, so that it cannot be what ends the flight.
		auto* shot = BulletBase::Launch("Test/Bullet", {Up}, shooter.player, {.attacker = &shooter, .PierceTime = 9});
		fight.Play(1);
		std::vector<size_t> struck;
		for (Post* post : row) struck.push_back(post->hits.size());
		// The fifth entry is 1 if the shot has ended. Without the shield at 8 m it would still be
		// under way after this second.
		struck.push_back(!shot->IsFlying());
		EXPECT_EQ(struck, c.struck) << int(c.shooter);
		EXPECT_TRUE(shooter.hits.empty());
	}
}

TEST(Shots, PierceAsManyAsTheirBudgetAndEachOnceAtAnyFrameRate) {
	Posts fight;
	for (int i = 0; i < 4; i++) fight.Stand(Side::Enemy, {0, 0, 3 + 0.3f * float(i)}); // within one another
	for (float rate : FrameRates)
		for (int budget : {0, 1, 3, 9}) {
			fight.Shoot("Test/Bullet", {.PierceTime = budget});
			fight.Play(0.7f, rate);
			int place = 0;
			// Relies on the posts being found in the order in which they were stood: a budget of 3
			// must give 1, 1, 1, 0 from front to back.
			for (Post* post : fight.world.FindAll<Post>())
				EXPECT_EQ(std::exchange(post->hits, {}).size(), size_t(place++ < std::max(1, budget))) << rate << " " << budget;
		}
}

TEST(Shots, AMultiHitOneStrikesAgainAfterItsIntervalAndNoWallStopsIt) {
	Posts fight;
	Post& post = fight.Stand(Side::Enemy, {0, 0, 1});
	fight.Wall(0.3f);
	fight.Shoot("Test/Bullet", {.startSpeed = 1, .multiHit = true, .multiHitInterval = 0.3f}); // 0.85 s within him
	fight.Play(2);
	// Strikes fall at 0, 0.3 and 0.6 s after entry; by 0.9 s the shot has left him.
	EXPECT_EQ(post.hits.size(), 3u);
}

TEST(Shots, HandOverTheirRecordAndMayTakeTheSlimesDamage) {
	Posts fight;
	Post& post = fight.Stand(Side::Enemy, {0, 0, 2});
	fight.Shoot("Test/Bullet", {.damage = 7, .knockBack = 2, .screenShake = 1, .criticalRate = 0.5f, .damageTags = {{}}});
	fight.Play(0.5f);
	ASSERT_EQ(post.hits.size(), 1u);
	const DamageInfo& hit = post.hits[0];
	// The record goes over into the hit unchanged except for the shake, which is 0 although the
	// shot was given 1.
	EXPECT_EQ(std::tuple(hit.dmg, hit.hitBackDistance, hit.screenShake, hit.criticalRate, hit.damageTags.size(), hit.damageType),
	    std::tuple(7, 2.0f, 0.0f, 0.5f, size_t(1), DamageType::Bullet));
	// The body begins 0.4 m before its centre, hence 1.6. Both errors are added and share one
	// tolerance.
	EXPECT_LT(Distance(hit.hitPoint, {0, 1, 1.6f}) + Distance(hit.direction, Forward), 0.02f);

	BulletBase& shot = fight.Shoot("Test/Tracer");
	shot.UseMasterDmg = true;
	shot.damageRatio = 3;
	// The damage of 1 handed over must give way to three times the slime's own.
	shot.InitBullet(true, Forward, {.damage = 1});
	EXPECT_EQ(shot.mBulletData.explosionDamage, 3 * fight.Slime().propHolder->GetPropValueInt(PropType::AttackDamage, 1, 0));
	post.IsFriend = true;
	// The shot is declared not to be the player's, but its attacker is a friend, and that makes it
	// count as his. The damage stays the 1 from the record, although UseMasterDmg was set above.
	shot.InitBullet(false, Forward, {.attacker = &post, .damage = 1});
	EXPECT_TRUE(shot.IsPlayerWeapon && shot.damage == 1);
}

TEST(Shots, ShatterOnlyWhatBreaksEasilyButBlastsShatterAll) {
	Posts fight;
	Ref<Building> easy = fight.Wall(2, 0.1f, LayerMask_Breakable).AddComponent<Building>();
	Ref<Building> solid = fight.Wall(4, 0.1f, LayerMask_Breakable).AddComponent<Building>();
	easy->EasyBreak = true;
	// One shot for each wall: the second starts behind the first wall and so meets the solid one.
	for (float from : {0.0f, 3.0f}) fight.Shoot("Test/Bullet", {}, {0, 1, from});
	fight.Play(1);
	EXPECT_TRUE(easy->IsBroken() && !solid->IsBroken());
	fight.Shoot("Test/Bomb", {.explosionRadius = 1}, {0, 1, 3});
	fight.Play(1);
	EXPECT_TRUE(solid->IsBroken());
}

TEST(Shots, AHomingOneTurnsToOneEnemyAfterTheOtherAtAnyFrameRate) {
	for (float rate : FrameRates) {
		Posts fight;
		EnemyBase &first = fight.Target({3, 0, 5}), &second = fight.Target({-3, 0, 12});
		// Both enemies stand 3 m off the straight line, on opposite sides, so the shot must turn
		// twice. With damage 1, the loss is also the number of strikes.
		fight.Shoot("Test/Bullet", {.damage = 1, .PierceTime = 2, .IsFollow = true, .followRange = 15});
		fight.Play(3, rate);
		EXPECT_EQ(std::pair(Armed::Lost(first), Armed::Lost(second)), std::pair(1, 1)) << rate;
	}
}

// ---- The pool

TEST(Shots, GoBackOnceAndNothingOfOneFlightReachesTheNext) {
	Posts fight;
	int spent = 0, ended = 0;
	BulletBase& shot = fight.Shoot("Test/Tracer");
	shot.OnHitCallBack = [&](Vec3) { spent++; };
	shot.OnFlightEnd = [&] { ended++; };
	fight.Play(0.9f);
	shot.OnHitDestroy(0.5f); // its life ends before that
	// Two delayed ends are now pending, due at 1.4 s and 1.2 s, while the life runs out at about 1
	// s. Together they may count as one hit and give the shot back once.
	shot.OnHitDestroy(0.3f);
	fight.Play(0.15f);
	ASSERT_FALSE(shot.object->IsActive());

	ASSERT_EQ(&fight.Shoot("Test/Tracer"), &shot);
	// Had the shot been given back twice, the pool would hand out the same object again here.
	EXPECT_NE(&fight.Shoot("Test/Tracer"), &shot);
	shot.OnHitCallBack = [&](Vec3) { spent++; };
	fight.Play(0.9f);
	// The delays of the first flight would have run out 0.15 s and 0.35 s into this one and must
	// not cut it short.
	EXPECT_TRUE(shot.IsFlying());
	fight.Play(0.2f);
	// The second flight sets no OnFlightEnd, so an end count of 2 would mean that the old listener
	// was still there.
	EXPECT_EQ(std::pair(spent, ended), std::pair(1, 1)) << "running out is no hit";
}

TEST(Shots, OneThatItsOwnHitSendsOffAnewLeavesTheOldSweep) {
	for (const char* kind : {"Test/Bullet", "Test/Dart", "Test/Dagger"}) {
		Posts fight;
		// They stand 1 cm apart, so at 300 m/s the same sweep finds both, and the budget of 2
		// would allow both hits.
		Post &first = fight.Stand(Side::Enemy, {0, 0, 2}), &beside = fight.Stand(Side::Enemy, {0, 0, 2.01f});
		BulletBase& shot = fight.Shoot(kind, {.startSpeed = 300, .PierceTime = 2});
		bool again = false;
		// In the middle of the hit the shot goes back to the pool and is sent off again from x =
		// 9, slowly. What remains of the old sweep must then be dropped. The flag keeps the
		// replacement to the first hit.
		first.onHit = [&] {
			if (std::exchange(again, true)) return;
			PoolManager::RecycleObj(shot.object);
			fight.Shoot(kind, {.startSpeed = 1}, {9, 1, 0});
		};
		fight.Play(0.2f);
		EXPECT_TRUE(shot.IsFlying() && shot.object->Position().x == 9 && beside.hits.empty()) << kind;
	}
}

TEST(Shots, TheSparksOfAllHitsComeFromOneObjectEachAtItsOwnPlace) {
	Posts fight(R"({"SharedBurst": {}, "children": {"Sparks": {"ParticleEffect": {"bursts": [{"count": 3}], "most": 3,
		"ahead": true, "angle": 0, "extent": [0, 0, 0], "speed": [2, 2], "life": [1, 1]}}}})");
	for (int round = 0; round < 2; round++) { // the second after it has come to rest
		ShowEffect("Test/Arms", {{5, 1, 0}, LookRotation(Right)});
		ShowEffect("Test/Arms", {{0, 1, 5}, NoRotation});
		fight.Play(0.5f);
		auto& sparks = fight.world.FindDeep("Sparks")->GetComponent<ParticleEffect>()->Particles();
		// Two bursts of 3 are alive together, although "most" is 3. After 0.5 s at 2 m/s each
		// spark is 1 m ahead of its own place: x from 5 to 6 for the first effect, z from 5 to 6
		// for the second.
		ASSERT_EQ(sparks.size(), 6u);
		EXPECT_LT(Distance(sparks.front().place, {6, 1, 0}) + Distance(sparks.back().place, {0, 1, 6}), 0.01f);
		fight.Play(1);
		// 1.5 s have passed by now, more than the life of 1 s, so the next round begins with the
		// object at rest.
		EXPECT_TRUE(sparks.empty());
	}
}

// ---- Thrown things

TEST(Thrown, ComeDownOnTheAimedPointAtAnyFrameRate) {
	Posts fight;
	for (float rate : FrameRates)
		for (Vec3 aim : {Vec3(0, 0, 10), Vec3(-4, 0, 1), Vec3(0, 0, 0)}) { // the last right below: no time of flight
			// Far from all the aims, so that a bomb which does not come down at all fails the
			// check.
			Vec3 landed{99, 99, 99};
			fight.Shoot("Test/Bomb", {.isForceToTarget = true, .targetPoint = aim}, Up * 3.0f).OnHitCallBack = [&](Vec3 at) {
				landed = at;
			};
			fight.Play(1.2f, rate);
			EXPECT_LT(Distance(landed, aim), 0.05f) << rate << " Hz, to z = " << aim.z;
		}
	BulletBase& stalled = fight.Shoot("Test/Bomb");
	// Without speed no time of flight can be reckoned from the distance; the bomb must end
	// nonetheless instead of hanging in the air.
	stalled.startSpeed = 0;
	stalled.InitBullet(true, Forward, {.isForceToTarget = true, .targetPoint = {0, 0, 2}});
	fight.Play(0.5f);
	EXPECT_FALSE(stalled.IsFlying());
}

TEST(Thrown, ABlastStrikesEachFoeInItsSphereOnceAndPullsInwards) {
	Posts fight;
	// The far one begins at 3.2 m from the centre, just outside the radius of 3.
	Post &near = fight.Stand(Side::Enemy, {2, 0, 5}), &far = fight.Stand(Side::Enemy, {-3.6f, 0, 5});
	Post& own = fight.Stand(Side::Player, {-1, 0, 5});
	// A second collider in the sphere must not bring a second hit.
	near.object->AddComponent<SphereCollider>();
	fight.Shoot("Test/Bomb",
	    {.damage = 1, .explosionRadius = 3, .explosionDamage = 40, .isForceToTarget = true, .targetPoint = {0, 0, 5}});
	fight.Play(1);
	ASSERT_EQ(near.hits.size(), 1u);
	EXPECT_EQ(std::pair(near.hits[0].dmg, near.hits[0].damageType), std::pair(40, DamageType::Explosion));
	// He stands on the +x side of the centre, so a direction towards -x draws him in.
	EXPECT_LT(near.hits[0].direction.x, -0.99f);
	EXPECT_TRUE(far.hits.empty() && own.hits.empty());
}

TEST(Thrown, ABlastMayShakeThePictureButNotForACompanion) {
	Posts fight;
	fight.Play(5); // the camera has come to rest
	Cameras& cameras = fight.world.Get<Cameras>();
	Vec3 calm = cameras.Now().ToScreen(fight.Slime().object->Position());
	// The companion comes first: his blast must leave the picture still, whereas the other one
	// disturbs the calm view that both are compared with.
	for (bool companion : {true, false}) {
		Explosion blast;
		blast.shakes = true;
		blast.hit.isSmallWeapon = companion;
		blast.GoOff();
		auto shaken = [&] { return Distance(calm, cameras.Now().ToScreen(fight.Slime().object->Position())) > 1; };
		EXPECT_NE(fight.PlayUntil(shaken, 0.3f), companion);
	}
}

TEST(Thrown, ADaggerRidesOnItsVictimForTwoSecondsAndHeBleeds) {
	Posts fight;
	Post& post = fight.Stand(Side::Enemy, {0, 0, 2});
	BulletBase& dagger = fight.Shoot("Test/Dagger", {.damage = 9});
	fight.Play(0.5f);
	post.object->SetPosition({5, 0, 2});
	fight.Play(1.5f);
	EXPECT_NEAR(dagger.object->Position().x, 5, 0.01f);
	// Still there 2 s after the launch and gone at 2.3 s, so the two seconds run from the hit, not
	// from the launch.
	EXPECT_TRUE(dagger.object->IsActive());
	fight.Play(0.3f);
	EXPECT_FALSE(dagger.object->IsActive());
	ASSERT_GT(post.hits.size(), 2u);
	EXPECT_EQ(std::pair(post.hits[0].dmg, post.hits.back().damageType), std::pair(9, DamageType::Dot));

	// Thrown from x = 5, since that is where the victim was moved to.
	fight.Shoot("Test/Dagger", {}, {5, 1, 0});
	fight.Play(0.3f);
	post.object->SetActive(false); // as into the pool, and out again
	post.object->SetActive(true);
	post.hits.clear();
	fight.Play(3);
	EXPECT_TRUE(post.hits.empty());
}

TEST(Thrown, AHurledEnemyHurtsThePlayerHeCrashesIntoAndComesIntoPlayWhereverHeLands) {
	for (const char* kind : {"BulletThrowEnemy", "BulletThrowUpEnemy"})
		for (bool crashes : {true, false}) {
			SCOPED_TRACE(testing::Message() << kind << " " << crashes);
			Posts fight;
			// Either in the line of flight, 3 m ahead of the start, or 9 m aside.
			Post& player = fight.Stand(Side::Player, {crashes ? 0 : 9, 0, -18});
			SceneObject* root =
			    fight.world.Instantiate("Prefabs/AllItem/Enemy/Enemy_Zombie", {fight.Room().object, Pose{{0, 0.2f, -21}}});
			EnemyBase& enemy = *root->GetInChildren<EnemyBase>();
			// The type is looked up by name, so the cast holds only for kinds derived from
			// BulletBase.
			static_cast<BulletBase*>(root->AddComponent(*FindType(kind)))->InitBullet(false, Forward, {.damage = 12});
			fight.Play(crashes ? 0.04f : 0.9f);
			EXPECT_FALSE(enemy.IsActive);
			// A crash must bring the enemy into play almost at once; one who meets nobody gets up
			// to 20 s to land.
			ASSERT_TRUE(fight.PlayUntil([&] { return enemy.IsActive; }, crashes ? 0.3f : 20));
			fight.Play(0.1f);
			EXPECT_EQ(player.hits.size(), size_t(crashes));
			// What made him a missile must be gone once he is in play, and he has to stand upright
			// on the floor.
			EXPECT_FALSE(root->GetComponent<Body>() || root->GetComponent<BulletBase>());
			EXPECT_GT(enemy.object->Up().y, 0.99f);
			EXPECT_NEAR(enemy.object->Position().y, 0, 0.2f);
		}
}

// ---- Areas and wounds

TEST(Areas, BurnTheOtherSideEveryHalfSecondUntilTheyGoOut) {
	// 1.8 s of burning strikes at 0, 0.5, 1 and 1.5 s, four times in all.
	for (auto [duration, strikes] : {std::pair{1.8f, 4u}, {0.0f, 0u}}) {
		Posts fight;
		Post &foe = fight.Stand(Side::Enemy, {1.5f, 0, 5}), &own = fight.Stand(Side::Player, {-1, 0, 5});
		// His body begins 2.6 m from the centre and must stay unburnt, so the range of 4 given
		// below cannot be a radius.
		Post& outside = fight.Stand(Side::Enemy, {0, 0, 8});
		foe.object->AddComponent<SphereCollider>();
		fight.Shoot("Test/Firebomb",
		    {.damage = 6,
		        .groundEffectRange = 4,
		        .isForceToTarget = true,
		        .targetPoint = {0, 0.25f, 5},
		        .continueTime = duration});
		fight.Play(4);
		// The comparison serves as the tolerance: 1 for the area without duration, 0 for the
		// other.
		EXPECT_NEAR(double(foe.hits.size()), strikes, duration == 0) << "one that lasts no time may strike once";
		for (const DamageInfo& hit : foe.hits) EXPECT_EQ(std::pair(hit.dmg, hit.damageType), std::pair(6, DamageType::Fire));
		EXPECT_TRUE(own.hits.empty() && outside.hits.empty());
		// The object outlives its strikes for a while and has to be gone 4 s later.
		ASSERT_TRUE(fight.world.Find<GroundEffectBase>());
		fight.Play(4);
		EXPECT_FALSE(fight.world.Find<GroundEffectBase>());
	}
}

TEST(Areas, OneThatStartsByItselfMayTakeTheSlimesDamage) {
	Posts fight(R"({"from": "Test/Patch", "GroundEffectBase": null, "GroundEffectDot": {"ActiveLayerMask": ["Enemy"],
		"UseMasterDamage": true, "MasterDamageRatio": 2, "radius": 3, "fireTime": 0.8, "DamageType": "Poison"}})");
	Post& foe = fight.Stand(Side::Enemy, {3, 0, 0});
	fight.world.Instantiate("Test/Arms");
	fight.Play(2);
	// 0.8 s leave room for strikes at 0 and 0.5 s.
	ASSERT_EQ(foe.hits.size(), 2u);
	EXPECT_EQ(foe.hits[0].dmg, 2 * fight.Slime().propHolder->GetPropValueInt(PropType::AttackDamage, 1, 0));
	EXPECT_EQ(foe.hits[0].damageType, DamageType::Poison);
}

TEST(Areas, AWoundTicksTenTimesASecondOnItsFirstVictim) {
	Posts fight(R"({"DotBase": {"dotDamage": 3}})");
	Post &first = fight.Stand(Side::Enemy, {0, 0, 0}), &second = fight.Stand(Side::Enemy, {2, 0, 0});
	Ref<DotBase> wound = fight.world.Instantiate("Test/Arms")->GetComponent<DotBase>();
	wound->StartEffect(&first);
	// A wound that already has a victim must ignore this call.
	wound->StartEffect(&second);
	fight.Play(5);
	// Ten a second give 30 hits in 3 s, so within these 5 s the wound has run out and removed
	// itself. The single ticks vary between 1 and the dotDamage of 3.
	EXPECT_NEAR(double(first.hits.size()), 30, 1);
	auto [least, most] = std::ranges::minmax(first.hits, {}, &DamageInfo::dmg);
	EXPECT_EQ(std::pair(least.dmg, most.dmg), std::pair(1, 3));
	EXPECT_TRUE(second.hits.empty() && !wound);
}

TEST(Areas, AWoundByThePlayerGainsWhatItemsAdd) {
	// With a dotDamage of 1 a tick can only be 1, so the gain shows without chance: 1 * (1 + 2) =
	// 3 for the player.
	Posts fight(R"({"DotBase": {"dotDamage": 1}})");
	Post& foe = fight.Stand(Side::Enemy, {0, 0, 0});
	TheRun().AddTempEffectData({.effectType = ItemEffectType::StatDamageBonus, .effectValue = 2});
	for (bool byPlayer : {false, true}) {
		foe.hits.clear();
		fight.world.Instantiate("Test/Arms")->GetComponent<DotBase>()->StartEffect(&foe, byPlayer);
		fight.Play(5); // until it is over
		ASSERT_FALSE(foe.hits.empty());
		EXPECT_EQ(foe.hits[0].dmg, byPlayer ? 3 : 1);
	}
}
