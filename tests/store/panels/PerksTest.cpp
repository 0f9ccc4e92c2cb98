// What the packages promise, from the purchase in the store to the place where it shows.
#include "game/core/GameManager.h"
#include "game/core/scenes/SceneParts.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/MergeControl.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/homebase/defence/AmmoSupply.h"
#include "game/homebase/defence/MainEnemyContainer.h"
#include "tests/play/FarmHand.h"
#include "tests/play/Gunner.h"
#include "tests/play/StageHand.h"
#include "tests/store/Customer.h"

using namespace GameConstant;

namespace {
/// Somebody who has had the farm's lessons; his slimes leave no droppings by themselves.
MergeControl& EnterFarmWith(Customer& game, std::vector<int> slimes) {
	for (const char* lesson : {Process_FinishLearnMerge, Process_FinishGetEgg, Process_FinishCollectEgg})
		GameData::Instance()->FinishGameProcess(lesson);
	GameData::Instance()->SetMergeTopLevel(6);
	// The slimes go into the saved record before the scene is loaded, because the farm that the
	// scene starts takes its slimes from there.
	auto record = MergeGameData::LoadData(MergeControl::MergeGameDataKey);
	record.slimeLevelList = std::move(slimes);
	record.SaveData();
	// With both ends of the range at 1e7, no dropping falls due while a test runs. The one that a
	// test creates is then the only one to be swept.
	MergeResCreateSO::Instance()->createIntervalTimeRange = {1e7f, 1e7f};
	LeaveForScene(SCENE_MERGESCENE, SCENE_LOADINGSCENE, GameType::Merge);
	EXPECT_TRUE(game.Reaches(SCENE_MERGESCENE));
	return *game.world.Find<MergeControl>();
}
} // namespace

// Every package gets a save of its own, so that no perk of one round leaks into the next. The farm
// starts empty and sleeps an hour before there is any work. Helpers that still merge and sweep
// after that must be running for good.
TEST(Perks, TheFarmMergesSweepsAndHatchesAsThePackageSays) {
	struct Case {
		VipMasterType package;
		bool hasHelpers;
		size_t nests;
		double hatchingSpeed;
	};
	// The columns tell how far the packages reach: skins bring no helpers, the helper package
	// brings them alone, and the master package adds nests and speed.
	for (Case c :
	    {Case{VipMasterType::skin01, false, 1, 1}, {VipMasterType::auto_, true, 1, 1}, {VipMasterType::master, true, 3, 1.5}}) {
		SCOPED_TRACE(ToText(c.package));
		TempFolder saves;
		Customer game(saves);
		ASSERT_EQ(game.shopper.Buy(c.package), "");
		for (auto device :
		    {BuilderItemType::MergeAutoSweep, BuilderItemType::MergeAutoMerge, BuilderItemType::CrazyStageAutoReload})
			EXPECT_EQ(BuilderDataControl::IsUnlock(device), c.hasHelpers) << "or else the workshop sells " << ToText(device);
		MergeControl& farm = EnterFarmWith(game, {});
		game.Play(1);
		game.Sleep(3600); // longer than anything runs without a perk
		game.Play(1.1f);
		// Two slimes of the same level can become one, so the record ends with one entry where a
		// helper merges and with two where none does.
		for (int twin = 0; twin < 2; twin++) farm.AddNewSlime(2);
		farm.CreateShit(1, {3, 0, 2}, false);
		game.Play(20);
		EXPECT_EQ(farm.Record().slimeLevelList.size(), c.hasHelpers ? 1u : 2u);
		EXPECT_EQ(farm.Droppings().empty(), c.hasHelpers);
		EXPECT_EQ(game.world.FindAll<SlimeNest>().size(), c.nests);

		ASSERT_TRUE(FarmHand(game.world).TendEggs());
		// The newest record belongs to the egg that was just tended.
		auto egg = farm.Record().hatchingEggDatas.back();
		double usual = MergeResCreateSO::Instance()->GetEggDataByLevel(egg.eggLevel).bornTime;
		// The remaining time shrinks by the speed: an egg that usually takes 300 s would have 200
		// s left at 1.5. The 5 s allow for the time that tending takes.
		EXPECT_NEAR(egg.bornDateTime - DateUtils::GetDateTimeNowCheckCheat(), usual / c.hatchingSpeed, 5);
	}
}

