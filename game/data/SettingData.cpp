/*
 * Applies the player's stored settings to sound, vibration, renderer, screen and texts. The first
 * call of Instance in a world runs Init, which goes through the setters and then listens to the
 * window, so that a size or mode changed there gets into the save. After that, a changed field
 * takes effect when its setter is called.
 */
#include "game/data/SettingData.h"

#include <cmath>

#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/bridge/DeviceQuality.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/VTUtils.h"
#include "game/data/tables/TextTable.h"

static constexpr Int2 SmallestResolution{480, 270}, LargestResolution{7680, 4320}; // that a save may ask for

static World& TheWorld() { return *World::Current(); }

int SettingData::DeviceLanguage() { return int(VTUtils::DeviceLanguage()); }

SettingData* SettingData::Instance() {
	struct Applied {
		bool is = false;
	};
	SettingData* settings = &GameDataBase::Instance();
	// The flag belongs to the world and is raised before Init runs, so a call of Instance from
	// within Init returns the settings and doesn't start Init again.
	if (!std::exchange(TheWorld().Get<Applied>().is, true)) settings->Init();
	return settings;
}

void SettingData::Init() {
	auto& screen = TheWorld().Get<Screen>();
	if (std::exchange(IsFirstInit, false)) FullScreenMode = int(screen.Mode()); // a new player keeps the window as it came
	SetSound();
	SetMusic();
	SetVibration();
	SetPerformance();
	SetLanguage();
	SetOutline();
	SetSSAO();
	SetVSync();
	// A size out of range, such as 100 by 100, isn't trimmed but becomes 0, which means not
	// chosen.
	if (Int2 size = Resolution; glm::clamp(size, SmallestResolution, LargestResolution) != size) Resolution = Int2(0);
	// If a size was asked for, the saved size and mode aren't applied, and no listeners are added
	// that would overwrite them.
	if (TheWorld().options.isSizeAsked) return;
	if (Resolution.x != 0) SetResolution();
	if (FullScreenMode != int(screen.Mode())) SetFullMode();
	screen.onDragged.Add([](Int2 size) {
		Instance()->Resolution = size;
		Instance()->Save();
	});
	screen.onModeChange.Add([](ScreenMode mode) {
		if (std::exchange(Instance()->FullScreenMode, int(mode)) != int(mode)) Instance()->Save();
	});
}

void SettingData::SetSound() const { Sound2D::SetSoundEffectMute(!IsSoundOn); }
void SettingData::SetMusic() const { Sound2D::SetBackgroundMute(!IsMusicOn); }
void SettingData::SetVibration() const { GameApplication::Instance()->ChangeTapticImpact(IsVibrationOn); }

void SettingData::SetPerformance() const {
	auto& screen = TheWorld().Get<Screen>();
	screen.frameRate = IsPerformanceOn ? CalculateMinimumRefreshRate(screen.RefreshRate(), 60) : 30;
	// A device quality of 0 gives 2, or 1 with performance off; a device quality of 2 gives 0
	// either way.
	int best = 2 - int(DeviceQualityUtils::GetDeviceQuality());
	auto& passes = TheWorld().Get<Renderer>().passes;
	passes.quality = IsPerformanceOn ? best : std::max(best - 1, 0);
	passes.mostLines = GameApplication::Instance()->IsPhone() ? PhoneLines : 0;
}

int SettingData::CalculateMinimumRefreshRate(float refreshRate, float minRefreshRate) {
	if (refreshRate <= minRefreshRate) return int(refreshRate);
	float best = 1;
	// Tries ever larger whole divisors and keeps the last that leaves enough. For 144 and 60, 1
	// and 2 pass, 3 would give 48, so the result is 144 / 2. A fractional rate such as 143.9 has
	// no whole divisor and is returned cut to 143.
	for (float part = 1; part <= 1000; part++) {
		if (std::fmod(refreshRate, part) != 0) continue;
		if (refreshRate / part < minRefreshRate) return int(std::lrint(refreshRate / best));
		best = part;
	}
	return int(refreshRate);
}

void SettingData::SetOutline() const { TheWorld().Get<Renderer>().passes.outline = IsOutlineOn; }
void SettingData::SetSSAO() const { TheWorld().Get<Renderer>().passes.ambientOcclusion = SSAO; }
void SettingData::SetVSync() const { TheWorld().Get<Screen>().SetVerticalSync(VSync); }

void SettingData::SetFullMode() const { TheWorld().Get<Screen>().SetMode(ScreenMode(FullScreenMode)); }
void SettingData::SetResolution() {
	auto& screen = TheWorld().Get<Screen>();
	if (Resolution.x == 0) Resolution = screen.DisplaySize();
	screen.Resize(Resolution);
}

void SettingData::SetLanguage() const {
	VTUtils::SetLanguage(VTUtils::CodeOf(SystemLanguage(Language)));
	// Has to come before the event, whose listeners would otherwise fetch texts in the old
	// language.
	ConfigManager::Reset();
	EventManager::TriggerEvent(GameConstant::EVENT_SYSTEM_LANGUAGECHANGE);
}
