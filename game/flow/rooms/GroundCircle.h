#pragma once
#include "engine/core/World.h"

class Collider;
class MeshShape;

/// A circle on the ground that fills while the player stands in it, and fires when it is full.
class BaseTrigger : public Component {
	COMPONENT(BaseTrigger, Component)

public:
	BoundEvent<> Triggered, TriggerOff;
	bool IsInstantTrigger = false; // fires without filling
	float needTriggerTime = 1.5f; // s
	bool canLoopTrigger = false; // fills again and again

	bool IsInTrigger() const { return inside_; }
	bool IsTriggered() const { return triggered_; }
	/// Takes it away, and brings it back.
	void LockTrigger() { SetUsable(false); }
	void UnlockTrigger() { SetUsable(true); }
	/// Its rim wobbles.
	void ShowWithAni();
	/// Tells those who wait for the player to leave, as if he had.
	void TriggerOffEvent();
	OPERATIONS(LockTrigger, UnlockTrigger, ShowWithAni, TriggerOffEvent)

private:
	Ref<MeshShape> FillMeshRender;
	Ref<SceneObject> insideCircle, outCircle;
	Ref<Collider> triggerCollider;
	FIELDS(Triggered, TriggerOff, IsInstantTrigger, needTriggerTime, canLoopTrigger, FillMeshRender, insideCircle, outCircle,
	    triggerCollider)

	void OnCreate() override { SetHeld(0); }
	void OnUpdate(float dt) override;
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerExit(Collider& other) override;
	void OnDisable() override { inside_ = triggered_ = false; }
	void SetHeld(float seconds);
	void SetUsable(bool usable);

	float triggerTime_ = 0; // s
	bool inside_ = false, triggered_ = false;
	TweenRef wobble_;
};

/// Tells the scene when the player walks into it.
class UpgradeTrigger : public Component {
	COMPONENT(UpgradeTrigger, Component)

public:
	BoundEvent<> TriggerEnter;
	FIELDS(TriggerEnter)

	void ShowUpgrade() { TriggerEnter(); }
	void HideUpgrade() {}
	OPERATIONS(ShowUpgrade, HideUpgrade)

private:
	void OnTriggerEnter(Collider& other) override;
};

/// A circle on the ground that fires as soon as the player's body is in its trigger.
class BaseTriggerNew : public Component {
	COMPONENT(BaseTriggerNew, Component)

public:
	bool b_Haptic = true;
	BoundEvent<> Triggered, TriggerOff;
	FIELDS(b_Haptic, Triggered, TriggerOff)

	bool IsInTrigger() const { return triggered_; }
	bool IsTriggered() const { return triggered_; }
	/// Tells those who wait for the player to leave, as if he had.
	void TriggerOffEvent() {
		if (triggered_) TriggerOff();
	}
	OPERATIONS(TriggerOffEvent)

private:
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerExit(Collider& other) override;
	void OnDisable() override { triggered_ = false; }

	bool triggered_ = false;
};
