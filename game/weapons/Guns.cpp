/*
 * Turns the decision to attack into shots in two ways. Self-timed guns start a task that triggers
 * the holder's animation and fires over the next frames; throwers and WeaponDoubleGunEnemy only
 * trigger the clip and fire when its events come back. Where a weapon uses the holder's
 * IsAttacking, it is a lock: Attack refuses to start while it is set and then sets it, so the end
 * of the attack has to clear it. Bullet callbacks are attached after Fire, because InitBullet
 * clears them.
 */
#include "game/weapons/Guns.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "game/core/GameManager.h"
#include "game/core/Numbers.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/AttackEvents.h"
#include "game/weapons/BulletBase.h"

REGISTER_COMPONENT(MeleeAttackAnimationEvent)
REGISTER_COMPONENT(ThrowAttackAnimationEvent)
REGISTER_COMPONENT(WeaponCannon)
REGISTER_COMPONENT(RangeWeapon)
REGISTER_COMPONENT(WeaponM1911)
REGISTER_COMPONENT(WeaponShotgun)
REGISTER_COMPONENT(WeaponDoubleGun)
REGISTER_COMPONENT(WeaponDoubleGunEnemy)
REGISTER_COMPONENT(ThrowWeaponBase)
REGISTER_COMPONENT(ThrowEnemyWeapon)
REGISTER_COMPONENT(ThrowRangeWeapon)
REGISTER_COMPONENT(ThrowWeaponShow)
REGISTER_COMPONENT(WeaponBindBone)

static void Trigger(Animator* animator, const char* name) {
	if (!animator) return;
	animator->ResetTrigger(name);
	animator->SetTrigger(name);
}
static Vec3 Turned(Vec3 forward, float pitch, float yaw) { return LookRotation(forward) * Euler({pitch, yaw, 0}) * Forward; }

// ---- The volley gun

bool RangeWeapon::CheckCanAttack() {
	if (!overrideAttackCooldown) return WeaponBase::CheckCanAttack();
	if (!GameManager::IsPlaying() || !isInit_ || !holder_) return false;
	// A customAttackCooldown of 2 s with an AttackSpeed of 1 lets the next volley start after 1 s;
	// cancelAttackRange leaves out the question of CanFire.
	return tempColdTime_ >= customAttackCooldown / (1 + AttackSpeed) && (cancelAttackRange || holder_->CanFire());
}
void RangeWeapon::Attack() {
	if (!holder_ || holder_->IsAttacking) return; // a running volley is left alone
	holder_->IsAttacking = true;
	volley_ = Run(AttackRun());
}
void RangeWeapon::CancelAttack() {
	// A stopped task doesn't reach its last lines, so the lock and the target mark are released
	// here. Without a running volley nothing is touched, as the lock may then belong to another
	// attack.
	if (!world->tasks.IsRunning(volley_)) return;
	Stop(volley_);
	holder_->IsAttacking = false;
	HideTarget();
}
Task RangeWeapon::AttackRun() {
	co_await NextFrame();
	if (attackFeedback) attackFeedback->Play();
	PlayMuzzleFlash();
	holder_->NeedAngleCheck = false;
	Trigger(holderAnimator_, "Shoot");
	co_await NextFrame();
	co_await Volley();
	if (holder_) holder_->IsAttacking = false;
	if (IsNeedAim) HideTarget();
}

Task RangeWeapon::Volley() {
	int shots = multiBullet ? bulletNumber : 1;
	// With multiMuzzle each round fires from all muzzles: 3 rounds with 2 muzzles make 6 bullets.
	// The pause also follows the last round and so holds the lock that much longer.
	for (int i = 0; i < shots; i++) {
		if (multiMuzzle) {
			for (auto& muzzle : muzzleList) FireOne(i, muzzle);
		} else {
			FireOne(i, mMuzzleGo);
		}
		if (multiBullet && bulletDelay > 0) co_await Seconds(bulletDelay);
	}
}

