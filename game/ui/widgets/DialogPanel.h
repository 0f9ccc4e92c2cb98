#pragma once
#include "game/ui/widgets/PanelBase.h"

class Button;
class Text;

/// A question to the player, or a notice. Each call makes one, which ends with the answer.
class DialogPanel : public ModalPanel {
	COMPONENT(DialogPanel, ModalPanel)

public:
	using Action = std::function<void()>;
	// The texts are in the player's language already. `okAction` may be empty; it runs after the dialog's pause has ended.
	/// Asks before something is lost: the focus begins on the way back.
	static void ShowDialog(const std::string& title, const std::string& content, Action okAction, bool pauseGame);
	/// Offers something: the focus begins on OK.
	static void ShowDialogNew(const std::string& title, const std::string& content, Action okAction, bool pauseGame);
	/// Tells something: OK is the only answer.
	static void ShowDialogOK(const std::string& title, const std::string& content, Action okAction, bool pauseGame);

	void InitDialog(const std::string& title, const std::string& content, Action okAction, bool pause);
	void OnOKClick();
	void OnNoClick() { Close(); }

private:
	Ref<Text> titleLabel, contentLabel;
	Ref<Button> okButton, closeButton;
	FIELDS(titleLabel, contentLabel, okButton, closeButton)
	OPERATIONS(OnOKClick, OnNoClick)

	void OnCreate() override;
	void OnClose() override { world->Destroy(object); }

	Action okAction_;
};
