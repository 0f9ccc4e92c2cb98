/*
 * Passes an enemy's sight range and angle on to the cone mesh, reports whether that mesh has found
 * the player, and recolours or hides it; without a mesh the answer is no.
 */
#include "game/enemies/ScanLine.h"

#include "engine/render/MeshShape.h"
#include "game/effects/FOVMesh.h"

REGISTER_COMPONENT(ScanLine)

bool ScanLine::IsHitPlayer() const { return fovMesh && fovMesh->IsHitPlayer; }
void ScanLine::InitScanLine(float range, int angle) {
	if (!fovMesh) return;
	fovMesh->angle = angle;
	fovMesh->range = range;
	fovMesh->Setup();
}
void ScanLine::ChangeToWarningState() {
	// The colour is written just when the state changes.
	if (isNormalState_ && mr) mr->color = warningColor;
	isNormalState_ = false;
}
void ScanLine::ChangeToNormalState() {
	if (!isNormalState_ && mr) mr->color = normalColor;
	isNormalState_ = true;
}
void ScanLine::SetDrawn(bool drawn) {
	if (mr && mr->IsEnabled() != drawn) mr->SetEnabled(drawn);
}
