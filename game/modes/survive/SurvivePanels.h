#pragma once
#include "game/modes/ChestBarPanel.h"

class SurviveStageConfig;

/// The time that is left, the score, and the chests that it has reached.
class SurvivePanel : public PanelBase {
	COMPONENT(SurvivePanel, PanelBase)

public:
	/// Chests that today's best score has reached stand open, but dim.
	void InitByStageInfo(const SurviveStageConfig& stage);

private:
	Needed<Text> timeText, scoreText;
	Needed<ChestBar> bar;
	Needed<SceneObject> hint; // until the first kill
	FIELDS(timeText, scoreText, bar, hint)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnGameStateChange(GameState state) override;
	void UpdateTime(float elapsed);
	void OnScoreUpdate();
	void Reach(size_t chest);

	std::vector<float> chestRatios_;
	float totalTime_ = 0, maxScore_ = 1; // s, points
	int score_ = 0; // where the last count was going
	size_t reached_ = 0; // chests
};

/// Shows a long row of kills and what it adds to each, and fades as the row runs out.
class SurviveComboPanel : public Component {
	COMPONENT(SurviveComboPanel, Component)

	Needed<Group> canvasGroup;
	Needed<Text> comboCount, comboRatio;
	FIELDS(canvasGroup, comboCount, comboRatio)

	void OnCreate() override;
	void OnUpdate(float dt) override;
	void OnScoreUpdate();
	void Punch(Text& text, float by);

	double goneAt_ = 0; // real s
	int ratioValue_ = 0; // %
};

/// Ends the daily fight, and pays keys.
class SurviveSuccessPanel : public ChestBarPanel {
	COMPONENT(SurviveSuccessPanel, ChestBarPanel)

	Needed<Text> survivePassText;
	FIELDS(survivePassText)

	Result EndRound() override;
	std::string ScoreText(const Result& result) const override { return std::to_string(result.score); }
	void Book() override;
};
