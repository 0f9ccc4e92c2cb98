/*
 * Shows a clean-up's countdown, score and chests during play, and its outcome at the end.
 * UpdateMaxTime has to set the target before scores are shown, because the bar's fill is a share
 * of it. UpdateTime then takes what is still missing, redraws the bar, and returns how far the
 * player is between two chests. The closing panel reads the result from CleanStageManager, and
 * books and reports it there.
 */
#include "game/modes/cleanup/CleanPanels.h"

#include "engine/anim/Animator.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Widgets.h"
#include "game/core/GameApplication.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/tables/StageTables.h"
#include "game/ui/widgets/LanguageAdapters.h"
#include "game/ui/widgets/UiHelpers.h"

REGISTER_COMPONENT(CleansweepingTitlePanel)
REGISTER_COMPONENT(CleansweepingPanel)

static constexpr int HurrySeconds = 10, TopCleanLevel = 3;
static constexpr float CleanHintTime = 5, GulpSoundGap = 0.07f, GulpPulseGap = 0.1f; // s
static constexpr float GulpVolume = 0.2f;
static constexpr float HealthBarHeight = 110; // units

void CleansweepingTitlePanel::OnStart() {
	tx_time->SetText(std::to_string(f_time) + "s");
	std::vector<float> places;
	for (const ChestsData& chest : chests) places.push_back(chest.fill);
	bar->Place(places);
	loot->object->SetActive(!chests.empty());
}

void CleansweepingTitlePanel::OnGameStateChange(GameState state) {
	if (state == GameState::Success || state == GameState::Fail) object->SetActive(false);
}

// Moves the top down from where it stands, so a second call would lower it again.
void CleansweepingTitlePanel::FitIntoRun() {
	Rect& rect = Rect::Of(*top);
	rect.SetPosition(rect.Position() - Vec2(0, HealthBarHeight));
	loot->SetKey("Clean:Gold");
}

void CleansweepingTitlePanel::UpdateMaxTime(int target) {
	maxCount_ = target;
	ShowScore(0);
}

void CleansweepingTitlePanel::ShowScore(int score) {
	bar->fillImage->SetFill(InverseLerp(0, float(maxCount_), float(score)));
	tx_number->SetText(FillText("{0}/{1}", {score, maxCount_}));
}

void CleansweepingTitlePanel::DoStartGame() {
	Run(CountDown());
	Sound2D::PlayEffect("Audio/world/start");
	world->After(this, CleanHintTime, [this] { hint->SetActive(false); });
}

// With f_time at 60, "0s" appears after 60 s and stays for one more second before time is over.
Task CleansweepingTitlePanel::CountDown() {
	for (int left = f_time - 1; left >= 0; left--) {
		co_await Seconds(1);
		tx_time->SetText(std::to_string(left) + "s");
		if (left <= HurrySeconds) an_time->SetEnabled(true);
	}
	co_await Seconds(1);
	ED_OnTimeOver(false);
}

// Chests must be sorted by rising fill. With chests at 0.3 and 0.6 and a share of 0.45, the first
// is open and the fill returned is 0.5, halfway to the second. Past the last chest no fill is
// worked out, and the size stays that of the last.
CleansweepingTitlePanel::Progress CleansweepingTitlePanel::UpdateTime(int count) {
	// The gaps keep many pieces falling at once from piling up sounds and pulses.
	if (TavroUtils::CanClick("TapticImpactUpdateTimeSound", GulpSoundGap)) Sound2D::PlayEffect("Audio/eat", false, 0, GulpVolume);
	if (auto* device = GameApplication::Instance(); device && TavroUtils::CanClick("TapticImpact", GulpPulseGap))
		device->TapticImpact(VTApplication::TapticImpactType::Light);
	ShowScore(maxCount_ - count);

	float share = bar->fillImage->fill, reachedAt = 0;
	Progress progress;
	for (size_t i = 0; i < chests.size(); i++) {
		progress.size = chests[i].size;
		if (share < chests[i].fill) {
			progress.fill = InverseLerp(reachedAt, chests[i].fill, share);
			break;
		}
		bar->ChestOpen(i);
		reachedAt = chests[i].fill;
		progress.level = std::min(progress.level + 1, TopCleanLevel);
	}
	return progress;
}

ChestBarPanel::Result CleansweepingPanel::EndRound() {
	const CleanStageManager& stage = *CleanStageManager::Instance();
	// The outcome is captured by value, so the text stays right even if StageCount changes later.
	Ui::SetText(title, [won = stage.StageCount <= 0] { return TavroUtils::GetString(won ? "Clean:Won" : "Clean:Lost"); });
	// A target of 40 with 12 still missing gives a score of 28.
	return {stage.StageMaxCount - stage.StageCount, stage.StageMaxCount,
	    stage.CurrentStageConfig ? stage.CurrentStageConfig->diamond : "", ToText(cleanType) + "StageReward"};
}

void CleansweepingPanel::Book() { CleanStageManager::Instance()->StageFinish(cleanType); }
void CleansweepingPanel::Report(bool isDouble) { CleanStageManager::Instance()->ReportFinish(cleanType, isDouble); }
