/*
 * Drives the endless run as a chain of room changes. The generator resumes the saved run or
 * creates a new one; both pass through Begin and end in Travel, the coroutine that swaps one room
 * for the next. From then on the doors, stands and rocket call back through LoadNextPart,
 * FinishRoom and NextZone. The progress itself lives in EndlessStageControl, which the save code
 * reads and writes too. StageFinish books the run once and clears its save.
 */
#include "game/flow/endless/EndlessManager.h"

#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/flow/endless/EndlessFinishLogic.h"
#include "game/flow/endless/EndlessProgressData.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/panels/ProgressPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/rules/TaskManager.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(EndlessManager)
REGISTER_COMPONENT(EndlessStageGenerator)

static constexpr float BeforeRocket = 5; // m

static EndlessStageControl& TheTower() { return *EndlessStageControl::Instance(); }

void EndlessStageGenerator::OnStart() {
	EndlessManager& run = *EndlessManager::Instance();
	// A save that turns out unplayable makes LoadSavedStage return false, and a new run begins in
	// its place.
	if (!EndlessProgressData::LoadData().haveData || !run.LoadSavedStage(object)) run.CreateStage(object);
}

int EndlessManager::GetMaxUnlockStageLevel() const { return std::min(GamePlayerPrefs::GetInt("EndlessLevel", 1), maxMainLevel); }
void EndlessManager::AddStageLevel() {
	// Winning a tower below the highest open one changes nothing, and the stored level can't pass
	// maxMainLevel.
	if (CurrentStageNo == GetMaxUnlockStageLevel() && CurrentStageNo < maxMainLevel)
		GamePlayerPrefs::SetInt("EndlessLevel", CurrentStageNo + 1);
}

EndlessFinishLogic* EndlessManager::CurrentFinish() const {
	return CurrentLevelPart ? CurrentLevelPart->object->GetInChildren<EndlessFinishLogic>(true) : nullptr;
}

// ---- The start

void EndlessManager::Begin(SceneObject* rootGo) {
	root_ = rootGo;
	isRunning_ = true;
	CurrentLevelPart = nullptr;
	CurrentStageNo = 1;
	stageTime = 0;
	GameData::SetCurrentGameType(GameType::EndlessStage);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	TheRun().ClearItem();
	TheTower().LoadConfig(CurrentStageNo);
}

void EndlessManager::CreateZoneList() {
	// The assignment returns the tower's own list, so the changes below are made in place.
	std::vector<int>& zones = TheTower().ZoneList = {1, 2, 3, 4, 5};
	int strange = DifficultDataControl::GetDifficultLevel(DifficultType::RandomLevel);
	if (strange == 1 || strange == 2) {
		// The first shuffle decides which zones drop out, the second where their replacements
		// stand. With 2, the first two entries become Zones + 1 and Zones + 2; levels other than 1
		// and 2 keep the order 1 to 5.
		TavroUtils::Reshuffle(zones);
		for (int i = 0; i < strange; i++) zones[size_t(i)] = Zones + 1 + i;
		TavroUtils::Reshuffle(zones);
	}
	TotalPartCount = TheTower().CurrentStageConfig->GetTotalPartCount();
}

EndlessPartType EndlessManager::FirstRoomKind(bool withScrews) {
	using enum EndlessPartType;
	std::vector kinds{RescueSlime, Diamond, Screw, Sugar, Key};
	if (!withScrews) std::erase(kinds, Screw);
	return TavroUtils::RandomList(kinds);
}

void EndlessManager::CreateStage(SceneObject* rootGo) {
	Begin(rootGo);
	// This needs the config that Begin has loaded, as the room count is taken from it.
	CreateZoneList();
	GameData::Instance()->AddTempRes(ResType::Gold, TheTower().DefaultGold);
	GameData::EngineAnalyticsCustom("EndlessStageStart", {{"stageNo", std::to_string(CurrentStageNo)}});
	LoadNextPart(FirstRoomKind(GameData::Instance()->IsGameTypeUnlock(GameType::CrazyStage)));
}

