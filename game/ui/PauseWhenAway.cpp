#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/ui/widgets/PanelBase.h"

namespace {
/// Opens the pause menu when the player turns to another window or takes a call, so that the fight waits.
class PauseWhenAway : public Component {
	COMPONENT(PauseWhenAway, Component)

	Ref<ModalPanel> menu;
	FIELDS(menu)

	void OnFocus(bool focused) override { OnPause(!focused); }
	void OnPause(bool away) override {
		bool running = GameManager::IsPlaying() && world->time.scale > 0; // a panel or an advert may hold it already
		if (away && running && menu && !LoadingScene::Loading()) menu->Show();
	}
};
REGISTER_COMPONENT(PauseWhenAway)
} // namespace
