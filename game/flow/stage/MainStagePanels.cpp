/*
 * Lets the player choose a main stage, collect its chests and receive the result. The gates offer
 * a saved attempt first and otherwise open the choice, whose play button hands stage and
 * difficulty to MainStageNewManager before the scene changes. Stage entries are read as copies, so
 * a change lasts only once SaveStageData has been called. The result panel pays, books and saves
 * an attempt once; a doubled reward is a second payment made on leaving.
 */
#include "game/flow/stage/MainStagePanels.h"

#include "engine/ui/Graphic.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/SceneParts.h"
#include "game/core/sound/Sound2D.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStageManager.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/store/rules/AdManager.h"
#include "game/ui/widgets/DialogPanel.h"
#include "game/ui/widgets/LanguageAdapters.h"
#include "game/ui/widgets/ResCounters.h"
#include "game/ui/widgets/UiHelpers.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainStagePanelChest)
REGISTER_COMPONENT(MainStagePanel)
REGISTER_COMPONENT(HardCorePanel)
REGISTER_COMPONENT(MainStageSuccessPanel)
REGISTER_COMPONENT(MainStageGates)

static MainStageNewData::StageData StageEntry(int stageNo, bool isHard) {
	return MainStageNewData::Instance().GetStageData(stageNo, isHard);
}
// Both ends are included. An empty range gives false, so callers may pass 1 to 0 for what lies
// left of the first stage.
static bool AChestWaits(bool isHard, int firstStage = 1, int lastStage = StageControl::Instance()->MaxStageCount) {
	for (int stageNo = firstStage; stageNo <= lastStage; stageNo++)
		if (StageEntry(stageNo, isHard).HaveGetChest()) return true;
	return false;
}

// ---- The gates

static void ChooseAStage() {
	SceneInstance<MainStagePanel>()->Show([](int stageNo, bool isHard) {
		// Only remembers the choice. The generator of the next scene begins it, so it has to be
		// set before leaving.
		MainStageNewManager::Instance()->ChooseStage(stageNo, isHard);
		LeaveForScene(SCENE_MAINSTAGE_NEWSCENE, SCENE_LOADINGROCKET, GameType::MainStageNew);
	});
}

void MainStageGates::OnStart() {
	chapterGateGo->SetActive(MainStageNewData::Instance().IsNormalClear());
	Ui::SetText(
	    nextStageText, [] { return FillText(TavroUtils::GetString("Stages:Number"), {StageControl::GetMaxUnlockStageLevel()}); });
	// The mark is worked out anew at each resource update; the call below sets it for the first
	// time.
	EventManager::StartListening(EVENT_RESOURCE_UPDATE, this, &MainStageGates::ShowNews);
	ShowNews();
}
void MainStageGates::ShowNews() { newsGo->SetActive(AChestWaits(false) || AChestWaits(true)); }

void MainStageGates::OfferStages() {
	// A save that can't be played is treated like none.
	if (!MainStageProgressData::LoadData().IsPlayable()) return ChooseAStage();
	ContinueGamePanel::GetContinueGamePanel()->Open([] {
		// While a save is still there the choice stays closed, because opening it would delete
		// that save.
		if (!MainStageProgressData::LoadData().haveData) ChooseAStage(); // it was given up
	});
}

// There is nothing to choose here: the name and number shown come from the same level that the
// chapter scene reads when it starts.
void MainStageGates::OfferChapter() {
	auto enter = [] { LeaveForScene(SCENE_MAINSTAGE, SCENE_LOADINGROCKET, GameType::MainStage); };
	DialogPanel::ShowDialogNew(MainStageManager::GetChapterName(),
	    FillText(TavroUtils::GetString("Stages:ChapterAsk"), {MainStageManager::GetCurrentStageShowName()}), enter, true);
}

// ---- A chest

