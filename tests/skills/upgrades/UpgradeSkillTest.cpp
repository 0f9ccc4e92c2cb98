/*
 * Measures the upgrade skills by the health that dummies lose, and checks the records from which
 * the skills take their numbers. A test builds an UpgradeFight, places dummies, takes a skill with
 * its branch cards, lets time pass and compares the loss with Damage for the expected ratio.
 * Skills set off by hits are woken with Poke, and those with a chance have it overwritten so that
 * luck plays no part. The record tests hand the fight their own text for the Frost template and
 * read SkillData or the findings of CheckConfig. Cards, gold and bonuses are kept in the current
 * run and game data, so an expected damage has to be taken before a bonus changes it.
 */
#include "game/core/util/Numbers.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/upgrades/BlindBox.h"
#include "game/skills/upgrades/GoldSkills.h"
#include "game/skills/upgrades/HitSkills.h"
#include "game/skills/upgrades/StrikeSkills.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/Fight.h"
#include "tests/RunGold.h"

namespace {
/// A fight in which only the skills do damage.
class UpgradeFight : public Fight {
public:
	// The files let a test supply its own text for a template; without them the game's own are
	// used.
	explicit UpgradeFight(Files files = {}) : Fight(files) {
		for (auto* gun : Slime().object->GetAllInChildren<Weapon>(true)) gun->IsAutoAttackByWeapon = false;
	}

	// Branch 0 is the main card. The zero in the name is fixed, so this serves branches 1 to 9.
	static const ItemDataSO* Card(const std::string& skill, int branch = 0) {
		return CurrentAssets().Load<ItemDataSO>("Config/Item/" + skill + (branch ? "_Branch0" + std::to_string(branch) : ""));
	}
	/// The skill with these branches, as soon as it is there. Without its elements, whose damage would blur the numbers.
	template <class Skill = UpgradeSkill>
	Skill& Take(const std::string& name, std::vector<int> branches = {}, bool withElements = false) {
		TheRun().AddItem(Card(name));
		for (int branch : branches) TheRun().AddItem(Card(name, branch));
		// The skill's name is at once the name of its card and the text of its effect type, so it
		// must be one that FromText knows.
		auto type = *FromText<ItemEffectType>(name);
		// The skill is not there at the moment its card is added, so frames are played until it is
		// held.
		EXPECT_TRUE(PlayUntil([=] { return HeldSkill<Skill>(type); })) << name;
		if (!withElements) HeldSkill<Skill>(type)->damageTags.clear();
		return *HeldSkill<Skill>(type);
	}
	int Damage(float ratio) { return Party().CalculateMasterDmg(ratio); }
	// Counts from the 10000 health of a dummy, so it holds just for enemies that start with that
	// much.
	static int Lost(const EnemyBase& dummy) { return 10000 - dummy.CurrentHp; }
	// With 0 damage this is a hit by the slime that sets off skills but leaves the numbers of Lost
	// alone.
	void Poke(EnemyBase& enemy, int dmg = 0) { enemy.TakeDamage({.attacker = &Slime(), .dmg = dmg}); }
	static void AddGold(int gold) { GameData::Instance()->AddTempRes(GameConstant::ResType::Gold, gold); }
	template <class T>
	int Count() {
		return int(world.FindAll<T>().size());
	}
};

constexpr const char* FrostTemplate = "Prefabs/Weapon/Bullet/skill_bullet/item_skill/Frost.json";
} // namespace

// ---- Records

TEST(UpgradeRecords, AddUpByCopiesAndGoWithTheirCards) {
	UpgradeFight fight;
	auto& box = fight.Take<UpgradeSkillBlindBox>("BlindBox", {1, 1, 4, 4, 5});
	// Three cards to begin with and two more for each of the two copies of branch 1 make seven.
	EXPECT_EQ(box.SkillData.cardCount, 3 + 2 * 2);
	EXPECT_FLOAT_EQ(box.SkillData.intervalTime, 6 - 2);
	EXPECT_TRUE(box.SkillData.bigExplosionSwitch);
	EXPECT_EQ(box.GetEffectCount(ItemEffectType::BlindBox_Branch01), 2);
	EXPECT_EQ(box.GetEffectCount(ItemEffectType::Frost), 0);

	// One copy of branch 1 stays, so 3 + 2 = 5 cards are left. The change shows in SkillData after
	// a moment of play.
	for (int branch : {1, 4, 4}) TheRun().RemoveItem(fight.Card("BlindBox", branch));
	fight.Play(0.05f);
	EXPECT_EQ(box.SkillData.cardCount, 5);
	EXPECT_FALSE(box.SkillData.bigExplosionSwitch);
}

