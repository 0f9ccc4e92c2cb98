#pragma once
#include "game/flow/rooms/RoomFinish.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/ModeReach.h"

class Animator;
class Image;
class Text;

/// A stand that appears in a room that is won. Stepping on it opens a shop or pays, and then the doors open.
class LevelPartReward : public Component, public RoomReward {
	COMPONENT(LevelPartReward, Component)

public:
	CLASS_ENUM(PartRewardType, Shop, Turntable, BuilderCage, ConsumeShop, Smithy, Rocket, Res, Relic, None)

	PartRewardType mPartRewardType = PartRewardType::None;
	EndlessPartType mEndlessPartType = EndlessPartType::Empty; // names its model too
	Needed<SceneObject> rootGo; // holds the model
	Ref<SceneObject> triggerGo; // switched on once it has appeared
	FIELDS(mPartRewardType, mEndlessPartType, rootGo, triggerGo)

	/// Gets its model, unseen.
	void Init();
	void Show();
	void OnTriggered();
	void OnRewardClose();
	bool IsWaiting() const { return object->IsActive() && !isTriggered_; }
	bool Awaits(EndlessPartType kind) const override { return kind == mEndlessPartType && !isTriggered_; }
	OPERATIONS(OnTriggered, OnRewardClose)

private:
	void MakeWayForPlayer();
	Task Reward();
	void OpenDoors() const;
	bool isInit_ = false, isTriggered_ = false;
};

/// The end of a room outside of the endless run: all its stands appear, and its portal.
class LevelPartFinishLogic : public RoomFinish {
	COMPONENT(LevelPartFinishLogic, RoomFinish)

public:
	void Show() override;
	SceneObject* WayOn() const override;

private:
	Ref<SceneObject> portalGo; // appears
	Optional<SceneObject> wayOn; // where the portal stands, when more than that appears
	Optional<Animator> animator;
	bool IsAutoOpen = false; // it shows soon after the room is loaded
	FIELDS(portalGo, wayOn, animator, IsAutoOpen)

	void OnStart() override;
	bool isShow_ = false;
};

/// A door to the next room, whose kind it shows.
class EndlessFinishDoor : public Component {
	COMPONENT(EndlessFinishDoor, Component)

public:
	void InitDoor(EndlessPartType kind);
	void OpenDoor();
	/// Names the reward that opens it, in place of its own kind; Empty: no more.
	void AskFor(EndlessPartType reward);
	void Triggered();
	bool IsOpen() const { return isOpen_; }
	EndlessPartType Kind() const { return kind_; }

private:
	Needed<SceneObject> lockGo, doorTypeGo, rewardGo; // the last says that the sign names a reward
	Needed<Image> partTypeSprite;
	Needed<Text> label;
	Needed<Animator> animator;
	FIELDS(lockGo, doorTypeGo, rewardGo, partTypeSprite, label, animator)

	void OnTriggerStay(Collider& other) override;
	void WriteLabel();
	EndlessPartType kind_ = EndlessPartType::Lock, askedFor_ = EndlessPartType::Empty;
	bool isOpen_ = false;
};

/// The end of a room of the endless run: the stand of its kind, then its doors.
class EndlessFinishLogic : public RoomFinish {
	COMPONENT(EndlessFinishLogic, RoomFinish)

public:
	std::vector<Ref<EndlessFinishDoor>> doorList;
	FIELDS(doorList)

	/// A new room: it chooses its doors, enters the run's records, and the run is saved.
	void InitCurrentPart(EndlessPartType kind);
	void InitSavedPart(const EndlessStageControl::LevelPartData& record);
	void Show() override;
	void OpenDoor() override;
	void ShowBossReward() override;
	SceneObject* WayOn() const override;

private:
	void OnUpdate(float dt) override;
	void SetUp(EndlessPartType kind, const std::vector<EndlessPartType>& doors, bool isFinish);
	LevelPartReward* OwnStand() const;

	EndlessPartType currentPartType_ = EndlessPartType::Empty;
	Ref<LevelPartReward> rocket_;
	bool isShow_ = false, isOpen_ = false;
	double asksAt_ = 0; // s, when the doors may say what comes first
};

/// Carries the player from a boss's room to the next zone.
class EndlessRocket : public Component {
	COMPONENT(EndlessRocket, Component)

public:
	void GoToNextZone();
	/// Its clip calls this once it is out of sight.
	void ChangeScene();
	OPERATIONS(GoToNextZone, ChangeScene)

private:
	Needed<Animator> rocketAnimator;
	Needed<SceneObject> fireGo;
	FIELDS(rocketAnimator, fireGo)

	void OnEnable() override;
	void OnTriggerStay(Collider& other) override;
	double readyAt_ = 0; // s of game time
	bool canTrigger_ = true;
};
