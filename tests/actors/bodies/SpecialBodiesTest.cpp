// Vehicles, turrets, special attacks, stepping legs and the slime at home.
#include "engine/anim/Rig.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/actors/bodies/FootTarget.h"
#include "game/actors/bodies/ReleaseBodies.h"
#include "game/actors/bodies/Vehicles.h"
#include "game/core/util/Numbers.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/weapons/shots/BulletBase.h"
#include "tests/actors/PlayerTest.h"

namespace {
struct SpecialBodies : PlayerTest {
	/// At the origin, looking along +z.
	template <class T = PlayerBase>
	T& Become(const std::string& role) {
		// Takes the body the way the game does, by swallowing an enemy of that role, and waits
		// until control has passed. The heading is kept in LastRotate and TargetRotate as well as
		// in the pose, so all of them are reset, or the body could turn back to an earlier
		// heading.
		Slime().mCurrentSwallowTarget = &Add(role, Vec3(0));
		Slime().Swallow();
		EXPECT_TRUE(PlayUntil([&] { return Party().IsControlled(); }));
		Player().object->SetPose({});
		Player().LastRotate = Player().TargetRotate = NoRotation;
		return *SceneObject::As<T>(&Player());
	}
	// Signed, so a turn to the left reads as -90 and not as 270.
	float Heading() { return DeltaAngle(0, EulerOf(Player().object->Rotation()).y); }
};
} // namespace

TEST_F(SpecialBodies, ACarDrivesAlongItsNoseBacksUpAndStopsAtOnce) {
	PlayerBase& car = Become("Car");
	EXPECT_FALSE(car.CanDash());
	// The stick gives the sign and not the amount: -0.5 drives back at full speed, and even 0.05
	// drives on at full speed. The heading stays 0, so backing up is no turn.
	for (float deflection : {1.0f, -0.5f, 0.05f}) {
		Push({0, deflection});
		Play(0.2f);
		EXPECT_FALSE(car.IsStanding()) << deflection;
		EXPECT_NEAR(car.mMoveRb->Velocity().z, std::copysign(car.MoveSpeed, deflection), 0.01f);
		EXPECT_NEAR(Heading(), 0, 0.01f);
	}
	LetGo();
	Play(0.05f);
	EXPECT_EQ(car.mMoveRb->Velocity(), Vec3(0));
}

TEST_F(SpecialBodies, ACarTurnsAtItsFullRateWhateverTheFrameRateAndSettlesOnTheStick) {
	PlayerBase& car = Become("Car");
	// At this setting the car turns 90 degrees a second, so half a second of stick to the left
	// gives -45 at 30 as at 144 frames a second. A turn counted by frames would fail one of the
	// two.
	car.RotateSpeed = 1;
	for (float rate : {30.0f, 144.0f}) {
		car.object->SetPose({});
		car.LastRotate = NoRotation;
		Push({-1, 0});
		Play(0.5f, rate);
		EXPECT_NEAR(Heading(), -45, 2) << rate;
	}
	// Far longer than the rest of the turn takes, so going past the stick's direction or swinging
	// about it would show.
	Play(3);
	EXPECT_NEAR(Heading(), -90, 1);
}

TEST_F(SpecialBodies, ACrashHurtsOnceAndThrowsItsVictimAhead) {
	Become("Car");
	EnemyBase& victim = Soldier({0, 0, 4});
	Push({0, 1});
	ASSERT_TRUE(PlayUntil([&] { return victim.CurrentHp < victim.MaxHp; }, 1));
	int left = victim.CurrentHp;
	// The car is still being driven on, so a second hit from the same contact would show as
	// further loss.
	Play(0.15f);
	EXPECT_EQ(victim.CurrentHp, left);
	EXPECT_GT(victim.object->Position().z, 5);
}

