/*
 * Lets a weapon holder swing at posts stood around it and reads the hits those posts have
 * recorded. A test builds a Posts scene from JSON, names the holder, stands the targets, starts a
 * swing and lets time run with Play. Swings begin by Attack(), by the holder's own wish once
 * mayFire is set, or by raising the clip's events by hand. An animation named for the scene
 * supplies the moments of the swing itself. Hits pile up in Post::hits, so a scene used for
 * several rounds needs the list emptied or its last entry read.
 */
#include "engine/anim/Animator.h"
#include "game/core/util/TavroUtils.h"
#include "game/effects/Building.h"
#include "game/weapons/arms/AttackEvents.h"
#include "game/weapons/arms/MeleeWeapons.h"
#include "tests/weapons/Posts.h"

using Side = Posts::Side;

/// It reaches 2 m all round.
static std::string Melee(const std::string& kind, const std::string& settings = "") {
	// The settings are bare JSON members without a leading comma; the comma is added only when
	// there are some, since an empty string would otherwise leave a dangling one.
	return R"({"layer": "Weapon", "SphereCollider": {"isTrigger": true, "radius": 2}, ")" + kind + R"(": {"mHitBox": ".")" +
	    (settings.empty() ? "" : ", " + settings) + "}}";
}
static MeleeAttackAnimationEvent& Clip(Post& holder) { return *holder.GetComponent<MeleeAttackAnimationEvent>(); }

TEST(Melee, StrikesTheOtherSideOnceInEachSwing) {
	struct Case {
		Side holder;
		std::vector<size_t> struck; // a player, an enemy, a friend, a hypnotized one
	} const cases[] = {{Side::Player, {0, 1, 0, 1}}, {Side::Enemy, {1, 0, 1, 1}}, {Side::Friend, {0, 1, 0, 1}},
	    {Side::Hypnotized, {1, 1, 1, 1}}};
	for (const Case& c : cases) {
		Posts fight(Melee("MeleeWeaponBase"), {}, "Animations/BodyBat");
		Post& holder = fight.Holder(c.holder);
		std::vector<Post*> round;
		for (Side side : {Side::Player, Side::Enemy, Side::Friend, Side::Hypnotized}) {
			// The yaw comes from the number already stood: 0, 90, 180 and 270 degrees. All four
			// are 1 m away, well within the 2 m, so that the side alone decides who is struck.
			round.push_back(&fight.Stand(side, Euler({0, 90 * float(round.size()), 0}) * Forward));
			// With a further collider on the body, a swing that counted colliders instead of
			// actors would record more than one hit.
			round.back()->object->AddComponent<SphereCollider>();
		}
		fight.Arms().Attack();
		fight.Play(1);
		std::vector<size_t> struck;
		for (Post* post : round) struck.push_back(post->hits.size());
		EXPECT_EQ(struck, c.struck) << int(c.holder);
		// The holder stands in the middle of his own hit box; even the hypnotized one, who strikes
		// all four sides, must spare himself.
		EXPECT_TRUE(holder.hits.empty() && !holder.IsAttacking);
	}
}

TEST(Melee, EvenTheQuickestSwingLandsOnceAtAnyFrameRate) {
	for (const char* kind : {"MeleeWeaponBase", "MeleeWeaponNew"})
		for (float attackSpeed : {0.0f, 20.0f}) {
			Posts fight(Melee(kind), {{"AttackSpeed", attackSpeed}}, "Animations/BodyBat");
			fight.Holder();
			// At an attack speed of 20 the box is open for 0.1 / 21 s, about 4.8 ms. That is less
			// than one frame even at 144 Hz (6.9 ms), so a look once a frame could miss it. The
			// cast gives null for the kind that goes by its clip, which is left as it is.
			if (auto* timed = SceneObject::As<MeleeWeaponNew>(&fight.Arms())) timed->hitBoxLastTime = 0.1f / (1 + attackSpeed);
			// The corner is 2.69 m away: inside a box drawn around the 2 m sphere, but outside the
			// sphere itself.
			Post &near = fight.Stand(Side::Player, {0, 0, 1.5f}), &corner = fight.Stand(Side::Player, {1.9f, 0, 1.9f});
			for (float rate : FrameRates) {
				fight.Arms().Attack();
				fight.Play(0.8f, rate);
				EXPECT_EQ(std::exchange(near.hits, {}).size(), 1u) << kind << ", " << attackSpeed << ", " << rate << " Hz";
			}
			// This list is not emptied between the rates, so one check covers them all.
			EXPECT_TRUE(corner.hits.empty());
		}
}

