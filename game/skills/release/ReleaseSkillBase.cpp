/*
 * Runs a charged attack as a small state machine driven by OnUpdate. Charge only marks the attack
 * as held; UpdateCharge fills the charge once the skill neither casts nor cools down, and
 * StopCharge turns a full one into a cast. EndCast closes the cast and starts the next charge if
 * the attack is still held. Derived kinds hook in through ReleaseAttack, UpdateReleaseSkill and
 * ReleaseAttackEnd; their ReleaseAttack calls the base first, since that starts the timers and
 * moves the object to the body.
 */
#include "game/skills/release/ReleaseSkillBase.h"

#include "engine/anim/Feedback.h"
#include "engine/render/Particles.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/data/GameConfig.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/hud/ControlPanel.h"
#include "game/ui/hud/HudUI.h"
#include "game/weapons/Hits.h"
#include "game/weapons/small/SmallWeapons.h"

REGISTER_COMPONENT(ReleaseSkillBase)

static constexpr float ShortestCharge = 0.1f; // s

static bool IsPlayerStanding() {
	auto* party = PlayerContainer::Instance();
	return party && party->ControlledPlayerBase && party->ControlledPlayerBase->IsStanding();
}

// Without a bar, as for the flood, only IsCurrentSkill is set: body_ stays null and no ready
// effect is loaded, so later code tests each of these before use.
void ReleaseSkillBase::InitReleaseSkill(HudUI* hudUI) {
	IsCurrentSkill = true;
	hudUI_ = hudUI;
	if (!hudUI) return;
	hudUI->InitCharge();
	if (SceneObject* root = hudUI->object->Parent()) body_ = root->GetInChildren<PlayerBase>(true);
	// The template may arrive after the skill is gone, hence the test of `self` in the callback.
	ResMgr::InstantiatePrefab("Effect/Prefabs/charge_loop", object, [self = Ref(this)](SceneObject* made) {
		if (self && made) self->chargeReadyLoopEffect_ = made->GetComponent<ParticleEffect>();
	});
}

// A cast cut off here gets no ReleaseAttackEnd. A kind that must undo something in that case does
// it in OnDisable, as ReleaseSkillWithPlayerMelee does.
void ReleaseSkillBase::DestroyReleaseAttack() {
	EndCharge();
	object->SetActive(false);
	world->Destroy(object);
}

void ReleaseSkillBase::OnUpdate(float dt) {
	if (IsCasting && !PlayerContainer::Steered()) EndCast(); // its scene is gone
	if (!GameManager::IsRunning()) return;
	if (IsCurrentSkill && !IsCasting) {
		// The cooldown is set when the cast begins but runs only after it: with workingTime 2 and
		// coolDownTime 3, a new charge starts to fill about 5 s after the release.
		leftCoolDownTime_ -= dt;
		// This can release the attack at once through BecomeReady; the lines below then count this
		// frame as part of the new cast.
		if (IsCharging && !IsCooldown()) UpdateCharge(dt);
	}
	if (!IsCasting) return;
	// The frame in which the time runs out gets no UpdateReleaseSkill any more.
	if ((leftWorkingTime_ -= dt) <= 0) return EndCast();
	if (IsWorking()) UpdateReleaseSkill(dt);
}

// ---- Charging

void ReleaseSkillBase::Charge() { IsCharging = true; }

// Fixes length and speed for the whole charge. With chargeTime 2, a multiplier of 1, a gene value
// of 0.2 and an effect of 0.5, it takes 2 * 0.8 * 0.5 = 0.8 s.
void ReleaseSkillBase::BeginRealCharge() {
	PlayerGameState& run = TheRun();
	isRealCharging_ = true;
	float time = chargeTime * GameConfig::Instance()->releaseChargeTimeMultiplier *
	    (1 - GeneDataControl::GetGeneValue(GeneType::ChargeTimeReduce)) *
	    (1 - run.GetEffectValue(ItemEffectType::StateChargeTime));
	realChargeTime_ = std::max(time, ShortestCharge);
	// The floor comes before this cut, so a consumable can go below it: 0.1 s cut by 0.5 leaves
	// 0.05 s.
	if (run.HaveConsumeEffect(ItemEffectType::StateChargeTime))
		realChargeTime_ *= 1 - run.GetConsumeEffectValue(ItemEffectType::StateChargeTime);
	chargeSpeed_ = 1 + run.GetEffectValue(ItemEffectType::EffectChargeSpeedUp);
	// The head start counts once, even if this charge is thrown away later. A ratio of 0.25 on 0.8
	// s starts at 0.2 s.
	currentChargeTime_ = std::exchange(nextReduceChargeRatio_, 0) * realChargeTime_;
	if (hudUI_) hudUI_->StartCharge();
}

void ReleaseSkillBase::UpdateCharge(float dt) {
	TheRun().SetWhenConditionState(ConditionType::WhenChargeRelease, true); // each frame: a new item resets all such states
	TheRun().SetWhenConditionState(ConditionType::WhenStandChargeRelease, IsPlayerStanding());
	if (!isRealCharging_) BeginRealCharge();
	currentChargeTime_ += dt * chargeSpeed_;
	// The comparison caps the share at 1, and also avoids dividing by zero when a consumable cuts
	// the whole charge time.
	ShowCharge(currentChargeTime_ < realChargeTime_ ? currentChargeTime_ / realChargeTime_ : 1);
	if (chargeReadyLoopEffect_ && PlayerContainer::Steered())
		chargeReadyLoopEffect_->object->SetPose({PlayerContainer::Steered()->Position()});
	if (!IsReadyToRelease && currentChargeTime_ >= realChargeTime_) BecomeReady();
}

