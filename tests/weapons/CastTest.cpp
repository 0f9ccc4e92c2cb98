// Every role's weapon as the game has it, in the player's hands and in the enemy's.
#include <filesystem>
#include <fstream>
#include <regex>

#include "engine/render/Particles.h"
#include "game/enemies/MovableEnemyBase.h"
#include "game/run/hud/BuffControl.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/weapons/arms/Guns.h"
#include "tests/play/Autopilot.h"
#include "tests/weapons/Armed.h"

namespace {
// Fields left out of a line in Cast keep these defaults, so {"Tank"} both attacks and aims.
struct Role {
	const char* name;
	bool attacks = true; // as an enemy; props don't
	bool aims = true; // as a body; else the player has to steer it at its target
};
const Role Cast[] = {{"SoldierGun"}, {"ShotgunMan"}, {"DoubleGunMan"}, {"FlamethrowerTrooper"}, {"RPGMan"}, {"MolotovTrooper"},
    {"SuitMelee"}, {"SwordMan"}, {"BoxerMan"}, {"Scientist"}, {"Zombie"}, {"Orc"}, {"TowerGatling", true, false},
    {"VendMachine", false}, {"GarbageCan", false}, {"Chomper", false}, {"Tank"}, {"Car", false, false}, {"Truck", false, false},
    {"IceCar", false, false}, {"Coffin", false, false}, {"Hydrant", false}, {"JumpingClown"}, {"SweepingRobot"}, {"Rapper"},
    {"BombRobot"}, {"LampMan"}, {"Rascal"}, {"SuitGun"}, {"Sniper"}, {"Soldier"}, {"BunnyGirl"}, {"MeleeClown", true, false},
    {"MeleeVertical", true, false}, {"MeleeSoldier", true, false}, {"Mummy", true, false}, {"CrazyRobot"}, {"Zombie_Summoner"}};

class EveryRole : public testing::TestWithParam<Role> {};
// The role becomes part of the test's name, which may hold only letters, digits and underscores,
// and so must the names in Cast.
INSTANTIATE_TEST_SUITE_P(Weapons, EveryRole, testing::ValuesIn(Cast), [](auto& role) { return role.param.name; });
} // namespace

TEST_P(EveryRole, HurtsOneEnemyAfterTheOtherAllRoundThePlayer) {
	Armed fight;
	fight.Defenceless();
	PlayerBase& body = fight.Become(GetParam().name);
	Autopilot player(fight.world);
	bool aims = GetParam().aims;
	// The directions lie far apart, so the body has to turn for each new target.
	for (float yaw : {215.0f, 90.0f, 340.0f}) {
		// InReach takes 70 % of the way from the least to the greatest range: from 2 to 10 m that
		// is 7.6 m. A body that has to be steered starts 6 m away instead.
		EnemyBase& target =
		    fight.Target(body.object->Position() + Euler({0, yaw, 0}) * Forward * (aims ? Armed::InReach(body) : 6));
		// Asked again and again while time runs, so steering in here keeps the body on its way.
		auto hurt = [&] {
			if (!aims) player.Steer();
			return Armed::Lost(target) > 0;
		};
		EXPECT_TRUE(fight.PlayUntil(hurt, 30)) << yaw;
		// Takes the target away, so that the next one is the only one to be hit.
		target.ClearByLevelEnd();
	}
	EXPECT_EQ(body.CurrentHp, Armed::Plenty) << "its own weapon spares it";
}

TEST_P(EveryRole, LetsTheAutopilotBeatACrowdWithinOneBodysTime) {
	Armed fight;
	fight.Defenceless();
	fight.Become(GetParam().name);
	int kills = fight.Room().KillEnemyCount;
	// Six enemies, 50 degrees apart from 0 to 250, with the two roles taking turns.
	for (int i = 0; i < 6; i++) fight.Add(i % 2 ? "Zombie" : "SuitMelee", Euler({0, 50.0f * float(i), 0}) * Forward * 8.0f);
	Autopilot player(fight.world);
	// Become has stopped the clock of the body, so the limit of 20 seconds stands in for it. The
	// comma steers first and then gives the comparison as the result.
	EXPECT_TRUE(fight.PlayUntil([&] { return player.Steer(), fight.Room().KillEnemyCount == kills + 6; }, 20));
}

