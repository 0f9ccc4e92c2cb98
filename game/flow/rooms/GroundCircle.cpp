/*
 * Turns the player's body entering and leaving a collider into the events of a ground circle.
 * BaseTrigger's enter and exit set flags, and its update moves the held time up or down by them
 * and fires when it is full. UpgradeTrigger and BaseTriggerNew fire on the entry itself, with
 * nothing to fill.
 */
#include "game/flow/rooms/GroundCircle.h"

#include "engine/physics/Collider.h"
#include "engine/render/MeshShape.h"
#include "game/actors/PlayerBase.h"
#include "game/core/GameApplication.h"
#include "game/core/util/TavroUtils.h"

REGISTER_COMPONENT(BaseTrigger)
REGISTER_COMPONENT(UpgradeTrigger)
REGISTER_COMPONENT(BaseTriggerNew)

static constexpr float RimWobbleTime = 0.5f; // s
static constexpr float RimWobble = 1; // of its size

static bool IsPlayerBody(Collider& other) { return other.GetComponent<PlayerBase>(); }
static void CircleTaptic() { GameApplication::Instance()->TapticImpact(VTApplication::TapticImpactType::Light); }

void BaseTrigger::ShowWithAni() {
	wobble_.Kill(true);
	if (outCircle) wobble_ = world->tweens.ShakeScale(outCircle, RimWobbleTime, Vec3(RimWobble)).Ease(Ease::OutSine);
}
void BaseTrigger::TriggerOffEvent() {
	if (triggered_) TriggerOff();
}

void BaseTrigger::OnTriggerEnter(Collider& other) {
	if (!IsPlayerBody(other)) return;
	inside_ = true;
	SetHeld(0);
	if (!IsInstantTrigger) TavroUtils::SetActive(insideCircle, true);
	CircleTaptic();
	ShowWithAni();
}
void BaseTrigger::OnTriggerExit(Collider& other) {
	if (!IsPlayerBody(other)) return;
	// Comes before the flags are cleared, since it tells the listeners only while triggered_ still
	// stands.
	TriggerOffEvent();
	inside_ = triggered_ = false;
	CircleTaptic();
	ShowWithAni();
}

void BaseTrigger::OnUpdate(float dt) {
	if (!inside_) {
		// Drains as fast as it filled: 0.9 s held are gone 0.9 s after he left. The last step may
		// end below zero, which stops the draining.
		if (triggerTime_ >= 0) SetHeld(triggerTime_ - dt);
		if (triggerTime_ <= 0) TavroUtils::SetActive(insideCircle, false);
		return;
	}
	if (triggered_) return;
	if (!IsInstantTrigger) SetHeld(triggerTime_ + dt);
	if (!IsInstantTrigger && triggerTime_ < needTriggerTime) return;
	Triggered();
	// A looping circle stays untriggered and fills anew from zero; any other rests until he has
	// left.
	triggered_ = inside_ && !canLoopTrigger; // who listens may have locked it
	triggerTime_ = 0;
	CircleTaptic();
}

void BaseTrigger::SetHeld(float seconds) {
	triggerTime_ = seconds;
	if (FillMeshRender) FillMeshRender->fill = needTriggerTime > 0 ? std::clamp(seconds / needTriggerTime, 0.0f, 1.0f) : 0;
}

void BaseTrigger::SetUsable(bool usable) {
	if (triggerCollider) triggerCollider->SetEnabled(usable);
	if (!usable) inside_ = triggered_ = false; // a trigger that is off reports no exit
	TavroUtils::SetActive(outCircle, usable);
	TavroUtils::SetActive(insideCircle, false);
}

void UpgradeTrigger::OnTriggerEnter(Collider& other) {
	if (IsPlayerBody(other)) ShowUpgrade();
}

void BaseTriggerNew::OnTriggerEnter(Collider& other) {
	if (!IsPlayerBody(other)) return;
	triggered_ = true;
	if (b_Haptic) CircleTaptic();
	Triggered();
}
void BaseTriggerNew::OnTriggerExit(Collider& other) {
	// The flag is taken down before the event goes out, and an exit with no entry on record tells
	// nobody.
	if (IsPlayerBody(other) && std::exchange(triggered_, false)) TriggerOff();
}
