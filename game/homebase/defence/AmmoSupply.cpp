/*
 * Moves ammunition about the base in boxes: they fly to a receiver, change hands in circles on the
 * ground, sway on a carrier's back and ride with the reload robot. The robot's timer starts and
 * stops it through Active and InActive, which replace its running task with another. Its tasks
 * only choose where to walk; they wait for ammoCount_ to be changed through SetAmmoCount, which
 * also refreshes the display and the stack.
 */
#include "game/homebase/defence/AmmoSupply.h"

#include "engine/nav/Navigation.h"
#include "engine/physics/Collider.h"
#include "game/core/EventManager.h"
#include "game/core/GameApplication.h"
#include "game/core/PoolManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/StringTemplate.h"
#include "game/farm/AutoWorking.h"
#include "game/homebase/defence/DefenceBars.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/homebase/defence/Towers.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(FlyAmmoBox)
REGISTER_COMPONENT(AmmoTrigger)
REGISTER_COMPONENT(AmmoStack)
REGISTER_COMPONENT(MainSceneReload)

/// Marks the depot.
class MainBaseArmorzone : public Component {
	COMPONENT(MainBaseArmorzone, Component)
};
REGISTER_COMPONENT(MainBaseArmorzone)

namespace {
constexpr float CatchDistance = 0.3f, ParkedWithin = 0.5f; // m
// The spring of the stack is stepped once a frame, and with a stiffness of 70 a step of half a
// second would make it swing ever wider. Longer frames are therefore cut to this length.
constexpr float ThudGap = 0.04f, RobotThinkTime = 1, LongestSpringStep = 0.03f; // s
// A tower is chosen at 0.9 or less but filled up to 0.95, so the robot doesn't come back for every
// few shots.
constexpr float RobotRefillsBelow = 0.6f, RobotLoadsBelow = 0.9f, RobotLoadsUpTo = 0.95f; // shares of a capacity
// From the lowest to the highest level; the index is also the row in reloadConfigList.
constexpr BuilderItemType RobotLevels[] = {BuilderItemType::CrazyStageAutoReload, BuilderItemType::CrazyStageAutoReloadUp1,
    BuilderItemType::CrazyStageAutoReloadUp2, BuilderItemType::CrazyStageAutoReloadUp3};

Task RepeatStep(float interval, std::function<void()> step) {
	// The first step comes before the first wait. The loop has no end of its own, so the owner has
	// to stop it.
	for (;; co_await Seconds(interval)) step();
}
} // namespace

// ---- Boxes

void FlyAmmoBox::Launch(const Asset<Template>& model, Vec3 from, SceneObject& receiver, std::function<void()> arrived) {
	SceneObject* made = PoolManager::CreatePool(model.Path());
	auto* box = made ? made->GetComponent<FlyAmmoBox>() : nullptr;
	// Without a box to fly, the delivery counts at once, so the ammunition isn't lost.
	if (!box) return arrived();
	made->SetPosition(from);
	box->target_ = &receiver;
	box->arrived_ = std::move(arrived);
	box->progress_ = 0;
}

void FlyAmmoBox::PlaySound() {
	if (TavroUtils::CanClick("AddAmmo", ThudGap)) Sound2D::PlayEffect("Audio/unloadarmor");
}

void FlyAmmoBox::OnUpdate(float dt) {
	// The receiver is gone, so the box returns to the pool without reporting an arrival.
	if (!target_) return PoolManager::RecycleObj(object);
	progress_ = MoveTowards(progress_, 1, b_CurrentSpeed * dt);
	// The box chases a point above the receiver but is caught near the receiver itself, so the
	// curve has to come down at the end. With a height of 5 m and a catch distance of 0.3 m, its
	// last value may be 0.06 at most, or the box could hang in the air.
	Vec3 aim = target_->Position() + Up * (curve.At(progress_) * f_DieMaxHight);
	object->SetPosition(MoveTowards(object->Position(), aim, curveSpeed.At(progress_) * b_Speed * dt));
	if (Distance(object->Position(), target_->Position()) > CatchDistance) return;
	target_ = nullptr;
	// Emptied before the call, and the box goes back to the pool only afterwards, so a callback
	// that launches another box can't be given this one.
	std::exchange(arrived_, {})();
	PoolManager::RecycleObj(object);
}

