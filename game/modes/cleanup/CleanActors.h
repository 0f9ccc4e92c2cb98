#pragma once
#include "engine/core/World.h"

class Animator;
class Body;
class CleanStageGenerator;
class MeshShape;
class JoystickControl;

/// What the player steers in a clean-up: the hole, which glides where the stick points and pulls rubbish down, or the
/// robot, which turns, drives ahead, and shoves with its plate when the stick is let go.
class PlayerClearRubbish : public Component {
	COMPONENT(PlayerClearRubbish, Component)

public:
	bool IsDie = false; // it has fallen off, and is about to come back
	bool IsAttacking = false;
	bool b_Bomm = false; // stunned
	Event<> ED_OnDrag; // raised once

	bool IsRobot() const { return DropHight; }
	Pose StartPose() const { return start_; }
	/// The robot shoves, if it can.
	void Attack(bool isAttack);
	/// The gauge around the hole.
	void SetFill(float value, float size);
	OPERATIONS(Attack)

private:
	bool DropHight = true; // the robot; else the hole
	float MoveSpeed = 8; // m/s at full deflection
	float levelClearSpeedRatio = 1.5f; // in a room whose enemies are beaten
	float RotateSpeed = 10; // rad/s that the robot gains in a step
	float maxAngularVelocity = 1; // rad/s
	float lostAngularVelocity = 1; // share of its turning lost in a second
	float PushEndTime = 0.5f; // s
	Needed<Body> mMoveRb;
	Ref<Body> rig_push; // the plate; it lies beside the robot in the tree, and is held at tran_collider
	Ref<SceneObject> tran_collider;
	Ref<Animator> an_Robot;
	Ref<SceneObject> tran_Canvas; // the gauge; beside the hole in the tree, so that it doesn't turn
	Ref<MeshShape> img_Fill;
	FIELDS(DropHight, MoveSpeed, levelClearSpeedRatio, RotateSpeed, maxAngularVelocity, lostAngularVelocity, PushEndTime, mMoveRb,
	    rig_push, tran_collider, an_Robot, tran_Canvas, img_Fill)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnLateUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	void OnTriggerStay(Collider& other) override;
	void StartMoving();
	void EndMoving();
	float Speed() const;
	void Drive();
	void Glide();
	void Shove(SceneObject& thing);
	Task Push();
	Task DoDie();

	Ref<JoystickControl> stick_;
	Ref<CleanStageGenerator> generator_; // until the first press
	Pose start_;
	Vec3 way_ = Forward;
	float deflection_ = 0; // 0 to 1
	bool isMoving_ = false;
	std::vector<Ref<SceneObject>> shoved_; // by the push that is on
};

/// Strolls about a field, and runs from the player.
class CleanGirl : public Component {
	COMPONENT(CleanGirl, Component)

public:
	bool IsDead() const { return isDead_; }

private:
	Needed<Animator> an_Girl;
	Needed<Body> rig;
	Ref<SceneObject> tran_Center, tranPlayer;
	float f_WalkSpeed = 1, f_RunSpeed = 2; // times f_speedUnit
	float f_speedUnit = 5; // m/s
	float f_RotateSpeed = 10; // share of a turn made in a second
	float f_Rad = 15; // m around tran_Center that she keeps to, unless she can fall
	Vec2 dazeTime{1, 2}, moveTime{2, 4}; // s, least and most
	float f_FleeDistance = 4; // m
	float Fleeangle = 20; // degrees
	bool b_drop = true; // she can fall
	FIELDS(an_Girl, rig, tran_Center, tranPlayer, f_WalkSpeed, f_RunSpeed, f_speedUnit, f_RotateSpeed, f_Rad, dazeTime, moveTime,
	    f_FleeDistance, Fleeangle, b_drop)

	void OnUpdate(float dt) override;
	void OnPhysicsStep(float dt) override;
	void OnCollisionEnter(const Collision& hit) override;
	bool LosesFooting(float dt);
	void Wander();
	void Flee();
	void Head(Vec3 way, float degreesOff);
	void WallRandomAngle();
	void ChangeMoveSpeed(float speed);
	void Die();

	Quat heading_ = NoRotation;
	float timeLeft_ = 0, timeInAir_ = 0; // s
	float moveSpeed_ = 0;
	bool isFleeing_ = false, isDead_ = false;
};
