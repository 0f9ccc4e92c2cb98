#pragma once
#include "game/core/Singleton.h"

class CleansweepingPanel;
class CleansweepingTitlePanel;
class ClearRubbishControl;
class Feedback;
class FollowCamera;
class PlayerClearRubbish;
class Ring;
struct CleanStageTemplate;

/// Runs one clean-up from its start to its end: as a scene of its own, or as a room of a main stage.
class CleanStageGenerator : public Component {
	COMPONENT(CleanStageGenerator, Component)

public:
	/// The hole, and the robot that pushes.
	CLASS_ENUM(CleanType, Clean, Sweeping)

	Event<> ED_OnTimeOver; // a room's game has ended; raised once

	/// The countdown begins.
	void StartGame();
	bool IsOver() const { return isOver_; }

private:
	bool b_IsCleanScene = true; // else it is a room, which holds its field already
	CleanType cleanType = CleanType::Clean;
	float i_BommTime = 1; // s that a bomb stuns
	bool DebugLog = false; // reports pieces that can't score
	Ref<CleansweepingTitlePanel> cleansweepingTitlePanel; // a room makes its own
	Ref<CleansweepingPanel> cleansweepingPanel;
	Ref<SceneObject> go_Wall; // fences a robot's room in when its game is over
	Ref<SceneObject> land; // covers the hole until the player steers; a scene makes its own
	Ref<Feedback> mMF_Bomb;
	FIELDS(b_IsCleanScene, cleanType, i_BommTime, DebugLog, cleansweepingTitlePanel, cleansweepingPanel, go_Wall, land, mMF_Bomb)

	void OnStart() override;
	void OnDestroy() override;
	void OnStageLoaded();
	void MakeTitlePanel();
	void MakeLand();
	void OnPlayerDrag();
	void OnValueChange(int count);
	void OnBomm(SceneObject* bomb);
	void OnTimeOver(bool win);
	void HandBackToParty();

	Ref<ClearRubbishControl> control_;
	Ref<PlayerClearRubbish> player_;
	Ref<Ring> ring_; // none in a robot's game
	Ref<FollowCamera> camera_;
	TweenRef stun_;
	int getChests_ = 0;
	bool isOver_ = false;
};

/// Which field of each clean-up comes next, and how the one that is on stands.
class CleanStageManager : public Singleton<CleanStageManager> {
	COMPONENT(CleanStageManager, Singleton<CleanStageManager>)

public:
	using CleanType = CleanStageGenerator::CleanType;

	int StageCount = 0, StageMaxCount = 0; // the score that is missing, and the target
	int CurrentStageNo = 1;
	std::shared_ptr<const CleanStageTemplate> CurrentStageConfig; // says what the chests hold
	float stageTime = 0; // s

	/// From 1, without an end.
	static int GetCurrentStageLevel(CleanType type);
	static std::string GetCurrentStageShowName(CleanType type);
	/// Loads the field below `rootGo`. Beyond the table that is any of its kind, with the chests of the last.
	void CreateStage(int stageNo, SceneObject* rootGo, CleanType type, std::function<void()> onload);
	/// Books the game, won or lost; the next is one level on.
	void StageFinish(CleanType type);
	void ReportFinish(CleanType type, bool useDouble) const;

private:
	void OnUpdate(float dt) override { stageTime += dt; }
	static void AddStageLevel(CleanType type);
};
