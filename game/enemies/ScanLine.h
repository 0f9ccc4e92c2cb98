#pragma once
#include "engine/core/World.h"

class FOVMesh;
class MeshShape;

/// The cone on the ground in which an enemy sees the player.
class ScanLine : public Component {
	COMPONENT(ScanLine, Component)

public:
	Ref<MeshShape> mr;
	Ref<FOVMesh> fovMesh;
	Color normalColor, warningColor;
	FIELDS(mr, fovMesh, normalColor, warningColor)

	bool IsHitPlayer() const;
	void InitScanLine(float range, int angle);
	void ChangeToWarningState();
	void ChangeToNormalState();
	/// It looks on while it isn't drawn.
	void SetDrawn(bool drawn);
	/// For good.
	void HideScan() { object->SetActive(false); }

private:
	bool isNormalState_ = true;
};
