#include "engine/physics/Physics.h"
#include "game/actors/PlayerBase.h"

using namespace GameConstant;

/// On a body that the player steers: whoever presses against it, it stays on its side of the walls and out of houses.
class WallGuard : public Component {
	COMPONENT(WallGuard, Component)

	float longestPush = 4; // m in a frame, as a thick crowd can do it; what goes further was put elsewhere on purpose
	FIELDS(longestPush)

	void OnEnable() override { last_.reset(); }
	void OnPhysicsStep(float) override { Guard(); }
	void OnLateUpdate(float) override { Guard(); }
	void Guard() {
		constexpr Vec3 Waist{0, 0.4f, 0};
		constexpr uint32_t Solids = 1u << LayerMask_Wall | 1u << LayerMask_Breakable | 1u << LayerMask_Shatter;
		auto* body = GetComponent<PlayerBase>();
		if (!body || !body->IsControl || body->IsScaleHide) return last_.reset();
		Vec3 place = object->Position(), way = last_ ? Flat(place - *last_) : Vec3(0);
		RayHit wall;
		auto meetsWall = [&](Vec3 to) {
			return world->Get<Physics>().Raycast(*last_ + Waist, to, glm::length(to) + 0.1f, Solids, &wall, Triggers::Ignored);
		};
		if (way == Vec3(0) || glm::length(way) >= longestPush || !meetsWall(way)) {
			last_ = place;
			return;
		}
		Vec3 out = Normalized(Flat(wall.normal)), along = way - out * glm::dot(way, out);
		if (!meetsWall(along)) *last_ += along; // else two who press it against a wall would hold it fast
		object->SetPosition(*last_);
	}

	std::optional<Vec3> last_; // where it stood when it last looked
};
REGISTER_COMPONENT(WallGuard)