TEST(UpgradeRecords, WaveSurvivalTakesItsOwnListAndTheLaterRecordOfACard) {
	UpgradeFight fight{{FrostTemplate, R"({"UpgradeSkillThunderbolt": {
		"skillDataList": [{"effectType": "Frost", "itemData": "Config/Item/Frost", "boltNumber": 1}],
		"potatoSkillDataList": [{"effectType": "Frost", "itemData": "Config/Item/Frost", "boltNumber": 2},
			{"effectType": "Frost", "itemData": "Config/Item/Frost", "boltNumber": 5}]}})"}};
	// Set before the skill is taken, so that it reads the list for this kind of game. Of that
	// list's two records for the same card the later one wins, 5 over 2.
	GameData::SetCurrentGameType(GameConstant::GameType::Potato);
	EXPECT_EQ(fight.Take<UpgradeSkillThunderbolt>("Frost").SkillData.boltNumber, 5);
	EXPECT_GT(fight.Take<UpgradeSkillMeteorite>("Meteorite").SkillData.intervalTime, 0) << "it has only the common list";
}

TEST(UpgradeRecords, FaultyOnesAreFindingsAndNoCrash) {
	// Each text breaks the records in one way and is paired with the finding it must produce. In
	// the interval case the first record has 1 second and the other card takes 1 away, which
	// leaves 0.
	const std::pair<const char*, const char*> cases[] = {
	    {R"({"UpgradeSkillThunderbolt": {}})", "the skill has no records"},
	    {R"({"UpgradeSkillThunderbolt": {"skillDataList": [{"Remark": "x", "effectType": "Frost"}]}})", "endless:x 卡片选错了"},
	    {R"({"UpgradeSkillThunderbolt": {"skillDataList": [{"effectType": "Frost"}]}})", "Frost_Branch02 has no record"},
	    {R"({"UpgradeSkillThunderbolt": {"skillDataList": [{"itemData": "Config/Item/Frost", "intervalTime": 1},
			{"itemData": "Config/Item/Frost_Branch04", "intervalTime": -1}]}})",
	        "the cards leave nothing of the first record's interval"},
	    {R"({"UpgradeSkillFactory": {"superUAVDmgRatio": [1]}})", "superUAVPrefab and superUAVDmgRatio differ in length"},
	    {R"({"UpgradeSkillBlindBox": {"explosionWeapon": "."}, "SmallRangeWeapon": {}})", "its box has no shots of Fire"},
	};
	for (auto [skill, finding] : cases) {
		UpgradeFight fight{{FrostTemplate, skill}};
		// A target in reach and a little time make the skill run on its faulty records before it
		// is asked for its findings.
		fight.AddDummy({0, 0, 3});
		Ref<UpgradeSkill> held = &fight.Take("Frost");
		fight.Play(0.2f);
		EXPECT_EQ(std::ranges::count(held->CheckConfig(), finding), 1) << finding;
	}
}

// ---- On a timer

TEST(UpgradeSkills, StrikeAsHardAndAsOftenAsTheirCardsSay) {
	// What is played and what it must add up to: so many hits in so many seconds, each worth the
	// ratio. Meteorite for 9 seconds, for example, has to cost the near dummy twice Damage(3).
	struct Case {
		const char* skill;
		std::vector<int> branches;
		float seconds;
		int hits;
		float ratio;
	};
	const Case cases[] = {{"Thunderbolt", {}, 5.8f, 4, 1.5f}, {"Thunderbolt", {1, 2, 4}, 5.8f, 12, 2.5f},
	    {"Meteorite", {}, 9, 2, 3}, {"Meteorite", {5}, 9, 3, 3}, {"Frost", {}, 7, 3, 1.6f}, {"Frost", {3, 4}, 6, 4, 2.8f},
	    {"Capitalism", {}, 5, 4, 2.5f}, {"Bubbles", {}, 0.5f, 1, 0.7f}};
	for (const Case& c : cases) {
		UpgradeFight fight;
		// Capitalism pays for its shots with gold; the other skills take no notice of it.
		fight.AddGold(100);
		EnemyBase &near = fight.AddDummy({2.5f, 0, 0}), &far = fight.AddDummy({0, 0, 20});
		fight.Take(c.skill, c.branches);
		fight.Play(c.seconds);
		// Each hit is a whole number by itself, so the hits are multiplied after the ratio has
		// been turned into damage.
		EXPECT_EQ(fight.Lost(near), c.hits * fight.Damage(c.ratio)) << c.skill << " with " << c.branches.size();
		EXPECT_EQ(fight.Lost(far), 0) << c.skill;
	}
}

