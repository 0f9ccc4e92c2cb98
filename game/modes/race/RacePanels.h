#pragma once
#include "game/modes/ChestBarPanel.h"

class Animator;
class Group;
class Rect;

/// Score, speed and the way to the finish, while the race is on.
class RacingTitlePanel : public PanelBase {
	COMPONENT(RacingTitlePanel, PanelBase)

public:
	/// The car sets off: the gauges slide in.
	void ShowTopUI();
	void UpdateScore(int score);
	void UpdateSpeed(int metresPerSecond);
	/// 0 to 1
	void UpdateDistance(float progress);
	/// Says that the car has crashed.
	void Tips();

private:
	Needed<Text> tx_score, tx_speed;
	Needed<Image> fill_time;
	Needed<Rect> rect_Icon; // rides along the bar
	Needed<Rect> tran_Speed, tran_Fill; // slide to x = 0
	Needed<Animator> an;
	Needed<SceneObject> swallowHint, steerHint; // before the start, and just after
	Ref<Group> stick; // goes then: a car is dragged aside, not steered
	FIELDS(tx_score, tx_speed, fill_time, rect_Icon, tran_Speed, tran_Fill, an, swallowHint, steerHint, stick)

	void OnGameStateChange(GameState state) override;
};

/// Ends a race, and pays sugar.
class RacingPanel : public ChestBarPanel {
	COMPONENT(RacingPanel, ChestBarPanel)

	Result EndRound() override;
	void Book() override;
	void Report(bool isDouble) override;
};
