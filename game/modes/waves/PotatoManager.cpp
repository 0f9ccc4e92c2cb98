/*
 * Drives a run of waves. The generator begins or resumes it, ChangeArena swaps the arena and wakes
 * the room, and OnUpdate counts a timed wave down to WaveEnd. OpenShop then waits for a free
 * moment, and closing the shop raises the wave number and loads the next arena. The waiting steps
 * run as routines on the generator. StageFinish books the run once and drops its save.
 */
#include "game/modes/waves/PotatoManager.h"

#include <cmath>

#include "engine/render/Camera.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/core/EventManager.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/bridge/VTAnalyticsCustom.h"
#include "game/data/GameData.h"
#include "game/data/TokenConfig.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/flow/panels/ProgressPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/missions/rules/PlatformReports.h"
#include "game/missions/rules/TaskManager.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/modes/waves/PotatoProgressData.h"
#include "game/run/panels/ItemShops.h"
#include "game/ui/hud/HpBarControl.h"

using namespace GameConstant;

REGISTER_COMPONENT(PotatoManager)
REGISTER_COMPONENT(PotatoGenerator)

static constexpr float ShopDelay = 1; // real s after a wave
static constexpr int UntimedEvery = 5; // waves, for the leaderboard, whatever the tuning says

static PotatoStageControl& TheWaves() { return *PotatoStageControl::Instance(); }

void PotatoGenerator::OnStart() {
	PotatoManager& run = *PotatoManager::Instance();
	PotatoProgressData::LoadData().haveData ? run.LoadSavedStage(object) : run.CreateStage(object);
}

void PotatoGenerator::TestWave() {
	// The number is set after WaveEnd, while the shop still waits for its delay. Closing the shop
	// then adds one, so a testWave of 94 leads to wave 95.
	PotatoManager::Instance()->WaveEnd();
	TheWaves().Wave = testWave;
}

// ---- The start

void PotatoManager::Begin(SceneObject* rootGo) {
	generator_ = rootGo->GetComponent<PotatoGenerator>();
	isRunning_ = true;
	IsInBattle = isWaveWon = false;
	// Having no arena makes the next ChangeArena the first one, which places the party at the
	// stand point.
	CurrentLevelPart = nullptr;
	stageTime = waveTotalTime = waveLeftTime = 0;
	GameData::SetCurrentGameType(GameType::Potato);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	TheRun().ClearItem();
	// Depends on IsEasy, which therefore has to be set before Begin.
	TheWaves().LoadConfig(1, IsEasy);
	TheWaves().Wave = 1;
}

void PotatoManager::CreateStage(SceneObject* rootGo) {
	Begin(rootGo);
	// The default gold is asked for only after Begin has loaded the config.
	GameData::Instance()->AddTempRes(ResType::Gold, TheWaves().GetDefaultGold());
	GameData::EngineAnalyticsCustom("PotatoStart");
	VTAnalyticsCustom::LevelStarted("PotatoStart", "1");
	LoadNextPart();
}

void PotatoManager::LoadSavedStage(SceneObject* rootGo) {
	PotatoProgressData saved = PotatoProgressData::LoadData();
	IsEasy = saved.IsEasy;
	Begin(rootGo);
	// Has to follow Begin, which clears the items and sets the wave to 1.
	saved.UseSaveData();
	if (auto* revives = SceneInstance<RebornPanel>()) revives->RefreshState();
	LoadNextPart();
}

// ---- From wave to wave

void PotatoManager::LoadNextPart() {
	std::string path = TheWaves().GetPartLevelPrefabPath();
	if (path.empty()) return LogError("currentPartPath is null");
	generator_->Run(ChangeArena(path));
}

