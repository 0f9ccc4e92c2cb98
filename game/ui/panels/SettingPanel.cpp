/*
 * Shows the stored settings and carries out each change at once. Switches go through Change; the
 * lists for window mode, language and resolution derive from SettingChoice, which fills them by
 * Refresh and hands the picked index to Choose. A choice is written to SettingData, applied, then
 * saved, in that order. The mode and resolution lists also watch the screen in OnUpdate, because
 * it can change without them.
 */
#include "game/ui/panels/SettingPanel.h"

#include <algorithm>

#include "engine/render/Screen.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/util/VTUtils.h"
#include "game/data/GameData.h"
#include "game/data/SettingData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/panels/PausePanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(SettingPanel)
REGISTER_COMPONENT(SettingChoice)
REGISTER_COMPONENT(FullModeSetting)
REGISTER_COMPONENT(LanguageSetting)
REGISTER_COMPONENT(ResolutionSetting)

void SettingPanel::OnCreate() {
	const std::string& scene = world->ActiveScene();
	Ui::Show(backToMainBaseBtn, OptionPanel::MayGoHomeFrom(scene));
	// The title can be reached from here only at the main base; in other scenes this button is
	// hidden.
	if (backToTittleBtn) backToTittleBtn->SetActive(scene == SCENE_MAINBASE);
}

// Copies the stored values to the switches; a layout may lack any of them, so null toggles are
// passed over.
void SettingPanel::InitSetting() {
	const SettingData& now = *SettingData::Instance();
	for (auto& [toggle, on] : {std::pair(soundToggle, now.IsSoundOn), {musicToggle, now.IsMusicOn},
	         {vibrationToggle, now.IsVibrationOn}, {performanceToggle, now.IsPerformanceOn}, {outlineToggle, now.IsOutlineOn},
	         {floatNumberToggle, now.IsFloatingNumberOn}, {ssaoToggle, now.SSAO}, {vSyncToggle, now.VSync}})
		if (toggle) toggle->ShowOn(on);
}

/// Enters a switch, lets it take effect and keeps it.
static void Change(bool SettingData::* setting, bool on, void (SettingData::*apply)() const = nullptr) {
	// The value must be entered before `apply` runs, since that takes no argument and can only
	// read it from the settings.
	SettingData* settings = SettingData::Instance();
	settings->*setting = on;
	if (apply) (settings->*apply)();
	settings->Save();
}
void SettingPanel::OnSoundChange(bool on) { Change(&SettingData::IsSoundOn, on, &SettingData::SetSound); }
void SettingPanel::OnMusicChange(bool on) { Change(&SettingData::IsMusicOn, on, &SettingData::SetMusic); }
void SettingPanel::OnVibrationChange(bool on) { Change(&SettingData::IsVibrationOn, on, &SettingData::SetVibration); }
void SettingPanel::OnPerformanceChange(bool on) { Change(&SettingData::IsPerformanceOn, on, &SettingData::SetPerformance); }
void SettingPanel::OnOutlineChange(bool on) { Change(&SettingData::IsOutlineOn, on, &SettingData::SetOutline); }
void SettingPanel::OnSSAOChange(bool on) { Change(&SettingData::SSAO, on, &SettingData::SetSSAO); }
void SettingPanel::OnVSyncChange(bool on) { Change(&SettingData::VSync, on, &SettingData::SetVSync); }
// Nothing to apply here: the value is only stored.
void SettingPanel::OnFloatingNumberChange(bool on) { Change(&SettingData::IsFloatingNumberOn, on); }

void SettingPanel::BackToMainBase() { OptionPanel::AskForMainBase(); }
void SettingPanel::BackToTitle() { OptionPanel::AskForTitle(); }

void SettingPanel::OnAccountClick() {
	// Made at the first click and kept for later ones. It is created inactive, beside this panel
	// under the same parent; if it can't be made, the click does nothing.
	if (!account_)
		if (SceneObject* made =
		        world->Instantiate("UI/Prefabs/Setting/AccountPanel", {.parent = object->Parent(), .inactive = true}))
			account_ = made->GetComponent<ModalPanel>();
	if (account_) account_->Show();
}

// ---- Choices

void SettingChoice::OnCreate() {
	if (auto* list = GetComponent<OptionList>()) list->onChange.Add(this, &SettingChoice::Choose);
}
void SettingChoice::OnEnable() { Show(); }
// Refills the list from the current state, at each enabling and whenever a subclass finds its list
// out of date.
void SettingChoice::Show() {
	if (auto* list = GetComponent<OptionList>()) Refresh(*list);
}

