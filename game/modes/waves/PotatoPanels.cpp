/*
 * Shows a wave run: the title and countdown, the coming reward, the easy badge, and the result.
 * The small panels follow the wave events of PotatoManager and read the wave and reward from
 * PotatoStageControl. The result panel books the run when the game state turns to success or
 * failure, or when it opens, whichever is first. Booking fills its texts, pays the rewards and
 * lets PotatoManager finish.
 */
#include "game/modes/waves/PotatoPanels.h"

#include "engine/anim/Animator.h"
#include "engine/ui/Graphic.h"
#include "game/actors/LastMoment.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/LanguageAdapters.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/ResLook.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

static constexpr int LastSecondsOfWave = 5;

/// Names the wave and counts its seconds, throbs in the last ones, and says when it is survived.
class PotatoWaveTitle : public Component {
	COMPONENT(PotatoWaveTitle, Component)

	Needed<Text> waveStartTitle, waveEndTitle;
	Needed<SceneObject> waveStartGo, waveEndGo;
	Needed<Animator> waveStartAnimator;
	FIELDS(waveStartTitle, waveEndTitle, waveStartGo, waveEndGo, waveStartAnimator)

	void OnCreate() override {
		EventManager::StartListening(EVENT_POTATO_WAVE_START, this, &PotatoWaveTitle::OnWaveStart);
		EventManager::StartListening(EVENT_POTATO_WAVE_TIME_UPDATE, this, &PotatoWaveTitle::OnTime);
		EventManager::StartListening(EVENT_POTATO_WAVE_END, this, &PotatoWaveTitle::OnWaveEnd);
	}
	/// In a wave that isn't timed the boss's bar has the place.
	void OnWaveStart() {
		isWarning_ = false;
		waveStartGo->SetActive(PotatoStageControl::Instance()->IsNormalWave());
		waveEndGo->SetActive(false);
	}
	void OnTime(int seconds) {
		// An untimed wave tells -1, which leaves the title as it was.
		if (seconds < 0) return;
		int wave = PotatoStageControl::Instance()->Wave;
		Ui::SetText(
		    waveStartTitle, [wave, seconds] { return FillText(TavroUtils::GetString("@Wavetitle:wavestart"), {wave, seconds}); });
		// The flag is touched only once the seconds are down to five, so the warning starts once a
		// wave and later ticks don't restart it.
		if (seconds <= LastSecondsOfWave && !std::exchange(isWarning_, true)) waveStartAnimator->Play("warning");
	}
	void OnWaveEnd() {
		waveStartGo->SetActive(false);
		waveEndGo->SetActive(true);
		// Still the wave just survived, as the number rises only when the shop closes.
		int wave = PotatoStageControl::Instance()->Wave;
		Ui::SetText(waveEndTitle, [wave] { return FillText(TavroUtils::GetString("@Wavetitle:waveend"), {wave}); });
	}

	bool isWarning_ = false;
};
REGISTER_COMPONENT(PotatoWaveTitle)

/// The seconds that the wave has left; nothing in one that isn't timed.
class PotatoTimePanel : public Component {
	COMPONENT(PotatoTimePanel, Component)

	Needed<Text> timeText;
	FIELDS(timeText)

	void OnCreate() override {
		EventManager::StartListening(EVENT_POTATO_WAVE_TIME_UPDATE, this,
		    [this](int seconds) { timeText->SetText(seconds < 0 ? "" : std::to_string(seconds)); });
	}
};
REGISTER_COMPONENT(PotatoTimePanel)

/// What this zone pays, and how many waves away that is.
class PotatoRewardTip : public Component {
	COMPONENT(PotatoRewardTip, Component)

	Needed<SceneObject> resRoot;
	Needed<Image> resIcon;
	Needed<Text> resNumber, rewardTips;
	Needed<Animator> rewardTipsAnimator;
	FIELDS(resRoot, resIcon, resNumber, rewardTips, rewardTipsAnimator)

