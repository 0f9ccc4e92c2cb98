#include "game/input/UIBtnBind.h"

#include <algorithm>
#include <cctype>

#include "engine/input/Input.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameManager.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/sound/Sound2D.h"
#include "game/input/UIManager.h"

REGISTER_COMPONENT(PromptIcon)
REGISTER_COMPONENT(UIBtnBind)

namespace {
constexpr int DeafFrames = 5; // after a button appears: the press that brought it up is not meant for it
constexpr float PressDepth = 5; // units
constexpr float PressTime = 0.05f; // s
constexpr float LetterWidth = 15; // units that a key cap grows with each further letter

struct Prompt {
	std::string picture, name;
};

/// How a control is shown: "buttonEast", "space".
Prompt PromptOf(std::string control) {
	static constexpr std::pair<const char*, const char*> ShortNames[] = {{"escape", "Esc"}, {"leftShoulder", "LB"},
	    {"rightShoulder", "RB"}, {"leftTrigger", "LT"}, {"rightTrigger", "RT"}, {"rightStickPress", "R3"}};
	if (control.starts_with("button")) return {"UI/Icons/Pad" + control.substr(6), ""};
	for (auto& [full, name] : ShortNames)
		if (control == full) control = name;
	bool isArrow = control.starts_with("dpad/");
	if (isArrow) control.erase(0, 5);
	control[0] = char(std::toupper(control[0]));
	return isArrow ? Prompt{"UI/Icons/" + control, ""} : Prompt{"", control};
}

/// Only letters and signs wander over the keyboard from country to country.
std::string LabelOf(const std::string& key) { return key.size() == 1 ? Input::KeyLabel(key) : key; }

/// How the paths of its controls begin; who has the mouse in one hand has the other on the keys.
std::string_view PathsOf(const InputDevice& device) { return device.kind == DeviceKind::Gamepad ? "<Gamepad>/" : "<Keyboard>/"; }

/// The action's first control on this device.
std::optional<Prompt> PromptFor(const InputAction& action, const InputDevice& device) {
	if (device.kind == DeviceKind::Touchscreen) return std::nullopt;
	bool isPad = device.kind == DeviceKind::Gamepad;
	std::string_view prefix = PathsOf(device);
	for (const InputBinding& binding : action.bindings)
		if (binding.path.starts_with(prefix)) {
			std::string control = binding.path.substr(prefix.size());
			return PromptOf(isPad ? control : LabelOf(control));
		}
	return std::nullopt;
}

bool Has(const InputAction& action, std::string_view path) {
	return std::ranges::find(action.bindings, path, &InputBinding::path) != action.bindings.end();
}
} // namespace

// ---- PromptIcon

void PromptIcon::OnCreate() {
	world->Get<Input>().onDeviceChange.Add(this, [this](InputDevice&) { Refresh(); });
}
void PromptIcon::SetAvailable(bool available) {
	available_ = available;
	Refresh();
}
void PromptIcon::Refresh() {
	if (!icon || !label) return;
	auto prompt = show && available_ ? PromptFor(action, *world->Get<Input>().LastUsed()) : std::nullopt;
	SceneObject* cap = label->object->Parent();
	icon->object->SetActive(prompt && prompt->name.empty());
	cap->SetActive(prompt && !prompt->name.empty());
	if (!prompt) return;
	if (prompt->name.empty()) return icon->SetPicture(prompt->picture);
	label->SetText(prompt->name);
	Rect& rect = Rect::Of(*cap);
	rect.SetWidth(rect.Size().y + LetterWidth * float(prompt->name.size() - 1));
}

// ---- UIBtnBind