TEST(UpgradeSkills, BringTheirElements) {
	const std::pair<const char*, DebuffType> cases[] = {{"Thunderbolt", DebuffType::Thunder}, {"Meteorite", DebuffType::Fire},
	    {"Frost", DebuffType::Ice}, {"Bubbles", DebuffType::Water}};
	for (auto [skill, element] : cases) {
		UpgradeFight fight;
		EnemyBase& dummy = fight.AddDummy({2.5f, 0, 0});
		// Keeps the damage tags that Take normally clears, as they carry the element.
		fight.Take(skill, {}, true);
		EXPECT_TRUE(fight.PlayUntil([&, element = element] { return dummy.debuffHolder->HaveDebuff(element); }, 60)) << skill;
	}
}

TEST(UpgradeSkills, ThunderboltsSpreadOutAndStopWithTheSkill) {
	UpgradeFight fight;
	EnemyBase &first = fight.AddDummy({3, 0, 0}), &second = fight.AddDummy({-6, 0, 0});
	fight.Take("Thunderbolt", {2});
	fight.Play(0.6f);
	// Takes the main card away after the first volley. One hit on each dummy shows that its bolts
	// chose different targets and that none followed in the next two seconds.
	TheRun().RemoveItem(fight.Card("Thunderbolt"));
	fight.Play(2);
	EXPECT_EQ(fight.Lost(first), fight.Damage(1.5f));
	EXPECT_EQ(fight.Lost(second), fight.Damage(1.5f));
}

TEST(UpgradeSkills, MeteoritesLeaveFiresOfTheirOwnSize) {
	UpgradeFight fight;
	EnemyBase& dummy = fight.AddDummy({5, 0, 0});
	fight.Take("Meteorite", {1, 2, 3});
	fight.Play(0.4f);
	EXPECT_EQ(fight.Lost(dummy), 0) << "the rock is still falling";
	fight.Play(2.2f);
	auto fires = fight.world.FindAll<BulletSkillDot>();
	// The first fire has the full size of 1.4 and the last, a small one, half of it.
	ASSERT_EQ(fires.size(), 4u);
	EXPECT_FLOAT_EQ(fires[0]->object->LocalScale().x, 1.4f);
	EXPECT_FLOAT_EQ(fires[3]->object->LocalScale().x, 0.7f);
	// The rock's own hit and at least one tick from each of the four fires.
	EXPECT_GE(fight.Lost(dummy), fight.Damage(3) + 4 * fight.Damage(0.3f));
}

TEST(UpgradeSkills, FrostPiercesButBurstsOnlyOnce) {
	UpgradeFight fight;
	EnemyBase &first = fight.AddDummy({0, 0, 3}), &second = fight.AddDummy({0, 0, 9});
	fight.Take("Frost", {1, 2});
	// Keeps the highest number of shots of each name in the air at once. A single look at the end
	// would miss those that have already gone.
	std::map<std::string, int> most;
	for (int frame = 0; frame < 60; frame++) {
		fight.Play(1 / 60.0f);
		std::map<std::string, int> now;
		for (auto* shot : fight.world.FindAll<BulletSkillNormal>()) now[shot->object->Name()]++;
		for (auto& [name, count] : now) most[name] = std::max(most[name], count);
	}
	EXPECT_EQ(most["Prefabs/Weapon/Bullet/skill_bullet/upgrade/FrostShard"], 3);
	EXPECT_GE(most["Prefabs/Weapon/Bullet/skill_bullet/upgrade/FrostSplinter"], 6);
	// The first dummy takes the shard and at least three splinters. The second stands behind it in
	// the same line and still takes a whole shard, which must have gone through.
	EXPECT_GE(fight.Lost(first), fight.Damage(1.6f) + 3 * fight.Damage(0.4f));
	EXPECT_GE(fight.Lost(second), fight.Damage(1.6f));
}

