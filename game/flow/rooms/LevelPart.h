#pragma once
#include "engine/core/World.h"
#include "game/core/GameConstant.h"

class Animator;
class EnemyContainer;
class LevelPart;
class LogicWallControl;
class PlayerContainer;
class Text;

/// Rest rooms: the line behind which nothing happens.
class SafeZoneLine : public Component {
	COMPONENT(SafeZoneLine, Component)

public:
	void Active();
	void Disable();
};

/// One room of a run. It wakes when the player crosses its start wall, and opens when its registry finds it won.
class LevelPart : public Component {
	COMPONENT(LevelPart, Component)

public:
	CLASS_ENUM(PartType, StartPart, BattlePart, RestPart, BossPart, BonusPart, SurvivePart, RacePart, Clean)

	PartType partType = PartType::BattlePart;
	FIELDS(partType)

	Ref<LogicWallControl> logicWallControl;
	Ref<EnemyContainer> enemyContainer;
	bool IsRestPart = false, IsBossPart = false;
	bool IsFinshDoorOpen = false; // the finish arrow points at FinishDoorTargetPos
	Vec3 FinishDoorTargetPos{0, 0, 0};
	bool IsActive = false;
	bool WasWon = false; // when a resumed run was left: its crates are empty
	Event<> ED_GroundInjuryStop; // raised once, when the room clears

	virtual void ActiveLevelPart();
	virtual void LevelClear();
	/// Ends an active room without clearing it: the player walked on.
	void DisablePart();
	void HideAllWall();
	/// Where the player arrives; null when the room names no such place.
	SceneObject* StandPoint() const;

private:
	void OnCreate() override;
	bool TellsThatItIsWon() const;
	Ref<SafeZoneLine> safeZoneLine_;
};

/// The one room of wave survival.
class PotatoLevelPart : public LevelPart {
	COMPONENT(PotatoLevelPart, LevelPart)
};

/// Marks a scene that is built from rooms.
class LevelGenerator : public Component {
	COMPONENT(LevelGenerator, Component)

public:
	bool DebugStage = false;
};

/// A wall that closes behind the player, or opens before him.
class LogicWall : public Component {
	COMPONENT(LogicWall, Component)

public:
	Ref<SceneObject> wallGo; // blocks, and shows the wall
	Calls HideEvent;
	FIELDS(wallGo, HideEvent)
	OPERATIONS(Hide)

	void Show(bool isByTrigger, bool isPass);
	void Hide();
	void ShowFirework() const;

private:
	void OnCreate() override;
	Ref<LogicWallControl> control_;
	Ref<LevelPart> levelPart_;
};

/// The walls of a room, and the point where a loaded room puts the player.
class LogicWallControl : public Component {
	COMPONENT(LogicWallControl, Component)

public:
	bool IsRestPart = false;
	Ref<LogicWall> StartWall, EndWall;
	Ref<SceneObject> standPointTrans;
	FIELDS(IsRestPart, StartWall, EndWall, standPointTrans)

	void ActiveLevelPart();

private:
	void OnCreate() override;
	void OnStart() override;
	void SetUpWalls();
	Ref<LevelPart> levelPart_;
	Ref<PlayerContainer> playerContainer_;
};

/// Closes its wall when the player's body has gone through.
class LogicWallTrigger : public Component {
	COMPONENT(LogicWallTrigger, Component)
	OPERATIONS(StartWallTrigger)

public:
	void StartWallTrigger();

private:
	void OnCreate() override;
	void OnTriggerStay(Collider& other) override;
	Ref<LogicWall> wall_;
};

/// The lock on an end wall, with the number of enemies that are left.
class WallLocker : public Component {
	COMPONENT(WallLocker, Component)

public:
	Ref<Animator> animator;
	Ref<Text> mEnemyNumberText;
	Optional<SceneObject> redTipBannerGo;
	bool b_UpdateText = true;
	FIELDS(animator, mEnemyNumberText, redTipBannerGo, b_UpdateText)
	OPERATIONS(Show, Hide, ShowEnemyCount, HideEnemyCount, OnHideEnd)

	void Show();
	void Hide();
	void ShowEnemyCount();
	void HideEnemyCount();
	void OnHideEnd();

private:
	void OnCreate() override;
	void OnStart() override;
	void WriteCount();
	Ref<LevelPart> levelPart_;
	int totalEnemy_ = 0, killEnemy_ = 0;
};

/// Hears when rooms begin and end.
class LevelStatusCheck : public Component {
	COMPONENT(LevelStatusCheck, Component)

protected:
	void OnCreate() override;
	virtual void OnLevelStart() = 0;
	virtual void OnLevelClear() = 0;
};

/// Sinks into the ground when the room is won.
class LevelEndHide : public LevelStatusCheck {
	COMPONENT(LevelEndHide, LevelStatusCheck)
	void OnLevelStart() override {}
	void OnLevelClear() override;
};

/// A panel that shows between rooms only.
class LevelStatusResCheck : public LevelStatusCheck {
	COMPONENT(LevelStatusResCheck, LevelStatusCheck)
	void OnLevelStart() override;
	void OnLevelClear() override;
	void Fade(float alpha);
};
