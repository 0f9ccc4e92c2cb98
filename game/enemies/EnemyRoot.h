#pragma once
#include "engine/core/World.h"

/// Marks the object that is shown, hidden and pooled with an enemy.
class EnemyRoot : public Component {
	COMPONENT(EnemyRoot, Component)
};
