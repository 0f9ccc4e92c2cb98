/*
 * Keeps a weapon's numbers in step with its holder. Events about levels, buffs and run items lead
 * either to a full renewal, delayed so that several changes share one, or to a partial one of
 * range, or of damage, pace and critical hits. Both start from the holder's table, not from the
 * present values, so repeating them does not pile bonuses up. tempLevel_ is -1 until the first
 * full renewal, and the partial ones do nothing before it.
 */
#include "game/weapons/Weapon.h"

#include <algorithm>

#include "engine/anim/Animator.h"
#include "engine/anim/Feedback.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/PropHolder.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/Numbers.h"
#include "game/enemies/EnemyBase.h"
#include "game/flow/rooms/RunCurves.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(Weapon)

static constexpr float SlowestPace = 0.05f; // of the usual one, however many items slow it down

// Without an actor above it the weapon switches itself off and holder_ stays null, which
// UpdateAttributes checks before it reads through propHolder_. A holder with no PropHolder gets
// one here.
void Weapon::OnCreate() {
	holder_ = object->GetInParents<ActorBase>();
	if (!holder_) {
		LogError("Check Weapon!!!!" + object->Name());
		return object->SetActive(false);
	}
	holderAnimator_ = object->Parent() && object != holder_->object ? object->Parent()->GetInParents<Animator>() // not its own
	                                                                : object->GetComponent<Animator>();
	propHolder_ = object->GetInParents<PropHolder>();
	if (!propHolder_) propHolder_ = holder_->object->AddComponent<PropHolder>();
	IsPlayerWeapon = holder_->IsPlayer();
}
void Weapon::SetHolderAnimator(Animator* animator) { holderAnimator_ = animator; }

void Weapon::Trigger(const char* name) {
	if (holderAnimator_) holderAnimator_->SetTrigger(name);
}
void Weapon::PlayAttackFeedback() {
	if (attackFeedback) attackFeedback->Play();
}

void Weapon::OnEnable() {
	EventManager::StartListening(EVENT_LEVELUP_CHECK, this, [this](PropHolder* changed) {
		if (changed == propHolder_) DelayUpdateProperty();
	});
	DelayUpdateProperty(); // it heard nothing while it was off
	if (!IsPlayerWeapon) return;
	EventManager::StartListening(EVENT_BUFF_UPDATE, this, &Weapon::BuffUpdate);
	EventManager::StartListening(EVENT_PLAYER_STAT_UPDATE, this, [this] { StatUpdate(); });
}
void Weapon::OnDisable() {
	EventManager::StopListening(EVENT_LEVELUP_CHECK, this);
	EventManager::StopListening(EVENT_BUFF_UPDATE, this);
	EventManager::StopListening(EVENT_PLAYER_STAT_UPDATE, this);
	// A flag left set would make the DelayUpdateProperty of the next OnEnable return early.
	updateLater_ = false;
	// Flashes and warnings that still hang on it would play again in its holder's next life.
	for (auto* effect : object->GetAllInChildren<PoolAutoRecycle>(true)) world->Destroy(effect->object);
}

void Weapon::DelayUpdateProperty(float delay) {
	// No delay renews at once, even while another renewal waits.
	if (delay <= 0) return UpdateAttributes();
	if (updateLater_ || !IsActive()) return; // one renewal takes up all that changed meanwhile
	updateLater_ = true;
	Run(UpdateRun(delay));
}
Task Weapon::UpdateRun(float delay) {
	co_await Seconds(delay);
	updateLater_ = false;
	UpdateAttributes();
}

float Weapon::Prop(PropType type, float otherwise) const { return propHolder_->GetPropValueF(type, tempLevel_, otherwise); }

void Weapon::UpdateAttributes() {
	if (!holder_) return;
	tempLevel_ = holder_->CurrentLevel();
	ExplosionRadius = Prop(PropType::ExplosionRadius, 0);
	ShotNumber = propHolder_->GetPropValueInt(PropType::ShotNumber, tempLevel_, 1);
	AimTime = Prop(PropType::AimTime, 0);
	AttackRange = Prop(PropType::AttackRange, 1);
	AttackMinRange = Prop(PropType::AttackMinRange, 0);
	DurationTime = Prop(PropType::DurationTime, 0);
	GroundEffectRange = Prop(PropType::GroundEffectRange, 0);
	KnockBack = Prop(PropType::KnockBack, 0);
	SuperKnockBack = Prop(PropType::SuperKnockBack, 0);
	// A 0 in the table means "as the plain value": with a KnockBack of 2 and no SuperKnockBack,
	// the latter becomes 2 as well. Screen shake goes the same way.
	if (SuperKnockBack == 0) SuperKnockBack = KnockBack;
	ScreenShake = Prop(PropType::ScreenShake, 0);
	SuperScreenShake = Prop(PropType::SuperScreenShake, 0);
	if (SuperScreenShake == 0) SuperScreenShake = ScreenShake;
	CriticalRate = Prop(PropType::CriticalRate, 0);
	CriticalDamage = Prop(PropType::CriticalDamage, 0);
	SpreadAngle = Prop(PropType::SpreadAngle, 0);
	AttackSpeed = Prop(PropType::AttackSpeed, 0);
	if (AimTime != 0) IsNeedAim = true;
	if (IsPlayerWeapon) {
		// These come after the plain reads and after tempLevel_ is set: they overwrite range,
		// damage, pace and critical values with the buffed ones, and would return early without a
		// level.
		BuffUpdate(LootObject::BuffShootRange);
		StatUpdate();
	} else {
		UpdateEnemyAttributes();
	}
	isInit_ = true;
}

