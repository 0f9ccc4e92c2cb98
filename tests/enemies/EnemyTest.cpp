/*
 * Checks the single enemy: its fresh start from the pool, the strength it gets from levels, the
 * damage it takes, and how it is swallowed, turned into a friend or lost. A test sets up a fight,
 * gives the player item effects with Hold or the enemy a state, and compares what Strike takes off
 * with a number worked out by hand. Item effects, the game type and the difficulty belong to the
 * run and not to the enemy, so most cases start a new fight to keep them apart. Waits are chosen
 * just before and just after a timer's end.
 */
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "tests/enemies/Dummies.h"

using enum ItemEffectType;

namespace {
constexpr Vec3 Ahead{0, 0, 10};
} // namespace

TEST(Enemy, FindsThePlayerAndHurtsHim) {
	Fight fight;
	fight.Add("SoldierGun", {0, 0, 8});
	EXPECT_TRUE(fight.PlayUntil([&] { return fight.Slime().CurrentHp < fight.Slime().MaxHp; }));
}

TEST(Enemy, BeginsAFreshLifeWhenItComesFromThePool) {
	Dummies fight;
	// Level, support flag, thaw, wetness, fright and the called-off take-over are all left on this
	// enemy on purpose. Each is something that could leak into its next life.
	EnemyBase& first = fight.Spawn("Guard", {10, 0, 10}, 4);
	first.IsSupportEnemy = true;
	first.AddUnFreezeState();
	first.StepOnShit();
	fight.Afflict(first, DebuffType::Water);
	first.EnterFrighten();
	fight.Play(0.1f);
	first.PrepareControl(nullptr);
	first.CancelControl();
	// Gives the called-off body time to reach the pool. Otherwise the next spawn would not get the
	// same object, and the test would prove nothing.
	fight.Play(1.05f);

	EnemyBase& second = fight.Spawn("Guard", {-10, 0, 20});
	ASSERT_EQ(&second, &first);
	EXPECT_LT(FlatDistance(second.StartPos, {-10, 0, 20}), 0.01f);
	EXPECT_FALSE(second.IsCancelControl || second.IsControlled || second.IsSupportEnemy || second.IsWet || second.IsStun);
	EXPECT_EQ(second.level, 1);
	EXPECT_EQ(second.GetSpeedModifier(), 1);
	EXPECT_TRUE(second.IsIn(State::Patrol));
	EXPECT_EQ(second.object->GetInChildren<PoolAutoRecycle>(), nullptr) << "an effect of its last life";
	EXPECT_EQ(Dummies::Strike(second, {.dmg = 10}), 10);
	// The fright of the first life would have ended by now. If its timer still ran, it would
	// change the state of the second, which has just found a target through the hit above.
	fight.Play(0.6f);
	EXPECT_TRUE(second.IsIn(State::HavingTarget)) << "the end of the old fright reached it";
}

// ---- Levels and attributes

TEST(EnemyLevels, AStageOfATableAddsToThem) {
	Dummies fight;
	StageRow row{
	    .difficult = 2, .resourceLV = 1, .difficultBossAtt = 10, .difficultBossHP = 20, .difficultAtt = 4, .difficultHP = 5};
	auto all = [](RunCurves::Levels l) { return std::array{l.level, l.hp, l.attack, l.resource}; };
	// Each bonus is added to the spawner's level 3: 3 + 2 = 5, 3 + 5 = 8 for hit points, 3 + 4 = 7
	// for attack and 3 + 1 = 4 for resources. For a boss the two in the middle become 3 + 20 = 23
	// and 3 + 10 = 13.
	EXPECT_EQ(all(RunCurves::EnemyLevels(3, false, row)), (std::array{5, 8, 7, 4}));
	EXPECT_EQ(all(RunCurves::EnemyLevels(3, true, row)), (std::array{5, 23, 13, 4}));
	// A level of 0 is raised to 1. In a race the level given is ignored, so 7 still leaves the 100
	// hit points of level 1.
	EXPECT_EQ(fight.Spawn("Dummy", Ahead, 0).level, 1);
	GameData::SetCurrentGameType(GameType::Race);
	EXPECT_EQ(fight.Spawn("Dummy", Ahead, 7).MaxHp, 100);
}

