#pragma once
#include "game/actors/QuibPlayer.h"

class CharacterController;
struct WalkerHit;

/// The slime at home: it follows uneven ground, climbs steps and shoves loose things out of its way. No item changes its
/// dash.
class MainBaseQuibPlayer : public QuibPlayer {
	COMPONENT(MainBaseQuibPlayer, QuibPlayer)

	void OnCreate() override;
	void OnPhysicsStep(float dt) override;
	void UpdateMove() override;
	void UpdateRotate(float dt) override;
	void MoveInDash(Vec3 velocity) override { Walk(velocity); }
	bool DashesWithItems() const override { return false; }
	void Walk(Vec3 velocity);
	void Push(const WalkerHit& hit);

	Ref<CharacterController> walker_;
};
