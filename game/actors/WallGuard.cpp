#include "engine/physics/Physics.h"
#include "game/actors/PlayerContainer.h"

/// On an enemy so large that it could squeeze the player through a wall: near it he stays on his side of them.
class WallGuard : public Component {
	COMPONENT(WallGuard, Component)

	float reach = 5; // m
	FIELDS(reach)

	void OnEnable() override { player_ = nullptr; }
	void OnPhysicsStep(float) override { Guard(); }
	void OnLateUpdate(float) override { Guard(); }
	void Guard() {
		constexpr Vec3 Waist{0, 0.4f, 0};
		SceneObject* player = PlayerContainer::Steered();
		if (player && FlatDistance(player->Position(), object->Position()) > reach) player = nullptr;
		if (player && player == player_.Get()) {
			Vec3 way = Flat(player->Position() - last_);
			if (float far = glm::length(way); far > 0 &&
			    world->Get<Physics>().Raycast(
			        last_ + Waist, way, far + 0.1f, world->LayerMask("Wall"), nullptr, Triggers::Ignored))
				player->SetPosition(last_);
		}
		player_ = player;
		if (player) last_ = player->Position();
	}

	Ref<SceneObject> player_;
	Vec3 last_{0, 0, 0}; // his place when it last looked
};
REGISTER_COMPONENT(WallGuard)