void MainStagePanelChest::InitState(size_t chestNo, int stageNo, const StageConfig::PartReward& partReward, bool isHard) {
	chestNo_ = chestNo;
	stageNo_ = stageNo;
	partReward_ = partReward;
	isHard_ = isHard;
	// The label shows how many rooms the chest asks for, not its own number.
	progressText->SetText(FillText(TavroUtils::GetString("MainStagePanel:BoxNumber"), {partReward.partNo}));
	if (rewardList)
		Ui::FillList(*rewardList, partReward.resRewards,
		    [](SceneObject& line, auto& reward) { line.GetComponent<ResItem>()->InitByRes(reward.resType, reward.resValue); });
	ShowStatus();
}

// The status is read from the stored entry each time, and exactly one of the three marks is shown
// for it.
void MainStagePanelChest::ShowStatus() {
	using enum MainStageNewData::ChestStatus;
	auto status = StageEntry(stageNo_, isHard_).rewardChestStatus[chestNo_];
	notGetGo->SetActive(status == NotGet);
	getGo->SetActive(status == Get);
	gotGo->SetActive(status == Got);
}

void MainStagePanelChest::OnGetClick() {
	using enum MainStageNewData::ChestStatus;
	auto entry = StageEntry(stageNo_, isHard_);
	// The exchange changes only the copy. If the chest was not waiting, the return leaves the
	// stored status as it was, so an unearned chest stays unearned.
	if (std::exchange(entry.rewardChestStatus[chestNo_], Got) != Get) return;
	// Stored before anything is paid, so a second click finds the chest collected.
	MainStageNewData::Instance().SaveStageData(entry);
	auto* panel = object->GetInParents<MainStagePanel>();
	// The counters serve only the flying icons; without them the rewards are still added.
	auto* counters = panel ? panel->object->GetInChildren<ResPanel>() : nullptr;
	for (auto [type, amount] : partReward_.resRewards) {
		if (counters) counters->ResFly(type, getGo->Position(), amount);
		GameData::Instance()->AddResourceByType(type, amount);
	}
	// Chests are counted from 0 here: the first one of normal stage 3 is reported as
	// 3_normal_chest0.
	GameData::EngineAnalyticsCustom(
	    "stageChest", {{"place", MainStageNewManager::ReportedName(stageNo_, isHard_) + "_chest" + std::to_string(chestNo_)}});
	Sound2D::PlayEffect("Audio/openbox");
	ShowStatus();
}

// ---- The choice

void MainStagePanel::Show(PlayAction onPlayActionFinish) {
	onPlayActionFinish_ = std::move(onPlayActionFinish);
	Show();
}

void MainStagePanel::OnOpen() {
	// MainStageNewGenerator prefers a save to the chosen stage, so an old attempt has to go before
	// a new one is chosen.
	MainStageProgressData::LoadData().Clear();
	bool isHard = MainStageNewData::Instance().IsNormalClear();
	// While no hard stage is open the number is -1, which SetStageInfo turns into 1.
	SetStageInfo(MainStageNewData::Instance().GetMaxUnlockStage(isHard), isHard);
	if (isHard) HardCorePanel::ShowHardCorePanel();
}

void MainStagePanel::SetStageInfo(int stageNo, bool isHard) {
	const StageControl& mode = *StageControl::Instance();
	// With 20 stages, 0 becomes 1 and 21 becomes 20, so the arrows can't lead past either end.
	currentStageNo_ = std::clamp(stageNo, 1, mode.MaxStageCount);
	currentIsHard_ = isHard;
	// Without a config the card keeps its old content, but the buttons still follow the new
	// number.
	if (const StageConfig* stage = mode.GetStageConfigByStageNo(currentStageNo_, isHard)) ShowCard(*stage);
	ShowWays();
}

