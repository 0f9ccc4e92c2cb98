/*
 * Carries a status effect on an enemy from its start to its return to the pool. InitDebuff resets
 * the state and picks the boss or normal duration, ApplyDebuff adds stacks and renews the time,
 * and UpdateDebuff counts down and sets off the triggers. The kinds hook into apply, remove and
 * trigger to stun, burn, freeze, slow, poison or hypnotize, and call the base first so that its
 * particles and flags are kept up. RemoveDebuff undoes what is active before it lets go of the
 * holder.
 */
#include "game/skills/debuffs/Debuff.h"

#include <algorithm>
#include <cmath>

#include "game/actors/PlayerContainer.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/MovableEnemyBase.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/debuffs/DebuffHolder.h"

REGISTER_COMPONENT(Debuff)
REGISTER_COMPONENT(DebuffThunder)
REGISTER_COMPONENT(DebuffFire)
REGISTER_COMPONENT(DebuffIce)
REGISTER_COMPONENT(DebuffWater)
REGISTER_COMPONENT(DebuffToxin)
REGISTER_COMPONENT(DebuffHypnotized)
REGISTER_COMPONENT(DebuffChainPlague)

using State = EnemyBase::EnemyState;

// ---- What all share

MovableEnemyBase* Debuff::Enemy() const { return holder_ ? holder_->Enemy() : nullptr; }
bool Debuff::IsOnBoss() const { return Enemy() && Enemy()->IsBoss(); }

int Debuff::CalculateMaxStack() const {
	return isStackable ? defaultMaxStack + int(PlayerGameState::Instance()->GetEffectValue(ItemEffectType::DebuffMaxStackModify))
	                   : 1;
}

void Debuff::InitDebuff(DebuffHolder& holder) {
	holder_ = &holder;
	leftDuration = fullDuration_ = IsOnBoss() ? bossDuration : duration;
	// With 0 here a triggering effect acts on its first update instead of waiting out an interval.
	leftInterval_ = 0;
	currentStackCount = 0;
	IsTriggered = false;
}
void Debuff::ApplyDebuff() {
	// The effect on the enemy starts with the first stack alone. Later calls add a stack up to the
	// limit, and at the limit they just renew the time.
	if (currentStackCount == 0) OnDebuffApply();
	if (currentStackCount < CalculateMaxStack()) currentStackCount++;
	leftDuration = fullDuration_;
}

void Debuff::UpdateDebuff(float dt) {
	// A duration of 0 skips the countdown and lasts until it is taken off. After RemoveDebuff the
	// object is back in the pool, so nothing below may run.
	if (leftDuration > 0 && (leftDuration -= dt) <= 0) return RemoveDebuff();
	// The interval stands still while a trigger is active: an interval of 1 s and a trigger of 0.5
	// s give a start about every 1.5 s. A negative interval fails the check from the second time
	// on, so the effect acts once.
	if (isTrigger && !IsTriggered && leftInterval_ >= 0 && (leftInterval_ -= dt) <= 0) {
		leftInterval_ = IsOnBoss() ? bossInterval : interval;
		OnDebuffTriggerOn();
		// The hit may have taken this effect off, and RemoveDebuff has then already ended the
		// trigger.
		if (!isContinuousTrigger && IsTriggered) OnDebuffTriggerOff();
	}
	if (IsTriggered && (leftTriggerDuration_ -= dt) <= 0) OnDebuffTriggerOff();
}

void Debuff::RemoveDebuff() {
	if (!holder_) return;
	DebuffHolder* holder = holder_;
	// The hooks reach the enemy through holder_, so they must run before it is cleared. Once it is
	// null, a second call returns at the top and can't recycle the object twice.
	if (IsTriggered) OnDebuffTriggerOff();
	OnDebuffRemove();
	holder_ = nullptr;
	holder->RemoveDebuffFromHolder(this);
	PoolManager::RecycleObj(object);
}

static Ref<SceneObject> ShowParticle(const std::string& path, SceneObject* under) {
	SceneObject* made = path.empty() ? nullptr : PoolManager::CreatePool(path, under);
	if (made) made->SetLocalPlace(Vec3(0), NoRotation, Vec3(1));
	return made;
}
static void PutAway(Ref<SceneObject>& particle) {
	if (particle) PoolManager::RecycleObj(particle);
	particle = nullptr;
}
void Debuff::OnDebuffTriggerOn() {
	IsTriggered = true;
	leftTriggerDuration_ = IsOnBoss() ? bossTriggerDuration : triggerDuration;
	if (!triggerParticle_) triggerParticle_ = ShowParticle(triggerParticlePrefab, object);
}
void Debuff::OnDebuffTriggerOff() {
	IsTriggered = false;
	PutAway(triggerParticle_);
}
void Debuff::OnDebuffApply() { buffParticle_ = ShowParticle(buffParticlePrefab, object); }
void Debuff::OnDebuffRemove() { PutAway(buffParticle_); }

