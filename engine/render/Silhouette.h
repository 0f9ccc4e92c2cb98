#pragma once
#include "engine/core/World.h"

/// Beside a FollowCamera: wherever something hides the target, its outline shows through, around a faint tint.
class Silhouette : public Component {
	COMPONENT(Silhouette, Component)

public:
	Color color;
	float tint = 0.15f; // how strongly the colour fills the outline
	float lineWidth = 2; // times that of other outlines
	float clearance = 0.05f; // m that a thing must stand in front of it; else what it wears or sinks into would count
	FIELDS(color, tint, lineWidth, clearance)

	/// Null while another camera is shown.
	const SceneObject* Target() const;
};
