#pragma once
#include "engine/core/World.h"

/// Anything that the Renderer draws.
class Visual : public Component {
	COMPONENT(Visual, Component)
};