void HandOut::Start(Component& owner, float interval, std::function<void()> step) {
	if (!owner.world->tasks.IsRunning(routine_)) routine_ = owner.Run(RepeatStep(interval, std::move(step)));
}

void AmmoTrigger::OnTriggerEnter(Collider& other) {
	if (!layerMask.Has(other.object->Layer())) return;
	TriggerEvent();
	// The robot's rounds must not shake the phone.
	if (auto* device = GameApplication::Instance(); device && other.object->Layer() == GameConstant::LayerMask_Player)
		device->TapticImpact(VTApplication::TapticImpactType::Light);
}

void AmmoTrigger::OnTriggerExit(Collider& other) {
	// The layer is tested first, so that a body which doesn't count can't clear the flag as it
	// leaves.
	if (layerMask.Has(other.object->Layer()) && std::exchange(isTriggered_, false)) TriggerOff();
}
void AmmoTrigger::TriggerEvent() {
	isTriggered_ = true;
	Triggered();
}

// ---- The stack

void AmmoStack::SetLoad(int boxes, int capacity) {
	const auto& all = object->Children();
	int most = int(all.size());
	// The spring rests while the stack is empty. Without this the first box would swing in from
	// where the last one was put down.
	if (shown_ == 0 && carrier) top_ = carrier->ToWorld(seat);
	// Rounded up, so that one box is never invisible: with 10 boxes to show and a capacity of 30,
	// a load of 1 shows 1, 15 shows 5 and 30 shows 10.
	shown_ = size_t(std::min(capacity > most ? (boxes * most + capacity - 1) / capacity : boxes, most));
	for (size_t i = 0; i < all.size(); i++) all[i]->SetActive(i < shown_);
}

void AmmoStack::OnLateUpdate(float dt) {
	if (shown_ == 0 || !carrier) return;
	Vec3 foot = carrier->ToWorld(seat);
	dt = std::min(dt, LongestSpringStep);
	topSpeed_ += ((foot - top_) * stiffness - topSpeed_ * damping) * dt;
	top_ += topSpeed_ * dt;
	Vec3 lean = MoveTowards(Vec3(0), Flat(top_ - foot), mostLean);
	// Puts the spring's weight back at the foot's height and within mostLean, so even a jump of
	// the carrier bends the stack no farther.
	top_ = foot + lean;

	const auto& boxes = object->Children();
	float fullHeight = boxHeight * float(boxes.size());
	for (size_t i = 0; i < shown_; i++) {
		float height = boxHeight * float(i), share = height / fullHeight;
		// The offset grows with the square of the height, and the tilt is its slope, so each box
		// lies along the bend. With ten boxes of 0.26 m and a lean of 1 m, the sixth sits at half
		// height: 0.25 m aside, tilted by about 21 degrees.
		Quat tilt(Up, Normalized(Up + lean * (2 * share / fullHeight))), askew = Euler({0, i % 2 ? 7 : -7, 0});
		boxes[i]->SetPose({foot + Up * height + lean * (share * share), tilt * carrier->Rotation() * askew});
	}
}

// ---- The robot

void MainSceneReload::OnCreate() {
	autoWorking->OnStartWorking.Add(this, &MainSceneReload::Active);
	autoWorking->OnStopWorking.Add(this, &MainSceneReload::InActive);
	EventManager::StartListening(GameConstant::EVENT_BUILDING_UNLOCK, this, [this](BuilderItemType) { LoadConfig(); });
	hudUIAmmo->Hide(false);
}

void MainSceneReload::OnEnable() {
	// Cleared first, or Active would take the robot for one that works already and start no task.
	// Park has to come before Active too, as it shows the pop-up that Active hides.
	isWorking_ = false;
	Park();
	SetAmmoCount(0);
	if (autoWorking->IsWorking) Active();
}

void MainSceneReload::ServePerk() { Ui::Show(chargeGo, !IapManager::Instance()->IsUnlockVip(VipType::autoreload)); }
void MainSceneReload::OnStart() {
	IapManager::Instance()->OnIapStatusChanged.Add(this, &MainSceneReload::ServePerk);
	ServePerk();
	LoadConfig();
}