void MainStagePanel::ShowCard(const StageConfig& stage) {
	stageNameText->SetText(std::to_string(currentStageNo_) + ". " + stage.GetStageName());
	stageDescText->SetText(stage.GetStageDesc());
	Ui::SetIcon(stageIcon, stage.GetStageIconPath());
	std::vector<std::string> enemies = stage.GetMainEnemyPath();
	// The shorter list sets the limit; icons beyond the stage's enemies are left as they are.
	for (size_t i = 0; i < std::min(enemyIconList.size(), enemies.size()); i++) Ui::SetIcon(enemyIconList[i], enemies[i]);
	for (size_t i = 0; i < std::min({hostageIconList.size(), hostageLvTextList.size(), stage.mainHostageSlimeLevel.size()});
	    i++) {
		int level = stage.mainHostageSlimeLevel[i];
		Ui::SetIcon(hostageIconList[i], GameData::PartnerIconPath(level));
		Ui::SetText(hostageLvTextList[i], "Lv." + std::to_string(level));
	}
	// The position in this list is also the position in rewardChestStatus, so it must stay below
	// Chests.
	for (size_t i = 0; i < std::min({chestList.size(), stage.LevelPartRewards.size(), MainStageNewData::Chests}); i++)
		chestList[i]->InitState(i, currentStageNo_, stage.LevelPartRewards[i], currentIsHard_);
}

/// What can be played, where the buttons lead, and which of them lead to a chest.
void MainStagePanel::ShowWays() {
	auto entry = StageEntry(currentStageNo_, currentIsHard_);
	clearGo->SetActive(entry.isClear);
	playBtn->SetActive(entry.isUnlock);
	lockGo->SetActive(!entry.isUnlock);
	leftArrowBtn->SetActive(currentStageNo_ > 1);
	// Looks at all stages on that side, not just the neighbour: at stage 5 it covers 1 to 4. The
	// right arrow covers 6 to the last in the same way.
	leftArrowTipGo->SetActive(AChestWaits(currentIsHard_, 1, currentStageNo_ - 1));
	rightArrowBtn->SetActive(currentStageNo_ < StageControl::Instance()->MaxStageCount);
	rightArrowTipGo->SetActive(AChestWaits(currentIsHard_, currentStageNo_ + 1));
	Ui::ShowAll({normalGo, normalBtnSelectGo}, !currentIsHard_);
	Ui::ShowAll({hardGo, hardBtnSelectGo}, currentIsHard_);
	// Tells whether this same stage is open in hard, whichever difficulty is on show. A locked one
	// can still be looked at, only its play button is missing.
	hardBtnLockGo->SetActive(!StageEntry(currentStageNo_, true).isUnlock);
	// The dot sits on the button of the difficulty that is not shown, to draw the player there.
	normalRedDotGo->SetActive(currentIsHard_ && AChestWaits(false));
	hardRedDotGo->SetActive(!currentIsHard_ && AChestWaits(true));
}

void MainStagePanel::ChangeDifficulty(bool isHard) {
	if (isHard != currentIsHard_ && TavroUtils::CanClick("change", 0.1f)) SetStageInfo(currentStageNo_, isHard);
}

void MainStagePanel::OnPlayClick() {
	// The entry is asked again rather than trusting that the button is hidden. Closing first also
	// makes a second click end here.
	if (!IsOpen() || !StageEntry(currentStageNo_, currentIsHard_).isUnlock) return;
	Close();
	if (onPlayActionFinish_) onPlayActionFinish_(currentStageNo_, currentIsHard_);
}

void HardCorePanel::ShowHardCorePanel() {
	constexpr const char* ShownKey = "HardCorePanelShow";
	auto* notice = SceneInstance<HardCorePanel>();
	// Tested before the mark is written, so a scene without the notice doesn't use up its single
	// showing.
	if (!notice || GamePlayerPrefs::GetInt(ShownKey) == 1) return;
	GamePlayerPrefs::SetInt(ShownKey, 1);
	notice->Show();
}

// ---- The result

void MainStageSuccessPanel::OnGameStateChange(GameState state) {
	if (state != GameState::Success) return;
	GameManager::Instance()->EndRecord();
	Show();
}

