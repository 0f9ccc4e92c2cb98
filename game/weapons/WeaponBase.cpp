/*
 * Runs the attacks of a weapon that shoots. OnUpdate counts the cooldown and then either attacks
 * at once or, when IsNeedAim is set, first lets a marker follow the target for AimTime. An attack
 * is a task in the world: BeginAttack marks the holder, Pattern fires, and EndAttack takes the
 * mark off again. An aim outlasts its attack: it goes on until one of its shots ends its flight,
 * the attack ends without a shot, or the weapon is switched off.
 */
#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/render/Particles.h"
#include "game/core/GameManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/weapons/Hits.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(WeaponBase)

namespace {
constexpr float MarkerHeight = 0.1f; // m
constexpr float MarkerGrowTime = 0.5f; // s
constexpr float FullFill = 0.87f; // scale of the marker's fill as the shot goes off
constexpr float AimSnap = 0.1f; // m from which the aim jumps to the target's distance
} // namespace

void WeaponBase::OnCreate() {
	Weapon::OnCreate();
	if (targetIndicatorGo) targetIndicatorGo->SetActive(false);
}

void WeaponBase::OnDisable() {
	Weapon::OnDisable();
	auto* enemy = holder_ ? SceneObject::As<EnemyBase>(holder_.Get()) : nullptr;
	if (!enemy || enemy->deadWeapon != this) CancelAttack(); // a dying blow outlives its holder
	HideTarget();
}
// The task runs in the world, not on the weapon, and would go on with a weapon that is gone.
void WeaponBase::OnDestroy() { world->tasks.Stop(attack_); }

void WeaponBase::OnUpdate(float dt) {
	if (!GameManager::IsPlaying() || GameManager::IsGamePause() || !holder_) return;
	tempColdTime_ += dt;
	if (IsInClip() && (clipTimeLeft_ -= dt) <= 0) EndClip();
	ShowUpLayer();
	if (!IsAutoAttackByWeapon) return;
	if (IsNeedAim) {
		CheckAim();
		if (isAiming_) AimUpdate(dt);
	} else if (CheckCanAttack()) {
		Attack();
	}
}

/// The arms are up while there is a target, and until a throw that has begun is over.
void WeaponBase::ShowUpLayer() {
	int layer = holderAnimator_ ? holderAnimator_->LayerIndex("Up") : -1;
	if (layer >= 0) holderAnimator_->SetLayerWeight(layer, holder_->HaveTarget || IsInClip());
}

bool WeaponBase::IsReady() const {
	if (!isInit_ || !holder_ || !GameManager::IsPlaying()) return false;
	auto* enemy = SceneObject::As<EnemyBase>(holder_.Get());
	return !enemy || enemy->IsActive;
}
bool WeaponBase::CheckCanAttack() { return tempColdTime_ >= Cooldown() && IsReady() && holder_->CanFire(); }

// ---- One attack

void WeaponBase::Attack() {
	if (BeginAttack()) RunAttack(PatternRun());
}
Task WeaponBase::PatternRun() {
	co_await NextFrame();
	do {
		if (!holder_) co_return;
		if (ClearsAngleCheck()) holder_->NeedAngleCheck = false;
		Trigger("Shoot");
		co_await Pattern();
	} while (FiresOn());
}
/// A quick gun whose next attack is due already goes straight on: between two attacks lie frames that it can't spare.
bool WeaponBase::FiresOn() {
	// A cooldown of 0 is refused because StartCooldown would take nothing off the time waited, and
	// the loop might never leave the frame. With 0.01 s between attacks and 0.035 s waited, three
	// more attacks follow, leaving 0.025, 0.015 and 0.005 s, and then it stops.
	if (!holder_ || !IsAutoAttackByWeapon || IsNeedAim || Cooldown() <= 0 || !CheckCanAttack()) return false;
	StartCooldown();
	return true;
}
Task WeaponBase::Pattern() {
	Fire(Muzzle(), CreateBulletData());
	ShowShot(Muzzle());
	co_return;
}

bool WeaponBase::BeginAttack() {
	if (!holder_ || holder_->IsAttacking) return false;
	StartCooldown();
	// Notes that this weapon set the holder's mark, so that EndAttack does not clear one set by
	// another.
	return ownsAttack_ = holder_->IsAttacking = true;
}
void WeaponBase::RunAttack(Task rest) {
	world->tasks.Stop(attack_);
	attack_ = world->Run(AttackRun(std::move(rest)));
}
Task WeaponBase::AttackRun(Task rest) {
	co_await rest;
	EndAttack();
}
void WeaponBase::EndAttack() {
	if (std::exchange(ownsAttack_, false) && holder_) holder_->IsAttacking = false;
	if (isAimingFired_ && aimedShots_ == 0) HideTarget(); // there is no shot whose end would do it
}
void WeaponBase::CancelAttack() {
	// Stopped first: a stopped task does not reach its own EndAttack, and EndClip makes up for
	// that only when it finds no task running.
	world->tasks.Stop(attack_);
	EndClip();
}

void WeaponBase::PlayClip(const char* trigger) {
	// OnUpdate counts this down and calls EndClip at zero, so a clip has 3 s to report its end,
	// whatever the haste.
	clipTimeLeft_ = LostClipTime;
	if (holderAnimator_) holderAnimator_->SetFloat(GameConstant::AniHashAttackSpeed, Haste());
	Trigger(trigger);
}
void WeaponBase::EndClip() {
	clipTimeLeft_ = 0;
	if (!world->tasks.IsRunning(attack_)) EndAttack();
}

