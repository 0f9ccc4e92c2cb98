#include "game/skills/Glider.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/util/Numbers.h"

static constexpr float GlideSlack = 0.1f; // m within which it rests
static constexpr float GlidePull = 2; // share of its lag that it makes up in a second, for each metre of it

void Glider::HeadAlong(Vec3 way) {
	if (Flat(way) != Vec3(0)) heading_ = LookRotation(Flat(way));
}

void Glider::Follow(SceneObject& object, float dt) {
	auto* party = PlayerContainer::Instance();
	if (!party) return;
	Vec3 way = party->GetSkillFollowPos(place) - object.Position();
	float lag = glm::length(way);
	if (lag < GlideSlack) return;
	HeadAlong(way);
	object.SetPosition(object.Position() + way * Clamp01(lag * dt * GlidePull));
}

void Glider::Turn(SceneObject& object, const SceneObject* target, float degrees) {
	if (target) HeadAlong(target->Position() - object.Position());
	object.SetRotation(RotateTowards(object.Rotation(), heading_, degrees));
}
