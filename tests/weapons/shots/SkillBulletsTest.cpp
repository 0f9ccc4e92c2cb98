// What skills send off: shots, charges, volumes, areas, lightning and light.
#include "game/weapons/shots/SkillBullets.h"

#include "engine/physics/Body.h"
#include "engine/render/Particles.h"
#include "game/weapons/arms/Sprayers.h"
#include "tests/weapons/Posts.h"

using namespace GameConstant;

namespace {
using PostSide = Posts::Side;

// Builds skill shots from bare components instead of prefabs. A test makes one, sets its fields
// and only then calls Send, which is where the flight begins.
struct SkillShots : testing::Test, Posts {
	/// Not yet sent off; 1 m above the origin, looking along +z.
	template <class T>
	Ref<T> Make() {
		SceneObject* made = world.Create("Shot");
		made->SetPosition(Up);
		made->SetLayer(LayerMask_Weapon);
		T* shot = made->AddComponent<T>();
		// Send declares the shot the player's, so this is the mask that decides what it meets.
		shot->mFromPlayerLayerMask = {world.LayerMask("Enemy", "Wall")};
		return shot;
	}
	template <class T>
	Ref<T> MakeVolume() {
		// A volume needs a trigger and a body to notice whom it overlaps; the body is kinematic so
		// that physics doesn't push it about.
		Ref<T> shot = Make<T>();
		shot->object->template AddComponent<SphereCollider>()->isTrigger = true;
		shot->object->template AddComponent<Body>()->SetKinematic(true);
		return shot;
	}
	static void Send(BulletBase* shot, const BulletData& data) { shot->InitBullet(true, Forward, data); }
	std::vector<EnemyBase*> Row(int count) {
		std::vector<EnemyBase*> row;
		// At 3, 6, 9 m and so on: neighbours are 3 m apart, which a followRange of 4 can bridge,
		// while the one after next is out of reach.
		for (int i = 0; i < count; i++) row.push_back(&Target({0, 0, 3 + 3 * float(i)}));
		return row;
	}
	static std::vector<int> Losses(const std::vector<EnemyBase*>& row) {
		std::vector<int> lost;
		for (EnemyBase* enemy : row) lost.push_back(Lost(*enemy));
		return lost;
	}
	// Since it counts posts, a test that uses it must not stand any of its own.
	size_t BeamsShown() { return world.FindAll<Post>().size(); } // Test/Post stands in for a beam
};
} // namespace

TEST_F(SkillShots, AShotTellsOfEachActorOnce) {
	for (float z : {2.0f, 4.0f, 6.0f}) Stand(PostSide::Enemy, {0, 0, z});
	auto shot = Make<BulletSkillNormal>();
	Send(shot, {.PierceTime = 2});
	int told = 0;
	shot->OnHitCallBack = [&](Vec3) { told++; };
	Play(1);
	EXPECT_EQ(told, 2);
	// These shots are destroyed at their end, which empties the reference.
	EXPECT_FALSE(shot);
}

TEST_F(SkillShots, GravityBendsAShotTheSameAtAnyFrameRateAndLeavesItsSpeed) {
	for (float rate : {30.0f, 144.0f}) {
		auto shot = Make<BulletSkillNormal>();
		shot->UseGravity = true;
		Send(shot, {});
		Play(1, rate);
		// It ends 4.08 m below its start and 8.85 m ahead, about 9.7 m in a straight line. Gravity
		// turns the course without adding speed; a shot in free fall would gain some.
		EXPECT_LT(Distance(shot->object->Position(), {0, -3.08f, 8.85f}), 0.03f) << rate;
	}
}

TEST_F(SkillShots, ACompanionsShotDivesTheSameAtAnyFrameRate) {
	std::vector<Vec3> ends;
	for (float rate : {30.0f, 144.0f}) {
		auto shot = Make<BulletSkillNormal>();
		shot->UseGravity = true;
		shot->gravity = -2;
		Send(shot, {.isSmallWeapon = true});
		Play(0.5f, rate);
		ends.push_back(shot->object->Position());
	}
	// It starts at 1 m, so it has dropped by more than that within half a second.
	EXPECT_LT(ends[0].y, 0);
	EXPECT_LT(Distance(ends[0], ends[1]), 0.25f);
}

