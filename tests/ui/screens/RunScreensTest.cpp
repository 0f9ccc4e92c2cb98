/*
 * Lays out, as rows of data, the screens of runs, stages, chapters, waves, the city and the side
 * games, for the suite Screens to open and leave. A row holds a scene, an Opening that brings its
 * screen up there, the widget that tells it is up, and the steps that leave it by touch, keys and
 * pad. Openings are put together with the table but run only when a test hands them a started
 * game. What alters saves or resources goes ahead of the step that shows the panel.
 */
#include "game/actors/companions/HostageBase.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/rules/StageControl.h"
#include "game/flow/stage/MainStageData.h"
#include "game/flow/stage/MainStageNewManager.h"
#include "game/flow/stage/MainStagePanels.h"
#include "game/modes/cleanup/CleanPanels.h"
#include "game/modes/rules/PotatoStageControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/panels/PausePanel.h"
#include "tests/play/Autopilot.h"
#include "tests/play/Racer.h"
#include "tests/ui/screens/Screens.h"

using namespace GameConstant;

namespace {
using Opening = std::function<void(Started&)>;

// Runs the openings in the order given and plays 0.6 s after each, the last too. Nested sequences
// add up: one around Pausing waits another 0.6 s after it.
template <class... Openings>
Opening OneByOne(Openings... openings) {
	// Captured by copy, since the function is run long after the arguments are gone.
	return [=](Started& game) { ((openings(game), game.Play(0.6f)), ...); };
}
Opening Clicking(const char* widget) {
	return [=](Started& game) { game.Click(widget); };
}
Opening Waiting(float seconds) {
	return [=](Started& game) { game.Play(seconds); };
}
Opening Showing(const char* panel) {
	return [=](Started& game) {
		// The name is a path below the top canvas: "Stages/Choice" finds
		// "Common/CanvasTop/Stages/Choice". No click leads there, so what the panel needs must be
		// in place before.
		game.world.FindObject(std::string("Common/CanvasTop/") + panel)->GetComponent<ModalPanel>()->Show();
	};
}
// Takes the getter and not the shop, because no game runs yet when the table is built.
template <class Shop>
Opening Shopping(Shop* (*shop)()) {
	return [=](Started&) {
		GameData::Instance()->AddTempRes(ResType::Gold, 900);
		GameData::Instance()->AddTempRes(ResType::Hammer, 6);
		shop()->Show();
	};
}

/// The rocket has landed, and cards that were dealt are taken.
void Arrive(Started& game) {
	game.Play(3);
	// Looks for the panel anew each time, as one deal may follow another.
	while (auto* cards = game.world.Find<CardChoosePanel>()) {
		cards->Cards().front()->GetComponent<Button>()->Click();
		game.Play(1);
	}
}
// Fights for 8 s by the world's real clock, and longer if the game is paused just then, so that
// the steps of a case begin in a running fight. The zero push at the end lets go of the pilot's
// last direction.
void FightAWhile(Started& game) {
	Autopilot pilot(game.world);
	double end = game.world.time.realNow + 8;
	EXPECT_EQ(pilot.PlayUntil([&] { return game.world.time.realNow > end && !GameManager::IsGamePause(); }), "");
	pilot.Push({0, 0, 0});
}
// Forces an end instead of playing to it. From the change of state 0.6 + 4 + 0.6 = 5.2 s pass,
// which is when ChapterCountdown looks; ChapterLost adds 0.6 + 7 + 0.6 s to the same ending and
// finds the summary after 13.4 s.
Opening Ending(GameState state) {
	return OneByOne(Arrive, [=](Started&) { GameManager::Instance()->ChangeGameState(state); }, Waiting(4));
}
// With room in the party the rescue brings up WeaponShop, whose card TakeAPartner clicks; with
// none left it brings up SlimeFullPanel.
void FreeASlime(Started& game) {
	game.world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageBase>()->Rescue();
	game.Play(2);
}
void TakeAPartner(Started& game) {
	FreeASlime(game);
	game.Click("Cards/Card");
}
void FillTheParty(Started& game) {
	// Goes on until a rescue no longer brings up WeaponShop, so one slime more is freed than
	// taken. The pause within OneByOne lets the shop close before the next rescue; otherwise the
	// old one could be taken for a new one.
	for (FreeASlime(game); game.world.Find<WeaponShop>(); FreeASlime(game)) OneByOne(Clicking("Cards/Card"))(game);
}
Opening Entering(EndlessPartType kind) {
	return OneByOne(Arrive, [=](Started&) { EndlessManager::Instance()->LoadNextPart(kind); }, Waiting(2));
}
Opening Choosing(const char* tab) {
	// Turns the toggle on without a click. The tab must be there to be found, so the step that
	// shows its panel goes first.
	return [=](Started& game) { game.world.Get<UiSystem>().FindWidget(tab)->GetComponent<Toggle>()->SetOn(true); };
}
void EnterACleanUp(Started& game) {
	// The names are replaced before the next part is loaded. That a clean-up really came is proved
	// by its title panel, for which the pilot plays on.
	StageControl::Instance()->LevelParts.front().levelPartNames = {"4_CleanUp"};
	MainStageNewManager::Instance()->LoadNextPart();
	Autopilot pilot(game.world);
	EXPECT_EQ(pilot.PlayUntil([&] { return game.world.Find<CleansweepingTitlePanel>(); }), "");
	pilot.Push({0, 0, 0});
}
void EarnWaveRewards(Started&) {
	// WavesPaid ends with these on the list, 20 of each, and WavesOver without them.
	for (ResType type : {ResType::Diamond, ResType::Card, ResType::Sugar})
		PotatoStageControl::Instance()->GotResList.push_back({type, 20});
}
void SeeThroughTwoCards(Started&) {
	// Both levels are in before ConsumeItemShop opens. Fortune then takes one card while opening
	// and a second as its first step, and the shop has to stay open in between.
	for (int level = 0; level < 2; level++) GeneDataControl::UpgradeGene(GeneType::FortuneTime);
}
void WinARun(Started&) { EndlessGameData::Instance().AddRun(true, 5, 50); }
void BringAllHome(Started&) {
	using enum GameConstant::ResType;
	for (auto type : {Coin, Diamond, Card, Screw, Sugar, Key, Drug, Token}) GameData::Instance()->AddResourceByType(type, 1234);
}
void LoseTheCity(Started&) { GameData::Instance()->CityBroken(); }
void WinAllStages(Started&) {
	GamePlayerPrefs::SetInt(StageControl::LEVEL_STR, 7);
	// Stage 1 is saved twice: here as a hard stage, unlocked but not marked clear, and in the loop
	// without the hard flag, as both. HardStageCard shows the first of them.
	MainStageNewData::Instance().SaveStageData({.stageNo = 1, .isHard = true, .isUnlock = true});
	for (int no = 1; no <= 7; no++)
		MainStageNewData::Instance().SaveStageData({.stageNo = no, .isUnlock = true, .isClear = true});
}
// Saves progress in part 2 of hard stage 2 before the stage scene loads. StageCleanUp is listed
// under that very scene, because without a widget a case counts as shown by its scene's name;
// HardStageWon has a widget and may start from Mainbase.
void ResumeAHardStage(Started& game) {
	WinAllStages(game);
	auto saved = MainStageProgressData::LoadData();
	saved.haveData = true, saved.StageNo = 2, saved.PartNo = 2, saved.isHard = true, saved.currentHp = 50;
	saved.SaveData();
	LoadingScene::GotoScene(SCENE_MAINSTAGE_NEWSCENE, SCENE_LOADINGSCENE);
	EXPECT_TRUE(game.Reaches(SCENE_MAINSTAGE_NEWSCENE));
}

/// A panel that only a choice ends: the one in focus will do.
ScreenCase Choice(const char* name, const char* scene, Opening open, const char* widget, const char* button) {
	// Enter and South press whatever has the focus. As the first key isn't Escape, a case with a
	// widget is also checked for letting the pause open over it.
	return {name, scene, open, widget, {button}, {"Enter"}, {"South"}};
}
/// A fight with the pause panel of a run, which begins on what the run holds.
ScreenCase RunFight(const char* name, const char* scene, Opening open) {
	// Four taps match nine presses: Escape for Pause, two rights and Enter for Tabs/Option, two
	// ups and Enter for Options/Home, right and Enter for OK. The pad goes the same way, press for
	// press. With no widget, the pause and its question lying over the scene don't count as
	// leaving it.
	return {name, scene, open, nullptr, {"CanvasUI/Pause", "Tabs/Option", "Options/Home", "Buttons/OK"},
	    {"Escape", "RightArrow", "RightArrow", "Enter", "UpArrow", "UpArrow", "Enter", "RightArrow", "Enter"},
	    {"Start", "DpadRight", "DpadRight", "South", "DpadUp", "DpadUp", "South", "DpadRight", "South"}};
}
ScreenCase SideFight(const char* name, const char* scene, Opening open) {
	// No tab has to be turned here, so one tap and its three presses fall away: 9 - 3 = 6.
	return {name, scene, open, nullptr, {"CanvasUI/Pause", "Options/Home", "Buttons/OK"},
	    {"Escape", "UpArrow", "UpArrow", "Enter", "RightArrow", "Enter"},
	    {"Start", "DpadUp", "DpadUp", "South", "DpadRight", "South"}};
}
ScreenCase Chests(const char* name, const char* scene) {
	// The Home button is widget and tap in one, so the screen counts as left once that button
	// can't be found.
	return Choice(name, scene, Ending(GameState::Success), "Window/Buttons/Home", "Window/Buttons/Home");
}

// Stands above RunScreens because both are filled at start-up in the order they are written, and
// the table copies this one.
const Opening Pausing = OneByOne(Arrive, Clicking("CanvasUI/Pause"));

} // namespace

