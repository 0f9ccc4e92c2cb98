#pragma once
#include "engine/core/World.h"

/// What a room shows when it is won: stands with rewards, doors to the next rooms.
class RoomFinish : public Component {
	COMPONENT(RoomFinish, Component)

public:
	/// That of the room in which something stands, or null.
	static RoomFinish* Around(const SceneObject& thing);

	virtual void Show() = 0;
	/// The boss fell in a room whose reward was taken before.
	virtual void ShowBossReward() {}
	/// Its reward has been taken: the ways on open, where it has any.
	virtual void OpenDoor() {}
	/// Where it leads on from the room.
	virtual SceneObject* WayOn() const { return object; }
	/// The player has the stage's key.
	virtual void GameFinish() {}
};
