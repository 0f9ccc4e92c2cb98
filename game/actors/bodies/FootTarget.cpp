/*
 * Moves one foot in world space: it is planted, waits until its body is too far ahead, then swings
 * to a new place. Enabling plants it and starts WarmUp, and stepping begins only after that.
 */
#include "game/actors/bodies/FootTarget.h"

#include "engine/anim/Animator.h"
#include "engine/anim/Rig.h"

REGISTER_COMPONENT(FootTarget)

namespace {
constexpr float StepJitter = 0.2f; // m to either side, so that legs don't march in time
constexpr int LegWarmUpFrames = 5;
} // namespace

void FootTarget::OnCreate() {
	savePos_ = Flat(object->LocalPosition());
	rig_ = object->GetInParents<Rig>();
}
void FootTarget::OnEnable() {
	Plant();
	DrawNextDistance();
	Run(WarmUp());
}
void FootTarget::OnDisable() {
	if (rig_) rig_->weight = 0;
	// Put back so that the next enabling starts from the same local place.
	object->SetLocalPosition(savePos_);
	canUpdate_ = isStepping_ = false;
}
void FootTarget::Hide() {
	if (auto* animator = rig_ ? rig_->object->GetInParents<Animator>() : nullptr) animator->Play("Hide");
}

Task FootTarget::WarmUp() {
	for (int frame = 0; frame < LegWarmUpFrames; frame++) co_await EndOfFrame();
	Plant(); // its body was put into place meanwhile
	if (rig_) rig_->weight = 1;
	canUpdate_ = true;
}
void FootTarget::Plant() { object->SetPosition(oldPos_ = targetPos_ = Ahead(0)); }

Vec3 FootTarget::Ahead(float steps) const {
	return Flat(centerTarget->Position() + object->Up() * maxRadius + centerTarget->Forward() * (stepLength * steps));
}
void FootTarget::DrawNextDistance() { realNextDistance_ = nextDistance + world->random.Range(-StepJitter, StepJitter); }

void FootTarget::OnUpdate(float dt) {
	if (!canUpdate_) return;
	// With the default lengths a foot at Ahead(0) lags 4 m behind Ahead(2). A step to Ahead(1)
	// cuts that to 2 m, so about 2 m of walking bring the next one.
	if (!isStepping_ && Distance(oldPos_, Ahead(2)) > realNextDistance_) {
		isStepping_ = true;
		targetPos_ = Ahead(1);
		stepTime_ = 0;
		DrawNextDistance();
	}
	if (isStepping_ && (stepTime_ += dt) >= oneStepTime) {
		isStepping_ = false;
		oldPos_ = targetPos_;
	}
	float done = isStepping_ ? stepTime_ / oneStepTime : 0;
	// Written while standing too, else the foot would be carried along by its parents. The sine
	// lifts it by stepHeight halfway and by nothing at either end.
	object->SetPosition(Lerp(oldPos_, targetPos_, done) + Up * (std::sin(done * Pi) * stepHeight));
}
