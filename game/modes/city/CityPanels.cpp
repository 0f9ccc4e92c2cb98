/*
 * Shows the city's state and opens its battles: the panel that starts one, the table of the day's
 * defence windows, the hit-point button, the sign of a broken city and the repair panel. The state
 * lies in GameData, GameConfig and CrazyStageManager; the components read it afresh when an event,
 * a timer or a frame update calls them, and keep little of their own. On the main panel kind_ says
 * which battle is on offer, and Play hands it to CrazyStageManager.
 */
#include "game/modes/city/CityPanels.h"

#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/util/ClockText.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/input/UIManager.h"
#include "game/modes/city/CrazyResultPanels.h"
#include "game/modes/city/CrazyStageManager.h"
#include "game/modes/rules/SideStage.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(CrazyStageMainPanel)
REGISTER_COMPONENT(RebuildPanel)
REGISTER_COMPONENT(DefenceInfo)
REGISTER_COMPONENT(CrazyStageGainRatio)

static constexpr float CityClickGap = 0.5f; // real s
static constexpr int PromisedDrill = 120; // s, as its text says

static bool IsCityBroken() { return GameData::Instance()->CheckCityBroken(true); }
static bool HasCity() { return GameData::Instance()->IsGameTypeUnlock(GameType::CrazyStage); }

/// "11:59:07"
static std::string RepairTimeLeft() {
	double passed = DateUtils::GetDateTimeNowCheckCheat() - DateUtils::GetTimeByKey("CITY_BROKEN_TIME");
	// Were buildRepairTime 43200, then 53 s after the break 43147 s would be left, which is
	// 11:59:07. Once the time is up, max holds the text at zero.
	int left = int(std::max(0.0, GameConfig::Instance()->buildRepairTime - passed));
	return HoursText(left, 2);
}

/// Keys and pad begin on the first of these buttons that is there.
static void FocusFirstShown(Component& panel, const std::vector<Ref<SceneObject>>& buttons) {
	auto shown = std::ranges::find_if(buttons, [](auto& button) { return button && button->IsActive(); });
	auto* navigation = panel.GetComponent<UINavBind>();
	// With no button shown, the earlier first choice stays.
	if (navigation && shown != buttons.end()) navigation->firstSelectUIGo = *shown;
}

// ---- The way in

static void ShowStageRewards(const SceneObject& view, const CrazyStageRow* row) {
	// A level without a row leaves the numbers in the view as they were.
	if (!row) return;
	Ui::SetText(TavroUtils::FindComponent<Text>(view, "coinNumber"), std::to_string(row->coin));
	Ui::SetText(TavroUtils::FindComponent<Text>(view, "diamondNumber"), std::to_string(row->diamond));
	Ui::SetText(TavroUtils::FindComponent<Text>(view, "cardNumber"), std::to_string(row->card));
}

void CrazyStageMainPanel::OnOpen() {
	// Each opening starts as a simulation. ShowOutside therefore has to come after the opening, or
	// this would undo its choice.
	kind_ = GameData::CrazyBattleMode::Simulate;
	readyGo->SetActive(false);
	waitGo->SetActive(true);
	ShowStageRewards(*waitGo.Get(), CrazyStageSimulateTemplate::Tem(CrazyStageManager::GetCurrentStageLevel()).get());
	auto [coins, diamonds, cards, screws] = SimulationPays(PromisedDrill); // the row has no screws
	Ui::SetText(TavroUtils::FindComponent<Text>(*waitGo.Get(), "screwNumber"), std::to_string(screws));
	OfferPlay(GameData::Instance()->CheckFreeSimulate());
}
void CrazyStageMainPanel::OnUpdate(float) {
	if (!IsOpen() || kind_ != GameData::CrazyBattleMode::Simulate) return;
	bool isFree = GameData::Instance()->CheckFreeSimulate();
	// The free run can come or go while the panel is open, so it is asked in each update; the
	// buttons and the first choice are touched only on a change.
	if (isFree != simulatePlayGo->IsActiveSelf()) OfferPlay(isFree);
}

void CrazyStageMainPanel::OfferPlay(bool isFree) {
	// One of the two buttons is on at a time. Both are switched before the focus is set, because
	// FocusFirstShown passes over inactive ones.
	simulatePlayGo->SetActive(isFree);
	simulateRewardPlayGo->SetActive(!isFree);
	FocusFirstShown(*this, {simulatePlayGo.Get(), simulateRewardPlayGo.Get()});
}

void CrazyStageMainPanel::ShowOutside(int timeRangeNo) {
	kind_ = GameData::CrazyBattleMode::OutsideDefense;
	timeRangeNo_ = timeRangeNo;
	readyGo->SetActive(true);
	waitGo->SetActive(false);
	ShowStageRewards(*readyGo.Get(), CrazyStageOutTemplate::Tem(CrazyStageManager::GetCurrentStageLevel()).get());
	// A defence outside is offered without an advert, and OnUpdate leaves it alone because kind_
	// is no longer Simulate.
	OfferPlay(true);
}

