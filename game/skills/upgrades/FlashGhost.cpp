/*
 * Sends a series of ghosts with a short pause between them, and remembers the enemies already
 * aimed at so that the next ghost gets another one. SendGhost copies the current skill numbers
 * into the shot and, if bursts are on, hangs a callback on it that sets off an explosion at the
 * hit position.
 */
#include "game/skills/upgrades/FlashGhost.h"

#include "game/enemies/EnemyBase.h"
#include "game/weapons/shots/SkillBullets.h"

REGISTER_COMPONENT(UpgradeSkillFlashGhost)

Task UpgradeSkillFlashGhost::CoFireBullet() {
	std::vector<Ref<EnemyBase>> aimedAt;
	for (int i = 0; i < SkillData.ballCount; i++) {
		EnemyBase* target = NearestEnemy(attackRadius, true, {aimedAt.begin(), aimedAt.end()});
		// With 3 enemies in reach and a ballCount of 5, the series ends after 3 ghosts.
		if (!target) break;
		aimedAt.push_back(target);
		SendGhost(*target);
		co_await Seconds(innerInterval);
	}
}

void UpgradeSkillFlashGhost::SendGhost(const EnemyBase& target) {
	BulletData data = ShotData(DamageType::Bullet);
	data.IsFollow = IsFollow;
	data.followCurve = followCurve;
	data.followRange = followRange;
	data.multiHit = multiHit;
	data.multiHitInterval = multiHitInterval;
	Pose from{object->Position() + Up, LookRotation(target.object->Position() - object->Position())};
	auto* ghost = Launch<BulletSkillNormal>(flashGhostGo, from, data, [this](BulletSkillNormal& shot) {
		shot.damageRatio = SkillData.damageRatio;
		shot.maxLifeTime = SkillData.bulletLifeTime;
	});
	if (!ghost) return;
	ghost->SetTarget(target.object); // or all of a series would turn to the nearest
	if (SkillData.explodeDamageRatio > 0)
		ghost->OnHitCallBack = [self = Ref(this)](Vec3 at) {
			if (self) self->CreateExplosion(at);
		};
}

void UpgradeSkillFlashGhost::CreateExplosion(Vec3 position) const {
	auto* burst = Launch<BulletSkillExplosion>(flashGhostExplosionGo, {position}, ShotData(DamageType::Explosion),
	    [this](BulletSkillExplosion& shot) { shot.damageRatio = SkillData.explodeDamageRatio; });
	if (burst) burst->SelfExplosion();
}
