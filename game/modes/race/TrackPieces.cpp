/*
 * Lets pieces of a track react to the car, and lays further pieces when the track is created. The
 * reactions go by the player layer and happen once, guarded by a flag.
 */
#include "game/modes/race/TrackPieces.h"

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

REGISTER_COMPONENT(RaceSpeedUp)
REGISTER_COMPONENT(RaceTrigger)
REGISTER_COMPONENT(RaceTriggerAnimation)
REGISTER_COMPONENT(RaceStageMake)

static constexpr float TumbleSpin = 7, TumbleTime = 2.5f; // rad/s, s
static constexpr float KnockAside = 8; // m/s, or it would hide what comes next

void RaceTrigger::OnCollisionEnter(const Collision& hit) {
	// The layer is tested first, so that a touch by something else doesn't use up the one knock.
	if (hit.other->object->Layer() != GameConstant::LayerMask_Player || std::exchange(isKnocked_, true)) return;
	// Has to come before the velocities, since a kinematic body isn't moved by them.
	rig->SetKinematic(false);
	Vec3 aside = Right * (world->random.Chance(0.5f) ? KnockAside : -KnockAside);
	rig->AddVelocity(Forward * f_AddForce + Up * f_AddForceUp + aside);
	rig->SetAngularVelocity(world->random.OnSphere() * TumbleSpin);
	// Later, for the car may not have heard of this contact yet, and goes by the layer.
	world->After(this, 0, [this] { object->SetLayer(GameConstant::LayerMask_ShatterActive); });
	world->Destroy(object, TumbleTime);
}

void RaceTriggerAnimation::OnTriggerEnter(Collider& other) {
	if (other.object->Layer() == GameConstant::LayerMask_Player && !std::exchange(isActive_, true)) triggerObj->SetActive(true);
}

std::string RaceStageMake::Flaw() const {
	std::string pieces = std::to_string(prefabList.size()), places = std::to_string(posList.size());
	// Places are matched by index, so lists of unequal length, such as 3 pieces and 2 places, are
	// reported and OnCreate lays nothing.
	return pieces == places ? "" : "its prefabList has " + pieces + " entries, its posList " + places + ": each needs its place";
}
void RaceStageMake::OnCreate() {
	if (std::string flaw = Flaw(); !flaw.empty()) return LogError(object->Path() + ": " + flaw);
	// An empty entry is skipped but still uses up its index, so the later pieces keep their
	// places.
	for (size_t i = 0; i < prefabList.size(); i++)
		if (prefabList[i]) world->Instantiate(*prefabList[i], {object, Pose{posList[i]}});
}
