#pragma once
#include "engine/core/World.h"
#include "engine/input/InputAction.h"

class Button;
class Image;
class Text;
class UISortOrder;

/// Shows which key or pad button does an action, for the device that the player holds. Fingers need no prompt.
class PromptIcon : public Component {
	COMPONENT(PromptIcon, Component)

public:
	InputAction action;
	bool show = true; // off: the action works, unseen
	Ref<Image> icon;
	Ref<Text> label; // the name of a control that has no picture of its own
	FIELDS(action, show, icon, label)

	/// Whether its action would do anything now.
	void SetAvailable(bool available);

private:
	void OnCreate() override;
	void OnEnable() override { Refresh(); }
	void Refresh();

	bool available_ = true;
};

/// Presses the button on or above its object when an action of keys or pad happens, as long as its panel is the topmost.
/// The key of a button that has opened a panel closes it again.
class UIBtnBind : public Component {
	COMPONENT(UIBtnBind, Component)

public:
	InputAction actionRef; // that of the PromptIcon beside it when not set
	Optional<Button> bindBtn;
	bool withClickAni = true; // the button dips and clicks
	int reach = 0; // it also works below panels with up to this number, where these have nothing to do for its keys

	bool CanClick() const { return canClick; }
	/// Also shows or hides the prompt.
	void SetCanClick(bool can);

private:
	bool canClick = true;
	FIELDS(actionRef, bindBtn, withClickAni, reach, canClick)
	OPERATIONS(SetCanClick)

	void OnCreate() override;
	void OnEnable() override;
	void OnDisable() override { actionRef.Disable(); }
	void OnPress(const InputContext& press);
	void Click();
	bool WorksFromBelow() const;
	/// Who answers one of its controls in a panel, or null. Of all devices, or of that whose paths begin so.
	UIBtnBind* TwinIn(const UISortOrder& panel, std::string_view device = "") const;
	void NoteOpened();
	void CloseOpened(const InputDevice& device);
	void OnRelease(const InputContext& release);
	void MoveButton(float y);

	Ref<UISortOrder> panel_;
	Ref<UISortOrder> opened_; // by the last click, also with a pointer
	Ref<PromptIcon> promptIcon_;
	int64_t showFrame_ = 0;
	float savePosY_ = 0;
	bool isPress_ = false;
};
