/*
 * Swings a weapon by opening its hit box for a while and hurting what comes into it. An attack
 * runs from Attack through BeginAttack to AttackStartEvent, which opens the box, then to
 * AttackEndEvent, which closes it, and AttackFinishEvent, which frees the holder. In between,
 * contacts reach Touch, which asks VictimOf whom it may hurt and struck_ whether he is due, then
 * calls Strike. One clock, tempColdTime_, serves both as the cooldown and as the limit for attacks
 * that run too long. The moments come either from the holder's clip through a relay or from a task
 * of the weapon's own.
 */
#include "game/weapons/arms/MeleeWeapons.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Trail.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/input/JoystickControl.h"
#include "game/weapons/arms/AttackEvents.h"
#include "game/weapons/shots/BulletBase.h"

using namespace GameConstant;

REGISTER_COMPONENT(MeleeBase)
REGISTER_COMPONENT(MeleeWeaponBase)
REGISTER_COMPONENT(MeleeWeaponSecond)
REGISTER_COMPONENT(MeleeWeaponKeyboard)
REGISTER_COMPONENT(MeleeWeaponNew)
REGISTER_COMPONENT(MeleeWeaponBoomerang)

namespace {
constexpr float SwingGap = 0.1f; // s between the starts of any two enemies' swings; the player's wait for nobody
constexpr float KeyFan = 40; // degrees to each side
constexpr int KeyPierce = 10;

bool IsFighting() { return GameManager::IsPlaying() && !GameManager::IsGamePause(); }

void PlaySwing(Animator* animator, float pace) {
	if (!animator) return;
	animator->SetFloat(AniHashAttackSpeed, pace);
	animator->SetTrigger("MeleeAttack");
}
} // namespace

// ---- What all have in common

void MeleeBase::OnCreate() {
	Weapon::OnCreate();
	auto* body = GetComponent<Body>();
	if (!body) body = object->AddComponent<Body>(); // so that its trigger reports contacts
	body->SetKinematic(true);
	if (mHitBox) mHitBox->SetEnabled(false);
}
void MeleeBase::OnStart() {
	// Closing also takes the clock down from 9999, so the first attack has to wait out its
	// cooldown. An attack already begun is left alone.
	if (!IsAttacking) AttackEndEvent();
}
void MeleeBase::OnDisable() {
	Weapon::OnDisable();
	// Without this the holder would stay marked as attacking after his weapon is gone.
	AttackFinishEvent();
}

void MeleeBase::OnUpdate(float dt) {
	if (!holder_ || !IsFighting()) return;
	// The clock stands still during a pause, and with it the cooldown and the limit for lost
	// clips.
	tempColdTime_ += dt;
	if (IsAutoAttackByWeapon && CheckCanAttack()) Attack();
}

bool MeleeBase::CheckCanAttack() {
	if (IsAttacking || tempColdTime_ < AttackCooldown || !isInit_ || !holder_ || !GameManager::IsPlaying()) return false;
	auto* stick = IsPlayerWeapon ? JoystickControl::Instance() : nullptr;
	if (stick && !stick->IsAttackPress && !stick->IsDrag()) return false; // steering by keys counts as a finger on the screen
	return !holder_->IsCantMove() && holder_->CanFire();
}

// Needs a holder; both Attack methods check for him first.
void MeleeBase::BeginAttack() {
	IsAttacking = holder_->IsAttacking = true;
	PlaySwing(holderAnimator_, Pace());
	EndWindUp();
	windUp_ = ShowEffect(windUpEffect, {object->Position(), object->Rotation()}, object);
}
void MeleeBase::EndWindUp() {
	SceneObject* shown = std::exchange(windUp_, nullptr);
	if (shown && shown->Parent() == object && object->IsActive()) PoolManager::RecycleObj(shown); // else its time was up
}

bool MeleeBase::IsOpen() const { return mHitBox && mHitBox->IsEnabled(); }

