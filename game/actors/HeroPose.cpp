#include "game/actors/QuibPlayer.h"

namespace {
/// Turns the slime's model so that the player sees its face: whenever it has nothing to do, and while it gulps.
class HeroPose : public Component {
	COMPONENT(HeroPose, Component)

	float patience = 0.25f; // s that it stands idle before it turns
	float turnSpeed = 1500; // degrees/s
	float lean = 16; // degrees backwards, towards a camera that looks down
	FIELDS(patience, turnSpeed, lean)

	Quat Posed() const { return Euler({-lean, 180, 0}); }
	void OnEnable() override {
		slime_ = object->GetInParents<QuibPlayer>();
		turn_ = Posed();
		idle_ = patience;
		object->SetRotation(turn_);
	}
	void OnLateUpdate(float dt) override {
		if (!slime_) return;
		bool busy = slime_->IsMoving || slime_->IsDashing || slime_->HaveTarget;
		idle_ = busy ? 0 : idle_ + dt;
		if (!slime_->IsControl) // it gulps, or lies dead
			turn_ = Posed();
		else
			turn_ = RotateTowards(turn_, idle_ >= patience ? Posed() : slime_->object->Rotation(), turnSpeed * dt);
		object->SetRotation(turn_);
	}

	Ref<QuibPlayer> slime_;
	Quat turn_ = NoRotation;
	float idle_ = 0; // s
};
REGISTER_COMPONENT(HeroPose)
} // namespace