TEST(UpgradeSkills, BubblesFollowSwellAndBurst) {
	UpgradeFight fight;
	fight.Take("Bubbles", {1, 2, 3});
	// Moves the slime away at once; a second later the bubbles must circle it at a distance of 4,
	// measured without height.
	fight.Slime().object->SetPosition({5, 0, 5});
	fight.Play(1);
	auto balls = fight.world.FindAll<BulletSkillCollider>();
	ASSERT_EQ(balls.size(), 5u);
	for (auto* ball : balls)
		EXPECT_NEAR(Distance(Flat(ball->object->Position()), Flat(fight.Slime().object->Position())), 4, 0.1f);
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Count<BulletSkillCollider>() == 0; }, 3.1f));
	EXPECT_EQ(fight.Count<BulletSkillExplosion>(), 5);
	// The next five bubbles come between 2.8 and 3.2 seconds after the last burst.
	EXPECT_FALSE(fight.PlayUntil([&] { return fight.Count<BulletSkillCollider>() > 0; }, 2.8f));
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Count<BulletSkillCollider>() == 5; }, 0.4f));
}

TEST(UpgradeSkills, ThreeCardsAlikeMakeTheBoxsLaser) {
	using enum DebuffType;
	// Two alike are not enough. In the last hand both elements reach three, Water with the fourth
	// card and Ice with the sixth, and Water is the one expected.
	EXPECT_EQ(BlindBoxControl::LaserOf({Fire, Fire}), None);
	EXPECT_EQ(BlindBoxControl::LaserOf({Fire, Ice, Fire, Ice, Fire}), Fire);
	EXPECT_EQ(BlindBoxControl::LaserOf({Ice, Water, Water, Water, Ice, Ice}), Water);

	UpgradeFight fight;
	EnemyBase& dummy = fight.AddDummy({0, 0, 7});
	// Without its debuff holder the dummy takes no damage from elements, just from the cards and
	// the laser.
	dummy.debuffHolder->SetEnabled(false);
	// Three cards and two more for each of three copies make nine. Four elements with two cards
	// each use up eight, so the ninth always completes three alike and the laser is certain.
	fight.Take("BlindBox", {1, 1, 1, 6}); // nine cards of four elements
	fight.Play(1.7f);
	EXPECT_EQ(fight.Lost(dummy), 0);
	fight.Play(2);
	EXPECT_EQ(fight.Lost(dummy), 9 * fight.Damage(1.4f * 1.5f) + fight.Damage(5 * 1.5f));
	EXPECT_EQ(fight.Count<BlindBoxControl>(), 0);
}

TEST(UpgradeSkills, TheBoxBlowsUpOnlyWhoCarriesEnoughElements) {
	UpgradeFight fight;
	EnemyBase &dummy = fight.AddDummy({0, 0, 25}), &beside = fight.AddDummy({2, 0, 25});
	fight.Take("BlindBox", {4});
	// The first pass leaves the dummy with one element, and the check at the start of the second
	// shows that this was not enough. With two elements it blows up and hurts its neighbour.
	for (DebuffType element : {DebuffType::Water, DebuffType::Toxin}) {
		EXPECT_EQ(fight.Lost(beside), 0);
		dummy.debuffHolder->AddDebuff(element, 100);
		fight.Play(0.1f);
		dummy.TakeDamage({.dmg = 1, .damageType = DamageType::BlindBox});
		fight.Play(0.1f);
	}
	EXPECT_GE(fight.Lost(beside), fight.Damage(3));
}

// ---- Set off by the fight

