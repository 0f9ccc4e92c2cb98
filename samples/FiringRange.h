#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class EnemyBase;

/// Runs the scene samples/range, where every weapon can be tried from both ends: its pads hand out bodies and call
/// opponents. Nothing runs out there, neither time nor health.
class FiringRange : public Component {
	COMPONENT(FiringRange, Component)

public:
	/// The player goes on in that role's body.
	void Become(GameConstant::RoleType role);
	/// One of that role comes in, in place of the last one. Roles whose fall would win the room have stand-ins.
	void Meet(GameConstant::RoleType role);
	OPERATIONS(Become, Meet)

private:
	Ref<SceneObject> entrance; // where opponents appear
	FIELDS(entrance)

	void OnStart() override;
	void OnUpdate(float dt) override;

	Ref<EnemyBase> opponent_;
	GameConstant::RoleType lastRole_ = GameConstant::RoleType::None;
	double lastInBody_ = 0; // s
};
