/*
 * Collects the velocities, forces and impulses that callers give a body, which is registered with
 * Physics while enabled. The setters and adders all end in Change, which ignores kinematic bodies
 * and marks the others as woken.
 */
#include "engine/physics/Body.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Solver.h"

REGISTER_COMPONENT(Body)

Body::Body() = default;
Body::~Body() = default;

void Body::OnEnable() { world->Get<Physics>().Add(*this); }
void Body::OnDisable() {
	world->Get<Physics>().Remove(*this);
	velocity_ = spin_ = force_ = torque_ = turnImpulse_ = Vec3(0);
}

void Body::SetKinematic(bool on) {
	kinematic = on;
	// Cleared here, since Change refuses even a zero once the body is kinematic.
	if (on) velocity_ = spin_ = force_ = torque_ = turnImpulse_ = Vec3(0);
}
void Body::Change(Vec3& what, Vec3 to) {
	// A value that stays the same, such as after adding a zero force, wakes nobody.
	if (kinematic || what == to) return;
	what = to;
	woken_ = true;
}
void Body::SetVelocity(Vec3 v) { Change(velocity_, v); }
void Body::SetAngularVelocity(Vec3 v) { Change(spin_, v); }
void Body::AddForce(Vec3 force) { Change(force_, force_ + force); }
void Body::AddImpulse(Vec3 impulse) { Change(velocity_, velocity_ + impulse / mass); }
void Body::AddImpulseAt(Vec3 impulse, Vec3 worldPoint) {
	AddImpulse(impulse);
	// An impulse (0, 2, 0) applied 3 along x from the centre adds (0, 0, 6) of turning.
	AddAngularImpulse(glm::cross(worldPoint - CenterOfMass(), impulse));
}
void Body::AddVelocity(Vec3 change) { Change(velocity_, velocity_ + change); }
void Body::AddTorque(Vec3 torque) { Change(torque_, torque_ + torque); }
void Body::AddAngularImpulse(Vec3 impulse) { Change(turnImpulse_, turnImpulse_ + impulse); }

// A fresh change counts as awake even while the solver's body is still inactive.
bool Body::IsSleeping() const { return solver_ && !solver_->rigid->isActive() && !woken_; }

Vec3 Body::CenterOfMass() const {
	if (centerOfMass_) return object->ToWorld(*centerOfMass_);
	return solver_ ? object->Position() + object->Rotation() * solver_->frame.position : object->Position();
}
void Body::SetCenterOfMass(Vec3 localPoint) {
	centerOfMass_ = localPoint;
	if (solver_) solver_->stale = true;
}
