#pragma once
#include "engine/core/World.h"
#include "game/data/GameData.h"
#include "game/homebase/rules/BuilderDataControl.h"

class Animator;
class Camera;
class PatrolPath;
class Text;

/// A building of the village. It stands once its construction item is unlocked, and who steps into its circle is offered
/// its mode.
class MainBaseBuilding : public Component {
	COMPONENT(MainBaseBuilding, Component)

public:
	GameConstant::GameType GameType = GameConstant::GameType::None; // that it opens
	::BuilderItemType BuilderItemType = ::BuilderItemType::None; // that unlocks it
	Ref<SceneObject> tipArrowPoint;

	/// The guide arrow should point here.
	bool NeedShowTip() const { return needShowTip_; }
	/// Shows it or its empty plot. `withAni`: it grows out of the ground, under fireworks.
	void CheckStatus(bool withAni);
	/// The camera comes over, and watches it grow.
	void UnlockCameraAni();
	/// The player has found it: the arrow goes.
	void HideTip();
	/// The player steps into its circle, and out.
	virtual void UnlockTrigger();
	virtual void UnlockTriggerOff();
	OPERATIONS(UnlockTrigger, UnlockTriggerOff, UnlockCameraAni, HideTip)

protected:
	void OnCreate() override;
	void OnDisable() override { EndShow(); }
	/// Lets the card beside a pop-up tell of this building.
	void Introduce(Component& popup) const;

private:
	Ref<SceneObject> hideGo; // while it is locked
	Needed<SceneObject> unlockGo;
	Ref<Text> buildingName;
	Ref<Camera> triggerCamera;
	std::string textKey; // of one that stands with another's item; else the item's own
	AssetPath icon; // likewise
	FIELDS(GameType, BuilderItemType, hideGo, unlockGo, buildingName, triggerCamera, tipArrowPoint, textKey, icon)

	std::string Name() const;
	void OpenCrazyStage();
	Task Show();
	void EndShow();

	GameData::GameStatus gameStatus_ = GameData::GameStatus::Hide;
	bool needShowTip_ = false, isInShow_ = false;
};

/// A building with a pop-up of its own, whose buttons the scene binds.
class MainBaseBuildingOther : public MainBaseBuilding {
	COMPONENT(MainBaseBuildingOther, MainBaseBuilding)

public:
	void UnlockTrigger() override;
	void UnlockTriggerOff() override;

private:
	Ref<Animator> animator; // of the pop-up
	FIELDS(animator)
};

/// The pop-up of the place where talents are learned.
class TalentTrigger : public Component {
	COMPONENT(TalentTrigger, Component)

public:
	void Trigger();
	void TriggerOff();
	OPERATIONS(Trigger, TriggerOff)

private:
	Ref<Animator> animator;
	FIELDS(animator)
};

/// The badge over the workshop: an open tab holds something new.
class BuilderTrigger : public Component {
	COMPONENT(BuilderTrigger, Component)

public:
	void CheckTipShow();

private:
	Needed<SceneObject> tipGo;
	FIELDS(tipGo)
	void OnCreate() override;
	void OnEnable() override { CheckTipShow(); }
};

/// The way into the farm, with a sign that tells whether something waits there.
class MergeModeTrigger : public Component {
	COMPONENT(MergeModeTrigger, Component)

public:
	/// The rescued slimes walk in.
	void Triggered();
	OPERATIONS(Triggered)
	static bool CheckCanDoSomething();

private:
	Needed<PatrolPath> movePath;
	Ref<SceneObject> playGo;
	Optional<SceneObject> waitGo; // in its place
	FIELDS(movePath, waitGo, playGo)
	void OnStart() override;
	Task ShowSign();
};

/// The sign of the role shop: the player can afford somebody.
class ShopChecker : public Component {
	COMPONENT(ShopChecker, Component)

public:
	static bool CheckCanBuy();

private:
	Ref<SceneObject> enableGo;
	Optional<SceneObject> disableGo; // in its place
	FIELDS(enableGo, disableGo)
	void OnStart() override;
	void ShowSign();
};

/// Where the player arrives at home: the slime pops up, and those he has rescued set out for the farm.
class HomePoint : public Component {
	COMPONENT(HomePoint, Component)

	std::vector<Ref<PatrolPath>> movePathList;
	FIELDS(movePathList)
	void OnStart() override { Run(Arrive()); }
	Task Arrive();
};