// The list of the struck is emptied before the box opens, so whoever was hit by the last swing can
// be hit by this one.
void MeleeBase::AttackStartEvent() {
	if (!holder_) return;
	holder_->IsAttacking = true;
	struck_.Clear();
	tempColdTime_ = 0;
	openedAt_ = world->time.now;
	if (mHitBox) mHitBox->SetEnabled(true);
	if (weaponTrail) weaponTrail->SetEmitting(!holder_->IsReleaseAttacking);
	EndWindUp();
	ShowEffect(swingEffect, {object->Position(), object->Rotation()}, object);
}
// The order matters: TouchAllInBox needs the box still open, since OnTriggerEnter ignores a closed
// one, and struck_ still filled, or those already hit would be hit twice.
void MeleeBase::AttackEndEvent() {
	// A quick swing in a long frame may be over before physics has looked at it.
	if (IsOpen() && IsActive() && world->time.now - openedAt_ < world->time.physicsStep) TouchAllInBox();
	struck_.Clear();
	// The cooldown counts from here, less the time that frames have cost. With a cooldown of 1 s,
	// late_ at 0.03 and no call delay, the next attack is due in 0.97 s. late_ is used up, so a
	// second closing gets nothing from it.
	tempColdTime_ = std::exchange(late_, 0.0f) + (holderAnimator_ ? holderAnimator_->CallDelay() : 0);
	if (mHitBox) mHitBox->SetEnabled(false);
	if (weaponTrail) weaponTrail->SetEmitting(false);
}
void MeleeBase::AttackFinishEvent() {
	IsAttacking = false;
	if (holder_) holder_->IsAttacking = false;
	EndWindUp();
	// Only a box that is still open is closed here; closing again would start the cooldown anew.
	if (IsOpen()) AttackEndEvent();
}

void MeleeBase::OnTriggerEnter(Collider& other) {
	if (holder_ && IsOpen()) Touch(other);
}
// Gathers by a sphere around the box's bounds, then tests each collider exactly. Bounds of 6 by 8
// by 0 m have a diagonal of 10 m, so the sphere's radius is 5 m and takes in every corner.
void MeleeBase::TouchAllInBox() {
	Bounds box = mHitBox->WorldBounds();
	uint32_t layers = world->LayerMeets(mHitBox->object->Layer());
	for (Collider* other : world->Get<Physics>().OverlapSphere(box.Center(), Distance(box.min, box.max) / 2, layers))
		if (other->IsActive() && Overlap(mHitBox->InWorld(), other->InWorld())) OnTriggerEnter(*other);
}

// The side is read from the layer of the collider touched, not of the actor's own object. A
// hypnotized holder can hurt his fellows as well as the player's side, and a hypnotized enemy can
// be hurt by the others.
ActorBase* MeleeBase::VictimOf(const Collider& other) const {
	ActorBase* actor = FindVictim(other);
	if (!actor || actor == holder_) return nullptr;
	bool onPlayersSide = other.object->Layer() == LayerMask_Player;
	if (IsPlayerWeapon || holder_->IsFriend) return onPlayersSide ? nullptr : actor;
	return onPlayersSide || holder_->IsHypnotized || actor->IsHypnotized ? actor : nullptr;
}

DamageInfo MeleeBase::CreateDamageInfo(int damage) const {
	bool release = holder_->IsReleaseAttacking;
	DamageInfo d;
	d.attacker = holder_;
	d.dmg = damage;
	d.hitBackDistance = release ? SuperKnockBack : KnockBack;
	d.screenShake = release ? SuperScreenShake : ScreenShake;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.criticalRate = CriticalRate;
	d.criticalDamage = CriticalDamage;
	d.damageTags = damageTags;
	return d;
}

void MeleeBase::Strike(Collider& other, ActorBase& actor, int damage) {
	// The blow pushes away from the holder's model, not from the weapon, which may be anywhere in
	// its swing.
	SceneObject* from = holderAnimator_ ? holderAnimator_->object : holder_->object;
	DamageInfo d = CreateDamageInfo(damage);
	d.hitPoint = other.ClosestPoint(object->Position());
	d.direction = Normalized(other.object->Position() - from->Position());
	d.damageType = DamageType::Melee;
	d.killSlowMotion = KillSlowMotion;
	ShowEffect(mEffectHitBody, {other.ClosestPoint(mHitBox->WorldBounds().Center()), LookRotation(d.direction)});
	if (hitFeedback) hitFeedback->Play();
	actor.TakeDamage(d);
	Hit(d.hitPoint, from->Forward());
}

