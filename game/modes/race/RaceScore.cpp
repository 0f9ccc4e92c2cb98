/*
 * Gives out a thing's score once.
 */
#include "game/modes/race/RaceScore.h"

REGISTER_COMPONENT(RaceScore)

int RaceScore::Take() {
	// Score is still read after this, so Destroy must not free the component at once.
	world->Destroy(this);
	return std::exchange(Score, 0);
}
