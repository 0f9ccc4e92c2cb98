#pragma once
#include "engine/core/World.h"
#include "game/flow/rules/EndlessStageConfig.h"

class LevelPart;

/// Begins a run in the scene "Endless" and loads rooms of the first zone: who reaches the exit of one comes to the
/// next. The elite's room is the last.
class EndlessStageGenerator : public Component {
	COMPONENT(EndlessStageGenerator, Component)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void LayRoom(EndlessPartType kind);

	float healAtDoor = 0.5f; // share of the hit points that comes back on leaving a room
	int roomCount = 4; // before the elite's
	FIELDS(healAtDoor, roomCount)

	Ref<LevelPart> room_;
	bool isLastRoom_ = false;
};
