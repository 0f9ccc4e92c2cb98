#include "engine/core/World.h"

namespace {
/// Switches its object off and on again and again, so that an effect can be studied.
class Replay : public Component {
	COMPONENT(Replay, Component)

	float every = 2; // s
	FIELDS(every)

	void OnEnable() override {
		world->After(this, every, [this] {
			object->SetActive(false);
			object->SetActive(true);
		});
	}
};
REGISTER_COMPONENT(Replay)
} // namespace
