#pragma once
#include "game/modes/ChestBarPanel.h"
#include "game/modes/cleanup/CleanStage.h"

class Animator;
class TextLanguageAdapter;

/// The seconds that are left of a clean-up, and the score on its way past the chests.
class CleansweepingTitlePanel : public PanelBase {
	COMPONENT(CleansweepingTitlePanel, PanelBase)

public:
	struct ChestsData {
		float fill = 1; // the share of the target that opens it
		float size = 1; // of the hole's gauge, while this chest is the next
		FIELDS(fill, size)
	};
	struct Progress {
		int level = 0; // chests reached, three at most
		float fill = 1; // of the way from the last chest to the next
		float size = 1;
	};

	Event<bool> ED_OnTimeOver; // raised once, with false

	void UpdateMaxTime(int target);
	void DoStartGame();
	/// Shows that `count` of the target is still missing.
	Progress UpdateTime(int count);
	/// Moves down, below the health bar, and promises gold.
	void FitIntoRun();

private:
	int f_time = 60; // s
	std::vector<ChestsData> chests; // by rising fill
	Needed<ChestBar> bar;
	Needed<Text> tx_time, tx_number;
	Needed<Animator> an_time; // switched on for the last seconds
	Needed<SceneObject> top, hint; // the hint goes soon after the start
	Needed<TextLanguageAdapter> loot; // what the chests hold
	FIELDS(f_time, chests, bar, tx_time, tx_number, an_time, top, hint, loot)

	void OnStart() override;
	void OnGameStateChange(GameState state) override;
	Task CountDown();
	void ShowScore(int score);

	int maxCount_ = 0;
};

/// Ends a clean-up, and pays diamonds.
class CleansweepingPanel : public ChestBarPanel {
	COMPONENT(CleansweepingPanel, ChestBarPanel)

public:
	CleanStageGenerator::CleanType cleanType{};

private:
	Needed<Text> title;
	FIELDS(title)

	Result EndRound() override;
	void Book() override;
	void Report(bool isDouble) override;
};
