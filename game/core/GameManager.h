#pragma once
#include "game/core/GameConstant.h"
#include "game/core/Singleton.h"

/// What stands above all runs: how the round stands, pauses, the stage that is being built, and how long and how
/// often the player has played.
class GameManager : public Singleton<GameManager> {
	COMPONENT(GameManager, Singleton<GameManager>)

public:
	static constexpr int MAX_LEVEL_NUMBER = 2; // different scenes of the main stage

	// --- The round
	static GameState State() { return Flow().state; }
	static bool IsPlaying() { return Flow().state == GameState::Playing; }
	static bool IsOver() { return State() == GameState::Success || State() == GameState::Fail; }
	/// Ignores a change to the same state, between success and failure, and any while the scene is being left.
	void ChangeGameState(GameState state);
	Event<GameState> OnGameStateChange;

	/// Time stands still while anybody holds a pause.
	static bool IsGamePause() { return Flow().pauses > 0; }
	/// The round is being played, and no pause holds it.
	static bool IsRunning() { return IsPlaying() && !IsGamePause(); }
	void GamePause();
	/// Without a pause in force it does nothing.
	void GameResume();
	int PauseCount() const { return Flow().pauses; }

	/// The scene is still being built: loading screens stay until it is done.
	static bool IsStageLoading() { return Flow().stageLoading; }
	static void SetStageLoading(bool loading);

	/// Who leaves a scene has left it: until it is gone its time stands still, and its round stays as it is.
	void BeginLeaving();
	/// The scene is gone, and with it whatever it was still building and one of the pauses that held it.
	void EndLeaving();

	// --- A counter of coins
	Event<bool> OnCoinChange; // true: the display counts up smoothly
	int GetCurrentCoin() const;
	std::string GetShowCurrentCoin() const { return GetShowCoin(GetCurrentCoin()); }
	std::string GetShowCoin(int coin) const;
	void AddCoin(int addCoin, bool isSmooth);
	bool UseCoin(int useCoin);
	void RefreshCoin(bool isSmooth) { OnCoinChange(isSmooth); }
	void AddCoinDelaySmooth(int addCoin, float delayTime);

	// --- The main stage
	int GetCurrentStageLevel() const;
	void AddStageLevel();
	std::string GetCurrentLevelName() const;

	// --- Play time, s, and days
	int GetGamePlayTime() const { return playTime_; }
	int GetThisSessionTime() const { return thisSessionTime_; }
	int GetGamePlayDay() const { return playDay_; }
	int64_t GetLastPlayTime() const { return lastPlayTime_; }
	int GetTodayPlayCount() const { return totalPlayCount_; }

	// --- Grants. A package gives all that it holds or, with a message and false, nothing.
	/// What comes with a purchased package: "Diamond:500,Card:20" in its table row.
	bool AddResByIapRewards(const std::string& packageKey);
	/// A bundle of coins, diamonds, cards and screws: "1000,50,10,0" in its table row.
	bool AddResByIapPackage(const std::string& packageKey);
	/// For the developer's buttons: plenty of everything, all items known, the first difficulties open.
	void AddTestRes();

	// --- Runs say when they begin and end, for a device that films them; this one does not.
	void StartRecord() {}
	void EndRecord() {}
	/// Offers the film to friends. Without one there is never an answer.
	void ShareRecord(std::function<void(bool shared)>) {}

private:
	struct FlowState {
		GameState state = GameState::Prepare;
		bool stageLoading = false, isLeaving = false;
		int pauses = 0;
	};
	static FlowState& Flow() { return World::Current()->Get<FlowState>(); }

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnFocus(bool focused) override;
	void InitPlayTime();
	void CountPlayDay();
	void OnIapStatusChanged();

	int playTime_ = 0, thisSessionTime_ = 0, playDay_ = 0, totalPlayCount_ = 0;
	float tempTime_ = 0;
	int64_t lastPlayTime_ = 0; // by the device's clock, in steps of 100 ns since the year 1
	std::string today_;
};