TEST_P(EveryRole, HurtsThePlayerWhereverHeStandsAndSparesItsOwnSide) {
	Armed fight;
	fight.Defenceless();
	EnemyBase &enemy = fight.Add(GetParam().name, {0, 0, 6}), &bystander = fight.Target({20, 0, 0});
	for (float yaw : {215.0f, 90.0f}) {
		Quat way = Euler({0, yaw, 0});
		if (GetParam().attacks && !enemy.IsActive) break; // a bomb has only one attack
		// At least 1 m, since a role with hardly any range in its table would otherwise have the
		// slime standing inside it.
		fight.Slime().object->SetPosition(enemy.object->Position() + way * Forward * std::max(Armed::InReach(enemy), 1.0f));
		// The bystander is on the enemy's side and stands 1.2 m beside the slime, where a wide
		// blow or a blast would catch it.
		bystander.object->SetPosition(fight.Slime().object->Position() + way * Right * 1.2f);
		// For props the expected value is false: half a minute has to pass without any loss.
		EXPECT_EQ(fight.PlayUntilHurt(fight.Slime()), GetParam().attacks) << yaw;
		fight.Play(1); // the rest of that attack
	}
	EXPECT_EQ(Armed::Lost(bystander), 0);
}

TEST(Weapons, EveryEnemyBlowIsAnnouncedAndTheVeryFirstOneLands) {
	for (const char* role : {"SuitMelee", "SwordMan", "BoxerMan", "Scientist", "Zombie", "Orc", "JumpingClown", "BunnyGirl",
	         "MeleeClown", "MeleeVertical", "MeleeSoldier", "Mummy"}) {
		SCOPED_TRACE(role);
		// A new fight for each role, because it is the very first blow that matters.
		Armed fight;
		fight.Defenceless();
		EnemyBase& enemy = fight.Add(role, {0, 0, 2});
		ASSERT_TRUE(fight.PlayUntil([&] { return enemy.IsAttacking; }));
		// Nothing may have landed 0.4 seconds into the attack. The slime then stays where it is,
		// and the same attack has to hit before it ends.
		fight.Play(0.4f);
		EXPECT_EQ(Armed::Lost(fight.Slime()), 0) << "there is time to step aside";
		fight.PlayUntil([&] { return !enemy.IsAttacking; });
		EXPECT_GT(Armed::Lost(fight.Slime()), 0);
	}
}

TEST(Weapons, AnEnemysPistolsFollowWhoeverStepsAsideUntilEachHasFired) {
	Armed fight;
	fight.Defenceless();
	EnemyBase& enemy = fight.Add("DoubleGunMan", {0, 0, 4});
	auto& guns = *enemy.object->GetInChildren<WeaponDoubleGunEnemy>();
	// Waits for the moment between the two shots: the left pistol has stopped aiming and the right
	// one still does.
	ASSERT_TRUE(fight.PlayUntil([&] { return !guns.leftAim->IsEnabled() && guns.rightAim->IsEnabled(); }));
	Vec3 way = fight.Slime().object->Position() - enemy.object->Position();
	// Turns the slime round the enemy by 25 degrees at the same distance.
	fight.Slime().object->SetPosition(enemy.object->Position() + Euler({0, 25, 0}) * way);
	fight.Play(0.05f);
	// The angle by which a muzzle points past the slime, measured on the ground so that height
	// doesn't count.
	auto miss = [&](SceneObject& gun) {
		return Angle(Flat(gun.Forward()), Flat(fight.Slime().object->Position() - gun.Position()));
	};
	// The left one keeps its old direction and so misses by more than 10 degrees, while the right
	// one has followed.
	EXPECT_GT(miss(*guns.LeftMuzzleGo.Get()), 10);
	EXPECT_LT(miss(*guns.RightMuzzleGo.Get()), 6) << "it leads a little while he turns";
}

TEST(Weapons, WhoWasInTheFlamethrowersJetBurnsOn) {
	Armed fight;
	fight.Defenceless();
	PlayerBase& body = fight.Become("FlamethrowerTrooper");
	EnemyBase& target = fight.Add("Zombie", body.object->Position() + Forward * Armed::InReach(body));
	target.MaxHp = target.CurrentHp = Armed::Plenty;
	ASSERT_TRUE(fight.PlayUntil([&] { return target.debuffHolder->HaveDebuff(DebuffType::Fire); }, 60));
	// With the weapon stopped and its jet gone, a further loss can come from the burning alone.
	body.object->GetInChildren<Weapon>()->IsAutoAttackByWeapon = false;
	fight.Play(0.6f); // the last of the jet is gone
	EXPECT_TRUE(fight.PlayUntilHurt(target));
}