void UIBtnBind::OnCreate() {
	if (!actionRef.IsSet()) promptIcon_ = GetComponent<PromptIcon>();
	if (promptIcon_) actionRef = promptIcon_->action;
	if (!actionRef.IsSet())
		return LogError("需要添加InputActionReference:" + (object->Parent() ? object->Parent() : object)->Name());
	if (!bindBtn) bindBtn = object->GetInParents<Button>();
	panel_ = &UISortOrder::Require(*object, (bindBtn ? bindBtn->object : object)->Name());
	if (bindBtn) bindBtn->onClick.Add(this, [this] { world->After(this, 0, [this] { NoteOpened(); }).Real(); });
	actionRef.started.Add(this, &UIBtnBind::OnPress);
	actionRef.canceled.Add(this, &UIBtnBind::OnRelease);
	SetCanClick(canClick);
}
void UIBtnBind::OnEnable() {
	actionRef.Enable();
	showFrame_ = world->time.frame;
}
void UIBtnBind::SetCanClick(bool can) {
	canClick = can;
	if (promptIcon_) promptIcon_->SetAvailable(can);
}

void UIBtnBind::OnPress(const InputContext& press) {
	// The left mouse button presses what it points at, or steers.
	if (press.device && press.device->IsPointer() && world->Get<Input>().Pressed("<Pointer>/press")) return;
	if (!bindBtn || !canClick || !panel_) return;
	if (LoadingScene::Loading() || GameManager::IsStageLoading()) return;
	if (!panel_->OwnsInput()) {
		if (!press.device) return;
		if (!WorksFromBelow()) return CloseOpened(*press.device);
	}
	if (withClickAni) {
		isPress_ = true;
		bindBtn->Highlight(true);
		world->tweens.Kill(this, true);
		savePosY_ = Rect::Of(*bindBtn->object).Position().y;
		MoveButton(savePosY_ - PressDepth);
	}
	Click();
}
void UIBtnBind::Click() {
	bool listens = world->time.frame - showFrame_ >= DeafFrames && !world->Get<UiSystem>().IsResting();
	if (listens && bindBtn && bindBtn->interactable) bindBtn->onClick.Raise();
}

UIBtnBind* UIBtnBind::TwinIn(const UISortOrder& panel, std::string_view device) const {
	for (UIBtnBind* bind : panel.object->GetAllInChildren<UIBtnBind>())
		for (const InputBinding& own : actionRef.bindings)
			if (bind->canClick && own.path.starts_with(device) && Has(bind->actionRef, own.path)) return bind;
	return nullptr;
}
/// What Escape closes, a pad closes, too: its Start has no more to do there than Escape.
bool UIBtnBind::WorksFromBelow() const {
	UISortOrder* top = UIManager::Instance()->Highest();
	return top && top->sortOrder <= reach && !TwinIn(*top);
}

void UIBtnBind::NoteOpened() {
	auto* all = UIManager::Instance();
	opened_ = all && all->Highest() != panel_ ? all->Highest() : nullptr;
}
/// The key that opened a panel closes it again, as Escape does, unless it has something else to do in there.
void UIBtnBind::CloseOpened(const InputDevice& device) {
	if (!opened_ || opened_ != UIManager::Instance()->Highest() || Has(actionRef, "<Keyboard>/enter")) return;
	if (TwinIn(*opened_, PathsOf(device))) return;
	for (UIBtnBind* bind : opened_->object->GetAllInChildren<UIBtnBind>())
		if (bind->canClick && Has(bind->actionRef, "<Keyboard>/escape")) return bind->Click();
}
void UIBtnBind::OnRelease(const InputContext&) {
	if (!std::exchange(isPress_, false) || !bindBtn) return;
	Sound2D::PlayEffect("Audio/Button2");
	world->tweens.Kill(this);
	MoveButton(savePosY_);
	bindBtn->Highlight(false);
}
void UIBtnBind::MoveButton(float y) {
	Ref<Rect> rect = &Rect::Of(*bindBtn->object);
	auto put = [rect](float now) {
		if (rect) rect->SetPosition({rect->Position().x, now});
	};
	world->tweens.To(this, rect->Position().y, y, PressTime, put).Ease(Ease::Linear).Real();
}
