#pragma once
#include "game/core/Singleton.h"

class LevelPart;

/// Leads a run of wave survival from wave to shop to wave, and books it when the player has fallen.
class PotatoManager : public Singleton<PotatoManager> {
	COMPONENT(PotatoManager, Singleton<PotatoManager>)

public:
	bool IsEasy = false; // chosen before its scene loads
	bool IsInBattle = false; // a wave is on
	bool isWaveWon = false; // and its shop isn't left yet
	float stageTime = 0; // s of play in this run
	float waveTotalTime = 0, waveLeftTime = 0; // s; -1 in a wave that isn't timed
	Ref<LevelPart> CurrentLevelPart;

	/// Begins a run whose arenas will stand below `rootGo`.
	void CreateStage(SceneObject* rootGo);
	/// Goes on with the saved one.
	void LoadSavedStage(SceneObject* rootGo);
	/// Books the run and forgets its save; only the first call counts.
	void StageFinish();
	/// So far. Whom a wave's last shot fells hasn't survived it.
	int WavesSurvived() const;

	// --- What rooms and enemies tell and ask it
	void WaveStart();
	/// Clears the arena. A moment later its boxes open, then the shop.
	void WaveEnd();
	/// This kill leaves a shop box in place of gold.
	bool CheckDropShopBox();

private:
	void OnUpdate(float dt) override;
	void Begin(SceneObject* rootGo);
	void LoadNextPart();
	Task ChangeArena(std::string path);
	Task OpenShop();
	void OnItemShopClose();
	void TellTime() const;
	void ReportRun(int wave) const;
	void SaveGameData() const;

	Ref<Component> generator_; // the run's routines end with it, and so with the scene
	bool isRunning_ = false;
	float sinceTold_ = 0; // s
	std::optional<float> lastLootTime_; // s into the wave
	int lootBoxCount_ = 0;
};

/// Begins or resumes the run of its scene, whose arenas stand below it.
class PotatoGenerator : public Component {
	COMPONENT(PotatoGenerator, Component)

public:
	int testWave = 94;
	FIELDS(testWave)

	/// For tests: ends the wave as if it had been that one.
	void TestWave();
	OPERATIONS(TestWave)

private:
	void OnStart() override;
};