/// All arenas have the same floor, so the player stays where he stands.
Task PotatoManager::ChangeArena(std::string path) {
	PlayerContainer& party = *PlayerContainer::Instance();
	GameManager::SetStageLoading(true);
	// Emptied at once, so nobody finds the old arena here while it is being left and the next one
	// loads.
	Ref<LevelPart> old = std::exchange(CurrentLevelPart, nullptr);
	bool isFirst = !old;
	if (old) co_await RoomChange::Leave(old);
	co_await AssetReady<Template>(path);
	co_await NextFrame();

	SceneObject* arena = world->Instantiate(path, {generator_->object, Pose{}});
	CurrentLevelPart = arena ? arena->GetComponent<LevelPart>() : nullptr;
	if (auto* curtain = SceneInstance<CutSceneCanvas>()) curtain->Hide();
	// The curtain and the loading mark go before the arena is checked, so a broken one doesn't
	// leave them up.
	GameManager::SetStageLoading(false);
	LogicWallControl* walls = CurrentLevelPart ? CurrentLevelPart->logicWallControl.Get() : nullptr;
	if (!walls || !walls->standPointTrans) co_return LogError(path + ": an arena needs a LevelPart and a stand point");
	arena->SetName(path);
	if (isFirst) {
		party.ControlledPlayerTrans()->SetPosition(walls->standPointTrans->Position());
		party.ResetFollowerPos(walls->standPointTrans->Position());
		if (party.virtualCamera) party.virtualCamera->Snap();
		if (auto* hint = SceneInstance<HomePanel>()) hint->object->SetActive(true);
	}

	co_await Until(GameManager::IsPlaying);
	// The wait may outlast the run, so the mode is checked again before anything is opened or
	// saved.
	if (GameData::CurrentGameType() != GameType::Potato) co_return;
	if (isWaveWon) { // the game was left in the shop
		ItemShop::GetItemShop()->Open([this] { OnItemShopClose(); });
		co_return;
	}
	// A reward that is already set is kept through the normal waves. WaveEnd empties it once it is
	// won, and the next arena then works out a new one.
	if (TheWaves().PrepareRes.resCount <= 0) TheWaves().PrepareRes = TheWaves().CalculateRes();
	// Saved before the room wakes, so this save holds the run as it stood before the wave.
	PotatoProgressData::SaveDatas();
	CurrentLevelPart->ActiveLevelPart();
}

// Rounded up, so 0.2 s left still reads 1, and 0 is told only when the wave is over. The -1 of an
// untimed wave passes unchanged, and the panels take it as no time.
void PotatoManager::TellTime() const { EventManager::TriggerEvent(EVENT_POTATO_WAVE_TIME_UPDATE, int(std::ceil(waveLeftTime))); }

void PotatoManager::WaveStart() {
	lastLootTime_.reset();
	lootBoxCount_ = 0;
	sinceTold_ = 0;
	waveTotalTime = waveLeftTime = float(TheWaves().GetWaveTime());
	IsInBattle = true;
	TellTime();
	EventManager::TriggerEvent(EVENT_POTATO_WAVE_START);
}

void PotatoManager::OnUpdate(float dt) {
	if (!generator_ || !GameManager::IsPlaying() || GameData::CurrentGameType() != GameType::Potato) return;
	stageTime += dt;
	// An untimed wave isn't counted down here and ends only when something else calls WaveEnd.
	if (!IsInBattle || waveTotalTime < 0) return;
	waveLeftTime -= dt;
	if (waveLeftTime <= 0) return WaveEnd();
	if ((sinceTold_ += dt) <= 1) return;
	// Takes off one second rather than setting zero, so the remainder carries over: steps of 0.4 s
	// reach 1.2, tell the time and leave 0.2.
	sinceTold_ -= 1;
	TellTime();
}

void PotatoManager::WaveEnd() {
	// The clock and a room may both end the wave; only the first call pays and opens a shop.
	if (!std::exchange(IsInBattle, false)) return;
	waveTotalTime = waveLeftTime = 0;
	TellTime();
	EventManager::TriggerEvent(EVENT_POTATO_WAVE_END);
	// A wave that isn't normal wins the prepared reward. It is only listed here; the result panel
	// pays it out. The exchange leaves it empty for ChangeArena to fill.
	if (!TheWaves().IsNormalWave()) TheWaves().GotResList.push_back(std::exchange(TheWaves().PrepareRes, {}));
	if (auto* room = EnemyContainer::Instance()) room->ClearCurrentLevelPart();
	if (auto* bars = HpBarControl::Instance()) bars->BossDisable();
	isWaveWon = true;
	if (!PlayerContainer::Instance()->MasterPlayer->isDead) // whom the last shot has felled may lose the run yet
		LootControl::Instance()->PayAhead(true);
	if (generator_) generator_->Run(OpenShop());
}

