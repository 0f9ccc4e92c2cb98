#pragma once
#include "game/core/util/DateUtils.h"
#include "game/farm/FarmParts.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/IapManager.h"
#include "game/ui/widgets/LanguageAdapters.h"

class Animator;
class AutoWorking;
class Button;
class NavAgent;
class ParticleEffect;
class Text;

/// A machine on the farm that a press switches on, and that works while its AutoWorking does. It is there once it is built.
class FarmDevice : public Component {
	COMPONENT(FarmDevice, Component)

protected:
	explicit FarmDevice(BuilderItemType item) : item_(item) {}

	Needed<AutoWorking> autoWorking;
	Needed<Animator> animator;
	Needed<ParticleEffect> workingEffect;
	Needed<FarmPopup> popup; // invites a press
	Needed<Text> popupText;
	TextKey task; // what a press starts
	FIELDS(autoWorking, animator, workingEffect, popup, popupText, task)

	/// Its timer began or ended; also told once at the start.
	virtual void SetWorking(bool on) = 0;
	virtual void Invite() { popup->SetOpen(true); }
	void OnCreate() override;
	void OnStart() override;
	void OnPointerDown(const PointerEvent& e) override;

	Ref<MergeControl> farm_;

private:
	BuilderItemType item_;
};

/// The robot that drives from dropping to dropping, and home when its time is up.
class MergeSweep : public FarmDevice {
	COMPONENT(MergeSweep, FarmDevice)

public:
	MergeSweep() : FarmDevice(BuilderItemType::MergeAutoSweep) {}

	bool IsSweeping() const { return sweeping_; }
	void SetByButton(bool on);

private:
	Needed<NavAgent> navMeshAgent;
	FIELDS(navMeshAgent)

	void OnCreate() override;
	void OnTriggerStay(Collider& other) override;
	void SetWorking(bool on) override;
	void Invite() override;
	void FollowDemand();
	Task Sweep();
	Task DriveHome();
	Task DriveTo(Vec3 place);

	AutoDemand demand_;
	Pose home_;
	bool invites_ = true; // not beside the button, which has it sweep for longer, and as free
	bool sweeping_ = false;
};

/// Its smoke makes twins run to each other.
class MergeCenser : public FarmDevice {
	COMPONENT(MergeCenser, FarmDevice)

public:
	MergeCenser() : FarmDevice(BuilderItemType::MergeAutoMerge) {}

private:
	Needed<ParticleEffect> envWorkingEffect; // over the whole farm
	FIELDS(envWorkingEffect)

	void SetWorking(bool on) override;
};

/// A button that has a device's work done for some minutes, which run on while the game is closed; with the perk, for good.
class TimedFarmButton : public Component {
	COMPONENT(TimedFarmButton, Component)

public:
	/// The farm has come far enough for them.
	static bool AreOffered();

protected:
	TimedFarmButton(VipType perk, const char* key, int seconds) : autoMergeTime(seconds), perk_(perk), key_(key) {}

	Needed<Button> btn;
	Needed<Text> TimeTxt, offerText;
	TextKey offer; // its price, and for how many minutes
	Needed<SceneObject> notActiveGo, activeGo;
	int autoMergeTime; // s, before the talent
	FIELDS(btn, TimeTxt, offerText, offer, notActiveGo, activeGo, autoMergeTime)

	/// Whatever the player has to do first, then Begin.
	virtual void Request() { Begin(); }
	virtual void SetWork(bool on) = 0;
	virtual bool HasWorker() const { return true; }
	void Begin();
	void OnStart() override;
	void OnUpdate(float dt) override;

private:
	void OnAutoMergeClick();
	void UpdateTime();
	float WholeTime() const; // s

	VipType perk_;
	const char* key_; // of its start in the save store
	float tempTime_ = 0; // s
	bool isActive_ = false;
};

/// Twins merge by themselves, for an advert.
class AutoMergeBtn : public TimedFarmButton {
	COMPONENT(AutoMergeBtn, TimedFarmButton)

public:
	AutoMergeBtn() : TimedFarmButton(VipType::automerge, "AUTO_MERGE_START_TIME", 1500) {}

private:
	Needed<MergeControl> farm;
	FIELDS(farm)

	void Request() override;
	void SetWork(bool on) override;
};

/// Sends the robot out, on a farm that has one.
class AutoCollectBtn : public TimedFarmButton {
	COMPONENT(AutoCollectBtn, TimedFarmButton)

public:
	AutoCollectBtn() : TimedFarmButton(VipType::autocollect, "AUTO_COLLECT_START_TIME", 600) {}

private:
	Needed<MergeSweep> robot;
	FIELDS(robot)

	void SetWork(bool on) override { robot->SetByButton(on); }
	bool HasWorker() const override { return robot->IsActive(); }
};
