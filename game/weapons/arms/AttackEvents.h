#pragma once
#include "engine/core/World.h"

/// Sits beside a fighter's animator: the clips of its attacks call these operations, and the weapons listen.
class MeleeAttackAnimationEvent : public Component {
	COMPONENT(MeleeAttackAnimationEvent, Component)

public:
	Event<> AttackStart, AttackSecond, AttackEnd, AttackFinish, JumpAttack, ThrowShow, Throw, LeftShot, RightShot;

private:
	void AttackStartEvent() { AttackStart(); }
	void AttackSecondEvent() { AttackSecond(); }
	void AttackEndEvent() { AttackEnd(); }
	void AttackFinishEvent() { AttackFinish(); }
	void JumpAttackEvent() { JumpAttack(); }
	void ThrowShowEvent() { ThrowShow(); }
	void ThrowEvent() { Throw(); }
	void ShootLeft() { LeftShot(); }
	void ShootRight() { RightShot(); }
	OPERATIONS(AttackStartEvent, AttackSecondEvent, AttackEndEvent, AttackFinishEvent, JumpAttackEvent, ThrowShowEvent,
	    ThrowEvent, ShootLeft, ShootRight)
};

/// The same for the three moments of a throw.
class ThrowAttackAnimationEvent : public Component {
	COMPONENT(ThrowAttackAnimationEvent, Component)

public:
	Event<> AttackStart, AttackThrow, AttackFinish;

private:
	void AttackStartEvent() { AttackStart(); }
	void AttackThrowEvent() { AttackThrow(); }
	void AttackFinishEvent() { AttackFinish(); }
	OPERATIONS(AttackStartEvent, AttackThrowEvent, AttackFinishEvent)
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
