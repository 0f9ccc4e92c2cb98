/*
 * Steers the player through the stick, plays some time and compares the place reached with figures
 * worked out from the fixture's round numbers. The tests cover walking, dashing, blows, targets,
 * walls and the camera, some for the slime and some for a body it has taken. A push holds until
 * LetGo, so a test that needs the player at rest has to release the stick first. Walls are thin,
 * so that a single step or a jump of position could skip them.
 */
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "game/skills/rules/GeneDataControl.h"
#include "tests/actors/PlayerTest.h"

namespace {
struct Moving : PlayerTest {
	/// Over one second, once it is under way.
	float Speed() {
		Play(0.1f);
		Vec3 from = Place();
		Play(1);
		return Distance(from, Place());
	}
	/// As thin and as low as a gate, across the way ahead.
	SceneObject* Wall(float z) {
		SceneObject* wall = world.Create("Wall");
		wall->SetLayer(GameConstant::LayerMask_Wall);
		wall->SetPosition({0, 0.75f, z});
		wall->AddComponent<BoxCollider>()->SetSize({40, 1.5f, 0.4f});
		return wall;
	}
	void Dash() { Stick().OnRun(true); }
};
} // namespace

TEST_F(Moving, SpeedFollowsTheStickATargetAndAWonRoom) {
	Push({1, 0});
	// With no target the walk is 1.5 times the fixture's 5 m/s, so 7.5; half a push gives 3.75,
	// and with 0.4 more speed the 5 becomes 7 and the result 5.25.
	EXPECT_NEAR(Speed(), 1.5f * 5, 0.15f);
	EXPECT_LT(Angle(Player().object->Forward(), Right), 1);
	Push({-0.5f, 0});
	EXPECT_NEAR(Speed(), 1.5f * 5 * 0.5f, 0.15f);
	EffectData boots = Give(ItemEffectType::StatMoveSpeed, 0.4f);
	EXPECT_NEAR(Speed(), 1.5f * 7 * 0.5f, 0.15f);
	Take(boots);

	Soldier({0, 0, 20});
	Slime().AttackRange = 50;
	Push({-1, 0});
	// A target in range lowers the factor from 1.5 to 1.3, hence 6.5 m/s; the won room below
	// raises it to 2.25, hence 11.25.
	EXPECT_NEAR(Speed(), 1.3f * 5, 0.15f);
	EXPECT_GT(Player().object->Forward().z, 0.9f) << "it faces the target, not its way";

	Room().IsClear = true;
	EXPECT_NEAR(Speed(), 2.25f * 5, 0.25f);
	Room().IsClear = false;
	LetGo();
	EXPECT_LT(Speed(), 0.001f);
}

TEST_F(Moving, ANewPushTakesNoStepAndNoDashTheOldWay) {
	for (bool dash : {false, true}) {
		Push({0, 1});
		Play(0.2f);
		LetGo();
		Play(0.1f);
		Vec3 from = Place();
		Push({1, 0});
		if (dash) Dash();
		Play(0.3f, 50);
		LetGo();
		EXPECT_NEAR(Place().z, from.z, 0.001f) << dash;
		// Walking for 0.3 s at 7.5 m/s makes 2.25 m and a dash about 5.2 m, so each bound sits
		// just below what is due.
		EXPECT_GT(Place().x, from.x + (dash ? 5 : 2));
	}
}

TEST_F(Moving, NobodyPressesItThroughAWall) {
	Wall(2);
	for (bool inBody : {false, true}) {
		if (inBody) Possess();
		Player().object->SetPosition({0, 0, 1});
		Play(0.1f);
		// The wall fills z from 1.8 to 2.2. A shift of 1.4 m to just behind it counts as being
		// pressed through and is undone, whereas the later one to 6 stands.
		Player().object->SetPosition({0, 0, 2.4f});
		Play(0.1f);
		EXPECT_LT(Place().z, 2) << inBody;
		Player().object->SetPosition({0, 0, 6}); // so far he is only put on purpose
		Play(0.1f);
		EXPECT_NEAR(Place().z, 6, 0.01f) << inBody;
	}
}

TEST_F(Moving, TheSlimeComesOutTheWayItsBodyWent) {
	Push({1, 0});
	Play(0.1f);
	LetGo();
	Possess();
	Push({0, 1});
	Play(0.1f);
	float x = Place().x;
	Player().EndControl(false, false);
	Play(0.1f, 50);
	EXPECT_NEAR(Place().x, x, 0.001f);
}