TEST_F(SpecialBodies, ACrashGainsWhatItemsSkinAndGenesAddAndNothingElse) {
	Become("Car");
	// Every crash starts from the same pose with a new victim, which has enough health to survive,
	// so the whole damage can be read off. The victim is removed before the next crash, and the
	// comma then yields the loss.
	auto crash = [&] {
		Player().object->SetPose({});
		EnemyBase& victim = Soldier({0, 0, 4});
		victim.CurrentHp = 100'000;
		Push({0, 1});
		EXPECT_TRUE(PlayUntil([&] { return victim.CurrentHp < 100'000; }, 1));
		LetGo();
		int lost = 100'000 - victim.CurrentHp;
		return victim.DestroyOnly(), lost;
	};
	EXPECT_EQ(crash(), 480);
	// Bonuses turn into factors on the base of 480: 2 gives 480 * 3 = 1440. After that one is
	// taken away, 0.2 gives 480 * 1.2 = 576. The skin's 0.5 multiplies that to 864, where adding
	// the two would give 816. The gene comes on top as one more factor, rounded up.
	EffectData sharp = Give(ItemEffectType::StatDamageBonus, 2);
	EXPECT_EQ(crash(), 1440);
	Take(sharp);
	Give(ItemEffectType::EffectPossessDamageBonus, 0.2f);
	EXPECT_EQ(crash(), 576);
	TheRun().SkinDamageBonus = 0.5f;
	EXPECT_EQ(crash(), 864);
	GeneGameData::Instance().UpgradeGene(GeneType::DamageBonus);
	EXPECT_EQ(crash(), CeilMul(864, 1 + GeneDataControl::GetGeneValue(GeneType::DamageBonus)));
}

TEST_F(SpecialBodies, ACarGoesThroughFencesCratesAndHousesWithoutGettingStuck) {
	PlayerBase& car = Become("Car");
	for (const char* thing : {"Fence", "Crate", "Crates", "Shed", "Cottage"})
		for (float aside : {0.0f, 1.0f}) {
			car.object->SetPosition(Vec3(0));
			Ref<SceneObject> inTheWay =
			    world.Instantiate(std::string("Prefabs/Breakables/") + thing, {nullptr, Pose{{aside, 0, 5}}});
			Push({0, 1});
			Play(1);
			// One second at full speed would cover MoveSpeed metres, so a crash may cost at most a
			// quarter of the way. The second round, 1 m aside, catches the car hanging on a
			// corner.
			EXPECT_GT(Place().z, 0.75f * car.MoveSpeed) << thing << ", " << aside << " m aside";
			world.Destroy(inTheWay);
			// Gives the removal time to take effect before the next thing is put in the same
			// place.
			Play(0.05f);
		}
}

TEST_F(SpecialBodies, ATankFiresOnlyOnceItsTurretHasComeRoundWhichThenSwingsBack) {
	auto& tank = Become<TankPlayer>("Tank");
	// The foe is a quarter turn away, so the turret needs about 1 s. After 0.7 s it has come some
	// 63 degrees and must hold its fire, and the shot has to fall in the 0.3 s that follow. The
	// hull keeps its heading all the while.
	tank.paotaRotateSpeed = 90;
	EnemyBase& foe = Soldier({7, 0, 0});
	Play(0.7f);
	EXPECT_FALSE(world.Find<BulletBase>());
	EXPECT_TRUE(PlayUntil([&] { return world.Find<BulletBase>(); }, 0.3f));
	EXPECT_NEAR(Heading(), 0, 0.01f);
	foe.ClearByLevelEnd();
	// Longer than the second that the way back takes at 90 degrees a second.
	Play(1.2f);
	EXPECT_LT(Angle(tank.mPaotaTrans->Forward(), Forward), 0.1f);
}

TEST_F(SpecialBodies, ATowerStaysPutAndFiresWhereTheStickPoints) {
	auto& tower = Become<PlayerTower>("TowerGatling");
	// Walking, dashing and being knocked back are all tried at once, and the place must still be
	// exactly the origin.
	Push({-1, 0});
	tower.OnRun(true);
	Player().TakeDamage({.dmg = 1, .direction = Forward, .hitBackDistance = 3});
	Play(1);
	EXPECT_EQ(Place(), Vec3(0));
	for (auto* shot : world.FindAll<BulletBase>()) EXPECT_LT(Angle(shot->object->Forward(), -Right), 6);
	// Without a shot the loop above would check nothing, so this makes sure there was one.
	EXPECT_TRUE(world.Find<BulletBase>());
	EXPECT_EQ(TheRun().controlEnemyNumber, 0);
}

TEST_F(SpecialBodies, ATowerThatIsAGiftHealsWhoTakesIt) {
	Hit(60);
	// The ordinary tower has to come first: the player has lost 60 of 100 and must still be at 40
	// in it. After the gift the health is full, and the difference could no longer be seen.
	for (bool isGift : {false, true}) {
		EnemyBase& tower = Add("TowerGatling", {0, 0, 3});
		tower.IsAdEnemy = isGift;
		Party().TakeBody(tower);
		ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }));
		EXPECT_EQ(Player().CurrentHp, isGift ? 100 : 40);
		Player().EndControl(false, false);
	}
}

