/*
 * Opens the panels in which a player chooses a difficulty, a tower or how a chapter ends, and
 * works them by key, pad, click and tap. ShownPanel puts one panel prefab on a bare stage and
 * waits until it is up; the rocket's test runs the whole game instead, because it has to reach
 * another scene. Checks read both the shown texts and the data behind them. Many steps build on
 * the choices left by the steps before, so their order matters.
 */
#include <gtest/gtest.h>

#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/GameData.h"
#include "game/flow/endless/EndlessManager.h"
#include "game/flow/panels/ChapterPanels.h"
#include "game/flow/panels/EndlessStagePanel.h"
#include "game/flow/panels/PressurePanels.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/flow/stage/MainStageData.h"
#include "game/homebase/PortalStage.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/widgets/DialogPanel.h"
#include "tests/Stage.h"
#include "tests/Started.h"

using namespace GameConstant;

namespace {
/// A stage with one panel, "Panel", that has just come up.
struct ShownPanel : Stage {
	// The prefab starts inactive, so that a ModalPanel comes up through its own Show; a panel
	// without one is just activated. The 0.4 s let it finish opening, and count towards whatever
	// time the panel measures.
	explicit ShownPanel(const std::string& path) : Stage(R"("Panel": {"active": false, "from": "UI/Prefabs/)" + path + "\"}") {
		auto* modal = At("Panel").GetComponent<ModalPanel>();
		modal ? modal->Show() : At("Panel").SetActive(true);
		Play(0.4f);
	}
	void Click(const std::string& path) { Get<Button>("Panel/Window/" + path).Click(); }
	bool Has(const std::string& path) { return At("Panel/Window/" + path).IsActive(); }
};
} // namespace

TEST(PressurePanels, InsurancesCostPointsAndHoldTheirModifiers) {
	for (const char* editor : {"Pressure/PressurePanelDetail", "Pressure/PressurePanel"}) {
		SCOPED_TRACE(editor);
		ShownPanel stage(editor);
		DifficultGameData& chosen = DifficultGameData::Instance();
		// The bar is measured against this value: one point of four fills 0.25, and five points
		// fill it completely rather than 1.25.
		chosen.maxDifficultPoint = 4;
		auto bar = [&] { return stage.Get<Image>("Panel/Window/Points/Bar/Fill").fill; };
		EXPECT_EQ(bar(), 0);
		EXPECT_TRUE(stage.Has("Rewards/Zone1/None"));

		stage.Key("RightArrow");
		EXPECT_FLOAT_EQ(bar(), 0.25f);
		EXPECT_TRUE(stage.Reads("Damage that you take +15%."));
		EXPECT_EQ(stage.Get<Text>("Panel/Window/Rewards/Zone1/Reward/Count").text, "100");
		EXPECT_TRUE(stage.Reads("Beat all bosses at difficulty 4 to open the next rewards."));
		// With 15 reached there is no further reward to announce, so the hint must go. The value
		// then returns to 4, which the bar's checks rely on.
		chosen.maxDifficultPoint = 15;
		stage.Pad("DpadRight");
		EXPECT_FALSE(stage.Reads("Beat all bosses at difficulty 15 to open the next rewards."));
		chosen.maxDifficultPoint = 4;
		// Seven presses have been made by the end of this loop, but the modifier stops at five
		// points.
		for (int i = 0; i < 5; i++) stage.Pad("DpadRight");
		EXPECT_EQ(chosen.totalDifficultPoint, 5) << "its last level";
		EXPECT_EQ(bar(), 1);

		stage.Key("E");
		// The second click finds no points left to pay with and changes nothing.
		for (int i = 0; i < 2; i++) stage.Click("Insurances/View/Content/NoPossessBonus/More");
		EXPECT_EQ(chosen.totalChooseInsurePoint, 1) << "five points pay for one";

		// Q leads back from the insurances to the modifiers. Lowering one there would leave the
		// chosen insurance unpaid, so the total stays at 5 and a message says why.
		stage.Key("Q");
		stage.Key("LeftArrow");
		stage.Play(0.3f);
		EXPECT_EQ(chosen.totalDifficultPoint, 5);
		EXPECT_TRUE(stage.Reads("An insurance still needs these points. Lower it first."));

		stage.Key("R");
		EXPECT_EQ(chosen.totalDifficultPoint + chosen.totalChooseInsurePoint, 0);
		stage.Key("Escape");
		EXPECT_FALSE(GameManager::IsGamePause());
	}
}

