/*
 * Runs a clean-up from loading to its end, in a scene of its own or in a room of a larger stage.
 * The generator has the manager load a field, or uses the one its room holds, then finds the score
 * volume, camera and player below its object and subscribes to their events. From then on events
 * drive the game: score changes move the display, the ring and the camera, and the first end to be
 * reported closes it. A scene then changes the game state, while a room hands control back to the
 * party. The manager holds stage number, config and time for the reports.
 */
#include "game/modes/cleanup/CleanStage.h"

#include "engine/anim/Feedback.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/ResMgr.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/save/SavedCount.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/input/JoystickControl.h"
#include "game/missions/rules/DailyTaskManager.h"
#include "game/modes/cleanup/CleanActors.h"
#include "game/modes/cleanup/CleanField.h"
#include "game/modes/cleanup/CleanPanels.h"
#include "game/modes/rules/SideStage.h"

using namespace GameConstant;
using CleanType = CleanStageGenerator::CleanType;

REGISTER_COMPONENT(CleanStageGenerator)
REGISTER_COMPONENT(CleanStageManager)

static constexpr float CameraStep = 10, CameraStepTime = 0.3f; // m further away with each chest, s
static constexpr int RoomChestGold = 100;

static GameType ModeOf(CleanType type) { return type == CleanType::Clean ? GameType::Clean : GameType::Sweeping; }
// Each kind has its own saved level. The key contains the kind's text, so renaming a CleanType
// would lose the progress saved under the old name.
static std::string CleanLevelKey(CleanType type) { return "CleanStageLevel" + ToText(type); }

// ---- The stages

int CleanStageManager::GetCurrentStageLevel(CleanType type) { return SavedLevel(CleanLevelKey(type)); }
std::string CleanStageManager::GetCurrentStageShowName(CleanType type) {
	return "Stage " + std::to_string(GetCurrentStageLevel(type));
}

void CleanStageManager::CreateStage(int stageNo, SceneObject* rootGo, CleanType type, std::function<void()> onload) {
	GameData::SetCurrentGameType(ModeOf(type));
	GameReportManager::Instance()->SetGameName(type == CleanType::Clean ? "hole" : "clean");
	auto rows = CleanStageTemplate::Lis();
	// The table holds both kinds, and a key is the kind's text followed by the stage number, so
	// the prefix picks the rows of this kind.
	std::erase_if(rows, [type](auto& row) { return !row->key.starts_with(ToText(type)); });
	if (rows.empty()) return LogError("Stage Config Error" + std::to_string(stageNo));
	CleanStageTemplate::Row row = CleanStageTemplate::Tem(ToText(type) + std::to_string(stageNo));
	if (!row) row = world->random.Pick(rows);
	// The field comes from `row`, the config from here. With 5 rows, stage 3 uses its own row for
	// both, while stage 8 loads a field drawn at random but takes the config of the fifth row.
	CurrentStageConfig = stageNo >= int(rows.size()) ? rows.back() : row;
	CurrentStageNo = stageNo;
	GameManager::SetStageLoading(true);
	ResMgr::InstantiatePrefab(row->path + row->templateName, Pose{}, rootGo, [this, type, onload](SceneObject* field) {
		// Cleared before the check, so that a failed load doesn't leave the game marked as
		// loading.
		GameManager::SetStageLoading(false);
		if (!field) return LogError("Stage Config Error" + std::to_string(CurrentStageNo));
		// OnUpdate has been adding to this since the manager exists, so the time must restart
		// here, once the field is there, or it would include the load.
		stageTime = 0;
		StageCount = 0;
		GameData::EngineAnalyticsCustom(
		    ToText(type) + "CleanStageStart", {{"stageNo", std::to_string(GetCurrentStageLevel(type))}});
		SideStage::ReportStart(CurrentStageNo);
		onload();
	});
}

void CleanStageManager::ReportFinish(CleanType type, bool useDouble) const {
	GameData::EngineAnalyticsCustom(ToText(type) + "CleanStageFinish",
	    {{"stageNo", std::to_string(CurrentStageNo)}, {"stageTime", std::to_string(int(stageTime))},
	        {"isDouble", useDouble ? "True" : "False"}});
}

