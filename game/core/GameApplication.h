#pragma once
#include "game/core/bridge/VTApplication.h"

/// The first component to run. It wakes the bridge, applies the player's settings, brings the managers up and goes on to
/// the title. There is one; it outlives all scenes.
class GameApplication : public VTApplication {
	COMPONENT(GameApplication, VTApplication)

public:
	/// Made at the first request where the first scene didn't bring it; the current scene stays then.
	static GameApplication* Instance();

private:
	void OnCreate() override;
	void OnStart() override;
	bool IsListening() const override { return managersStand_; }
	Task DelayStartGame();

	bool managersStand_ = false;
};