void CrazyStageMainPanel::Play() {
	CrazyStageManager& stage = *CrazyStageManager::Instance();
	if (kind_ == GameData::CrazyBattleMode::OutsideDefense) {
		SideStage::ReportComplete(stage.CurrentStageNo);
		// The window is chosen before the battle starts, and only for this kind, since the others
		// belong to no window.
		stage.ChooseWindow(timeRangeNo_);
	}
	stage.Play(kind_);
}

void CrazyStageMainPanel::OnPlayClick() {
	if (TavroUtils::CanClick("Play", CityClickGap)) Play();
}
void CrazyStageMainPanel::OnRewardPlayClick() {
	if (!TavroUtils::CanClick("Reward", CityClickGap)) return;
	AdManager::Instance()->ShowIncentivizedAd("CrazyStart", [self = Ref(this)](bool) {
		// The panel may be gone when the advert ends, and then no battle starts.
		if (self) self->Play();
	});
}
void CrazyStageMainPanel::OnWaitClick() {
	if (TavroUtils::CanClick("Wait", CityClickGap)) Close();
}
void CrazyStageMainPanel::PlayCityDefense() { CrazyStageManager::Instance()->Play(GameData::CrazyBattleMode::CityDefense); }

void CrazyStageMainPanel::OnDefendCityClick() {
	DialogPanel::ShowDialogNew(
	    TavroUtils::GetString("City:DefendCity"), CrazyStageManager::RiskOfCity(), [this] { PlayCityDefense(); }, false);
}
void CrazyStageMainPanel::OnGiveUpClick() {
	DialogPanel::ShowDialog(
	    TavroUtils::GetString("City:GiveUp"), CrazyStageManager::CostOfCity(), [this] { GiveUpCityDefense(); }, false);
}
void CrazyStageMainPanel::GiveUpCityDefense() {
	CrazyStageManager::LoseCity();
	GameData::EngineAnalyticsCustom("GiveUpCityDefense");
	Close();
}

std::string CrazyStageGainRatio::RatioText(int level) {
	constexpr float AtFirstLevel = 0.45499998f;
	// Level 1 gives (0.5 + 1) * 0.07 + 0.35 = 0.455, and the gain is measured against that: level
	// 2 has 0.49, about 7.7 % more, and each further level adds as much again. The constant is
	// written as the float sum comes out, so level 1 shows exactly no gain.
	return NumberText((((float(level) * 0.5f + 1) * 0.07f + 0.35f) - AtFirstLevel) / AtFirstLevel * 100, 1) + "%";
}
void CrazyStageGainRatio::OnEnable() {
	currentGainRatio->SetText(RatioText(CrazyStageManager::GetCurrentStageLevel()));
	nextGainRatio->SetText(RatioText(CrazyStageManager::GetCurrentStageLevel() + 1));
}

// ---- The day's windows

DefenceInfo::Mark DefenceInfo::MarkOf(int timeRangeNo) {
	// The number is used as an index unchecked, so it has to be below the size of timeRangeList.
	const TimeRange& window = GameConfig::Instance()->timeRangeList[size_t(timeRangeNo)];
	// Above 0 the window is still to come, at 0 it is running, below 0 it is over.
	int place = window.IsTimeInRange(DateUtils::GetDeviceNow().TimeOfDay());
	if (place > 0) return Mark::Wait;
	// Asked before Playing, so a battle already fought shows its result even while its window
	// runs. Zero means that there is no result yet.
	if (int result = GameData::Instance()->GetFinishTimeRangeState(timeRangeNo)) return result > 0 ? Mark::Win : Mark::Fail;
	if (place == 0) return Mark::Playing;
	// A window that had ended before the city was unlocked can't have been missed, so it shows as
	// won. With a window from 10:00 to 12:00, unlocking at 13:00 gives Win; unlocking at 9:00 and
	// not playing gives Miss after 12:00.
	bool wasBeforeTheGate = window.IsDateTimeInRange(DateUtils::GetTimeByKey("UNLOCK_CRAZYMODE_TIME")) < 0;
	return wasBeforeTheGate ? Mark::Win : Mark::Miss;
}

void DefenceInfo::OnCreate() { EventManager::StartListening(EVENT_CITYSTATUS_CHANGE, this, &DefenceInfo::RefreshState); }

Task DefenceInfo::KeepFresh() {
	for (;;) {
		// Marks also change with the clock, which sends no event, so the table is redrawn every
		// second.
		RefreshState();
		co_await RealSeconds(1);
	}
}

