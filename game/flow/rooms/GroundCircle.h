#pragma once
#include "engine/core/World.h"

/// A circle on the ground that fires as soon as the player's body is in its trigger.
class BaseTriggerNew : public Component {
	COMPONENT(BaseTriggerNew, Component)

public:
	bool b_Haptic = true;
	BoundEvent<> Triggered, TriggerOff;
	FIELDS(b_Haptic, Triggered, TriggerOff)

	bool IsTriggered() const { return triggered_; }
	void TriggerOffEvent() { TriggerOff(); }
	OPERATIONS(TriggerOffEvent)

private:
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerExit(Collider& other) override;
	void OnDisable() override { triggered_ = false; }

	bool triggered_ = false;
};
