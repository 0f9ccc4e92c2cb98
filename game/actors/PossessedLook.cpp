/*
 * Puts the slime on the head of the body it has taken and shows how long it may stay there.
 * OnStart looks for the seat once, and each late update then places the rider on it and brings
 * ring, clock and restlessness in line with the body's remaining time. Shed is the other end: it
 * plays the leaving effect and throws the body's remains backwards.
 */
#include "game/actors/PossessedLook.h"

#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/render/MeshShape.h"
#include "engine/sound/Sound.h"
#include "game/actors/PlayerBase.h"
#include "game/effects/DeadRagdoll.h"
#include "game/effects/Figure.h"
#include "game/effects/PlaceEffect.h"
#include "game/ui/hud/HudUI.h"

REGISTER_COMPONENT(PossessedLook)

constexpr float ShedForce = 6; // N·s, backwards
constexpr float RiderLean = -12, RiderGlance = 40; // degrees
constexpr float TickRise = 0.12f; // of the pitch, from one second to the next

void PossessedLook::OnStart() {
	body_ = GetComponent<PlayerBase>();
	SceneObject* figure = Figure::Of(*object);
	if (!body_ || !figure) return;
	FindSeat(*figure);
	if (body_->hudUI) body_->hudUI->SetHeight(seat_->ToWorld(seatPoint_).y - object->Position().y + barClearance);
	if (body_->mAnimator) body_->mAnimator->SetTrigger(GameConstant::AniHashControl);
	if (!enterEffect.empty()) PlaceEffect(enterEffect, object->Position());
	world->After(this, 1, [this] { DeadRagdoll::Prepare(body_->roleType); }); // taking over and leaving are busy enough
}

void PossessedLook::FindSeat(SceneObject& figure) {
	// A Seat is used at its own origin; on a head the point is its top less riderSink, say 0.5 -
	// 0.12 = 0.38.
	if ((seat_ = figure.FindDeep("Seat"))) return;
	SceneObject* head = figure.FindDeep("Head");
	seat_ = head ? head : &figure;
	Bounds extent = Figure::Extent(*seat_);
	seatPoint_ = {0, extent.max.y - riderSink, extent.Center().z};
}

void PossessedLook::OnLateUpdate(float) {
	if (!body_) return;
	// It keeps its face to the player, and only glances to where the body turns.
	Quat glance = Euler({RiderLean, 180 - RiderGlance * object->Forward().x, 0});
	if (rider && seat_) rider->object->SetPose({seat_->ToWorld(seatPoint_), glance});
	ShowTime();
}

void PossessedLook::ShowTime() {
	bool warning = body_->IsLeavingWarning();
	if (rider) rider->SetBool("Restless", warning);
	if (timeRing && body_->AttachDuration > 0) {
		timeRing->fill = Clamp01(body_->LeftAttachDuration / body_->AttachDuration);
		timeRing->color = warning ? warningColor : calmColor;
		timeRing->object->SetRotation(Euler({0, 150, 0})); // its last stretch lies in front of the body
	}
	// Rounded up, 2.3 s left is second 3, so a tick falls on each change; outside the warning it
	// is 0, ready for the next.
	int second = warning ? int(std::ceil(body_->LeftAttachDuration)) : 0;
	if (second == tickedSecond_) return;
	tickedSecond_ = second;
	if (!tick || !warning) return;
	// With a warningTime of 3 the pitch goes 1, 1.12, 1.24.
	tick->pitch = 1 + TickRise * std::max(0.0f, body_->warningTime - float(second));
	tick->Play();
}

void PossessedLook::Shed() {
	if (!body_) return;
	if (!leaveEffect.empty()) PlaceEffect(leaveEffect, object->Position());
	DeadRagdoll::CreateDeadEnemy(body_->roleType, object, object->Forward() * -ShedForce, Vec3(1));
}
