/*
 * Builds a chapter stage in one piece, with its rooms already standing in it, and tracks which of
 * its fights is current. The generator's start takes a row by GameManager's stage level and runs
 * CreateStage, which fills one record in the world; the room callbacks and most getters then work
 * on that record. Positions are counted among the fight rooms, not among all rooms, and feed both
 * the progress bar and the analytics. StageFinish moves the level on, and the next start reads its
 * row from there.
 */
#include "game/flow/stage/MainStageManager.h"

#include <algorithm>

#include "game/actors/PlayerContainer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/core/SceneInstance.h"
#include "game/core/util/Numbers.h"
#include "game/data/GameData.h"
#include "game/data/tables/StageTables.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/RoomFixtures.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/ChapterBoards.h"
#include "game/flow/widgets/CollectSlimeUI.h"
#include "game/input/JoystickControl.h"
#include "game/run/rules/PlayerGameState.h"

using namespace GameConstant;

REGISTER_COMPONENT(MainStageGenerator)

namespace {
struct ChapterStage {
	StageTemplate::Row config; // the tables may be read anew meanwhile
	// The index points into battleLevelParts. In a row of start, fight, shop and boss, the boss
	// has index 1, not 3.
	int stageNo = 0, battlePartIndex = 0;
	double startedAt = 0; // s of game time
	// The second list is a subset of the first, in the same order. They are Refs because a room
	// can be gone before the stage ends.
	std::vector<Ref<LevelPart>> levelParts, battleLevelParts;
};
// The record hangs on the current world rather than on a component, so that the free functions of
// the namespace can reach it.
ChapterStage& TheChapterStage() { return World::Current()->Get<ChapterStage>(); }

// Appends to the lists, so the record must be fresh: CreateStage replaces it before this runs. The
// order of the children becomes the order of the rooms, and the first one receives the party.
void InitStageInfo(SceneObject& stageGo) {
	using enum LevelPart::PartType;
	ChapterStage& stage = TheChapterStage();
	// The clock starts once the stage stands, so its loading is not part of the reported time.
	stage.startedAt = stageGo.world->time.now;
	for (LevelPart* room : stageGo.GetAllInChildren<LevelPart>()) {
		stage.levelParts.push_back(room);
		if (room->partType == BattlePart || room->partType == BossPart || room->partType == BonusPart)
			stage.battleLevelParts.push_back(room);
	}
	if (auto* bar = SceneInstance<StageProgress>()) bar->InitByStage(stage.battleLevelParts.size());
	if (auto* counter = CollectSlimeUI::GetSlimeUI())
		counter->SetTotalSlimeNumber(int(stageGo.GetAllInChildren<HostageSlime>().size()));
}

/// False for a room that is no fight of the stage.
bool MakeCurrentFight(const LevelPart& room) {
	// Finds the room by its address and makes its position the current index, which the callers
	// read back through CurrentBattlePartIndex.
	ChapterStage& stage = TheChapterStage();
	auto found = std::ranges::find(stage.battleLevelParts, &room, &Ref<LevelPart>::Get);
	if (found == stage.battleLevelParts.end()) return false;
	stage.battlePartIndex = int(found - stage.battleLevelParts.begin());
	return true;
}
} // namespace

// ---- Which stage it is

int MainStageManager::GetCurrentStageLevel() {
	// With 10 rows, level 11 still gives 10, so the last stage repeats.
	return std::min(GameManager::Instance()->GetCurrentStageLevel(), int(StageTemplate::Dic().size()));
}
const StageTemplate* MainStageManager::CurrentStageConfig() { return TheChapterStage().config.get(); }
int MainStageManager::CurrentStageNo() { return TheChapterStage().stageNo; }
int MainStageManager::CurrentBattlePartIndex() { return TheChapterStage().battlePartIndex; }

std::string MainStageManager::GetCurrentStageShowName() {
	return FillText(StringTemplate::TextOf("Stages:InChapter"), {GetCurrentStageLevel()});
}
std::string MainStageManager::GetChapterName() {
	auto row = StageTemplate::Tem(GetCurrentStageLevel());
	return row && row->chapterName ? row->chapterName->text : "";
}
std::string MainStageManager::GetChapterImage() {
	auto row = StageTemplate::Tem(GetCurrentStageLevel());
	// The picture is found by the name's key, while GetChapterName returns its text.
	return row && row->chapterName ? "Entities/Textures/MapImage/" + row->chapterName->key : "";
}
// An unknown stage number gives an empty list. The pointers don't own their rows.
std::vector<const StageTemplate*> MainStageManager::GetChapterInfo(int currentStageNo) {
	std::vector<const StageTemplate*> rows;
	auto current = StageTemplate::Tem(currentStageNo);
	for (auto& row : StageTemplate::Dic())
		if (current && row->chapter == current->chapter) rows.push_back(&*row);
	return rows;
}