TEST_F(SpecialBodies, GlueHoldsThePlayerInATowerOnlyUntilTheRoomIsWon) {
	Give(ItemEffectType::EffectCantCancelPossess);
	Become("TowerGatling");
	Play(1);
	EXPECT_TRUE(Party().IsControlled());
	// Winning the room must let the player out by itself, with the effect still in force.
	Room().IsClear = true;
	Play(0.1f);
	EXPECT_FALSE(Party().IsControlled());
}

TEST_F(SpecialBodies, ATowerKeepsThePlayerInAFightWithoutAClock) {
	Become("TowerGatling");
	GameData::SetCurrentGameType(GameConstant::GameType::SurviveStage);
	Play(0.5f);
	EXPECT_TRUE(Party().IsControlled());
}

TEST_F(SpecialBodies, TheBoxerStandsRootedForOneGreatPunch) {
	auto& boxer = Become<PlayerBoxerMan>("BoxerMan");
	EnemyBase& foe = Soldier({0, 0, 3.5f});
	// Both values are raised, for the loss is measured from MaxHp, and the foe has to outlive a
	// punch of more than 1000.
	foe.MaxHp = foe.CurrentHp = 10000;
	boxer.ReleaseAttack();
	Push({0, 1});
	Play(0.3f);
	boxer.ReleaseAttack(); // doesn't begin anew
	EXPECT_EQ(Place(), Vec3(0));
	EXPECT_GT(foe.MaxHp - foe.CurrentHp, 1000);
	EXPECT_TRUE(foe.lastHit.isReleaseWeapon);
	EXPECT_GT(foe.lastHit.hitBackDistance, 3) << "it pushes further than a jab";
	// This ends 0.65 s after the first call. Had the second call begun the punch anew, it would be
	// only 0.35 s old, and the body would still be rooted with its weapon out.
	Play(0.35f);
	EXPECT_GT(Place().z, 0.3f);
	EXPECT_FALSE(boxer.hitWeaponGo->IsActive());
}

TEST_F(SpecialBodies, TheSwordsmanDashesTheSticksWayAndCutsWhomHePasses) {
	auto& swordsman = Become<PlayerMeleeSword>("SwordMan");
	EnemyBase& passed = Soldier({4, 0, 1.5f});
	Push({1, 0});
	// A frame of no length lets the stick be read without time passing. The stick is then let go,
	// so the dash has to go by the direction taken before.
	world.Frame(0);
	LetGo();
	swordsman.ReleaseAttack();
	Play(0.1f);
	EXPECT_TRUE(swordsman.IsReleaseAttacking) << "putting the ordinary blade away doesn't end it";
	Play(0.6f);
	// The length of the dash is speed times ratio times duration. The soldier stands 1.5 m beside
	// that line and must be cut in passing.
	EXPECT_NEAR(Place().x, swordsman.MoveSpeed * swordsman.sprintSpeedRatio * swordsman.sprintTime, 1);
	EXPECT_LT(passed.CurrentHp, passed.MaxHp);
	EXPECT_TRUE(swordsman.normalWeaponGo->IsActive());
	EXPECT_FALSE(swordsman.hitWeaponGo->IsActive());
}

