/*
 * Runs the farm's machines and the timed buttons that ask for the same work. A press on a device
 * goes to its AutoWorking, whose events come back as SetWorking; a timed button measures the time
 * since its own saved start and calls SetWork when that state changes. Device and button each set
 * their own flag of one AutoDemand, so neither can end what the other still wants. The sweeper
 * turns its demand into a driving task, while for merging the flags lie in MergeControl, which
 * does the work.
 */
#include "game/farm/FarmDevices.h"

#include <cmath>

#include "engine/anim/Animator.h"
#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/render/Particles.h"
#include "engine/ui/Widgets.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/MergeControl.h"
#include "game/farm/SlimeShit.h"
#include "game/skills/rules/TalentManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(FarmDevice)
REGISTER_COMPONENT(MergeSweep)
REGISTER_COMPONENT(MergeCenser)
REGISTER_COMPONENT(TimedFarmButton)
REGISTER_COMPONENT(AutoMergeBtn)
REGISTER_COMPONENT(AutoCollectBtn)

static constexpr float RobotRoam = 4, RobotArrival = 0.1f; // m
static constexpr float RobotRest = 0.5f, RobotTurn = 1; // s
static constexpr int FirstTimedButtonLevel = 5; // of the best slime
static constexpr int FirstDustbinLevel = 3; // of the house

static std::string MinutesOf(const std::string& textKey, float seconds) {
	return FillText(StringTemplate::TextOf(textKey), {int(std::lround(seconds / 60))});
}

// ---- FarmDevice

void FarmDevice::OnCreate() {
	// Returns before it listens, so the timer's events don't reach a device that isn't built.
	if (!BuilderDataControl::IsUnlock(item_)) return object->SetActive(false);
	farm_ = object->GetInParents<MergeControl>();
	// Listens from OnCreate on, because the timer may already fire from its own OnStart, when it
	// restores its saved state.
	autoWorking->OnStartWorking.Add(this, [this] { SetWorking(true); });
	autoWorking->OnStopWorking.Add(this, [this] { SetWorking(false); });
}
void FarmDevice::OnStart() {
	Ui::SetText(popupText, [this] {
		std::string does = StringTemplate::TextOf(task.name);
		return autoWorking->IsVip ? does : does + "\n" + MinutesOf("Farm:FreeFor", autoWorking->defaultWorkingTime);
	});
	// Has to come before SetWorking, which closes the popup again if the device is at work.
	Invite();
	SetWorking(autoWorking->IsWorking);
}
void FarmDevice::OnPointerDown(const PointerEvent&) {
	Sound2D::PlayEffect("Audio/Button2");
	autoWorking->SwitchStatus();
}

// ---- MergeSweep

void MergeSweep::OnCreate() {
	home_ = {object->Position(), object->Rotation()};
	invites_ = !TimedFarmButton::AreOffered();
	FarmDevice::OnCreate();
}
void MergeSweep::SetWorking(bool on) {
	demand_.byDevice = on;
	FollowDemand();
}
void MergeSweep::SetByButton(bool on) {
	demand_.byButton = on;
	FollowDemand();
}
void MergeSweep::Invite() { popup->SetOpen(invites_); }
void MergeSweep::FollowDemand() {
	// Stands before the early return: a robot that was already sweeping when OnStart invited must
	// still lose its popup.
	if (demand_) popup->SetOpen(false);
	// Stores the new state and compares it with the old one, so the rest runs on a change only. If
	// the device's time ends while the button still asks, true stays true and the robot sweeps on.
	if (std::exchange(sweeping_, bool(demand_)) == bool(demand_)) return;
	GamePlayerPrefs::SetInt("AutoSweepActive", sweeping_);
	animator->SetBool("switch", sweeping_);
	sweeping_ ? workingEffect->Play() : workingEffect->Stop();
	// Ends the turn at home and the drive under way; otherwise an old task would go on giving the
	// same agent destinations.
	world->tweens.Kill(object);
	StopAllTasks();
	Run(sweeping_ ? Sweep() : DriveHome());
}