void MainSceneReload::LoadConfig() {
	ReloadConfig config;
	// The highest unlocked level wins. With none unlocked the config stays at zero, which shows
	// the robot as unbuilt.
	for (size_t level = 0; level < std::min(reloadConfigList.size(), std::size(RobotLevels)); level++)
		if (BuilderDataControl::IsUnlock(RobotLevels[level])) config = reloadConfigList[level];
	maxBoxes_ = config.capacity;
	NavMesh->speed = config.moveSpeed;
	for (auto& part : builtGo) TavroUtils::SetActive(part, maxBoxes_ > 0);
	unbuiltGo->SetActive(maxBoxes_ == 0);
	// The same count once more, to cut it to the new capacity and redraw the display and the
	// stack.
	SetAmmoCount(ammoCount_);
}

int MainSceneReload::Capacity() const { return maxBoxes_ * MainEnemyContainer::Instance()->BoxSize(); }

void MainSceneReload::SetAmmoCount(int count) {
	ammoCount_ = std::clamp(count, 0, Capacity());
	hudUIAmmo->UpdateAmmo(ammoCount_, Capacity());
	stack->SetLoad(MainEnemyContainer::Instance()->BoxesFor(ammoCount_), maxBoxes_);
}

void MainSceneReload::SwitchStatus() { autoWorking->SwitchStatus(); }

void MainSceneReload::AdsTime() {
	auto recharge = [](bool watched) {
		if (!watched) return;
		GamePlayerPrefs::SetInt(GameConstant::MainScene_ReloadTime, 0);
		FlyTipPanel::ShowFlyTip(StringTemplate::TextOf("Defence:RobotCharged"));
	};
	if (IapManager::Instance()->IsUnlockVip(VipType::autoreload)) return recharge(true);
	AdManager::Instance()->ShowIncentivizedAd("AutoReload", recharge);
}

void MainSceneReload::Active() {
	if (std::exchange(isWorking_, true)) return;
	LoadConfig();
	hudUIAmmo->Show();
	popUpGo->SetActive(false);
	// Ends a walk home that is still under way, since two tasks would pull at the same
	// destination.
	StopAllTasks();
	if (IsActive()) Run(Move());
}

void MainSceneReload::InActive() {
	if (!std::exchange(isWorking_, false)) return;
	hudUIAmmo->Hide(false);
	StopAllTasks();
	Run(ToStartPoint());
}

void MainSceneReload::Park() {
	NavMesh->ResetPath();
	NavMesh->SetVelocity(Vec3(0));
	object->SetPose({tran_StartPoint->Position(), tran_StartPoint->Rotation()});
	popUpGo->SetActive(true);
}

MainSceneTowerContainer* MainSceneReload::NeediestTower() const {
	MainSceneTowerContainer* neediest = nullptr;
	for (auto& tower : MainEnemyContainer::Instance()->Towers())
		if (tower->HasRoomForRobot() && (!neediest || tower->AmmoSurplus() < neediest->AmmoSurplus())) neediest = tower;
	return neediest && neediest->AmmoSurplus() <= RobotLoadsBelow ? neediest : nullptr;
}

Task MainSceneReload::Move() {
	for (;; co_await Seconds(RobotThinkTime)) {
		// The share decides only whether a trip starts: with room for 100 units, 61 send it to a
		// tower and 60 to the depot. Once there, it may unload down to nothing.
		MainSceneTowerContainer* tower = float(ammoCount_) > RobotRefillsBelow * float(Capacity()) ? NeediestTower() : nullptr;
		if (tower)
			co_await AddAmmoToTower(tower);
		else
			co_await AddAmmoToSelf();
	}
}

Task MainSceneReload::AddAmmoToTower(Ref<MainSceneTowerContainer> tower) {
	// Asked anew after each wait, because the tower can vanish, fill up or lose its room in the
	// meantime.
	while (tower && ammoCount_ > 0 && tower->AmmoSurplus() < RobotLoadsUpTo && tower->HasRoomForRobot()) {
		NavMesh->SetDestination(tower->LoadingPlace());
		co_await Seconds(RobotThinkTime);
	}
}

Task MainSceneReload::AddAmmoToSelf() {
	for (;; co_await Seconds(RobotThinkTime)) {
		NavMesh->SetDestination(tran_AmmoDepot->Position());
		// Tested after the destination is set, so a full robot with no tower to serve still waits
		// at the depot.
		if (ammoCount_ >= Capacity()) co_return;
	}
}

Task MainSceneReload::ToStartPoint() {
	while (FlatDistance(object->Position(), tran_StartPoint->Position()) > ParkedWithin) {
		NavMesh->SetDestination(tran_StartPoint->Position());
		co_await Seconds(RobotThinkTime);
	}
	Park();
}