// ---- Swings that the clip times

void MeleeWeaponBase::OnCreate() {
	MeleeBase::OnCreate();
	if (holder_) relay_ = FindRelay<MeleeAttackAnimationEvent>(*object);
}
void MeleeWeaponBase::OnEnable() {
	MeleeBase::OnEnable();
	if (relay_) InitEvent(*relay_.Get());
}
void MeleeWeaponBase::OnDisable() {
	MeleeBase::OnDisable();
	if (!relay_) return;
	// Only its own listeners go: other weapons of the model strike on.
	for (auto* event : {&relay_->mAttackStartEventCalled, &relay_->mAttackSecondEventCalled, &relay_->mAttackEndEventCalled,
	         &relay_->mAttackFinishEventCalled, &relay_->mJumpAttackEventCalled})
		event->Remove(this);
}
// The second moment closes this box just as the end does, which leaves the second half of the clip
// to a MeleeWeaponSecond.
void MeleeWeaponBase::InitEvent(MeleeAttackAnimationEvent& relay) {
	relay.mAttackStartEventCalled.Add(this, [this] { AttackStartEvent(); });
	relay.mAttackSecondEventCalled.Add(this, [this] { AttackEndEvent(); });
	relay.mAttackEndEventCalled.Add(this, [this] { AttackEndEvent(); });
	relay.mAttackFinishEventCalled.Add(this, [this] { AttackFinishEvent(); });
}
// Does not call the base: the box opens at the second moment only. Its own IsAttacking stays
// false, and the finish, which clears the holder's mark, is left to the other weapon.
void MeleeWeaponSecond::InitEvent(MeleeAttackAnimationEvent& relay) {
	relay.mAttackSecondEventCalled.Add(this, [this] { AttackStartEvent(); });
	relay.mAttackEndEventCalled.Add(this, [this] { AttackEndEvent(); });
}

void MeleeWeaponBase::OnUpdate(float dt) {
	MeleeBase::OnUpdate(dt);
	if (!IsAttacking || !IsFighting()) return;
	// If the clip is cut off, its finish never arrives, and IsAttacking would block every later
	// attack. The clock was last zeroed at the attack or set as the box opened or closed, so the
	// limit counts from the latest of these.
	if (tempColdTime_ > LostClipTime || holder_->IsCantMove()) CancelAttack();
}

void MeleeWeaponBase::Attack() {
	// Enemies share one key, so one who comes too early returns with his clock untouched and can
	// try again next frame.
	if (!holder_ || (!IsPlayerWeapon && !TavroUtils::CanClick("MeleeAttack", SwingGap))) return;
	late_ = Surplus(tempColdTime_, AttackCooldown);
	tempColdTime_ = 0;
	// The clock has been reset by now: an attempt while he can't move costs a cooldown.
	if (holder_->IsCantMove()) return;
	holder_->NeedAngleCheck = false;
	BeginAttack();
}
void MeleeWeaponBase::CancelAttack() {
	if (!IsAttacking) return;
	// A trigger not yet taken up would otherwise start the swing after it was cancelled.
	if (holderAnimator_) holderAnimator_->ResetTrigger("MeleeAttack");
	AttackFinishEvent();
}
void MeleeWeaponBase::AttackStartEvent() {
	if (!holder_ || holder_->IsCantMove() || !IsActive()) return;
	MeleeBase::AttackStartEvent();
	PlayAttackFeedback();
}

void MeleeWeaponBase::Touch(Collider& other) {
	ActorBase* actor = VictimOf(other);
	// VictimOf also gives null for the holder and his allies, so their colliders end up here too.
	if (!actor) return SwingAtScenery(other, Flat(object->Position()));
	if (struck_.PassOnce(*actor)) Strike(other, *actor, Damage);
}

// ---- The keyboard

