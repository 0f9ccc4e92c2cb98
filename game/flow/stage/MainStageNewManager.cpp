/*
 * Plays a main stage room by room: each room is loaded by itself, and the portal at its end either
 * saves and asks for the next or declares success. StageControl holds the queue of rooms and the
 * current part number, while the manager holds the stage, its difficulty, its time and whether an
 * attempt is running. A new and a resumed stage both pass through Begin, then LoadNextPart and
 * Travel. A result or a give-up ends in StageFinish, which books the attempt once and clears the
 * save.
 */
#include "game/flow/stage/MainStageNewManager.h"

#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/bridge/VTAnalyticsCustom.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyRewards.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/stage/MainStageData.h"
#include "game/input/JoystickControl.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/modes/cleanup/CleanStage.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/hud/ControlPanel.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainStageNewManager)
REGISTER_COMPONENT(MainStageNewGenerator)
REGISTER_COMPONENT(LevelPartPortal)

static const char* DifficultyName(bool isHard) { return isHard ? "hard" : "normal"; }

std::string MainStageNewManager::GetCurrentProgress() {
	return FillText("{0}/{1}", {StageControl::CurrentPartNo(), StageControl::Instance()->CurrentLevelTotalPartCount});
}
std::string MainStageNewManager::GetCurrentStagePart() const {
	return FillText("{0}_{1}_{2}", {CurrentStageNo, StageControl::CurrentPartNo(), DifficultyName(IsHard)});
}
// The room being played counts only when it is won: in room 4, a win gives 4 and a death 3. Before
// the first room a loss gives -1, which callers have to bear in mind.
int MainStageNewManager::GetFinishPartNo(bool isSuccess) { return StageControl::CurrentPartNo() - (isSuccess ? 0 : 1); }
std::string MainStageNewManager::ReportedName(int stageNo, bool isHard) {
	return FillText("{0}_{1}", {stageNo, DifficultyName(isHard)});
}

// ---- The start

void MainStageNewGenerator::OnStart() {
	MainStageNewManager& stage = *MainStageNewManager::Instance();
	// A playable save wins over the chosen stage. Whoever wants a new attempt must clear the save
	// first, as MainStagePanel does when it opens.
	if (!stage.LoadSavedStage(object)) stage.CreateStage(object);
}

void MainStageNewManager::ChooseStage(int stageNo, bool isHard) {
	CurrentStageNo = stageNo == -1 ? GetMaxUnlockStageLevel() : stageNo;
	IsHard = isHard;
}

// The common start of a new and a resumed attempt. The stage must be chosen before, since
// LoadConfig reads it. Time, items and the room list are reset here, so whatever a save restores
// has to be applied afterwards.
void MainStageNewManager::Begin(SceneObject* rootGo) {
	root_ = rootGo;
	currentLevelPart_ = nullptr;
	// Arms StageFinish, which ignores calls while no attempt is running.
	isRunning_ = true;
	stageTime = 0;
	GameData::SetCurrentGameType(GameType::MainStageNew);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	TheRun().ClearItem();
	StageControl::Instance()->LoadConfig(CurrentStageNo, IsHard);
	GameReportManager::Instance()->ReportGameStart(GameReportManager::GetModeLevel(CurrentStageNo, 0, IsHard), 0);
	VTAnalyticsCustom::LevelStarted("MainStage", ReportedName(CurrentStageNo, IsHard));
}

void MainStageNewManager::CreateStage(SceneObject* rootGo) {
	// Zero means that the scene was entered without a choice; the highest open normal stage is
	// played then.
	if (CurrentStageNo == 0) ChooseStage(-1, false);
	Begin(rootGo);
	GameData::Instance()->AddTempRes(ResType::Gold, StageControl::Instance()->DefaultGold);
	GameData::EngineAnalyticsCustom("NewMainStageStart", {{"stageNo", ReportedName(CurrentStageNo, IsHard)}});
	LoadNextPart();
}

bool MainStageNewManager::LoadSavedStage(SceneObject* rootGo) {
	MainStageProgressData saved = MainStageProgressData::LoadData();
	if (!saved.haveData) return false;
	if (!saved.IsPlayable()) {
		LogWarning("the saved stage can't be played and is dropped");
		saved.Clear();
		return false;
	}
	ChooseStage(saved.StageNo, saved.isHard);
	Begin(rootGo);
	auto& rooms = StageControl::Instance()->LevelParts;
	// Drops the finished rooms from the full list that Begin has loaded. With PartNo 2 of 6, four
	// are left and the third room comes next. IsPlayable has made sure that some are left.
	rooms.erase(rooms.begin(), rooms.begin() + saved.PartNo);
	// Must follow Begin, which sets the time to 0.
	stageTime = saved.stageTime;
	saved.UseSaveData();
	LoadNextPart();
	return true;
}

