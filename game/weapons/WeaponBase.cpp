#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/BulletBase.h"
#include "game/weapons/Weapon.h"

REGISTER_COMPONENT(WeaponBase)

void WeaponBase::OnDisable() {
	Weapon::OnDisable();
	HideTarget();
	if (holder_) holder_->IsAttacking = false; // an attack that was cut off
}

void WeaponBase::OnUpdate(float dt) {
	if (!GameManager::IsPlaying() || GameManager::IsGamePause() || !holder_) return;
	tempColdTime_ += dt;
	if (!IsAutoAttackByWeapon) return;
	if (IsNeedAim) {
		CheckAim();
		AimUpdate(dt);
	} else if (CheckCanAttack()) {
		Attack();
		tempColdTime_ = 0;
	}
}

bool WeaponBase::CheckCanAttack() {
	if (!GameManager::IsPlaying() || !isInit_ || !holder_) return false;
	if (auto* enemy = SceneObject::As<EnemyBase>(holder_.Get()); enemy && !enemy->IsActive) return false;
	return tempColdTime_ >= AttackCooldown && holder_->CanFire();
}

// ---- Aiming at the ground

void WeaponBase::CheckAim() {
	if (isAiming_ || !CheckCanAttack()) return;
	isAiming_ = true;
	isAimingFired_ = false;
	tempAimTime_ = 0;
	if (holderAnimator_) holderAnimator_->SetTrigger("Aim");
	holder_->IsAiming = true;
	AimTargetPos = ComputedAimPoint(0);
	if (!targetIndicatorGo) return;
	targetIndicatorGo->SetActive(true);
	targetIndicatorGo->SetPosition({AimTargetPos.x, 0.1f, AimTargetPos.z});
	targetIndicatorGo->SetLocalScale(Vec3(0));
	float radius = ExplosionRadius > 0 ? ExplosionRadius : GroundEffectRange / 2;
	world->tweens.Kill(targetIndicatorGo);
	world->tweens.Scale(targetIndicatorGo, 2 * radius, 0.5f);
	if (targetIndicatorGo2) targetIndicatorGo2->SetLocalScale(Vec3(0));
}

void WeaponBase::AimUpdate(float dt) {
	if (!isAiming_) return;
	tempAimTime_ += dt;
	UpdateAimPoint(dt);
	if (tempAimTime_ < AimTime || isAimingFired_) return;
	Attack();
	tempColdTime_ = 0;
	isAimingFired_ = true;
}

void WeaponBase::UpdateAimPoint(float dt) {
	if (!holder_->TargetTrans || isAimingFired_) return;
	Vec3 wanted = ComputedAimPoint(dt);
	AimTargetPos = isLockAiming ? wanted : MoveTowards(AimTargetPos, wanted, aimSpeed * dt);
	if (!targetIndicatorGo) return;
	float done = AimTime > 0 ? Clamp01(tempAimTime_ / AimTime) : 1;
	targetIndicatorGo->SetPosition({AimTargetPos.x, 0.1f, AimTargetPos.z});
	targetIndicatorGo->SetLocalRotation(targetIndicatorGo->LocalRotation() * Euler({0, dt * MaxRotateSpeed * (1 - done), 0}));
	if (targetIndicatorGo2) targetIndicatorGo2->SetLocalScale(Vec3(0.87f * done));
}

/// Straight ahead of the holder, as far away as the target, within the weapon's reach.
Vec3 WeaponBase::ComputedAimPoint(float dt) const {
	if (!holder_->TargetTrans) return AimTargetPos;
	Vec3 here = holder_->object->Position();
	float now = Distance(here, AimTargetPos), wanted = Distance(here, holder_->TargetTrans->Position());
	float d = std::abs(now - wanted) >= 0.1f ? now + (now > wanted ? -aimSpeed : aimSpeed) * dt : wanted;
	d = std::max(AttackMinRange, std::min(d, AttackRange));
	return here + holder_->object->Forward() * d + Up * aimHeight;
}

void WeaponBase::HideTarget() {
	if (targetIndicatorGo) targetIndicatorGo->SetActive(false);
	if (holder_) holder_->IsAiming = false;
	isAiming_ = isAimingFired_ = false;
}

// ---- Firing

void WeaponBase::Attack() {
	if (!holder_ || holder_->IsAttacking) return;
	holder_->IsAttacking = true;
	Run(AttackRun());
}

Task WeaponBase::AttackRun() {
	co_await NextFrame();
	if (!holder_) co_return;
	holder_->NeedAngleCheck = false;
	if (holderAnimator_) {
		holderAnimator_->ResetTrigger("Shoot");
		holderAnimator_->SetTrigger("Shoot");
	}
	if (BulletBase* bullet = Fire(CreateBulletData(), mMuzzleGo ? mMuzzleGo->Forward() : object->Forward())) {
		if (IsPlayerWeapon && attackFeedback) attackFeedback->Play();
		if (IsNeedAim)
			bullet->OnHitCallBack = [self = Ref(this)](Vec3) {
				if (self) self->HideTarget();
			};
		PlayMuzzleFlash();
	} else if (IsNeedAim) {
		HideTarget();
	}
	holder_->IsAttacking = false;
}

BulletBase* WeaponBase::Fire(const BulletData& data, Vec3 direction, Vec3 offset) {
	auto* room = EnemyContainer::Instance();
	if (!room || mBulletGo.empty()) return nullptr;
	SceneObject* made = PoolManager::CreatePool(mBulletGo, room->object);
	auto* bullet = made ? made->GetInChildren<BulletBase>(true) : nullptr;
	if (!bullet) return nullptr;
	Vec3 muzzle = (mMuzzleGo ? mMuzzleGo.Get() : object)->Position();
	made->SetPose({muzzle + offset, LookRotation(direction)});
	bullet->InitBullet(IsPlayerWeapon, direction, data);
	return bullet;
}

BulletData WeaponBase::CreateBulletData() const {
	BulletData d;
	d.attacker = holder_;
	d.damage = Damage;
	d.explosionRadius = ExplosionRadius;
	d.explosionDamage = ExplosionDamage;
	d.continueTime = DurationTime;
	d.groundEffectRange = GroundEffectRange;
	d.criticalRate = CriticalRate;
	d.criticalDamage = CriticalDamage;
	d.knockBack = KnockBack;
	d.screenShake = ScreenShake;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.isForceToTarget = IsNeedAim;
	if (IsNeedAim) d.targetPoint = AimTargetPos;
	d.damageTags = damageTags;
	return d;
}

void WeaponBase::PlayMuzzleFlash() {
	if (muzzleEffectGo.empty() || !mMuzzleGo) return;
	bool held = mMuzzleGo->IsActive();
	SceneObject* flash = PoolManager::CreatePool(muzzleEffectGo, held ? mMuzzleGo.Get() : nullptr);
	if (!flash) return;
	flash->SetPose({mMuzzleGo->Position(), mMuzzleGo->Rotation()});
}