// ---- One shot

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

BulletBase* WeaponBase::Fire(SceneObject& muzzle, const BulletData& data, Quat turn) {
	Pose from{muzzle.Position(), LookRotation(muzzle.Forward()) * turn};
	BulletBase* shot = BulletBase::Launch(mBulletGo, from, IsPlayerWeapon, data);
	if (!shot) return nullptr;
	shot->SetMuzzleTrans(&muzzle);
	shot->Extend(Reach());
	if (holder_) shot->SweepBarrel(glm::dot(Flat(from.position - holder_->object->Position()), muzzle.Forward()));
	if (!isAiming_) return shot;
	aimedShots_++;
	// The first shot to end its flight closes the aim. HideTarget raises aim_, so a late shot of
	// an earlier aim finds another number and leaves the new marker alone.
	shot->OnFlightEnd = [self = Ref(this), aim = aim_] {
		if (self && self->aim_ == aim) self->HideTarget();
	};
	return shot;
}

float WeaponBase::Reach() const {
	float own = Prop(PropType::AttackRange, 1);
	// A table range of 10 m buffed to 15 gives 1.5. Enemies, and tables without a range, get 1,
	// which also avoids a division by zero.
	return IsPlayerWeapon && own > 0 ? AttackRange / own : 1;
}

void WeaponBase::ShowShot(SceneObject& muzzle) {
	PlayAttackFeedback();
	Pose at{muzzle.Position(), muzzle.Rotation()};
	SceneObject* flash = ShowEffect(muzzleEffectGo, at, muzzle.IsActive() ? &muzzle : nullptr);
	if (!flash) return;
	for (auto* particles : flash->GetAllInChildren<ParticleEffect>()) particles->reach = Reach(); // a jet ends where it hurts
}

// ---- Aiming at the ground

void WeaponBase::CheckAim() {
	if (isAiming_ || !CheckCanAttack()) return;
	isAiming_ = holder_->IsAiming = true;
	tempAimTime_ = 0;
	Trigger("Aim");
	AimTargetPos = ComputedAimPoint();
	if (!targetIndicatorGo) return;
	targetIndicatorGo->SetActive(true);
	targetIndicatorGo->SetLocalScale(Vec3(0));
	world->tweens.Kill(targetIndicatorGo);
	// An explosion radius of 3 m gives a scale of 6, the diameter; GroundEffectRange is taken as
	// it is.
	world->tweens.Scale(targetIndicatorGo, ExplosionRadius > 0 ? 2 * ExplosionRadius : GroundEffectRange, MarkerGrowTime);
}

void WeaponBase::AimUpdate(float dt) {
	tempAimTime_ += dt;
	if (holder_->TargetTrans && !isAimingFired_)
		AimTargetPos = isLockAiming ? ComputedAimPoint() : MoveTowards(AimTargetPos, ComputedAimPoint(), aimSpeed * dt);
	if (tempAimTime_ < AimTime || isAimingFired_) return;
	// Set before the attack starts, since EndAttack reads it, and taken back when the holder is
	// busy, so that the next frame tries again.
	isAimingFired_ = true;
	if (!FireAimed()) isAimingFired_ = false;
}
bool WeaponBase::FireAimed() {
	if (holder_->IsAttacking) return false;
	Attack();
	tempColdTime_ = 0;
	return true;
}

/// Places the marker when the holder has moved and turned, and also after the shot: it must not travel with him.
void WeaponBase::OnLateUpdate(float dt) {
	if (!isAiming_ || !targetIndicatorGo) return;
	// Halfway through the aim the marker turns at half of MaxRotateSpeed and its fill has a scale
	// of 0.435; at the end it stands still. An AimTime of 0 counts as done.
	float done = AimTime > 0 ? Clamp01(tempAimTime_ / AimTime) : 1;
	Quat spin = Euler({0, dt * MaxRotateSpeed * (1 - done), 0});
	targetIndicatorGo->SetPose({Flat(AimTargetPos) + Up * MarkerHeight, targetIndicatorGo->Rotation() * spin});
	if (targetIndicatorGo2) targetIndicatorGo2->SetLocalScale(Vec3(FullFill * done));
}

Vec3 WeaponBase::ComputedAimPoint() const {
	if (!holder_->TargetTrans) return AimTargetPos;
	Vec3 here = holder_->object->Position();
	// Measured on the ground: the aim's height would push it further out in every frame.
	float now = FlatDistance(here, AimTargetPos), wanted = Distance(here, holder_->TargetTrans->Position());
	// With the aim at 4 m, the target at 9 m and a frame of 0.02 s, an aimSpeed of 2 brings it to
	// 4.04 m.
	float d = std::abs(now - wanted) < AimSnap ? wanted : MoveTowards(now, wanted, aimSpeed * world->time.delta);
	// AttackMinRange is applied last and wins should it exceed AttackRange.
	return here + holder_->object->Forward() * std::max(AttackMinRange, std::min(d, AttackRange)) + Up * aimHeight;
}

void WeaponBase::HideTarget() {
	// OnDisable calls this whether or not an aim is on; without one of its own the weapon leaves
	// the holder's IsAiming as it is.
	if (!isAiming_) return;
	isAiming_ = isAimingFired_ = false;
	aim_++;
	aimedShots_ = 0;
	if (holder_) holder_->IsAiming = false;
	if (targetIndicatorGo) targetIndicatorGo->SetActive(false);
}