void DefenceInfo::RefreshState() {
	auto& windows = GameConfig::Instance()->timeRangeList;
	for (size_t no = 0; no < infoListGo.size(); no++) {
		SceneObject* row = infoListGo[no];
		Ui::Show(row, no < windows.size());
		// Rows beyond the windows are hidden and end here, because MarkOf and the text below would
		// read past the list.
		if (!row || no >= windows.size()) continue;
		Ui::SetText(TavroUtils::FindComponent<Text>(*row, "time"), windows[no].startTime + "~" + windows[no].endTime);
		Mark shown = MarkOf(int(no));
		// The row's children are found by the names of the marks, so renaming a Mark means
		// renaming them in the prefab too.
		for (Mark mark : AllOf<Mark>()) Ui::Show(row->Find(ToText(mark)), mark == shown);
	}
	Ui::ShowAll(whileStanding, !IsCityBroken());
	Ui::Show(whileHurt, GameData::Instance()->GetCityHp() < GameData::WholeCity);
	Ui::Show(whileBroken, IsCityBroken());
	// Comes last, since the choice depends on which buttons the lines above have shown.
	FocusFirstShown(*this, focusOrder);
}

// ---- The city

/// The city's hit points, on the button that opens its table. It hides while there is no city, or nothing left of it.
class DefenceBtn : public Component {
	COMPONENT(DefenceBtn, Component)

	std::vector<Ref<SceneObject>> mHpFullList;
	FIELDS(mHpFullList)

	void OnCreate() override {
		// RefreshState can switch off this very object; these events call it again when the button
		// may have to come back.
		EventManager::StartListening(EVENT_UNLOCK_GAMETYPE, this, [this](GameType) { RefreshState(); });
		EventManager::StartListening(EVENT_CITYSTATUS_CHANGE, this, &DefenceBtn::RefreshState);
	}
	void OnStart() override { RefreshState(); }
	void RefreshState() {
		int hp = GameData::Instance()->GetCityHp();
		// With 2 hit points the first two pictures show.
		for (int i = 0; i < int(mHpFullList.size()); i++) Ui::Show(mHpFullList[size_t(i)], i < hp);
		object->SetActive(HasCity() && hp > 0 && !IsCityBroken());
	}
};
REGISTER_COMPONENT(DefenceBtn)

/// Shows something while the city is broken.
class CrazyFailCheck : public Component {
	COMPONENT(CrazyFailCheck, Component)

	Needed<SceneObject> rootGo;
	FIELDS(rootGo)

	void OnStart() override {
		EventManager::StartListening(EVENT_CITYSTATUS_CHANGE, this, &CrazyFailCheck::CityStatusCheck);
		// The event tells only of changes, so the present state is read once at the start.
		CityStatusCheck();
	}
	void CityStatusCheck() { rootGo->SetActive(IsCityBroken()); }
};
REGISTER_COMPONENT(CrazyFailCheck)

/// The city's corner of the home screen, once it has a gate: opens its panels, and sees to it that its repair ends.
class CrazyTime : public Component {
	COMPONENT(CrazyTime, Component)

	Needed<Text> rebuildTimeLeft;
	Needed<CrazyStageMainPanel> crazyStageMainPanel;
	Needed<RebuildPanel> rebuildPanel;
	bool needRefreshTime = false;
	FIELDS(rebuildTimeLeft, crazyStageMainPanel, rebuildPanel, needRefreshTime)

	void OnReadyClick() { crazyStageMainPanel->Show(); }
	void OnRebuildClick() { rebuildPanel->Show(); }
	void TestUnlock() { GameData::Instance()->UnlockGame(GameType::CrazyStage); }
	OPERATIONS(OnReadyClick, OnRebuildClick, TestUnlock)

	void OnCreate() override {
		EventManager::StartListening(EVENT_UNLOCK_GAMETYPE, this, [this](GameType) { object->SetActive(HasCity()); });
		EventManager::StartListening(EVENT_CITYSTATUS_CHANGE, this, &CrazyTime::RefreshTime);
		world->tweens.Every(this, 1, [this] { RefreshTime(); }).Real();
		object->SetActive(HasCity());
	}
	void OnStart() override { RefreshTime(); }
	void RefreshTime() {
		// needRefreshTime comes first: where it is off, the city isn't asked at all.
		if (needRefreshTime && GameData::Instance()->CheckCityBroken(false)) rebuildTimeLeft->SetText(RepairTimeLeft());
	}
};
REGISTER_COMPONENT(CrazyTime)

void RebuildPanel::OnUpdate(float) { IsCityBroken() ? rebuildTimeLeft->SetText(RepairTimeLeft()) : Close(); }

void RebuildPanel::OnRewardClick() {
	// The callback needs only GameData, so it works even after the panel has gone. An open panel
	// closes itself in OnUpdate once the city no longer counts as broken.
	if (TavroUtils::CanClick("Reward", CityClickGap))
		AdManager::Instance()->ShowIncentivizedAd("Rebuild", [](bool) { GameData::Instance()->CityFix(); });
}
void RebuildPanel::OnWaitClick() {
	if (TavroUtils::CanClick("wait", CityClickGap)) Close();
}