void Debuff::HitEnemy(int damage, DamageType type, ItemTag element) {
	DamageInfo hit;
	hit.dmg = damage;
	hit.damageType = type;
	hit.damageTags = {{element, 0}, {ItemTag::Dot, 0}};
	if (Enemy()) Enemy()->TakeDamage(hit); // it may be the last one
}

// ---- The kinds

void DebuffThunder::OnDebuffTriggerOn() {
	Debuff::OnDebuffTriggerOn();
	if (Enemy()) Enemy()->Stun(triggerDuration);
}
void DebuffThunder::OnDebuffTriggerOff() {
	Debuff::OnDebuffTriggerOff();
	if (Enemy()) Enemy()->EndState(State::Stun);
}

int DebuffFire::TickDamage() const {
	auto* party = PlayerContainer::Instance();
	return party ? party->CalculateMasterDmg(IsOnBoss() ? bossDmgRate : dmgRate) : 0;
}
void DebuffFire::OnDebuffTriggerOn() {
	Debuff::OnDebuffTriggerOn();
	HitEnemy(TickDamage() * currentStackCount, DamageType::Fire, ItemTag::Fire);
}
int DebuffFire::GetLeftTriggerDamage() {
	// Counts whole intervals: 2.5 s left at an interval of 1 s make two ticks. The check also
	// keeps the division from an interval of 0.
	return interval > 0 ? TickDamage() * std::max(0, int(std::floor(leftDuration / interval))) : 0;
}

void DebuffIce::OnDebuffApply() {
	Debuff::OnDebuffApply();
	if (Enemy()) Enemy()->Freeze();
	if (hoarFrostGo) hoarFrostGo->SetActive(PlayerGameState::Instance()->HaveEffect(ItemEffectType::Hoarfrost));
}
void DebuffIce::OnDebuffRemove() {
	Debuff::OnDebuffRemove();
	if (Enemy()) Enemy()->EndState(State::Freeze);
}

void DebuffWater::OnDebuffApply() {
	Debuff::OnDebuffApply();
	if (!Enemy()) return;
	if (IsOnBoss())
		Enemy()->OnEnterWet(bossWaterSpeedReduce, bossWaterAttackSpeedSlow);
	else
		Enemy()->OnEnterWet(waterSpeedReduce, waterAttackSpeedSlow);
}
void DebuffWater::OnDebuffRemove() {
	Debuff::OnDebuffRemove();
	if (Enemy()) Enemy()->OnLeaveWet();
}

void DebuffToxin::OnDebuffTriggerOn() {
	Debuff::OnDebuffTriggerOn();
	if (!Enemy()) return;
	int damage = CeilMul((IsOnBoss() ? maxBossHpRatio : maxHpRatio) * float(currentStackCount), Enemy()->MaxHp);
	// The cap holds for the whole tick, not for each stack: at a ratio of 0.03, three stacks on
	// 20000 hit points come to about 1800 and are cut to 999.
	HitEnemy(std::min(damage, maxHp), DamageType::Poison, ItemTag::Toxin);
}

void DebuffHypnotized::OnDebuffApply() {
	Debuff::OnDebuffApply();
	if (Enemy()) Enemy()->OnEnterHypnotized();
}
void DebuffHypnotized::OnDebuffRemove() {
	Debuff::OnDebuffRemove();
	if (Enemy()) Enemy()->OnLeaveHypnotized();
}

void DebuffChainPlague::InitDebuff(DebuffHolder& holder) {
	Debuff::InitDebuff(holder);
	// Both are set, since ApplyDebuff resets the time left to the full one: with 1.2 s of toxin
	// left, the plague gets 1.2 s too. Without a toxin its own duration stays.
	if (Debuff* toxin = holder.Find(DebuffType::Toxin)) leftDuration = fullDuration_ = toxin->leftDuration;
	Enemy()->ShowDamage("", EnemyBase::PlagueChannel); // the channel's icon alone
}
void DebuffChainPlague::OnDebuffTriggerOn() {
	Debuff::OnDebuffTriggerOn();
	auto* room = EnemyContainer::Instance();
	EnemyBase* next = room && Enemy() ? room->GetRandomTargetInRange(Enemy()->object->Position(), plagueRadius) : nullptr;
	if (!next || !next->debuffHolder) return;
	// The toxin goes first, because the new plague takes its duration from the toxin that it finds
	// on the holder.
	next->debuffHolder->AddDebuffByItemTag(ItemTag::Toxin, 1);
	next->debuffHolder->AddDebuff(DebuffType::ChainPlague, 1);
}
