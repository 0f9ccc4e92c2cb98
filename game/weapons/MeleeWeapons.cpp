/*
 * Runs melee attacks from the decision to swing up to the damage of each contact. A swing marks
 * the weapon and its holder as attacking, opens a trigger hit box for a while, and lets contacts
 * with that box become blows through one shared routine. Clip-timed weapons open and close the box
 * from animation events, self-timed ones from a task. One clock, `tempColdTime_`, serves both as
 * cooldown and as timeout of a swing, so every step that zeroes it affects both.
 */
#include "game/weapons/MeleeWeapons.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Trail.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/GameManager.h"
#include "game/core/Numbers.h"
#include "game/core/PoolManager.h"
#include "game/core/TavroUtils.h"
#include "game/effects/Building.h"
#include "game/enemies/EnemyContainer.h"
#include "game/input/JoystickControl.h"
#include "game/weapons/AttackEvents.h"
#include "game/weapons/BulletBase.h"

using namespace GameConstant;

REGISTER_COMPONENT(MeleeBase)
REGISTER_COMPONENT(MeleeWeaponBase)
REGISTER_COMPONENT(MeleeWeaponSecond)
REGISTER_COMPONENT(MeleeWeaponKeyboard)
REGISTER_COMPONENT(MeleeWeaponNew)
REGISTER_COMPONENT(MeleeWeaponBoomerang)

static constexpr float LostSwingTime = 3; // s after which a swing that never ended counts as over

// ---- What all have in common

void MeleeBase::OnCreate() {
	Weapon::OnCreate();
	auto* body = GetComponent<Body>();
	if (!body) body = object->AddComponent<Body>(); // so that its trigger reports contacts
	body->SetKinematic(true);
}
void MeleeBase::OnStart() {
	// The box starts closed, whatever state the template left it in. Closing also zeroes the
	// cooldown clock.
	Weapon::OnStart();
	CloseHitBox();
}
// A weapon may go away in mid-swing, so it hands the holder's flags back here; otherwise the
// holder would still count as attacking.
void MeleeBase::OnDisable() {
	Weapon::OnDisable();
	if (holder_) holder_->IsReleaseAttacking = false;
	FinishAttack();
}

// The stick matters for player weapons only, and either a press or a drag will do. Where there is
// no stick, input doesn't hold the weapon back.
bool MeleeBase::CheckCanAttack() {
	if (!GameManager::IsPlaying() || !isInit_ || !holder_ || IsAttacking || holder_->IsCantMove()) return false;
	if (auto* stick = IsPlayerWeapon ? JoystickControl::Instance() : nullptr; stick && !stick->IsAttackPress && !stick->IsDrag())
		return false;
	return tempColdTime_ >= AttackCooldown && holder_->CanFire();
}

// Starts the swing but leaves the hit box closed; the clip's events or `AttackRun` open it later.
// The holder must be set. The clock is zeroed even when a holder who can't move makes this return
// false, so the next try waits a full cooldown.
bool MeleeBase::BeginAttack() {
	tempColdTime_ = 0;
	if (holder_->IsCantMove()) return false;
	IsAttacking = holder_->IsAttacking = true;
	holder_->NeedAngleCheck = false;
	if (holderAnimator_) {
		// `AttackSpeed` is an addition to normal speed: 0.5 plays the swing at 1.5.
		holderAnimator_->SetFloat(AniHashAttackSpeed, AttackSpeed + 1);
		holderAnimator_->SetTrigger("MeleeAttack");
	}
	return true;
}

// Forgets whom the last opening struck, so the same actor can be hit again. A holder who was
// stopped between the start of the swing and this moment gets no open box.
void MeleeBase::OpenHitBox() {
	if (!holder_ || holder_->IsCantMove()) return;
	holder_->IsAttacking = true;
	struck_.clear();
	tempColdTime_ = 0;
	if (mHitBox) mHitBox->SetEnabled(true);
	if (weaponTrail) weaponTrail->SetEmitting(!holder_->IsReleaseAttacking);
}
void MeleeBase::CloseHitBox() {
	struck_.clear();
	tempColdTime_ = 0;
	if (mHitBox) mHitBox->SetEnabled(false);
	if (weaponTrail) weaponTrail->SetEmitting(false);
}
void MeleeBase::FinishAttack() {
	IsAttacking = false;
	if (holder_) holder_->IsAttacking = false;
	// Closing zeroes the clock, so it is done only if the box is still open. When an event closed
	// it earlier, the cooldown keeps counting from that moment instead of starting over.
	if (mHitBox && mHitBox->IsEnabled()) CloseHitBox();
}
void MeleeBase::CancelAttack() {
	if (!IsAttacking) return;
	// A trigger that the animator hasn't used yet would otherwise start the swing after it was
	// called off.
	if (holderAnimator_) holderAnimator_->ResetTrigger("MeleeAttack");
	FinishAttack();
}

