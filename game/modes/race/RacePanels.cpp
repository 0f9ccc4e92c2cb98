/*
 * Shows a race while it is on and supplies the figures for its closing panel. The title panel is
 * passive: it displays what it is told and hides itself once the game is won or lost. The closing
 * panel reads score, target and card from RaceStageManager, and passes booking and reporting on to
 * it.
 */
#include "game/modes/race/RacePanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/data/tables/StageTables.h"
#include "game/modes/race/RaceStage.h"

REGISTER_COMPONENT(RacingTitlePanel)
REGISTER_COMPONENT(RacingPanel)

static constexpr float GaugeSlideTime = 1, GaugeSlideGap = 0.1f, SteerHintTime = 6; // s
// Multiplied with m/s for the display: 20 m/s shows as 100 km/h, although it is really 72.
static constexpr int ShownSpeedFactor = 5;

void RacingTitlePanel::OnGameStateChange(GameState state) {
	if (state == GameState::Success || state == GameState::Fail) object->SetActive(false);
}

void RacingTitlePanel::ShowTopUI() {
	// Just x changes; each gauge keeps the height it has in the prefab.
	tran_Speed->MoveTo({0, tran_Speed->Position().y}, GaugeSlideTime).Ease(Ease::OutBack);
	tran_Fill->MoveTo({0, tran_Fill->Position().y}, GaugeSlideTime).Ease(Ease::OutBack).Delay(GaugeSlideGap);
	if (stick) stick->FadeTo(0, GaugeSlideTime);
	swallowHint->SetActive(false);
	steerHint->SetActive(true);
	world->After(this, SteerHintTime, [this] { steerHint->SetActive(false); });
}

void RacingTitlePanel::UpdateScore(int score) { tx_score->SetText(std::to_string(score)); }
void RacingTitlePanel::UpdateSpeed(int metresPerSecond) {
	tx_speed->SetText(std::to_string(metresPerSecond * ShownSpeedFactor) + "km/h");
}
void RacingTitlePanel::UpdateDistance(float progress) {
	fill_time->SetFill(progress);
	// The icon sits at the end of the filled part: on a bar 400 wide, progress 0.25 puts it at x =
	// 100.
	rect_Icon->SetPosition({fill_time->GetRect()->Size().x * progress, 0});
}
void RacingTitlePanel::Tips() { an->SetTrigger("t_tips"); }

ChestBarPanel::Result RacingPanel::EndRound() {
	const RaceStageManager& race = *RaceStageManager::Instance();
	// If no stage could be created there is no config, and the card stays empty.
	return {race.StageScore, race.StageMaxScore, race.CurrentStageConfig ? race.CurrentStageConfig->card : "", "raceStageReward"};
}
void RacingPanel::Book() { RaceStageManager::Instance()->StageFinish(); }
void RacingPanel::Report(bool isDouble) { RaceStageManager::Instance()->ReportFinish(isDouble); }
