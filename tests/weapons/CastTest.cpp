// Every role's weapon as the game has it, in the player's hands and in the enemy's.
#include <filesystem>
#include <fstream>
#include <regex>

#include "tests/weapons/Armed.h"

namespace {
struct Role {
	const char* name;
	float distance; // m at which the player's body fights
	bool attacks = true; // as an enemy; props don't
};
const Role Cast[] = {{"SoldierGun", 8}, {"ShotgunMan", 3}, {"DoubleGunMan", 6}, {"FlamethrowerTrooper", 4}, {"RPGMan", 8},
    {"MolotovTrooper", 7}, {"SuitMelee", 2}, {"SwordMan", 2}, {"BoxerMan", 2}, {"Scientist", 2}, {"Zombie", 1.7f}, {"Orc", 3},
    {"TowerGatling", 6}, {"VendMachine", 5, false}, {"GarbageCan", 7, false}, {"Chomper", 2, false}};

class EveryRole : public testing::TestWithParam<Role> {};
INSTANTIATE_TEST_SUITE_P(Weapons, EveryRole, testing::ValuesIn(Cast), [](auto& role) { return role.param.name; });
} // namespace

TEST_P(EveryRole, KeepsHurtingAnEnemyBehindThePlayer) {
	Armed fight;
	fight.Defenceless();
	PlayerBase& body = fight.Become(GetParam().name);
	EnemyBase& target = fight.Target(body.object->Position() + Vec3(-0.6f, 0, -0.8f) * GetParam().distance);
	fight.Play(2);
	int early = Armed::Lost(target);
	fight.Play(4);
	EXPECT_GT(early, 0);
	EXPECT_GT(Armed::Lost(target) - early, 80) << "a body is stronger than the bare slime";
	EXPECT_EQ(body.CurrentHp, Armed::Plenty) << "its own weapon spares it";
}

TEST(Weapons, EveryEnemyBlowIsAnnouncedAndTheVeryFirstOneLands) {
	for (const char* role : {"SuitMelee", "SwordMan", "BoxerMan", "Scientist", "Zombie", "Orc"}) {
		SCOPED_TRACE(role);
		Armed fight;
		fight.Defenceless();
		EnemyBase& enemy = fight.Add(role, {0, 0, 4});
		ASSERT_TRUE(fight.PlayUntil([&] { return enemy.IsAttacking; }));
		fight.Play(0.4f);
		EXPECT_EQ(Armed::Lost(fight.Slime()), 0) << "there is time to step aside";
		fight.PlayUntil([&] { return !enemy.IsAttacking; });
		EXPECT_GT(Armed::Lost(fight.Slime()), 0);
	}
}

TEST(Weapons, WhoWasInTheFlamethrowersJetBurnsOn) {
	Armed fight;
	PlayerBase& body = fight.Become("FlamethrowerTrooper");
	EnemyBase& target = fight.Add("Zombie", body.object->Position() + Forward * 3.0f);
	target.MaxHp = target.CurrentHp = Armed::Plenty;
	fight.Play(4);
	body.object->GetInChildren<Weapon>()->IsAutoAttackByWeapon = false;
	fight.Play(0.6f); // the last of the jet is gone
	int before = Armed::Lost(target);
	fight.Play(2);
	EXPECT_GT(Armed::Lost(target), before);
}

TEST(Weapons, AWarningDoesntComeBackWithItsEnemyFromThePool) {
	Armed fight;
	fight.Defenceless();
	EnemyBase& enemy = fight.Add("SwordMan", {0, 0, 2});
	auto warns = [&] { return enemy.object->FindDeep("Effect/Weapon/WarnSpin") != nullptr; };
	ASSERT_TRUE(fight.PlayUntil(warns));
	enemy.Root()->SetActive(false);
	fight.Play(0.1f);
	EXPECT_FALSE(warns());
}

TEST(Weapons, AllThatTheyShowAndSoundIsThere) {
	Armed fight;
	std::regex path(R"#("((Audio|Effect|Prefabs)/[^"]+)")#");
	for (const char* folder : {"/Prefabs/Weapon", "/Effect/Weapon"})
		for (auto& file : std::filesystem::recursive_directory_iterator(AssetsFolder() + folder)) {
			std::string text;
			if (file.is_regular_file()) std::getline(std::ifstream(file.path()), text, '\0');
			for (std::sregex_iterator named(text.begin(), text.end(), path), end; named != end; ++named)
				EXPECT_TRUE(fight.world.assets.Exists(named->str(1))) << file.path() << " names " << named->str(1);
		}
}

TEST_P(EveryRole, KeepsHurtingThePlayerAndSparesItsOwnSide) {
	Armed fight;
	fight.Defenceless();
	EnemyBase& bystander = fight.Target({-1.2f, 0, 0});
	fight.Add(GetParam().name, {3, 0, 6});
	fight.Play(7);
	int early = Armed::Lost(fight.Slime());
	fight.Play(9);
	EXPECT_EQ(early > 0, GetParam().attacks);
	EXPECT_EQ(Armed::Lost(fight.Slime()) > early, GetParam().attacks);
	EXPECT_EQ(Armed::Lost(bystander), 0);
}
