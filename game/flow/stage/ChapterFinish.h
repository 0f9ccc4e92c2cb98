#pragma once
#include "game/core/GameConstant.h"
#include "game/flow/rooms/RoomFinish.h"

class HostageBuildingWorker;
class PatrolPath;

/// The end of a chapter stage. The key brings a cage or a chest, as the stage's row says, and that brings the exit.
class MainStageFinishLogic : public RoomFinish {
	COMPONENT(MainStageFinishLogic, RoomFinish)

public:
	void Show() override {}
	void GameFinish() override;
	SceneObject* WayOn() const override { return portalGo; }
	/// The portal, and the trigger in it.
	void ShowDoorTrigger();

private:
	Needed<SceneObject> doorTriggerGo, portalGo, cageGo, chestGo;
	Needed<SceneObject> chest1Go, chest2Go, chest3Go; // the chest's three looks
	FIELDS(doorTriggerGo, portalGo, cageGo, chestGo, chest1Go, chest2Go, chest3Go)

	void OnCreate() override;
	void ShowCage();
	void Reveal(SceneObject& reward);
};

/// A cage with a worker, who builds something at home for his freedom. Where that stands already, the cage isn't there.
class CageTrigger : public Component {
	COMPONENT(CageTrigger, Component)

public:
	bool IsNeeded() const;
	bool IsWaiting() const { return object->IsActive() && !isTriggered_; }
	void Triggered() { TriggeredWithAction({}); }
	/// The action runs when the player has read the notice.
	void TriggeredWithAction(std::function<void()> closeAction);
	/// The worker throws what a small chest holds.
	void DropRes();
	OPERATIONS(Triggered, DropRes)

private:
	Needed<SceneObject> cageUpGo, explosionGo;
	Needed<HostageBuildingWorker> hostageBuildingWorker;
	Ref<PatrolPath> exitPath;
	GameConstant::GameType UnlockGame = GameConstant::GameType::None; // the mode whose building it is
	BoundEvent<> onOpened;
	FIELDS(cageUpGo, explosionGo, hostageBuildingWorker, exitPath, UnlockGame, onOpened)

	void OnStart() override;
	void OnNoticeClosed();

	std::function<void()> onCloseAction_;
	bool isTriggered_ = false;
};

/// Takes the stage's key, and sprays what the stage's row names.
class ChestTrigger : public Component {
	COMPONENT(ChestTrigger, Component)

public:
	bool IsWaiting() const { return object->IsActive() && !isTriggered_; }
	void Triggered();
	/// Its clip calls this when the lid is up.
	void ChestOpened();
	OPERATIONS(Triggered, ChestOpened)

private:
	void Play(const char* state) const;
	void Vanish();
	bool isTriggered_ = false;
};
