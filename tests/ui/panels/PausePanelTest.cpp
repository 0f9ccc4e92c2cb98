/*
 * Starts whole scenes with a fresh folder for saves and works the pause panel as a player would,
 * by clicks and keys. The tests cover what the panel describes, the ways it leads out of a mode,
 * and how it gets on with shops, lost battles and a sleeping machine. Each waits until its scene
 * is reached and plays some seconds before it acts. Where a test leaves the scene, it also checks
 * that no pause is left over and that the world noted no errors.
 */
#include "engine/input/Input.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/VTUtils.h"
#include "game/data/SettingData.h"
#include "game/enemies/EnemyContainer.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "tests/Started.h"

TEST(PausePanel, DescribesTheSlimeOrTheItemThatIsChosen) {
	TempFolder saves;
	Started game(saves, "Endless");
	ASSERT_TRUE(game.Reaches("Endless"));
	game.Play(3);
	const ItemDataSO& item = *ItemDataControl::Instance()->itemDataList.front();
	TheRun().AddItem(&item);
	game.Click("CanvasUI/Pause");
	game.Play(0.6f);
	// Back to the slime at the end, so that the item's description is shown to go away again.
	for (bool isItem : {false, true, false}) {
		game.Click(isItem ? "Items/View/Content/Item" : "Details/Hero");
		game.Play(0.1f);
		EXPECT_EQ(game.Shows(item.GetItemName()), isItem);
		EXPECT_EQ(game.Shows("Critical damage"), !isItem);
		// The name is fetched anew in each language, so an open description has to follow the
		// change. English comes last, because the next round looks for an English text.
		for (SystemLanguage language : {SystemLanguage::ChineseSimplified, SystemLanguage::English}) {
			SettingData::Instance()->Language = int(language);
			SettingData::Instance()->SetLanguage();
			EXPECT_EQ(game.Shows(item.GetItemName()), isItem);
		}
	}
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}

namespace {
/// By the key, for the panel lies below one that has the player to itself.
void PauseAndChoose(Started& game, const char* wayOut) {
	auto& input = game.world.Get<Input>();
	input.PressKey("Escape"), game.Play(0.1f), input.ReleaseKey("Escape"), game.Play(0.5f);
	auto& ui = game.world.Get<UiSystem>();
	// Not each layout has this tab; where it exists, the ways out can be clicked after it is
	// turned on.
	if (SceneObject* tab = ui.FindWidget("Tabs/Option")) tab->GetComponent<Toggle>()->SetOn(true);
	game.Play(0.1f), game.Click(wayOut), game.Play(0.5f);
	// Some ways out ask first and others leave at once, so the answer is given just when there is
	// a question.
	if (ui.FindWidget("Buttons/OK")) game.Click("Buttons/OK");
}
} // namespace

TEST(PausePanel, LeadsOutOfEveryModeOverAChoice) {
	struct Case {
		const char *scene, *wayOut, *leadsTo;
	};
	for (auto [scene, wayOut, leadsTo] : {Case{"Endless", "Options/Home", "Mainbase"}, {"Endless", "Options/Title", "Title"},
	         {"MainStageNewScene", "Options/Home", "Mainbase"}, {"MainStage", "Options/Home", "Mainbase"},
	         {"CrazyStage", "Options/Home", "Mainbase"}, {"Potato", "Options/Title", "Title"}}) {
		SCOPED_TRACE(std::string(scene) + " to " + leadsTo);
		TempFolder saves;
		Started game(saves, scene);
		ASSERT_TRUE(game.Reaches(scene));
		game.Play(3);
		// Two shops are handed over in turn, so the pause has to work above an open choice. Any
		// pause they hold must be gone by the time the next scene is reached, or the count below
		// is not 0.
		ModalPanel::InTurn([] { EliteShop::GetEliteShop()->Show(); });
		ModalPanel::InTurn([] { RelicShop::GetRelicShop()->Show(); });
		game.Play(0.5f);
		PauseAndChoose(game, wayOut);
		ASSERT_TRUE(game.Reaches(leadsTo));
		EXPECT_EQ(GameManager::Instance()->PauseCount(), 0);
		EXPECT_EQ(game.world.errors, std::vector<std::string>());
	}
}

TEST(PausePanel, OverALostBattleTellsWhatItCostsAndLeavesTheWayHomeToTheResult) {
	for (auto [scene, question] : {std::pair("CrazyStage", "The city will break"),
	         {"CrazyStageOut", "The city will lose a heart"}, {"CrazyStageSimulate", "Everything is saved"},
	         {"SurviveStage", "Everything is saved"}, {"MainStage", "Everything is saved"}}) {
		SCOPED_TRACE(scene);
		TempFolder saves;
		Started game(saves, scene);
		ASSERT_TRUE(game.Reaches(scene));
		game.Play(3);
		// The battle goes through Playing before it fails, and the five seconds after it give the
		// defeat time to take its course.
		for (GameState state : {GameState::Playing, GameState::Fail}) GameManager::Instance()->ChangeGameState(state);
		game.Play(5);
		game.Click("CanvasUI/Pause");
		game.Play(0.5f);
		// Over a lost battle the way home is not offered here, so the question is reached by the
		// way to the title.
		EXPECT_FALSE(game.world.Get<UiSystem>().FindWidget("Options/Home"));
		game.Click("Options/Title");
		game.Play(0.5f);
		EXPECT_TRUE(game.Shows(question));
	}
}

