/*
 * Runs a crazy-stage battle from the choice of its kind to the booking of its result. Play stores
 * the kind and changes the scene; there the generator calls CreateStage, which picks the level's
 * row and loads its prefab, and OnStageLoaded sets the clock. The clock runs between StartSurvive
 * and EndSurvive. A win is booked by StageFinish, a loss by BookLoss, which keeps its own undo
 * step in takeBackLoss_ for Retry. BookLoss and Retry save at once, while StageFinish leaves the
 * immediate save to its caller.
 */
#include "game/modes/city/CrazyStageManager.h"

#include "game/actors/LastMoment.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/scenes/LoadingScene.h"
#include "game/core/util/Numbers.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/CityRecord.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/StageTables.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/modes/rules/SideStage.h"
#include "game/run/panels/RewardShops.h"

using namespace GameConstant;

REGISTER_COMPONENT(CrazyStageManager)
REGISTER_COMPONENT(CrazyStageGenerator)
REGISTER_COMPONENT(CrazyStageLevelConfig)

static constexpr const char* LEVEL_STR = "CrazyStage";
static constexpr const char* CITYDEFENSE_LEVEL_STR = "CityCrazyStage";
static constexpr int LastCrazyLevel = 100;

// ---- Levels

static int CrazyLevel(const char* key) { return std::clamp(GamePlayerPrefs::GetInt(key, 1), 1, LastCrazyLevel); }

int CrazyStageManager::GetCurrentStageLevel() { return CrazyLevel(LEVEL_STR); }
int CrazyStageManager::GetCurrentCityDefenseLevel() { return CrazyLevel(CITYDEFENSE_LEVEL_STR); }
// The saved number can reach 101, but reading clamps it: at 100 this writes 101, which reads back
// as 100, so it grows no further.
void CrazyStageManager::AddStageLevel() { GamePlayerPrefs::SetInt(LEVEL_STR, GetCurrentStageLevel() + 1); }
void CrazyStageManager::AddCityDefenseStageLevel() {
	GamePlayerPrefs::SetInt(CITYDEFENSE_LEVEL_STR, GetCurrentCityDefenseLevel() + 1);
}
int CrazyStageManager::LevelOfKind() const {
	// The defence of the outskirts and the simulation share one level.
	return CrazyBattleMode == Kind::CityDefense ? GetCurrentCityDefenseLevel() : GetCurrentStageLevel();
}

void CrazyStageManager::OnOutsideDefense() {
	AddStageLevel();
	int batch = SavedLevel(Defence::BatchKey), waiting = GamePlayerPrefs::GetInt(Defence::ChestKey, batch);
	// With batch 5 and chest 4, the sugar of 4 is added to what is pending, the chest becomes 5
	// and the batch 6. An unset chest reads as the current batch, so nothing is added.
	if (waiting > 0 && waiting != batch) MainEnemyContainer::AddPending(LootObject::Sugar, Defence::ChestSugar(waiting));
	GamePlayerPrefs::SetInt(Defence::ChestKey, batch);
	GamePlayerPrefs::SetInt(Defence::BatchKey, batch + 1);
	GameData::EngineAnalyticsCustom("TowerBatch", {{"batch", std::to_string(batch + 1)}});
	GamePlayerPrefs::SetInt(Defence::KillsKey, 0);
	GamePlayerPrefs::SetInt("MainEnemy_BatchOutsideTips", 0);
}

// ---- The battle

void CrazyStageManager::ChooseWindow(int timeRangeNo) {
	timeRangeNo_ = timeRangeNo;
	windowDate_ = DateUtils::GetDateToday();
}

void CrazyStageManager::Play(Kind kind) {
	// The scenes stand in the order of Kind's members, so a new kind needs its scene at the same
	// place.
	static constexpr PerMember<Kind, const char*> Scenes({SCENE_CRAZY_STAGE_SIMULATE, SCENE_CRAZY_STAGE_OUT, SCENE_CRAZY_STAGE});
	// While a scene loads, another call must not change the kind that the coming battle reads.
	if (LoadingScene::Loading()) return;
	CrazyBattleMode = kind;
	GameData::SetCurrentGameType(GameType::CrazyStage);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	LoadingScene::GotoScene(Scenes[kind], SCENE_LOADINGCRAZY);
}

void CrazyStageManager::CreateStage(SceneObject* rootGo) { CreateStage(LevelOfKind(), rootGo); }

