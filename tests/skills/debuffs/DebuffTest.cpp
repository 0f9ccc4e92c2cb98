/*
 * Puts debuffs on enemies in a small fight and follows them through their life: how they are
 * caught, stack, tick, combine and end. A test builds its own Dummies, afflicts an enemy, lets the
 * fight play and then reads flags, health and the list in the debuff holder. Where an exact amount
 * matters, Tough sets the health and NextTick measures one loss of it.
 */
#include "game/core/util/Numbers.h"
#include "tests/enemies/Dummies.h"

using enum DebuffType;

namespace {
constexpr Vec3 Ahead{0, 0, 10};

EnemyBase& Tough(Dummies& fight, int hp, const char* kind = "Dummy") {
	EnemyBase& enemy = fight.Add(kind, Ahead);
	enemy.MaxHp = enemy.CurrentHp = hp;
	return enemy;
}
/// What its next tick takes.
int NextTick(Dummies& fight, EnemyBase& enemy) {
	int before = enemy.CurrentHp;
	// If no health is lost within the limit, the result is 0. Losses that fall into the same step
	// are counted as one tick.
	fight.PlayUntil([&] { return enemy.CurrentHp != before; }, 2);
	return before - enemy.CurrentHp;
}
} // namespace

TEST(Debuff, EachKindComesActsAndLeavesNothingBehind) {
	for (DebuffType type : {Thunder, Fire, Ice, Water, Toxin, Hypnotized, ChainPlague})
		for (auto kind : {"Dummy", "Elite"}) {
			SCOPED_TRACE(ToText(type) + " on " + kind);
			Dummies fight;
			EnemyBase& enemy = Tough(fight, 100'000, kind);
			ASSERT_TRUE(fight.Afflict(enemy, type));
			fight.Play(0.1f);
			// Four kinds have a flag of their own; for Fire, Toxin and ChainPlague all four must
			// stay false.
			EXPECT_EQ(enemy.IsStun, type == Thunder);
			EXPECT_EQ(enemy.IsFreeze, type == Ice);
			EXPECT_EQ(enemy.IsWet, type == Water);
			EXPECT_EQ(enemy.IsHypnotized, type == Hypnotized);
			if (type == ChainPlague) enemy.debuffHolder->ClearDebuff(); // alone, it keeps infecting its own host
			fight.Play(15);
			EXPECT_TRUE(enemy.debuffHolder->Debuffs().empty());
			EXPECT_FALSE(enemy.IsCantMove() || enemy.IsWet || enemy.IsHypnotized);
			EXPECT_EQ(enemy.object->GetInChildren<Debuff>(true), nullptr);
		}
}

TEST(Debuff, ChanceComesFromTagItemsAndResistance) {
	struct Case {
		const char* kind;
		ItemTag tag;
		float ratio, chance;
	};
	// With the held bonus of 0.5, the dummy's 0.2 becomes 0.2 * 1.5 = 0.3. The guard doesn't catch
	// fire even at a ratio of 9.
	for (Case c : {Case{"Dummy", ItemTag::Fire, 0.2f, 0.3f}, {"Guard", ItemTag::Fire, 9, 0}, {"Guard", ItemTag::Toxin, 1, 0.5f},
	         {"Dummy", ItemTag::Mech, 1, 0}, {"Tower", ItemTag::Toxin, 1, 0}}) {
		Dummies fight;
		fight.Hold(ItemEffectType::StateFireTriggerRatio, 0.5f);
		// No time passes in the loop of tries, so both kinds are brought into the fight
		// beforehand, on dummies of their own.
		for (DebuffType loaded : {Fire, Toxin}) fight.Afflict(fight.Add("Dummy", Ahead), loaded);
		DebuffHolder& holder = *fight.Add(c.kind, Ahead).debuffHolder;
		int caught = 0;
		for (int i = 0; i < 1000; i++) {
			holder.AddDebuffByItemTag(c.tag, c.ratio);
			caught += int(holder.Debuffs().size());
			holder.ClearDebuff();
		}
		// For a chance of 0.5 the standard deviation over 1000 tries is about 16, so 50 leaves
		// room for three of them. What is impossible gets no tolerance.
		EXPECT_NEAR(caught, c.chance * 1000, c.chance > 0 ? 50 : 0) << c.kind << " " << ToText(c.tag);
	}
}

TEST(Debuff, OnlyTheEndlessRunAndWaveSurvivalHaveThem) {
	Dummies fight;
	GameData::SetCurrentGameType(GameType::MainStageNew);
	EXPECT_FALSE(fight.Afflict(fight.Add("Dummy", Ahead), Fire));
	GameData::SetCurrentGameType(GameType::Potato);
	EXPECT_TRUE(fight.Afflict(fight.Add("Dummy", Ahead), Fire));
}

TEST(Debuff, StacksUpToItsLimitAndIsRenewed) {
	Dummies fight;
	// Only the whole part of the bonus counts: 1.9 raises the limit by one.
	fight.Hold(ItemEffectType::DebuffMaxStackModify, 1.9f);
	EnemyBase& enemy = Tough(fight, 100'000);
	auto* fire = static_cast<DebuffFire*>(fight.Afflict(enemy, Fire));
	Debuff* water = fight.Afflict(enemy, Water);
	fight.Play(0.1f);
	for (int i = 0; i < 20; i++)
		for (DebuffType type : {Fire, Water}) enemy.debuffHolder->AddDebuff(type, 1);
	EXPECT_EQ(fire->currentStackCount, fire->defaultMaxStack + 1);
	EXPECT_EQ(water->currentStackCount, 1);
	// No time has passed since the last AddDebuff, so a renewed debuff has its full duration again
	// despite the 0.1 played before.
	EXPECT_EQ(fire->leftDuration, fire->duration);
	EXPECT_EQ(NextTick(fight, enemy), fire->currentStackCount * fight.Party().CalculateMasterDmg(fire->dmgRate));
}

TEST(Debuff, PoisonTakesAShareUpToItsCap) {
	// 30 of 1000 is 3 percent. The same share of 500'000 would be 15'000, so the second case meets
	// the cap.
	for (auto [hp, tick] : {std::pair{1000, 30}, {500'000, 9990}}) {
		Dummies fight;
		EnemyBase& enemy = Tough(fight, hp);
		fight.Afflict(enemy, Toxin);
		EXPECT_EQ(NextTick(fight, enemy), tick);
	}
}

TEST(Debuff, FireAndIceMeltIntoOneBlow) {
	Dummies fight;
	fight.Afflict(fight.Add("Dummy", Ahead), Ice);
	fight.Hold(ItemEffectType::StateNotMoveDamageBonus, 1);
	EnemyBase& enemy = Tough(fight, 100'000);
	auto* fire = static_cast<DebuffFire*>(fight.Afflict(enemy, Fire));
	// 3.8 intervals hold three whole ticks, and only these go into the blow. If a tick took 10,
	// left would be 30 and the blow 2 * 4.8 * 30 = 288, doubled by the bonus against those who
	// can't move.
	fire->leftDuration = 3.8f * fire->interval;
	int left = 3 * fight.Party().CalculateMasterDmg(fire->dmgRate), before = enemy.CurrentHp;
	enemy.debuffHolder->AddDebuff(Ice, 1);
	EXPECT_EQ(before - enemy.CurrentHp, 2 * CeilMul(4.8, left)) << "it is still frozen when the blow comes";
	EXPECT_TRUE(enemy.debuffHolder->Debuffs().empty());
	EXPECT_FALSE(enemy.IsFreeze);
}

TEST(Debuff, PoisonOnTheHypnotizedIsAPlagueThatSpreads) {
	Dummies fight;
	EnemyBase &enemy = Tough(fight, 100'000), &neighbour = fight.Add("Dummy", {3, 0, 10}), &far = fight.Add("Dummy", {20, 0, 10});
	fight.Afflict(far, ChainPlague);
	far.debuffHolder->ClearDebuff();
	fight.Afflict(enemy, Hypnotized);
	Debuff* toxin = fight.Afflict(enemy, Toxin);
	// Toxin on the hypnotized has already made a plague. It is removed so that the opposite order,
	// Hypnotized on the poisoned, makes a new one, which must take over the 2.4 that the toxin has
	// left.
	enemy.debuffHolder->Find(ChainPlague)->RemoveDebuff();
	toxin->leftDuration = 2.4f;
	enemy.debuffHolder->AddDebuff(Hypnotized, 1);
	Debuff* plague = enemy.debuffHolder->Find(ChainPlague);
	ASSERT_TRUE(plague);
	EXPECT_EQ(plague->leftDuration, 2.4f);
	EXPECT_NE(plague->duration, 2.4f) << "its next host would inherit that";
	EXPECT_TRUE(fight.PlayUntil([&] { return neighbour.debuffHolder->HaveDebuff(Toxin); }, 20));
	EXPECT_TRUE(far.debuffHolder->Debuffs().empty());
}

TEST(Debuff, ATickMayKill) {
	for (DebuffType type : {Fire, Toxin}) {
		Dummies fight;
		EnemyBase& enemy = fight.Spawn("Dummy", Ahead);
		fight.Afflict(enemy, Water);
		enemy.CurrentHp = 1;
		for (DebuffType more : {type, Thunder}) enemy.debuffHolder->AddDebuff(more, 1);
		fight.Play(0.5f);
		EXPECT_EQ(fight.killed.size(), 1u);
		EXPECT_TRUE(enemy.IsIn(State::Dead));
		fight.Play(1);
		// The pool must hand out the same enemy again, otherwise the checks below would say
		// nothing about what the debuffs left on it.
		ASSERT_EQ(&fight.Spawn("Dummy", Ahead), &enemy);
		fight.Play(1);
		EXPECT_EQ(enemy.CurrentHp, 100);
		EXPECT_FALSE(enemy.IsWet || enemy.IsStun);
	}
}

TEST(Debuff, TheEndOfAStunAFreezeOrAFrightLeavesOnlyThatState) {
	Dummies fight;
	MovableEnemyBase& enemy = fight.Walker("Dummy", Ahead);
	Debuff* thunder = fight.Afflict(enemy, Thunder);
	fight.Play(0.05f);
	Debuff* ice = fight.Afflict(enemy, Ice);
	thunder->RemoveDebuff();
	EXPECT_TRUE(enemy.IsIn(State::Freeze));

	// Long enough to outlast the fright, whose end must not thaw the enemy.
	ice->leftDuration = 9;
	enemy.EnterFrighten();
	fight.Play(1.6f);
	EXPECT_TRUE(enemy.IsIn(State::Freeze)) << "it is still in the ice";
	enemy.EnterFrighten();
	ice->RemoveDebuff();
	EXPECT_TRUE(enemy.IsIn(State::Stun));
	// The fright is still running when control begins; its end must not throw the enemy out of the
	// Controlled state.
	enemy.PrepareControl(nullptr);
	fight.Play(1.6f);
	EXPECT_TRUE(enemy.IsIn(State::Controlled));
}

TEST(Debuff, TheHypnotizedFightTheirOwnAndStayFriendsIfTheyTurn) {
	Dummies fight;
	EnemyBase &traitor = fight.Add("Guard", {10, 0, 10}), &other = fight.Add("Hunter", {10, 0, 5});
	fight.Afflict(traitor, Hypnotized);
	other.StartFsm();
	fight.Play(0.2f);
	EXPECT_EQ(traitor.TargetTrans, other.object);
	EXPECT_EQ(other.TargetTrans, traitor.object);
	traitor.ChangeToFans();
	EXPECT_EQ(traitor.object->Layer(), GameConstant::LayerMask_Player);
	EXPECT_TRUE(fight.Room().hypnotizedEnemyList.empty());
}
