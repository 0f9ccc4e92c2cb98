/*
 * Spawns a message prefab under the top canvas and fills in its text once it exists. Both sizes
 * share ShowToast and differ only in the prefab; without that canvas the message is dropped.
 */
#include "game/ui/FlyTipPanel.h"

#include "engine/ui/Graphic.h"
#include "game/core/ResMgr.h"

REGISTER_COMPONENT(FlyTipPanel)

static void ShowToast(const char* path, const std::string& text) {
	SceneObject* canvas = World::Current()->FindObject("Common/CanvasTop");
	if (!canvas) return;
	// The lambda holds its own copy of the text, so the caller's string needn't outlive the call.
	ResMgr::InstantiatePrefab(path, canvas, [text](SceneObject* toast) {
		if (auto* panel = toast ? toast->GetInChildren<FlyTipPanel>(true) : nullptr) panel->SetText(text);
	});
}
void FlyTipPanel::ShowFlyTip(const std::string& text) { ShowToast("UI/Prefabs/FlyTextUI", text); }
void FlyTipPanel::ShowFlyTipSmall(const std::string& text) { ShowToast("UI/Prefabs/InformTextUI", text); }
void FlyTipPanel::SetText(std::string text) {
	if (flyText) flyText->SetText(std::move(text));
}
