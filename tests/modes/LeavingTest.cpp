/*
 * Checks that a player who leaves a scene takes nothing along: no reward, no saved change, no
 * later change of scene. Begin brings a scene into the middle of play, Leave asks to go and
 * confirms, and ExpectLeft watches the loading until the new scene stands. One test schedules
 * events after the OK, the other starts something first and leaves shortly before it ends. The
 * events are plain functions without state that reach the game through World::Current() and the
 * managers' instances.
 */
#include <nlohmann/json.hpp>

#include "engine/core/Reflect.h"
#include "game/actors/PlayerBase.h"
#include "game/actors/PlayerContainer.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/rooms/LevelPart.h"
#include "game/flow/rooms/ModeCalls.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/modes/cleanup/CleanPanels.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "game/modes/waves/PotatoManager.h"
#include "game/ui/panels/PausePanel.h"
#include "tests/Started.h"

using namespace GameConstant;

namespace {
using Deed = void (*)();

void Fall() { PlayerContainer::Instance()->ControlledPlayerBase->TakeDamage({.dmg = 1'000'000}); }
void KillTheLast() { EnemyContainer::Instance()->KillAll(); }
void TakeADoor() { EndlessManager::Instance()->LoadNextPart(EndlessPartType::Diamond); }
void TakeThePortal() { MainStageNewManager::Instance()->LoadNextPart(); }
// The finish is the level part of type BossPart, so activating it ends the race without a drive.
void CrossTheFinishLine() {
	for (LevelPart* room : World::Current()->FindAll<LevelPart>(true))
		if (room->partType == LevelPart::PartType::BossPart) room->ActiveLevelPart();
}
// Ends the time of whichever mode is running: the wave has nothing left, the arena is far past its
// end, and a clean-up is told so if its clock is there. The others are set in vain.
void RunOutOfTime() {
	PotatoManager::Instance()->waveLeftTime = 0;
	SurviveStageManager::Instance()->StageTime = 1e6f;
	if (auto* clock = World::Current()->Find<CleansweepingTitlePanel>()) clock->ED_OnTimeOver(false);
}
void Win() { GameManager::Instance()->ChangeGameState(GameState::Success); }
void GoOnToTheNextChapter() {
	Win();
	World::Current()->Find<SuccessPanel>()->OnNextClick();
}
// With no parts left to load, the last kill ends the stage instead of opening the way to the next
// room.
void WinTheStage() {
	StageControl::Instance()->LevelParts.clear();
	KillTheLast();
}

/// The keys of all that was saved since, but for the stamps of the clock.
std::string BookedSince(const std::string& before) {
	Json store = Json::parse(GamePlayerPrefs::ToJson()), old = Json::parse(before);
	// These change with the clock alone and would make each comparison fail.
	for (const char* stamp : {"GamePlayTime", "LAST_PLAY_TIME", "LatestTime", "LastMakeShitTime"}) store.erase(stamp);
	std::string keys;
	for (auto& [key, value] : store.items())
		if (old[key] != value) keys += key + " ";
	return keys;
}

/// In the middle of a play, in which nobody waits for an answer.
void Begin(Started& game, std::string_view scene) {
	game.Play(3);
	if (scene != SCENE_MAINBASE && scene != SCENE_MERGESCENE) GameManager::Instance()->ChangeGameState(GameState::Playing);
	game.Play(0.5f);
	// An open panel could hold the game in a pause, and the assertion below would stop there.
	for (ModalPanel* panel : game.world.FindAll<ModalPanel>()) panel->Drop();
	ASSERT_FALSE(GameManager::IsGamePause());
}

enum class WayOut { Title, Home };

void Leave(Started& game, WayOut way) {
	// The main base lets the player go without a question; elsewhere one frame is needed for the
	// question to appear before OK can be clicked.
	bool asks = game.world.ActiveScene() != SCENE_MAINBASE;
	way == WayOut::Title ? OptionPanel::AskForTitle() : OptionPanel::AskForMainBase();
	if (asks) game.world.Frame(1 / 60.0f), game.Click("Buttons/OK");
	ASSERT_TRUE(LoadingScene::Loading());
}

/// From the OK on nothing is booked, and the loading screen goes.
void ExpectLeft(Started& game, WayOut way) {
	// Taken right after the OK, so all that is booked from here on shows up as a difference.
	std::string scene = game.world.ActiveScene(), kept = GamePlayerPrefs::ToJson();
	double now = game.world.time.now;
	GameState state = GameManager::State();
	// Up to 100 frames, about 1.7 s, while the old scene is still there. Game time must stand
	// still throughout, though the frames go on.
	for (int frame = 0; frame < 100 && game.world.ActiveScene() == scene; frame++) game.world.Frame(1 / 60.0f);
	EXPECT_EQ(game.world.time.now, now);
	EXPECT_EQ(BookedSince(kept), "");
	EXPECT_EQ(GameManager::State(), state);
	EXPECT_TRUE(game.Reaches(way == WayOut::Title ? SCENE_Title : SCENE_MAINBASE));
	EXPECT_EQ(GameManager::Instance()->PauseCount(), 0);
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}
} // namespace

