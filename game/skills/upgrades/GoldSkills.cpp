/*
 * Spends and pays out the run's gold. Capitalism fires by a timer whose length depends on the
 * purse: a shot costs a coin unless luck spares it, and with a branch the counted coins also load
 * a cannon. Insurance has no timer; it answers calls for lost hit points, death and shopping, and
 * an event for new parts. The counters live in the run's state, not in the skills.
 */
#include "game/skills/upgrades/GoldSkills.h"

#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyBase.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/weapons/small/SmallWeapons.h"

using GameConstant::ResType;

REGISTER_COMPONENT(UpgradeSkillCapitalism)
REGISTER_COMPONENT(UpgradeSkillInsurance)

static constexpr int PayoutPiles = 5, DeathPayoutPiles = 50; // at most

// ---- Capitalism

static float GoldInPurse() { return float(GameData::Instance()->GetTempResByType(ResType::Gold)); }

float UpgradeSkillCapitalism::Interval() const {
	// With negative settings gold shortens the wait and the limit stops the gain: an intervalTime
	// of 1, -0.01 a coin and a limit of -0.5 give 0.7 s at 30 coins and 0.5 s from 50 on.
	return SkillData.intervalTime + std::max(SkillData.preGoldIntervalTime * GoldInPurse(), SkillData.maxPreGoldIntervalTime);
}

void UpgradeSkillCapitalism::Fire() {
	FireBullet();
	FireCannon();
}

void UpgradeSkillCapitalism::FireBullet() {
	// An empty purse blocks even a shot that freeRatio might have made free.
	EnemyBase* target = GoldInPurse() > 0 ? NearestEnemy(bulletAttackRadius, true) : nullptr;
	if (!target) return;
	if (!world->random.Chance(SkillData.freeRatio)) GameData::Instance()->UseTempRes(ResType::Gold, 1);
	TheRun().capitalismUseGold++;
	if (HasBranch(ItemEffectType::Capitalism_Branch03)) TheRun().cannonStoreGold++;
	// The purse is read after the payment: at 0.01 a coin with a cap of 0.5, 30 coins left add 0.3
	// and 80 add 0.5.
	float byWealth = std::min(SkillData.preGoldDamageRatio * GoldInPurse(), SkillData.maxPreGoldDamageRatio);
	Shoot(*normalWeapon, *target, SkillData.damageRatio + byWealth);
}

void UpgradeSkillCapitalism::FireCannon() {
	if (!HasBranch(ItemEffectType::Capitalism_Branch03) || TheRun().cannonStoreGold < SkillData.cannonGold) return;
	TheRun().cannonStoreGold -= SkillData.cannonGold; // with a target or without
	if (EnemyBase* target = NearestEnemy(cannonAttackRadius, true)) Shoot(*cannonWeapon, *target, SkillData.cannonDamageRatio);
}

void UpgradeSkillCapitalism::Shoot(SmallRangeWeapon& weapon, const EnemyBase& target, float damageRatio) const {
	// The skill's interval sets the pace, so the weapon's own pause is taken out.
	weapon.cooldown = 0;
	weapon.damageTags = damageTags;
	weapon.object->LookAt(target.object->Position() + Up);
	AttackWith(weapon, damageRatio + std::min(SkillData.damageRatioAdd * float(TheRun().capitalismUseGold), damageRatioAddMax));
}

// ---- Insurance

static void PayOut(int gold, int piles) {
	SceneObject* body = PlayerContainer::Steered();
	if (body && gold > 0) LootControl::ThrowRes(GameConstant::LootObject::Gold, body->Position(), gold, piles);
}

void UpgradeSkillInsurance::InitSkill() {
	UpgradeSkillBase::InitSkill();
	TheRun().OnPartInsurance.Add(this, &UpgradeSkillInsurance::NewPart);
}

void UpgradeSkillInsurance::LoseHp(int value) {
	auto* party = PlayerContainer::Instance();
	if (!party || !party->MasterPlayer) return;
	auto maxHp = float(party->MasterPlayer->MaxHp);
	int& lost = TheRun().insuranceLoseHp;
	lost += value;
	// With a MaxHp of 100 and a triggerRatio of 0.25, a first loss of 60 pays once and leaves 35,
	// so the next loss, however small, pays again.
	if (float(lost) / maxHp < SkillData.triggerRatio) return;
	PayOut(SkillData.gold, PayoutPiles);
	lost -= int(SkillData.triggerRatio * maxHp);
}
void UpgradeSkillInsurance::NewPart() {
	if (IsLive() && HasBranch(ItemEffectType::Insurance_Branch02)) PayOut(SkillData.newPartGold, PayoutPiles);
}
void UpgradeSkillInsurance::Dead() {
	if (HasBranch(ItemEffectType::Insurance_Branch03)) PayOut(SkillData.deadGold, DeathPayoutPiles);
}
void UpgradeSkillInsurance::Rebate(int usedGold) {
	if (!HasBranch(ItemEffectType::Insurance_Branch04)) return;
	int back = CeilMul(SkillData.rebateRatio, usedGold);
	GainRes(ResType::Gold, back);
}
