/*
 * Gives two enemies an explosive end. Damage doesn't kill the barrel directly: the first hit
 * lights a fuse, `OnUpdate` burns it down, and `Dead` sets off the blast once. The robot chases
 * until its target is in reach, stands still, and waits for its clip to call `Attack`; a coroutine
 * then fires the weapon and ends the robot's life.
 */
#include "game/enemies/kinds/BombEnemies.h"

#include "engine/anim/Animator.h"
#include "game/actors/PropHolder.h"
#include "game/core/GameApplication.h"
#include "game/enemies/EnemyContainer.h"
#include "game/enemies/PatrolPath.h"
#include "game/weapons/Hits.h"
#include "game/weapons/Weapon.h"

REGISTER_COMPONENT(EnemyBombBarrel)
REGISTER_COMPONENT(EnemyBombRobot)

// ---- The barrel

void EnemyBombBarrel::InitProperty() {
	propHolder = GetComponent<PropHolder>();
	if (!propHolder) propHolder = object->AddComponent<PropHolder>();
	CurrentHp = MaxHp = std::max(1, propHolder->GetPropValueInt(PropType::Hp, HpLevel(), 1));
}
void EnemyBombBarrel::ResetLife() {
	StaticEnemyBase::ResetLife();
	fuse_ = f_DelayTime;
	lit_ = exploded_ = false;
	if (tran_Circle) tran_Circle->SetLocalScale(Vec3(f_Radius));
}

void EnemyBombBarrel::TakeDamage(DamageInfo hit) {
	if (exploded_) return;
	CurrentHp -= hit.dmg;
	// Hits that add up to `MaxHp` burn the whole fuse: with 10 hit points and 0.6 s, a hit of 5
	// takes off 0.3 s. `InitProperty` keeps `MaxHp` at 1 or more, which this division needs.
	fuse_ -= f_DelayTime * float(hit.dmg) / float(MaxHp);
	if (std::exchange(lit_, true)) return;
	if (auto* animator = GetComponent<Animator>()) animator->SetTrigger("t_bomb");
	if (enemyContainer_) enemyContainer_->RemoveEnemy(this);
}
void EnemyBombBarrel::OnUpdate(float dt) {
	StaticEnemyBase::OnUpdate(dt);
	if (lit_ && (fuse_ -= dt) <= 0) Dead({.damageType = DamageType::Explosion});
}

void EnemyBombBarrel::Dead(const DamageInfo& hit) {
	// The flag is set before the blast, so that neither another call nor damage from the blast
	// itself starts a second one. While invincible it stays unset, and `OnUpdate` tries again in
	// the next frame.
	if (IsInvincible || std::exchange(exploded_, true)) return;
	Explosion{.center = object->Position(),
	    .radius = f_Radius,
	    .hit = {.hitBackDistance = propHolder->GetPropValueF(PropType::KnockBack, 1, 0)},
	    .shareOfMaxHp = f_PercentageDamage,
	    .layers = mFromLayerMask,
	    .effect = ps_BombEffect}
	    .GoOff();
	GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Heavy);
	StaticEnemyBase::Dead(hit);
}

// ---- The robot

void EnemyBombRobot::OnUpdateHavingTarget(float dt, float time) {
	ChasingEnemy::OnUpdateHavingTarget(dt, time);
	if (IsControlled || !InReach()) return;
	SwitchTo(EnemyState::Start, true); // a state in which it thinks no more
	if (mAnimator) mAnimator->SetTrigger("Aim");
	StandFast();
}

void EnemyBombRobot::Attack() {
	if (IsActive && !IsControlled) Run(BlowUp());
}
Task EnemyBombRobot::BlowUp() {
	constexpr float LastBreath = 0.02f; // s
	if (auto* weapon = object->GetInChildren<WeaponBase>()) weapon->Attack();
	// A gun takes up to two frames to let go of its shot.
	co_await NextFrame();
	co_await NextFrame();
	co_await Seconds(LastBreath);
	Dead({});
}
