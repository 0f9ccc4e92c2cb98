#include "game/ui/widgets/FlyTipPanel.h"

#include "engine/ui/Graphic.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(PassingTip)
REGISTER_COMPONENT(FlyTipPanel)

static void ShowToast(const char* path, const std::string& text) {
	Ui::Spawn<FlyTipPanel>(path, Ui::CanvasTop(), [text](FlyTipPanel& toast) { toast.SetText(text); });
}
void FlyTipPanel::ShowFlyTip(const std::string& text) { ShowToast("UI/Prefabs/FlyTextUI", text); }
void FlyTipPanel::ShowFlyTipSmall(const std::string& text) { ShowToast("UI/Prefabs/InformTextUI", text); }
void FlyTipPanel::SetText(std::string text) {
	if (flyText) flyText->SetText(std::move(text));
}
