/*
 * Walks a capsule through the scenery by shifting its object in short strides and pushing it out
 * of whatever solid it then overlaps. SimpleMove makes a level Move and then a vertical one; Move
 * runs PushOut after each stride, and PushOut has Yield settle three balls in turn. hits_ fills up
 * during one Move, and grounded_ tells only what its last stride found.
 */
#include "engine/physics/CharacterController.h"

#include "engine/physics/Physics.h"

REGISTER_COMPONENT(CharacterController)

constexpr int Rounds = 4; // until it got out of a corner

void CharacterController::SimpleMove(Vec3 velocity, float dt) {
	if (dt <= 0) return;
	Vec3 before = object->Position();
	fall_ = grounded_ ? 0 : fall_ + world->Get<Physics>().gravity.y * dt;
	// Read before the level Move, which overwrites grounded_.
	bool stood = grounded_;
	Move(Flat(velocity) * dt);
	Vec3 walked = object->Position();
	Move({0, stood ? -stepHeight : fall_ * dt, 0}); // steps down rather than to fall from each
	// No floor within stepHeight: the step down is undone, and the fall begins with the next call.
	if (stood && !grounded_) object->SetPosition(walked);
	velocity_ = (object->Position() - before) / dt;
}

void CharacterController::Move(Vec3 offset) {
	float length = glm::length(offset), stride = InWorld().radius * 0.5f;
	// A radius of 0.5 gives strides of 0.25, so 0.6 m is split into 3 parts of 0.2.
	int parts = 1 + int(length / stride);
	hits_.clear();
	grounded_ = false;
	for (int i = 0; i < parts; i++) {
		object->SetPosition(object->Position() + offset / float(parts));
		grounded_ = PushOut(length > 0 ? offset / length : Vec3(0));
	}
	auto hits = std::move(hits_); // a listener may move it on
	for (const WalkerHit& hit : hits) onHit(hit);
}

bool CharacterController::PushOut(Vec3 direction) {
	bool ground = false;
	for (int round = 0; round < Rounds; round++) {
		const Solid me = InWorld();
		Bounds b = BoundsOf(me);
		uint32_t layers = world->LayerMeets(object->Layer());
		world->Get<Physics>().OverlapBox(b.Center(), b.Size(), NoRotation, layers, near_, Triggers::Ignored);
		bool moved = false;
		for (Collider* c : near_) {
			if (c == this || c->object->IsChildOf(object)) continue;
			Vec3 line = me.axes[1] * me.half.y, shift = object->Position() - me.center;
			for (float at : {-1.0f, 0.0f, 1.0f}) { // three balls stand for the capsule
				Vec3 before = object->Position();
				ground |= Yield(*c, before - shift + line * at, at < 0, direction);
				moved |= object->Position() != before;
			}
		}
		if (!moved) break;
	}
	return ground;
}

/// Makes room between one ball and what it touches. The lowest ball steps onto what is low enough.
bool CharacterController::Yield(Collider& c, Vec3 ball, bool lowest, Vec3 direction) {
	float radius = InWorld().radius;
	Vec3 point = c.ClosestPoint(ball), away = ball - point;
	float distance = glm::length(away);
	// At distance 0 the ball's centre is inside, which gives no direction to push it.
	if (distance >= radius || distance == 0) return false;
	Vec3 normal = away / distance;
	bool standing = normal.y >= std::cos(slopeLimit * DegToRad);
	float rise = point.y - (ball.y - radius);
	if (lowest && (standing || (normal.y > 0 && rise <= stepHeight))) {
		float beside2 = away.x * away.x + away.z * away.z;
		// Lifts the ball until it just touches: with radius 0.5, 0.3 beside and 0.25 above the
		// point, by 0.4 - 0.25 = 0.15.
		object->SetPosition(object->Position() + Up * (std::sqrt(radius * radius - beside2) - away.y));
		standing = true;
	} else {
		object->SetPosition(object->Position() + normal * (radius - distance));
	}
	for (const WalkerHit& h : hits_)
		if (h.collider == &c) return standing;
	hits_.push_back({&c, point, normal, direction});
	return standing;
}