TEST(EnemyLevels, ATowerSetsThemWhateverTheSpawnerSays) {
	Dummies fight;
	EndlessStageConfig tower;
	tower.HpLevel = 8, tower.AtkLevel = 7, tower.bossHpLevel = 6, tower.bossAtkLevel = 5;
	tower.Hp = tower.BossHp = {1, 0, 1, 0, {}};
	EndlessStageControl::Instance()->CurrentStageConfig = &tower;
	EndlessStageControl::Instance()->CalculatePart(EndlessPartType::Empty);
	auto strength = [&](const char* kind) {
		EnemyBase& enemy = fight.Spawn(kind, Ahead, 3);
		return std::array{enemy.MaxHp, enemy.AtkLevel(), enemy.level};
	};
	// Hit points follow the tower: level 8 gives 100 + 7 * 10 = 170, and an Elite uses the boss
	// level 6 for 150. The enemy's own level stays the spawner's 3. With the new configuration
	// switched off, that 3 decides again and gives 120.
	EXPECT_EQ(strength("Dummy"), (std::array{170, 7, 3}));
	EXPECT_EQ(strength("Elite"), (std::array{150, 5, 3}));
	const_cast<GameConfig*>(GameConfig::Instance())->IsNewEnemyLevelConfig = false;
	EXPECT_EQ(strength("Dummy"), (std::array{120, 3, 3}));
}

TEST(EnemyLevels, AnItemThatChangesEnemiesHealsThem) {
	Dummies fight;
	EnemyBase& enemy = fight.Add("Thrower", Ahead);
	EXPECT_EQ(enemy.ChaseSpeed, 2) << "it has no speed for the chase";
	EXPECT_EQ(enemy.ChasingDistance, 10);
	enemy.TakeDamage({.dmg = 30});
	// The change is applied while the game runs, hence the short Play. It raises 100 by a tenth to
	// 110 and fills the 30 lost points as well.
	fight.Hold(EnemyHpModifier, 0.1f);
	fight.Play(0.1f);
	EXPECT_EQ(enemy.MaxHp, 110);
	EXPECT_EQ(enemy.CurrentHp, 110);
}

// ---- Damage

