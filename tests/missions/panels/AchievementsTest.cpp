// The collections can be completed with what the game offers. No counter is set here: the game has to report them.
#include "game/data/Gotcha.h"
#include "game/data/tables/EconomyTables.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/flow/rules/EndlessGameData.h"
#include "game/homebase/defence/DefenceRules.h"
#include "game/missions/rules/TaskManager.h"
#include "game/skills/panels/GenePanel.h"
#include "game/skills/rules/GeneDataControl.h"
#include "tests/play/ChestClaim.h"
#include "tests/play/Cleaner.h"
#include "tests/play/Gunner.h"
#include "tests/play/Racer.h"
#include "tests/play/Survivor.h"
#include "tests/store/Customer.h"

using GameConstant::ResType;

namespace {
/// All achievements that go by this counter.
bool AreReached(TaskName counter) {
	// Brings the states up to date first, so that a counter reported just now is seen.
	TaskManager::Instance()->RefreshTaskStatus();
	// Rows of other counters pass by themselves, so a counter without any row would count as
	// reached. A test that sees false first also shows that there are rows.
	return std::ranges::all_of(TaskTemplate::Dic(),
	    [&](auto& row) { return row->taskName != counter || TaskManager::GetTaskStatus(row->key) == TaskStatus::Finish; });
}
// Enough of these four that no price stands in the way of the purchases below.
void MakeRich() {
	for (ResType type : {ResType::Screw, ResType::Sugar, ResType::Key, ResType::Drug})
		GameData::Instance()->SetResourceByType(type, 1'000'000);
}
// Loads the base once more, so that its objects are built from what the test has unlocked or
// stored meanwhile.
void ComeHomeAnew(Customer& game) {
	game.world.LoadScene("Mainbase");
	game.Play(0.5f);
}
} // namespace

TEST(Achievements, StoreWorkshopAndPrizeMachinesOfferEverySkinAndWing) {
	using enum VipMasterType;
	TempFolder saves;
	Customer game(saves);
	// Steps played through the game answer with an empty text when they succeed and with a
	// complaint otherwise.
	for (VipMasterType package : {skin01, skin02, wing01, wing02, wing03}) ASSERT_EQ(game.shopper.Buy(package), "");
	for (auto item : {BuilderItemType::MergeWing1, BuilderItemType::MergeWing2, BuilderItemType::MergeWing3})
		BuilderGameData::Instance().Unlock(item);
	// Packages and workshop alone must leave something open, else the machines below would prove
	// nothing.
	EXPECT_FALSE(AreReached(TaskName::GetAllVipSkin1));
	GotchaGameData& machines = GotchaGameData::Instance();
	// Draws from each pool until it has nothing more to offer. Each prize has to be unlocked at
	// once, as the loop ends only when what is owned is no longer drawn.
	for (auto pool : AllOf<GotchaDataSo::GotchaPoolType>())
		for (std::string prize; !(prize = machines.ChooseGotcha(pool)).empty();) machines.UnlockGotcha(prize);
	for (TaskName counter : {TaskName::GetVipSkin, TaskName::GetFairySkin, TaskName::GetAllVipSkin1})
		EXPECT_TRUE(AreReached(counter)) << ToText(counter);
}

TEST(Achievements, TheFarmHasEveryLevelThatIsAskedFor) {
	TempFolder saves;
	Customer game(saves);
	GameData::Instance()->SetMergeTopLevel(MergeResCreateSO::Instance()->MaxSlimeLevel);
	EXPECT_TRUE(AreReached(TaskName::SlimeSkinLevel));
}

TEST(Achievements, WonRunsUnlockEveryItem) {
	TempFolder saves;
	Customer game(saves);
	// The check at the start of the second round shows that one won run isn't enough; the one
	// after the loop shows that two are.
	for (int run = 0; run < 2; run++) {
		EXPECT_FALSE(AreReached(TaskName::UnlockAllSkill));
		EndlessGameData::Instance().AddRun(true, 5, 50);
		ComeHomeAnew(game);
	}
	EXPECT_TRUE(AreReached(TaskName::UnlockAllSkill));
}

