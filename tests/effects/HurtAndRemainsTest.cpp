/*
 * Tests what an enemy shows when it is hit and what it leaves behind when it dies. Glow reads the
 * flash and the warning from the colour of a lamp, through gradients that turn progress into a
 * plain number. Remains flings the dead and follows them in time: they fly and lie for about 1.9
 * s, have sunk through the floor by 3 s and are back in the pool by 3.2 s. The waiting times in
 * the tests are cut to these stages.
 */
#include "engine/physics/Body.h"
#include "engine/render/MeshShape.h"
#include "game/actors/rules/RoleTypeSO.h"
#include "game/effects/DeadRagdoll.h"
#include "game/effects/HurtEffect.h"
#include "tests/actors/PlayerTest.h"

using GameConstant::RoleType;

namespace {
/// A figure whose red tells how far its flash is, and whose green how far its warning pulse.
struct Glow : PlayerTest {
	Glow()
	    : PlayerTest({{"Doll.json", R"({"HurtEffect": {}, "children": {"Model": {"MeshShape": {},
			"children": {"Lamp": {"MeshShape": {"emission": "#0000ff"}}}}}})"}}) {
		GameConfig& config = Tuning();
		// Together with a red that runs from 0 to 1, red is the time since the hit divided by 0.1
		// s: after 0.05 s it reads 0.5.
		config.enemyHurtTime = 0.1f;
		config.enemyHurtColor = Gradient({{0, {0, 0, 0}}, {1, {1, 0, 0}}});
		config.leavingWarningTipColor = Gradient({{0, {0, 0, 0}}, {1, {0, 1, 0}}});
		effect = world.Instantiate("Doll")->GetComponent<HurtEffect>();
	}
	// The lamp hangs two levels down and shines blue by itself, so the effect has to reach nested
	// meshes and add to their own light.
	Color Lamp() { return effect->object->FindDeep("Lamp")->GetComponent<MeshShape>()->emission; }
	HurtEffect* effect;
};

struct Remains : PlayerTest {
	// The remains appear some frames after the call, so it waits up to half a second and returns
	// null if none came. Find does not tell old remains from new ones, so earlier ones must be
	// gone before the next call.
	DeadRagdoll* Fling(RoleType role, Vec3 force, float scale = 1) {
		DeadRagdoll::CreateDeadEnemy(role, Slime().object, force, Vec3(scale));
		PlayUntil([&] { return world.Find<DeadRagdoll>() != nullptr; }, 0.5f);
		return world.Find<DeadRagdoll>();
	}
};
} // namespace

TEST_F(Glow, ASecondHitBeginsTheFlashAnewAndAPauseHoldsIt) {
	effect->Hurt();
	Play(0.05f, 100);
	EXPECT_NEAR(Lamp().r, 0.5f, 0.01f);
	EXPECT_EQ(Lamp().b, 1) << "what shines by itself goes on shining";
	// Comes at half of the first flash. Red must read 0 during the pause, which shows both that
	// the flash began again and that it stands still; 0.08 s after the pause it reads 0.8.
	effect->Hurt();
	GameManager::Instance()->GamePause();
	Play(1);
	EXPECT_EQ(Lamp().r, 0);
	GameManager::Instance()->GameResume();
	Play(0.08f, 100);
	EXPECT_NEAR(Lamp().r, 0.8f, 0.01f);
	Play(1);
	EXPECT_EQ(Lamp().r, 1);

	effect->object->SetActive(false);
	effect->object->SetActive(true);
	EXPECT_EQ(Lamp().r, 0) << "one from the pool begins unlit";
}

TEST_F(Glow, TheWarningQuickensForTenPulsesAndOutlastsAHit) {
	// Measures one pulse: green climbs until the pulse starts over, and the first frame in which
	// it is lower than before ends the loop. The limit of one second keeps a warning that stands
	// still from hanging the test.
	auto pulse = [&] {
		double from = world.time.now;
		for (float last = -1; Lamp().g >= last && world.time.now < from + 1; world.Frame(0.002f)) last = Lamp().g;
		return world.time.now - from;
	};
	effect->LeaveWarning();
	// The pulses shorten by 0.03 s from 0.5 s, the tenth lasts 0.23 s, and from the eleventh on
	// they stay at 0.2 s. The tolerance covers two frames of 0.002 s.
	for (int i = 0; i < 13; i++) EXPECT_NEAR(pulse(), std::max(0.2, 0.5 - 0.03 * i), 0.005) << i;
	// The flash is over after 0.1 s, and 0.05 s later the green must be well up again.
	effect->Hurt();
	Play(0.15f);
	EXPECT_GT(Lamp().g, 0.5f);
	effect->StopLevelWarning();
	Play(0.1f);
	EXPECT_EQ(Lamp().g, 0);
}

