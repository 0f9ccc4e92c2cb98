#pragma once
// What gives the things on a race track their part in the race.
#include "game/actors/modes/RacePlayer.h"

/// A speed pad or a ramp: a trigger on the layer Shatter.
class RaceSpeedUp : public Component {
	COMPONENT(RaceSpeedUp, Component)

public:
	RacePlayer::StrikeType strikeTypeB = RacePlayer::StrikeType::AddSpeed;
	FIELDS(strikeTypeB)
};

/// Stands still until the car hits it, then tumbles down the track and is gone.
class RaceTrigger : public Component {
	COMPONENT(RaceTrigger, Component)

	Needed<Body> rig;
	float f_AddForce = 10, f_AddForceUp = 10; // m/s along the track, and upwards
	FIELDS(rig, f_AddForce, f_AddForceUp)

	void OnCollisionEnter(const Collision& hit) override;

	bool isKnocked_ = false;
};

/// Shows something when the car first drives into its trigger.
class RaceTriggerAnimation : public Component {
	COMPONENT(RaceTriggerAnimation, Component)

	Needed<SceneObject> triggerObj;
	FIELDS(triggerObj)

	void OnTriggerEnter(Collider& other) override;

	bool isActive_ = false;
};

/// Lays pieces of track when the track is made.
class RaceStageMake : public Component {
	COMPONENT(RaceStageMake, Component)

	std::vector<Asset<Template>> prefabList;
	std::vector<Vec3> posList; // in the world, one for each
	FIELDS(prefabList, posList)

	std::string Flaw() const override;
	void OnCreate() override;
};
