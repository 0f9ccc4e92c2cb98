#pragma once
#include "engine/core/World.h"

class LevelPart;

/// Lets any room of the endless run be fought by itself, as strong as a run's first and without rewards or doors.
/// Who walks out of a won room comes to the next file.
class RoomTour : public Component {
	COMPONENT(RoomTour, Component)

public:
	/// The paths of all rooms that have `piece` in them.
	static std::vector<std::string> Rooms(std::string_view piece = "");
	/// Goes to the first such room: "Sewer_P3".
	void Enter(std::string piece);
	OPERATIONS(Enter)

	Ref<LevelPart> room;

private:
	void OnStart() override;
	void OnUpdate(float dt) override;

	std::string first = "Garden_P1_";
	FIELDS(first)

	std::string path_;
};
