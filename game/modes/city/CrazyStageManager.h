#pragma once
#include "game/core/Singleton.h"
#include "game/data/GameData.h"

struct CrazyStageRow;

/// The three battles of the crazy stage: loads the stage of the chosen kind, keeps its clock, and books wins and losses.
class CrazyStageManager : public Singleton<CrazyStageManager> {
	COMPONENT(CrazyStageManager, Singleton<CrazyStageManager>)

public:
	using Kind = GameData::CrazyBattleMode;

	Kind CrazyBattleMode = Kind::Simulate;
	int CurrentStageNo = 0;
	std::shared_ptr<const CrazyStageRow> CurrentStageConfig; // null until a stage is loaded
	float StageTime = 0; // s; counts up in a simulation, else down to 0
	float EnemyAttack = 1; // of the loaded stage
	bool IsInSurvive = false; // the battle is on

	// --- Levels, from 1 to 100
	/// Of simulations and outside defences, and of the attacks on the home base.
	static int GetCurrentStageLevel();
	static int GetCurrentCityDefenseLevel();
	static void AddStageLevel();
	static void AddCityDefenseStageLevel();
	/// The outskirts are held: the next level, and the home base's next batch of attackers.
	static void OnOutsideDefense();

	/// The next outside defence, with its retries, is for that window of today.
	void ChooseWindow(int timeRangeNo);
	/// Leaves for the scene of that kind of battle.
	void Play(Kind kind);
	/// Loads the stage of the kind's level, or that one, below `rootGo`.
	void CreateStage(SceneObject* rootGo);
	void CreateStage(int stageNo, SceneObject* rootGo);
	/// Starts the clock, and offers the first cards.
	void StartSurvive();
	/// Stops the clock, and sends the enemies away.
	void EndSurvive();

	// --- Booking
	void StageFinish();
	/// The battle is lost. Whoever fights it once more takes that back.
	void BookLoss();
	void Retry();
	/// Books the loss, if that isn't done, and reports it.
	void StageFail(bool isGiveUp);
	/// Breaks the city; the window that is open counts as lost.
	static void LoseCity();
	/// Told to who is about to.
	static std::string CostOfCity();
	static std::string RiskOfCity();

private:
	void OnUpdate(float dt) override;
	void OnStageLoaded(const SceneObject& stage);
	int LevelOfKind() const;
	void MarkChosenWindow(bool isWon) const;

	int timeRangeNo_ = 0;
	std::string windowDate_;
	std::function<void()> takeBackLoss_; // while one is booked
};

/// Loads the stage of its scene, below itself.
class CrazyStageGenerator : public Component {
	COMPONENT(CrazyStageGenerator, Component)

	CrazyStageManager::Kind crazyBattleMode = CrazyStageManager::Kind::Simulate; // also when the program starts in this scene
	FIELDS(crazyBattleMode)
	void OnStart() override;
};

/// On top of a stage: says how long its defence is meant to last, and wakes its room when the play begins.
class CrazyStageLevelConfig : public Component {
	COMPONENT(CrazyStageLevelConfig, Component)

public:
	int stageTime = 300; // s
	float enemyAttack = 1; // share of their damage that enemies do: in a crowd nobody can dodge them all
	FIELDS(stageTime, enemyAttack)

private:
	void OnCreate() override;
	void OnGameStateChange(GameState state);
};
