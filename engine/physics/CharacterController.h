#pragma once
#include "engine/core/Event.h"
#include "engine/physics/Collider.h"

/// Something that a walker ran into.
struct WalkerHit {
	Collider* collider;
	Vec3 point, normal; // away from what it ran into
	Vec3 moveDirection; // where the walker was going, length 1
};

/// Walks over uneven ground without a body: climbs steps, slides along walls, and falls where nothing is
/// below. It moves only when it is told to; a Body on the same object should be kinematic.
class CharacterController : public CapsuleCollider {
	COMPONENT(CharacterController, CapsuleCollider)

public:
	/// One stretch of walking: gravity is added. `velocity` is in m/s, its height doesn't count.
	void SimpleMove(Vec3 velocity, float dt);
	/// Shifts it as far as the scenery lets it.
	void Move(Vec3 offset);
	bool IsGrounded() const { return grounded_; }
	Vec3 Velocity() const { return velocity_; } // m/s, of the last SimpleMove
	Event<const WalkerHit&> onHit;

private:
	float slopeLimit = 45; // degrees that it can climb
	float stepHeight = 0.3f; // m that it can climb
	FIELDS(slopeLimit, stepHeight)

	/// Moves out of everything solid; true when that stands below it.
	bool PushOut(Vec3 direction);
	bool Yield(Collider& c, Vec3 ball, bool lowest, Vec3 direction);

	Vec3 velocity_{0, 0, 0};
	float fall_ = 0; // m/s
	bool grounded_ = false;
	std::vector<Collider*> near_;
	std::vector<WalkerHit> hits_;
};