TEST(Melee, EnemiesTakeTurnsWhileThePlayerStrikesAtOnce) {
	for (Side side : {Side::Player, Side::Enemy}) {
		Posts fight(Melee("MeleeWeaponBase"), {}, "Animations/BodyBat");
		fight.Holder(side);
		fight.Play(1);
		// The result is dropped on purpose: the call counts for its effect, which is to take the
		// turn under the shared key.
		TavroUtils::CanClick("MeleeAttack", 0); // somebody else has just begun
		fight.Arms().Attack();
		EXPECT_EQ(fight.Arms<MeleeBase>().IsAttacking, side == Side::Player);
	}
}

TEST(Melee, ALittleMoreSpeedBringsAsManyMoreSwingsAtAnyFrameRate) {
	// One cycle is 0.73 s, which makes 82.2 swings a minute, 85.5 at 4 % more speed and 88.8 at 8
	// %. The steps are wider than the tolerance of 1. At 30 Hz 4 % of a cycle (0.03 s) is less
	// than a frame, so waits rounded up to whole frames would show here.
	constexpr float Cooldown = 0.4f, ClosesAt = 0.33f; // s; the latter by the clip
	for (float attackSpeed : {0.0f, 0.04f, 0.08f}) {
		Posts fight(Melee("MeleeWeaponBase"), {{"AttackCooldown", Cooldown}, {"AttackSpeed", attackSpeed}}, "Animations/Body");
		fight.Holder().mayFire = true;
		Post& victim = fight.Stand(Side::Player, Forward);
		for (float rate : FrameRates) {
			victim.hits.clear();
			fight.Play(60, rate);
			EXPECT_NEAR(victim.hits.size(), 60 * (1 + attackSpeed) / (Cooldown + ClosesAt), 1)
			    << attackSpeed << ", " << rate << " Hz";
		}
	}
}

TEST(Melee, ASwingShattersWhatStandsUpToShots) {
	Posts fight(Melee("MeleeWeaponBase"), {}, "Animations/BodyBat");
	fight.Holder(Side::Player);
	// EasyBreak is not set; a wall like this one withstands bullets, as the tests of the shots
	// show.
	Ref<Building> wall = fight.Wall(1, 0.1f, GameConstant::LayerMask_Breakable).AddComponent<Building>();
	fight.Arms().Attack();
	fight.Play(1);
	EXPECT_TRUE(wall->IsBroken());
}

TEST(Melee, AReleaseAttackThrowsFurther) {
	Posts fight(Melee("MeleeWeaponBase"), {{"AttackDamage", 9}, {"KnockBack", 1}, {"SuperKnockBack", 4}});
	Post &holder = fight.Holder(), &foe = fight.Stand(Side::Player, {1.5f, 0, 0});
	for (bool release : {false, true}) {
		holder.IsReleaseAttacking = release;
		// No animation is named for this scene, so the start and finish of the swing are raised by
		// hand.
		Clip(holder).mAttackStartEventCalled();
		fight.Play(0.1f);
		Clip(holder).mAttackFinishEventCalled();
		ASSERT_FALSE(foe.hits.empty());
		// The list keeps the hit of the first round, hence the last entry. The assertion above
		// guards back() against an empty list.
		const DamageInfo& hit = foe.hits.back();
		EXPECT_EQ(std::tuple(hit.dmg, hit.hitBackDistance, hit.damageType, hit.direction),
		    std::tuple(9, release ? 4.0f : 1.0f, DamageType::Melee, Right));
	}
}

