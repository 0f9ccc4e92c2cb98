#pragma once
#include "engine/core/World.h"
#include "game/core/util/DateUtils.h"
#include "game/store/rules/IapManager.h"

class Text;

/// The timer of a device that works by itself. Switched on, it works for a while and then has to recharge; with its perk it is a
/// plain switch. Whoever does the work listens to the two events from its creation on. Its state is saved.
class AutoWorking : public Component {
	COMPONENT(AutoWorking, Component)

public:
	float defaultWorkingTime = 60, defaultChargingTime = 60; // s, without the perk
	VipType vipType = VipType::automerge;
	Ref<SceneObject> preparedGo, chargingGo; // its looks: not recharging, recharging
	Ref<Text> chargingText; // counts down
	FIELDS(defaultWorkingTime, defaultChargingTime, vipType, preparedGo, chargingGo, chargingText)

	bool IsWorking = false, IsCharging = false;
	bool IsVip = false; // known from its start on
	Event<> OnStartWorking, OnStopWorking;

	/// What a tap on the device does.
	void SwitchStatus();
	void StartWorking();
	/// Recharging begins.
	void StopWorking();
	OPERATIONS(SwitchStatus)

	/// The perk is owned, or there is no store that could sell it.
	static bool HasPerk(VipType perk);
	/// 75 s are "01:15"; whole hours are left out.
	static std::string TimeText(double seconds);

private:
	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnIapStatusChanged();
	void CheckWorkingStatus();
	void UpdateTime();
	void StartCharging();
	void StopCharging();
	void ShowCharging(bool charging);
	void Stamp(const char* prefix);
	std::string Key(const char* prefix) const { return prefix + ToText(vipType); }
	double Elapsed() const;

	DateTime startDateTime_; // of the working or recharging that runs
	float tempTime_ = 0; // s since the last tick
};