// ---- Playing it

void MainStageGenerator::OnStart() {
	GameData::SetCurrentGameType(GameType::MainStage);
	GameManager::Instance()->ChangeGameState(GameState::Prepare);
	TheRun().ClearItem();
	Run(CreateStage(MainStageManager::GetCurrentStageLevel()));
}

Task MainStageGenerator::CreateStage(int stageNo) {
	// The whole record is replaced, so no rooms or index of an earlier stage remain. The number is
	// kept even when its row is missing.
	ChapterStage& stage = TheChapterStage() = {.config = StageTemplate::Tem(stageNo), .stageNo = stageNo};
	if (!stage.config) co_return LogError("Stage Config Error" + std::to_string(stageNo));
	std::string path = stage.config->LevelPath();
	// There is no earlier room to leave, hence null. The template is awaited next, because
	// Instantiate needs it.
	co_await RoomChange::Leave(nullptr);
	co_await AssetReady<Template>(path);
	if (SceneObject* stageGo = world->Instantiate(path, {object, Pose{}})) {
		stageGo->SetName(path);
		InitStageInfo(*stageGo);
	}
	// Covers three failures at once: nothing was instantiated, the stage has no rooms, or its
	// first room has no stand point. All of them turn back before a start is reported.
	SceneObject* stand = stage.levelParts.empty() ? nullptr : stage.levelParts.front()->StandPoint();
	if (!stand) {
		LogError(path + ": a chapter stage needs a first room with a stand point");
		co_return co_await RoomChange::TurnBack();
	}
	GameData::EngineAnalyticsCustom("MainStageStart", {{"stageNo", std::to_string(stageNo)}});
	RoomChange::PlaceParty(stand->Position());
	co_await RoomChange::Arrive(true);
	if (auto* stick = JoystickControl::Instance()) stick->EnableDrag(); // the first room wakes only behind its gate
}

void MainStageManager::ActiveLevelPart(LevelPart& levelPart) {
	if (!MakeCurrentFight(levelPart)) return;
	if (auto* bar = SceneInstance<StageProgress>()) bar->ActiveLevelPartByNo(size_t(CurrentBattlePartIndex()));
	// Analytics count fights from 1, so index 0 is reported as part 1.
	GameData::EngineAnalyticsCustom("MainStageProgress",
	    {{"stageNo", std::to_string(CurrentStageNo())}, {"partNo", std::to_string(CurrentBattlePartIndex() + 1)}});
}

// The index is set again from the room itself, so the bar marks the right fight even if another
// room was activated in between.
void MainStageManager::LevelClear(LevelPart& levelPart) {
	if (!MakeCurrentFight(levelPart)) return;
	if (auto* bar = SceneInstance<StageProgress>()) bar->LevelClear(size_t(CurrentBattlePartIndex()));
}

void MainStageManager::HideAllWall() {
	for (LevelPart* room : TheChapterStage().levelParts)
		if (room) room->HideAllWall();
}

void MainStageManager::StageFinish() {
	if (auto* party = PlayerContainer::Instance()) party->SaveFollower();
	// Only the level moves. The record keeps the stage just played, so ReportFinish still names
	// it, while GetCurrentStageLevel may already give the next one.
	GameManager::Instance()->AddStageLevel();
}

void MainStageManager::ReportFinish(bool useDouble) {
	PlayerContainer* party = PlayerContainer::Instance();
	if (!party) return;
	// Cut to whole seconds: 95.8 is reported as 95. Clock and counters come from the party, so
	// without one nothing is reported.
	int seconds = int(party->world->time.now - TheChapterStage().startedAt);
	GameData::EngineAnalyticsCustom("MainStageFinish",
	    {{"stageNo", std::to_string(CurrentStageNo())}, {"stageTime", std::to_string(seconds)},
	        {"isDouble", useDouble ? "True" : "False"}, {"quitCount", std::to_string(party->manualQuitCount)},
	        {"hitCount", std::to_string(party->playerHitCount)}});
}
