// The skills that put somebody or something into the room to fight for the player, with the game's own templates and cards.
#include "engine/render/MeshShape.h"
#include "game/core/EventManager.h"
#include "game/core/util/Numbers.h"
#include "game/skills/upgrades/Drones.h"
#include "game/skills/upgrades/Forts.h"
#include "game/skills/upgrades/Parasite.h"
#include "game/skills/upgrades/Pylons.h"
#include "game/skills/upgrades/Smile.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/SkillBullets.h"
#include "tests/Fight.h"

namespace {
// Gives each test a fresh fight in which the slime's own weapons hold their fire, so that damage
// on a dummy comes from the allies. Tests gain cards by skill name and branch numbers, let time
// pass, then look at the objects that are out and at the last hit a dummy took.
struct Allies : testing::Test, Fight {
	Allies() {
		for (Weapon* weapon : Slime().object->GetAllInChildren<Weapon>()) weapon->IsAutoAttackByWeapon = false;
	}

	/// A skill's main card is branch 0.
	const ItemDataSO* Card(std::string skill, int branch) {
		// Branch numbers have two digits: 3 gives _Branch03 and 10 gives _Branch10.
		if (branch > 0) skill += (branch < 10 ? "_Branch0" : "_Branch") + std::to_string(branch);
		return world.assets.Load<ItemDataSO>("Config/Item/" + skill);
	}
	// A number listed twice adds the card twice. The short play gives the skill time to act on its
	// cards, and it counts towards the times measured afterwards.
	void Gain(const std::string& skill, std::initializer_list<int> branches = {0}) {
		for (int branch : branches) TheRun().AddItem(Card(skill, branch));
		Play(0.1f);
	}
	// By default just the main card goes and the branches stay in the run.
	void Lose(const std::string& skill, std::initializer_list<int> branches = {0}) {
		for (int branch : branches) TheRun().RemoveItem(Card(skill, branch));
		Play(0.1f);
	}
	/// Those that are not in the pool.
	template <class T>
	std::vector<T*> Out() {
		std::vector<T*> all = world.FindAll<T>();
		std::erase_if(all, [](T* one) { return !one->IsActive(); });
		return all;
	}
	/// The next hit that he takes; an empty one when none comes.
	DamageInfo NextHit(EnemyBase& enemy, float seconds = 4) {
		// Clears the previous hit first; otherwise the wait would end at once and return an old
		// one.
		enemy.lastHit = {};
		PlayUntil([&] { return enemy.lastHit.dmg > 0; }, seconds);
		return enemy.lastHit;
	}
	// Worked out at the moment of the call, so a damage bonus active then is included.
	int Share(float ratio) { return Party().CalculateMasterDmg(ratio); }
	static bool Has(const DamageInfo& hit, ItemTag tag) { return std::ranges::count(hit.damageTags, tag, &DamageTag::itemTag); }
	void KillOneAt(Vec3 at) { Add("Dummy", at).TakeDamage({.dmg = 1'000'000'000}); }
};
} // namespace

TEST_F(Allies, DronesComeInWavesShootAndOutlastTheirFactory) {
	EnemyBase& dummy = AddDummy({0, 0, 9});
	// The main card alone sends two drones; branch 1 makes it three.
	Gain("Factory", {0, 1, 3});
	EXPECT_EQ(Out<FactoryUAVControl>().size(), 3u);
	DamageInfo hit = NextHit(dummy);
	EXPECT_EQ(hit.dmg, Share(0.5f * 1.5f));
	EXPECT_TRUE(Has(hit, ItemTag::Mech));
	Play(8);
	EXPECT_EQ(Out<FactoryUAVControl>().size(), 0u);
	ASSERT_TRUE(PlayUntil([&] { return Out<FactoryUAVControl>().size() == 3; }, 4));
	Lose("Factory");
	// With the 0.1 s spent in Lose, the two checks fall 7.8 and 8.2 seconds after the factory is
	// gone: the wave lives out its eight seconds.
	Play(7.7f);
	EXPECT_EQ(Out<FactoryUAVControl>().size(), 3u);
	Play(0.4f);
	EXPECT_EQ(Out<FactoryUAVControl>().size(), 0u);
}

TEST_F(Allies, DronesTakeTheirPlacesOnThePlayersTrail) {
	Gain("Factory");
	std::vector<FactoryUAVControl*> drones = Out<FactoryUAVControl>();
	ASSERT_EQ(drones.size(), 2u);
	Party().ResetFollowerPos({4, 0, 0});
	float before = Distance(drones[0]->object->Position(), {4, 0, 0});
	world.Frame(0.02f);
	// In a frame of 0.02 s a drone covers a share of its way that grows with the distance, 0.04
	// for each unit. From 4 away that is 0.16 of the way, which leaves 3.36.
	EXPECT_NEAR(Distance(drones[0]->object->Position(), {4, 0, 0}), before * (1 - before * 0.04f), 0.01f);
	Play(6);
	for (auto* drone : drones) {
		EXPECT_LT(Distance(drone->object->Position(), {4, 0, 0}), 0.11f);
		EXPECT_LT(Angle(drone->object->Forward(), Right), 1);
	}
}

TEST_F(Allies, DronesTowersAndFortsCountAsMachinesWhileTheyAreOut) {
	for (const char* skill : {"Factory", "Pylon", "Turret", "SuperWeapon"}) Gain(skill);
	// Two drones and one machine from each of the other three skills.
	EXPECT_EQ(TheRun().GetMechCount(), 5);
	for (const char* skill : {"Factory", "Pylon", "Turret", "SuperWeapon"}) Lose(skill);
	Play(11);
	EXPECT_EQ(TheRun().GetMechCount(), 0);
}

TEST_F(Allies, NothingIsBuiltWhileThePlayerIsInADoor) {
	Slime().ChangeToSlaveDirect("SoldierGun");
	Play(0.5f);
	Player().HideScale(false);
	// The same four skills as in the count of five above, and the garden's gun as the sixth. All
	// of them wait for ShowScale and then come within 0.1 s.
	for (const char* skill : {"Factory", "Pylon", "Turret", "SuperWeapon", "GardenGatling"}) Gain(skill);
	EXPECT_EQ(TheRun().GetMechCount(), 0);
	Player().ShowScale(false);
	Play(0.1f);
	EXPECT_EQ(TheRun().GetMechCount(), 6);
}

TEST_F(Allies, AWaveHasEachSpecialDroneBeforeAnyRepeatsAndEachOfThemHits) {
	EnemyBase& dummy = AddDummy({0, 0, 7});
	// Two drones from the main card and one for each copy of branch 1 make four, and no two may be
	// of the same kind.
	Gain("Factory", {0, 1, 1, 4});
	std::vector<FactoryUAVControl*> drones = Out<FactoryUAVControl>();
	std::set<std::string> kinds;
	// Puts the whole wave away, so that below one drone at a time is out and a hit can be told to
	// be its own.
	for (auto* drone : drones) kinds.insert(drone->object->Name()), drone->object->SetActive(false);
	EXPECT_EQ(kinds.size(), 4u);
	for (auto* drone : drones) {
		Play(0.8f); // the last one's shots land
		drone->object->SetActive(true);
		EXPECT_EQ(NextHit(dummy, 2.5f).dmg, Share(drone->GetComponent<SmallWeaponBase>()->MasterDmgRatio))
		    << drone->object->Name();
		drone->object->SetActive(false);
	}
}

TEST_F(Allies, EachGhostOfASeriesGoesForAnotherEnemy) {
	// Three targets for a series of four ghosts, in different directions, so a hit on every dummy
	// means that the ghosts split up.
	EnemyBase* dummies[] = {&AddDummy({0, 0, 6}), &AddDummy({8, 0, 0}), &AddDummy({0, 0, -9})};
	Gain("FlashGhost", {0, 1});
	Play(0.4f);
	EXPECT_EQ(Out<BulletSkillNormal>().size(), 3u) << "the fourth has nobody to go for";
	Play(0.7f);
	for (EnemyBase* dummy : dummies) EXPECT_EQ(dummy->lastHit.dmg, Share(0.7f));
	Play(1.3f);
	EXPECT_EQ(Out<BulletSkillNormal>().size(), 0u);

	// This branch adds a blast, told from the ghost's own hit by its damage type and its smaller
	// share.
	Gain("FlashGhost", {3});
	EXPECT_TRUE(PlayUntil([&] { return dummies[0]->lastHit.damageType == DamageType::Explosion; }, 4));
	EXPECT_EQ(dummies[0]->lastHit.dmg, Share(0.4f));
	Lose("FlashGhost"); // with ghosts in the air
	// Nothing is checked after this: the time passes so that ghosts still flying come to their end
	// without their skill.
	Play(2);
}

TEST_F(Allies, AHuggerHasTheSkillsDamageAndTagsForOneLifeOnly) {
	EnemyBase& dummy = AddDummy({0, 0, 20});
	Gain("Parasite");
	// The kill beside the dummy is what brings the hugger, which then goes for the dummy.
	KillOneAt({10, 0, 20});
	DamageInfo hit = NextHit(dummy);
	EXPECT_EQ(hit.dmg, Share(1.5f));
	EXPECT_TRUE(Has(hit, ItemTag::Toxin));

	// The second hugger comes from another skill and must carry that one's damage and no tags,
	// with nothing left over from the Parasite hugger before it.
	Lose("Parasite");
	Gain("EggCarton");
	KillOneAt({10, 0, 20});
	ASSERT_TRUE(PlayUntil([&] { return dummy.lastHit.dmg == Share(2); }, 4));
	EXPECT_TRUE(dummy.lastHit.damageTags.empty());
}

TEST_F(Allies, BroodsHatchByChanceAndTimedHuggersOnlyInAFight) {
	Gain("Parasite", {0, 1, 4, 5});
	// No enemy is in the room yet, so the timer must not send a hugger. One appears beside the
	// player as soon as a dummy is there.
	Play(1);
	EXPECT_EQ(Out<FaceHuggerControl>().size(), 0u);
	AddDummy({0, 0, 25});
	Play(0.05f);
	ASSERT_EQ(Out<FaceHuggerControl>().size(), 1u);
	EXPECT_LT(FlatDistance(Out<FaceHuggerControl>()[0]->object->Position(), Player().object->Position()), 1.2f);

	// With the room empty no timed hugger joins in, and those already out are subtracted as
	// "before".
	Room().ClearAllEnemy();
	Play(1);
	size_t before = Out<FaceHuggerControl>().size();
	for (int i = 0; i < 60; i++) ItemSkillControl::UseSkill(ItemEffectType::Parasite, {10, 0, 10}, 0);
	EXPECT_EQ(Out<FaceHuggerControl>().size() - before, 60u);
	Play(0.7f);
	// Half of the 60 are expected to hatch a brood of two, so about 120 in all. The margin of 24
	// allows for twelve broods more or fewer.
	EXPECT_NEAR(double(Out<FaceHuggerControl>().size() - before), 60 + 30 * 2, 24);
}

TEST_F(Allies, ATowerStrengthensHealsShieldsAndShocksWithinItsRadius) {
	Gain("Pylon", {0, 1, 2, 3, 4, 5});
	ASSERT_EQ(Out<PylonControl>().size(), 1u);
	SceneObject* tower = Out<PylonControl>()[0]->object;
	tower->SetPosition({0, 0, 20});
	// One dummy is 6 from the tower and the other 8, on either side of its radius. The slime, some
	// 20 away, must get neither healing, shield nor bonus.
	EnemyBase &inside = AddDummy({6, 0, 20}), &outside = AddDummy({-8, 0, 20});
	Slime().CurrentHp = 50;
	Play(1.7f);
	EXPECT_EQ(inside.lastHit.dmg, Share(1));
	EXPECT_EQ(outside.lastHit.dmg, 0);
	EXPECT_EQ(Slime().CurrentHp, 50);
	EXPECT_FALSE(UpgradeSkillPylon::Held()->IsShieldEnable());
	EXPECT_EQ(TheRun().GetEffectValue(ItemEffectType::StatDamageBonus), 0);

	Weapon& gun = *Slime().object->GetInChildren<Weapon>();
	auto [damage, speed] = std::pair(gun.Damage, gun.AttackSpeed);
	tower->SetPosition(Player().object->Position() + Right * 6.0f);
	// Looks ten times over three seconds, because the bonus must neither lapse between two pulses
	// nor add up with each of them.
	for (int i = 0; i < 10; i++) {
		Play(0.3f);
		EXPECT_EQ(gun.Damage, CeilMul(1.3f, damage));
		EXPECT_FLOAT_EQ(gun.AttackSpeed, speed + 0.3f);
	}
	EXPECT_EQ(Slime().CurrentHp, 70);
	// The shield takes part of the 11 damage, so the slime drops by 5 from 70 to 65. Asked again,
	// the shield returns the full 11, as nothing of it is left.
	Slime().TakeDamage({.dmg = 11});
	EXPECT_EQ(Slime().CurrentHp, 65);
	EXPECT_EQ(UpgradeSkillPylon::Held()->UseShield(11), 11) << "one hit spends it";

	Room().IsClear = true;
	Play(11);
	EXPECT_EQ(Out<PylonControl>().size(), 0u) << "it has sunk, and a won room gets no other";
	// Compared with a tolerance, since adding and removing a float bonus need not end at exactly
	// 0.
	EXPECT_NEAR(TheRun().GetEffectValue(ItemEffectType::StatDamageBonus), 0, 1e-5);
}

TEST_F(Allies, AWiderSmileStrikesMore) {
	// The second dummy stands 2.4 to the side, outside the plain smile, and is struck once branch
	// 1 widens it.
	EnemyBase &ahead = AddDummy({0, 0, 5}), &aside = AddDummy({2.4f, 0, 6});
	ahead.enemyType = aside.enemyType = EnemyBase::EnemyType::Elite; // they never turn
	Gain("Smile", {0, 2, 2, 2, 2});
	Play(0.3f);
	EXPECT_EQ(ahead.lastHit.damageType, DamageType::Smile);
	EXPECT_EQ(ahead.lastHit.dmg, Share(1));
	EXPECT_EQ(aside.lastHit.dmg, 0);
	EXPECT_FALSE(ahead.IsFriend);
	Gain("Smile", {1});
	EXPECT_EQ(NextHit(aside).damageType, DamageType::Smile);
}

TEST_F(Allies, SurvivorsOfASmileBecomeFansUpToTheLimit) {
	Gain("Smile", {0, 2, 2, 2, 2, 4});
	// Deals a smile's damage directly to a new enemy with 100 health: 100 kills it, 1 leaves a
	// survivor who may turn.
	auto smileAt = [&](int dmg) -> EnemyBase& {
		EnemyBase& enemy = Add("SoldierGun", {0, 0, 25});
		enemy.MaxHp = enemy.CurrentHp = 100;
		enemy.TakeDamage({.dmg = dmg, .damageType = DamageType::Smile});
		return enemy;
	};
	EXPECT_FALSE(smileAt(100).IsFriend);
	EnemyBase& first = smileAt(1);
	EXPECT_TRUE(first.IsFriend);
	// A fan's maximum health grows by a fifth, from 100 to 120.
	EXPECT_EQ(first.MaxHp, 120);
	EXPECT_TRUE(smileAt(1).IsFriend);
	// Two fans are the limit here, so the third survivor stays an enemy until the first fan dies
	// and frees a place.
	EXPECT_FALSE(smileAt(1).IsFriend);
	first.TakeDamage({.dmg = 1000});
	EXPECT_TRUE(smileAt(1).IsFriend);
	EventManager::TriggerEvent(GameConstant::EVENT_LEVELPART_CLEAR);
	EXPECT_EQ(UpgradeSkillSmile::Held()->GetFansCount(), 0);
}

TEST_F(Allies, AFortHasItsSkillsNumbersFromItsFirstStart) {
	EnemyBase& dummy = AddDummy({0, 0, 5});
	Gain("Turret", {0, 1, 2, 3, 4});
	ASSERT_EQ(Out<SlimeFortControl>().size(), 1u);
	SlimeFortControl& fort = *Out<SlimeFortControl>()[0];
	EXPECT_FLOAT_EQ(fort.smallWeaponBase->cooldown, 0.3f);
	EXPECT_EQ(fort.turrentMR->material, fort.superMat);
	// Counting the 0.1 s in Gain, the fort is still up after 10.8 seconds and gone after 11.6.
	Play(10.7f);
	EXPECT_TRUE(fort.IsActive());
	EXPECT_EQ(dummy.lastHit.damageType, DamageType::Explosion);
	EXPECT_GT(10000 - dummy.CurrentHp, 2 * 30 * 5) << "two balloons at a time";
	EXPECT_EQ(dummy.lastHit.dmg, Share(0.7f));
	Play(0.8f);
	EXPECT_FALSE(fort.IsActive());
}

TEST_F(Allies, AToyFortShootsAndMakesRoomForTheNext) {
	EnemyBase& dummy = AddDummy({0, 0, 5});
	Gain("ToyFort");
	EXPECT_EQ(NextHit(dummy, 6).dmg, Share(0.7f));
	// The next toy fort is built while the old one stands, so there are two for a moment before
	// the older goes.
	ASSERT_TRUE(PlayUntil([&] { return Room().SlimeFortControls.size() == 2; }));
	EXPECT_TRUE(PlayUntil([&] { return Room().SlimeFortControls.size() == 1; }));
}

TEST_F(Allies, TheWalkingFortShowsTheGrantedTurretsAndEachOfThemHits) {
	EnemyBase& dummy = AddDummy({0, 0, 20});
	// Lists the turrets in the order of the fort's children. The call to at(0) throws when no fort
	// is out, so use it only while one stands.
	auto turrets = [&] {
		std::string names;
		for (auto* turret : Out<SuperWeapon3000Control>().at(0)->object->GetAllInChildren<AutoWeaponControl>())
			names += turret->object->Name() + " ";
		return names;
	};
	// Collects the turrets before hiding them, then shows one at a time so that a hit can be
	// credited to it. All are hidden again at the end.
	auto tryEach = [&] {
		std::vector<AutoWeaponControl*> all = Out<AutoWeaponControl>();
		for (auto* turret : all) turret->Hide();
		for (auto* turret : all) {
			Play(1.5f); // the last one's shots land
			turret->Show();
			EXPECT_GT(NextHit(dummy).dmg, 0) << turret->object->Name();
			turret->Hide();
		}
	};
	Gain("SuperWeapon", {0, 1, 2, 3, 10});
	EXPECT_EQ(turrets(), "Gatling Laser Missile Sniper ");
	Play(5);
	EXPECT_NEAR(FlatDistance(Out<SuperWeapon3000Control>()[0]->object->Position(), dummy.object->Position()), 5, 1);
	tryEach();
	// Each of these branches replaces one granted turret with its Super kind, so the number stays
	// at four.
	Gain("SuperWeapon", {4, 5, 6, 7});
	EXPECT_EQ(turrets(), "GatlingSuper LaserSuper MissileSuper SniperSuper ");
	tryEach();

	Gain("Whetstone");
	// The fort goes back to the pool with its turrets. Taken out again for the main card alone, it
	// must show just the Gatling.
	Lose("SuperWeapon", {0, 1, 2, 3, 4, 5, 6, 7, 10});
	EXPECT_EQ(Out<SuperWeapon3000Control>().size(), 0u);
	Gain("SuperWeapon");
	EXPECT_EQ(turrets(), "Gatling ") << "the same fort, from the pool";
}

TEST_F(Allies, AnyItemRenewsTheWalkingFortAndTheNextWaitsForItsEnd) {
	auto standing = [&] { return Out<SuperWeapon3000Control>().size(); };
	Gain("SuperWeapon");
	Play(11);
	Gain("Whetstone");
	// Counted from the Whetstone, the fort stands at 11.8 seconds, is gone at 21.8, and the next
	// one is there at 22.2.
	Play(11.7f);
	EXPECT_EQ(standing(), 1u);
	Play(10);
	EXPECT_EQ(standing(), 0u);
	Play(0.4f);
	ASSERT_EQ(standing(), 1u);

	// A fort switched off from outside counts as ended too. With branch 10 the next one is missing
	// after 0.9 seconds and there after 1.1.
	Gain("SuperWeapon", {10});
	Out<SuperWeapon3000Control>()[0]->object->SetActive(false); // as with its room
	Play(0.9f);
	EXPECT_EQ(standing(), 0u);
	Play(0.2f);
	EXPECT_EQ(standing(), 1u);
}