Vec3 RangeWeapon::ConeOffset(int index) const {
	if (!multiBullet || !ConeShape) return Vec3(0);
	// Here ConeAngle is the reach to either side, x for yaw and y for pitch: 30 gives -30 to 30
	// degrees. The even fan below takes x as its full width.
	if (!EvenDistribution)
		return {world->random.Range(-ConeAngle.y, ConeAngle.y), world->random.Range(-ConeAngle.x, ConeAngle.x), 0};
	if (bulletNumber <= 1) return Vec3(0);
	// A full circle divides by the number of bullets and not by the gaps between them, as its ends
	// meet: 4 bullets go to -90, 0, 90 and 180 degrees.
	if (ConeAngle.x == 360) return {0, 360.0f / float(bulletNumber) * float(index - 1), 0};
	// 5 bullets over 60 degrees go to -30, -15, 0, 15 and 30; the return for a single bullet above
	// keeps the divisor from being 0.
	return {0, ConeAngle.x / float(bulletNumber - 1) * float(index) - ConeAngle.x / 2, 0};
}

void RangeWeapon::FireOne(int index, SceneObject* muzzle) {
	if (!muzzle) muzzle = object;
	Vec3 cone = ConeOffset(index);
	Vec3 way =
	    LookRotation(muzzle->Forward()) * Euler(cone) * Euler({0, world->random.Range(-offsetAngle, offsetAngle), 0}) * Forward;
	BulletData d = CreateBulletData();
	d.damage = CeilMul(dmgRatio, Damage);
	if (IsExplosion) {
		d.explosionDamage = CeilMul(ExplosionDamageRatio, ExplosionDamage);
		d.explosionRadius = ExplosionRadius2;
	}
	if (IsPierce) d.PierceTime = PierceNumber;
	if (IsFollow) {
		d.IsFollow = true;
		d.followCurve = followCurve;
		d.followRange = followRange;
	}
	d.knockBack = overrideKnockBack ? customKnockBack : KnockBack;
	d.multiHit = multiHit;
	d.multiHitInterval = multiHit ? multiHitInterval : 0;
	// Fire gets the place of this muzzle as a shift from the main one, so the shift is zero for
	// the main muzzle itself.
	Vec3 offset = muzzle->Position() - (mMuzzleGo ? mMuzzleGo.Get() : object)->Position();
	BulletBase* bullet = Fire(d, way, offset);
	if (!bullet) return;
	bullet->SetMuzzleTrans(muzzle);
	bullet->OnHitCallBack = OnHitCallback;
}

// ---- Fixed patterns

void WeaponM1911::Attack() {
	if (!holder_ || holder_->IsAttacking) return;
	holder_->IsAttacking = true;
	Run(AttackRun());
}
Task WeaponM1911::AttackRun() {
	co_await NextFrame();
	holder_->NeedAngleCheck = false;
	Trigger(holderAnimator_, "Shoot");
	for (int i = 0; i < ShotNumber; i++) {
		// Read anew for each shot, so a burst follows the muzzle as it turns.
		Vec3 ahead = (mMuzzleGo ? mMuzzleGo.Get() : object)->Forward();
		Fire(CreateBulletData(), Turned(ahead, 0, world->random.Range(-spread, spread)));
		PlayMuzzleFlash();
		if (IsPlayerWeapon && attackFeedback) attackFeedback->Play();
		co_await Seconds(bulletDelay);
	}
	if (holder_) holder_->IsAttacking = false;
}

void WeaponShotgun::Attack() {
	if (!holder_ || holder_->IsAttacking) return;
	holder_->IsAttacking = true;
	Run(AttackRun());
}
Task WeaponShotgun::AttackRun() {
	co_await NextFrame();
	holder_->NeedAngleCheck = false;
	Trigger(holderAnimator_, "Shoot");
	if (IsPlayerWeapon && attackFeedback) attackFeedback->Play();
	co_await NextFrame();
	Vec3 ahead = (mMuzzleGo ? mMuzzleGo.Get() : object)->Forward();
	for (int i = 0; i < ShotNumber; i++)
		Fire(CreateBulletData(), Turned(ahead, world->random.Range(-5, 5), world->random.Range(-15, 15)));
	PlayMuzzleFlash();
	if (holder_) holder_->IsAttacking = false;
}

