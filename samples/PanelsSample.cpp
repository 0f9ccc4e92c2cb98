#include "game/flow/panels/ChapterPanels.h"

/// What the buttons of "samples/panels" can't call by themselves.
class PanelsSample : public Component {
	COMPONENT(PanelsSample, Component)

	void NewBuilding(GameConstant::GameType mode) { GetBuilderPanel::ShowNewBuilder(mode, {}); }
	OPERATIONS(NewBuilding)
};
REGISTER_COMPONENT(PanelsSample)