bool EndlessManager::LoadSavedStage(SceneObject* rootGo) {
	EndlessProgressData saved = EndlessProgressData::LoadData();
	// Tested before Begin, so a rejected save leaves nothing of itself in the game.
	if (!saved.IsPlayable()) {
		LogWarning("the saved run can't be played and is dropped");
		EndlessProgressData::ClearData();
		return false;
	}
	// Begin resets the time and the items, so it has to come before UseSaveData fills them from
	// the record.
	Begin(rootGo);
	saved.UseSaveData();
	if (TheTower().ZoneList.empty()) CreateZoneList();
	auto& room = saved.chooseLevelPartData.back();
	// Travel is started directly: LoadNextPart would run CalculatePart for a room the saved
	// counters already include. The record passed along selects InitSavedPart.
	root_->GetComponent<EndlessStageGenerator>()->Run(Travel(room.partName, room.currentPartType, room));
	return true;
}

// ---- From room to room

void EndlessManager::LoadNextPart(EndlessPartType kind) {
	EndlessStageControl& tower = TheTower();
	// Asked first, so that without a path the player keeps his room, its loot and the tower's
	// counters as they are.
	std::string path = tower.GetPartLevelPrefabPath(kind);
	if (path.empty()) return LogError("currentPartPath is null");
	// Granting has to come before clearing, or loot still on its way to the player would be lost.
	LootControl::Instance()->GrantRoomsLoot();
	LootControl::Instance()->ClearLoots();
	tower.CalculatePart(kind);
	root_->GetComponent<EndlessStageGenerator>()->Run(Travel(path, kind, {}));
}

void EndlessManager::FinishRoom() {
	// Between two rooms there is no finish, and so nothing to mark or save.
	if (!CurrentFinish()) return;
	LootControl::Instance()->GrantRoomsLoot();
	TheTower().FinishCurrentLevelPart();
	EndlessProgressData::SaveDatas();
}

void EndlessManager::KeepGift(bool byItsHeart) {
	EndlessStageControl& tower = TheTower();
	// InitSavedPart reads this flag. If the condition below doesn't hold, it stays in memory until
	// the next SaveDatas.
	if (byItsHeart && !tower.chooseLevelPartData.empty()) tower.chooseLevelPartData.back().isHeartTaken = true;
	if (CurrentPartType == EndlessPartType::Rest || tower.IsCurrentLevelPartFinish()) FinishRoom();
}

void EndlessManager::NextZone() {
	if (TheTower().CurrentZone >= Zones) {
		LootControl::Instance()->ClearLoots();
		return GameManager::Instance()->ChangeGameState(GameState::Success);
	}
	TheTower().AddZone();
	LoadNextPart(FirstRoomKind(BuilderDataControl::IsUnlock(BuilderItemType::BuildingCrazyStage)));
}

