/*
 * Reports the end of a throw or a swing when the animator leaves its state, so listeners hear of
 * it even if the clip was cut off before its own finish event.
 */
#include "game/weapons/arms/AttackEvents.h"

#include "engine/anim/Animator.h"

REGISTER_COMPONENT(MeleeAttackAnimationEvent)
REGISTER_COMPONENT(ThrowAttackAnimationEvent)
REGISTER_COMPONENT(MeleeAttackAnimatorState)

void ThrowAttackAnimationEvent::OnCreate() {
	if (auto* animator = GetComponent<Animator>())
		animator->onStateExit.Add(this, [this](AnimId left) {
			// A throw that has already reported its end is not reported twice.
			if (isThrowing_ && left == AnimId("Shoot")) AttackFinishEvent();
		});
}

void MeleeAttackAnimatorState::OnCreate() {
	auto* animator = GetComponent<Animator>();
	if (!animator) return;
	animator->onStateExit.Add(this, [this, watched = AnimId(state)](AnimId left) {
		if (left != watched) return;
		if (auto* relay = GetComponent<MeleeAttackAnimationEvent>()) relay->mAttackFinishEventCalled();
	});
}
