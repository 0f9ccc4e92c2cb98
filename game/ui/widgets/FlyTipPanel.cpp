/*
 * Spawns toasts on the top canvas and removes them early when a newer one needs their place or
 * Clear is called. Otherwise a toast goes when its animation calls DestroySelf.
 */
#include "game/ui/widgets/FlyTipPanel.h"

#include "engine/ui/Graphic.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(PassingTip)
REGISTER_COMPONENT(FlyTipPanel)

/// The answer to the latest tap takes the place of the one before.
static void ShowToast(const char* path, const std::string& text) {
	Ui::Spawn<FlyTipPanel>(path, Ui::CanvasTop(), [text](FlyTipPanel& toast) {
		// Toasts are matched by position, not by template: two that stand in different places can
		// be seen together. The new one is itself in this list and must be skipped.
		for (auto* other : toast.world->FindAll<FlyTipPanel>())
			if (other != &toast && other->object->Position() == toast.object->Position()) other->DestroySelf();
		toast.SetText(text);
	});
}
void FlyTipPanel::ShowFlyTip(const std::string& text) { ShowToast("UI/Prefabs/FlyTextUI", text); }
void FlyTipPanel::ShowFlyTipSmall(const std::string& text) { ShowToast("UI/Prefabs/InformTextUI", text); }
void FlyTipPanel::Clear() {
	for (auto* toast : World::Current()->FindAll<FlyTipPanel>()) toast->DestroySelf();
}
void FlyTipPanel::SetText(std::string text) {
	if (flyText) flyText->SetText(std::move(text));
}