void MainStageNewManager::GiveUpSavedStage() {
	MainStageProgressData saved = MainStageProgressData::LoadData();
	if (!saved.IsPlayable()) return saved.Clear();
	StageControl& mode = *StageControl::Instance();
	ChooseStage(saved.StageNo, saved.isHard);
	mode.LoadConfig(saved.StageNo, saved.isHard);
	// One room more than was finished is dropped, so that the attempt stands in the room where it
	// would have died. With PartNo 2 of 6, three are left, the current part is 3, and
	// GetFinishPartNo(false) gives 2.
	mode.LevelParts.erase(mode.LevelParts.begin(), mode.LevelParts.begin() + saved.PartNo + 1);
	stageTime = saved.stageTime;
	// Begin has not run here, and without this flag StageFinish would return at once.
	isRunning_ = true;
	// No result panel opens on this way, so the rewards for the finished rooms are paid here.
	for (auto [type, amount] : mode.CurrentStageConfig->RewardsFor(saved.PartNo))
		GameData::Instance()->AddResourceByType(type, amount);
	// The rescued slimes go to the party before StageFinish, which has it save its followers.
	if (auto* party = PlayerContainer::Instance()) party->m_savedHostageSlime = saved.RescuedSlimes();
	StageFinish(false);
}

// ---- From room to room

void MainStageNewManager::LoadNextPart() {
	// Taking the room also moves the part number on, so the test for the first room has to come
	// after it.
	std::string path = StageControl::Instance()->TakeNextRoom();
	root_->GetComponent<MainStageNewGenerator>()->Run(Travel(path, StageControl::CurrentPartNo() == 1));
}

/// It runs on the scene's generator, and so ends with the scene.
Task MainStageNewManager::Travel(std::string path, bool isFirst) {
	// The pointer is emptied before the wait, so that nobody reaches for the old room while it is
	// being left.
	co_await RoomChange::Leave(std::exchange(currentLevelPart_, nullptr));
	co_await AssetReady<Template>(path);
	for (auto& later : StageControl::Instance()->TemplatesAhead()) // each shop asks them what it can still sell for
		co_await AssetReady<Template>(later);
	co_await NextFrame();

	SceneObject* room = world->Instantiate(path, {root_, Pose{}});
	// A missing object, LevelPart or stand point all end in the same branch below.
	currentLevelPart_ = room ? room->GetComponent<LevelPart>() : nullptr;
	SceneObject* stand = currentLevelPart_ ? currentLevelPart_->StandPoint() : nullptr;
	if (!stand) {
		LogError(path + ": a room of a stage needs a LevelPart and a stand point");
		// The save would lead to the same broken room again, so it is dropped before turning back.
		MainStageProgressData::LoadData().Clear();
		co_return co_await RoomChange::TurnBack();
	}
	room->SetName(path);
	RoomChange::PlaceParty(stand->Position());
	co_await RoomChange::Arrive(isFirst);
	// The room wakes only after the party has been placed and has arrived.
	currentLevelPart_->ActiveLevelPart();
	if (currentLevelPart_->partType == LevelPart::PartType::Clean) StartCleanUp(*currentLevelPart_);
}

/// With its health and its buttons, which have no use without it.
static void ShowParty(World& world, bool isShown) {
	// The search includes inactive objects; otherwise the hidden party could not be found to be
	// shown again.
	world.Find<PlayerContainer>(true)->object->SetActive(isShown);
	if (auto* controls = world.Find<ControlPanel>(true)) controls->object->SetActive(isShown);
}

/// The party waits out of sight while the room's own game is played.
void MainStageNewManager::StartCleanUp(LevelPart& room) {
	auto* game = room.GetComponent<CleanStageGenerator>();
	if (!game) return LogError(room.object->Name() + ": a clean-up room needs a CleanStageGenerator");
	ShowParty(*world, false);
	// The end of the clean-up has two effects: the party comes back, and the room counts as won,
	// which a fight would have brought about otherwise.
	game->ED_OnTimeOver.Add(this, &MainStageNewManager::OnCleanGameOver);
	game->ED_OnTimeOver.Add(&room, &LevelPart::LevelClear);
}

void MainStageNewManager::OnCleanGameOver() { ShowParty(*world, true); }

void LevelPartPortal::OnStart() { partProgressText->SetText(MainStageNewManager::GetCurrentProgress()); }

void LevelPartPortal::Triggered() {
	// The flag is set only if the state is not Fail, so a touch during a defeat doesn't use up the
	// portal. After that, further touches are ignored.
	if (GameManager::State() != GameState::Fail && !std::exchange(isTriggered_, true)) Run(LeadOn());
}