TEST(Leaving, NothingThatWouldHaveComeNextIsBooked) {
	struct Case {
		const char* scene;
		std::vector<Deed> next;
	};
	for (const Case& c : {Case{SCENE_ENDLESS, {Fall, KillTheLast, TakeADoor, ModeCalls::BossCardTaken}},
	         {SCENE_MAINSTAGE_NEWSCENE, {Fall, KillTheLast, TakeThePortal}}, {SCENE_MAINSTAGE, {Fall, Win}},
	         {SCENE_POTATO, {Fall, RunOutOfTime}}, {SCENE_CRAZY_STAGE, {Fall, KillTheLast}},
	         {SCENE_CRAZY_STAGE_OUT, {Fall, KillTheLast}}, {SCENE_CRAZY_STAGE_SIMULATE, {Fall}},
	         {SCENE_RACE, {CrossTheFinishLine}}, {SCENE_SURVIVESTAGE, {Fall, RunOutOfTime}}, {SCENE_CLEARRUBBISH, {RunOutOfTime}},
	         {SCENE_PUSHRUBBISH, {RunOutOfTime}}, {SCENE_MAINBASE, {}}, {SCENE_MERGESCENE, {}}})
		for (WayOut way : {WayOut::Title, WayOut::Home}) {
			// Home can't be left for home, and the potato field is tried with the title only. The
			// names are compared as std::string, since == on two char pointers would compare
			// addresses.
			if (way == WayOut::Home && (c.scene == std::string(SCENE_MAINBASE) || c.scene == std::string(SCENE_POTATO))) continue;
			SCOPED_TRACE(c.scene + std::string(way == WayOut::Title ? " to the title" : " home"));
			TempFolder saves;
			Started game(saves, c.scene);
			Begin(game, c.scene);
			Leave(game, way);
			SceneObject* common = game.world.FindObject("Common");
			// An event for each of 39 frames, taking turns: with four deeds, frame 1 gets the
			// second, frame 4 the first. The check for an empty list also keeps the remainder from
			// dividing by zero.
			for (int frame = 1; frame < 40 && !c.next.empty(); frame++) {
				game.world.After(common, float(frame) / 60, c.next[size_t(frame) % c.next.size()]);
				game.world.After(common, float(frame) / 60, Win).Real(); // some wait for real seconds
			}
			ExpectLeft(game, way);
		}
}

TEST(Leaving, NothingThatIsUnderWayFollowsHim) {
	struct Case {
		const char* scene;
		Deed begins;
		float leavesAfter; // real s, just before it would come to its end
	};
	for (const Case& c : {Case{SCENE_ENDLESS, TakeADoor, 0.15f}, {SCENE_MAINSTAGE_NEWSCENE, TakeThePortal, 0.15f},
	         {SCENE_MAINSTAGE_NEWSCENE, WinTheStage, 3.4f}, {SCENE_CRAZY_STAGE_OUT, KillTheLast, 1.4f},
	         {SCENE_RACE, CrossTheFinishLine, 2.9f}, {SCENE_MAINSTAGE, GoOnToTheNextChapter, 2.4f},
	         {SCENE_MAINSTAGE, GoOnToTheNextChapter, 1}}) {
		SCOPED_TRACE(std::string(c.scene) + " after " + std::to_string(c.leavesAfter));
		TempFolder saves;
		Started game(saves, c.scene);
		Begin(game, c.scene);
		c.begins();
		game.Play(c.leavesAfter);
		Leave(game, WayOut::Title);
		ExpectLeft(game, WayOut::Title);
		// Time runs again on the title; what was left over from the old scene would now load the
		// next one.
		game.Play(3);
		EXPECT_EQ(game.world.ActiveScene(), SCENE_Title);
	}
}