/// It runs on the scene's generator, and so ends with the scene.
Task EndlessManager::Travel(std::string path, EndlessPartType kind, std::optional<EndlessStageControl::LevelPartData> saved) {
	LogTrace("LoadNextPart:" + ToText(kind) + " " + path);
	// Read before the waits below. The first room of a zone and a resumed room both arrive this
	// way and show the next stage's panel.
	bool byRocket = saved || TheTower().TheZonePartNo == 1;
	// The current room is emptied before the wait, so CurrentFinish gives null and a late
	// FinishRoom does nothing during the change.
	co_await RoomChange::Leave(std::exchange(CurrentLevelPart, nullptr));
	co_await AssetReady<Template>(path);
	co_await NextFrame();

	SceneObject* room = world->Instantiate(path, {root_, Pose{}});
	CurrentLevelPart = room ? room->GetComponent<LevelPart>() : nullptr;
	CurrentPartType = kind;
	EndlessFinishLogic* finish = CurrentFinish();
	SceneObject* stand = finish ? CurrentLevelPart->StandPoint() : nullptr;
	// One missing piece makes the room unusable. The save is cleared too, so that the next start
	// doesn't lead back into it.
	if (!stand) {
		LogError(path + ": a room of the run needs a LevelPart, an EndlessFinishLogic and a stand point");
		EndlessProgressData::ClearData();
		co_return co_await RoomChange::TurnBack();
	}
	// The name has to be the path before the init below, which writes it into the room's record.
	room->SetName(path);
	RoomChange::PlaceParty(stand->Position());
	saved ? finish->InitSavedPart(*saved) : finish->InitCurrentPart(kind);
	// This follows the init, because a resumed boss room may bring up its rocket there.
	if (auto* rocket = room->GetInChildren<EndlessRocket>()) // from the entrance it would be out of sight
		RoomChange::PlaceParty(rocket->object->Position() - Forward * BeforeRocket);
	if (auto* bar = world->Find<EndlessProgressPanel>()) bar->PreSetProgress();
	co_await RoomChange::Arrive(byRocket);
	if (byRocket) EndlessNextStagePanel::ShowNextStage();
	// The room wakes only once the arrival is over.
	CurrentLevelPart->ActiveLevelPart();
}

// ---- The end

bool EndlessManager::IsWon() { return TheTower().CurrentZone >= Zones && TheTower().IsZoneWon(); }

void EndlessManager::StageFinish() {
	// Clearing the flag lets only the first call book the run. It also makes SaveDatas refuse from
	// here on, so a late save can't bring back a run that is already booked.
	if (!std::exchange(isRunning_, false)) return;
	PlayerContainer::Instance()->SaveFollower();
	int rooms = TheTower().TotalShowPartCountNoSpecial;
	std::string hard = std::to_string(DifficultGameData::Instance().totalDifficultPoint), time = std::to_string(int(stageTime));
	GameData::EngineAnalyticsCustom("EndlessStageFinish",
	    {{"stageNo", std::to_string(CurrentStageNo)}, {"partNo", std::to_string(rooms)}, {"hard", hard}, {"stageTime", time}});
	// Both are needed: exactly RoomsOfAWholeRun rooms without the special ones, and a success.
	if (rooms == RoomsOfAWholeRun && GameManager::State() == GameState::Success) {
		GameData::EngineAnalyticsCustom("EndlessSuccess", {{"hard", hard}, {"stageTime", time}});
		TokenGameData::CheckMainStageReward();
	}
	EndlessStageControl::SaveEndlessRecord(CurrentStageNo, rooms);
	LogTrace("StageFinish:" + std::to_string(rooms) + " time:" + time);
	DifficultGameData::Instance().CheckUpgradeMaxPoint();
	SaveGameData();
	BuilderDataControl::CheckAutoUnlock(); // now that this run counts
}

void EndlessManager::SaveGameData() {
	TaskManager::TaskFireOnce(TaskName::KillEnemy, TheRun().enemyKillNumber);
	TaskManager::TaskFireOnce(TaskName::ControlEnemy, TheRun().controlEnemyNumber);
	TokenGameData::ApplyTokenAdd();
	bool won = GameManager::State() == GameState::Success;
	EndlessGameData& lifetime = EndlessGameData::Instance();
	// A run lost in zone 3 passes 3, or 4 when that zone's boss was beaten; a won run gets no
	// addition.
	int beatenBoss = !won && TheTower().IsZoneWon() ? 1 : 0; // of a lost run its last zone and room don't count, unless he fell
	lifetime.AddRun(won, TheTower().CurrentZone + beatenBoss, TheTower().TotalShowPartCount + beatenBoss);
	// The counts are read after AddRun, so they include this run.
	if (won) TaskManager::TaskFireMax(TaskName::FinishMainStage, lifetime.GetFinishAllCount());
	GameData::Instance()->FinishGameProcess(Process_FinishFirstStage);
	if (lifetime.GetFinishStageNo() > 1) GameData::Instance()->FinishGameProcess(Process_FinishSecondStage);
	EndlessProgressData::ClearData();
}
