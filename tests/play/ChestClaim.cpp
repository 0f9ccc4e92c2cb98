/*
 * Runs the world frame by frame until the main base is active and nothing loads, tapping the chest
 * panel's buttons once it reports that it can close.
 */
#include "tests/play/ChestClaim.h"

#include "game/core/scenes/LoadingScene.h"
#include "game/modes/ChestBarPanel.h"

static constexpr double ChestPatience = 60; // real s

std::string ClaimChests(World& world, Autopilot& pilot, bool doubles) {
	double until = world.time.realNow + ChestPatience;
	bool asked = false;
	while (world.ActiveScene() != GameConstant::SCENE_MAINBASE || LoadingScene::Loading()) {
		if (world.errorCount) return world.errors.front();
		if (world.time.realNow > until) return "the chests don't lead home";
		world.Frame(1 / 60.0f);
		auto* panel = world.Find<ChestBarPanel>();
		if (!panel || !panel->CheckCanClose()) continue;
		SceneObject* advert = panel->object->Find("Window/Buttons/Advert");
		// An advert button that isn't active sends it straight home; `asked` stays set after the
		// first accepted tap.
		if (!doubles || !advert->IsActive())
			pilot.Tap(panel->object->Find("Window/Buttons/Home"));
		else if (!asked)
			asked = pilot.Tap(advert);
	}
	return "";
}