TEST(Melee, ASecondWeaponTakesTheSwingOverAndKeepsItsListenersWhenTheFirstIsOff) {
	Posts fight(R"({"children": {"First": )" + Melee("MeleeWeaponBase") + R"(, "Second": )" + Melee("MeleeWeaponSecond") + "}}");
	Post &holder = fight.Holder(), &foe = fight.Stand(Side::Player, {0, 0, 1});
	// One full swing by hand: start, second, end, with 0.1 s after each for the boxes to strike.
	// It returns the hits and empties the list for the next call.
	auto swing = [&] {
		for (Event<>* moment : {&Clip(holder).mAttackStartEventCalled, &Clip(holder).mAttackSecondEventCalled,
		         &Clip(holder).mAttackEndEventCalled}) {
			moment->Raise();
			fight.Play(0.1f);
		}
		return std::exchange(foe.hits, {}).size();
	};
	SceneObject& first = *holder.object->FindDeep("First");
	EXPECT_EQ(swing(), 2u);
	first.SetActive(false);
	EXPECT_EQ(swing(), 1u);
	// Switching the first on again must bring its blow back exactly once: a lost listener would
	// give 1 here, a doubled one could give 3.
	first.SetActive(true);
	EXPECT_EQ(swing(), 2u);
}

TEST(Melee, ASwingThatIsCutOffFreesItsHolder) {
	struct Case {
		const char* by;
		std::function<void(Post&)> cut;
		// Time allowed for letting go after the cut. Switching off gets none, as nothing may be
		// left to a later frame. A halted clip sends no further event, so that only the wait of
		// LostClipTime can end the swing.
		float within; // s
	} const cases[] = {
	    {"a stun", [](Post& holder) { holder.IsStun = true; }, 0.05f},
	    {"another clip", [](Post& holder) { holder.GetComponent<Animator>()->SetTrigger("Reset"); }, 0.05f},
	    {"switching off", [](Post& holder) { holder.object->Find("Arms")->SetActive(false); }, 0},
	    {"a halted clip", [](Post& holder) { holder.GetComponent<Animator>()->SetSpeed(0); }, LostClipTime + 0.1f},
	};
	for (const Case& c : cases) {
		Posts fight(Melee("MeleeWeaponBase"), {}, "Animations/BodyBat");
		Post& holder = fight.Holder();
		auto& bat = fight.Arms<MeleeBase>();
		bat.Attack();
		// The cut comes only when the box is open; before that, the check below could pass without
		// anything having been closed.
		ASSERT_TRUE(fight.PlayUntil([&] { return bat.IsOpen(); }));
		c.cut(holder);
		fight.Play(c.within);
		EXPECT_FALSE(holder.IsAttacking || bat.IsAttacking || bat.IsOpen()) << c.by;
	}
}

TEST(Melee, OneThatIsSwitchedOnForAnAttackHurtsNobodyBeforeItsClipSaysSo) {
	// substr(1) drops the opening brace of the weapon's JSON, so that its members join the object
	// already begun with "active".
	Posts fight(R"({"children": {"Club": {"active": false, )" + Melee("MeleeWeaponBase").substr(1) + "}}");
	Post &holder = fight.Holder(), &foe = fight.Stand(Side::Player, {0, 0, 1});
	fight.Arms().object->SetActive(true);
	fight.Arms().Attack();
	fight.Play(0.5f);
	EXPECT_TRUE(foe.hits.empty());
	Clip(holder).mAttackStartEventCalled();
	fight.Play(0.1f);
	EXPECT_EQ(foe.hits.size(), 1u);
}

TEST(Melee, ThePlayerSwingsOnlyWhileHePresses) {
	Posts fight(Melee("MeleeWeaponBase"));
	Post& holder = fight.Holder(Side::Player);
	// The wish to fire is enough for the other sides; the player must also press.
	holder.mayFire = true;
	fight.Play(1);
	EXPECT_FALSE(holder.IsAttacking);
	JoystickControl::Instance()->IsAttackPress = true;
	fight.Play(0.05f);
	EXPECT_TRUE(holder.IsAttacking);
}