TEST(UpgradeSkills, LightningJumpsGrowsAndEndsInABlast) {
	UpgradeFight fight;
	EnemyBase* row[4];
	for (int i = 0; i < 4; i++) row[i] = &fight.AddDummy({0, 0, 4 + 5 * float(i)});
	// A chance of 1 makes the chain certain, so the numbers below can be exact.
	fight.Take<UpgradeLightningChain>("LightningChain", {3, 4}).SkillData.createChance = 1;
	fight.Play(1);
	EXPECT_EQ(fight.Lost(*row[0]), 0) << "it needs a hit";
	for (int i = 0; i < 3; i++) fight.Poke(*row[3]); // one chain in an interval
	fight.Play(1);
	// The chain runs from the nearest dummy outwards and gains a tenth with each jump: 1, 1.1,
	// then 1.1 times 1.1 = 1.21. The third jump is the last and adds the blast. The dummy that was
	// poked is out of its reach.
	int first = fight.Damage(1.4f);
	EXPECT_EQ(fight.Lost(*row[0]), first);
	EXPECT_EQ(fight.Lost(*row[1]), CeilMul(1.1, first));
	EXPECT_EQ(fight.Lost(*row[2]), CeilMul(1.21, first) + fight.Damage(2));
	EXPECT_EQ(fight.Lost(*row[3]), 0);
}

TEST(UpgradeSkills, TheArcaneFieldStrengthensWithoutAGapWhileItLasts) {
	UpgradeFight fight;
	EnemyBase &dummy = fight.AddDummy({0, 0, 2.5f}), &atTheEdge = fight.AddDummy({3, 0, 2.5f});
	fight.Take<UpgradeSkillArcane>("Arcane", {1, 2}).SkillData.createChance = 100;
	// Taken before the field exists, because Damage includes the bonus that the field gives.
	int plain = fight.Damage(10), blast = fight.Damage(1.6f);
	fight.Poke(dummy);
	fight.Play(0.1f);
	EXPECT_EQ(fight.Lost(atTheEdge), blast);
	// Looks throughout the 3.8 seconds for a moment without the bonus, so even a short gap between
	// two refreshes fails.
	EXPECT_FALSE(fight.PlayUntil([&] { return fight.Damage(10) <= plain; }, 3.8f));
	// By now 5.2 seconds have passed since the hit, and both the bonus and the field must be gone.
	fight.Play(1.3f);
	EXPECT_EQ(fight.Damage(10), plain);
	EXPECT_EQ(fight.Count<BuffReflectField>(), 0);
}

TEST(UpgradeSkills, KillsCallLightOnTheFarthestAndDoubleOnlyNowAndThen) {
	UpgradeFight fight;
	EnemyBase &near = fight.AddDummy({0, 0, 6}), &far = fight.AddDummy({0, 0, 15}), &farthest = fight.AddDummy({0, 0, -20});
	auto& numbers = fight.Take<UpgradeSkillExecutioner>("Executioner").SkillData;
	// Both chances at 1 take luck out of the result.
	numbers.createChance = numbers.multiChance = 1;
	for (int kill = 0; kill < 2; kill++) {
		fight.Poke(fight.AddDummy({0, 0, 3}), 99999);
		fight.Play(0.5f);
	}
	EXPECT_EQ(fight.Lost(near), 0);
	// After two kills each of the two farthest has taken one strike of 4 and one of 2, while the
	// nearest enemy has been spared.
	EXPECT_EQ(fight.Lost(far), fight.Damage(4) + fight.Damage(2));
	EXPECT_EQ(fight.Lost(farthest), fight.Lost(far));
}

TEST(UpgradeSkills, TheShieldSwallowsWholeHitsBurstsAndComesBack) {
	UpgradeFight fight;
	EnemyBase& dummy = fight.AddDummy({0, 0, 2.5f});
	fight.Take("EnergyShield", {2, 4, 5});
	// Hits the slime like a bullet from the dummy and returns the health it lost, which is 0 when
	// the shield took the hit.
	auto hurt = [&](int dmg) {
		int before = fight.Slime().CurrentHp;
		fight.Slime().TakeDamage({.attacker = &dummy, .dmg = dmg, .damageType = DamageType::Bullet});
		fight.Play(0.05f);
		return before - fight.Slime().CurrentHp;
	};
	// Both are taken while the shield is whole: its burst raises the slime's damage, which would
	// shift the expected numbers.
	int plain = fight.Damage(10), burst = fight.Damage(3);
	// A tenth of the maximum health is exactly what the shield holds.
	EXPECT_EQ(hurt(CeilMul(0.1, fight.Slime().MaxHp)), 0);
	fight.Play(1);
	EXPECT_EQ(fight.Lost(dummy), 0) << "at 0 it still stands";
	// Far more than is left in the shield, yet none of it gets through: the hit that breaks the
	// shield is swallowed whole.
	EXPECT_EQ(hurt(500), 0);
	EXPECT_EQ(fight.Lost(dummy), burst);
	EXPECT_GT(fight.Damage(10), plain);
	EXPECT_EQ(fight.Count<AutoWeaponControl>(), 3);
	fight.Play(6.5f);
	EXPECT_GT(fight.Lost(dummy), burst) << "the energy balls shoot";
	// About 6.5 seconds after the burst the shield is still down and the hit lands. At about 11.2
	// seconds it is back.
	EXPECT_EQ(hurt(5), 5);
	fight.Play(4.6f);
	EXPECT_EQ(hurt(5), 0);

	// With this branch the energy balls also come by time, with no burst needed, a little after
	// 9.9 seconds.
	TheRun().AddItem(fight.Card("EnergyShield", 6));
	EXPECT_FALSE(fight.PlayUntil([&] { return fight.Count<AutoWeaponControl>() > 0; }, 9.9f));
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Count<AutoWeaponControl>() == 3; }, 1));
}

