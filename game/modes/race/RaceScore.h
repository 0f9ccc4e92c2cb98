#pragma once
#include "engine/core/World.h"

/// What a thing is worth: to the car that rams or shoots it, and as rubbish to a clean-up.
class RaceScore : public Component {
	COMPONENT(RaceScore, Component)

public:
	int Score = 1;
	bool b_Enemy = true; // else it slows the car that rams it, as a building does
	FIELDS(Score, b_Enemy)

	/// Hands the score out and removes itself; 0 from the second time on.
	int Take();
};
