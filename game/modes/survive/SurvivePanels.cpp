/*
 * Shows the daily fight on screen: the time left, the score with its chests, the combo, and the
 * result. The score and combo panels listen for the same score event, which carries no values, so
 * they read the totals from SurviveStageManager. The result panel stops the fight, turns its
 * totals into a chest result and hands the booking back to the manager.
 */
#include "game/modes/survive/SurvivePanels.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/core/EventManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(SurvivePanel)
REGISTER_COMPONENT(SurviveComboPanel)
REGISTER_COMPONENT(SurviveSuccessPanel)

namespace {
constexpr float ScoreCountTime = 0.5f, BarGrowTime = 0.2f, ChestShakeTime = 1, ComboPunchTime = 0.2f; // s
constexpr Color UnreachedChest{0.62f, 0.6f, 0.66f, 1};
} // namespace

// ---- Time and score

void SurvivePanel::OnCreate() { EventManager::StartListening(EVENT_SURVIVE_SCORE_UPDATE, this, &SurvivePanel::OnScoreUpdate); }

void SurvivePanel::InitByStageInfo(const SurviveStageConfig& stage) {
	totalTime_ = float(stage.Time);
	maxScore_ = float(stage.MaxScore);
	chestRatios_ = stage.chestRatioList;
	// Ratios beyond the bar's chests are dropped, so an index into one list is valid for the other
	// too.
	chestRatios_.resize(std::min(chestRatios_.size(), bar->chests.size()));
	bar->Place(chestRatios_);
	float best = float(SurviveStageManager::Instance()->GetTodayBestScore());
	for (size_t i = 0; i < chestRatios_.size(); i++) {
		bar->chests[i].icon->color = UnreachedChest;
		// With a maximum of 100000 and a best of 30000, the ratios 0.1 and 0.25 count as reached
		// and 0.5 doesn't.
		if (chestRatios_[i] * maxScore_ <= best) bar->ChestOpen(i);
	}
	UpdateTime(0);
}

void SurvivePanel::OnUpdate(float) {
	if (auto* mode = SurviveStageManager::Instance(); mode->IsInSurvive) UpdateTime(mode->StageTime);
}

void SurvivePanel::OnGameStateChange(GameState state) {
	if (state == GameState::Success || state == GameState::Fail) object->SetActive(false);
}

void SurvivePanel::UpdateTime(float elapsed) {
	int left = int(std::max(0.0f, totalTime_ - elapsed));
	timeText->SetText(MinutesText(left));
}

void SurvivePanel::OnScoreUpdate() {
	int total = SurviveStageManager::Instance()->TotalScore;
	Text* label = scoreText.Get();
	auto write = [label](float shown) { label->SetText(std::to_string(int(shown))); };
	world->tweens.Kill(label, true);
	// Counts from the previous target rather than from the number on screen, so score_ holds the
	// new total at once, while the label is still climbing.
	world->tweens.To(label, float(std::exchange(score_, total)), float(total), ScoreCountTime, write).Real();
	world->tweens.Kill(bar->fillImage.Get());
	bar->fillImage->FillTo(Clamp01(float(total) / maxScore_), BarGrowTime);
	while (reached_ < chestRatios_.size() && chestRatios_[reached_] * maxScore_ <= float(total)) Reach(reached_++);
	hint->SetActive(false);
}

void SurvivePanel::Reach(size_t chest) {
	Image& icon = *bar->chests[chest].icon.Get();
	// Takes off the dimming that InitByStageInfo gave the chest.
	icon.color = {};
	bar->ChestOpen(chest);
	world->tweens.ShakeScale(icon.object, ChestShakeTime, Vec3(0.5f)).Real();
	Sound2D::PlayEffect("Audio/barget");
}

// ---- The combo

void SurviveComboPanel::OnCreate() {
	EventManager::StartListening(EVENT_SURVIVE_SCORE_UPDATE, this, &SurviveComboPanel::OnScoreUpdate);
	canvasGroup->alpha = 0;
}

// Fully visible until one second before goneAt_, then fades evenly: with 0.4 s left the alpha is
// 0.4.
void SurviveComboPanel::OnUpdate(float) { canvasGroup->alpha = Clamp01(float(goneAt_ - world->time.realNow)); }

void SurviveComboPanel::OnScoreUpdate() {
	const GameConfig& tuning = *GameConfig::Instance();
	int combo = SurviveStageManager::Instance()->ComboCount;
	// A row that is too short leaves goneAt_ alone, so the display of an earlier row goes on
	// fading.
	if (combo < tuning.surviveMinComboCount) return;
	goneAt_ = world->time.realNow + tuning.surviveComboInterval;
	comboCount->SetText(std::to_string(combo));
	Punch(*comboCount, 0.5f);
	int ratio = int(std::lround(tuning.GetComboScoreRatio(combo) * 100));
	// The ratio is written and punched only when its whole percentage changes, while the count
	// above moves with each kill.
	if (std::exchange(ratioValue_, ratio) == ratio) return;
	comboRatio->SetText(std::to_string(ratio) + "%");
	Punch(*comboRatio, 1);
}

void SurviveComboPanel::Punch(Text& text, float by) {
	world->tweens.Kill(text.object, true);
	world->tweens.PunchScale(text.object, Vec3(by), ComboPunchTime).Real();
}

// ---- The result

ChestBarPanel::Result SurviveSuccessPanel::EndRound() {
	SurviveStageManager& mode = *SurviveStageManager::Instance();
	// Stops the fight before the total is read, as KillOne ignores kills from then on.
	mode.EndSurvive();
	if (!mode.StageConfig) return {};
	Result result{mode.TotalScore, mode.StageConfig->MaxScore, mode.CurrentStageConfig->diamond, "dailySuccessReward",
	    mode.StageConfig->chestRatioList};
	Ui::SetText(survivePassText,
	    [share = PercentText(result.Share())] { return FillText(StringTemplate::TextOf("SurvivePass"), {share}); });
	return result;
}
void SurviveSuccessPanel::Book() { SurviveStageManager::Instance()->StageFinish(); }
