#pragma once
#include "engine/core/World.h"

/// A spawner that works through a list of waves.
class EnemySpawn : public Component {
	COMPONENT(EnemySpawn, Component)

public:
	/// The room is over: no more waves come.
	virtual void ClearAllWave() = 0;
};
