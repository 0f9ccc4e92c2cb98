/*
 * Drives the emission of an actor's meshes from two gradients that share one clock. Hurt restarts
 * the flash, LeaveWarning starts the pulse, and OnLateUpdate advances whichever runs, the flash
 * first. FindMeshes must have recorded a mesh's own emission before Apply can add a colour to it.
 */
#include "game/effects/HurtEffect.h"

#include <algorithm>

#include "engine/render/MeshShape.h"
#include "game/actors/PlayerBase.h"
#include "game/data/GameConfig.h"
#include "game/effects/Figure.h"

REGISTER_COMPONENT(HurtEffect)

namespace {
// The warning pulse quickens from beat to beat, s.
constexpr float FirstPeriod = 0.5f, QuickerBy = 0.03f, ShortestPeriod = 0.2f;
} // namespace

void HurtEffect::OnCreate() {
	const GameConfig& config = *GameConfig::Instance();
	leavingColor_ = config.leavingWarningTipColor;
	bool isPlayer = object->GetInParents<PlayerBase>();
	hurtDurationTime_ = isPlayer ? config.playerHurtTime : config.enemyHurtTime;
	hurtColor_ = isPlayer ? config.playerHurtColor : config.enemyHurtColor;
	FindMeshes();
}
void HurtEffect::FindMeshes() {
	// Gives the old meshes their own emission back before reading anew, or a glow in progress
	// would be recorded as theirs.
	for (auto& [mesh, own] : std::exchange(figure_, {}))
		if (mesh) mesh->emission = own;
	if (SceneObject* figure = Figure::Of(*object))
		for (MeshShape* mesh : figure->GetAllInChildren<MeshShape>(true)) figure_.push_back({mesh, mesh->emission});
}
void HurtEffect::OnEnable() { StopShow(); }

void HurtEffect::Apply(Color color) {
	if (skinMesh) skinMesh->emission = color;
	for (auto& mesh : extraMeshList)
		if (mesh) mesh->emission = color;
	for (auto& [mesh, own] : figure_)
		if (mesh) mesh->emission = {own.r + color.r, own.g + color.g, own.b + color.b, own.a};
}

void HurtEffect::Hurt() {
	StopShow();
	if (!object->IsActive()) return;
	flashing_ = true;
	tempTime_ = 0;
	Apply(hurtColor_.At(0));
}
void HurtEffect::StopShow() {
	flashing_ = false;
	Apply(hurtColor_.At(0));
}
void HurtEffect::LeaveWarning() {
	warning_ = true;
	warningPeriod_ = FirstPeriod;
}
void HurtEffect::StopLevelWarning() {
	warning_ = false;
	Apply(hurtColor_.At(0));
}

void HurtEffect::OnLateUpdate(float dt) {
	if (!flashing_ && !warning_) return;
	tempTime_ += dt;
	if (flashing_) {
		flashing_ = tempTime_ < hurtDurationTime_;
		// The frame that ends the flash still gets here and is held at 1, so the gradient's last
		// colour is reached.
		Apply(hurtColor_.At(std::min(1.0f, tempTime_ / hurtDurationTime_)));
		return;
	}
	// A long frame may pass a beat: with 0.9 s on the clock and a period of 0.5 s, 0.4 s remain
	// and the next period is 0.47 s.
	while (tempTime_ >= warningPeriod_) {
		tempTime_ -= warningPeriod_;
		warningPeriod_ = std::max(ShortestPeriod, warningPeriod_ - QuickerBy);
	}
	Apply(leavingColor_.At(tempTime_ / warningPeriod_));
}