// Fixes the result, the number of finished rooms and the rewards once. Without a config it returns
// before the flag is set, so a later call can still book.
void MainStageSuccessPanel::Book(bool isWon) {
	const StageControl& mode = *StageControl::Instance();
	if (!mode.CurrentStageConfig || std::exchange(isBooked_, true)) return;
	isWon_ = isWon;
	// A loss in room 4 of 6 gives 3. The lower bound catches a loss before the first room, which
	// would give -1.
	finished_ = isWon ? mode.CurrentLevelTotalPartCount : std::max(0, MainStageNewManager::GetFinishPartNo(false));
	rewards_ = mode.CurrentStageConfig->RewardsFor(finished_);
	Pay(); // first, for the booking saves
	MainStageNewManager::Instance()->StageFinish(isWon);
	// Written at once, so payment and booking are kept even if the game is closed on this panel.
	GamePlayerPrefs::SaveImmediate();
}

void MainStageSuccessPanel::OnOpen() {
	// If the attempt was booked before the panel opened, this changes nothing and the first result
	// is the one shown.
	Book(GameManager::State() == GameState::Success);
	EndRun();
	const StageControl& mode = *StageControl::Instance();
	Ui::ShowAll({successPanel, victoryBannerGo}, isWon_);
	Ui::ShowAll({failPanel, failBannerGo}, !isWon_);
	Sound2D::PlayEffect(isWon_ ? "Audio/victory_pop" : "Audio/levelfail");
	if (!mode.CurrentStageConfig) return;
	// At least 1, because the share below divides by it.
	int rooms = std::max(1, mode.CurrentLevelTotalPartCount);
	Ui::OfferReward(rewardBtnGo, vipRewardBtnGo, finished_ > 0);
	if (finished_ == 0) getBtnGo->GetInChildren<TextLanguageAdapter>()->SetKey("Chapter:Home"); // there is nothing to claim
	// Whole percent, rounded down: 2 of 6 rooms give 33.
	Ui::SetText(survivePassText,
	    [share = 100 * finished_ / rooms] { return FillText(TavroUtils::GetString("MainStageSuccess:SurvivePass"), {share}); });
	Ui::FillList(*resItemContentRoot.Get(), rewards_, [](SceneObject& line, auto& reward) {
		line.GetComponent<ResItem>()->InitByRes(reward.resType, reward.resValue);
		Ui::Show(line.Find("Number"), true); // also when it is 0
	});
}

// Runs once for the booking and once more for a doubled reward, each time with the full amounts.
void MainStageSuccessPanel::Pay() const {
	for (auto [type, amount] : rewards_) ResItem::Grant(type, amount);
}

void MainStageSuccessPanel::OnGetClick() {
	if (TavroUtils::CanClick("Continue", 10)) Leave(false);
}

void MainStageSuccessPanel::OnRewardClick() {
	if (!TavroUtils::CanClick("Reward", 2)) return;
	// The answer can come after the panel is gone, so it holds a Ref and tests it. If the ad was
	// not watched, the panel stays open and the plain reward can still be taken.
	AdManager::Instance()->ShowIncentivizedAd("mainStageReward", [self = Ref(this)](bool watched) {
		if (watched && self) self->Leave(true);
	});
}

void MainStageSuccessPanel::OnVipRewardClick() {
	if (TavroUtils::CanClick("VipReward", 2)) Leave(true);
}

void MainStageSuccessPanel::Leave(bool isDouble) {
	// An ad's answer and a button can both arrive; the first one decides, and the other can't pay
	// again.
	if (std::exchange(isLeaving_, true)) return;
	if (isDouble) {
		// The booking has paid once already, so 100 gold become 200 in all. It is saved before the
		// scene changes.
		Pay();
		GamePlayerPrefs::SaveImmediate();
	}
	Ui::ShowAll({getBtnGo, rewardBtnGo, vipRewardBtnGo}, false);
	GoToMainBase();
}