TEST(Weapons, WhoWasCutOffInMidThrowHasTheNextThingInHisHand) {
	for (bool dies : {false, true}) {
		Armed fight;
		fight.Defenceless();
		auto* enemy = SceneObject::As<MovableEnemyBase>(&fight.Add("Rascal", {0, 0, 5}));
		SceneObject& held = *enemy->object->FindDeep("Weapon");
		// The thing in the hand is hidden once it has been thrown; both interruptions set in at
		// this point.
		ASSERT_TRUE(fight.PlayUntil([&] { return !held.IsActiveSelf(); })) << "he throws";
		if (dies) {
			// Switches the enemy off and on again with a little time after each, as the pool does
			// when it takes one back and hands it out.
			for (bool fromThePool : {false, true}) enemy->Root()->SetActive(fromThePool), fight.Play(0.1f);
		} else {
			enemy->EnterFrighten();
			fight.Play(2);
		}
		// Stops the next throw, which would empty the hand again before it is looked at.
		for (Weapon* weapon : enemy->object->GetAllInChildren<Weapon>(true)) weapon->IsAutoAttackByWeapon = false;
		fight.Play(0.6f);
		EXPECT_TRUE(held.IsActive()) << dies;
	}
}

TEST(Weapons, LongArmLetsFlamesReachWhomTheirThrowerAimsAt) {
	Armed fight;
	fight.Defenceless();
	PlayerBase& body = fight.Become("FlamethrowerTrooper");
	// Takes the buff as often as its highest level allows, so the range is as long as it can get.
	for (int level = 0; level < BuffControl::MaxLevel; level++) BuffControl::AddBuff(GameConstant::LootObject::BuffShootRange);
	fight.Play(0.2f);
	// Half a metre within the reach. The harm has to get that far and so do the visible flames,
	// which are checked separately below.
	float far = body.AttackRange - 0.5f, flame = 0;
	EnemyBase& target = fight.Target(body.object->Position() + Forward * far);
	EXPECT_TRUE(fight.PlayUntilHurt(target));
	EXPECT_TRUE(fight.PlayUntil([&] {
		for (auto* jet : fight.world.FindAll<ParticleEffect>())
			for (auto& p : jet->Particles()) flame = std::max(flame, p.place.z - body.object->Position().z);
		return flame > far;
	})) << flame;
}

TEST(Weapons, AWarningDoesntComeBackWithItsEnemyFromThePool) {
	Armed fight;
	fight.Defenceless();
	EnemyBase& enemy = fight.Add("SwordMan", {0, 0, 2});
	auto warns = [&] { return enemy.object->FindDeep("Effect/Weapon/WarnSpin") != nullptr; };
	ASSERT_TRUE(fight.PlayUntil(warns));
	// Goes back to the pool in the middle of its warning, which has to be gone soon after.
	enemy.Root()->SetActive(false);
	fight.Play(0.1f);
	EXPECT_FALSE(warns());
}

TEST(Weapons, AllThatTheyShowAndSoundIsThere) {
	Armed fight;
	// Finds quoted paths that begin with one of the three folders, and its group leaves out the
	// quotes. The # in the raw string is needed because the pattern itself contains a bracket
	// followed by a quote.
	std::regex path(R"#("((Audio|Effect|Prefabs)/[^"]+)")#");
	for (const char* folder : {"/Prefabs/Weapon", "/Effect/Weapon"})
		for (auto& file : std::filesystem::recursive_directory_iterator(AssetsFolder() + folder)) {
			std::string text;
			// Reading up to a zero character takes in the whole text file at once.
			if (file.is_regular_file()) std::getline(std::ifstream(file.path()), text, '\0');
			for (std::sregex_iterator named(text.begin(), text.end(), path), end; named != end; ++named)
				EXPECT_TRUE(fight.world.assets.Exists(named->str(1))) << file.path() << " names " << named->str(1);
		}
}

TEST(Weapons, TheRangeStaysOpenWhenItsOrcFallsWhoIsAnEliteElsewhere) {
	Armed fight;
	fight.world.LoadScene("samples/range");
	fight.Play(2);
	// The class is reached by its registered name, and its operation likewise.
	const TypeInfo& type = *FindType("FiringRange");
	for (Component* range : fight.world.FindObject("Range")->Components())
		if (range->Type().Is(type)) type.FindOperation("Meet")->call(*range, std::string("Orc"));
	fight.Play(2);
	SceneObject* orc = fight.world.FindObject("Range/Enemies/Enemy_Orc");
	ASSERT_TRUE(orc);
	orc->GetInChildren<EnemyBase>()->TakeDamage({.dmg = Armed::Plenty});
	fight.Play(5);
	EXPECT_FALSE(fight.world.FindObject("Range/Enemies/Enemy_Orc"));
	SceneObject* strawMan = fight.world.FindObject("Range/Enemies/Alone");
	ASSERT_TRUE(strawMan);
	// The straw man can still be hurt after the orc has fallen, which is how the test knows that
	// the range is open.
	fight.Slime().object->SetPosition(strawMan->Position() - Forward * Armed::InReach(fight.Slime()));
	EXPECT_TRUE(fight.PlayUntilHurt(*strawMan->GetInChildren<EnemyBase>(true)));
}
