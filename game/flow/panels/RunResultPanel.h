#pragma once
#include "game/ui/widgets/PanelBase.h"

class Text;

/// Comes up a moment after a run was won or lost, and tells how far it went.
class RunResultPanel : public ModalPanel {
	COMPONENT(RunResultPanel, ModalPanel)

	void OnGameStateChange(GameState state) override;
	void OnOpen() override;

	float delay = 1.5f; // s of real time to see the end
	Needed<Text> title, rooms, kills, bodies;
	FIELDS(delay, title, rooms, kills, bodies)
};
