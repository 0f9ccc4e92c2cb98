// When the bodies on the ground turn to their target, and when they let their weapons fire.
#include "game/actors/bodies/GroundBodies.h"

#include "engine/render/Particles.h"
#include "game/data/GameConfig.h"
#include "game/weapons/shots/BulletBase.h"
#include "tests/weapons/Armed.h"

namespace {
/// The player in an unarmed body of some class, which reaches from 2 m to 5 m.
class Unarmed : public Armed {
public:
	// Joins two made-up assets: a table of reach 5, least reach 2 and speed 0, and a prefab whose
	// component is called by kind, so one constructor serves every class in the table below. Speed
	// 0 keeps the body where it is while the stick is pushed, so distances to the target stay as
	// set. The joined text is a temporary that lives only until the constructor of Armed returns.
	explicit Unarmed(const std::string& kind)
	    : Armed({{"Test/Reach.json", R"({"type": "RoleProp", "Props": [{"propType": "AttackRange", "baseValue": 5},
				{"propType": "AttackMinRange", "baseValue": 2}, {"propType": "MoveSpeed", "baseValue": 0}]})"},
	          {"Prefabs/AllItem/Player/Player_Test.json",
	              (R"({"from": "Prefabs/AllItem/Player/PlayerBody", "children": {"Actor": {"PropHolder": {"customProp": "Test/Reach"},
					"children": {"Model": {"from": "Prefabs/Figures/SoldierGun"}}, ")" +
	                  kind + R"(": {"roleType": "SoldierGun", "mAnimator": ".", "RotateSpeed": 900}}}})")
	                  .c_str()}}) {
		Slime().ChangeToSlaveDirect("Test");
		Play(0.3f);
	}
	void PushStick(Vec2 way) {
		JoystickControl::Instance()->MoveStart();
		JoystickControl::Instance()->Moving(way);
	}
	// Lets 0.3 s pass before it looks, so calling it moves the fight on. Right is where the tests
	// put the target, a quarter turn from Forward.
	bool FacesRight() {
		Play(0.3f);
		return Angle(Player().object->Forward(), Right) < 1;
	}
};
} // namespace

TEST(GroundBodies, EachKindFacesAndFiresByItsRule) {
	struct Case {
		const char* kind;
		bool facesStanding, facesWalking;
		bool firesBackwards, firesTooNear, firesWhileHeldBack;
	} const cases[] = {
	    {"PlayerMeleeSoldier", false, false, true, true, false},
	    {"PlayerChomper", true, false, false, true, false},
	    {"PlayerJumpClown", true, false, true, true, false},
	    {"PlayerSweepingRobot", true, false, true, true, true},
	    {"VendMachinePlayer", true, true, true, true, false},
	    {"PlayerRange", true, true, true, true, false},
	    {"SoldierPlayer", true, true, false, true, false},
	    {"PlayerMolotovTrooper", true, true, false, false, false},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.kind);
		Unarmed fight(c.kind);
		PlayerBase& body = fight.Player();
		EXPECT_FALSE(body.CanFire()) << "without a target";
		EnemyBase& target = fight.Target({4, 0, 0});
		EXPECT_EQ(fight.FacesRight(), c.facesStanding);
		// So small a deflection must count as standing, which is why the expected facing is the
		// same as without a stick.
		fight.PushStick({0, 0.09f});
		EXPECT_EQ(fight.FacesRight(), c.facesStanding) << "under a thumb that rests";
		fight.PushStick({0, 1});
		EXPECT_EQ(fight.FacesRight(), c.facesWalking);

		// Puts the target on the line of the body's present heading, behind it if ahead is
		// negative. No frame runs before the question, so the body can't turn first. With a reach
		// of 2 to 5 m, 4 is inside and 1.5 is too near.
		auto firesAt = [&](float ahead) {
			target.object->SetPosition(body.object->Position() + body.object->Forward() * ahead);
			return body.CanFire();
		};
		EXPECT_TRUE(firesAt(4));
		EXPECT_EQ(firesAt(-4), c.firesBackwards);
		EXPECT_EQ(firesAt(1.5f), c.firesTooNear);
		// The stick is still held here, and with this setting that alone stops most kinds from
		// firing. Once it is let go below, they all may fire again although the setting stays on.
		const_cast<GameConfig*>(GameConfig::Instance())->isReleaseAttack = true;
		EXPECT_EQ(firesAt(4), c.firesWhileHeldBack);
		JoystickControl::Instance()->MoveEnd();
		EXPECT_TRUE(firesAt(4));
	}
}

TEST(GroundBodies, TheVendingMachineBlowsWhileItCanFire) {
	Unarmed fight("VendMachinePlayer");
	auto* air = fight.world.Create("Air")->AddComponent<ParticleEffect>();
	// A looping effect doesn't end by itself, and it is stopped first, so what the checks see is
	// the body's doing. The target stands at 4 m, inside the reach of 5, and later at 20 m.
	air->loop = true;
	air->Stop();
	static_cast<VendMachinePlayer&>(fight.Player()).qiliuEffect = air;
	EnemyBase& target = fight.Target({4, 0, 0});
	fight.Play(0.2f);
	EXPECT_TRUE(air->IsPlaying());
	target.object->SetPosition({20, 0, 0});
	fight.Play(0.2f);
	EXPECT_FALSE(air->IsPlaying());
}

TEST(GroundBodies, TwoGunsTakeATargetEachAndNeverFireTogether) {
	Armed fight;
	fight.Defenceless();
	PlayerBase& body = fight.Become("DoubleGunMan");
	float reach = Armed::InReach(body);
	// The targets stand on opposite sides at about 0.89 and 0.98 of the reach, so both can be hit
	// from the start.
	EnemyBase &left = fight.Target(Vec3(-0.8f, 0, 0.4f) * reach), &right = fight.Target(Vec3(0.9f, 0, 0.4f) * reach);
	// Shots are pooled, so a new one can have the address of an old one. The flight number tells
	// them apart: a number that differs from the remembered one is a new shot. Its time is then
	// compared with that of the shot before, and two in one frame would give a gap of 0 and fail.
	std::map<BulletBase*, int> flights;
	double lastShot = 0;
	for (int frame = 0; frame < 180; frame++) {
		fight.world.Frame(1 / 60.0f);
		for (BulletBase* shot : fight.world.FindAll<BulletBase>())
			if (std::exchange(flights[shot], shot->Flight()) != shot->Flight())
				ASSERT_GE(fight.world.time.now - std::exchange(lastShot, fight.world.time.now), 0.049);
	}
	EXPECT_GT(std::min(Armed::Lost(left), Armed::Lost(right)), 0);
	left.object->SetPosition({-25, 0, 0});
	right.object->SetPosition({25, 0, 0});
	fight.Play(0.05f);
	EXPECT_FALSE(body.HaveTarget);
}