void CrazyStageManager::CreateStage(int stageNo, SceneObject* rootGo) {
	GameData::SetCurrentGameType(GameType::CrazyStage);
	IsInSurvive = false;
	// The last battle's undo step must go, or StageFail would take a new loss for one already
	// booked.
	takeBackLoss_ = nullptr;
	CrazyStageSO::Instance()->ClearHandCard();
	std::string key = std::to_string(stageNo);
	switch (CrazyBattleMode) {
		case Kind::Simulate: CurrentStageConfig = CrazyStageSimulateTemplate::Tem(key); break;
		case Kind::OutsideDefense: CurrentStageConfig = CrazyStageOutTemplate::Tem(key); break;
		case Kind::CityDefense: CurrentStageConfig = CrazyStageTemplate::Tem(key); break;
	}
	if (!CurrentStageConfig) return LogError("Crazy Stage Config Error" + key);
	CurrentStageNo = stageNo;
	GameManager::SetStageLoading(true);
	// The loading mark is lifted even when no stage came back, or the game would go on counting as
	// loading.
	ResMgr::InstantiatePrefab(CurrentStageConfig->LevelPath(), Pose{}, rootGo, [this](SceneObject* stage) {
		if (stage) OnStageLoaded(*stage);
		GameManager::SetStageLoading(false);
	});
}

void CrazyStageManager::OnStageLoaded(const SceneObject& stage) {
	bool simulates = CrazyBattleMode == Kind::Simulate;
	auto* config = stage.GetComponent<CrazyStageLevelConfig>();
	if (!config) LogError(stage.Path() + ": a crazy stage needs a CrazyStageLevelConfig");
	EnemyAttack = config ? config->enemyAttack : 1;
	// A simulation counts up from 0, a defence down from its config's time; without a config the
	// defence starts at 0.
	StageTime = config && !simulates ? float(config->stageTime) : 0;
	if (auto* hint = SceneInstance<HomePanel>()) hint->object->SetActive(true);
	GameData::EngineAnalyticsCustom("CrazyStageStart", {{"stageNo", std::to_string(CurrentStageNo)}});
	GameReportManager::Instance()->SetGameName(simulates ? "simulation" : "secure");
	SideStage::ReportStart(CurrentStageNo);
}

void CrazyStageManager::StartSurvive() {
	// A second call while the battle runs changes nothing, so the cards are not offered again.
	if (std::exchange(IsInSurvive, true)) return;
	CardChoosePanel::GetCardChoosePanel()->Show(CrazyStageSO::CardType::All);
}

void CrazyStageManager::EndSurvive() {
	// EndBattle and BookLoss may both end the same battle; the second call does nothing.
	if (!std::exchange(IsInSurvive, false)) return;
	if (auto* room = EnemyContainer::Instance()) LastMoment::Then(room, [room] { room->Disable(); }); // who fell sees who struck
}

void CrazyStageManager::OnUpdate(float dt) {
	if (IsInSurvive) StageTime = CrazyBattleMode == Kind::Simulate ? StageTime + dt : std::max(0.0f, StageTime - dt);
}

void CrazyStageGenerator::OnStart() {
	// CreateStage picks the level and the table by the kind, so the kind must be set first. A
	// scene opened without Play gets it here too.
	CrazyStageManager::Instance()->CrazyBattleMode = crazyBattleMode;
	CrazyStageManager::Instance()->CreateStage(object);
}

void CrazyStageLevelConfig::OnCreate() {
	GameManager::Instance()->OnGameStateChange.Add(this, &CrazyStageLevelConfig::OnGameStateChange);
}
void CrazyStageLevelConfig::OnGameStateChange(GameState state) {
	if (auto* room = state == GameState::Playing ? object->GetInChildren<LevelPart>() : nullptr) room->ActiveLevelPart();
}

// ---- Booking

/// Gives the result to the first window that is open and has none yet.
static void MarkOpenWindow(bool isWon) {
	// If no window is both open and without a result, nothing is booked.
	auto& windows = GameConfig::Instance()->timeRangeList;
	for (int no = 0; no < int(windows.size()); no++)
		if (windows[size_t(no)].IsTimeInRange(DateUtils::GetDeviceNow().TimeOfDay()) == 0 &&
		    GameData::Instance()->GetFinishTimeRangeState(no) == 0)
			return GameData::Instance()->FinishCurrentTimeRange(no, isWon);
}

