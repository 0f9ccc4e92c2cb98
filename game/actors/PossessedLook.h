#pragma once
#include "engine/core/World.h"

class Animator;
class AudioSource;
class MeshShape;
class PlayerBase;

/// Tells the player's body from its twins among the enemies: the slime rides on its head, and the ring at its feet runs down
/// with the time that is left. Towards the end the slime grows restless and a clock ticks.
class PossessedLook : public Component {
	COMPONENT(PossessedLook, Component)

public:
	/// The slime has gone: the empty body falls apart.
	void Shed();

private:
	Ref<Animator> rider; // sits on the child "Model": on its "Seat", else on top of its "Head"
	float riderSink = 0.12f; // m into the head
	float barClearance = 1.0f; // m from the seat up to the bar
	Ref<MeshShape> timeRing;
	Color calmColor, warningColor; // of the ring
	Ref<AudioSource> tick; // each second of the warning
	AssetPath enterEffect, leaveEffect; // templates
	FIELDS(rider, riderSink, barClearance, timeRing, calmColor, warningColor, tick, enterEffect, leaveEffect)

	void OnStart() override;
	void OnLateUpdate(float dt) override;
	void FindSeat(SceneObject& figure);
	void ShowTime();

	Ref<PlayerBase> body_;
	Ref<SceneObject> seat_;
	Vec3 seatPoint_{0, 0, 0}; // in the seat's own measure
	int tickedSecond_ = 0;
};
