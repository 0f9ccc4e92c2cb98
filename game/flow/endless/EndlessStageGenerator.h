#pragma once
#include "engine/core/World.h"
#include "game/flow/rules/EndlessStageConfig.h"

class LevelPart;

/// Begins a run in the scene "Endless" and lays the rooms of the first zone in a row: each one that is won brings the
/// next, at its child "Next". The elite's room is the last.
class EndlessStageGenerator : public Component {
	COMPONENT(EndlessStageGenerator, Component)

	void OnStart() override;
	void OnRoomClear();
	void LayRoom(EndlessPartType kind, Vec3 at);

	float healAtDoor = 0.5f; // share of the hit points that comes back on leaving a room
	FIELDS(healAtDoor)

	Ref<LevelPart> room_;
	bool isLastRoom_ = false;
};