void CleanStageManager::StageFinish(CleanType type) {
	// The reports name CurrentStageNo, the stage that was played, so they stay right after
	// AddStageLevel has raised the saved level.
	SideStage::ReportComplete(CurrentStageNo);
	GameData::Instance()->FinishGameProcess(Process_FinishFirstStage);
	AddStageLevel(type);
	DailyTaskManager::TaskFireOnce(type == CleanType::Clean ? DailyTaskName::FinishCleanGame : DailyTaskName::FinishPushGame);
	GameData::Instance()->FinishMiniGame(ModeOf(type));
}

void CleanStageManager::AddStageLevel(CleanType type) {
	// Reads the saved level and stores the next, 4 becoming 5. A second call for the same game
	// would skip a stage.
	GamePlayerPrefs::SetInt(CleanLevelKey(type), GetCurrentStageLevel(type) + 1);
	SideStage::StampFinish(ModeOf(type));
}

// ---- The start of a game

void CleanStageGenerator::OnStart() {
	if (cleansweepingPanel) cleansweepingPanel->cleanType = cleanType;
	GameManager::Instance()->ChangeGameState(GameState::Playing);
	if (!b_IsCleanScene) return OnStageLoaded();
	// The field goes below this object, where OnStageLoaded searches for its parts. The generator
	// may be gone before the load ends, hence the Ref that is checked in the callback.
	CleanStageManager::Instance()->CreateStage(
	    CleanStageManager::GetCurrentStageLevel(cleanType), object, cleanType, [self = Ref(this)] {
		    if (self) self->OnStageLoaded();
	    });
}

void CleanStageGenerator::OnDestroy() {
	// A room's panel hangs below the UI canvas and not below the room, so it has to be removed
	// along with the generator.
	if (!b_IsCleanScene && cleansweepingTitlePanel) world->Destroy(cleansweepingTitlePanel->object);
}

void CleanStageGenerator::OnStageLoaded() {
	control_ = object->GetInChildren<ClearRubbishControl>();
	camera_ = object->GetInChildren<FollowCamera>();
	player_ = object->GetInChildren<PlayerClearRubbish>();
	ring_ = object->GetInChildren<Ring>();
	// Comes before the check below, which also reports a panel that couldn't be made. On that path
	// no event is subscribed, so the handlers can rely on these four parts. The ring may be
	// missing.
	if (!b_IsCleanScene) MakeTitlePanel();
	if (!control_ || !camera_ || !player_ || !cleansweepingTitlePanel)
		return LogError(object->Path() + ": a clean-up needs a score volume, a camera, a player and a countdown");
	if (b_IsCleanScene && ring_) MakeLand();

	int count = control_->InitRubbishCount(DebugLog);
	// The panel needs the target before the first score change, since UpdateTime measures the
	// missing count against it.
	cleansweepingTitlePanel->UpdateMaxTime(count);
	cleansweepingTitlePanel->ED_OnTimeOver.Add(this, &CleanStageGenerator::OnTimeOver);
	player_->ED_OnDrag.Add(this, &CleanStageGenerator::OnPlayerDrag);
	// Running out of time and clearing the field share one handler; its argument tells a win from
	// a loss.
	control_->ED_OnCleanAll.Add(this, &CleanStageGenerator::OnTimeOver);
	control_->ED_OnValueChange.Add(this, &CleanStageGenerator::OnValueChange);
	control_->ED_OnBomm.Add(this, &CleanStageGenerator::OnBomm);
	CleanStageManager::Instance()->StageCount = CleanStageManager::Instance()->StageMaxCount = count;
}

void CleanStageGenerator::MakeTitlePanel() {
	const char* path = cleanType == CleanType::Clean ? "UI/Prefabs/CleansweepingTitlePanel" : "UI/Prefabs/PushTitlePanel";
	SceneObject* panel = world->Instantiate(path, {world->FindObject("Common/UIRoot/CanvasUI")});
	if (!panel) return;
	cleansweepingTitlePanel = panel->GetComponent<CleansweepingTitlePanel>();
	if (cleansweepingTitlePanel) cleansweepingTitlePanel->FitIntoRun();
}