Task LevelPartPortal::LeadOn() {
	// The wait also asks for a running game, so the portal doesn't lead on while the game is still
	// halted after the choice.
	if (EnemyRewards::IsChoiceDue()) // the player need not step in again
		co_await Until([] { return !EnemyRewards::IsChoiceDue() && GameManager::IsRunning(); });
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch();
	// After the last room nothing is saved; the Success state opens the result, which books the
	// stage.
	if (!StageControl::HasMoreRooms()) co_return GameManager::Instance()->ChangeGameState(GameState::Success);
	// The order matters: the loot is granted before the list is cleared and before the save is
	// written. The save precedes LoadNextPart, which moves the part number on; otherwise the
	// coming room would count as finished.
	LootControl::Instance()->GrantRoomsLoot();
	LootControl::Instance()->ClearLoots();
	GameData::Instance()->FinishGameProcess(Process_FinishFirstLevelPart);
	MainStageProgressData::LoadData().SaveProgressData();
	MainStageNewManager::Instance()->LoadNextPart();
}

// ---- The end

void MainStageNewManager::StageFinish(bool isSuccess) {
	// Only the first call after a start passes, so a stage can't be booked or reported twice.
	if (!std::exchange(isRunning_, false)) return;
	if (auto* party = PlayerContainer::Instance()) party->SaveFollower();
	BookRooms(GetFinishPartNo(isSuccess));
	ReportEnd(isSuccess);
	if (isSuccess) {
		DailyTaskManager::TaskFireOnce(DailyTaskName::FinishStage);
		AddStageLevel();
	}
	MainStageProgressData::LoadData().Clear();
}

// Raises the stored best result and never lowers it. With a record of 4, an attempt of 3 changes
// nothing, and one of 5 is written.
void MainStageNewManager::BookRooms(int finished) const {
	using enum MainStageNewData::ChestStatus;
	const StageConfig* stage = StageControl::Instance()->CurrentStageConfig;
	MainStageNewData::StageData entry = MainStageNewData::Instance().GetStageData(CurrentStageNo, IsHard);
	if (!stage || finished < entry.finishPart) return;
	entry.finishPart = finished;
	// With chests at 2, 4 and 6 rooms, finishing 4 makes the first two collectable. A collected
	// chest stays so, or each replay would pay it again.
	for (size_t i = 0; i < std::min(stage->LevelPartRewards.size(), MainStageNewData::Chests); i++)
		if (finished >= stage->LevelPartRewards[i].partNo && entry.rewardChestStatus[i] != Got) entry.rewardChestStatus[i] = Get;
	// The flag is exchanged only when all rooms are done, so the items are unlocked by the first
	// clear alone.
	if (finished >= stage->GetPartCount() && !std::exchange(entry.isClear, true))
		ItemDataControl::UnlockNewItemByStage(CurrentStageNo, IsHard);
	MainStageNewData::Instance().SaveStageData(entry);
}

void MainStageNewManager::AddStageLevel() const {
	bool isLast = CurrentStageNo >= StageControl::Instance()->MaxStageCount;
	if (isLast && IsHard) return;
	// The saved level rises only by winning the highest open stage: with 5 open, winning 5 opens
	// 6, while winning 3 again changes nothing.
	if (!isLast && CurrentStageNo == GetMaxUnlockStageLevel())
		GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, CurrentStageNo + 1);
	MainStageNewData& stages = MainStageNewData::Instance();
	// The last normal stage opens hard stage 1; other wins open the next stage of the same
	// difficulty. The entry is a copy of what is stored, so its chests and best result survive a
	// repeated win.
	auto next = isLast ? stages.GetStageData(1, true) : stages.GetStageData(CurrentStageNo + 1, IsHard);
	next.isUnlock = true;
	stages.SaveStageData(next);
}

void MainStageNewManager::ReportEnd(bool isSuccess) const {
	std::string name = ReportedName(CurrentStageNo, IsHard), time = std::to_string(int(stageTime));
	int room = StageControl::CurrentPartNo();
	if (isSuccess) {
		GameData::EngineAnalyticsCustom("NewMainStageFinish", {{"stageNo", name}, {"stageTime", time}});
		VTAnalyticsCustom::LevelFinish("MainStage", name, room);
		GameReportManager::Instance()->ReportGameComplete(GameReportManager::GetModeLevel(CurrentStageNo, 0, IsHard), 0);
	} else {
		GameData::EngineAnalyticsCustom("NewMainStageFail", {{"place", GetCurrentStagePart()}, {"stageTime", time}});
		VTAnalyticsCustom::LevelFailed("MainStage", name, room);
		// A failure carries the room in its level, where the start and the win pass 0.
		GameReportManager::Instance()->ReportGameFail(GameReportManager::GetModeLevel(CurrentStageNo, room, IsHard), 0);
	}
}