TEST_F(SkillShots, AChargeBlowsUpOnceByItsOwnRadius) {
	Post &passed = Stand(PostSide::Enemy, {0, 0, 1}), &near = Stand(PostSide::Enemy, {3, 0, 10});
	auto timed = Make<BulletSkillExplosion>();
	timed->explosionTime = 1;
	// The charge goes off after 1 s, about 10 m ahead. The radius of 50 handed over would reach
	// back to the one it passed at 1 m, so his empty list shows that the charge's own radius
	// counts.
	Send(timed, {.damage = 7, .explosionRadius = 50});
	Play(1.5f);
	EXPECT_TRUE(passed.hits.empty());
	ASSERT_EQ(near.hits.size(), 1u);
	EXPECT_EQ(near.hits[0].dmg, 7);

	for (bool told : {true, false}) {
		auto charge = Make<BulletSkillExplosion>();
		charge->autoExplosion = told;
		Send(charge, {});
		// One is set off by hand right after the start, the other has to go off when it meets the
		// post 1 m ahead.
		if (told) charge->SelfExplosion();
		Play(0.5f);
		EXPECT_EQ(std::exchange(passed.hits, {}).size(), 1u) << "told to, or on contact: " << told;
	}
}

TEST_F(SkillShots, VolumesAndAreasStrikeByTheirIntervals) {
	Post& inside = Stand(PostSide::Enemy, Vec3(0));
	auto count = [&](BulletBase* shot, const BulletData& data) {
		// With a life of 1 s, the 6.5 s below leave time for the shot to end before the next is
		// made.
		shot->maxLifeTime = 1;
		Send(shot, data);
		Play(6.5f);
		return std::exchange(inside.hits, {}).size();
	};
	EXPECT_EQ(count(MakeVolume<BulletSkillCollider>(), {}), 1u);
	// Strikes at 0, 0.25, 0.5 and 0.75 s. The area below strikes ten times in its second, once
	// every 0.1 s.
	EXPECT_EQ(count(MakeVolume<BulletSkillCollider>(), {.multiHit = true, .multiHitInterval = 0.25f}), 4u);
	auto area = MakeVolume<BulletSkillDot>();
	EXPECT_EQ(count(area, {}), 10u);
	EXPECT_FALSE(area);
}

TEST_F(SkillShots, LightningJumpsOnWeakerEachTimeAndTellsWhereItEnds) {
	auto row = Row(5);
	auto bolt = Make<BulletLightning>();
	bolt->maxChainCount = 3;
	Send(bolt, {.damage = 100, .followRange = 4});
	std::vector<Vec3> ends;
	bolt->OnHitCallBack = [&](Vec3 at) { ends.push_back(at); };
	Play(0.3f);
	// The jumps take time: after 0.3 s only the first has been struck.
	EXPECT_EQ(Losses(row), (std::vector{100, 0, 0, 0, 0}));
	Play(1);
	// Each jump keeps 80 % of the one before: 100, 80, 64. The fourth is within reach but beyond
	// the chain count of 3.
	EXPECT_EQ(Losses(row), (std::vector{100, 80, 64, 0, 0}));
	// Told once, at the last one struck, and not at each link.
	EXPECT_EQ(ends, std::vector{row[2]->object->Position()});
	EXPECT_FALSE(bolt);
}

TEST_F(SkillShots, LightningGoesOnFromItsDeadAndStopsAtWhoWasGoneBefore) {
	auto row = Row(4);
	// The first strike kills him, yet the chain must go on from where he was.
	row[0]->CurrentHp = 1;
	auto bolt = Make<BulletLightning>();
	Send(bolt, {.damage = 100, .followRange = 4});
	Play(0.5f);
	// Switched off before the bolt gets to him, he takes nothing, and the chain must not jump over
	// him to the fourth.
	row[2]->Root()->SetActive(false);
	Play(1);
	EXPECT_EQ(Losses({row[1], row[2], row[3]}), (std::vector{80, 0, 0}));
	EXPECT_FALSE(bolt);
}