// ---- Gold

TEST(UpgradeSkills, CapitalismPaysForEachShotAndLoadsItsCannon) {
	UpgradeFight fight;
	fight.AddGold(8);
	fight.Take("Capitalism", {3});
	fight.Play(2);
	EXPECT_EQ(RunGold(), 8) << "no target, no shot";
	EnemyBase& dummy = fight.AddDummy({0, 0, 5});
	fight.Play(15);
	EXPECT_EQ(RunGold(), 0);
	EXPECT_EQ(TheRun().capitalismUseGold, 8);
	// Eight gold buy eight shots at one each, and the spending loads the cannon for a single shot
	// of 6.
	EXPECT_EQ(fight.Lost(dummy), 8 * fight.Damage(2.5f) + fight.Damage(6));
}

TEST(UpgradeSkills, CapitalismGrowsWithWealthAndSpendingUpToItsLimits) {
	UpgradeFight fight;
	fight.AddGold(5000);
	TheRun().capitalismUseGold = 400; // of a resumed run
	EnemyBase& dummy = fight.AddDummy({0, 0, 3});
	fight.Take("Capitalism", {1, 2, 4, 4, 5});
	fight.Play(2.6f);
	// The plain 2.5 grows by 1.5 and by 2, the limits of its two bonuses. The four shots leave the
	// gold at 5000.
	EXPECT_EQ(fight.Lost(dummy), 4 * fight.Damage(2.5f + 1.5f + 2));
	EXPECT_EQ(RunGold(), 5000);
}

TEST(UpgradeSkills, TheInsurancePaysForWoundsRoomsAndShopping) {
	UpgradeFight fight;
	// Returns the gold gained since the previous call, because the lambda keeps its own last
	// count. Call it after each event, or two payments come out as one.
	auto paid = [&, known = RunGold()]() mutable {
		fight.Play(4); // the coins fly to the slime
		return RunGold() - std::exchange(known, RunGold());
	};
	auto& insurance = fight.Take<UpgradeSkillInsurance>("Insurance");
	insurance.Rebate(100);
	TheRun().PartActive();
	EXPECT_EQ(paid(), 0) << "those need their branches";
	// Wounds add up over several hits: 90, 250, 260, 270. A payment falls due at 250 and another
	// at 260, so what one payment leaves over counts towards the next.
	for (auto [dmg, gold] : {std::pair{90, 0}, {160, 8}, {10, 8}, {10, 0}}) {
		fight.Slime().TakeDamage({.dmg = dmg, .damageType = DamageType::Bullet});
		EXPECT_EQ(paid(), gold) << "after a hit of " << dmg;
	}
	for (int branch : {2, 4}) TheRun().AddItem(fight.Card("Insurance", branch));
	TheRun().PartActive();
	EXPECT_EQ(paid(), 15);
	// A fifth of what was spent comes back: 3 of 15.
	insurance.Rebate(15);
	EXPECT_EQ(paid(), 3);
	TheRun().AddItem(fight.Card("Insurance", 3));
	// The new card has to reach the skill's numbers before Dead pays out by them.
	fight.Play(0.1f);
	insurance.Dead();
	EXPECT_EQ(paid(), 300);
}
