/*
 * Plays races and an arena to their end and compares what the chest bar pays with what the player
 * owns. The first case sets the score by hand and looks only at the payment, at impatient clicks
 * and at the way home. The second walks the whole round from the main base through both buildings,
 * with helpers that drive, fight and claim.
 */
#include "game/modes/ChestBarPanel.h"

#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/modes/race/RaceStage.h"
#include "game/modes/survive/SurviveStageManager.h"
#include "tests/Started.h"
#include "tests/play/ChestClaim.h"
#include "tests/play/Racer.h"
#include "tests/play/Survivor.h"
#include "tests/play/Villager.h"

using GameConstant::ResType;

static int OwnedOf(ResType type) { return GameData::Instance()->GetResourceByType(type); }

TEST(ChestBarPanel, PaysTheChestsThatTheScoreReachedOnceBeforeItOpens) {
	struct Case {
		float share;
		// The sums add up: 4, then 4 + 5 = 9, then 17, and 30 with the last chest. A score of
		// three times the maximum still pays 30.
		int sugar; // the first race's chests hold 4, 5, 8 and 13
	};
	for (Case c : {Case{0, 0}, {0.24f, 0}, {0.25f, 4}, {0.5f, 9}, {0.99f, 17}, {1, 30}, {3, 30}}) {
		SCOPED_TRACE(c.share);
		// New saves for each case, so that each race is the first one, with the same chests.
		TempFolder saves;
		Started game(saves, "Race");
		game.Play(0.5f);
		RaceStageManager& race = *RaceStageManager::Instance();
		race.StageScore = int(c.share * float(race.StageMaxScore));
		int before = OwnedOf(ResType::Sugar);
		GameManager::Instance()->ChangeGameState(GameState::Success);
		ChestBarPanel& panel = *game.world.Find<ChestBarPanel>();
		// No frame has run since the state changed, so the payment can't depend on the panel's
		// animation or on a click.
		EXPECT_EQ(OwnedOf(ResType::Sugar), before + c.sugar);
		game.Play(1.9f);
		panel.OnHomeClick();
		game.Play(1.4f);
		EXPECT_TRUE(panel.CheckCanClose()) << "the bar was still to fill";
		EXPECT_EQ(panel.Reward(), c.sugar);
		// The second click must neither raise the level again nor pay again.
		for (int click = 0; click < 2; click++) panel.OnHomeClick();
		EXPECT_EQ(race.GetCurrentStageLevel(), 2);
		ASSERT_TRUE(game.Reaches("Mainbase"));
		EXPECT_EQ(OwnedOf(ResType::Sugar), before + c.sugar);
		EXPECT_EQ(game.world.errors, std::vector<std::string>());
	}
}

TEST(ChestBarPanel, RaceAndArenaLeadFromTheirBuildingsHomeAgainWithTheirRewards) {
	TempFolder saves;
	Started game(saves);
	ASSERT_TRUE(game.Reaches("Title"));
	GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
	// Unlocked before the main base loads, so that both buildings stand there when the villager
	// looks for them.
	for (auto building : {BuilderItemType::BuildingRacing, BuilderItemType::BuildingSurvive})
		BuilderGameData::Instance().Unlock(building);
	LoadingScene::GotoScene("Mainbase", "LoadingScene");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	Autopilot pilot(game.world);
	Villager villager(game.world, pilot);

	int sugar = OwnedOf(ResType::Sugar);
	ASSERT_EQ(villager.Enter("Racing"), "");
	ASSERT_EQ(Racer(game.world, DeviceKind::Touchscreen).Drive(), "");
	ASSERT_EQ(ClaimChests(game.world, pilot, true), "");
	// All four chests hold 30, and claiming with true pays them twice.
	EXPECT_EQ(OwnedOf(ResType::Sugar), sugar + 2 * 30);
	EXPECT_EQ(GamePlayerPrefs::GetInt("Finish_Race"), 1);

	ASSERT_EQ(villager.Enter("Survive"), "");
	int keys = OwnedOf(ResType::Key);
	ASSERT_EQ(FightForPoints(game.world, pilot), "");
	int score = SurviveStageManager::Instance()->TotalScore;
	game.Play(4.5f);
	// Read before the claim, which leads home and away from this panel.
	int won = game.world.Find<ChestBarPanel>()->Reward();
	ASSERT_EQ(ClaimChests(game.world, pilot), "");
	EXPECT_GT(won, 0);
	EXPECT_EQ(OwnedOf(ResType::Key), keys + won);
	EXPECT_EQ(SurviveStageManager::Instance()->GetTodayBestScore(), score);
	EXPECT_EQ(GamePlayerPrefs::GetInt("SurviveStage1"), 1);
	EXPECT_EQ(GamePlayerPrefs::GetInt("Finish_SurviveStage"), 1);
	EXPECT_EQ(GameData::CurrentGameType(), GameConstant::GameType::None);
}
