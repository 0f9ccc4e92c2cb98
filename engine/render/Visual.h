#pragma once
#include "engine/core/World.h"

/// Anything that the Renderer draws.
class Visual : public Component {
	COMPONENT(Visual, Component)

private:
	friend struct RenderPasses;
	const class ModelView* shownIn_ = nullptr; // as of that frame; the others are in the world
	int64_t shownAt_ = -1;
};