TEST_F(SpecialBodies, ASummonerCallsZombiesForTheSideThatHeIsOn) {
	auto called = [&](bool friendly) {
		return std::ranges::any_of(world.FindAll<EnemyBase>(), [=](EnemyBase* e) {
			return e->roleType == GameConstant::RoleType::Zombie && e->IsActive && e->IsFriend == friendly;
		});
	};
	// The great health keeps this summoner alive while its zombies are awaited. They must all be
	// hostile, so a friendly one seen later comes from the player's own summoner.
	Add("Zombie_Summoner", {0, 0, 6}).CurrentHp = 9999;
	EXPECT_TRUE(PlayUntil([&] { return called(false); }));
	EXPECT_FALSE(called(true));
	Become("Zombie_Summoner");
	EXPECT_TRUE(PlayUntil([&] { return called(true); }, 4));
}

TEST_F(SpecialBodies, FeetStayPlantedStepAfterTheBodyAndTheLegsReachThem) {
	Rig& rig = *Become("CrazyRobot").object->GetInChildren<Rig>();
	// The first second lets the feet settle; over the next, with no stick, the foot must not
	// creep.
	Play(1);
	const Rig::Limb& leg = rig.limbs[0];
	Vec3 planted = leg.target->Position();
	Play(1);
	EXPECT_LT(Distance(leg.target->Position(), planted), 0.001f);
	Push({0, 0.4f});
	// Over 2 s of slow walking the foot must be well off the ground in more than 10 frames and
	// stay unmoved in more than 60, half of them. A foot that slides along with the body would
	// fail the second count.
	int lifted = 0, standing = 0;
	for (int frame = 0; frame < 120; frame++) {
		Vec3 before = leg.target->Position();
		Play(1 / 60.0f);
		lifted += leg.target->Position().y > 0.1f;
		standing += Distance(leg.target->Position(), before) < 0.001f;
		// The far end of the lower leg has to meet the foot's target within 1 cm in every frame,
		// so the limb is solved anew as the body moves.
		ASSERT_LT(Distance(leg.lower->ToWorld(Forward * leg.lowerLength), leg.target->Position()), 0.01f) << frame;
	}
	EXPECT_GT(lifted, 10);
	EXPECT_GT(standing, 60);
	// Switching off one foot's target must release the whole rig at once, without a frame in
	// between.
	leg.target->SetActive(false);
	EXPECT_EQ(rig.weight, 0);
}

TEST(HomeSlime, ClimbsAStepShovesWhatIsLooseAndDashes) {
	// The ground's top is at 0 and the step's at 0.1 + 0.1 = 0.2, reaching from z = 2 to z = 22.
	// Walking along +z therefore leads up the step and into the crate at z = 6.
	Fight home({{"scenes/Yard.json", R"({"Events": {"EventManager": {}}, "Common": {"from": "Prefabs/Scene/Common"},
		"Party": {"from": "Prefabs/Scene/Stroller"},
		"Ground": {"layer": "Ground", "position": [0, -0.5, 0], "BoxCollider": {"size": [60, 1, 60]}},
		"Step": {"layer": "Ground", "position": [0, 0.1, 12], "BoxCollider": {"size": [60, 0.2, 20]}},
		"Crate": {"position": [0, 0.7, 6], "BoxCollider": {}, "Body": {}},
		"Room": {"LevelPart": {}, "children": {"Walls": {"LogicWallControl": {}}, "Enemies": {"EnemyContainer": {}}}}})"}});
	QuibPlayer& slime = home.Slime();
	JoystickControl& stick = *JoystickControl::Instance();
	stick.MoveStart();
	stick.Moving({0, 1});
	home.Play(0.2f);
	EXPECT_NEAR(slime.object->Position().z, 0.2f * 1.5f * slime.MoveSpeed, 0.2f);
	home.Play(1);
	EXPECT_NEAR(slime.object->Position().y, 0.2f, 0.05f);
	EXPECT_GT(home.world.FindObject("Crate")->Position().z, 7);

	stick.Moving({1, 0});
	// The dash starts while the stick points right, and the stick is released straight after. It
	// must still carry the slime its full way of about 5.2 m.
	slime.OnRun(true);
	stick.MoveEnd();
	home.Play(0.5f);
	EXPECT_NEAR(slime.object->Position().x, 5.2f, 0.3f);
	EXPECT_LT(Angle(slime.object->Forward(), Right), 1);
}