TEST(EnemyDamage, WhatItemsMakeOfAHit) {
	struct Held {
		ItemEffectType type;
		float value;
		std::vector<ConditionType> conditions = {};
	};
	struct Case {
		const char* what;
		std::vector<Held> items;
		DamageInfo hit;
		int taken;
		int hp = 2000; // of 2000
		const char* kind = "Dummy";
	};
	const Held fullExecute{EffectExecute, 1, {ConditionType::CalcEnemyFullHp}},
	    lowExecute{EffectExecute, 1, {ConditionType::CalcEnemyLowHp}};
	const Held fullUp{EffectEnemyDamageUp, 0.1f, {ConditionType::CalcEnemyFullHp}};
	// Fractions end at the next whole number: 10 * 1.55 = 15.5 becomes 16, and 11 * 1.5 = 16.5
	// becomes 17. Element bonuses are added before they multiply: 10 * (1 + 0.5 + 0.25) = 17.5
	// becomes 18. A fifth of 2000 is 400, so 399 is executed and 400 is not. A bonus of -3 would
	// make the hit negative, but at least 1 is left.
	const Case cases[] = {
	    {"executed in full health", {fullExecute}, {.dmg = 10}, 999, 2000, "Elite"},
	    {"not in full health", {fullExecute, fullUp}, {.dmg = 10}, 10, 1999},
	    {"a tenth more is 11", {fullUp}, {.dmg = 10}, 11},
	    {"executed below a fifth", {lowExecute}, {.dmg = 10}, 399, 399},
	    {"not at a fifth", {lowExecute}, {.dmg = 10}, 10, 400},
	    {"nor an elite", {lowExecute}, {.dmg = 10}, 10, 399, "Elite"},
	    {"a charged attack does something", {{EffectReleaseDamageBonus, -3}}, {.dmg = 10, .isReleaseWeapon = true}, 1},
	    {"critical", {}, {.dmg = 10, .criticalRate = 1, .criticalDamage = 0.55f}, 16},
	    {"quantum", {{Quantum, 1}}, {.dmg = 10, .criticalRate = 1, .criticalDamage = 0.5f}, 35},
	    {"element", {{StateFireDamageBonus, 0.5f}, {StateAllTypeDamageBonus, 0.25f}},
	        {.dmg = 10, .damageTags = {{ItemTag::Fire, 0}}}, 18},
	    {"no element", {{StateAllTypeDamageBonus, 0.25f}}, {.dmg = 10}, 10},
	    {"thaw", {{Unfreeze, 1}}, {.dmg = 11, .damageType = DamageType::ChainMelt}, 17},
	};
	for (const Case& c : cases) {
		Dummies fight;
		for (const Held& item : c.items) fight.Hold(item.type, item.value, item.conditions);
		EnemyBase& enemy = fight.Add(c.kind, Ahead);
		// Set after Add, so that the enemy's own start cannot overwrite them. Conditions on full
		// or low health compare these two values.
		enemy.MaxHp = 2000;
		enemy.CurrentHp = c.hp;
		EXPECT_EQ(Dummies::Strike(enemy, c.hit), c.taken) << c.what;
	}
}

TEST(EnemyDamage, WhatItsStateAdds) {
	Dummies fight;
	fight.Hold(SpeedDamage, 1);
	fight.Hold(StateNotMoveDamageBonus, 1);
	fight.Hold(HypnotizedDamageUp, 0.3f);
	fight.Play(0.1f);
	// Every call puts a new enemy into the same fight, so the held effects stay while the state of
	// the last enemy does not carry over.
	auto takes = [&](const std::function<void(MovableEnemyBase&)>& change, DamageInfo hit = {.dmg = 10}) {
		MovableEnemyBase& enemy = fight.Walker("Dummy", Ahead);
		change(enemy);
		return Dummies::Strike(enemy, hit);
	};
	EXPECT_EQ(takes([](auto& e) { e.OnEnterWet(0.5f, 0); }), 15);
	EXPECT_EQ(takes([](auto& e) { e.Freeze(); }), 20);
	// The thaw adds half and lasts 3 seconds: at 2.9 the hit takes 15, at 3.1 the plain 10.
	EXPECT_EQ(takes([&](auto& e) { e.AddUnFreezeState(), fight.Play(2.9f); }), 15);
	EXPECT_EQ(takes([&](auto& e) { e.AddUnFreezeState(), fight.Play(3.1f); }), 10);
	EXPECT_EQ(takes([](auto& e) { e.IsAdEnemy = true; }), 0);
	// Neither the critical hit nor the freeze adds anything once the target is a friend, so the
	// hit stays at 10.
	EXPECT_EQ(takes([](auto& e) { e.ChangeToFriend(), e.Freeze(); }, {.dmg = 10, .criticalRate = 1, .criticalDamage = 1}), 10);
	EnemyBase& traitor = fight.Add("Dummy", Ahead);
	traitor.OnEnterHypnotized();
	EXPECT_EQ(takes([](auto&) {}, {.attacker = &traitor, .dmg = 10}), 13);
	// Comes last because it switches off the damage for the rest of the fight.
	fight.Party().IsAttackDisable = true;
	EXPECT_EQ(takes([](auto&) {}), 0);
}

