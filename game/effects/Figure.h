#pragma once
#include "engine/core/SceneObject.h"

/// What is seen of an actor or of its remains: the meshes below its child "Model".
namespace Figure {
/// Null when it has none.
inline SceneObject* Of(const SceneObject& actor) { return actor.Find("Model"); }
/// The box around the meshes that are shown on and below a part, in the part's own measure.
Bounds Extent(const SceneObject& part);
} // namespace Figure
