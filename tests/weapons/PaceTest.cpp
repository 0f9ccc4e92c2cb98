// What attack speed is worth to every body: hits, not numbers.
#include "game/enemies/PatrolPath.h"
#include "tests/weapons/Armed.h"

namespace {
/// Notes when it was struck, and feels nothing.
class Sandbag : public EnemyBase {
	COMPONENT(Sandbag, EnemyBase)

public:
	std::vector<double> hits; // s of game time; what burns on afterwards doesn't count, nor whom a summoner has brought
	void TakeDamage(DamageInfo hit) override {
		bool isBodys = !hit.attacker || hit.attacker->IsPlayer();
		if (isBodys && hit.damageType != DamageType::Fire && hit.damageType != DamageType::Dot) hits.push_back(world->time.now);
	}
};
REGISTER_COMPONENT(Sandbag)

class Pace : public testing::TestWithParam<const char*> {};
// Cars and trucks hurt by driving: they have no pace of their own.
INSTANTIATE_TEST_SUITE_P(Weapons, Pace,
    testing::Values("SoldierGun", "ShotgunMan", "DoubleGunMan", "FlamethrowerTrooper", "RPGMan", "MolotovTrooper", "SuitMelee",
        "SwordMan", "BoxerMan", "Scientist", "Zombie", "Orc", "TowerGatling", "VendMachine", "GarbageCan", "Chomper", "Tank",
        "IceCar", "Coffin", "Hydrant", "JumpingClown", "SweepingRobot", "Rapper", "BombRobot", "LampMan", "Rascal", "SuitGun",
        "Sniper", "Soldier", "BunnyGirl", "MeleeClown", "MeleeVertical", "MeleeSoldier", "Mummy", "CrazyRobot",
        "Zombie_Summoner"),
    [](auto& role) { return role.param; });
} // namespace

TEST_P(Pace, RisesWithAttackSpeedAsPromised) {
	Armed fight({{"Prefabs/AllItem/Enemy/Enemy_Sandbag.json", R"({"from": "Prefabs/AllItem/Enemy/EnemyBody", "children": {
		"Actor": {"Sandbag": {"patrolStyle": "Stay", "CanHitBack": false}, "NavAgent": null}}})"}});
	fight.Defenceless();
	PlayerBase& body = fight.Become(GetParam());
	bool firesAside = GetParam() == std::string("IceCar");
	Vec3 way = firesAside ? Euler({0, 75, 0}) * Forward * 3.0f : Forward * std::max(0.9f, Armed::InReach(body));
	auto& bag = *SceneObject::As<Sandbag>(&fight.Add("Sandbag", body.object->Position() + way));

	double first = 0, last = 0;
	for (float more : {0.0f, 0.1f, 0.25f, 0.5f, 1.0f, 2.0f}) {
		EffectData effect{.effectType = ItemEffectType::StatAttackSpeed, .effectValue = more};
		TheRun().AddTempEffectData(effect);
		fight.Play(3);
		bag.hits.clear();
		fight.Play(20);
		TheRun().RemoveTempEffectData(effect);
		ASSERT_GT(bag.hits.size(), 3u) << more;
		double hits = double(bag.hits.size() - 1) / (bag.hits.back() - bag.hits.front());
		if (more == 0) first = hits;
		EXPECT_GT(hits, last) << more;
		EXPECT_NEAR(hits / first, 1 + more, 0.2 * (1 + more)) << more;
		last = hits;
	}
}