TEST(EnemyDamage, TheShieldOfAHardRunTakesTheFirstHits) {
	Dummies fight;
	DifficultGameData::Instance().SetDifficultData(DifficultType::EnemyShield, 2);
	// The number of hits is read from the difficulty's table and not written here. The check that
	// follows keeps the loop from passing with no hit tried.
	int hits = int(DifficultDataControl::GetDifficultValue(DifficultType::EnemyShield));
	ASSERT_GT(hits, 0);
	EnemyBase& enemy = fight.Add("Dummy", Ahead);
	for (int i = 0; i < hits; i++) EXPECT_EQ(Dummies::Strike(enemy, {.dmg = 10}), 0);
	EXPECT_TRUE(enemy.HaveTarget) << "it felt them all the same";
	EXPECT_EQ(Dummies::Strike(enemy, {.dmg = 10}), 10);
}

TEST(EnemyDamage, TrueDamageThatTakesTheLastHitPointKills) {
	Dummies fight;
	DifficultGameData::Instance().insureDataList = {{InsuranceType::TrueDamage, 1}};
	EnemyBase& enemy = fight.Add("Dummy", Ahead);
	enemy.MaxHp = enemy.CurrentHp = 1;
	// The extra damage comes by chance, so the hit is repeated until it strikes. The upper bound
	// ends the test if it never does.
	for (int i = 0; i < 2000 && enemy.CurrentHp > 0; i++) enemy.TakeDamage({});
	EXPECT_EQ(fight.killed.size(), 1u);
}

TEST(EnemyDamage, ThunderPassesToTheWetOnceAFrameAndGrowsIntoASpear) {
	Dummies fight;
	EnemyBase &struck = fight.Add("Dummy", Ahead), &wet = fight.Add("Dummy", {5, 0, 20}), &dry = fight.Add("Dummy", Ahead);
	wet.OnEnterWet(0, 0);
	wet.MaxHp = wet.CurrentHp = 1000;
	auto passedOn = [&] {
		int before = wet.CurrentHp;
		// The struck enemy passes 8 of its 10 on to the wet one, even far away, but only once a
		// frame, so the second call gives 0. The dry one gets nothing, although it stands on the
		// same spot as the struck one.
		struck.TakeDamage({.dmg = 10, .damageTags = {{ItemTag::Thunder, 0}}});
		return before - wet.CurrentHp;
	};
	EXPECT_EQ(passedOn(), 8);
	EXPECT_EQ(passedOn(), 0);
	EXPECT_EQ(dry.CurrentHp, 100);

	fight.Hold(ThunderSpear);
	// Each pass within the time allowed adds 1. After the pass of 12 a spear must have struck by
	// the next round, and the count starts again at 9. The exchange hands over the previous
	// round's number, as the spear lands during the Play between two rounds.
	for (int last = 0; int expected : {9, 10, 11, 12, 9}) {
		fight.Play(0.3f);
		EXPECT_EQ(wet.lastHit.damageType == DamageType::ThunderSpear, std::exchange(last, expected) == 12);
		EXPECT_EQ(passedOn(), expected);
	}
	// A gap of 0.3 seconds keeps the growth, one of 0.5 loses it. Otherwise this pass would give
	// 10.
	fight.Play(0.5f);
	EXPECT_EQ(passedOn(), 9);
}