bool WeaponDoubleGun::CheckCanAttack() {
	return GameManager::IsPlaying() && isInit_ && tempColdTime_ >= AttackCooldown && holder_->CanFireToTarget(targetType);
}
void WeaponDoubleGun::Attack() {
	holder_->AttackEvent(targetType);
	Run(AttackRun());
}
Task WeaponDoubleGun::AttackRun() {
	co_await NextFrame();
	Trigger(holderAnimator_, targetType == ActorBase::TargetType::LeftTarget ? "ShootLeft" : "ShootRight");
	if (attackFeedback) attackFeedback->Play();
	Fire(CreateBulletData(), (mMuzzleGo ? mMuzzleGo.Get() : object)->Forward());
	PlayMuzzleFlash();
}

void WeaponDoubleGunEnemy::OnEnable() {
	WeaponBase::OnEnable();
	events_ = object->GetInParents<MeleeAttackAnimationEvent>();
	if (!events_) return LogError(object->Path() + ": Need Add MeleeAttackAnimationEvent");
	events_->LeftShot.Add(this, [this] { FireFrom(LeftMuzzleGo); });
	events_->RightShot.Add(this, [this] { FireFrom(RightMuzzleGo); });
	events_->AttackEnd.Add(this, [this] { isFiring_ = false; });
}
void WeaponDoubleGunEnemy::OnDisable() {
	WeaponBase::OnDisable();
	// AttackEnd can't be heard once the listeners are gone, and a flag left set would hold back
	// attacks after the next enabling.
	isFiring_ = false;
	if (!events_) return;
	events_->LeftShot.Remove(this);
	events_->RightShot.Remove(this);
	events_->AttackEnd.Remove(this);
}
void WeaponDoubleGunEnemy::OnUpdate(float dt) {
	WeaponBase::OnUpdate(dt);
	if (isFiring_ && (firingFor_ += dt) > 3) isFiring_ = false; // its clip was cut off
}
bool WeaponDoubleGunEnemy::CheckCanAttack() { return !isFiring_ && WeaponBase::CheckCanAttack(); }
void WeaponDoubleGunEnemy::Attack() {
	// The clip's LeftShot and RightShot fire the bullets; the flag holds back another attack until
	// AttackEnd, or until the 3 s limit in OnUpdate.
	isFiring_ = true;
	firingFor_ = 0;
	Trigger(holderAnimator_, "Shoot");
}
void WeaponDoubleGunEnemy::FireFrom(SceneObject* muzzle) {
	if (muzzle)
		Fire(CreateBulletData(), muzzle->Forward(), muzzle->Position() - (mMuzzleGo ? mMuzzleGo.Get() : object)->Position());
}

// ---- Throwers

/// Listens to a swing: it begins, lets go, and is over.
template <class Weapon>
static MeleeAttackAnimationEvent* ListenToSwing(Weapon* weapon, std::function<void()> letGo) {
	auto* events = weapon->object->template GetInParents<MeleeAttackAnimationEvent>();
	if (!events) {
		LogError(weapon->object->Path() + ": Need Add MeleeAttackAnimationEvent");
		return nullptr;
	}
	// The handlers use the holder unchecked, so a weapon may listen only when it has one; both
	// OnEnable callers test that.
	events->AttackStart.Add(weapon, [weapon] { weapon->Holder()->IsAttacking = true; });
	events->Throw.Add(weapon, std::move(letGo));
	events->AttackFinish.Add(weapon, [weapon] { weapon->Holder()->IsAttacking = false; });
	return events;
}
static void StopListening(MeleeAttackAnimationEvent* events, Component* weapon) {
	if (!events) return;
	events->AttackStart.Remove(weapon);
	events->Throw.Remove(weapon);
	events->AttackFinish.Remove(weapon);
}