Task PotatoManager::OpenShop() {
	co_await RealSeconds(ShopDelay);
	// Not over a box's panel or the pause, nor for a player whom the wave's last shot has felled.
	auto isFree = [] { return GameManager::IsRunning() && !PlayerContainer::Instance()->MasterPlayer->isDead; };
	co_await Until(isFree);
	// Boxes open one at a time. The search is made anew after each box's panel has closed, and the
	// loop ends when none is found.
	while (LootBase* box = world->Find<LootBox>()) {
		box->LootItem();
		co_await Until(isFree);
	}
	LootControl::Instance()->GrantRoomsLoot(); // what still flies buys something here
	// Saved with isWaveWon still set and the loot granted, so that a resumed run can go straight
	// to the shop.
	PotatoProgressData::SaveDatas();
	ItemShop::GetItemShop()->Open([this] { OnItemShopClose(); });
}

void PotatoManager::OnItemShopClose() {
	isWaveWon = false;
	// The number rises only here, so throughout the shop it still names the wave just won.
	// WavesSurvived and the titles rely on that.
	TheWaves().Wave++;
	LoadNextPart();
}

bool PotatoManager::CheckDropShopBox() {
	const PotatoStageControl& tuning = TheWaves();
	// Stays 0 in an untimed wave, whose clock doesn't move. With a cooldown above zero, such a
	// wave gives one box at most.
	float elapsed = waveTotalTime - waveLeftTime;
	if (lastLootTime_ && elapsed - *lastLootTime_ < tuning.dropCooldown) return false;
	// Each box of this wave lowers the chance of the next: a base of 0.10 and a reduction of 0.03
	// leave 0.04 after two boxes.
	if (!world->random.Chance(tuning.baseDropRate - tuning.reduceDropRate * float(lootBoxCount_))) return false;
	lootBoxCount_++;
	lastLootTime_ = elapsed;
	return true;
}

// ---- The end

void PotatoManager::StageFinish() {
	if (!std::exchange(isRunning_, false)) return;
	IsInBattle = false;
	int wave = TheWaves().Wave;
	PlayerContainer::Instance()->SaveFollower();
	ReportRun(wave);
	TaskManager::TaskFireMax(TaskName::PotatoWave, wave);
	TaskManager::TaskFireMax(TaskName::PotatoStart, 1);
	BuilderDataControl::CheckAutoUnlock();
	TokenGameData::CheckPotatoStageReward(wave);
	SaveGameData();
}

// During wave 7 it gives 6, and in the shop after it 7. If the state is Fail by then, it is 6
// again.
int PotatoManager::WavesSurvived() const { return TheWaves().Wave - !(isWaveWon && GameManager::State() != GameState::Fail); }

/// The leaderboard takes only a normal run in one go that wasn't faster than its timed waves allow.
void PotatoManager::ReportRun(int wave) const {
	std::vector<std::pair<std::string, std::string>> facts{
	    {"wave", std::to_string(wave)}, {"stageTime", std::to_string(int(stageTime))}};
	if (!IsEasy && !TheRun().IsLoadingGame) {
		// Whole seconds per timed wave. At wave 12, 12 / 5 = 2 waves are untimed and 10 timed, so
		// 590 s make 59 each, which is held against BaseTime. The divisor is at least 1, as waves
		// count from 1.
		if (int(stageTime) / (wave - wave / UntimedEvery) < TheWaves().BaseTime)
			VTAnalyticsCustom::AnalyticsCustom("PotatoCheat", facts);
		else
			LeaderboardManager::Instance()->SubmitScore(wave);
	}
	GameData::EngineAnalyticsCustom(IsEasy ? "PotatoEasyFinish" : "PotatoFinish", std::move(facts));
}

void PotatoManager::SaveGameData() const {
	TaskManager::TaskFireOnce(TaskName::KillEnemy, TheRun().enemyKillNumber);
	TaskManager::TaskFireOnce(TaskName::ControlEnemy, TheRun().controlEnemyNumber);
	int waves = WavesSurvived();
	IsEasy ? GameData::Instance()->SetPotatoMaxWaveEasy(waves) : GameData::Instance()->SetPotatoMaxWave(waves);
	// The save goes last, after the results have been stored.
	PotatoProgressData::ClearData();
}
