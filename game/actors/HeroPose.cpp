#include <algorithm>

#include "engine/render/Camera.h"
#include "game/actors/QuibPlayer.h"
#include "game/enemies/EnemyBase.h"

namespace {
/// Turns the slime's model so that the player sees its face: whenever it stands, and while it gulps.
class HeroPose : public Component {
	COMPONENT(HeroPose, Component)

	float patience = 0.25f; // s that it stands before it turns
	float turnSpeed = 1500; // degrees/s
	float lean = 16; // degrees backwards, towards a camera that looks down
	float glance = 50; // degrees that it looks away from the camera at most, towards whom it spits at
	float gulpNearer = 1.4f; // m towards the camera while it gulps, so that no big victim pokes through its face
	float nearingSpeed = 10; // m/s
	FIELDS(patience, turnSpeed, lean, glance, gulpNearer, nearingSpeed)

	Quat Posed(float aside = 0) const { return Euler({-lean, 180 + aside, 0}); }
	Quat Wanted() const {
		Quat heading = slime_->object->Rotation();
		if (standing_ < patience) return heading;
		return Posed(slime_->HaveTarget ? std::clamp(DeltaAngle(180, EulerOf(heading).y), -glance, glance) : 0);
	}
	/// Along the line of sight: in the picture it stays where it is.
	void ComeNearer(float dt) {
		bool gulps = !slime_->IsControl && !slime_->IsDead() && slime_->mCurrentSwallowTarget;
		nearer_ = MoveTowards(nearer_, gulps ? gulpNearer : 0, nearingSpeed * dt);
		object->SetLocalPosition(rest_);
		if (nearer_ > 0) object->SetPosition(MoveTowards(object->Position(), world->Get<Cameras>().Now().pose.position, nearer_));
	}
	void OnCreate() override { rest_ = object->LocalPosition(); }
	void OnEnable() override {
		nearer_ = 0;
		slime_ = object->GetInParents<QuibPlayer>();
		turn_ = Posed();
		standing_ = patience;
		object->SetRotation(turn_);
	}
	void OnLateUpdate(float dt) override {
		if (!slime_) return;
		standing_ = !slime_->IsStanding() || slime_->IsDashing ? 0 : standing_ + dt;
		if (slime_->IsDead())
			turn_ = Euler({0, 180, 0}); // half of a leaning puddle would lie under the floor
		else if (!slime_->IsControl) // it gulps
			turn_ = Posed();
		else
			turn_ = RotateTowards(turn_, Wanted(), turnSpeed * dt);
		object->SetRotation(turn_);
		ComeNearer(dt);
	}

	Ref<QuibPlayer> slime_;
	Quat turn_ = NoRotation;
	float standing_ = 0; // s
	Vec3 rest_{0, 0, 0};
	float nearer_ = 0; // m
};
REGISTER_COMPONENT(HeroPose)
} // namespace
