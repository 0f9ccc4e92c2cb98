/*
 * Runs a walking bomb from hatching to blast. While it isn't leaping, OnUpdate keeps a living
 * target, steers the agent to it and, once close, starts the Explosion task, which waits, launches
 * the bullet and gives the object back to the pool. isJump_ ties the two together: set by the
 * task, it silences OnUpdate until OnEnable clears it.
 */
#include "game/skills/upgrades/FaceHuggerControl.h"

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "game/core/GameManager.h"
#include "game/core/PoolManager.h"
#include "game/enemies/EnemyBase.h"
#include "game/enemies/EnemyContainer.h"
#include "game/weapons/shots/BulletBase.h"

REGISTER_COMPONENT(FaceHuggerControl)

static constexpr float LeapDistance = 3.5f; // m
static constexpr float LeapTime = 0.5f; // s

void FaceHuggerControl::OnCreate() {
	agent_ = GetComponent<NavAgent>();
	if (!agent_) agent_ = object->AddComponent<NavAgent>();
	animator_ = GetComponent<Animator>();
}
void FaceHuggerControl::OnEnable() {
	target_ = nullptr;
	isJump_ = false;
	// An earlier leap may have left the agent at jumpSpeed.
	agent_->speed = normalSpeed;
}

void FaceHuggerControl::SetNavPos(Vec3 position) {
	object->SetPosition(position);
	agent_->Warp(position);
	ShowEffect(createParticle, {position});
}

void FaceHuggerControl::OnUpdate(float) {
	auto* room = EnemyContainer::Instance();
	if (isJump_ || !room || GameManager::IsGamePause() || !GameManager::IsPlaying()) return;
	if (room->IsClear) return void(Run(Explosion(0)));
	if (!target_ || !target_->IsActive) target_ = room->GetNearestTarget(object->Position(), AttackRange, {}, true, true);
	agent_->SetStopped(!target_);
	if (!target_) return;
	// Judged on the path of an earlier frame, before the destination is renewed below, so a bomb
	// without a path can't leap yet. With a stoppingDistance of 1 it leaps under 4.5 m.
	bool near =
	    agent_->HasPath() && !agent_->PathPending() && agent_->RemainingDistance() < agent_->stoppingDistance + LeapDistance;
	agent_->SetDestination(target_->object->Position());
	if (!near) return;
	agent_->speed = jumpSpeed;
	if (animator_) animator_->Play("jump");
	Run(Explosion(LeapTime));
}

Task FaceHuggerControl::Explosion(float delay) {
	isJump_ = true;
	co_await Seconds(delay);
	BulletBase::Launch("Prefabs/Weapon/Bullet/skill_bullet/bullet_facehugger", {object->Position()}, true,
	    {.damageType = DamageType::Explosion});
	PoolManager::RecycleObj(object);
}
