#pragma once
// The skills that deal in the run's gold.
#include "game/skills/upgrades/UpgradeSkillBase.h"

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
	int loseHp_ = 0; // not paid for yet
};
