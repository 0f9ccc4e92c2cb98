#pragma once
#include "engine/core/World.h"

/// Sits on the model of a fighter: the clips of its attacks call these operations, and the weapons listen.
class AttackEvents : public Component {
	COMPONENT(AttackEvents, Component)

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