// A row gives name, scene, opening, widget, taps, keys and pad buttons. Only the last step may
// make the screen go. Rows that leave out keys and buttons take the defaults of ScreenCase;
// DifficultyEditor writes them out to reach the flag behind them. Names must be unique, since
// tests and pictures are called by them, and ItemShop and CityTable are also looked up by name in
// Screens.cpp.
const std::vector<ScreenCase> RunScreens{
    Choice("Title", "Title", Waiting(0), nullptr, "Start"),
    {"Lesson", "LearningScene", Waiting(2), nullptr, {"CanvasUI/Pause", "Options/Title", "Buttons/OK"},
        {"Escape", "UpArrow", "UpArrow", "Enter", "RightArrow", "Enter"},
        {"Start", "DpadUp", "DpadUp", "South", "DpadRight", "South"}},
    {"LessonPause", "LearningScene", Pausing, "PausePanel", {"Bar/Continue"}},

    RunFight("Run", "Endless", FightAWhile),
    RunFight("Boss", "Endless", OneByOne(Entering(EndlessPartType::Boss), FightAWhile)),
    RunFight("Rest", "Endless",
        OneByOne([](Started&) { GameData::Instance()->FinishGameProcess(Process_FinishFirstLevelPart); },
            Entering(EndlessPartType::Rest))),
    {"Pause", "Endless", Pausing, "PausePanel", {"Bar/Continue"}},
    {"PauseWithThings", "Endless",
        OneByOne(Arrive, TakeAPartner, Shopping(RelicShop::GetRelicShop), Waiting(1), Clicking("Cards/Card"), Pausing),
        "PausePanel", {"Window/Close"}},
    {"PauseOptions", "Endless", OneByOne(Pausing, Choosing("Tabs/Option")), "PausePanel", {"Bar/Continue"}},
    {"Question", "Endless", OneByOne(Arrive, [](Started&) { OptionPanel::AskForMainBase(); }), "Buttons/No", {"Buttons/No"}},
    {"Elements", "Endless", OneByOne(Pausing, Clicking("Window/Debuffs")), "Tabs/Effects", {"Window/Close"}},
    {"Reactions", "Endless", OneByOne(Pausing, Clicking("Window/Debuffs"), Choosing("Tabs/Reactions")), "Tabs/Effects",
        {"Window/Close"}},
    {"ItemShop", "Endless", OneByOne(Arrive, Shopping(ItemShop::GetItemShop)), "ItemShop", {"Bar/Leave"}},
    {"Belongings", "Endless", OneByOne(Arrive, TakeAPartner, Shopping(ItemShop::GetItemShop), Clicking("Bar/Detail")),
        "DetailPanel", {"Bar/Back"}},
    {"Things", "Endless", OneByOne(Arrive, TakeAPartner, Clicking("CanvasUI/Things")), "DetailPanel", {"Bar/Back"}},
    {"RunFinished", "Endless", FightAWhile, nullptr, {"CanvasUI/Things", "Bar/Home", "Buttons/OK", "Bar/Home"},
        {"B", "RightArrow", "Enter", "RightArrow", "Enter", "Enter"},
        {"Select", "DpadRight", "South", "DpadRight", "South", "South"}},
    Choice("RelicShop", "Endless", OneByOne(Arrive, Shopping(RelicShop::GetRelicShop)), "RelicShop", "Bar/Leave"),
    Choice("EliteShop", "Endless", OneByOne(Arrive, Shopping(EliteShop::GetEliteShop)), "EliteShop", "Cards/Card"),
    {"Fortune", "Endless",
        OneByOne(Arrive, SeeThroughTwoCards, Shopping(ConsumeItemShop::GetItemShop), Waiting(1), Clicking("Cards/Card")),
        "ConsumeItemShop", {"Common/CanvasTop/ConsumeItemShop/Window/Cards/Card", "Bar/Leave"}, {"Enter", "Enter"},
        {"South", "South"}},
    Choice("WeaponShop", "Endless", OneByOne(Arrive, FreeASlime), "WeaponShop", "Cards/Card"),
    {"Smithy", "Endless", OneByOne(Arrive, TakeAPartner, Shopping(Smithy::GetSmithy)), "Smithy", {"Bar/Leave"}},
    Choice("PartyFull", "Endless", OneByOne(Arrive, FillTheParty), "SlimeFullPanel", "Bar/Get"),
    {"PartyChange", "Endless", OneByOne(Arrive, FillTheParty, Clicking("Bar/Change")), "SlimeFullChangePanel", {"Window/Close"}},
    Choice("Revival", "MainStageNewScene", OneByOne(Arrive, Showing("Fail")), "Bar/GiveUp", "Bar/GiveUp"),
    Choice("RunWon", "Endless", OneByOne(BringAllHome, Ending(GameState::Success)), "Result", "Bar/Home"),
    Choice("RunLost", "Endless", Ending(GameState::Fail), "Result", "Bar/Home"),
    {"Towers", "Mainbase", Showing("Towers"), "Towers", {"Window/Close"}},
    {"Difficulty", "Mainbase", OneByOne(WinARun, Showing("Difficulty")), "Difficulty", {"Window/Close"}},
    {"DifficultyEditor", "Mainbase", OneByOne(WinARun, Showing("DifficultyEditor")), "DifficultyEditor", {"Window/Close"},
        {"Escape"}, {"East"}, true},

    {"StageCard", "Mainbase", Showing("Stages/Choice"), "Choice", {"Window/Close"}},
    {"HardNotice", "Mainbase", Showing("Stages/HardNotice"), "HardNotice", {"Window/Ok"}},
    {"HardStageCard", "Mainbase",
        OneByOne(WinAllStages, Showing("Stages/Choice"),
            [](Started& game) {
	            // Needs the card open and hard stage 1 unlocked, which the two openings before it
	            // see to.
	            game.world.Find<MainStagePanel>()->SetStageInfo(1, true);
	            // The notice may come up over the card, whose Window/Close is the step to be
	            // tested.
	            if (auto* notice = game.world.Find<HardCorePanel>()) notice->Close();
            }),
        "Choice", {"Window/Close"}},
    {"SavedStage", "Mainbase", Showing("Stages/Saved"), "Saved", {"Window/Close"}},
    RunFight("Stage", "MainStageNewScene", FightAWhile),
    {"StageFinished", "MainStageNewScene", FightAWhile, nullptr, {"CanvasUI/Things", "Bar/Home", "Buttons/OK", "Ways/Get"},
        {"B", "RightArrow", "Enter", "RightArrow", "Enter", "Enter"},
        {"Select", "DpadRight", "South", "DpadRight", "South", "South"}},
    RunFight("StageCleanUp", "MainStageNewScene", OneByOne(ResumeAHardStage, Arrive, EnterACleanUp)),
    Choice("StageWon", "MainStageNewScene", Ending(GameState::Success), "Result", "Window/Ways/Get"),
    Choice("StageLost", "MainStageNewScene", Ending(GameState::Fail), "Result", "Window/Ways/Get"),
    Choice("HardStageWon", "Mainbase", OneByOne(ResumeAHardStage, Ending(GameState::Success)), "Result", "Window/Ways/Get"),
    Choice("HardStageLost", "Mainbase", OneByOne(ResumeAHardStage, Ending(GameState::Fail)), "Result", "Window/Ways/Get"),

    SideFight("Chapter", "MainStage", FightAWhile),
    Choice("ChapterWon", "MainStage", Ending(GameState::Success), "Ways", "Ways/Home"),
    Choice("ChapterCountdown", "MainStage", Ending(GameState::Fail), "Count/Hurry", "Count/Hurry"),
    Choice("ChapterLost", "MainStage", OneByOne(Ending(GameState::Fail), Waiting(7)), "Summary/Home", "Summary/Home"),
    Choice("NewBuilding", "MainStage",
        OneByOne(Arrive, [](Started&) { GetBuilderPanel::ShowNewBuilder(GameType::SurviveStage, {}); }), "Window/OK",
        "Window/OK"),

    {"Waves", "Potato", FightAWhile, nullptr, {"CanvasUI/Pause", "Tabs/Option", "Options/Home", "Buttons/OK", "Bar/Home"},
        {"Escape", "RightArrow", "RightArrow", "Enter", "UpArrow", "UpArrow", "Enter", "RightArrow", "Enter", "Enter"},
        {"Start", "DpadRight", "DpadRight", "South", "DpadUp", "DpadUp", "South", "DpadRight", "South", "South"}},
    {"WaveShop", "Potato", OneByOne(Arrive, Shopping(ItemShop::GetItemShop)), "ItemShop", {"Bar/Leave"}},
    Choice("WavesPaid", "Potato", OneByOne(Arrive, EarnWaveRewards, Ending(GameState::Fail)), "Result", "Bar/Home"),
    Choice("WavesOver", "Potato", Ending(GameState::Fail), "Result", "Bar/Home"),

    {"CityTable", "Mainbase", Showing("City/Table"), "Table", {"Window/Close"}},
    {"DrillEntry", "Mainbase", Showing("City/Main"), "City/Main", {"Window/Close"}},
    {"OutskirtsEntry", "Mainbase", OneByOne(Showing("City/Table"), Clicking("Playing/Defend")), "City/Main", {"Bar/Later"}},
    {"BrokenCity", "Mainbase", OneByOne(LoseTheCity, Showing("City/Table")), "Table", {"Window/Close"}},
    {"Rebuild", "Mainbase", OneByOne(LoseTheCity, Showing("City/Rebuild")), "City/Rebuild", {"Window/Close"}},
    Choice("Cards", "CrazyStage",
        OneByOne(Arrive, [](Started&) { CardChoosePanel::GetCardChoosePanel()->Show(CrazyStageSO::CardType::All); }),
        "CardChoosePanel", "Cards/Card"),
    SideFight("City", "CrazyStage", FightAWhile),
    SideFight("Outskirts", "CrazyStageOut", FightAWhile),
    SideFight("Drill", "CrazyStageSimulate", FightAWhile),
    Choice("CityWon", "CrazyStage", Ending(GameState::Success), "Result", "Bar/Home"),
    {"CityLost", "CrazyStage", Ending(GameState::Fail), "Bar/Quit", {"Bar/Quit"}, {"LeftArrow", "Enter"}, {"DpadLeft", "South"}},
    Choice("DrillOver", "CrazyStageSimulate", OneByOne(FightAWhile, Ending(GameState::Fail)), "Result", "Bar/Home"),

    SideFight("Race", "Race", Waiting(2)),
    SideFight("Survive", "SurviveStage", FightAWhile),
    SideFight("Hole", "ClearRubbish", Waiting(2)),
    SideFight("Robot", "PushRubbish", Waiting(2)),
    Choice("RaceWithChests", "Race",
        OneByOne([](Started& game) { EXPECT_EQ(Racer(game.world, DeviceKind::Keyboard).Drive(), ""); }, Waiting(4)),
        "Buttons/Home", "Buttons/Home"),
    Chests("RaceOver", "Race"),
    Chests("SurviveOver", "SurviveStage"),
    Chests("HoleOver", "ClearRubbish"),
    Chests("RobotOver", "PushRubbish"),
};

// Each row goes through the touch, key and pad tests, so one more row makes three more tests.
INSTANTIATE_TEST_SUITE_P(Run, Screens, testing::ValuesIn(RunScreens), NameOfScreen);