TEST_F(Moving, WhoeverShovesTheBodyStaysOnItsSideOfAWall) {
	Wall(1.5f);
	Player().object->AddComponent(*FindType("WallGuard"));
	Play(0.1f);
	Player().object->SetPosition({0, 0, 2.5f}); // a thick crowd does that in a step
	Play(0.1f);
	EXPECT_LT(Place().z, 1.5f);
	Player().object->SetPosition({1, 0, 2.5f});
	Play(0.1f);
	EXPECT_LT(Place().z, 1.5f);
	EXPECT_NEAR(Place().x, 1, 0.05f) << "it isn't held where it stood";
	// The second wall is turned to run along z at x = 2, so the two form a corner and the spot at
	// x = 3, z = 2.5 lies beyond both.
	Wall(0)->SetPose({{2, 0.75f, 0}, Euler({0, 90, 0})});
	Player().object->SetPosition({3, 0, 2.5f});
	Play(0.1f);
	EXPECT_LT(Place().z, 1.5f);
	EXPECT_LT(Place().x, 2) << "the way along one wall doesn't lead through another";
	Player().object->SetPosition({0, 0, 20}); // the next room
	Play(0.1f);
	EXPECT_NEAR(Place().z, 20, 0.1f);
}

TEST_F(Moving, TheFirstPushBeginsTheGame) {
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	GameManager::SetStageLoading(true);
	Push({0, 1});
	Play(0.1f);
	EXPECT_EQ(GameManager::State(), GameState::Prepare);
	GameManager::SetStageLoading(false);
	// The stick is still held from before, so the game begins without a second push once loading
	// has ended.
	Play(0.1f);
	EXPECT_EQ(GameManager::State(), GameState::Playing);
}

TEST_F(Moving, ABlowPushesByItsDistanceButWaitsForAnAttackThatRootsTheBody) {
	// Only the flat direction counts: (3, 4, 0) becomes plain +x, and neither its length nor its
	// height alters the 2 m.
	Player().TakeDamage({.dmg = 1, .direction = {3, 4, 0}, .hitBackDistance = 2});
	Play(0.3f);
	EXPECT_LT(Distance(Place(), {2, 0, 0}), 0.02f);

	Player().CanMoveAttack = false;
	Player().IsAttacking = true;
	Push({0, 1});
	Player().HitBack(Right);
	Play(0.3f);
	EXPECT_LT(Distance(Place(), {2, 0, 0}), 0.02f);
	// The blow was kept, not dropped: its metre from x = 2 to 3 is covered now.
	LetGo();
	Play(0.3f);
	EXPECT_LT(Distance(Place(), {3, 0, 0}), 0.02f);
}

TEST_F(Moving, ATargetIsKeptWhileInRangeAndGivenUpByWhoMustStandToFire) {
	Slime().AttackRange = 9;
	EnemyBase& first = Soldier({0, 0, 8});
	EnemyBase& nearer = Soldier({6, 0, 0});
	EXPECT_EQ(Slime().mTargetEnemy, &first);
	// From here the first is 12 m off, beyond the range of 9, and the other about 7.2 m.
	Slime().object->SetPosition({0, 0, -4});
	Play(0.1f);
	EXPECT_EQ(Slime().mTargetEnemy, &nearer);
	EXPECT_TRUE(Slime().CanFire());

	Tuning().isReleaseAttack = true;
	Push({0.01f, 0});
	Play(0.5f);
	EXPECT_FALSE(Slime().HaveTarget);
	EXPECT_FALSE(Slime().CanFire());
}

TEST_F(Moving, ABodyFiresItsFirstShotOnlyOnceItFacesItsTarget) {
	PlayerBase& body = Possess();
	Soldier(Place() - body.object->Forward() * 8.0f);
	body.AttackRange = 10;
	body.SearchTarget();
	ASSERT_TRUE(body.HaveTarget);
	EXPECT_FALSE(body.CanFire());
	ASSERT_TRUE(PlayUntil([&] { return body.CanFire(); }, 2));
	EXPECT_LT(Angle(body.object->Forward(), Flat(body.TargetTrans->Position() - Place())), 5);
}

