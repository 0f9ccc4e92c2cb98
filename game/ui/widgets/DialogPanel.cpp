/*
 * Opens a dialog from one of three templates and carries the player's answer back. The static
 * calls go through Ask, whose callback hands the texts and the action to InitDialog once the
 * dialog is spawned. OK closes it and then runs the action; No just closes it, and closing
 * destroys the object.
 */
#include "game/ui/widgets/DialogPanel.h"

#include "engine/ui/Widgets.h"
#include "game/input/UIManager.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(DialogPanel)

static void Ask(const char* path, const std::string& title, const std::string& content, DialogPanel::Action ok, bool pause) {
	// The lambda copies the texts and the action, so it doesn't depend on the caller's references.
	Ui::Spawn<DialogPanel>(path, Ui::CanvasTop(), [=](DialogPanel& dialog) { dialog.InitDialog(title, content, ok, pause); });
}
void DialogPanel::ShowDialog(const std::string& title, const std::string& content, Action okAction, bool pauseGame) {
	Ask("UI/Prefabs/Dialog", title, content, std::move(okAction), pauseGame);
}
void DialogPanel::ShowDialogNew(const std::string& title, const std::string& content, Action okAction, bool pauseGame) {
	Ask("UI/Prefabs/DialogNew", title, content, std::move(okAction), pauseGame);
}
void DialogPanel::ShowDialogOK(const std::string& title, const std::string& content, Action okAction, bool pauseGame) {
	Ask("UI/Prefabs/Dialog_OK", title, content, std::move(okAction), pauseGame);
}

// A template's own order is kept if it is higher: with the highest open at 5, an order of 3
// becomes 6, while 10 stays 10.
void DialogPanel::OnCreate() {
	if (okButton) okButton->onClick.Add(this, &DialogPanel::OnOKClick);
	if (closeButton) closeButton->onClick.Add(this, &DialogPanel::OnNoClick);
	// Above the dialogs that are open already: one key answers one question.
	if (auto* layer = GetComponent<UISortOrder>())
		layer->sortOrder = std::max(layer->sortOrder, UIManager::Instance()->HighestOrder() + 1);
}

// Show comes last, so the dialog opens with its texts, action and pause setting in place.
void DialogPanel::InitDialog(const std::string& title, const std::string& content, Action okAction, bool pause) {
	Ui::SetText(titleLabel, title);
	Ui::SetText(contentLabel, content);
	okAction_ = std::move(okAction);
	pauseGame = pause;
	Show();
}

// A press that comes when the dialog isn't open is dropped and can't run the action.
void DialogPanel::OnOKClick() {
	if (!IsOpen()) return;
	Close();
	if (okAction_) okAction_();
}