/// A result that is booked after midnight must not use up the new day's window.
void CrazyStageManager::MarkChosenWindow(bool isWon) const {
	if (windowDate_ == DateUtils::GetDateToday()) GameData::Instance()->FinishCurrentTimeRange(timeRangeNo_, isWon);
}

void CrazyStageManager::StageFinish() {
	GameData& progress = *GameData::Instance();
	if (CrazyBattleMode == Kind::CityDefense) AddCityDefenseStageLevel();
	GameData::EngineAnalyticsCustom(ToText(CrazyBattleMode) + "Finish", {{"stageNo", std::to_string(LevelOfKind())}});
	switch (CrazyBattleMode) {
		case Kind::Simulate:
			progress.SetSimulateRecord(int(StageTime));
			progress.SetNoFreeSimulate();
			DailyTaskManager::TaskFireOnce(DailyTaskName::FinishSimulateGame);
			SideStage::ReportComplete(CurrentStageNo);
			break;
		case Kind::OutsideDefense:
			progress.SetLastOutsideDefenseTime();
			MarkChosenWindow(true);
			progress.CheckRestoreCityHp();
			SideStage::ReportComplete(CurrentStageNo);
			OnOutsideDefense();
			break;
		case Kind::CityDefense:
			progress.SetCityHp(GameData::WholeCity);
			progress.SetLastOutsideDefenseTime();
			// This kind does not use the window kept by ChooseWindow; the result goes to one that
			// is open now.
			MarkOpenWindow(true);
			break;
	}
	SideStage::StampFinish(GameType::CrazyStage);
}

void CrazyStageManager::LoseCity() {
	GameData& progress = *GameData::Instance();
	progress.SetCityHp(0);
	progress.SetLastOutsideDefenseTime();
	MarkOpenWindow(false);
	progress.CityBroken();
}

// Whole hours, cut down: 9000 s are told as 2.
static int RebuildHours() { return GameConfig::Instance()->buildRepairTime / 3600; }
std::string CrazyStageManager::CostOfCity() { return FillText(TavroUtils::GetString("City:GiveUpAsk"), {RebuildHours()}); }
std::string CrazyStageManager::RiskOfCity() {
	auto row = CrazyStageTemplate::Tem(GetCurrentCityDefenseLevel());
	// Without a row there are no rewards to name, so the text falls back to the cost alone.
	if (!row) return CostOfCity();
	return FillText(TavroUtils::GetString("City:SquareAsk"), {RebuildHours(), row->coin, row->diamond, row->card});
}

void CrazyStageManager::BookLoss() {
	EndSurvive();
	// Taken before the changes below, since Retry is to put back the state from before them.
	takeBackLoss_ = RememberCity();
	GameData& progress = *GameData::Instance();
	switch (CrazyBattleMode) {
		case Kind::Simulate: progress.SetNoFreeSimulate(); break;
		case Kind::OutsideDefense:
			// A loss outside costs the city one point; a loss in the city takes all of them
			// through LoseCity.
			progress.SetCityHp(progress.GetCityHp() - 1);
			progress.SetLastOutsideDefenseTime();
			MarkChosenWindow(false);
			break;
		case Kind::CityDefense: LoseCity(); break;
	}
	// Saved at once, so closing the game on the fail panel keeps the loss.
	GamePlayerPrefs::SaveImmediate();
}

void CrazyStageManager::Retry() {
	// Emptied before it runs, so one loss is taken back once. The restored state is saved before
	// the scene changes.
	if (auto takeBack = std::exchange(takeBackLoss_, nullptr)) takeBack();
	GamePlayerPrefs::SaveImmediate();
	Play(CrazyBattleMode);
}

void CrazyStageManager::StageFail(bool isGiveUp) {
	// The fail panel books its loss as soon as the battle ends; a call in mid-battle gets here
	// with nothing booked yet.
	if (!takeBackLoss_) BookLoss();
	std::string kind = ToText(CrazyBattleMode), level = std::to_string(LevelOfKind());
	if (isGiveUp)
		GameData::EngineAnalyticsCustom("CrazyGiveup", {{"stageNo", level}, {"BattleMode", kind}});
	else
		GameData::EngineAnalyticsCustom(kind + "Fail", {{"stageNo", level}});
	if (CrazyBattleMode != Kind::CityDefense) SideStage::ReportFail(CurrentStageNo);
}
