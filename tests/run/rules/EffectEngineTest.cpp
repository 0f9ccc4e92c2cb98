/*
 * Checks how the effects of held items add up in the run's state: plain sums, values calculated
 * from gold, partners and mechs, states that switch on and off, and effects set off by conditions.
 * The small builders at the top wrap one another to describe an effect, the fixture's Hold puts it
 * into an item and gives that to the run, Fire sets off a condition, and Value reads the resulting
 * sum. Effects that act at once are caught by listeners instead, so the fixture sets up an
 * EventManager before a test body runs.
 */
#include <gtest/gtest.h>

#include "game/core/EventManager.h"
#include "game/data/GameData.h"
#include "game/data/WeaponData.h"
#include "game/run/rules/PlayerGameState.h"

using enum ItemEffectType;
using enum ConditionType;
using GameConstant::ResType;

namespace {
EffectData Effect(ItemEffectType type, float value) {
	EffectData e;
	e.effectType = type;
	e.effectValue = value;
	return e;
}
EffectData Base(EffectData e) {
	e.IsBaseValue = true;
	return e;
}
EffectData Lasting(EffectData e, float seconds) {
	e.haveDuration = true;
	e.duration = seconds;
	return e;
}
// The limit counts stacks and not the value: 0.02 with a limit of 5 is meant to stop near 0.1.
EffectData AtMost(EffectData e, int stacks) {
	e.haveMaxStack = true;
	e.maxStack = stacks;
	return e;
}
EffectData Stacks(EffectData e, int most) {
	e.IsConsume = true;
	e.consumeMaxStack = most;
	return e;
}

class EffectEngineTest : public testing::Test {
protected:
	EffectEngineTest() { world.Create("bus")->AddComponent<EventManager>(); }
	/// Holds so many copies of a new item.
	ItemDataSO& Hold(std::vector<EffectData> effects, std::vector<ConditionType> conditions = {}, int copies = 1) {
		// Each item has its own allocation because the run is given its address and the caller a
		// reference, and both must outlast the growth of the vector.
		ItemDataSO& item = *items.emplace_back(std::make_unique<ItemDataSO>());
		item.effects = std::move(effects);
		item.conditions = std::move(conditions);
		for (int i = 0; i < copies; i++) run.AddItem(&item);
		return item;
	}
	void Fire(ConditionType condition, float value = 0) {
		// A frame of zero length lets the condition fire again without using up the time of
		// lasting effects.
		world.Frame(0); // a condition fires once a frame
		run.TriggerCondition(condition, value);
	}
	float Value(ItemEffectType type) const { return run.GetEffectValue(type); }

	World world{{}};
	PlayerGameState& run = *PlayerGameState::Instance();
	std::vector<std::unique_ptr<ItemDataSO>> items;
};
} // namespace

TEST_F(EffectEngineTest, SumsWhatIsHeld) {
	Hold({Effect(StatDamageBonus, 0.1f), Effect(StatMaxHp, 0.2f)});
	// Two copies count twice in both the sum and the count: 0.1 + 2 × 0.05 = 0.2 from three
	// effects.
	ItemDataSO& twice = Hold({Effect(StatDamageBonus, 0.05f)}, {}, 2);
	EXPECT_FLOAT_EQ(Value(StatDamageBonus), 0.2f);
	EXPECT_EQ(run.GetEffectCount(StatDamageBonus), 3);
	EXPECT_EQ(run.GetItemCount(&twice), 2);
	EXPECT_FALSE(run.HaveEffect(StatDodge));
	run.RemoveItem(&twice);
	run.RemoveItem(&twice);
	run.RemoveItem(&twice); // no longer held
	EXPECT_FLOAT_EQ(Value(StatDamageBonus), 0.1f);
}

TEST_F(EffectEngineTest, EachEffectAndEachConditionHasAPlaceOfItsOwn) {
	std::vector<ItemEffectType> types = AllOf<ItemEffectType>();
	// All values are added before the first is read, and each is different, so two types that
	// shared a place would show a wrong sum.
	for (size_t i = 0; i < types.size(); i++) run.AddTempEffectData(Effect(types[i], float(i + 1)));
	for (size_t i = 0; i < types.size(); i++) EXPECT_EQ(Value(types[i]), float(i + 1)) << ToText(types[i]);
	for (ConditionType condition : AllOf<ConditionType>()) {
		// The items of earlier rounds are still held here, so a condition that shared its place
		// with an earlier one would already be true.
		EXPECT_FALSE(run.HaveCondition(condition)) << ToText(condition);
		Hold({Effect(StatDodge, 1)}, {condition});
		EXPECT_TRUE(run.HaveCondition(condition)) << ToText(condition);
	}
}