// Runs once per charge, as IsReadyToRelease stays set until EndCharge.
void ReleaseSkillBase::BecomeReady() {
	IsReadyToRelease = true;
	if (hudUI_) hudUI_->ChargeFull();
	if (SceneObject* body = PlayerContainer::Steered()) ShowEffect("Effect/Prefabs/charge_ready", {body->Position()}, body);
	if (chargeReadyLoopEffect_) chargeReadyLoopEffect_->Play();
	if (!ReleaseSkillControl::Instance()->CheckAutoRelease()) return;
	// The attack may still be held here. StopCharge clears IsCharging, and EndCast sets it again
	// after the cast, so holding on fires again and again.
	StopCharge();
	TheRun().UseConsumeEffect(ItemEffectType::EffectAutoCharge);
	TheRun().UseConsumeEffect(ItemEffectType::StateChargeTime);
}

void ReleaseSkillBase::ShowCharge(float share) const {
	if (hudUI_) hudUI_->UpdateCharge(share);
	if (auto* panel = ControlPanel::Instance()) panel->UpdateCharge(share);
}

void ReleaseSkillBase::EndCharge() {
	if (!IsCharging) return;
	IsCharging = isRealCharging_ = IsReadyToRelease = false;
	// Both states are taken back here, or the run would go on treating the player as charging.
	if (auto* run = PlayerGameState::Instance()) {
		run->SetWhenConditionState(ConditionType::WhenChargeRelease, false);
		run->SetWhenConditionState(ConditionType::WhenStandChargeRelease, false);
	}
	if (chargeReadyLoopEffect_) chargeReadyLoopEffect_->Clear();
	if (hudUI_) hudUI_->EndCharge();
	ShowCharge(0);
}

void ReleaseSkillBase::StopCharge() {
	// Read before EndCharge, which clears it. The charge is lost even if the release is then
	// refused for want of a body or because the game is not running.
	bool isFull = IsReadyToRelease;
	EndCharge();
	if (!isFull || !PlayerContainer::Steered() || !GameManager::IsRunning()) return;
	TheRun().HaveConsumeEffect(ItemEffectType::Gush) ? ReleaseGush() : ReleaseAttack();
}

// ---- Casting

void ReleaseSkillBase::ReleaseAttack() {
	ReleaseSkillControl::Instance()->RecordSkillRelease(*this);
	// A kept skill is fired through this same method. Without the test it would call
	// ReleaseLastSkill again and never return.
	if (IsCurrentSkill) ReleaseSkillControl::Instance()->ReleaseLastSkill();
	BeginCast();
	FollowBody();
	if (releaseFeedback) releaseFeedback->Play();
}

/// The flood takes the place of what the skill does, which only waits its time.
void ReleaseSkillBase::ReleaseGush() {
	ReleaseSkillControl::Instance()->RecordSkillRelease(*this);
	ReleaseSkillControl::Instance()->ReleaseGush();
	BeginCast();
	// Must follow BeginCast, which clears the flag. From here on IsWorking is false, so neither
	// UpdateReleaseSkill nor ReleaseAttackEnd is called for this cast.
	isGushing_ = true;
	TheRun().UseConsumeEffect(ItemEffectType::Gush);
}

// May come in the middle of a cast, as when a kept skill is fired again: the time then starts
// over, without a ReleaseAttackEnd in between.
void ReleaseSkillBase::BeginCast() {
	IsCasting = true;
	isGushing_ = false;
	leftWorkingTime_ = workingTime;
	leftCoolDownTime_ = coolDownTime;
	if (IsPlayerStanding()) TheRun().TriggerCondition(ConditionType::OnStandReleaseChargeSkill, 0);
	TheRun().TriggerCondition(ConditionType::OnReleaseChargeSkill, 0);
	if (auto* party = PlayerContainer::Instance(); party && party->IsControlled())
		TheRun().TriggerCondition(ConditionType::OnPossessReleaseChargeSkill, 0);
}

void ReleaseSkillBase::EndCast() {
	// Comes before IsCasting is cleared, because IsWorking and some of the kinds' own clean-up
	// still read it.
	if (IsWorking()) ReleaseAttackEnd();
	IsCasting = false;
	if (auto* stick = JoystickControl::Instance(); IsCurrentSkill && stick && stick->IsAttackPress) ReleaseSkillControl::Charge();
}

void ReleaseSkillBase::Prepare(SmallWeaponBase& weapon) const {
	weapon.UseMasterDmg = weapon.IsReleaseWeapon = true;
	weapon.MasterDmgRatio = damageRatio;
}
void ReleaseSkillBase::FollowBody() {
	if (SceneObject* body = PlayerContainer::Steered()) object->SetPosition(body->Position());
}
void ReleaseSkillBase::TakeBodyPose() {
	if (SceneObject* body = PlayerContainer::Steered()) object->SetPose({body->Position(), body->Rotation()});
}