TEST(PressurePanels, OnlyWhatChangesSomethingCanBeChosen) {
	ShownPanel stage("Pressure/PressurePanel");
	// Showing the panel again makes it work out which lines are offered and drop choices that no
	// longer hold.
	auto reopen = [&] {
		stage.At("Panel").GetComponent<ModalPanel>()->Close();
		stage.At("Panel").GetComponent<ModalPanel>()->Show();
	};
	const std::string revives = "Modifiers/View/Content/RebornReduce", repeats = "Modifiers/View/Content/ChargeSkillReduce",
	                  secondSkill = "Insurances/View/Content/DoubleChargeSkill", noBodies = "Modifiers/View/Content/NoPossess";
	for (auto& line : {revives, repeats, secondSkill}) EXPECT_FALSE(stage.Has(line)) << line << " needs a gene";

	// The level is set past the panel, without the gene that the line needs. Reopening must drop
	// it, and with its points gone the insurance falls too.
	DifficultDataControl::SetDifficult(DifficultType::RebornReduce, 3); // as an older save may have it
	DifficultDataControl::SetInsure(InsuranceType::TrueDamage, 1);
	reopen();
	EXPECT_EQ(DifficultGameData::Instance().totalDifficultPoint, 0);
	EXPECT_EQ(DifficultDataControl::GetInsureLevel(InsuranceType::TrueDamage), 0) << "nothing pays for it any more";

	for (GeneType gene : {GeneType::Reborn, GeneType::UnlockRelease}) GeneDataControl::UpgradeGene(gene);
	reopen();
	for (auto& line : {revives, repeats, secondSkill}) EXPECT_TRUE(stage.Has(line)) << line;
	// The second click on the revives adds nothing, as the gene gives just one to take away. They
	// bring 2 points and the repeats another 2.
	for (int i = 0; i < 2; i++) stage.Click(revives + "/More"), stage.Click(repeats + "/More");
	DifficultGameData& chosen = DifficultGameData::Instance();
	EXPECT_EQ(chosen.totalDifficultPoint, 2 + 2) << "one revive can be taken once";
	// Taking the bodies away also drops the repeats, so the total goes from 4 to 4 - 2 + 5 = 7.
	stage.Click(noBodies + "/More");
	EXPECT_EQ(chosen.totalDifficultPoint, 2 + 5) << "without bodies nobody repeats their skills";
	// Without bodies a second charge skill would change nothing either, so the click is refused.
	stage.Click(secondSkill + "/More");
	EXPECT_EQ(chosen.totalChooseInsurePoint, 0);
}

TEST(PressurePanels, TheRocketAsksAWinnerAndLaunchesOnlyAtPlay) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	ASSERT_TRUE(game.Reaches("Mainbase"));
	// A won run on record makes the portal ask for a difficulty before it launches.
	EndlessGameData::Instance().AddRun(true, 5, 50);
	auto* portal = game.world.Find<PortalStage>();
	portal->GoToMainStage();
	game.world.Find<PressurePanelSimple>()->Close();
	// Closing the panel must not count as a launch; the wait gives a wrongly started loading time
	// to show.
	game.Play(0.5f);
	EXPECT_FALSE(LoadingScene::Loading());

	portal->GoToMainStage();
	game.Play(0.5f);
	game.Click("Change");
	game.Play(0.5f);
	game.Click("EnemyDmgBonus/More");
	game.world.Find<PressurePanelDetail>()->Close();
	game.Play(0.5f);
	EXPECT_TRUE(game.Shows("4%")) << "the summary follows the editor";
	game.Click("Launch");
	EXPECT_TRUE(game.Reaches("Endless"));
	EXPECT_TRUE(DifficultDataControl::HaveDifficult(DifficultType::EnemyDmgBonus));
	EXPECT_EQ(game.world.errors, std::vector<std::string>());
}

