#pragma once
#include "game/core/Singleton.h"

struct SurviveTemplate;

/// On an arena: how long the fight lasts, and what its chests ask.
class SurviveStageConfig : public Component {
	COMPONENT(SurviveStageConfig, Component)

public:
	int MaxScore = 100000; // fills the bar
	int Time = 60; // s
	std::vector<float> chestRatioList{0.1f, 0.25f, 0.5f, 1}; // of MaxScore
	FIELDS(MaxScore, Time, chestRatioList)
};

/// The daily fight for points: each kill scores until the time is up, and more so in a quick row.
class SurviveStageManager : public Singleton<SurviveStageManager> {
	COMPONENT(SurviveStageManager, Singleton<SurviveStageManager>)

public:
	std::shared_ptr<const SurviveTemplate> CurrentStageConfig;
	Ref<SurviveStageConfig> StageConfig; // of the arena that is loaded
	int CurrentStageNo = 1;
	bool IsInSurvive = false; // the clock runs, and kills count
	float StageTime = 0; // s
	int TotalScore = 0, ComboCount = 0;

	/// Each day of play brings the next stage.
	int GetCurrentStageLevel() const;
	int GetTodayBestTime() const; // s
	int GetTodayBestScore() const;
	/// Of today's stage: its chests are closed again.
	void ForgetResult();
	void CreateStage(int stageNo, SceneObject* rootGo);
	void StartSurvive();
	void EndSurvive() { IsInSurvive = false; }
	void KillOne();
	/// Books the fight as the day's.
	void StageFinish();

private:
	void OnUpdate(float dt) override;
	void InitStageInfo(SceneObject& stageGo);
	void BeginDay();

	std::optional<double> lastKillTime_; // real s
};

/// Starts the day's stage in its scene.
class SurviveStageGenerator : public Component {
	COMPONENT(SurviveStageGenerator, Component)

	bool DebugStage = false; // `debugStageNo` in its place
	int debugStageNo = 1;
	FIELDS(DebugStage, debugStageNo)

	void OnStart() override;
};