TEST_F(EffectEngineTest, CalculatedValuesFollowGoldPartnersAndMechs) {
	WeaponDataSO gun, sword;
	gun.weaponType = GameConstant::LootObject::Pistol;
	sword.weaponType = GameConstant::LootObject::Claw;
	for (auto* weapon : {&gun, &gun, &gun, &sword}) run.AddWeapon({}, weapon, 1);
	run.AddWeapon({}, nullptr, 1);
	// The largest group of equal weapons counts: three pistols × 0.05 × two copies = 0.3. The
	// partner without a weapon forms no type of its own, which leaves two types.
	Hold({Effect(StatDamageBonus, 0.05f)}, {CalcMaxWeaponChange}, 2);
	EXPECT_FLOAT_EQ(Value(StatDamageBonus), 0.3f);
	EXPECT_EQ(run.GetWeaponTypeCount(), 2);

	Hold({AtMost(Effect(EffectCoinDamageBonus, 0.01f), 100)}, {CalcCoinChange}, 2); // two give as much as one
	Hold({Effect(EffectCoinDodgeBonus, 0.01f)}, {CalcCoinChange});
	GameData::Instance()->AddTempRes(ResType::Gold, 50);
	EXPECT_FLOAT_EQ(Value(EffectCoinDamageBonus), 0.5f);
	// The gold is now 300. The limited effect stops at 100 × 0.01 = 1, while the one without a
	// limit goes on to 300 × 0.01 = 3.
	GameData::Instance()->AddTempRes(ResType::Gold, 250);
	EXPECT_FLOAT_EQ(Value(EffectCoinDamageBonus), 1);
	EXPECT_FLOAT_EQ(Value(EffectCoinDodgeBonus), 3);

	// A base value counts even with no mechs, and the other grows with them: 0.5 + 4 × 0.1 = 0.9.
	Hold({Base(Effect(StatCriticRate, 0.5f)), Effect(StatCriticRate, 0.1f)}, {CalcMechCountChange});
	EXPECT_FLOAT_EQ(Value(StatCriticRate), 0.5f);
	run.ChangeMechCount(4);
	EXPECT_FLOAT_EQ(Value(StatCriticRate), 0.9f);
	// One step more than there are mechs, to show that the count stops at zero.
	for (int i = 0; i < 5; i++) run.ChangeMechCount(-1);
	EXPECT_EQ(run.GetMechCount(), 0);
}

TEST_F(EffectEngineTest, StatesCountWhileTheyHold) {
	Hold({Base(Effect(StatMoveSpeed, 0.06f)), Effect(StatDodge, 0.1f), Effect(StatMoveSpeed, 0.013f)}, {WhenMove});
	// Adding and subtracting floats a thousand times would leave a rounding error in the sum if it
	// were kept that way, so the base value is compared exactly afterwards. Reporting the state
	// twice in a row must count it once.
	for (int i = 0; i < 1000; i++) {
		run.SetWhenConditionState(WhenMove, true);
		run.SetWhenConditionState(WhenMove, true);
		EXPECT_FLOAT_EQ(Value(StatDodge), 0.1f);
		run.SetWhenConditionState(WhenMove, false);
	}
	EXPECT_EQ(Value(StatMoveSpeed), 0.06f); // to the last bit
	EXPECT_EQ(Value(StatDodge), 0);

	run.SetWhenConditionState(WhenMove, true);
	run.AddItem(items.front().get()); // leaves the state; the next report counts both copies
	EXPECT_EQ(Value(StatDodge), 0);
	run.SetWhenConditionState(WhenMove, true);
	EXPECT_FLOAT_EQ(Value(StatDodge), 0.2f);
}

TEST_F(EffectEngineTest, AConditionFiresOnceAFrame) {
	std::vector<int> healed;
	EventManager::StartListening(GameConstant::EVENT_RESTORE_HP_VALUE, &run, [&](int hp) { healed.push_back(hp); });
	Hold({Effect(EffectLifeSteal, 0.1f)}, {OnCritic, OnEnemyHurt});
	// 57 × 0.1 = 5.7 is announced as 6. The second call falls into the same frame and is dropped,
	// or another entry would follow. The last firing carries 0 and is still announced.
	run.TriggerCondition(OnCritic, 57);
	run.TriggerCondition(OnCritic, 570);
	Fire(OnEnemyHurt);
	EXPECT_EQ(healed, (std::vector<int>{6, 0}));
}

TEST_F(EffectEngineTest, LastingEffectsStopAtTheirLimit) {
	Hold({AtMost(Effect(StatDamageBonus, 0.02f), 5)}, {OnEnemyKill}, 2);
	// Both copies add a stack at each firing, so the count goes 2, 4, 6. At 4 the limit of 5 isn't
	// reached yet and the firing is accepted whole, after which nothing more is added: 6 × 0.02 =
	// 0.12.
	for (int i = 0; i < 6; i++) Fire(OnEnemyKill);
	EXPECT_FLOAT_EQ(Value(StatDamageBonus), 0.12f); // the last accepted firing may pass the limit
}

