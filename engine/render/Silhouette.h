#pragma once
#include "engine/core/World.h"

/// Beside a FollowCamera: wherever something hides the target, its shape shows through in one colour.
class Silhouette : public Component {
	COMPONENT(Silhouette, Component)

public:
	Color color, outline{0.16f, 0.1f, 0.16f, 1};
	float clearance = 0.4f; // m that a thing must stand in front of it; else the ground would count, and all it touches
	FIELDS(color, outline, clearance)

	/// Null while another camera is shown.
	const SceneObject* Target() const;
};
