// Rams, landings and the series of cans.
#include "game/weapons/arms/Ramming.h"

#include "tests/weapons/Posts.h"

// The settings must not be empty here: a comma is written before them in any case.
static std::string RamWith(const std::string& settings) {
	return R"({"layer": "Weapon", "SphereCollider": {"isTrigger": true, "radius": 2}, "RammingWeapon": {"mHitBox": ".", )" +
	    settings + "}}";
}

TEST(Ram, StrikesAtEachEntryAlsoAfterAStunAndAtOnceWhenSwitchedOn) {
	Posts fight(RamWith(R"("dmgRatio": 1.5)"), {{"AttackDamage", 10}, {"KnockBack", 0.8f}});
	Post &holder = fight.Holder(), &victim = fight.Stand(Posts::Side::Player, {0, 0, 9});
	// One entry into the 2 m sphere and one exit, with 2 s at each place. The long stay at 1 m
	// must still count as a single hit.
	auto pass = [&] {
		for (float z : {1.0f, 9.0f}) victim.object->SetPosition({0, 0, z}), fight.Play(2);
		return std::exchange(victim.hits, {}).size();
	};
	EXPECT_EQ(pass(), 1u);
	EXPECT_EQ(pass(), 1u);
	holder.IsStun = true;
	// The stunned ram lets the victim in and out without a blow. He is outside again when the stun
	// ends, so the next pass is a fresh entry.
	EXPECT_EQ(pass(), 0u);
	holder.IsStun = false;
	EXPECT_EQ(pass(), 1u);

	fight.Arms().object->SetActive(false);
	// He is put inside while the weapon is off, so no entry happens while it is on; switching on
	// has to find him by itself. The damage is 10 * 1.5 = 15.
	victim.object->SetPosition(Forward);
	fight.Arms().object->SetActive(true);
	fight.Play(0.05f);
	ASSERT_EQ(victim.hits.size(), 1u);
	EXPECT_EQ(victim.hits[0].dmg, 15);
	EXPECT_EQ(victim.hits[0].hitBackDistance, 0.8f) << "as far as the first time";
}

TEST(Ram, HurtsOnAndOnAsOftenAtAnyFrameRate) {
	Posts fight(RamWith(R"("isContinueHurt": true)"));
	fight.Holder();
	Post &victim = fight.Stand(Posts::Side::Player, Forward), &comrade = fight.Stand(Posts::Side::Enemy, -Forward);
	for (float rate : {30.0f, 60.0f, 144.0f}) {
		fight.Play(5, rate);
		// 50 hits in 5 s are one every 0.1 s, the interval used when the settings name none.
		EXPECT_NEAR(std::exchange(victim.hits, {}).size(), 50, 1) << rate;
	}
	EXPECT_TRUE(comrade.hits.empty());
}

TEST(Ram, DoesNotStrikeTwiceAtOnceWhoComesBack) {
	Posts fight(RamWith(R"("isContinueHurt": true, "continueHurtInterval": 1)"));
	fight.Holder();
	Post& victim = fight.Stand(Posts::Side::Player, Forward);
	fight.Play(0.1f);
	EXPECT_EQ(victim.hits.size(), 1u);
	victim.object->SetPosition({0, 0, 9});
	fight.Play(1.7f);
	victim.object->SetPosition(Forward);
	// He is back from 1.8 s to 2.5 s after the start. A strike on his return and another on the
	// beat at 2 s would make three hits in all.
	fight.Play(0.7f);
	EXPECT_EQ(victim.hits.size(), 2u);
}

TEST(Jump, ItsLandingStrikesTheOtherSideWithinItsRadiusAndPushesOutwards) {
	Posts fight(R"({"JumpWeaponBase": {"mFromEnemyLayerMask": ["Player"]}})", {{"ExplosionDamage", 9}, {"ExplosionRadius", 2}},
	    "Animations/BodySpring");
	// Bodies are 0.8 m wide, so the far one begins at 2.6 m, beyond the radius of 2.
	Post &near = fight.Stand(Posts::Side::Player, {-2, 0, 0}), &far = fight.Stand(Posts::Side::Player, {3, 0, 0});
	fight.Holder();
	fight.Arms().Attack();
	fight.Play(0.4f);
	EXPECT_TRUE(near.hits.empty()) << "he is in the air";
	fight.Play(1);
	ASSERT_EQ(near.hits.size(), 1u);
	EXPECT_EQ(near.hits[0].dmg, 9);
	EXPECT_EQ(near.hits[0].direction, -Right);
	EXPECT_TRUE(far.hits.empty());
}

TEST(Jump, AHypnotizedOneLandsOnHisFellows) {
	Armed fight;
	fight.Defenceless();
	EnemyBase &clown = fight.Add("JumpingClown", {0, 0, 12}), &fellow = fight.Target({0, 0, 15});
	fight.Play(3);
	// Checked before the hypnosis, so that a loss found afterwards can only stem from it.
	EXPECT_EQ(Armed::Lost(fellow), 0);
	clown.OnEnterHypnotized();
	EXPECT_TRUE(fight.PlayUntilHurt(fellow));
}

TEST(CanLauncher, ThrowsOneSeriesAtATimeWithinItsFanFromWhereItBegan) {
	Posts fight(R"({"WeaponShoumaiji": {"mBulletGo": "Test/Tracer"}})", {{"ShotNumber", 5}, {"SpreadAngle", 60}});
	Post& holder = fight.Holder();
	// Three calls in three successive frames must start one series of 5 cans, not three.
	for (int frame = 0; frame < 3; frame++) fight.Arms().Attack(), fight.Play(1 / 60.0f);
	// The holder moves 1 m while the series is still running; each can must nevertheless start
	// from the origin.
	holder.object->SetPosition(Right);
	fight.Play(0.5f);
	ASSERT_EQ(fight.Fired().size(), 5u);
	for (auto& can : fight.Fired()) {
		// A spread of 60 degrees means 30 to either side.
		EXPECT_LE(std::abs(can.Yaw()), 30);
		EXPECT_EQ(can.place, Vec3(0));
	}
	EXPECT_NE(fight.Fired()[0].Yaw(), fight.Fired()[1].Yaw());
	EXPECT_FALSE(holder.IsAttacking);
}