TEST(EnemyDamage, CriticalHitsCallDownLightAndTheDeadHatchBombs) {
	Dummies fight;
	fight.Hold(EffectHolylight);
	fight.Hold(EffectFaceHugger);
	EnemyBase& enemy = fight.Add("Dummy", Ahead);
	enemy.MaxHp = enemy.CurrentHp = 10'000;
	for (int i = 0; i < 20; i++) enemy.TakeDamage({.attacker = &fight.Slime(), .criticalRate = 1});
	std::vector<int> strikes;
	// Collects the loss of each strike until a whole second brings none. Twenty critical hits in
	// one frame must end in just three strikes, and the third does 0.9 * 0.9 = 0.81 of the first.
	for (int before = enemy.CurrentHp; fight.PlayUntil([&] { return enemy.CurrentHp < before; }, 1); before = enemy.CurrentHp)
		strikes.push_back(before - enemy.CurrentHp);
	ASSERT_EQ(strikes.size(), 3u);
	EXPECT_EQ(strikes[2], CeilMul(0.81, strikes[0]));

	int before = enemy.CurrentHp;
	Dummies::Kill(fight.Add("Dummy", {15, 0, 20}));
	EXPECT_TRUE(fight.PlayUntil([&] { return enemy.CurrentHp < before; }, 3));
	EXPECT_EQ(enemy.lastHit.damageType, DamageType::Explosion);
}

TEST(EnemyDamage, NoItemMakesAFightMissAnAsset) {
	Dummies fight;
	// Holds every item and relic at once, then strikes with every element below, so that their
	// effects have to work together. The huge hit points keep both sides alive until the explicit
	// Kill.
	for (auto* list : {&ItemDataControl::Instance()->itemDataList, &RelicDataControl::Instance()->itemDataList})
		for (const ItemDataSO* item : *list) TheRun().AddItem(item);
	fight.EnterGatedRoom();
	fight.Party().MasterPlayer->MaxHp = fight.Party().MasterPlayer->CurrentHp = 1'000'000;
	for (auto kind : {"Dummy", "Hunter", "Elite"}) {
		EnemyBase& enemy = fight.Add(kind, Ahead);
		enemy.MaxHp = enemy.CurrentHp = 1'000'000;
		for (ItemTag tag : {ItemTag::Water, ItemTag::Thunder, ItemTag::Fire, ItemTag::Ice, ItemTag::Toxin, ItemTag::Hypnotized}) {
			enemy.TakeDamage({.attacker = &fight.Slime(), .dmg = 1, .criticalRate = 1, .damageTags = {{tag, 1}}});
			fight.Play(0.2f);
		}
		Dummies::Kill(enemy);
		fight.Play(1);
	}
	EXPECT_EQ(fight.roomsWon, 1);
}

TEST(EnemyDamage, PropsBreakOnlyInARaceAndAreNoKills) {
	Dummies fight;
	EnemyBase& prop = fight.Add("Prop", Ahead);
	Dummies::Kill(prop);
	// Outside a race the blow takes nothing from the prop. In a race it breaks and its death is
	// announced, but the room's kill count stays 0.
	EXPECT_EQ(prop.CurrentHp, 100);
	GameData::SetCurrentGameType(GameType::Race);
	Dummies::Kill(prop);
	EXPECT_EQ(fight.killed.size(), 1u);
	EXPECT_EQ(fight.Room().KillEnemyCount, 0);
}

// ---- Take-over, friends and fans

TEST(TakeOver, NothingHarmsOrStopsABodyThatIsBeingSwallowed) {
	Dummies fight;
	MovableEnemyBase& enemy = fight.Walker("Dummy", {0, 0, 3});
	fight.Afflict(enemy, DebuffType::Thunder);
	fight.Slime().mCurrentSwallowTarget = &enemy;
	fight.Slime().Swallow();
	// Death, fright and the end of the thunder would each normally move the enemy to another
	// state. During the swallowing they must all be refused, or the take-over would break off
	// halfway.
	Dummies::Kill(enemy);
	enemy.EnterFrighten();
	enemy.debuffHolder->ClearDebuff();
	EXPECT_TRUE(enemy.IsIn(State::Controlled));
	ASSERT_TRUE(fight.PlayUntil([&] { return fight.Player().roleType == RoleType::SoldierGun; }, 2));
	EXPECT_EQ(fight.Room().KillEnemyCount, 1);
	// The enemy goes back to the pool in this time. The player's new body must not go with it.
	fight.Play(1.5f);
	EXPECT_EQ(fight.Player().roleType, RoleType::SoldierGun) << "the body outlives the enemy's way to the pool";
}