void ThrowWeaponBase::OnEnable() {
	WeaponBase::OnEnable();
	if (holder_) events_ = ListenToSwing(this, [this] { AttackThrow(); });
}
void ThrowWeaponBase::OnDisable() {
	WeaponBase::OnDisable();
	StopListening(events_, this);
}
void ThrowWeaponBase::Attack() {
	if (!holder_ || holder_->IsAttacking) return;
	// Set before the clip's AttackStart arrives, so that no second throw begins in between.
	holder_->IsAttacking = true;
	Trigger(holderAnimator_, "Shoot");
}
void ThrowWeaponBase::AimUpdate(float dt) {
	WeaponBase::AimUpdate(dt);
	if (isAiming_ && !holder_->TargetTrans) HideTarget();
}
void ThrowWeaponBase::AttackThrow() {
	// The cooldown counts up from 0, so it runs from the release and not from the start of the
	// swing.
	tempColdTime_ = 0;
	BulletData d = CreateBulletData();
	d.isForceToTarget = bool(holder_->TargetTrans);
	if (d.isForceToTarget) d.targetPoint = IsNeedAim ? AimTargetPos : holder_->TargetTrans->Position();
	Vec3 ahead = holder_->object->Forward();
	// Without a target the throw leaves at 45 degrees, halfway between level forward and up, and
	// falls by its own gravity.
	BulletBase* bullet = Fire(d, d.isForceToTarget ? Normalized(d.targetPoint - object->Position()) : Normalized(ahead + Up));
	// The mark stays until the bullet's flight ends. The weapon may be gone by then, hence the
	// Ref.
	if (bullet && IsNeedAim)
		bullet->OnHitCallBack = [self = Ref(this)](Vec3) {
			if (self) self->HideTarget();
		};
	else
		HideTarget();
	holder_->IsAttacking = false;
}

void ThrowRangeWeapon::OnEnable() {
	RangeWeapon::OnEnable();
	// The clip's Throw starts the volley, so Attack only triggers the animation and RangeWeapon's
	// AttackRun isn't used.
	if (holder_) events_ = ListenToSwing(this, [this] { Run(ThrowRun()); });
}
void ThrowRangeWeapon::OnDisable() {
	RangeWeapon::OnDisable();
	StopListening(events_, this);
}
void ThrowRangeWeapon::Attack() {
	if (!holder_ || holder_->IsAttacking) return;
	holder_->IsAttacking = true;
	Trigger(holderAnimator_, "Shoot");
}
Task ThrowRangeWeapon::ThrowRun() {
	co_await NextFrame();
	if (attackFeedback) attackFeedback->Play();
	PlayMuzzleFlash();
	co_await NextFrame();
	co_await Volley();
	if (holder_) holder_->IsAttacking = false;
	HideTarget();
}

void ThrowWeaponShow::OnCreate() {
	auto* events = object->GetInParents<MeleeAttackAnimationEvent>();
	if (!events) return LogError(object->Path() + ": Need Add MeleeAttackAnimationEvent");
	// Subscribed once on creation and not on enabling: the object switches itself off at Throw and
	// must still hear AttackFinish to come back.
	events->AttackStart.Add(this, [this] { object->SetActive(true); });
	events->Throw.Add(this, [this] { object->SetActive(false); });
	events->AttackFinish.Add(this, [this] { object->SetActive(true); });
}

void WeaponBindBone::OnCreate() {
	auto* holder = object->GetInParents<ActorBase>();
	if (holder && !BindBoneName.empty()) bone_ = holder->object->FindDeep(BindBoneName);
}
void WeaponBindBone::OnLateUpdate(float) {
	if (!bone_) return;
	// With OnlyFollowRotateY a bone at (30, 90, 0) gives (0, 90, 0), so the weapon stays upright
	// while the bone tilts.
	Quat turn = OnlyFollowRotateY ? Euler({0, EulerOf(bone_->Rotation()).y, 0}) : bone_->Rotation();
	object->SetPose({bone_->Position(), turn});
}
