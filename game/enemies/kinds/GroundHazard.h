#pragma once
#include "engine/core/World.h"

class ActorBase;
class BaseTriggerNew;
class Collider;

/// A patch of ground that takes a share of the hit points of whoever is in its trigger, until its room is cleared.
class GroundSustainedInjury : public Component {
	COMPONENT(GroundSustainedInjury, Component)

public:
	bool b_Trigger = false; // waits for `DoActive`; else it starts by itself
	Optional<BaseTriggerNew> baseTriggerNew; // a circle that may call that; by default one beside it
	bool b_ShowTrigger = false; // that circle is there
	bool Keep = false; // hurts all inside again and again; else each as he enters
	float f_Interval = 0.5f; // s between two such times
	bool b_TimeDown = false; // a phase ends
	float f_ActiveTime = 0.5f; // s until then
	bool b_LoopAnimator = false; // and the next one follows
	float f_WateTime = 0.5f; // real s later
	BoundEvent<> TriggerEvent, StopEvent; // a phase begins, and ends
	float f_PercentageDamage = 0.5f; // of the victim's maximum
	LayerSet mFromLayerMask;
	FIELDS(b_Trigger, baseTriggerNew, b_ShowTrigger, Keep, f_Interval, b_TimeDown, f_ActiveTime, b_LoopAnimator, f_WateTime,
	    TriggerEvent, StopEvent, f_PercentageDamage, mFromLayerMask)

	/// Begins a phase, unless one is running.
	void DoActive();
	/// For good.
	void StopActive();
	OPERATIONS(DoActive, StopActive)
	bool IsHurting() const { return hurting_; }

private:
	void OnCreate() override;
	void OnStart() override;
	void OnDisable() override { hurting_ = false; }
	void OnTriggerEnter(Collider& other) override;
	Task Phases();
	Task HurtOnAndOn();
	void HurtAllInside();
	void Hurt(const Collider& collider);

	TaskHandle phases_;
	bool hurting_ = false, stopped_ = false;
};