void Weapon::UpdateEnemyAttributes() {
	int damage = propHolder_->GetPropValueInt(PropType::AttackDamage, holder_->AtkLevel(), 1);
	int explosion = propHolder_->GetPropValueInt(PropType::ExplosionDamage, holder_->AtkLevel(), 0);
	auto* enemy = SceneObject::As<EnemyBase>(holder_.Get());
	bool isBoss = enemy && enemy->IsBoss();
	float factor = RunCurves::AttackFactor(isBoss);
	Damage = CeilMul(factor, damage);
	ExplosionDamage = CeilMul(factor, explosion);
	AttackSpeed *= RunCurves::AttackSpeedFactor(isBoss);
	if (holder_->IsWet) AttackSpeed *= 1 - holder_->WetAttackSpeedReduce;
	// Last, because it divides by the pace that the lines above have just changed.
	UpdateCooldown();
}

static float PaceAt(float attackSpeed) { return std::max(attackSpeed + 1, SlowestPace); }
float Weapon::Pace() const { return PaceAt(AttackSpeed); }
void Weapon::UpdateCooldown() {
	AttackCooldown = Prop(PropType::AttackCooldown, 0.5f) / Pace();
	// Compares the present pace with the table's own: a table bonus of 0.5 raised to 2 gives 3 /
	// 1.5 = 2.
	haste_ = Pace() / PaceAt(Prop(PropType::AttackSpeed, 0));
}
// With a cooldown of 0.5 s, 0.52 s waited and a frame of 0.03 s, the next wait starts at 0.02 s.
// The upper bound keeps a long idle time from counting as more than one frame.
float Weapon::Surplus(float waited, float cooldown) const { return std::clamp(waited - cooldown, 0.0f, world->time.delta); }

void Weapon::BuffUpdate(LootObject buff) {
	if (!IsPlayerWeapon || tempLevel_ < 0) return;
	float ratio = BuffControl::GetBuffRatio(buff);
	if (buff == LootObject::BuffShootRange && TakesRangeBuff()) {
		AttackRange = Prop(PropType::AttackRange, 1) * ratio;
		ExplosionRadius = Prop(PropType::ExplosionRadius, 0) * ratio;
	} else if (buff == LootObject::BuffDamageUp) {
		StatUpdate();
	}
}

void Weapon::StatUpdate() {
	auto* party = PlayerContainer::Instance();
	if (!IsPlayerWeapon || tempLevel_ < 0 || !party) return;
	bool bySlime = SceneObject::As<QuibPlayer>(holder_.Get());
	float ratio = BuffControl::GetBuffRatio(LootObject::BuffDamageUp);
	Damage = party->MasterDamage(float(propHolder_->GetPropValueInt(PropType::AttackDamage, tempLevel_, 1)), ratio, bySlime);
	ExplosionDamage =
	    party->MasterDamage(float(propHolder_->GetPropValueInt(PropType::ExplosionDamage, tempLevel_, 0)), ratio, bySlime);

	AttackSpeed = propHolder_->GetPropValueF(PropType::AttackSpeed, holder_->CurrentLevel(), 0) +
	    TheRun().GetPropBonus(PropType::AttackSpeed);
	UpdateCooldown();

	// Drops what UpdateAttributes read from the table, so a player's weapon without CanCritical
	// ends with zeros.
	CriticalRate = CriticalDamage = 0;
	if (!CanCritical) return;
	CriticalRate = Prop(PropType::CriticalRate, 0) + TheRun().GetPropBonus(PropType::CriticalRate);
	CriticalDamage = std::max(0.0f, Prop(PropType::CriticalDamage, 0) + TheRun().GetPropBonus(PropType::CriticalDamage));
}
