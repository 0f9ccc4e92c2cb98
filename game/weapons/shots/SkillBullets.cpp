#include "game/weapons/shots/SkillBullets.h"

#include <cmath>

#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(BulletSkillExplosion)
REGISTER_COMPONENT(BulletSkillHolylight)

void BulletSkillExplosion::UpdateBulletMove(float) {
	if (TimeElapsed() < explosionTime) return;
	mBulletData.explosionRadius = explosionRadius;
	mBulletData.explosionDamage = mBulletData.damage;
	Explosion blast = CreateExplosion();
	blast.effect = mExplosionEffect;
	blast.sound = mExplosionSound;
	OnHitDestroy(SpentTime);
	blast.GoOff();
}

Task BulletSkillHolylight::CastHolylight(Ref<SceneObject> target) {
	for (int i = 0; i < holylightCount && target && target->IsActive(); i++) {
		ShowEffect(holylightPerfab, {target->Position() + TavroUtils::RandomOnSphere(2, true)});
		DamageInfo hit = CreateDamageInfoBase();
		hit.dmg = CeilMul(std::pow(1 - dmgReduce, i), damage);
		hit.hitPoint = target->Position() + Up;
		hit.direction = Forward;
		hit.damageType = DamageType::Bullet;
		if (auto* actor = target->GetComponent<ActorBase>()) actor->TakeDamage(hit);
		ShowEffect(mEffectHitBody, {hit.hitPoint});
		co_await Seconds(delayTime);
	}
	OnHitDestroy(1);
}
