/*
 * Plays through the runners, which carry loot and flee, and the hazards that hurt whoever stands
 * on them. The runner tests follow one enemy through its pool, its introduction and its escape.
 * The hazard tests put a patch under the slime, read its lost health as a number of hits, and
 * change the patch's switches or the slime's place between stretches of played time. Clearing the
 * level must silence hazards for good.
 */
#include "engine/physics/Collider.h"
#include "game/core/PoolManager.h"
#include "game/effects/AttackMark.h"
#include "game/enemies/kinds/GroundHazard.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/ui/hud/HudUI.h"
#include "game/ui/widgets/TakesTurn.h"
#include "game/weapons/Weapon.h"
#include "tests/Fight.h"

TEST(Runners, ThePigShedsGoldByDamageAndComesBackAsToughAsItsNewRoom) {
	Fight fight;
	EndlessStageControl& tower = *EndlessStageControl::Instance();
	tower.LoadConfig(1);
	tower.CalculatePart(EndlessPartType::GoldPig);
	tower.ResConfigs = {{GameConstant::ResType::Gold, 100, 0}};
	// The pig is placed before OnActive, and StartPos is later expected to be this new place.
	auto take = [&]() -> EnemyPiggy& {
		auto* pig =
		    PoolManager::CreatePool("Prefabs/AllItem/Enemy/Enemy_Piggy", fight.Room().object)->GetInChildren<EnemyPiggy>();
		pig->Root()->SetPosition({0, 0, 20});
		pig->OnActive();
		return *pig;
	};
	EnemyPiggy& pig = take();
	int first = pig.MaxHp;
	// A round number makes the loss easy to follow: 2500 is a quarter of the health and costs 13
	// of the 100 gold, not 25.
	pig.MaxHp = pig.CurrentHp = 10000;
	pig.TakeDamage({.dmg = 2500});
	EXPECT_EQ(pig.Gold(), 87);
	fight.Play(0.1f);
	EXPECT_TRUE(pig.hudUI->IsTimeShow);
	pig.TakeDamage({.dmg = 10000});
	// The dead pig needs this time to get back to its pool; otherwise the next take would bring
	// another one, and nothing would be learned about reuse.
	fight.Play(1.2f);

	tower.AddZone();
	ASSERT_EQ(&take(), &pig);
	EXPECT_FALSE(pig.hudUI->IsTimeShow) << "the clock of its last life";
	EXPECT_EQ(pig.Gold(), 100);
	EXPECT_NEAR(pig.StartPos.z, 20, 0.1f);
	EXPECT_GT(pig.MaxHp, first);
	// The 10000 set by hand must not survive into the next life either.
	EXPECT_LT(pig.MaxHp, 10000);
}

TEST(Runners, AreIntroducedUntilThePlayerHasReadIt) {
	Fight fight;
	// Two pigs arrive together, but one banner at most may stand. Returns its object, or null when
	// no introduction was shown.
	auto meetTwo = [&] {
		for (float x : {-1.f, 1.f}) fight.Add("Piggy", {x, 0, 3});
		fight.Play(0.5f);
		auto banners = fight.world.FindAll<TakesTurn>();
		EXPECT_LE(banners.size(), 1u);
		return banners.empty() ? nullptr : banners.front()->object;
	};
	SceneObject* cutShort = meetTwo();
	ASSERT_TRUE(cutShort);
	fight.world.Destroy(cutShort); // as when the scene is left
	fight.Play(0.1f);
	EXPECT_TRUE(meetTwo());
	// Long enough for the second banner to be read to its end; after that a meeting brings none.
	fight.Play(4);
	EXPECT_FALSE(meetTwo());
}

TEST(Runners, TheyRunAndGetAwayInTheEnd) {
	Fight fight;
	// The slime's shots could otherwise kill a runner before it gets away.
	fight.Slime().object->GetInChildren<Weapon>()->SetEnabled(false);
	EnemyBase &pig = fight.Add("Piggy", {0, 0, 3}), &chest = fight.Add("Zombie_Chest", {3, 0, 0});
	EXPECT_EQ(fight.Room().ChestEnemyCount, 1);
	fight.Play(0.9f);
	EXPECT_GT(pig.object->Position().z, 5);
	float way = 0;
	// These are 18 s in steps of 0.1 s. The way is summed step by step, because a chest that runs
	// to and fro may end near where it began.
	for (int i = 0; i < 180; i++) { // with the slime at its heels
		Vec3 before = chest.object->Position();
		fight.Slime().object->SetPosition(before - Forward * 2.0f);
		fight.Play(0.1f, 30);
		way += Distance(before, chest.object->Position());
	}
	EXPECT_GT(way, 30);
	EXPECT_TRUE(pig.IsActive && chest.IsActive);
	// Both still run after 18.9 s and must be gone after 20.2 s, which brackets the length of the
	// escape.
	fight.Play(1.3f);
	EXPECT_TRUE(fight.Room().aliveEnemyList.empty());
	EXPECT_EQ(fight.Room().ChestEnemyCount, 0);
}

