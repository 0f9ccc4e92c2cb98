/*
 * Keeps a device's cycle of working and recharging. The phase is saved as a flag and its beginning
 * as a time stamp, so it runs on while the game is closed. At the start the flag tells which stamp
 * to read, and the time since then decides whether the phase still holds. After that a tick about
 * once a second ends what has run out, and a tap or a change of the perk can switch it in between.
 */
#include "game/farm/AutoWorking.h"

#include "engine/ui/Graphic.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/StringTemplate.h"
#include "game/ui/widgets/FlyTipPanel.h"

REGISTER_COMPONENT(AutoWorking)

static constexpr const char *WorkingFlagKey = "AutoWorking_", *WorkingStampKey = "AutoWorkingStartTime_",
                            *ChargingStampKey = "AutoChargingStartTime_";

bool AutoWorking::HasPerk(VipType perk) {
	auto* store = IapManager::Instance();
	return store && (!store->IsEnableIap || store->IsUnlockVip(perk));
}

std::string AutoWorking::TimeText(double seconds) {
	// The remainder by 3600 drops whole hours, so 3675 s leave 75. A negative rest counts as 0.
	int whole = int(std::fmod(std::max(seconds, 0.0), 3600));
	return MinutesText(whole, 2);
}

void AutoWorking::OnStart() {
	IsVip = HasPerk(vipType);
	CheckWorkingStatus();
	if (auto* store = IapManager::Instance()) store->OnIapStatusChanged.Add(this, &AutoWorking::OnIapStatusChanged);
}
void AutoWorking::OnIapStatusChanged() {
	IsVip = HasPerk(vipType);
	if (IsVip) StopCharging();
}

void AutoWorking::CheckWorkingStatus() {
	bool wasWorking = GamePlayerPrefs::GetInt(Key(WorkingFlagKey)) == 1;
	// With the perk the stamps don't count: the saved flag alone says whether the device comes
	// back switched on.
	if (IsVip) return wasWorking ? StartWorking() : StopWorking();
	startDateTime_ = DateUtils::GetTimeByKey(Key(wasWorking ? WorkingStampKey : ChargingStampKey));
	if (wasWorking) return Elapsed() < defaultWorkingTime ? StartWorking() : StopWorking();
	ShowCharging(Elapsed() < defaultChargingTime);
}

void AutoWorking::SwitchStatus() {
	if (IsCharging) return FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Tip:CD"));
	if (!IsWorking) return StartWorking();
	// Without the perk a tap can't stop a working device; it runs until UpdateTime finds its time
	// used up.
	if (IsVip) StopWorking();
}

void AutoWorking::StartWorking() {
	Stamp(WorkingStampKey);
	IsWorking = true;
	GamePlayerPrefs::SetInt(Key(WorkingFlagKey), 1);
	OnStartWorking();
}

void AutoWorking::StopWorking() {
	IsWorking = false;
	GamePlayerPrefs::SetInt(Key(WorkingFlagKey), 0);
	// Recharging is set up before the event goes out, so listeners already see the new state.
	StartCharging();
	OnStopWorking();
}

void AutoWorking::StartCharging() {
	Stamp(ChargingStampKey);
	ShowCharging(!IsVip);
}
void AutoWorking::StopCharging() { ShowCharging(false); }

void AutoWorking::ShowCharging(bool charging) {
	IsCharging = charging;
	TavroUtils::SetActive(preparedGo, !charging);
	TavroUtils::SetActive(chargingGo, charging);
	if (chargingText) chargingText->SetText(charging ? TimeText(defaultChargingTime - Elapsed()) : "");
}

void AutoWorking::OnUpdate(float dt) {
	// Taking off 1 instead of clearing keeps the remainder: 1.02 s leave 0.02 for the next tick.
	if ((tempTime_ += dt) < 1) return;
	tempTime_ -= 1;
	UpdateTime();
}

void AutoWorking::UpdateTime() {
	if (IsVip) return;
	startDateTime_ = std::min(startDateTime_, DateUtils::GetDateTimeNowCheckCheat()); // a late answer may set the clock back
	if (IsWorking) {
		if (Elapsed() >= defaultWorkingTime) StopWorking();
	} else if (IsCharging) {
		Elapsed() < defaultChargingTime ? ShowCharging(true) : StopCharging();
	}
}

void AutoWorking::Stamp(const char* prefix) {
	DateUtils::SaveTimeNow(Key(prefix));
	// Reads the time back from the store, so this run counts from the same value that
	// CheckWorkingStatus will load next time.
	startDateTime_ = DateUtils::GetTimeByKey(Key(prefix));
}

double AutoWorking::Elapsed() const { return DateUtils::GetDateTimeNowCheckCheat() - startDateTime_; }
