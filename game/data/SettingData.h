#pragma once
#include "game/core/save/GameDataBase.h"

/// A size in pixels, as saves keep it.
struct SavedSize {
	int x = 0, y = 0;
	FIELDS(x, y)

	SavedSize() = default;
	SavedSize(Int2 size) : x(size.x), y(size.y) {}
	operator Int2() const { return {x, y}; }
};

/// What the player has set, and how each of it takes effect. Whoever changes a field applies and saves it.
struct SettingData : GameDataBase<SettingData> {
	static constexpr const char* Key = "SettingData";
	using Base_ = GameDataBase<SettingData>;

	bool IsFirstInit = true;
	bool IsMusicOn = true, IsSoundOn = true;
	float MasterVolume = 1, MusicVolume = 1, SoundVolume = 1; // only stored
	bool IsVibrationOn = true;
	bool IsPerformanceOn = true; // as smooth as the display allows
	bool IsOutlineOn = true;
	SavedSize Resolution; // of the window; 0: not chosen
	int FullScreenMode = 0; // the number of a ScreenMode
	bool VSync = true, SSAO = false;
	bool IsFloatingNumberOn = true; // damage numbers
	int Language = DeviceLanguage(); // as the engine numbers them: 6 and 40 are simplified Chinese, 10 is English
	FIELDS(IsFirstInit, IsMusicOn, IsSoundOn, MasterVolume, MusicVolume, SoundVolume, IsVibrationOn, IsPerformanceOn, IsOutlineOn,
	    Resolution, FullScreenMode, VSync, SSAO, IsFloatingNumberOn, Language)

	/// The first use applies what has to be right from the start on.
	static SettingData* Instance();
	void Save() const { SaveData(); }

	void Init();
	void SetSound() const;
	void SetMusic() const;
	void SetVibration() const;
	void SetPerformance() const;
	void SetOutline() const;
	void SetSSAO() const;
	void SetVSync() const;
	void SetFullMode() const;
	void SetResolution();
	/// Texts are read anew, and EVENT_SYSTEM_LANGUAGECHANGE tells who shows some.
	void SetLanguage() const;

	static constexpr int PhoneLines = 810; // of the world's picture: a phone's display is too dense to show more
	/// The largest whole part of the display's rate that is no less than `minRefreshRate`: 144 Hz gives 72.
	static int CalculateMinimumRefreshRate(float refreshRate, float minRefreshRate);

private:
	static int DeviceLanguage();
};
