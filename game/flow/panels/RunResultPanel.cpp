/*
 * Comes up once a run is won or lost and a delay of real time has passed, and fills its texts from
 * the run's counters as it opens.
 */
#include "game/flow/panels/RunResultPanel.h"

#include "engine/ui/Graphic.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/data/tables/StringTemplate.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/run/rules/PlayerGameState.h"

REGISTER_COMPONENT(RunResultPanel)

void RunResultPanel::OnGameStateChange(GameState state) {
	world->tweens.Kill(this); // somebody may have got up again
	if (state == GameState::Success || state == GameState::Fail) world->After(this, delay, [this] { Show(); }).Real();
}

void RunResultPanel::OnOpen() {
	bool won = GameManager::State() == GameState::Success;
	Sound2D::PlayEffect(won ? "Audio/victory_pop" : "Audio/levelfail");
	title->SetText(StringTemplate::TextOf(won ? "RunEnd:Success" : "RunEnd:Fail"));
	// On a loss !won counts as 1, so the room he fell in is left out: with 8 shown, a loss tells 7
	// and a win 8.
	rooms->SetText(std::to_string(EndlessStageControl::Instance()->TotalShowPartCount - !won));
	kills->SetText(std::to_string(TheRun().enemyKillNumber));
	bodies->SetText(std::to_string(TheRun().controlEnemyNumber));
}
