#pragma once
#include "game/core/Singleton.h"
#include "game/flow/rules/StageControl.h"

class LevelPart;
class Text;

/// Leads a main stage through its rooms, one at a time, and books it at its end. Which room it is in, StageControl knows.
class MainStageNewManager : public Singleton<MainStageNewManager> {
	COMPONENT(MainStageNewManager, Singleton<MainStageNewManager>)

public:
	int CurrentStageNo = 0; // chosen or being played; 0 while none is
	bool IsHard = false;
	float stageTime = 0; // s

	static int GetMaxUnlockStageLevel() { return StageControl::GetMaxUnlockStageLevel(); }

	/// Which one the scene will begin; -1 is the highest that is open.
	void ChooseStage(int stageNo, bool isHard);
	/// Begins the chosen stage, whose rooms will stand below `rootGo`.
	void CreateStage(SceneObject* rootGo);
	/// Goes on with the saved one. False when there is none, or it can't be played: it is dropped then.
	bool LoadSavedStage(SceneObject* rootGo);
	/// Ends the saved one from outside, as a death in its next room would.
	void GiveUpSavedStage();
	void LoadNextPart();
	/// Books the attempt and forgets its save; only the first call counts.
	void StageFinish(bool isSuccess);

	/// "2/6"
	static std::string GetCurrentProgress();
	/// "3_2_normal"
	std::string GetCurrentStagePart() const;
	/// The rooms that the attempt has finished.
	static int GetFinishPartNo(bool isSuccess);
	/// A stage's name in analytics: "3_hard".
	static std::string ReportedName(int stageNo, bool isHard);

private:
	void OnUpdate(float dt) override { stageTime += dt; }
	void Begin(SceneObject* rootGo);
	Task Travel(std::string path, bool isFirst);
	void StartCleanUp(LevelPart& room);
	void OnCleanGameOver();
	void BookRooms(int finished) const;
	void AddStageLevel() const;
	void ReportEnd(bool isSuccess) const;

	Ref<SceneObject> root_;
	Ref<LevelPart> currentLevelPart_;
	bool isRunning_ = false;
};

/// Begins or resumes the stage of its scene, whose rooms stand below it.
class MainStageNewGenerator : public Component {
	COMPONENT(MainStageNewGenerator, Component)
	void OnStart() override;
};

/// The way out of a room that is won. It saves the stage and leads to the next room; the last one wins the stage.
class LevelPartPortal : public Component {
	COMPONENT(LevelPartPortal, Component)

public:
	void Triggered();
	OPERATIONS(Triggered)

private:
	Needed<Text> partProgressText;
	FIELDS(partProgressText)

	void OnStart() override;
	Task LeadOn();
	bool isTriggered_ = false;
};