TEST_F(Moving, ADashCoversItsDistanceAndIsRefusedUntilItHasCooledDown) {
	PayOn(ConditionType::OnDashEnd);
	Push({0, 0});
	Dash();
	EXPECT_EQ(Coins(), 0);
	EXPECT_TRUE(TheRun().CheckWhenConditionActive(ConditionType::WhenDash));
	Play(0.3f);
	EXPECT_LT(Distance(Place(), {0, 0, 5.2f}), 0.02f) << "along its facing, under a thumb that rests";
	EXPECT_FALSE(TheRun().CheckWhenConditionActive(ConditionType::WhenDash));
	EXPECT_EQ(Coins(), 1);

	// About 1.1 s after the dash began 0.1 s is left, so the whole wait is about 1.2 s, counted
	// from its start.
	Play(0.8f);
	EXPECT_NEAR(Player().DashWaitLeft(), 0.1f, 0.04f);
	Dash();
	EXPECT_FALSE(Player().IsDashing);

	Play(0.2f);
	// Half as much again: 5.2 m becomes 7.8 m.
	Give(ItemEffectType::StatDashDistance, 0.5f);
	Push({-0.001f, 0});
	Play(0.02f);
	Dash();
	Play(0.3f);
	EXPECT_LT(Distance(Place(), {-7.8f, 0, 5.2f}), 0.03f) << "along the stick, however little it is pushed";
}

TEST_F(Moving, AGeneShortensTheWaitForTheNextDash) {
	GeneDataControl::UpgradeGene(GeneType::DashCoolDown);
	const_cast<GeneDataBaseSO*>(GeneDataControl::GetGeneData(GeneType::DashCoolDown))->effectValue = 0.5f;
	Dash();
	Play(0.65f);
	EXPECT_FALSE(Player().CanDash());
	Play(0.15f);
	EXPECT_TRUE(Player().CanDash());
}

TEST_F(Moving, NeitherADashNorALeapGetsPastAWall) {
	Wall(3);
	// Different starts shift where the steps of the dash fall against the thin wall, and the last
	// one is right in front of it.
	for (float start : {0.0f, 0.13f, 0.26f, 0.39f, 2.3f}) {
		Slime().object->SetPosition({0, 0, start});
		Dash();
		Play(1.4f);
		EXPECT_LT(Place().z, 2.6f) << start;
	}
	Slime().object->SetPosition({0, 0, 0});
	Possess();
	Push({0.3f, 1});
	Play(0.5f);
	Player().EndControl(false, true);
	Play(1);
	EXPECT_LT(Place().z, 2.6f);
	EXPECT_GT(Place().x, 1.5f) << "it still glides along";
}

TEST_F(Moving, AGateThatShutsBehindALeapingSlimeDoesNotPullItBack) {
	Possess();
	Push({0, 1});
	Player().EndControl(false, true);
	float start = Place().z;
	ASSERT_TRUE(PlayUntil([&] { return Place().z > start + 1.6f; }));
	ASSERT_GT(Place().y, 0);
	// The gate appears a metre behind the slime, which is still in the air and has already passed
	// that place.
	Wall(start + 0.6f);
	Play(0.5f);
	EXPECT_GT(Place().z, start + 2);
}

TEST_F(Moving, HiddenByScaleItNeitherWalksNorDashesUntilItHasGrownBack) {
	Player().HideScale(true);
	Push({0, 1});
	Dash();
	Play(0.4f);
	Player().ShowScale(true);
	Play(0.4f);
	EXPECT_LT(Distance(Place(), Vec3(0)), 0.01f);
	Play(0.3f);
	EXPECT_GT(Place().z, 1);
	EXPECT_EQ(Player().object->LocalScale(), Vec3(1));
}

TEST_F(Moving, TheCameraShowsWhoShootsFromAheadAndNeverLosesThePlayer) {
	auto within = [&](Vec3 point, float margin) {
		const View& view = world.Get<Cameras>().Now();
		Vec2 at = Vec2(view.ToScreen(point)) / Vec2(view.screen);
		return at == glm::clamp(at, margin, 1 - margin);
	};
	for (Vec3 corner : {Vec3(-9, 1.6f, 8), Vec3(9, 0, 9), Vec3(-9, 0, -5.5f), Vec3(9, 0, -5.5f)})
		EXPECT_TRUE(within(corner, 0)) << corner.x << " " << corner.z;

	auto watch = [&](float seconds) {
		// PlayUntil returns false when its condition never came true, so this fails as soon as the
		// player leaves the inner part of the screen.
		EXPECT_FALSE(PlayUntil([&] { return !within(Place() + Up, 0.1f); }, seconds)) << "at " << world.time.now;
	};
	Soldier({0, 0, 3.8f});
	Tap();
	watch(1);
	ASSERT_TRUE(Party().IsControlled());
	for (Vec2 way : {Vec2(0, 1), Vec2(0, -1), Vec2(1, 0)}) {
		Push(way);
		watch(0.3f);
		Dash();
		watch(1);
	}
	Push({0, 1});
	Player().EndControl(false, true);
	Dash();
	watch(1);
}