TEST_F(EffectEngineTest, TimedEffectsAreRenewedAndRunOut) {
	Hold({Lasting(Effect(StatAttackSpeed, 0.3f), 3)}, {OnDashEnd});
	auto play = [&](float seconds) {
		for (int i = 0; i < int(seconds * 60); i++) world.Frame(1 / 60.0f);
	};
	Fire(OnDashEnd);
	play(2);
	Fire(OnDashEnd);
	EXPECT_FLOAT_EQ(Value(StatAttackSpeed), 0.3f); // it doesn't stack
	// The second firing starts the three seconds anew. At 2.8 seconds after it the effect still
	// holds, though 4.8 have passed since the first, and at 3.2 it is gone.
	play(2.8f);
	EXPECT_TRUE(run.HaveEffect(StatAttackSpeed));
	play(0.4f);
	EXPECT_FALSE(run.HaveEffect(StatAttackSpeed));
	EXPECT_EQ(Value(StatAttackSpeed), 0);

	Fire(OnDashEnd);
	// With a scale of 0 the frames go on but the effect doesn't age, so ten seconds of them can't
	// end one of three.
	world.time.scale = 0; // a pause
	play(10);
	EXPECT_TRUE(run.HaveEffect(StatAttackSpeed));
}

TEST_F(EffectEngineTest, StacksAreUsedUp) {
	Hold({Stacks(Effect(StateChargeTime, 0.5f), 2)}, {OnBossKill});
	// Three firings leave two stacks. The value read is that of one stack, not of both together,
	// and using a third finds nothing and changes nothing.
	for (int i = 0; i < 3; i++) Fire(OnBossKill);
	EXPECT_FALSE(run.HaveEffect(StateChargeTime)); // no part of the sum
	EXPECT_FLOAT_EQ(run.GetConsumeEffectValue(StateChargeTime), 0.5f);
	run.UseConsumeEffect(StateChargeTime);
	EXPECT_TRUE(run.HaveConsumeEffect(StateChargeTime));
	run.UseConsumeEffect(StateChargeTime);
	run.UseConsumeEffect(StateChargeTime);
	EXPECT_FALSE(run.HaveConsumeEffect(StateChargeTime));
	EXPECT_EQ(run.GetConsumeEffectValue(StateChargeTime), 0);
}

TEST_F(EffectEngineTest, SomeEffectsActAtOnce) {
	float charge = 0, healed = 0;
	std::vector<int> tips;
	EventManager::StartListening(GameConstant::EVENT_RELEASE_FAST_CHARGE, &run, [&](float v) { charge = v; });
	EventManager::StartListening(GameConstant::EVENT_RESTORE_HP, &run, [&](float v) { healed = v; });
	run.OnExtraCoin.Add([&](int gold) { tips.push_back(gold); });
	Hold({Effect(EffectChargeTimeReduceOnce, 0.013f)}, {OnCritic});
	Hold({Effect(EffectAddHpByRatio, 0.05f), Effect(EffectExtraCoin, 2.9f)}, {OnPartStart});
	Fire(OnCritic, 100);
	EXPECT_FLOAT_EQ(charge, 0.95f);
	Fire(OnPartStart);
	EXPECT_FLOAT_EQ(healed, 0.05f);
	// The extra coins are cut to a whole number, 2.9 to 2. With EffectZeroDollar held the next
	// gain is 0, which is still announced while the gold stays at 2.
	Hold({Effect(EffectZeroDollar, 1)});
	Fire(OnPartStart);
	EXPECT_EQ(tips, (std::vector<int>{2, 0}));
	EXPECT_EQ(GameData::Instance()->GetTempResByType(ResType::Gold), 2);
}

TEST_F(EffectEngineTest, ChangesAreAnnouncedOnceAFrame) {
	int stats = 0, enemies = 0, held = 0;
	EventManager::StartListening(GameConstant::EVENT_PLAYER_STAT_UPDATE, &run, [&] { stats++; });
	EventManager::StartListening(GameConstant::EVENT_ENEMY_STAT_UPDATE, &run, [&] { enemies++; });
	EventManager::StartListening(GameConstant::EVENT_PLAYER_ITEM_CHANGE, &run, [&] { held++; });
	for (int i = 0; i < 3; i++) Hold({Effect(StatMaxHp, 0.1f)});
	// Nothing is announced until a frame passes. Three changes then become one announcement, and
	// the second frame adds none.
	EXPECT_EQ(stats, 0);
	for (int i = 0; i < 2; i++) world.Frame(0.02f);
	EXPECT_EQ(stats, 1);
	EXPECT_EQ(held, 1);
	EXPECT_EQ(enemies, 0);

	EffectData slower = Effect(EnemySpeedModifier, -0.2f);
	run.AddTempEffectData(slower);
	world.Frame(0.02f);
	EXPECT_EQ(enemies, 1);
	run.RemoveTempEffectData(slower);
	// Removing it again must not subtract once more, which would leave 0.2 instead of 0.
	run.RemoveTempEffectData(slower);
	EXPECT_EQ(Value(EnemySpeedModifier), 0);
}