TEST_F(Remains, TheyFlyWithTheBlowLieSinkAndComeBackFromThePoolWhole) {
	DeadRagdoll* first = Fling(RoleType::SoldierGun, Right * 8.0f);
	ASSERT_TRUE(first);
	ASSERT_EQ(first->bodyRbs.size(), 2u);
	ASSERT_TRUE(first->mWeaponRb);
	Body& head = *first->bodyRbs[1];
	float headHeight = head.object->Position().y;
	Play(1.9f);
	EXPECT_GT(head.CenterOfMass().x, 1.5f);
	EXPECT_GT(head.CenterOfMass().y, 0);
	// Three seconds after the blow they are under the floor, and 0.2 s later they are switched off
	// for the pool.
	Play(1.1f);
	for (Body* part : first->object->GetAllInChildren<Body>()) EXPECT_LT(part->CenterOfMass().y, -0.5f) << part->object->Name();
	Play(0.2f);
	EXPECT_FALSE(first->object->IsActive());

	// The same object returns, so height and place show whether its parts were put back to where
	// they began.
	EXPECT_EQ(Fling(RoleType::SoldierGun, Vec3(0)), first);
	EXPECT_NEAR(head.object->Position().y, headHeight, 0.15f);
	EXPECT_LT(FlatDistance(head.object->Position(), Place()), 0.2f);
	// Sinking lets the parts through the floor, so a reused one has to be stopped by it once more.
	Play(1.9f);
	EXPECT_GT(head.CenterOfMass().y, 0) << "the floor carries it again";

	// Completes the 3.2 s, so that the next call gets these remains from the pool.
	Play(1.3f);
	Fling(RoleType::SoldierGun, Vec3(0), 2);
	EXPECT_NEAR(head.object->Position().y, 2 * headHeight, 0.3f);
}

TEST_F(Remains, ABossFallsOverWholeInHisOwnColoursAlsoInSlowMotionAndSinks) {
	for (int fall = 0; fall < 2; fall++) { // the second is from the pool
		DeadRagdoll* boss = Fling(RoleType::Gorvash, Right * 5.0f);
		ASSERT_TRUE(boss);
		ASSERT_EQ(boss->bodyRbs.size(), 1u);
		SceneObject& body = *boss->bodyRbs[0]->object;
		EXPECT_GT((body.Rotation() * Up).y, 0.7f) << "he begins on his feet";
		world.time.scale = 0.2f;
		// The boss has to lie along +x, the way he was pushed, after the same 0.9 s although time
		// runs at a fifth.
		Play(0.9f);
		world.time.scale = 1;
		EXPECT_GT((body.Rotation() * Up).x, 0.9f);
		for (MeshShape* mesh : body.GetAllInChildren<MeshShape>()) EXPECT_NE(mesh->material.Path(), "materials/Remains");
		Play(1.7f);
		EXPECT_GT(boss->bodyRbs[0]->CenterOfMass().y, 0.5f);
		Play(1.1f);
		EXPECT_LT(boss->bodyRbs[0]->CenterOfMass().y, -0.5f);
		Play(0.5f);
		EXPECT_FALSE(boss->object->IsActive());
	}
}

TEST_F(Remains, EveryRoleLeavesSomeThatStayOnTheFloor) {
	constexpr RoleType Bursting[] = {RoleType::BombBarrel, RoleType::Piggy, RoleType::Zombie_Chest};
	for (auto& role : RoleTypeSO::Instance()->RoleInfos) {
		// Goobin and the bursting roles are left out, as the test asks the others for at least one
		// body part.
		if (role.roleType == RoleType::Goobin || std::ranges::count(Bursting, role.roleType)) continue;
		SCOPED_TRACE(ToText(role.roleType));
		DeadRagdoll* remains = Fling(role.roleType, Forward * 5.0f);
		ASSERT_TRUE(remains);
		ASSERT_FALSE(remains->bodyRbs.empty());
		Play(1.9f);
		for (Body* part : remains->object->GetAllInChildren<Body>()) EXPECT_GT(part->CenterOfMass().y, 0);
		// Lets these remains go back to the pool; otherwise the next role might be judged by them.
		Play(1.3f);
	}
}

TEST_F(Remains, NoneFliesUpIntoTheCameraHoweverHardTheBlow) {
	DeadRagdoll* remains = Fling(RoleType::SoldierGun, {40, 20, 0});
	ASSERT_TRUE(remains);
	float highest = 0;
	// Samples the 1.9 s before the sinking, because the highest point lies somewhere in the
	// flight.
	for (int step = 0; step < 19; step++) {
		Play(0.1f);
		for (Body* part : remains->object->GetAllInChildren<Body>()) highest = std::max(highest, part->CenterOfMass().y);
	}
	EXPECT_GT(highest, 2) << "they do fly";
	EXPECT_LT(highest, 7);
}

TEST_F(Remains, ADroppingStaysWithTheRoom) {
	Possess().EndControl(false, true);
	Play(5);
	auto& things = Room().object->Children();
	// Looks only among the room's direct children, which is what proves that the dropping belongs
	// to the room. Five seconds have passed, longer than the other remains here last.
	auto dropping = std::find_if(things.begin(), things.end(), [](auto* o) { return o->Name().ends_with("Dead_Shit"); });
	ASSERT_NE(dropping, things.end());
	EXPECT_LT(Distance((*dropping)->Position(), {0, 0, 2}), 4);
	EXPECT_NEAR((*dropping)->Position().y, 0, 0.05f);
}