TEST(Perks, TheMasterPackDoublesAStagesRewardAsAnAdvertDoes) {
	TempFolder saves;
	Customer game(saves);
	StageHand hand(game.world, game.pilot);
	for (const char* button : {"Advert", "Vip"}) {
		SCOPED_TRACE(button);
		LeaveForScene(SCENE_MAINSTAGE_NEWSCENE, SCENE_LOADINGSCENE, GameType::MainStageNew);
		ASSERT_TRUE(game.Reaches(SCENE_MAINSTAGE_NEWSCENE));
		game.Play(3);
		// Counted afresh in each round, so that nothing the package itself brings gets into the 14
		// cards of the reward.
		int cards = Amount(ResType::Card);
		GameManager::Instance()->ChangeGameState(GameState::Success);
		ASSERT_EQ(hand.TapInto("Result/Window/Ways/" + std::string(button), SCENE_MAINBASE), "");
		EXPECT_EQ(Amount(ResType::Card), cards + 14);
		// Bought only after the advert's round, for the second round claims the same reward by the
		// package's button.
		if (button == std::string_view("Advert")) ASSERT_EQ(game.shopper.Buy(VipMasterType::master), "");
	}
}

// The package can come before the robot exists or when it already stands idle. In both cases it
// must start, and still be working an hour later.
TEST(Perks, TheReloadRobotStandsAtOnceAndNeverRests) {
	for (bool isResting : {false, true}) {
		SCOPED_TRACE(isResting ? "bought while it rests" : "bought before it is built");
		TempFolder saves;
		Customer game(saves);
		MainSceneReload& robot = MainEnemyContainer::Instance()->Robot();
		if (isResting) {
			// The robot is unlocked without the package and then stopped, so only the purchase can
			// set it going again.
			BuilderGameData::Instance().Unlock(BuilderItemType::CrazyStageAutoReload);
			robot.GetComponent<AutoWorking>()->StopWorking();
		}
		ASSERT_EQ(game.shopper.Buy(VipMasterType::auto_), "");
		ASSERT_EQ(Gunner(game.world, game.pilot).StartRobot(), "");
		game.Sleep(3600);
		game.Play(1.1f);
		EXPECT_TRUE(robot.IsWorking());
	}
}

TEST(Perks, BoughtSkinsAndWingsCanBeWorn) {
	using enum VipMasterType;
	TempFolder saves;
	Customer game(saves);
	for (VipMasterType package : {skin01, skin02, wing01, wing02, wing03}) ASSERT_EQ(game.shopper.Buy(package), "");
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeWing);
	// One slime is on the farm to put the things on.
	EnterFarmWith(game, {1});
	FarmHand hand(game.world);
	// The two skin packages together cover 101 to 107 and the three wing packages 5 to 7. Each
	// piece is put on in turn and must then appear in the showcase under its own number.
	for (std::string skin : {"101", "102", "103", "104", "105", "106", "107"}) {
		ASSERT_TRUE(hand.Dress({"Special", "Skin" + skin})) << skin;
		EXPECT_TRUE(game.world.FindObject("Showcase/Stand/MergeSlime" + skin)) << skin;
	}
	for (std::string wing : {"5", "6", "7"}) {
		ASSERT_TRUE(hand.Dress({"Wings", "Wing" + wing})) << wing;
		EXPECT_TRUE(game.world.FindObject("Showcase/Wing/Skill_Wing" + wing)) << wing;
	}
}