TEST(Achievements, TheArmourySellsTheLastLevels) {
	TempFolder saves;
	Customer game(saves);
	MakeRich();
	for (auto item : {BuilderItemType::CrazyStageTower2, BuilderItemType::CrazyStageTower3, BuilderItemType::CrazyStageTower4})
		BuilderGameData::Instance().Unlock(item);
	// Puts each grade on the highest level that has a price. If there are prices up to level 4,
	// last ends at 4, and one purchase is left for the Gunner below.
	for (GradesType grade : AllOf<GradesType>()) {
		int last = 1;
		while (Defence::GetPrice(grade, last + 1)) last++;
		GamePlayerPrefs::SetInt(Defence::LevelKey(grade), last);
	}
	// The levels were stored behind the back of the loaded scene, so it is loaded again before
	// anything is bought.
	ComeHomeAnew(game);
	for (GradesType grade : AllOf<GradesType>()) {
		// Asked before each purchase: the goal must stay open until the last grade is full as
		// well.
		EXPECT_FALSE(AreReached(TaskName::TowerFull));
		ASSERT_EQ(Gunner(game.world, game.pilot).Upgrade(grade), "");
	}
	EXPECT_TRUE(AreReached(TaskName::TowerFull));
}

TEST(Achievements, TheLabSellsTheWholeGeneTree) {
	TempFolder saves;
	Customer game(saves);
	MakeRich();
	EndlessGameData::Instance().AddRun(true, 5, 50);
	auto* lab = game.world.Find<GenePanel>(true);
	lab->Show();
	game.Play(0.5f);
	const GeneDataControl& tree = *GeneDataControl::Instance();
	// The first layer needs no key, so the count starts at 1: with 4 layers 3 locks are clicked.
	// The lock is looked up anew each time, as the next one takes its turn.
	for (int layer = 1; layer < tree.maxGeneLayer; layer++)
		game.world.Find<GeneLayerLock>()->object->GetInChildren<Button>()->Click();
	for (int layer = 0; layer < tree.maxPromoteLayer; layer++)
		game.world.Find<GeneLayerPromote>()->object->GetInChildren<Button>()->Click();
	EXPECT_FALSE(AreReached(TaskName::UnlockAllGene));
	// Clicks every gene in each of 20 rounds and doesn't ask for the highest level of any. Further
	// clicks on a full one must do no harm, and a gene that opens late still gets its turn.
	for (int level = 0; level < 20; level++) {
		game.Play(0.1f);
		for (GeneItem* gene : game.world.FindAll<GeneItem>()) gene->object->Find("Add/Buy")->GetComponent<Button>()->Click();
	}
	EXPECT_TRUE(AreReached(TaskName::UnlockAllGene));
}

TEST(Achievements, TheFourSideGamesAreAllThatIsAskedFor) {
	using enum BuilderItemType;
	TempFolder saves;
	Customer game(saves);
	GameData::Instance()->FinishGameProcess(GameConstant::Process_FinishLearning);
	for (auto building : {BuildingRacing, BuildingSurvive, BuildingPush, BuildingBlackHole})
		BuilderGameData::Instance().Unlock(building);
	ComeHomeAnew(game);
	// Plays the named place to its end. Push and BlackHole are both left to the Cleaner.
	auto play = [&](const std::string& place) {
		if (place == "Racing") return Racer(game.world, DeviceKind::Touchscreen).Drive();
		if (place == "Survive") return FightForPoints(game.world, game.pilot);
		return Cleaner(game.world, DeviceKind::Touchscreen).Play();
	};
	for (const char* place : {"Racing", "Survive", "Push", "BlackHole"}) {
		SCOPED_TRACE(place);
		// Holds before each of the four, so no three of them are enough.
		EXPECT_FALSE(AreReached(TaskName::PlayAllSmallGame));
		ASSERT_EQ(Villager(game.world, game.pilot).Enter(place), "");
		ASSERT_EQ(play(place), "");
		// Claiming the chests also has to end the visit, since the next round enters its place
		// from the village again.
		ASSERT_EQ(ClaimChests(game.world, game.pilot), "");
	}
	EXPECT_TRUE(AreReached(TaskName::PlayAllSmallGame));
	game.Play(1);
	// The rewards must be there to collect in the panel too, and not just in the counters.
	EXPECT_EQ(game.shopper.CollectAchievements(), "");
	EXPECT_GT(TaskManager::Instance()->GetTaskFinishCount(), 0);
}