TEST_F(SkillShots, LightStrikesTheFarthestAndTakesItsBeamsAlongWhenItEndsEarly) {
	auto row = Row(3);
	auto light = Make<BulletLightStrike>();
	light->lightStrikeTemplate = "Test/Post";
	light->lightStrikeCount = 2;
	// The beams would last 9 s, but the light itself ends after 1 s and has to take them with it.
	light->durationTime = 9;
	light->maxLifeTime = 1;
	Send(light, {.damage = 10});
	Play(0.5f);
	// Two strikes for three enemies: the nearest is spared, and the others lose 25, which is 2.5
	// times the damage of 10.
	EXPECT_EQ(Losses(row), (std::vector{0, 25, 25}));
	EXPECT_EQ(BeamsShown(), 2u);
	Play(0.6f);
	EXPECT_EQ(BeamsShown(), 0u);
}

TEST(Spray, StrikesWhileItsChargeLastsAndAgainFromHalfOfIt) {
	Posts fight(R"({"WeaponContinue": {"continueBullet": "Jet"}, "children": {"Jet": {"position": [0, 1, 0.5],
		"BulletWater": {"bulletParticle": ".", "mFromPlayerLayerMask": ["Enemy"], "effectTime": 0.25}, "ParticleCollision": {},
		"ParticleEffect": {"loop": true, "rate": 60, "ahead": true, "angle": 0, "life": [0.5, 0.5]}}}})",
	    {{"AttackDamage", 2}, {"AttackRange", 10}, {"DurationTime", 3}, {"AttackCooldown", 6}});
	Post &soaked = fight.Stand(PostSide::Enemy, {0, 0, 4}), &dry = fight.Stand(PostSide::Enemy, {0, 0, 7});
	fight.Holder(PostSide::Player).mayFire = true;
	std::string firing;
	fight.Play(0.25f);
	// Looks first and then lets half a second pass, so the samples are taken at 0.25, 0.75 s and
	// so on.
	for (int i = 0; i < 16; i++, fight.Play(0.5f)) firing += fight.Arms<WeaponContinue>().isFiring ? '#' : '.';
	// A charge of 3 s is spent by 3 s. It refills in 6 s, so half of it is there at 6 s, when the
	// spray starts again and lasts 1.5 s, until 7.5 s.
	EXPECT_EQ(firing, "######......###.");
	// 4.5 s of spraying at one strike every 0.25 s would give 18; the jet's way to him costs a
	// few.
	EXPECT_NEAR(soaked.hits.size(), 16, 3);
	EXPECT_TRUE(std::ranges::all_of(soaked.hits, [](auto& hit) { return hit.dmg >= 1 && hit.dmg <= 32; }));
	EXPECT_TRUE(dry.hits.empty());
}

TEST(Spray, TheHosesJetEndsAtAWallAlsoWhenItsNozzlePokesThrough) {
	for (float rate : {30.0f, 144.0f})
		for (float wall : {0.6f, 3.0f}) {
			Posts fight(R"({"from": "Prefabs/Weapon/Hose"})", {{"AttackRange", 10}, {"DurationTime", 3}});
			Post& victim = fight.Stand(PostSide::Enemy, {0, 0, wall + 0.5f});
			SceneObject& cover = fight.Wall(wall);
			fight.Holder(PostSide::Player).mayFire = true;
			fight.Play(1, rate);
			EXPECT_TRUE(victim.hits.empty()) << wall << " m at " << rate;
			// Without the wall the same victim must get wet, which shows that he was within reach
			// before.
			cover.SetActive(false);
			fight.Play(1, rate);
			EXPECT_FALSE(victim.hits.empty());
		}
}
