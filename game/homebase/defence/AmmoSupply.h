#pragma once
#include "engine/core/World.h"

class AutoWorking;
class HudUIAmmo;
class MainSceneTowerContainer;
class NavAgent;

/// A box of ammunition on its way through the air.
class FlyAmmoBox : public Component {
	COMPONENT(FlyAmmoBox, Component)

public:
	static void Launch(const Asset<Template>& model, Vec3 from, SceneObject& receiver, std::function<void()> arrived);
	/// The thud of a box that the player takes or gives.
	static void PlaySound();

private:
	Curve curve, curveSpeed; // over its progress: a share of the height, and m/s
	float b_Speed = 1; // times that speed
	float b_CurrentSpeed = 1; // progress a second
	float f_DieMaxHight = 5; // m
	FIELDS(curve, curveSpeed, b_Speed, b_CurrentSpeed, f_DieMaxHight)

	void OnUpdate(float dt) override;

	std::function<void()> arrived_;
	Ref<SceneObject> target_;
	float progress_ = 0; // 0 to 1
};

/// Boxes that leave one after the other for as long as somebody stands in a circle.
class HandOut {
public:
	/// Calls `step` now and after each interval; one that runs already goes on as it is.
	void Start(Component& owner, float interval, std::function<void()> step);
	void Stop(Component& owner) { owner.Stop(routine_); }

private:
	TaskHandle routine_;
};

/// A circle on the ground in which ammunition changes hands.
class AmmoTrigger : public Component {
	COMPONENT(AmmoTrigger, Component)

public:
	/// As if somebody who counts had come.
	void TriggerEvent();
	/// Tells those who wait for him to leave, as if he had.
	void TriggerOffEvent() {
		if (isTriggered_) TriggerOff();
	}
	OPERATIONS(TriggerEvent, TriggerOffEvent)

private:
	LayerSet layerMask; // who counts
	BoundEvent<> Triggered, TriggerOff;
	FIELDS(layerMask, Triggered, TriggerOff)

	void OnEnable() override { isTriggered_ = false; }
	void OnTriggerEnter(Collider& other) override;
	void OnTriggerExit(Collider& other) override;
	bool isTriggered_ = false;
};

/// The boxes on somebody's back: its children, from the bottom up. The stack lags behind each move and swings back.
class AmmoStack : public Component {
	COMPONENT(AmmoStack, Component)

public:
	Ref<SceneObject> carrier;
	/// Where there are more boxes than it can show, it is as full as the carrier.
	void SetLoad(int boxes, int capacity);

private:
	Vec3 seat{0, 0.7f, -0.45f}; // m, on the carrier
	float boxHeight = 0.26f; // m
	float stiffness = 70, damping = 6; // 1/s², 1/s
	float mostLean = 1; // m at the top of a full stack
	FIELDS(carrier, seat, boxHeight, stiffness, damping, mostLean)

	void OnLateUpdate(float dt) override;

	size_t shown_ = 0;
	Vec3 top_{0, 0, 0}, topSpeed_{0, 0, 0}; // the weight on a spring to which it bends
};

/// The reload robot. While its timer says that it works, it shuttles between the depot and the emptiest tower.
class MainSceneReload : public Component {
	COMPONENT(MainSceneReload, Component)

public:
	struct ReloadConfig {
		float moveSpeed = 0; // m/s
		int capacity = 0; // boxes
		FIELDS(moveSpeed, capacity)
	};

	int i_KeepTime = 600; // s that it works in the player's absence, after a recharge
	int AmmoCount() const { return ammoCount_; }
	int Capacity() const; // units
	void SetAmmoCount(int count);
	bool IsWorking() const { return isWorking_; }

	void SwitchStatus();
	/// Recharges it for the player's next absence: by an advert, or with the perk for nothing.
	void AdsTime();
	OPERATIONS(SwitchStatus, AdsTime)

private:
	Needed<NavAgent> NavMesh;
	Needed<AutoWorking> autoWorking;
	Needed<HudUIAmmo> hudUIAmmo;
	Needed<AmmoStack> stack;
	Needed<SceneObject> tran_AmmoDepot, tran_StartPoint;
	Needed<SceneObject> popUpGo; // shown while it is parked
	std::vector<Ref<SceneObject>> builtGo;
	Needed<SceneObject> unbuiltGo;
	Optional<SceneObject> chargeGo; // for who hasn't bought its perk
	std::vector<ReloadConfig> reloadConfigList; // as built, and after each of three upgrades
	FIELDS(i_KeepTime, NavMesh, autoWorking, hudUIAmmo, stack, tran_AmmoDepot, tran_StartPoint, popUpGo, builtGo, unbuiltGo,
	    chargeGo, reloadConfigList)

	void OnCreate() override;
	void OnEnable() override;
	void OnStart() override;
	void ServePerk();
	void LoadConfig();
	void Active();
	void InActive();
	void Park();
	MainSceneTowerContainer* NeediestTower() const;
	Task Move();
	Task AddAmmoToTower(Ref<MainSceneTowerContainer> tower);
	Task AddAmmoToSelf();
	Task ToStartPoint();

	int ammoCount_ = 0, maxBoxes_ = 0;
	bool isWorking_ = false;
};
