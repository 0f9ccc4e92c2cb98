#include "game/data/WeaponData.h"
#include "game/weapons/small/SmallBeams.h"
#include "tests/Fight.h"

using namespace GameConstant;
using enum LootObject;

namespace {
struct SmallArms : testing::Test, Fight {
	SmallArms()
	    : Fight({{"Saber.json", R"({"SmallLightSaberWeapon": {"lightSaber": ".", "onceLaserTime": 1, "hitInterval": 0.25,
					"ActiveLayerMask": ["Enemy"], "cooldown": 5}, "Line": {}})"}}) {
		Slime().object->SetPosition({25, 0, 25}); // its own weapon reaches nobody from there
	}
	SmallWeaponBase& Make(const std::string& path, Vec3 at = Vec3(0)) {
		return *world.Instantiate(path, {.pose = Pose{at}})->GetComponent<SmallWeaponBase>();
	}
	/// What it takes from the target in that time, asked to attack in every frame.
	int Harm(SmallWeaponBase& weapon, EnemyBase& target, float seconds) {
		int before = target.CurrentHp;
		weapon.SetTarget(target.object);
		PlayUntil([&] { return weapon.Attack(), false; }, seconds);
		return before - target.CurrentHp;
	}
};
} // namespace

TEST_F(SmallArms, EveryPartnerWeaponHurtsAndMoreSoAtItsLastLevel) {
	for (LootObject kind : {Pistol, Darts, Leaf, BaseBall, Shotgun, SMG, Staff, Doublegun, Assault, Laser, Gatling, Daodan}) {
		int harm[2];
		for (int last : {0, 1}) {
			EnemyBase& target = AddDummy({0.3f, 0, kind == BaseBall ? 1.2f : 3});
			SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf(ToText(kind), last ? 5 : 1));
			harm[last] = Harm(weapon, target, 4);
			world.Destroy(weapon.object);
			target.DestroyOnly();
			Play(0.5f);
		}
		EXPECT_GT(harm[0], 0) << ToText(kind);
		EXPECT_GT(harm[1], harm[0] * 3 / 2) << ToText(kind);
	}
}

TEST_F(SmallArms, MasterDamageFollowsTheSlimeAndDoesNotStayOnAPooledShot) {
	EnemyBase& target = AddDummy({0.4f, 0, 3});
	SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf("Pistol", 1));
	auto shot = [&] {
		int before = target.CurrentHp;
		weapon.SetTarget(target.object);
		weapon.Attack();
		Play(weapon.cooldown + 0.1f);
		return before - target.CurrentHp;
	};
	int own = shot();
	weapon.UseMasterDmg = true;
	weapon.MasterDmgRatio = 7;
	int borrowed = shot();
	EXPECT_NE(borrowed, own);
	TheRun().SkinDamageBonus = 1;
	EXPECT_NEAR(shot(), 2 * borrowed, 1);
	TheRun().SkinDamageBonus = 0;
	weapon.UseMasterDmg = false;
	EXPECT_EQ(shot(), own);
}

TEST_F(SmallArms, TheChainLinksAsManyAsItMayAndRestsInBetween) {
	std::vector<EnemyBase*> row;
	for (float z : {3, 6, 9, 12}) row.push_back(&AddDummy({0, 0, z}));
	Make(SmallWeaponBase::PathOf("Laser", 1));
	Play(1.9f);
	EXPECT_EQ(row[0]->CurrentHp, 10000) << "it begins with its rest";
	Play(2.2f);
	for (int i = 0; i < 4; i++) EXPECT_EQ(row[size_t(i)]->CurrentHp < 10000, i < 3) << i;
	int left = row[0]->CurrentHp;
	Play(1.5f);
	EXPECT_EQ(row[0]->CurrentHp, left);
}

TEST_F(SmallArms, TheBeamStrikesOnlyTheNearestAndByItsInterval) {
	EnemyBase &front = AddDummy({0, 0, 3}), &back = AddDummy({0, 0, 6});
	SmallWeaponBase& saber = Make("Saber", Up * 0.7f);
	EXPECT_EQ(Harm(saber, front, 2), 4 * saber.CalculateDmg());
	EXPECT_EQ(back.CurrentHp, 10000);
}

TEST_F(SmallArms, ATurretTurnsByTimeAndLetsGoOfTheDead) {
	for (float rate : {30, 144}) {
		EnemyBase &first = AddDummy({0, 0, -3}), &second = AddDummy({4, 0, 0});
		SceneObject* turret = world.Instantiate("Prefabs/Weapon/Turret");
		Play(0.5f, rate);
		EXPECT_NEAR(Angle(turret->Find("Head")->Forward(), Forward), 90, 7) << rate;
		EXPECT_TRUE(PlayUntil([&] { return first.CurrentHp < 10000; }));
		first.DestroyOnly();
		EXPECT_TRUE(PlayUntil([&] { return second.CurrentHp < 10000; }));
		second.DestroyOnly();
		world.Destroy(turret);
		Play(0.5f);
	}
}
