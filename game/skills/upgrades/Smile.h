#pragma once
#include "game/skills/upgrades/UpgradeSkillBase.h"

struct SmileData : UpgradeSkillDataBase {
	RECORD(SmileData, UpgradeSkillDataBase)

public:
	float intervalTime = 0; // s
	int arcRangeLevel = 0; // chooses the shot
	float friendChanceRatio = 0; // that a struck enemy turns, 0 to 1
	float fansLimit = 0; // at a time
	bool switchProtect = false; // fans are super fans
	float damageRatio = 0; // of the slime's attack
	FIELDS(intervalTime, arcRangeLevel, friendChanceRatio, fansLimit, switchProtect, damageRatio)
};

/// Smiles at the nearest enemy in sight. Whoever survives it may become a fan and fight for the player in this room.
class UpgradeSkillSmile : public TimedSkill<SmileData> {
	COMPONENT(UpgradeSkillSmile, TimedSkill<SmileData>)

public:
	AssetPath bullet1, bullet2, bullet3; // paths of BulletSkillColliders: for level 1, level 2 and any other
	float attackRadius = 10; // m
	float superFansHpAddRatio = 0.2f; // share of hit points that super fans gain
	FIELDS(bullet1, bullet2, bullet3, attackRadius, superFansHpAddRatio)

	/// Null when the run has none.
	static UpgradeSkillSmile* Held() { return HeldSkill<UpgradeSkillSmile>(ItemEffectType::Smile); }

	/// Rolls whether an enemy that the smile has struck turns.
	bool CheckChangeToFans(EnemyBase* enemy) const;
	void AddFans(EnemyBase* enemy);
	void RemoveFans(EnemyBase* enemy);
	int GetFansCount() const { return int(fansList_.size()); }
	/// They are tougher, and don't waste away.
	bool IsSuperFans() const { return SkillData.switchProtect; }

private:
	void InitSkill() override;
	bool IsReady() override { return NearestEnemy(attackRadius, false); }
	void Fire() override;

	std::vector<Ref<EnemyBase>> fansList_;
};
