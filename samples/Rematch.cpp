#include "engine/core/World.h"
#include "game/core/GameManager.h"

/// A sample's fight begins as a new one, and again a few seconds after it was lost.
class Rematch : public Component {
	COMPONENT(Rematch, Component)

	void OnStart() override {
		GameManager::Instance()->ChangeGameState(GameState::Prepare);
		Run(AfterDefeat());
	}
	Task AfterDefeat() {
		constexpr float Mourning = 3; // s
		do {
			co_await Until([] { return GameManager::State() == GameState::Fail; });
			co_await RealSeconds(Mourning);
		} while (GameManager::State() != GameState::Fail);
		world->LoadScene(world->ActiveScene());
	}
};
REGISTER_COMPONENT(Rematch)