TEST(Melee, TheKeyboardSpraysByTimeAndNotInAPause) {
	Posts fight(Melee("MeleeWeaponKeyboard", R"("mBulletGo": "Test/Tracer")"));
	Post& holder = fight.Holder(Side::Player);
	for (float rate : FrameRates) {
		fight.Fired().clear();
		Clip(holder).mAttackStartEventCalled();
		fight.Play(1, rate);
		// If keys went on flying in the pause, the count would be near 360 instead of 180. The 0.2
		// s after the end event would likewise add some 36.
		GameManager::Instance()->GamePause();
		fight.Play(1, rate);
		GameManager::Instance()->GameResume();
		Clip(holder).mAttackEndEventCalled();
		fight.Play(0.2f, rate);
		EXPECT_NEAR(double(fight.Fired().size()), 180, 1) << rate;
	}
	for (const Tracer::Start& key : fight.Fired())
		ASSERT_TRUE(std::abs(key.Yaw()) <= 40 && key.data.damage >= 1 && key.data.damage <= 3 && key.data.startSpeed >= 20);
}

TEST(Melee, KeysGainWhatItemsAddAndAnEnemysDont) {
	for (Side side : {Side::Player, Side::Enemy})
		for (float more : {0.1f, 2.0f}) {
			Posts fight(Melee("MeleeWeaponKeyboard", R"("mBulletGo": "Test/Tracer", "keyBoardDamage": [2, 3])"));
			Post& holder = fight.Holder(side);
			TheRun().AddTempEffectData({.effectType = ItemEffectType::StatDamageBonus, .effectValue = more});
			Clip(holder).mAttackStartEventCalled();
			fight.Play(2);
			double sum = 0;
			for (const Tracer::Start& key : fight.Fired()) sum += key.data.damage;
			// The range [2, 3] yields 2s, its upper end being left out. With 10 % more the
			// player's mean must be 2.2; cutting each key down to a whole number would leave it at
			// 2.
			EXPECT_NEAR(sum / double(fight.Fired().size()), side == Side::Player ? 2 * (1 + more) : 2, 0.01);
		}
}

TEST(Melee, ASelfTimedOneOpensLateFollowsItsBoneAndMayHurtOnAndOn) {
	Posts fight(R"({"children": {"Bone": {"position": [5, 0, 0]}, "Saw": )" +
	        Melee("MeleeWeaponNew", R"("BindBoneName": "Bone", "hitBoxOpenDelay": 0.5, "hitBoxLastTime": 1, "dmgRatio": 1.5,
			"isContinueHurt": true, "continueHurtInterval": 0.25)") +
	        "}}",
	    {{"AttackDamage", 7}});
	// The foe is 6 m from the holder but 1 m from the bone, so that he is struck only if the box
	// goes along with the bone.
	Post &holder = fight.Holder(), &foe = fight.Stand(Side::Player, {6, 0, 0});
	fight.Arms().Attack();
	fight.Play(0.45f);
	EXPECT_TRUE(foe.hits.empty());
	fight.Play(2);
	// Open from 0.5 s for 1 s, it strikes at 0, 0.25, 0.5 and 0.75 s after opening. The damage
	// below is 7 * 1.5 = 10.5, rounded up to 11.
	ASSERT_EQ(foe.hits.size(), 4u);
	EXPECT_EQ(foe.hits[0].dmg, 11);
	EXPECT_FALSE(holder.IsAttacking);
}

TEST(Melee, ASelfTimedOneThatStaysOpenForLongAttacksAnew) {
	Posts fight(Melee("MeleeWeaponNew", R"("hitBoxLastTime": 100)"));
	Post &holder = fight.Holder(), &foe = fight.Stand(Side::Player, {0, 0, 1});
	holder.mayFire = true;
	fight.Play(1);
	for (size_t hits : {1u, 2u}) {
		EXPECT_EQ(foe.hits.size(), hits);
		// One swing strikes a foe once, so a second hit needs a new attack. The foe waits out of
		// reach until the endless swing has been given up after LostClipTime.
		foe.object->SetPosition({9, 0, 0});
		fight.Play(LostClipTime);
		foe.object->SetPosition({0, 0, 1});
		fight.Play(0.1f);
	}
}
