#pragma once
#include <optional>

#include "game/ui/widgets/PanelBase.h"

class OptionList;
class Toggle;

/// The player's settings. Every change is applied at once and saved. The game stands still meanwhile.
class SettingPanel : public ModalPanel {
	COMPONENT(SettingPanel, ModalPanel)

public:
	Ref<Toggle> soundToggle, musicToggle, vibrationToggle, performanceToggle, outlineToggle, floatNumberToggle, ssaoToggle,
	    vSyncToggle;
	Ref<SceneObject> backToMainBaseBtn, backToTittleBtn;
	FIELDS(soundToggle, musicToggle, vibrationToggle, performanceToggle, outlineToggle, floatNumberToggle, ssaoToggle,
	    vSyncToggle, backToMainBaseBtn, backToTittleBtn)

	void OnSettingClick() { Show(); }
	void OnCloseClick() { Close(); }
	/// Shows the settings as they are.
	void InitSetting();

	// What the toggles and buttons call:
	void OnSoundChange(bool on);
	void OnMusicChange(bool on);
	void OnVibrationChange(bool on);
	void OnPerformanceChange(bool on);
	void OnOutlineChange(bool on);
	void OnSSAOChange(bool on);
	void OnVSyncChange(bool on);
	void OnFloatingNumberChange(bool on);
	void BackToMainBase();
	void BackToTitle();
	/// Opens the online services.
	void OnAccountClick();
	OPERATIONS(OnSettingClick, OnCloseClick, OnSoundChange, OnMusicChange, OnVibrationChange, OnPerformanceChange,
	    OnOutlineChange, OnSSAOChange, OnVSyncChange, OnFloatingNumberChange, BackToMainBase, BackToTitle, OnAccountClick)

private:
	void OnCreate() override;
	void OnEnable() override { InitSetting(); }

	Ref<ModalPanel> account_;
};

/// A setting that is chosen from the OptionList beside it.
class SettingChoice : public Component {
	COMPONENT(SettingChoice, Component)

protected:
	void OnCreate() override;
	void OnEnable() override;
	/// Fills the list, with the one that holds now.
	virtual void Refresh(OptionList& list) = 0;
	virtual void Choose(int index) = 0;
	/// Again, since something has changed.
	void Show();
};

/// In a window or on the full screen.
class FullModeSetting : public SettingChoice {
	COMPONENT(FullModeSetting, SettingChoice)
	void OnCreate() override;
	void Refresh(OptionList& list) override;
	void Choose(int index) override;
	void OnUpdate(float dt) override;
	bool wasFull_ = false;
};

class LanguageSetting : public SettingChoice {
	COMPONENT(LanguageSetting, SettingChoice)

public:
	struct LanguageStruct {
		int systemLanguage = 10; // the number of a SystemLanguage
		std::string languageName; // as its speakers write it
		FIELDS(systemLanguage, languageName)
	};
	std::vector<LanguageStruct> supportLanguages;
	FIELDS(supportLanguages)

private:
	void Refresh(OptionList& list) override;
	void Choose(int index) override;
};

/// The window's size, from those that the display offers and has room for. In full screen there is only the display's own.
class ResolutionSetting : public SettingChoice {
	COMPONENT(ResolutionSetting, SettingChoice)
	void Refresh(OptionList& list) override;
	void Choose(int index) override;
	void OnUpdate(float dt) override;
	std::vector<Int2> sizes_;
	Int2 shown_{0, 0}; // the screen's size
	std::optional<Int2> own_; // of a window that was dragged to a size which the display doesn't list
};
