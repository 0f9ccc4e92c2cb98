#pragma once
#include "engine/core/World.h"

/// A mark on the floor that announces an attack. Switched on, it fills, and switches itself off when it is full. Its
/// children are the shapes of Effect/Marks.
class AttackMark : public Component {
	COMPONENT(AttackMark, Component)

public:
	float time = 1; // s
	float delay = 0; // s for which its shapes stay away first
	Calls onFull;
	FIELDS(time, delay, onFull)

	/// From the beginning, also when it is showing.
	void Show();
	OPERATIONS(Show)

private:
	void OnEnable() override;
	void OnUpdate(float dt) override;
	void OnDisable() override;

	float age_ = 0; // s
};

/// One shape of a mark, 1 m long before it is scaled.
class MarkShape : public Component {
	COMPONENT(MarkShape, Component)

public:
	/// A disc lies around its object, a lane runs ahead from it.
	CLASS_ENUM(Kind, Disc, Lane)
	Kind kind = Kind::Disc;
	Needed<SceneObject> fill;
	FIELDS(kind, fill)

	/// 0 to 1.
	void SetFilled(float part) { fill->SetLocalScale({kind == Kind::Disc ? part : 1, 1, part}); }
};
