#pragma once
#include "engine/core/World.h"
#include "game/weapons/HitRecords.h"

class Animator;
class EnemyBase;
class NavAgent;

/// A small walking bomb that hatches from a dead enemy: it runs to the nearest one, leaps and explodes.
class FaceHuggerControl : public Component {
	COMPONENT(FaceHuggerControl, Component)

public:
	std::string createParticle; // path of what shows where it hatches
	float normalSpeed = 10, jumpSpeed = 20; // m/s
	float AttackRange = 999; // m
	FIELDS(createParticle, normalSpeed, jumpSpeed, AttackRange)

	/// Puts it on the floor there.
	void SetNavPos(Vec3 position);

private:
	void OnCreate() override;
	void OnEnable() override;
	void OnUpdate(float dt) override;
	Task Explosion(float delay);

	Ref<NavAgent> agent_;
	Ref<Animator> animator_;
	Ref<EnemyBase> target_;
	bool isJump_ = false;
};
