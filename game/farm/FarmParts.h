#pragma once
#include <optional>

#include "engine/core/World.h"

class Collider;
class MergeControl;
class MeshShape;

/// What automates the farm is asked for by a timed button and by a device, and runs while either does.
struct AutoDemand {
	bool byButton = false, byDevice = false;
	explicit operator bool() const { return byButton || byDevice; }
};

/// What the player picks up and carries over the farm: a slime or an egg. Fingers, the mouse and the pad's pointer are all
/// the same to it. Outside of a farm, in a panel, it is only something to look at.
class FarmPiece : public Component {
	COMPONENT(FarmPiece, Component)

public:
	bool IsHeld() const { return pointer_.has_value(); }

protected:
	Needed<SceneObject> modelTrans; // is lifted, and grows over its target
	Needed<SceneObject> canvasGo; // all that is written above it
	Needed<MeshShape> tipRenderer; // the ring on the ground
	Needed<SceneObject> mergeTipGo; // a marker that says "here"
	Needed<SceneObject> navMeshObstacle; // while it is active, slimes walk around
	Color normalTipColor{1, 1, 1, 0.45f}, mergeTipColor{1, 0.85f, 0.3f, 1};
	FIELDS(modelTrans, canvasGo, tipRenderer, mergeTipGo, navMeshObstacle, normalTipColor, mergeTipColor)

	/// True picks it up.
	virtual bool OnPress() = 0;
	/// Each frame in which it is held, after it has followed the pointer by `moved`.
	virtual void OnCarry(Vec3 moved, float dt) = 0;
	virtual void OnRelease() = 0;

	void OnCreate() override;
	void OnPointerDown(const PointerEvent& e) override;
	void OnPointerUp(const PointerEvent& e) override;
	/// For the update of a class: it stays under the pointer that holds it.
	void Carry(float dt);
	void ShowOnly();
	/// The colliders of a layer that lie under it, the nearest first.
	std::vector<Collider*> Below(int layer) const;
	/// Grows to that scale, ring and writing with it.
	void Appear(float scale, float seconds, float delay);
	void Lift(float height, float seconds, float delay = 0);
	/// The look of meeting a target, or the usual one.
	void Highlight(bool on, float scale);

	Ref<MergeControl> farm_;

private:
	void MoveUnder(Vec2 screenPoint);

	std::optional<int> pointer_;
	TweenRef lift_, growth_;
};

/// A bubble that pops up over something, and shrinks away.
class FarmPopup : public Component {
	COMPONENT(FarmPopup, Component)

public:
	void SetOpen(bool open);
	bool IsOpen() const { return isOpen_; }

private:
	bool isOpen_ = false;
};

inline std::string FarmLevelText(int level) { return "Lv." + std::to_string(level); }