TEST(DetailPanel, ASecondTapOnItsWayBackBuysNothingInTheShopBelow) {
	TempFolder saves;
	Started game(saves, "Endless");
	ASSERT_TRUE(game.Reaches("Endless"));
	game.Play(3);
	ItemShop::GetItemShop()->Show();
	game.Play(1);
	game.Click("Bar/Detail");
	game.Play(1);
	game.Click("Bar/Back");
	game.Play(0.2f);
	auto& ui = game.world.Get<UiSystem>();
	// 0.2 s after Back the shop's own button cannot be hit yet, so a second tap at the same spot
	// does nothing; at 0.7 s it can.
	EXPECT_FALSE(ui.ScreenPointOf(ui.FindWidget("Bar/Leave")));
	game.Play(0.5f);
	EXPECT_TRUE(ui.ScreenPointOf(ui.FindWidget("Bar/Leave")));
}

TEST(PausePanel, HoldsAFightThatTheMachineSleepsThrough) {
	TempFolder saves;
	Started game(saves, "Endless");
	ASSERT_TRUE(game.Reaches("Endless"));
	game.Play(3);
	auto& input = game.world.Get<Input>();
	input.PressKey("W"), game.Play(0.5f), input.ReleaseKey("W"); // begins it
	for (double asleep : {5, 60}) {
		// The real clock jumps while no frame is played, as when a machine sleeps. Five seconds
		// must pass unnoticed, sixty must bring up the pause.
		game.world.time.realNow += asleep;
		game.Play(0.5f);
		EXPECT_EQ(game.Shows("Paused"), asleep > 10);
	}
}

TEST(PausePanel, FinishesARunThatStandsAtAChoiceAndWhoIsFreeComesHome) {
	auto free = [](Started& game) {
		game.world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>()->Rescue();
		game.Play(1);
	};
	auto oneAndAShop = [&](Started& game) {
		free(game);
		ModalPanel::InTurn([] { RelicShop::GetRelicShop()->Show(); });
	};
	auto oneTooMany = [&](Started& game) {
		// Each one freed opens a weapon shop, and a card is picked there. The loop ends with the
		// first who brings no such shop, because there is no room left for him.
		for (free(game); game.world.Find<WeaponShop>(); free(game)) game.Click("Cards/Card"), game.Play(1);
	};
	auto afterTheBoss = [](Started& game) {
		// Makes the stage look finished, with no parts left and the room cleared, before the shop
		// opens.
		StageControl::Instance()->LevelParts.clear();
		EnemyContainer::Instance()->IsClear = true;
		RelicShop::GetRelicShop()->Show();
		game.Play(0.5f);
	};
	struct Case {
		const char* scene;
		std::function<void(Started&)> choose;
		const char *choice, *wayHome;
		size_t comeHome;
	};
	for (const Case& c :
	    {Case{"Potato", oneAndAShop, "WeaponShop", "Bar/Home", 1}, {"Potato", oneTooMany, "SlimeFullPanel", "Bar/Home", 2},
	        {"MainStageNewScene", afterTheBoss, "RelicShop", "Ways/Get", 0}}) {
		SCOPED_TRACE(c.choice);
		TempFolder saves;
		Started game(saves, c.scene);
		ASSERT_TRUE(game.Reaches(c.scene));
		game.Play(3);
		c.choose(game);
		ASSERT_TRUE(game.world.Get<UiSystem>().FindWidget(c.choice));
		PauseAndChoose(game, "Options/Home");
		game.Play(3);
		std::vector<std::string> open;
		// Just the result may remain; a shop still open here, or one that was waiting its turn,
		// would lie over it.
		for (ModalPanel* panel : game.world.FindAll<ModalPanel>()) open.push_back(panel->object->Name());
		EXPECT_EQ(open, std::vector<std::string>{"Result"});
		std::string home = GamePlayerPrefs::GetString("HOSTAGE_LEVEL_INFO", "");
		// The saved text holds one comma for each slime that came home, so counting commas counts
		// them.
		EXPECT_EQ(size_t(std::ranges::count(home, ',')), c.comeHome) << home;
		game.Click(c.wayHome);
		ASSERT_TRUE(game.Reaches("Mainbase"));
		EXPECT_EQ(GameManager::Instance()->PauseCount(), 0);
		EXPECT_EQ(game.world.errors, std::vector<std::string>());
	}
}
