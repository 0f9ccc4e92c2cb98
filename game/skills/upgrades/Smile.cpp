/*
 * Shoots a smile at the nearest enemy in sight and keeps the list of those who have turned.
 * CheckChangeToFans only decides and changes nothing; AddFans and RemoveFans keep the list, whose
 * size counts against the limit.
 */
#include "game/skills/upgrades/Smile.h"

#include <algorithm>

#include "game/core/EventManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/weapons/shots/SkillBullets.h"

REGISTER_COMPONENT(UpgradeSkillSmile)

void UpgradeSkillSmile::InitSkill() {
	TimedSkill::InitSkill();
	// Fans count for one part of the level only, so clearing it frees all places under the limit.
	EventManager::StartListening(GameConstant::EVENT_LEVELPART_CLEAR, this, [this] { fansList_.clear(); });
}

void UpgradeSkillSmile::Fire() {
	EnemyBase* target = NearestEnemy(attackRadius, false);
	if (!target) return;
	int level = SkillData.arcRangeLevel;
	const std::string& path = level == 1 ? bullet1 : level == 2 ? bullet2 : bullet3;
	Pose from{object->Position(), LookRotation(target->object->Position() - object->Position())};
	Launch<BulletSkillCollider>(
	    path, from, ShotData(DamageType::Smile), [this](BulletSkillCollider& shot) { shot.damageRatio = SkillData.damageRatio; });
}

bool UpgradeSkillSmile::CheckChangeToFans(EnemyBase* enemy) const {
	// With a limit of 3, a fourth fan is refused before any roll.
	if (float(GetFansCount()) >= SkillData.fansLimit || !world->random.Chance(SkillData.friendChanceRatio)) return false;
	// A resistance of 1 or more makes immune; an enemy without a debuffHolder counts as having
	// none.
	if (enemy->debuffHolder && enemy->debuffHolder->GetResistant(DebuffType::Hypnotized) >= 1) return false;
	return std::ranges::find(fansList_, enemy, &Ref<EnemyBase>::Get) == fansList_.end();
}
void UpgradeSkillSmile::AddFans(EnemyBase* enemy) { fansList_.push_back(enemy); }
void UpgradeSkillSmile::RemoveFans(EnemyBase* enemy) {
	std::erase_if(fansList_, [=](const Ref<EnemyBase>& fan) { return fan.Get() == enemy; });
}
