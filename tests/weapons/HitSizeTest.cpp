// Damage is rounded up at every step, so it has to be large enough for each share that something adds or takes.
#include "game/actors/rules/PlayerPropManager.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "tests/weapons/Armed.h"

namespace {
/// The first rooms of a run, with the numbers that players meet there.
struct FirstZone : Armed {
	FirstZone() {
		auto* tower = EndlessStageControl::Instance();
		tower->CurrentStageConfig = tower->GetStageConfigByStageNo(1);
		tower->CurrentZone = tower->TheZonePartNo = 1;
		Defenceless();
	}
	// Measures what really left the slime's health, so everything between the given damage and the
	// final loss is part of the result.
	int Lose(int damage) {
		int before = Slime().CurrentHp;
		Slime().TakeDamage({.dmg = damage});
		return before - Slime().CurrentHp;
	}
};
} // namespace

TEST(HitSize, EveryShareOfAnEnemysHitCounts) {
	FirstZone fight;
	for (const char* role : {"SoldierGun", "ShotgunMan", "SwordMan"}) {
		SCOPED_TRACE(role);
		EnemyBase& enemy = fight.Add(role, {0, 0, 25});
		fight.Play(0.1f);
		int hit = enemy.object->GetInChildren<Weapon>()->Damage;
		// Hits may not become exact simply by being huge: each has to stay under a twentieth of
		// the slime's health at level 1.
		EXPECT_LT(float(hit), 0.05f * float(fight.Slime().propHolder->GetPropValueInt(PropType::Hp, 1, 0)));
		fight.Slime().Defense = 0.2f;
		// Rounding decides this check: a hit of 3 would cost 2.4, rounded up to 3, a ratio of 1. A
		// hit of 24 costs 19.2, so 20, and 0.83 is near enough.
		EXPECT_NEAR(fight.Lose(hit) / float(hit), 0.8f, 0.06f);
		fight.Slime().Defense = 0;
		for (int level = 1; level <= 5; level++) {
			DifficultDataControl::SetDifficult(DifficultType::EnemyDmgBonus, level);
			float more = DifficultDataControl::GetDifficultValue(DifficultType::EnemyDmgBonus);
			EXPECT_NEAR(fight.Lose(hit) / float(hit), 1 + more, 0.1f) << "level " << level;
		}
		// The level outlasts the loop, so without this the next role's defence check would include
		// the bonus of level 5.
		DifficultDataControl::SetDifficult(DifficultType::EnemyDmgBonus, 0);
		enemy.ClearByLevelEnd();
	}
}

TEST(HitSize, EveryBoughtLevelOfDamageChangesTheShot) {
	FirstZone fight;
	PlayerBase& body = fight.Become("FlamethrowerTrooper"); // no hit is smaller
	for (PlayerBase* fighter : {static_cast<PlayerBase*>(&fight.Slime()), &body}) {
		Weapon& weapon = *fighter->object->GetInChildren<Weapon>(true);
		// The bonus is set on the slime even when the weapon is the body's. StatUpdate() works the
		// damage out at once, so no frame has to pass.
		auto damageAt = [&](int level) {
			fight.Slime().DamageBonus = PlayerPropManager::Instance()->GetPropByLevel(PropType::DamageBonus, level);
			weapon.StatUpdate();
			return weapon.Damage;
		};
		// Starts at 2 because each level is compared with the one below. A step that rounding
		// swallows gives equal damage and fails.
		for (int level = 2; level <= 30; level++)
			EXPECT_GT(damageAt(level), damageAt(level - 1)) << fighter->object->Path() << level;
	}
}

TEST(HitSize, WhatSlowsAnEnemysAttacksSlowsTheirPaceNearlyAsMuch) {
	FirstZone fight;
	for (const char* role : {"SoldierGun", "SwordMan", "Tank"}) {
		SCOPED_TRACE(role);
		EnemyBase& enemy = fight.Add(role, {0, 0, 25});
		fight.Play(0.1f);
		auto& weapon = *enemy.object->GetInChildren<Weapon>();
		float usual = weapon.AttackCooldown;
		EXPECT_LT(usual, 4) << "it is no longer than the fight needs";
		enemy.debuffHolder->AddDebuff(DebuffType::Water, 1);
		fight.Play(0.2f);
		ASSERT_TRUE(enemy.IsWet);
		// Cooldown is divided by the remaining speed: a reduction of 0.2 turns 2 s into 2.5 s, and
		// 2 / 2.5 is 0.8 again.
		EXPECT_NEAR(usual / weapon.AttackCooldown, 1 - enemy.WetAttackSpeedReduce, 0.1f);
		enemy.ClearByLevelEnd();
	}
}