Task MergeSweep::Sweep() {
	for (;;) {
		SlimeShit* next = TavroUtils::RandomList(farm_->Droppings());
		// Nothing is collected here, as touching does that in OnTriggerStay. The place is passed
		// by value, so the dropping may vanish during the drive; the robot still goes there and
		// then chooses anew.
		co_await DriveTo(next ? next->object->Position() : farm_->AroundCentre(RobotRoam));
	}
}
Task MergeSweep::DriveHome() {
	co_await DriveTo(home_.position);
	// The popup returns after the rest of 0.5 s and the turn of 1 s. By then this task has ended,
	// which is why FollowDemand has to kill the tween as well as the tasks.
	world->tweens.Rotate(object, home_.rotation, RobotTurn).Delay(RobotRest).OnComplete([this] { Invite(); });
}
Task MergeSweep::DriveTo(Vec3 place) {
	navMeshAgent->SetDestination(place);
	// Looks only after a frame has passed, and takes a pending path for not arrived, since the
	// distance left says nothing until the new path is known.
	do co_await NextFrame();
	while (navMeshAgent->PathPending() || navMeshAgent->RemainingDistance() > navMeshAgent->stoppingDistance + RobotArrival);
}
void MergeSweep::OnTriggerStay(Collider& other) {
	if (auto* shit = sweeping_ ? other.GetComponent<SlimeShit>() : nullptr) shit->Collect();
}

// ---- MergeCenser

void MergeCenser::SetWorking(bool on) {
	popup->SetOpen(!on);
	// Touches the device's flag alone: merging goes on while AutoMergeBtn still holds the other
	// one.
	if (std::exchange(farm_->IsAutoMergeEnable.byDevice, on) == on) return;
	GamePlayerPrefs::SetInt("AutoMergeActive", on);
	animator->Play("start");
	for (ParticleEffect* effect : {workingEffect.Get(), envWorkingEffect.Get()}) on ? effect->Play() : effect->Stop();
}

// ---- Timed buttons

bool TimedFarmButton::AreOffered() { return GameData::Instance()->GetMergeTopLevel() >= FirstTimedButtonLevel; }
void TimedFarmButton::OnStart() {
	// Asked here and not in OnCreate, because a robot that isn't built switches itself off in its
	// own OnCreate.
	if (!AreOffered() || !HasWorker()) return object->SetActive(false);
	btn->onClick.Add(this, &TimedFarmButton::OnAutoMergeClick);
	Ui::SetText(offerText, [this] { return MinutesOf(offer.name, WholeTime()); });
	UpdateTime();
}
void TimedFarmButton::OnUpdate(float dt) {
	if ((tempTime_ += dt) < 1) return;
	tempTime_ -= 1;
	UpdateTime();
}
void TimedFarmButton::OnAutoMergeClick() {
	if (TavroUtils::CanClick("autoMerge", 0.5f)) Request();
}
void TimedFarmButton::Begin() {
	DateUtils::SaveTimeNow(key_);
	UpdateTime();
}

float TimedFarmButton::WholeTime() const {
	// The talent's value is a share on top of the time: 0.2 would turn 1500 s into 1800.
	return (1 + TalentManager::GetValue(TalentType::AutoFarmTime)) * float(autoMergeTime);
}
void TimedFarmButton::UpdateTime() {
	double passed = DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey(key_);
	double left = WholeTime() - passed;
	bool forGood = IapManager::Instance()->IsUnlockVip(perk_), runs = forGood || left > 0;
	TimeTxt->object->SetActive(runs && !forGood);
	if (left > 0) TimeTxt->SetText(AutoWorking::TimeText(left));
	// isActive_ begins as false, so a button whose time isn't running changes nothing below. Its
	// objects must therefore start out in the inactive look.
	if (std::exchange(isActive_, runs) == runs) return;
	activeGo->SetActive(runs);
	notActiveGo->SetActive(!runs);
	btn->interactable = !runs;
	SetWork(runs);
}

void AutoMergeBtn::Request() {
	// The answer comes later, perhaps when the farm has been left; the Ref is empty then and
	// nothing begins.
	AdManager::Instance()->ShowIncentivizedAd("AutoMerge", [self = Ref<AutoMergeBtn>(this)](bool) {
		if (self) self->Begin();
	});
}
void AutoMergeBtn::SetWork(bool on) { farm->IsAutoMergeEnable.byButton = on; }

/// A slime that is dropped on its trigger is offered for recycling. A small farm has none.
class MergeDustbin : public Component {
	COMPONENT(MergeDustbin, Component)

	void OnStart() override { object->SetActive(GameData::Instance()->GetMergeBuildingLevel() >= FirstDustbinLevel); }
};
REGISTER_COMPONENT(MergeDustbin)