	void OnCreate() override {
		// A wave that is still being fought counts as one more to go: if three are left after it,
		// the tip says four during the wave and three at its end.
		EventManager::StartListening(EVENT_POTATO_WAVE_START, this, [this] { Show(1); });
		// The end of a wave that isn't normal wins the reward, so the tip plays its collecting
		// animation instead of counting on. The event comes before PotatoManager empties
		// PrepareRes.
		EventManager::StartListening(EVENT_POTATO_WAVE_END, this,
		    [this] { PotatoStageControl::Instance()->IsNormalWave() ? Show(0) : rewardTipsAnimator->Play("Get"); });
	}
	void Show(int running) {
		const PotatoStageControl& waves = *PotatoStageControl::Instance();
		const char* key = waves.PaysFirstReward() ? "@Rewardtips:firstreward" : "@Rewardtips:otherreward";
		int left = waves.GetNextZoneLeftWave() + running;
		Ui::SetText(rewardTips, [key, left] { return FillText(TavroUtils::GetString(key), {left}); });
		resNumber->SetText(std::to_string(waves.PrepareRes.resCount));
		Ui::SetIcon(resIcon, ResLook::Of(waves.PrepareRes.resType).Icon());
		resRoot->SetActive(true);
	}
};
REGISTER_COMPONENT(PotatoRewardTip)

/// The badge of an easy run.
class PotatoModePanel : public Component {
	COMPONENT(PotatoModePanel, Component)
	void OnEnable() override { object->SetActive(PotatoManager::Instance()->IsEasy); }
};
REGISTER_COMPONENT(PotatoModePanel)

// ---- The result

REGISTER_COMPONENT(PotatoSuccessPanel)

void PotatoSuccessPanel::OnGameStateChange(GameState state) {
	// Other states are ignored, so pausing or preparing books nothing.
	if (state != GameState::Success && state != GameState::Fail) return;
	Book(); // what a death has decided holds, also when nobody sees its result
	LastMoment::Then(this, [this] { Show(); });
}

void PotatoSuccessPanel::OnOpen() {
	// Does nothing if the state change has already booked the run, but covers a panel that is
	// opened without one.
	Book();
	EndRun();
	Sound2D::PlayEffect("Audio/victory_pop");
}

void PotatoSuccessPanel::Book() {
	if (std::exchange(isBooked_, true)) return;
	PotatoManager& run = *PotatoManager::Instance();
	// Both are read before StageFinish stores the result, so the comparison below is with the
	// record as it stood before this run.
	int survived = run.WavesSurvived(), best = PotatoStageControl::Instance()->BestWave();
	// The record line already includes this run: a best of 12 and 15 survived show 15 twice. Only
	// a higher number lights the new record; an equal one doesn't.
	for (auto [text, waves] : {std::pair(currentWaveText.Get(), survived), {recordWaveText.Get(), std::max(best, survived)}})
		Ui::SetText(text, [waves = waves] { return FillText(TavroUtils::GetString("@PotatoSucessPanel:newvalue"), {waves}); });
	newRecordGo->SetActive(survived > best);
	easyModeGo->SetActive(run.IsEasy);
	if (IsLeft()) title->SetKey("RunEnd:Left");
	// The same condition under which ReportRun considers a run for the leaderboard.
	rankBtnGo->SetActive(!run.IsEasy && !TheRun().IsLoadingGame);
	// Rewards are paid before StageFinish, which clears the saved progress.
	PayRewards();
	run.StageFinish();
}

/// A long run has more rewards than the panel has room for, so each kind gets one line.
void PotatoSuccessPanel::PayRewards() {
	std::map<ResType, int> sums;
	// Adds up by kind: 200 and 300 of one kind become a single line of 500. An empty list leaves
	// no sums, and the note for no reward shows.
	for (auto [type, count] : PotatoStageControl::Instance()->GotResList) sums[type] = SaturatedSum(sums[type], count);
	noRewardGo->SetActive(sums.empty());
	// Filling the list is also what pays, since each line adds its own sum. Running this twice
	// would pay twice, which isBooked_ prevents.
	Ui::FillList(*resItemContentRoot.Get(), sums, [](SceneObject& line, auto& sum) {
		// The line has to know its kind and sum before AddTheRes can pay them.
		line.GetComponent<ResItem>()->InitByRes(sum.first, sum.second);
		line.GetComponent<ResItem>()->AddTheRes(1);
	});
}

void PotatoSuccessPanel::OnGetClick() { GoToMainBase(); }