void MeleeWeaponKeyboard::OnUpdate(float dt) {
	MeleeWeaponBase::OnUpdate(dt);
	if (!IsOpen() || !IsFighting()) return;
	// Fractions of a key carry over to the next frame. At 180 keys per second and a Haste of 1, a
	// frame of 0.02 s owes 3.6: three fly and 0.6 stays, so the next such frame owes 4.2 and
	// throws four.
	for (owed_ += dt * keysPerSecond * Haste(); owed_ >= 1; owed_ -= 1) ThrowKey();
}
void MeleeWeaponKeyboard::ThrowKey() {
	BulletData d;
	d.damage = world->random.Int(keyBoardDamage.x, keyBoardDamage.y);
	if (auto* party = IsPlayerWeapon ? PlayerContainer::Instance() : nullptr)
		d.damage = rounding_.Up(party->ImpactDamage(d.damage));
	d.startSpeed = world->random.Range(keySpeed.x, keySpeed.y);
	d.PierceTime = KeyPierce;
	d.criticalRate = CriticalRate;
	d.criticalDamage = CriticalDamage;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.damageTags = damageTags;
	// The fan is centred on the holder's rotation, so the weapon's own turning in the swing does
	// not move it.
	Quat way = holder_->MyTrans()->Rotation() * Spread{.error = KeyFan}.Turn(0, world->random);
	BulletBase::Launch(mBulletGo, {object->Position() + Up * keyHeight, way}, IsPlayerWeapon || holder_->IsFriend, d);
}

// ---- Swings that time themselves

void MeleeWeaponNew::OnStart() {
	MeleeBase::OnStart();
	if (holder_ && !BindBoneName.empty()) bone_ = holder_->object->FindDeep(BindBoneName);
}
void MeleeWeaponNew::OnUpdate(float dt) {
	// Comes before the base's update, so that an attack begun there shows its effects where the
	// bone is now.
	if (bone_) object->SetPose({bone_->Position(), bone_->Rotation()});
	MeleeBase::OnUpdate(dt);
	// The clock was zeroed as the box opened, so this counts the time it has been open.
	if (!IsAttacking || !IsOpen() || tempColdTime_ <= LostClipTime) return;
	IsAttacking = false; // one that stays open for long may attack anew
	struck_.Clear();
}

void MeleeWeaponNew::Attack() {
	if (!holder_ || !IsActive()) return;
	late_ = Surplus(tempColdTime_, AttackCooldown);
	tempColdTime_ = 0;
	PlayAttackFeedback();
	BeginAttack();
	PlaySwing(GetComponent<Animator>(), Pace());
	Stop(attack_); // an earlier one would close the box of this one
	attack_ = Run(AttackRun());
}
// Both moments are fixed at the start, so waking late does not push the closing back. Started at
// 10 s with a delay of 0.2 and a length of 1, at a Haste of 1, it closes at 11.2; if it wakes at
// 10.23, it waits 0.97 s more.
Task MeleeWeaponNew::AttackRun() {
	double opens = world->time.now + double(hitBoxOpenDelay / Haste()), closes = opens + double(hitBoxLastTime / Haste());
	if (opens > world->time.now) co_await Seconds(opens - world->time.now);
	AttackStartEvent();
	co_await Seconds(closes - world->time.now);
	// Must precede the finish, whose closing of the box spends late_ on the cooldown.
	late_ += float(world->time.now - closes);
	AttackFinishEvent();
}

void MeleeWeaponNew::OnTriggerStay(Collider& other) {
	if (isContinueHurt && holder_ && IsOpen()) Touch(other);
}
void MeleeWeaponNew::Touch(Collider& other) {
	ActorBase* actor = VictimOf(other);
	if (!actor && isContinueHurt) SwingAtScenery(other, object->Position());
	if (!actor || (!isContinueHurt && struck_.IsLast(*actor))) return;
	// The interval shrinks with Haste: 0.1 s at a Haste of 2 becomes 0.05 s.
	if (struck_.Pass(*actor, world->time.now, isContinueHurt ? continueHurtInterval / Haste() : -1))
		Strike(other, *actor, CeilMul(dmgRatio, Damage));
}
