#pragma once
#include "engine/core/World.h"

/// Lets an object with its colliders fall, slide and tumble. A kinematic body goes only where code moves it.
class Body : public Component {
	COMPONENT(Body, Component)

public:
	CLASS_ENUM(Axis, MoveX, MoveY, MoveZ, TurnX, TurnY, TurnZ)

	Body();
	~Body() override;

	// They may change at any time.
	float mass = 1; // kg
	float drag = 0; // part of its speed lost in a second
	float angularDrag = 0.05f; // the same for its turning
	bool useGravity = true;
	float bounciness = 0; // 0 to 1
	float friction = 0.6f; // 0 lets a walker glide along walls
	float maxSpin = 7; // rad/s
	std::vector<Axis> frozen; // world axes along or around which it doesn't move

	bool IsKinematic() const { return kinematic; }
	/// A body that becomes kinematic stands still at once.
	void SetKinematic(bool on);

	Vec3 Velocity() const { return velocity_; } // m/s
	void SetVelocity(Vec3 v);
	Vec3 AngularVelocity() const { return spin_; } // rad/s
	void SetAngularVelocity(Vec3 v);
	/// Pushes during the next physics step: N.
	void AddForce(Vec3 force);
	/// One push: N·s.
	void AddImpulse(Vec3 impulse);
	void AddImpulseAt(Vec3 impulse, Vec3 worldPoint);
	/// Changes its speed whatever its mass: m/s.
	void AddVelocity(Vec3 change);
	/// Turns it during the next physics step: N·m.
	void AddTorque(Vec3 torque);
	void AddAngularImpulse(Vec3 impulse);

	/// Moves a kinematic body there in the next physics step, so that it pushes others on its way.
	void MovePosition(Vec3 position) { moveTo_ = position; }
	void MoveRotation(Quat rotation) { turnTo_ = rotation; }

	/// It came to rest.
	bool IsSleeping() const;
	void WakeUp() { woken_ = true; }
	Vec3 CenterOfMass() const; // in the world
	/// In the object's own measure; without it the middle of the colliders.
	void SetCenterOfMass(Vec3 localPoint);

protected:
	void OnEnable() override;
	void OnDisable() override;

private:
	friend class Physics;
	friend class Solver;
	void Change(Vec3& what, Vec3 to);

	bool kinematic = false;
	FIELDS(mass, drag, angularDrag, useGravity, kinematic, frozen, bounciness, friction, maxSpin)

	Vec3 velocity_{0, 0, 0}, spin_{0, 0, 0};
	Vec3 force_{0, 0, 0}, torque_{0, 0, 0}, turnImpulse_{0, 0, 0}; // for the next step
	std::optional<Vec3> centerOfMass_, moveTo_;
	std::optional<Quat> turnTo_;
	bool woken_ = false;
	std::unique_ptr<struct SolverBody> solver_; // while it tumbles
};