TEST(TakeOver, CalledOffItIsAKillForTheRoomButNotForTheRun) {
	Dummies fight;
	EnemyBase& enemy = fight.Add("Dummy", Ahead);
	size_t bodies = fight.Party().object->Children().size();
	enemy.PrepareControl(nullptr);
	enemy.CancelControl();
	fight.Play(1.2f);
	EXPECT_EQ(fight.Room().KillEnemyCount, 1);
	EXPECT_EQ(TheRun().enemyKillNumber, 0);
	EXPECT_EQ(fight.Party().object->Children().size(), bodies) << "the body that was loaded for the player stays behind";
}

TEST(TakeOver, ABodyWithoutATwinIsLeftAlone) {
	Dummies fight;
	EnemyBase& enemy = fight.Add("Dummy", {0, 0, 3});
	enemy.roleType = RoleType::Magician;
	fight.Slime().mCurrentSwallowTarget = &enemy;
	// No player prefab exists for this role, so the attempt has to be undone: the slime gets its
	// control back and the enemy is neither held nor invincible.
	fight.Slime().Swallow();
	fight.Play(1);
	EXPECT_TRUE(fight.Slime().IsControl);
	EXPECT_FALSE(enemy.IsControlled || enemy.IsInvincible);
	// Takes the expected message out of the list of errors, which leaves it empty for whatever
	// reads it afterwards.
	EXPECT_EQ(std::exchange(fight.world.errors, {}),
	    std::vector<std::string>{"请检查玩家预制资源:Prefabs/AllItem/Player/Player_Magician"});
}

TEST(Friends, FadeAwaySecondBySecond) {
	Dummies fight;
	EnemyBase &summoned = fight.Add("Dummy", Ahead), &fan = fight.Add("Dummy", Ahead);
	int told = 0;
	EventManager::StartListening(GameConstant::EVENT_ENEMY_CHANGE_FRIEND, &fight.Room(),
	    [&](EnemyBase* e) { told += fight.Room().friendEnemyList.back() == e; });
	summoned.ChangeToFriend();
	fan.MaxHp = 200;
	fan.ChangeToFans();
	EXPECT_EQ(told, 2);
	EXPECT_EQ(std::pair(summoned.CurrentHp, fan.CurrentHp), std::pair(40, 100));
	fight.Play(6.1f);
	// A friend starts with 40 of 100, a fan with half of his 200. About a seventh of the start
	// goes each second: 40 - 6 * 6 = 4 and 100 - 6 * 14 = 16. The seventh second finishes the
	// first and leaves the fan 2.
	EXPECT_EQ(std::pair(summoned.CurrentHp, fan.CurrentHp), std::pair(4, 16));
	fight.Play(1);
	EXPECT_FALSE(summoned.object->IsActive());
	EXPECT_EQ(fight.Room().friendEnemyList.size(), 1u);
	EXPECT_EQ(TheRun().enemyKillNumber, 2) << "they counted when they turned";
}

TEST(Friends, WhoDiesOfThePlagueMayRiseAsOne) {
	Dummies fight;
	fight.Hold(Revive);
	EnemyBase &risen = fight.Add("Hunter", Ahead), &foe = fight.Add("Dummy", {7, 0, 10});
	fight.Afflict(risen, DebuffType::ChainPlague);
	Dummies::Kill(risen);
	fight.Play(0.5f);
	EXPECT_TRUE(risen.IsFriend && risen.IsActive);
	EXPECT_EQ(risen.CurrentHp, 40);
	EXPECT_EQ(risen.TargetTrans, foe.object);
	// He fades like any friend. His second end must neither announce a death nor count as a kill
	// again.
	fight.Play(7);
	EXPECT_FALSE(risen.IsActive);
	EXPECT_EQ(fight.killed.size(), 1u);
	EXPECT_EQ(fight.Room().KillEnemyCount, 1);
}
