#pragma once
#include "engine/core/World.h"

/// Sits beside a fighter's animator: the clips of its attacks call these operations, and the weapons listen.
class MeleeAttackAnimationEvent : public Component {
	COMPONENT(MeleeAttackAnimationEvent, Component)

public:
	Event<> mAttackStartEventCalled, mAttackSecondEventCalled, mAttackEndEventCalled, mAttackFinishEventCalled,
	    mJumpAttackEventCalled, mThrowShowEventCalled, mThrowEventCalled, mShootLeftEventCalled, mShootRightEventCalled;

private:
	void AttackStartEvent() { mAttackStartEventCalled(); }
	void AttackSecondEvent() { mAttackSecondEventCalled(); }
	void AttackEndEvent() { mAttackEndEventCalled(); }
	void AttackFinishEvent() { mAttackFinishEventCalled(); }
	void JumpAttackEvent() { mJumpAttackEventCalled(); }
	void ThrowShowEvent() { mThrowShowEventCalled(); }
	void ThrowEvent() { mThrowEventCalled(); }
	void ShootLeft() { mShootLeftEventCalled(); }
	void ShootRight() { mShootRightEventCalled(); }
	OPERATIONS(AttackStartEvent, AttackSecondEvent, AttackEndEvent, AttackFinishEvent, JumpAttackEvent, ThrowShowEvent,
	    ThrowEvent, ShootLeft, ShootRight)
};

/// The same for the three moments of a throw.
class ThrowAttackAnimationEvent : public Component {
	COMPONENT(ThrowAttackAnimationEvent, Component)

public:
	Event<> mAttackStartEventCalled, mAttackThrowEventCalled, mAttackFinishEventCalled;

private:
	void AttackStartEvent() {
		isThrowing_ = true;
		mAttackStartEventCalled();
	}
	void AttackThrowEvent() { mAttackThrowEventCalled(); }
	void AttackFinishEvent() {
		isThrowing_ = false;
		mAttackFinishEventCalled();
	}
	OPERATIONS(AttackStartEvent, AttackThrowEvent, AttackFinishEvent)

	void OnCreate() override;
	/// Cut off halfway through, a throw is over too.
	void OnDisable() override {
		if (isThrowing_) AttackFinishEvent();
	}
	bool isThrowing_ = false;
};

/// Finishes the swing when the animator beside it leaves the attack's state, also halfway through.
class MeleeAttackAnimatorState : public Component {
	COMPONENT(MeleeAttackAnimatorState, Component)

	std::string state = "Strike";
	FIELDS(state)

	void OnCreate() override;
};

/// The relay above a weapon; null, with a message, when its holder has none.
template <class Relay>
Relay* FindRelay(const SceneObject& weapon) {
	auto* relay = weapon.GetInParents<Relay>();
	if (!relay) LogError(std::string("Need Add ") + Relay::StaticType().name + " " + weapon.Path());
	return relay;
}