namespace {
class OnAHazard : public Fight {
public:
	/// It lies under the slime, and takes a hundredth at a time.
	OnAHazard()
	    : Fight({{"Test/Hazard.json", R"({"layer": "Trigger", "BoxCollider": {"isTrigger": true, "size": [2, 2, 2]},
			"GroundSustainedInjury": {"f_PercentageDamage": 0.0101, "mFromLayerMask": "Player"}})"}}),
	      hazard(*world.Instantiate("Test/Hazard", {Room().object})->GetComponent<GroundSustainedInjury>()) {}
	// Counts whole hundredths of the health lost, rounding down. The damage of 0.0101 lies a
	// little above a hundredth so that rounding cannot swallow a hit; the surplus would add a
	// false one only after about 100 hits.
	int Hits() { return (Slime().MaxHp - Slime().CurrentHp) * 100 / Slime().MaxHp; }
	GroundSustainedInjury& hazard;
};
} // namespace

TEST(Hazard, APhaseHurtsAsOftenAsItsTimeHoldsAndTheRoomsEndStopsIt) {
	// The counts fit a hit at the start and one every half second, with none at the very end: 1.1
	// s holds 0, 0.5 and 1.0, while 2.0 s holds four. The wait of 3 s keeps a second phase out of
	// the first 2.5 s.
	for (auto [time, hits] : {std::pair{0.5f, 1}, {1.1f, 3}, {2.0f, 4}}) {
		OnAHazard fight;
		GroundSustainedInjury& hazard = fight.hazard;
		hazard.Keep = hazard.b_TimeDown = hazard.b_LoopAnimator = true;
		hazard.f_ActiveTime = time;
		hazard.f_WateTime = 3;
		fight.Play(2.5f);
		EXPECT_EQ(fight.Hits(), hits);
		ASSERT_TRUE(fight.PlayUntil([&, before = hits] { return fight.Hits() > before; }));
		fight.Room().levelPart->LevelClear();
		// Watching for 4 s outlasts the wait of 3 s, so a further phase would be noticed.
		EXPECT_FALSE(fight.PlayUntil([&] { return hazard.IsHurting(); }, 4));
	}
}

TEST(Hazard, SeveralCollidersAreOneVictim) {
	OnAHazard fight;
	fight.hazard.Keep = true;
	fight.Slime().object->AddComponent<SphereCollider>();
	fight.Play(0.2f);
	EXPECT_EQ(fight.Hits(), 1);
}

TEST(Hazard, WhoWasSwitchedOffInsideHasLeft) {
	OnAHazard fight;
	fight.hazard.Keep = true;
	fight.Play(0.2f);
	fight.Slime().object->SetActive(false);
	fight.Slime().object->SetPosition({9, 0, 0});
	fight.Slime().object->SetActive(true);
	// Time for several more hits if the slime were still listed as inside.
	fight.Play(2);
	EXPECT_EQ(fight.Hits(), 1);
}

TEST(Hazard, WithoutKeepOnlyEnteringHurts) {
	OnAHazard fight;
	fight.hazard.b_Trigger = true;
	fight.Play(0.2f);
	fight.hazard.DoActive();
	// Already inside when it starts, gone out, come in again, then moved within the box: the third
	// step alone hurts.
	for (auto [x, hits] : {std::pair{0.0f, 0}, {5.0f, 0}, {0.0f, 1}, {0.2f, 1}}) {
		fight.Slime().object->SetPosition({x, 0, 0});
		fight.Play(1);
		EXPECT_EQ(fight.Hits(), hits) << x;
	}
}

TEST(Hazard, EachOfTheGamesOwnHurtsWhoStaysAndThoseThatRestWarnFirst) {
	for (std::string kind : {"Thorns", "Acid", "Steam", "Furnace", "Coil", "Fireworks", "Spikes"}) {
		Fight fight;
		fight.world.Instantiate("Prefabs/Hazards/" + kind, {fight.Room().object});
		fight.Play(0.6f);
		// Thorns and acid hurt at once. The others must leave the slime whole for 0.6 s and hurt
		// it within the 3 s that follow.
		EXPECT_EQ(fight.Slime().CurrentHp < fight.Slime().MaxHp, kind == "Thorns" || kind == "Acid") << kind;
		fight.Play(3);
		EXPECT_LT(fight.Slime().CurrentHp, fight.Slime().MaxHp) << kind;
		fight.Room().levelPart->LevelClear();
		// Steps off and on again, so that a hazard waiting for somebody to enter has its chance to
		// warn.
		fight.Slime().object->SetPosition({5, 0, 0});
		fight.Play(0.1f);
		fight.Slime().object->SetPosition(Vec3(0));
		EXPECT_FALSE(fight.PlayUntil([&] { return fight.world.Find<MarkShape>(); }, 3)) << kind << " warns in a won room";
	}
}