void MeleeBase::OnUpdate(float dt) {
	if (GameManager::IsGamePause() || !GameManager::IsPlaying() || !holder_) return;
	tempColdTime_ += dt;
	if (IsAutoAttackByWeapon && CheckCanAttack()) Attack();
	// A swing is ended from here if its holder can't move any more, or if its end never arrives,
	// as when a clip is cut off before its last event. The timeout counts from the latest opening
	// or closing, not from the start of the swing.
	if (!IsAttacking) return;
	if (holder_->IsCantMove())
		CancelAttack();
	else if (tempColdTime_ > LostSwingTime)
		FinishAttack();
}

// Callers check `holder_` first, as it is read here. An ordinary enemy's swing passes through
// other ordinary enemies but strikes a hypnotized one; a hypnotized holder strikes both kinds.
bool MeleeBase::IsVictim(const Collider& other) const {
	int layer = other.object->Layer();
	bool enemy = layer == LayerMask_Enemy || layer == LayerMask_HypnotizedEnemy;
	if (IsPlayerWeapon || holder_->IsFriend) return enemy;
	if (layer == LayerMask_Player) return true;
	auto* struck = enemy ? other.object->GetInParents<ActorBase>() : nullptr;
	return enemy && (holder_->IsHypnotized || (struck && struck->IsHypnotized));
}

void MeleeBase::OnTriggerEnter(Collider& other) {
	if (!holder_ || !mHitBox || !mHitBox->IsEnabled()) return;
	if (!IsVictim(other)) return Break(other);
	ActorBase* actor = FindReceiver(other);
	// Actors are remembered by id, not by collider: a body with three colliders takes one blow per
	// opening.
	if (!actor || actor == holder_ || std::find(struck_.begin(), struck_.end(), actor->Id()) != struck_.end()) return;
	struck_.push_back(actor->Id());
	Strike(other, *actor);
}

void MeleeBase::Strike(Collider& other, ActorBase& actor) {
	// The push is measured from the holder's model, not from the weapon, whose place changes
	// during the swing.
	SceneObject* from = holderAnimator_ ? holderAnimator_->object : holder_->object;
	bool release = holder_->IsReleaseAttacking;
	DamageInfo d;
	d.attacker = holder_;
	d.dmg = CeilMul(dmgRatio, Damage);
	d.hitPoint = other.ClosestPoint(object->Position());
	d.direction = Normalized(other.object->Position() - from->Position());
	d.hitBackDistance = release ? SuperKnockBack : KnockBack;
	d.damageType = DamageType::Melee;
	d.screenShake = release ? SuperScreenShake : ScreenShake;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.killSlowMotion = KillSlowMotion;
	d.criticalRate = CriticalRate;
	d.criticalDamage = CriticalDamage;
	d.damageTags = damageTags;
	Vec3 forward = from->Forward();
	if (hitFeedback) hitFeedback->Play();
	if (!mEffectHitBody.empty())
		PoolManager::CreatePoolAsync(mEffectHitBody, nullptr, [d](SceneObject* effect) {
			// The effect may arrive after this call has returned, so the callback keeps its own
			// copy of the hit.
			effect->SetPose({d.hitPoint, LookRotation(d.direction)});
		});
	actor.TakeDamage(d);
	Hit(d.hitPoint, forward);
}

void MeleeBase::Break(Collider& other) {
	// Whatever `IsVictim` turns down ends up here, spared actors included, so the layer is checked
	// first.
	if (other.object->Layer() != LayerMask_Breakable) return;
	if (auto* building = other.object->GetInParents<Building>()) building->ChangeToPartBuilding();
}

// ---- Swings that the clip times

void MeleeWeaponBase::OnCreate() {
	MeleeBase::OnCreate();
	events_ = object->GetInParents<MeleeAttackAnimationEvent>();
	if (!events_) LogError(object->Path() + ": Need Add MeleeAttackAnimationEvent");
}
void MeleeWeaponBase::OnEnable() {
	// Listeners are added at each enabling and removed at each disabling. Without that pairing a
	// weapon switched off and on would react twice to one event.
	MeleeBase::OnEnable();
	if (events_) InitEvent(*events_);
}
void MeleeWeaponBase::OnDisable() {
	MeleeBase::OnDisable();
	if (!events_) return; // only its own listeners go: other weapons of the model strike on
	for (auto* event : {&events_->AttackStart, &events_->AttackSecond, &events_->AttackEnd, &events_->AttackFinish})
		event->Remove(this);
}
void MeleeWeaponBase::InitEvent(MeleeAttackAnimationEvent& events) {
	events.AttackStart.Add(this, [this] {
		OpenHitBox();
		if (attackFeedback) attackFeedback->Play();
	});
	events.AttackSecond.Add(this, [this] { CloseHitBox(); });
	events.AttackEnd.Add(this, [this] { CloseHitBox(); });
	events.AttackFinish.Add(this, [this] { FinishAttack(); });
}
void MeleeWeaponBase::Attack() {
	// The key names the holder, not the weapon: several melee weapons on one body start a single
	// swing between them within 0.1 s.
	if (TavroUtils::CanClick("MeleeAttack" + std::to_string(holder_->Id()), 0.1f)) BeginAttack();
}

