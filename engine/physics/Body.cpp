#include "engine/physics/Body.h"

#include "engine/physics/Physics.h"

REGISTER_COMPONENT(Body)

struct SolverBody {};

Body::Body() = default;
Body::~Body() = default;
void Body::OnEnable() {}
void Body::OnDisable() {}
void Body::SetKinematic(bool on) {
	kinematic = on;
	if (on) velocity_ = spin_ = Vec3(0);
}
void Body::SetVelocity(Vec3 v) { velocity_ = v; }
void Body::SetAngularVelocity(Vec3 v) { spin_ = v; }
Vec3 Body::VelocityAt(Vec3 p) const { return velocity_ + glm::cross(spin_, p - object->Position()); }
void Body::AddForce(Vec3 force) { force_ += force; }
void Body::AddImpulse(Vec3 impulse) { velocity_ += impulse / mass; }
void Body::AddImpulseAt(Vec3 impulse, Vec3) { AddImpulse(impulse); }
void Body::AddVelocity(Vec3 change) { velocity_ += change; }
void Body::AddTorque(Vec3 torque) { torque_ += torque; }
void Body::AddAngularImpulse(Vec3 impulse) { spin_ += impulse / mass; }
void Body::MovePosition(Vec3 position) { moveTo_ = position; }
void Body::MoveRotation(Quat rotation) { turnTo_ = rotation; }
bool Body::IsSleeping() const { return velocity_ == Vec3(0) && spin_ == Vec3(0); }
void Body::WakeUp() {}
void Body::SetCenterOfMass(Vec3 localPoint) { centerOfMass_ = localPoint; }