// The order is a rule: index 0 is windowed and 1 is full, so that IsFull() serves as the chosen
// index and bool(index) as the wish for full screen.
static constexpr ScreenMode OfferedModes[] = {ScreenMode::Windowed, ScreenMode::FullScreenWindow};

void FullModeSetting::OnCreate() {
	SettingChoice::OnCreate();
	// The names of the modes are translated, so they must be made again when the language changes.
	EventManager::StartListening(EVENT_SYSTEM_LANGUAGECHANGE, this, &FullModeSetting::Show);
}
void FullModeSetting::Refresh(OptionList& list) {
	std::vector<std::string> names;
	for (ScreenMode mode : OfferedModes) names.push_back(StringTemplate::TextOf("FullScreenMode:" + ToText(mode)));
	list.SetOptions(names, world->Get<Screen>().IsFull());
	wasFull_ = world->Get<Screen>().IsFull();
}
void FullModeSetting::OnUpdate(float) {
	if (wasFull_ != world->Get<Screen>().IsFull()) Show(); // there is a key for it
}
void FullModeSetting::Choose(int index) {
	SettingData* settings = SettingData::Instance();
	// Picking the mode that is on already neither applies nor saves anything.
	if (bool(index) == world->Get<Screen>().IsFull()) return;
	settings->FullScreenMode = int(OfferedModes[index]);
	settings->SetFullMode();
	settings->Save();
}

void LanguageSetting::Refresh(OptionList& list) {
	std::vector<std::string> names;
	int chosen = 0;
	for (const LanguageStruct& language : supportLanguages) {
		// Compared by code, not by the enum's value. While names is being filled, its size is the
		// index of the row about to be added; with no match the first row stays chosen.
		if (VTUtils::CodeOf(SystemLanguage(language.systemLanguage)) == VTUtils::GetLanguage()) chosen = int(names.size());
		names.push_back(language.languageName);
	}
	list.SetOptions(names, chosen);
}
void LanguageSetting::Choose(int index) {
	SettingData* settings = SettingData::Instance();
	// The index is that of supportLanguages, as Refresh adds one row for each entry and skips
	// none.
	settings->Language = supportLanguages[size_t(index)].systemLanguage;
	settings->SetLanguage();
	settings->Save();
}

// Offers the resolutions that fit the largest window, the present size and a size that the player
// made by dragging. In full screen only the present size is listed.
void ResolutionSetting::Refresh(OptionList& list) {
	auto& screen = world->Get<Screen>();
	shown_ = screen.Size();
	sizes_.clear();
	if (!screen.IsFull())
		std::ranges::copy_if(screen.Resolutions(), std::back_inserter(sizes_),
		    [most = screen.LargestWindow()](Int2 size) { return size.x <= most.x && size.y <= most.y; });
	// A window of 1000 x 700 that is not among the resolutions is remembered in own_. If the
	// player then picks 1280 x 720, the list still offers 1000 x 700 to go back to.
	if (screen.Mode() == ScreenMode::Windowed && std::ranges::find(sizes_, shown_) == sizes_.end()) own_ = shown_;
	sizes_.push_back(shown_);
	if (!screen.IsFull() && own_) sizes_.push_back(*own_);
	auto smaller = [](Int2 a, Int2 b) { return std::pair(a.x, a.y) < std::pair(b.x, b.y); };
	// By width, then height. The sorting must come first, since unique drops only neighbours, and
	// the present size may have been added up to three times.
	std::sort(sizes_.begin(), sizes_.end(), smaller);
	sizes_.erase(std::unique(sizes_.begin(), sizes_.end()), sizes_.end());
	std::vector<std::string> names;
	int chosen = 0;
	for (Int2 size : sizes_) {
		if (size == screen.Size()) chosen = int(names.size());
		names.push_back(std::to_string(size.x) + " x " + std::to_string(size.y));
	}
	list.SetOptions(names, chosen);
}
void ResolutionSetting::OnUpdate(float) {
	if (shown_ != world->Get<Screen>().Size()) Show(); // the player has dragged the window's edge, or changed its mode
}
void ResolutionSetting::Choose(int index) {
	SettingData* settings = SettingData::Instance();
	// The index belongs to sizes_ as Refresh last left it, so the list and sizes_ must change
	// together. The present size needs no change.
	if (sizes_[size_t(index)] == world->Get<Screen>().Size()) return;
	settings->Resolution = sizes_[size_t(index)];
	settings->SetResolution();
	settings->Save();
}
