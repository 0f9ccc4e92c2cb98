/*
 * Tests enemies with unusual attacks: chains of weapons, a turret that turns by itself, and bodies
 * that blow up. Small prefabs written here give them the same round numbers, so distances and
 * times can be worked out by hand. Their weapons do no harm but write their names into one string
 * per world, and the tests read the order of attacks from it.
 */
#include "engine/anim/Feedback.h"
#include "engine/nav/Navigation.h"
#include "game/enemies/kinds/BombEnemies.h"
#include "game/enemies/kinds/CustomEnemy.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"

namespace {
/// Notes its attacks, by its object's name.
class NotingWeapon : public WeaponBase {
	COMPONENT(NotingWeapon, WeaponBase)

public:
	// A type of its own, so that the world can hold this string under it, apart from any other.
	struct Notes : std::string {};
	void Attack() override { world->Get<Notes>() += object->Name(); }
	void CancelAttack() override {
		// An x marks an attack broken off; a weapon that is switched off leaves no mark.
		if (IsActive()) world->Get<Notes>() += "x";
	}
	// Keeps the base class from running its own update, so a note comes from a call and not from a
	// timer.
	void OnUpdate(float) override {}
};
REGISTER_COMPONENT(NotingWeapon)

/// The slime stands at the origin and holds its fire.
class Specials : public Fight {
public:
	// With these numbers the slime is noticed from 99 m, attacks start within 8 m, and 4 m is the
	// least distance. Chain B is disabled, C lunges at 3 m/s for 1 s, and the keg loses its
	// NavAgent.
	Specials()
	    : Fight({{"Test/Numbers.json", R"({"type": "RoleProp", "Props": [{"propType": "Hp", "baseValue": 100},
				{"propType": "MoveSpeed", "baseValue": 4}, {"propType": "SearchRange", "baseValue": 99},
				{"propType": "AttackRange", "baseValue": 8}, {"propType": "AttackMinRange", "baseValue": 4}]})"},
	          {"Test/Body.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {"Actor": {
				"PropHolder": {"customProp": "Test/Numbers"},
				"children": {"A": {"NotingWeapon": {}}, "B": {"NotingWeapon": {}}, "C": {"NotingWeapon": {}}}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Chains.json", R"({"from": "Test/Body", "children": {"Actor": {"CustomEnemy": {
				"roleType": "Zombie", "searchStyle": "RangeSearch", "rotateSpeed": 360, "AttackDataList": [
				{"attackData": [{"weapon": "./A", "prepareTime": 0.5, "prepareRotateSpeed": 90}], "attackFinishWaitTime": 0.5},
				{"enable": false, "attackData": [{"weapon": "./B"}]},
				{"attackData": [{"weapon": "./C", "oneShotTime": 1, "isMove": true, "moveSpeed": 3}]}]}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Turreted.json", R"({"from": "Test/Body", "children": {"Actor": {"TankEnemy": {
				"roleType": "Zombie", "searchStyle": "RangeSearch", "paotaRotateSpeed": 90, "mPaotaTrans": "./A"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Ticking.json", R"({"from": "Test/Body", "children": {"Actor": {"EnemyBombRobot": {
				"roleType": "Zombie", "searchStyle": "RangeSearch"}}}})"},
	          {"Prefabs/AllItem/Enemy/Enemy_Keg.json", R"({"from": "Test/Body", "children": {"Actor": {"NavAgent": null,
				"EnemyBombBarrel": {"roleType": "Zombie", "f_Radius": 3, "mFromLayerMask": ["Player", "Enemy"]}}}})"}}) {
		Slime().object->GetInChildren<Weapon>()->SetEnabled(false);
	}
	std::string& Notes() { return world.Get<NotingWeapon::Notes>(); }
};
} // namespace

TEST(CustomEnemy, TakesItsEnabledChainsInTurnAndLungesTheSameWayAtAnyRate) {
	for (float rate : {30.0f, 144.0f}) {
		Specials fight;
		// At 7 m it is within reach and needs no walk, so what it moves is the lunge: 3 m/s for 1
		// s makes 3 m, in coarse steps as in fine ones.
		EnemyBase& enemy = fight.Add("Chains", {0, 0, 7});
		while (fight.Notes() != "ACA" && fight.world.time.now < 10) fight.Play(0.1f, rate);
		EXPECT_EQ(fight.Notes(), "ACA");
		EXPECT_NEAR(FlatDistance(enemy.object->Position(), {0, 0, 7}), 3, 0.15f) << rate;
	}
}

TEST(CustomEnemy, AStunBreaksALungeOffAndTheNextChainFollows) {
	Specials fight;
	auto& enemy = static_cast<CustomEnemy&>(fight.Add("Chains", {0, 0, 7}));
	ASSERT_TRUE(fight.PlayUntil([&] { return fight.Notes() == "AC"; }));
	EXPECT_EQ(enemy.GetComponent<NavAgent>()->avoidancePriority, 1); // walkers make way for it, turrets don't
	enemy.EnterFrighten();
	fight.Play(1);
	EXPECT_EQ(enemy.GetComponent<NavAgent>()->avoidancePriority, 50);
	// Less than half a metre of the 3 m was covered, so the lunge did not go on during the stun.
	EXPECT_GT(enemy.object->Position().z, 6.5f);
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Notes() == "ACxA"; })) << fight.Notes();
}

TEST(CustomEnemy, WithoutAnEnabledChainItStandsStill) {
	Specials fight;
	auto& enemy = static_cast<CustomEnemy&>(fight.Add("Chains", {0, 0, 15}));
	// At 15 m it is out of reach, and 2 s at 4 m/s would bring it 8 m closer. It sees the slime
	// but must not walk without a chain to use.
	for (auto& chain : enemy.AttackDataList) chain.enable = false;
	fight.Play(2);
	EXPECT_TRUE(enemy.HaveTarget);
	EXPECT_NEAR(enemy.object->Position().z, 15, 0.3f);
}

TEST(TankEnemy, BacksAwayAndFiresOnlyOnceItsTurretHasComeRound) {
	Specials fight;
	EnemyBase& tank = fight.Add("Turreted", {0, 0, 2}); // with its back to the slime
	// The turret has to turn 180 degrees at 90 a second, which takes 2 s. After 1.5 s the tank has
	// its distance but the turret is 45 degrees short; after 2.2 s it is round.
	fight.Play(1.5f);
	EXPECT_GT(tank.object->Position().z, 4);
	EXPECT_FALSE(tank.CanFire());
	fight.Play(0.7f);
	EXPECT_TRUE(tank.CanFire());
}

TEST(BombRobot, StopsInReachAndDiesOfItsAttack) {
	Specials fight;
	auto& robot = static_cast<EnemyBombRobot&>(fight.Add("Ticking", {0, 0, 12}));
	fight.Play(2);
	// The robot has walked from 12 to 8 and stopped at its reach. The slime is now 18 m away, yet
	// it must not follow.
	fight.Slime().object->SetPosition({0, 0, -10});
	fight.Play(1);
	EXPECT_NEAR(robot.object->Position().z, 8, 0.3f);
	robot.Attack();
	fight.Play(0.1f);
	EXPECT_EQ(fight.Notes(), "A");
	// Its own attack ends it, and this counts as a kill, unlike the kegs' deaths below.
	EXPECT_EQ(fight.Room().KillEnemyCount, 1);
}

TEST(BombBarrel, DamageShortensTheFuseBlastsChainAndAReusedOneIsWhole) {
	Specials fight;
	// The blast reaches 3 m: from the first keg to the second, 2.5 m away, but not to the slime at
	// 5 m. The slime is hurt by the second.
	EnemyBase &first = fight.Add("Keg", {0, 0, 5}), &second = fight.Add("Keg", {0, 0, 2.5f});
	// Half the health leaves about half the fuse: it goes off between 0.25 s and 0.35 s, where an
	// unhurt keg takes between 0.5 s and 0.7 s.
	first.TakeDamage({.dmg = first.MaxHp / 2});
	fight.Play(0.25f);
	EXPECT_TRUE(first.IsActive);
	fight.Play(0.1f);
	EXPECT_TRUE(!first.IsActive && second.IsActive);
	fight.Play(0.3f);
	EXPECT_FALSE(second.IsActive);
	EXPECT_EQ(fight.Slime().CurrentHp, fight.Slime().MaxHp / 2);
	EXPECT_EQ(fight.Room().KillEnemyCount, 0);

	first.Root()->SetActive(true);
	first.OnActive();
	// Nothing may happen in this time, since a keg's fuse starts with a hit. The long fuse
	// afterwards shows that the damage of its last life is forgotten.
	fight.Play(1.5f);
	first.TakeDamage({});
	fight.Play(0.5f);
	EXPECT_TRUE(first.IsActive);
	fight.Play(0.2f);
	EXPECT_FALSE(first.IsActive);
}