void CleanStageGenerator::MakeLand() {
	land = world->Create("Land", ring_->object);
	land->SetLayer(LayerMask_Ground);
	// For a box of unit size this puts the top at -5 + 10 / 2 = 0, level with the ring.
	land->SetLocalPlace({0, -5, 10}, NoRotation, {100, 10, 100});
	land->AddComponent<BoxCollider>();
}

void CleanStageGenerator::StartGame() {
	if (cleansweepingTitlePanel) cleansweepingTitlePanel->DoStartGame();
}

void CleanStageGenerator::OnPlayerDrag() { TavroUtils::SetActive(land, false); }

// ---- In play

void CleanStageGenerator::OnValueChange(int count) {
	// In a room the title panel is destroyed at the end, so a late change must not reach it.
	if (isOver_) return;
	CleansweepingTitlePanel::Progress progress = cleansweepingTitlePanel->UpdateTime(count);
	if (!ring_) return;
	player_->SetFill(progress.fill, progress.size);
	// The gauge above follows every change, but the steps below are for a newly reached chest. The
	// level never falls back.
	if (progress.level <= getChests_) return;
	getChests_ = progress.level;
	ring_->SetLevel(getChests_);
	if (!b_IsCleanScene) GameData::Instance()->AddTempRes(ResType::Gold, RoomChestGold);
	FollowCamera* camera = camera_;
	// Worked out from the level and not added to the present zoom, so it doesn't drift. With an
	// offset of 20 m, two chests give 1 + 10 * 2 / 20 = 2, which is 40 m away.
	float zoom = 1 + CameraStep * float(getChests_) / glm::length(camera->offset);
	// An older slide may still be running and would pull at the same zoom; the new one starts from
	// wherever that had got to.
	world->tweens.Kill(camera);
	world->tweens.To(camera, camera->zoom, zoom, CameraStepTime, [camera](float now) { camera->zoom = now; });
}

void CleanStageGenerator::OnBomm(SceneObject* bomb) {
	if (isOver_) return;
	if (mMF_Bomb) mMF_Bomb->PlayAt(Flat(bomb->Position()));
	player_->b_Bomm = true;
	// A further bomb restarts the stun. With 1 s, bombs at 0 and 0.6 s free the player at 1.6 s;
	// without the Kill the first timer would free him at 1 s.
	stun_.Kill();
	stun_ = world->After(player_, i_BommTime, [this] { player_->b_Bomm = false; });
}

// ---- The end

void CleanStageGenerator::OnTimeOver(bool win) {
	// The flag is set before anything else happens, so a second end, even one raised by the steps
	// below, is ignored.
	if (std::exchange(isOver_, true)) return;
	control_->object->SetActive(false);
	if (auto* stick = JoystickControl::Instance()) stick->CancelTouch();
	if (b_IsCleanScene) return GameManager::Instance()->ChangeGameState(win ? GameState::Success : GameState::Fail);
	// The party is back in place before the event tells others that the room is done.
	HandBackToParty();
	ED_OnTimeOver();
	world->Destroy(cleansweepingTitlePanel->object);
}

void CleanStageGenerator::HandBackToParty() {
	player_->object->Parent()->SetActive(false);
	if (ring_) ring_->GameOver();
	Vec3 place = Flat(player_->object->Position());
	// The ray starts 1 m above the place and reaches 1 m below it, and sees just the ground layer.
	// Where it finds no ground, the party would be set down over nothing, so it gets the player's
	// start place. With a ring the test is skipped.
	bool isOverTheEdge = !ring_ && !world->Get<Physics>().Raycast(place + Up, -Up, 2, 1u << LayerMask_Ground);
	if (isOverTheEdge) place = player_->StartPose().position;
	TavroUtils::SetActive(go_Wall, true);
	if (auto* stick = JoystickControl::Instance()) stick->EnableDrag(); // a thumb that is held goes on
	auto* party = PlayerContainer::Instance();
	if (!party) return;
	party->ControlledPlayerTrans()->SetPosition(place);
	party->ResetFollowerPos(place);
}