TEST(EndlessStagePanel, GoesRoundAndOffersOnlyOpenTowers) {
	ShownPanel stage("EndlessStagePanel");
	EXPECT_TRUE(stage.Has("Record/None"));
	GamePlayerPrefs::SetInt("ENDLESS_RECORD_KEY1", 12);
	// Three steps forward pass the two locked towers and end at the Candy Tower again, where the
	// panel began. Its record of 12 was stored after the panel came up, so it has to be read anew.
	for (auto [name, isOpen] : {std::pair("Pepper Tower", false), {"Liquorice Tower", false}, {"Candy Tower", true}}) {
		stage.Key("E");
		EXPECT_TRUE(stage.Reads(name));
		EXPECT_EQ(stage.Has("Bar/Play"), isOpen) << name;
		EXPECT_EQ(stage.Has("Lock"), !isOpen) << name;
	}
	EXPECT_TRUE(stage.Reads("12"));
	// One step back from the Candy Tower is the Liquorice Tower; the wait lets the carousel slide
	// it to the centre, x = 0.
	stage.Key("Q");
	stage.Play(0.6f);
	EXPECT_NEAR(stage.Get<Rect>("Panel/Window/Carousel/Liquorice").Position().x, 0, 0.01f);

	EndlessManager& towers = *EndlessManager::Instance();
	towers.maxMainLevel = 3;
	for (int i = 0; i < 2; i++) towers.AddStageLevel(); // only the highest open one opens another
	EXPECT_EQ(towers.GetMaxUnlockStageLevel(), 2);
	// Another step back reaches the Pepper Tower, the second one, which has just been opened.
	stage.Key("Q");
	EXPECT_TRUE(stage.Has("Bar/Play"));
}

TEST(ChapterPanels, SuccessPaysOnceAndNotOnTheWayHome) {
	for (auto [first, coins] : {std::pair(&SuccessPanel::OnVipRewardClick, 500), {&SuccessPanel::OnHomeClick, 0}}) {
		ShownPanel stage("Success/SuccessPanel");
		// The panel has already paid 500 on coming up. With 700 coins now, had is 200: taking the
		// reward ends at 700, a difference of 500, while going home ends at 200, a difference of
		// 0.
		int had = GameData::Instance()->GetResourceByType(ResType::Coin) - 500; // who closes the game here keeps them
		auto& panel = stage.Get<SuccessPanel>("Panel");
		(panel.*first)();
		// These clicks come after a choice has been made and must neither pay again nor change it.
		panel.OnNextClick();
		panel.OnVipRewardClick();
		stage.Play(6);
		EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin) - had, coins);
		EXPECT_EQ(stage.world.ActiveScene(), "Mainbase");
	}
}

TEST(ChapterPanels, ATapSkipsTheRunningSecondOfTheCountdown) {
	ShownPanel stage("FailPanel");
	stage.Play(2.2f); // 7.4 s are left
	EXPECT_TRUE(stage.Reads("8"));
	// The tap cuts 7.4 s to 7. Leaving aside the time of the tap itself, 0.3 s remain after 0.8
	// and 5.9 more, and the last 0.6 bring the summary. Without the skip 0.7 s would remain and
	// the summary would still be missing at the end.
	stage.Tap({100, 900});
	stage.Play(0.8f);
	EXPECT_TRUE(stage.Reads("7"));
	stage.Play(5.9f);
	EXPECT_FALSE(stage.Has("Summary"));
	stage.Play(0.6f);
	EXPECT_TRUE(stage.Has("Summary"));
	EXPECT_FALSE(stage.Has("Count"));
}

TEST(ChapterPanels, GivingUpAsksAndThenClearsTheSavedStage) {
	ShownPanel stage("ContinueGamePanel");
	GamePlayerPrefs::SetString("MainStageProgressData", R"({"haveData": true})");
	stage.Click("GiveUp");
	stage.Play(0.4f);
	// The first click merely opens the dialog, so the stage must still be there; its OK is what
	// clears it.
	ASSERT_TRUE(MainStageProgressData::LoadData().haveData);
	stage.world.Find<DialogPanel>()->OnOKClick();
	stage.Play(0.4f);
	EXPECT_FALSE(MainStageProgressData::LoadData().haveData);
	EXPECT_FALSE(GameManager::IsGamePause());
}
