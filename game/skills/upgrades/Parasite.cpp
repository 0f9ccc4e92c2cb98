/*
 * Hatches walking bombs and steers each one until it blows up. A death and the skill's own timer
 * both end in Hatch, which places one hugger and perhaps a brood after it. From then on the hugger
 * acts alone: OnUpdate picks a target and follows it, and Explosion launches the blast and returns
 * the hugger to the pool. Because huggers are reused, OnEnable clears what the last life left
 * behind.
 */
#include "game/skills/upgrades/Parasite.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/core/util/TavroUtils.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(UpgradeSkillParasite)
REGISTER_COMPONENT(FaceHuggerControl)

static constexpr float LeapDistance = 3.5f; // m
static constexpr float LeapTime = 0.5f; // s

// ---- Hatching

void UpgradeSkillParasite::SkillUpdate(float dt) {
	// The timer runs on below zero while a later condition fails, so a hugger hatches as soon as
	// all of them hold. Only a hatching restarts the interval.
	if ((leftInterval_ -= dt) >= 0 || !HasBranch(ItemEffectType::Parasite_Branch05)) return;
	if (IsPlayerAway() || !CanUseSkill() || !NearestEnemy(SkillData.attackRadius, true)) return;
	leftInterval_ = SkillData.intervalTime;
	Run(Hatch(std::nullopt));
}

Task UpgradeSkillParasite::Hatch(std::optional<Vec3> corpse) {
	HatchOne(corpse);
	// One roll decides on the whole brood. With an extraNumber of 3 and the default gap, the
	// others follow after 0.3, 0.6 and 0.9 s.
	if (!HasBranch(ItemEffectType::Parasite_Branch01) || !world->random.Chance(SkillData.extraRatio)) co_return;
	for (int i = 0; i < SkillData.extraNumber; i++) {
		co_await Seconds(innerInterval);
		HatchOne(corpse);
	}
}

void UpgradeSkillParasite::HatchOne(std::optional<Vec3> corpse) const {
	auto* room = EnemyContainer::Instance();
	SceneObject* body = PlayerContainer::Steered();
	auto* hugger = room && body ? Take<FaceHuggerControl>(huggerFaceGo, room->object) : nullptr;
	if (!hugger) return;
	// Must come after the hugger is taken, since OnEnable sets the ratio back to 0.
	hugger->SetDamageRatio(SkillData.damageRatio, damageTags);
	hugger->SetNavPos(corpse ? *corpse : GetRandomPointOnSemicircle(*body));
}

Vec3 UpgradeSkillParasite::GetRandomPointOnSemicircle(const SceneObject& body) const {
	float distance = world->random.Range(radiusRange.x, radiusRange.y);
	// The turn starts from the body's back: 0 is straight behind, 90 to one side, 180 straight
	// ahead.
	Quat turn = Euler({0, world->random.Range(0, 180), 0});
	return body.Position() + body.Rotation() * turn * -Forward * distance;
}

// ---- A hugger

void FaceHuggerControl::OnCreate() {
	// The agent is added when the template has none, so later code uses it untested. The animator
	// may be missing and is tested before use.
	agent_ = TavroUtils::AddMissingComponent<NavAgent>(*object);
	animator_ = GetComponent<Animator>();
}
void FaceHuggerControl::OnEnable() {
	target_ = nullptr;
	isJump_ = false;
	agent_->speed = normalSpeed;
	SetDamageRatio(0, {});
}

void FaceHuggerControl::SetDamageRatio(float damageRatio, const std::vector<DamageTag>& damageTags) {
	damageRatio_ = damageRatio;
	damageTags_ = damageTags;
}

void FaceHuggerControl::SetNavPos(Vec3 position) {
	object->SetPosition(position);
	agent_->Warp(position);
	ShowEffect(createParticle, {position});
}

void FaceHuggerControl::OnUpdate(float) {
	auto* room = EnemyContainer::Instance();
	// Once an explosion is under way, isJump_ keeps this from steering or starting a second one.
	if (isJump_ || !room || !GameManager::IsRunning()) return;
	// With no enemies left to chase, it blows up on the spot without a leap.
	if (room->IsClear) return void(Run(Explosion(0)));
	// Also drops a target that has changed sides in the meantime.
	if (!target_ || !target_->IsActive || target_->IsFriend)
		target_ = room->GetNearestTarget(object->Position(), AttackRange, {}, true, true);
	agent_->SetStopped(!target_);
	if (!target_) return;
	// Judged on the path from earlier updates, before the new destination is set, because that may
	// leave the path pending. With a stoppingDistance of 1 m the leap starts below 4.5 m.
	bool near =
	    agent_->HasPath() && !agent_->PathPending() && agent_->RemainingDistance() < agent_->stoppingDistance + LeapDistance;
	agent_->SetDestination(target_->object->Position());
	if (!near) return;
	agent_->speed = jumpSpeed;
	if (animator_) animator_->Play("jump");
	Run(Explosion(LeapTime));
}

Task FaceHuggerControl::Explosion(float delay) {
	// Set before the wait, so that OnUpdate can't start another explosion during the leap.
	isJump_ = true;
	co_await Seconds(delay);
	BulletData data;
	data.damageType = DamageType::Explosion;
	data.damageTags = damageTags_;
	if (auto* party = PlayerContainer::Instance(); party && damageRatio_ != 0) {
		data.damage = party->CalculateMasterDmg(damageRatio_);
		data.isMasterDamage = true;
	}
	BulletBase::Launch("Prefabs/Weapon/Bullet/skill_bullet/bullet_facehugger", {object->Position()}, true, data);
	// Comes last, because the launch still needs the hugger's position and tags.
	PoolManager::RecycleObj(object);
}
