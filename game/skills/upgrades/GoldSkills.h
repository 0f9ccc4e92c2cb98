#pragma once
// The skills that deal in the run's gold.
#include "game/skills/upgrades/UpgradeSkillBase.h"

class SmallRangeWeapon;

struct CapitalismData : UpgradeSkillDataBase {
	RECORD(CapitalismData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	float damageRatio = 0, damageRatioAdd = 0; // the latter for each coin that the skill has spent
	float preGoldIntervalTime = 0, preGoldDamageRatio = 0; // for each coin held
	float maxPreGoldIntervalTime = 0, maxPreGoldDamageRatio = 0; // how far those two go
	int cannonGold = 0; // coins for one shot of the cannon
	float cannonDamageRatio = 0;
	float freeRatio = 0; // chance that a shot costs nothing
	FIELDS(intervalTime, damageRatio, damageRatioAdd, preGoldIntervalTime, preGoldDamageRatio, maxPreGoldIntervalTime,
	    maxPreGoldDamageRatio, cannonGold, cannonDamageRatio, freeRatio)
};

/// Shoots the run's gold at the nearest enemy, coin by coin. With a branch the spent coins load a cannon.
class UpgradeSkillCapitalism : public TimedSkill<CapitalismData> {
	COMPONENT(UpgradeSkillCapitalism, TimedSkill<CapitalismData>)

	float damageRatioAddMax = 0.3f; // the most that spent coins add
	Needed<SmallRangeWeapon> normalWeapon, cannonWeapon;
	float bulletAttackRadius = 10, cannonAttackRadius = 10; // m
	FIELDS(damageRatioAddMax, normalWeapon, cannonWeapon, bulletAttackRadius, cannonAttackRadius)

	float Interval() const override;
	void Fire() override;
	void FireBullet();
	void FireCannon();
	/// Adds what the spent coins bring to the ratio.
	void Shoot(SmallRangeWeapon& weapon, const EnemyBase& target, float damageRatio) const;
};

struct InsuranceData : UpgradeSkillDataBase {
	RECORD(InsuranceData, UpgradeSkillDataBase)

public:
	float triggerRatio = 0; // share of the slime's hit points whose loss pays `gold`
	int gold = 0, newPartGold = 0, deadGold = 0;
	float rebateRatio = 0; // of what was spent in a shop
	FIELDS(triggerRatio, gold, newPartGold, deadGold, rebateRatio)
};

/// Pays gold for lost hit points and, with its branches, for each new room, for the slime's death and for shopping.
class UpgradeSkillInsurance : public UpgradeSkillBase<InsuranceData> {
	COMPONENT(UpgradeSkillInsurance, UpgradeSkillBase<InsuranceData>)

public:
	/// Null when the run has none.
	static UpgradeSkillInsurance* Held() { return HeldSkill<UpgradeSkillInsurance>(ItemEffectType::Insurance); }

	/// Pays once at most; what is left over counts towards the next time.
	void LoseHp(int value);
	void NewPart();
	void Dead();
	/// A shop closes in which so much was spent.
	void Rebate(int usedGold);

private:
	void InitSkill() override;
};
