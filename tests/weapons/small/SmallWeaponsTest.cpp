/*
 * Measures small weapons by the health their targets lose in a simulated fight. A weapon is built
 * from its prefab path, given a target and asked to attack frame after frame, and the drop in
 * CurrentHp is its harm. Comparing two such runs shows what a level or a talent is worth. Tests
 * that repeat with new dummies destroy the old ones and the weapon, then play half a second so
 * that nothing left over reaches the next run.
 */
#include "game/data/WeaponData.h"
#include "game/skills/rules/TalentManager.h"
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
		// The comma makes the condition false whatever Attack gives back, so the full time is
		// played.
		PlayUntil([&] { return weapon.Attack(), false; }, seconds);
		return before - target.CurrentHp;
	}
};
constexpr LootObject Kinds[] = {Pistol, Darts, Leaf, BaseBall, Shotgun, SMG, Staff, Doublegun, Assault, Laser, Gatling, Daodan};
} // namespace

TEST_F(SmallArms, EveryPartnerWeaponHurtsAndMoreSoAtItsLastLevel) {
	for (LootObject kind : Kinds) {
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

TEST_F(SmallArms, ThirtyPercentFasterIsThatMuchAtAnyFrameRate) {
	for (LootObject kind : {Pistol, Darts, Leaf, BaseBall, Shotgun, SMG, Staff, Doublegun, Assault, Gatling})
		for (float rate : {30.0f, 60.0f}) {
			double harm[2];
			for (int faster : {0, 1}) {
				EnemyBase& target = AddDummy({0.3f, 0, kind == BaseBall ? 1.2f : 3});
				// Enough health to outlive 40 seconds of fire, since a dead target would cut the
				// measured harm short.
				target.MaxHp = target.CurrentHp = 1000000;
				SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf(ToText(kind), 3 + faster));
				weapon.SetTarget(target.object);
				// The long run keeps a single shot from deciding the ratio: with 40 shots against
				// 52, one more would move 1.3 only to 1.325.
				for (int frames = int(40 * rate); frames > 0; frames--) weapon.Attack(), world.Frame(1 / rate);
				harm[faster] = 1000000 - target.CurrentHp;
				world.Destroy(weapon.object);
				target.DestroyOnly();
				Play(0.5f);
			}
			EXPECT_NEAR(harm[1] / harm[0], 1.3, 0.1) << ToText(kind) << ", " << rate << " Hz";
		}
}

TEST_F(SmallArms, AtTheirLastLevelShotsPassThroughAsManyAsTheirTextsSay) {
	for (auto [kind, passes] : {std::pair{Pistol, 1}, {SMG, 1}, {Gatling, 1}, {Doublegun, 2}, {Assault, 2}})
		for (int level : {4, 5}) {
			std::vector<EnemyBase*> row;
			for (float z : {2, 4, 6, 8}) row.push_back(&AddDummy({0.3f, 0, z}));
			SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf(ToText(kind), level));
			Harm(weapon, *row[0], 3);
			auto struck = std::ranges::count_if(row, [](EnemyBase* enemy) { return enemy->CurrentHp < 10000; });
			// A Doublegun at level 5 has to strike three of the four, the first and two behind it;
			// the one left over would show a shot passing too far.
			EXPECT_EQ(struck, level == 5 ? 1 + passes : 1) << ToText(kind) << level;
			world.Destroy(weapon.object);
			for (EnemyBase* enemy : row) enemy->DestroyOnly();
			Play(0.5f);
		}
}

TEST_F(SmallArms, TeamSpiritStrengthensEveryPartnerButTheLasers) {
	for (LootObject kind : Kinds) {
		int harm[2];
		for (bool trained : {false, true}) {
			TalentData::Instance().talentDict = {{"PartnerDmg", trained ? TalentManager::MaxLevel : 0}};
			TalentManager::Instance()->RefreshTalentData();
			EnemyBase& target = AddDummy({0.3f, 0, kind == BaseBall ? 1.2f : 3});
			SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf(ToText(kind), 1));
			harm[trained] = Harm(weapon, target, 6);
			world.Destroy(weapon.object);
			target.DestroyOnly();
			Play(0.5f);
		}
		float more = kind == Laser ? 0 : TalentManager::GetValue(TalentType::PartnerDmg);
		EXPECT_NEAR(float(harm[1]) / float(harm[0]), 1 + more, 0.15f) << ToText(kind);
	}
	// The talents are shared by the whole process, so they are reset here, or later tests would
	// start with them trained.
	TalentData::Instance().talentDict.clear();
	TalentManager::Instance()->RefreshTalentData();
}

TEST_F(SmallArms, MasterDamageFollowsTheSlimeAndDoesNotStayOnAPooledShot) {
	EnemyBase& target = AddDummy({0.4f, 0, 3});
	SmallWeaponBase& weapon = Make(SmallWeaponBase::PathOf("Pistol", 1));
	auto shot = [&] {
		int before = target.CurrentHp;
		weapon.SetTarget(target.object);
		weapon.Attack();
		// Waits out the cooldown, so each call measures one shot and leaves the weapon ready for
		// the next.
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
	// Nothing here gives it a target or calls Attack: the chain works by itself while the world
	// plays.
	Make(SmallWeaponBase::PathOf("Laser", 1));
	Play(1.9f);
	EXPECT_EQ(row[0]->CurrentHp, 10000) << "it begins with its rest";
	Play(2.2f);
	for (int i = 0; i < 4; i++) EXPECT_EQ(row[size_t(i)]->CurrentHp < 10000, i < 3) << i;
	int left = row[0]->CurrentHp;
	// Covers 4.1 to 5.6 seconds after it was made, a stretch in which the chain rests.
	Play(1.5f);
	EXPECT_EQ(row[0]->CurrentHp, left);
}

TEST_F(SmallArms, TheBeamStrikesOnlyTheNearestAndByItsInterval) {
	EnemyBase &front = AddDummy({0, 0, 3}), &back = AddDummy({0, 0, 6});
	SmallWeaponBase& saber = Make("Saber", Up * 0.7f);
	// A beam of 1 second with a hit every 0.25 gives 4 hits, and the cooldown of 5 keeps a second
	// beam out of the 2 seconds.
	EXPECT_EQ(Harm(saber, front, 2), 4 * saber.CalculateDmg());
	EXPECT_EQ(back.CurrentHp, 10000);
}

TEST_F(SmallArms, ATurretTurnsByTimeAndLetsGoOfTheDead) {
	for (float rate : {30, 144}) {
		EnemyBase &first = AddDummy({0, 0, -3}), &second = AddDummy({4, 0, 0});
		SceneObject* turret = world.Instantiate("Prefabs/Weapon/Turret");
		Play(0.5f, rate);
		// The first target is straight behind, a turn of 180 degrees. Half of it after half a
		// second means the same turning speed at either rate.
		EXPECT_NEAR(Angle(turret->Find("Head")->Forward(), Forward), 90, 7) << rate;
		EXPECT_TRUE(PlayUntil([&] { return first.CurrentHp < 10000; }));
		first.DestroyOnly();
		EXPECT_TRUE(PlayUntil([&] { return second.CurrentHp < 10000; }));
		second.DestroyOnly();
		world.Destroy(turret);
		Play(0.5f);
	}
}
