// How the player's bodies dash.
#include "engine/anim/Animator.h"
#include "engine/physics/Body.h"
#include "engine/render/Particles.h"
#include "engine/sound/Sound.h"
#include "game/actors/PlayerBase.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"

// Both prefabs may arrive after the body has gone, hence the Ref; until they do the particle and
// sound fields are empty, and DashRun checks them before use.
void PlayerBase::InitDash() {
	ResMgr::InstantiatePrefab("Effect/Prefabs/PlayerDashParticle", object, [self = Ref(this)](SceneObject* made) {
		if (!self || !made) return;
		made->SetLocalPosition(Up * 0.5f);
		self->dashParticle_ = made->GetInChildren<ParticleEffect>();
		self->dashSound_ = made->GetInChildren<AudioSource>();
	});
	ResMgr::InstantiatePrefab("Effect/Prefabs/PlayerDashShield", object, [self = Ref(this)](SceneObject* made) {
		if (!self || !made) return;
		made->SetLocalPosition(Up * 1.5f);
		self->dashShieldParticle_ = made->GetInChildren<ParticleEffect>();
	});
	MaxDashCount = 1;
}

void PlayerBase::OnRun(bool isRun) {
	if (isRun && CanDash()) Dash();
}
bool PlayerBase::CanDash() const {
	if (!IsControl || !mMoveRb || !HaveDashSkill() || IsDashing || IsScaleHide || GameManager::IsStageLoading()) return false;
	// With a MaxDashCount of 2, a second dash is allowed during the cooldown of the first; with 1
	// the player must wait until DashRun clears it.
	return !IsDashCoolDown || currentDashCount < MaxDashCount;
}
float PlayerBase::DashCoolDownTime() const { return dashCoolDown * (1 - GeneDataControl::GetGeneValue(GeneType::DashCoolDown)); }
float PlayerBase::DashWaitLeft() const {
	if (IsDashing) return 1;
	// Falls from 1 to 0 over the cooldown: 0.5 s into one of 2 s it is 0.75.
	return IsDashCoolDown ? 1 - InverseLerp(0, DashCoolDownTime(), float(world->time.now - dashEnd_)) : 0;
}

void PlayerBase::Dash() { world->Run(DashRun(this)); }
void PlayerBase::MoveInDash(Vec3 velocity) { mMoveRb->SetVelocity(velocity); }

// A coroutine of physics steps that holds the body by a Ref, since the body may be destroyed at
// each co_await and must be tested before it is touched again.
Task PlayerBase::DashRun(Ref<PlayerBase> self) {
	// Read once, so that the start and the end of one dash agree on whether items take part.
	bool items = self->DashesWithItems();
	float speed = self->dashSpeedMultiplier * (items ? 1 + TheRun().GetEffectValue(ItemEffectType::StatDashDistance) : 1);
	self->currentDashCount++;
	TheRun().SetWhenConditionState(ConditionType::WhenDash, items);
	self->IsDashing = true;
	if (items && TheRun().HaveEffect(ItemEffectType::EffectDashShield) && self->dashShieldParticle_)
		self->dashShieldParticle_->Play();
	if (self->mAnimator) self->mAnimator->SetTrigger("Dash");
	self->ReadStick(); // it may have been pushed in this very frame
	bool isPushed = self->joystick_ && self->joystick_->mDirection != Vec2(0);
	Vec3 direction = isPushed ? self->StickDirection() : self->object->Forward();
	if (direction != Vec3(0)) self->object->SetRotation(LookRotation(direction));
	self->LastRotate = self->object->LocalRotation();
	if (self->dashParticle_) self->dashParticle_->Play();
	if (self->dashSound_) self->dashSound_->Play();
	// The small tolerance absorbs rounding: steps of 0.02 may sum to a hair under a dashTime of
	// 0.2, which would add an eleventh step.
	for (float elapsed = 0; elapsed < self->dashTime - 1e-4f;) {
		elapsed += self->world->time.physicsStep;
		// A dash without control or during loading runs out its time standing still.
		self->MoveInDash(GameManager::IsStageLoading() || !self->IsControl ? Vec3(0) : direction * speed);
		co_await NextPhysicsStep();
		if (self) continue;
		TheRun().SetWhenConditionState(ConditionType::WhenDash, false); // or a dash's shield would last for ever
		co_return;
	}
	self->MoveInDash(Vec3(0));
	self->IsDashing = false;
	self->IsDashCoolDown = true;
	self->dashEnd_ = self->world->time.now;
	TheRun().SetWhenConditionState(ConditionType::WhenDash, false);
	if (items) TheRun().TriggerCondition(ConditionType::OnDashEnd, 0);
	co_await NextPhysicsStep();
	if (!self) co_return;
	if (self->dashParticle_) self->dashParticle_->Stop();
	co_await Seconds(self->DashCoolDownTime());
	if (!self) co_return;
	self->IsDashCoolDown = false;
	self->currentDashCount = 0;
}