// Opens on the event at which `MeleeWeaponBase` closes, so two weapons on one clip can strike one
// after the other.
void MeleeWeaponSecond::InitEvent(MeleeAttackAnimationEvent& events) {
	events.AttackSecond.Add(this, [this] { OpenHitBox(); });
	events.AttackEnd.Add(this, [this] { CloseHitBox(); });
}

void MeleeWeaponKeyboard::OnUpdate(float dt) {
	MeleeWeaponBase::OnUpdate(dt);
	if (GameManager::IsGamePause() || !GameManager::IsPlaying() || !mHitBox || !mHitBox->IsEnabled()) return;
	// Carries fractions of a key over to the next frame: at 20 keys per second, a frame of 0.12 s
	// owes 2.4, throws two and keeps 0.4.
	for (owed_ += dt * keysPerSecond; owed_ >= 1; owed_ -= 1) ThrowKey();
}
void MeleeWeaponKeyboard::ThrowKey() {
	auto* room = EnemyContainer::Instance();
	auto* party = PlayerContainer::Instance();
	// Keys hang under the room, not under the weapon, so the swing doesn't drag them along.
	SceneObject* made = room ? PoolManager::CreatePool(mBulletGo, room->object) : nullptr;
	auto* key = made ? made->GetInChildren<BulletBase>(true) : nullptr;
	if (!key) return;
	// The pose comes before `InitBullet`, which takes the flight direction from it: up to 40
	// degrees to either side of the holder's facing.
	made->SetPose({object->Position(), holder_->object->Rotation() * Euler({0, world->random.Range(-40, 40), 0})});
	float bonus = party && party->MasterPlayer ? party->MasterPlayer->DamageBonus : 0;
	BulletData d;
	d.attacker = holder_;
	d.damage = CeilMul(1 + bonus, world->random.Int(keyBoardDamage.x, keyBoardDamage.y));
	d.startSpeed = world->random.Range(keySpeed.x, keySpeed.y);
	d.PierceTime = 10;
	d.criticalRate = CriticalRate;
	d.criticalDamage = CriticalDamage;
	d.isReleaseWeapon = IsReleaseWeapon;
	d.damageTags = damageTags;
	key->InitBullet(IsPlayerWeapon, made->Forward(), d);
}

// ---- Swings that time themselves

void MeleeWeaponNew::OnStart() {
	MeleeBase::OnStart();
	if (holder_ && !BindBoneName.empty()) bone_ = holder_->object->FindDeep(BindBoneName);
	weaponAnimator_ = GetComponent<Animator>();
}
void MeleeWeaponNew::OnUpdate(float dt) {
	MeleeBase::OnUpdate(dt);
	// Follows the bone even while the game is paused or no swing runs, since the base's early
	// returns don't end this method.
	if (bone_) object->SetPose({bone_->Position(), bone_->Rotation()});
}
void MeleeWeaponNew::Attack() {
	if (!BeginAttack()) return;
	if (attackFeedback) attackFeedback->Play();
	if (weaponAnimator_) {
		weaponAnimator_->SetFloat(AniHashAttackSpeed, AttackSpeed + 1);
		weaponAnimator_->SetTrigger("MeleeAttack");
	}
	Run(AttackRun());
}
// With a delay of 0.2 and a last time of 0.3, the box is open from 0.2 to 0.5 s after the attack
// began.
Task MeleeWeaponNew::AttackRun() {
	if (hitBoxOpenDelay > 0) co_await Seconds(hitBoxOpenDelay);
	OpenHitBox();
	co_await Seconds(hitBoxLastTime);
	FinishAttack();
}
// Touching A, B and then A again lands three blows, while touching A twice in a row lands one.
void MeleeWeaponNew::OnTriggerEnter(Collider& other) {
	if (isContinueHurt || !holder_ || !mHitBox || !mHitBox->IsEnabled() || !IsVictim(other)) return;
	ActorBase* actor = FindReceiver(other);
	if (!actor || actor == holder_ || (!struck_.empty() && struck_.back() == actor->Id())) return;
	struck_ = {actor->Id()}; // only the one struck last is passed over
	Strike(other, *actor);
}
void MeleeWeaponNew::OnTriggerStay(Collider& other) {
	if (!isContinueHurt || !holder_ || !mHitBox || !mHitBox->IsEnabled()) return;
	if (!IsVictim(other)) return Break(other);
	ActorBase* actor = FindReceiver(other);
	// `Pass` stands last because it records the actor as struck, which may happen only if the blow
	// follows. `OpenHitBox` doesn't clear this gate, so the interval also holds from one swing to
	// the next.
	if (actor && actor != holder_ && gate_.Pass(*actor, world->time.now, continueHurtInterval)) Strike(other, *actor);
}
