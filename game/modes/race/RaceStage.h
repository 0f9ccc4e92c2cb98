#pragma once
#include "game/core/Singleton.h"

class RacingTitlePanel;
struct RaceStageTemplate;

/// Which race comes next, and how the one that is on stands.
class RaceStageManager : public Singleton<RaceStageManager> {
	COMPONENT(RaceStageManager, Singleton<RaceStageManager>)

public:
	int StageScore = 0, StageMaxScore = 0;
	int CurrentStageNo = 1;
	std::shared_ptr<const RaceStageTemplate> CurrentStageConfig; // says what the chests hold
	float stageTime = 0; // s

	/// From 1, without an end.
	int GetCurrentStageLevel() const;
	std::string GetCurrentStageShowName() const { return "Stage " + std::to_string(GetCurrentStageLevel()); }
	/// Loads the track below `rootGo`. Beyond the table that is any of its tracks, with the chests of the last.
	void CreateStage(int stageNo, SceneObject* rootGo, std::function<void()> onload);
	/// Books the race; the next is one level on.
	void StageFinish();
	void ReportFinish(bool useDouble) const;

private:
	void OnUpdate(float dt) override { stageTime += dt; }
	void AddStageLevel();
};

/// Starts the race in its scene, and tells the display how the car is doing.
class RaceStageGenerator : public Component {
	COMPONENT(RaceStageGenerator, Component)

public:
	/// The scene's, or null.
	static RaceStageGenerator* Instance();

	void UpdateSpeed(float speed);
	void AddScore(int addScore);
	void ShowCrash();

private:
	Needed<RacingTitlePanel> racingTitlePanel;
	FIELDS(racingTitlePanel)

	void OnStart() override;
	void OnUpdate(float dt) override;
	void OnStageLoaded();

	float startPoint_ = 0, endPoint_ = 0; // z
	bool hasSetOff_ = false;
};
