#pragma once
#include "engine/core/Event.h"
#include "engine/core/World.h"

/// News that lies on nothing that is read just then. It waits while a panel has the player to itself, and until what came before
/// it at its place is gone. A panel that opens meanwhile hides it, and it comes again unless there was time to read it.
class TakesTurn : public Component {
	COMPONENT(TakesTurn, Component)

public:
	Event<> onRead; // there was time for it

private:
	float readingTime = 2; // real s
	FIELDS(readingTime)

	void OnUpdate(float dt) override;
	bool IsTurn() const;

	float shownFor_ = 0; // real s
};
