/*
 * Takes a share of maximum hit points from actors on a patch of ground, driven by one task that
 * runs phase after phase. The task raises a shared flag for the length of a phase; meanwhile
 * damage comes either from repeated overlap queries or from collider enter events, depending on
 * Keep. Stopping is final: it cancels the task, and the stopped flag bars both a restart and
 * further damage.
 */
#include "game/enemies/kinds/GroundHazard.h"

#include "engine/core/ScratchList.h"
#include "engine/physics/Physics.h"
#include "game/actors/ActorBase.h"
#include "game/effects/AttackMark.h"
#include "game/flow/rooms/GroundCircle.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/weapons/Hits.h"

REGISTER_COMPONENT(GroundSustainedInjury)

void GroundSustainedInjury::OnCreate() {
	if (!baseTriggerNew && object->Parent()) baseTriggerNew = object->Parent()->GetInChildren<BaseTriggerNew>(true);
	if (!baseTriggerNew) return LogTrace(object->Path() + ": 未找到Trigger"); // no fault: most need none
	baseTriggerNew->object->SetActive(b_ShowTrigger);
}
void GroundSustainedInjury::OnStart() {
	if (auto* room = object->GetInParents<LevelPart>()) room->ED_GroundInjuryStop.Add(this, [this] { StopActive(); });
	if (!b_Trigger) DoActive();
}

void GroundSustainedInjury::DoActive() {
	if (!stopped_ && !world->tasks.IsRunning(phases_)) phases_ = Run(Phases());
}
void GroundSustainedInjury::StopActive() {
	if (std::exchange(stopped_, true)) return;
	// Cancelling cuts Phases off at whatever it awaits, so its own closing steps don't run; the
	// flag and StopEvent are dealt with here instead.
	Stop(phases_);
	hurting_ = false;
	StopEvent();
	// No more warnings of what never comes.
	if (baseTriggerNew) baseTriggerNew->object->SetActive(false);
	if (SceneObject* hazard = object->Parent())
		for (SceneObject* beside : hazard->Children())
			if (beside->GetComponent<AttackMark>()) beside->SetActive(false);
}

Task GroundSustainedInjury::Phases() {
	while (true) {
		hurting_ = true;
		TriggerEvent();
		if (Keep)
			co_await HurtOnAndOn();
		else if (b_TimeDown)
			co_await RealSeconds(f_ActiveTime);
		else
			co_await Until([] { return false; });
		hurting_ = false;
		StopEvent();
		// With b_Trigger and no Keep, one phase is all that a DoActive gets, even when looping is
		// set.
		if (!b_LoopAnimator || (b_Trigger && !Keep)) break;
		co_await RealSeconds(f_WateTime);
	}
}
Task GroundSustainedInjury::HurtOnAndOn() {
	co_await NextPhysicsStep(); // none comes in a pause
	for (int times = 1;; times++) {
		HurtAllInside();
		// Rounds are counted instead of summing up time: with f_Interval 0.5 and f_ActiveTime 2 it
		// hurts at 0, 0.5, 1 and 1.5 s and ends there, as 4 * 0.5 reaches 2. The small margin
		// absorbs float rounding.
		if (b_TimeDown && float(times) * f_Interval >= f_ActiveTime - 1e-4f) break;
		co_await Seconds(f_Interval);
	}
}

void GroundSustainedInjury::HurtAllInside() {
	auto* area = GetComponent<Collider>();
	if (!area) return;
	Bounds box = area->WorldBounds();
	ScratchList<Collider*> near(*world);
	// The box only gathers candidates; the collider shapes themselves are compared below.
	world->Get<Physics>().OverlapBox(box.Center(), box.Size(), NoRotation, mFromLayerMask, near.items, Triggers::Ignored);
	HitGate hurt; // a vehicle has several colliders
	for (Collider* other : near.items) {
		auto* actor = other->IsActive() ? other->GetComponent<ActorBase>() : nullptr;
		if (actor && Overlap(area->InWorld(), other->InWorld()) && hurt.PassOnce(*actor)) Hurt(*other);
	}
}
void GroundSustainedInjury::OnTriggerEnter(Collider& other) {
	if (hurting_ && !Keep && mFromLayerMask.Has(other.object->Layer())) Hurt(other);
}
void GroundSustainedInjury::Hurt(const Collider& collider) {
	auto* actor = collider.GetComponent<ActorBase>();
	if (stopped_ || !actor || actor->CurrentHp <= 0) return;
	actor->TakeDamage(
	    {.dmg = int(float(actor->MaxHp) * f_PercentageDamage), .hitPoint = object->Position(), .damageType = DamageType::Trap});
}
