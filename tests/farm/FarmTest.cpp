/*
 * Plays the farm through its real scenes, with a hand that taps and drags in place of a player,
 * and checks what the save holds afterwards. Farm runs a World on a temporary save folder and on
 * clocks of its own, and can end it and start the next on the same folder. A test stocks the save,
 * enters the farm scene, acts and reads the record, often after another Start. Pointers and
 * references into a world end with it, so they have to be fetched again after a Start.
 */
#include <gtest/gtest.h>

#include "engine/core/BootNumber.h"
#include "engine/core/File.h"
#include "engine/core/Preferences.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/ui/Graphic.h"
#include "game/actors/PlayerContainer.h"
#include "game/actors/QuibPlayer.h"
#include "game/actors/companions/HostageSlime.h"
#include "game/core/GameManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/scenes/SceneParts.h"
#include "game/data/GameData.h"
#include "game/farm/AutoWorking.h"
#include "game/farm/FarmDevices.h"
#include "game/farm/MergeControl.h"
#include "game/farm/MergeGuide.h"
#include "game/farm/MergeSlime.h"
#include "game/farm/SlimeEgg.h"
#include "game/farm/SlimeShit.h"
#include "game/farm/rules/MergeResCreateSO.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/ui/widgets/FlyTipPanel.h"
#include "tests/Started.h"
#include "tests/TimeServer.h"
#include "tests/play/FarmHand.h"
#include "tests/play/Villager.h"

using namespace GameConstant;

namespace {

using Levels = std::vector<int>;
Levels Sorted(Levels levels) { return std::ranges::sort(levels), levels; }
int Owned(ResType type) { return GameData::Instance()->GetResourceByType(type); }
MergeGameData SavedFarm() { return MergeGameData::LoadData(MergeControl::MergeGameDataKey); }

/// The game from its real start, on a device whose clocks run with the frames. It can be ended and started again.
class Farm : public testing::Test {
protected:
	void SetUp() override {
		Start();
		GameData::Instance()->SetResourceByType(ResType::Diamond, 0);
		GamePlayerPrefs::SetString("StartupTime", DateUtils::GetSystemStartupTime().Text()); // it was online once
		GamePlayerPrefs::SetString("StartupBoot", world->Get<BootNumber>().text);
	}
	void TearDown() override { EXPECT_EQ(world->errors, std::vector<std::string>()); }

	/// `away` seconds really pass; the device's clock is moved by `cheat` more.
	void Start(double away = 0, double cheat = 0) {
		if (world) {
			EXPECT_EQ(world->errors, std::vector<std::string>());
			// The clocks add the running world's own time to clock_ and uptime_. That part
			// vanishes with the world, so it is carried over here.
			away += world->time.realNow;
		}
		// Ending the world may still write the save, so that has to be over before the copy is put
		// back. The exchange empties the copy, which makes the next Start an ordinary one again.
		world.reset();
		if (!killedWith_.empty()) ReplaceFile(SaveFilePath(), std::exchange(killedWith_, {}));
		Pass(away, cheat);
		auto played = [] { return World::Current() ? World::Current()->time.realNow : 0; };
		world = std::make_unique<World>(World::Options{.assets = {AssetsFolder()},
		    .dataDir = saves_.path,
		    .headless = true,
		    .picture = false,
		    .deviceClock = [this, played] { return clock_ + played(); },
		    .uptime = [this, played] { return uptime_ + played(); },
		    .timeServer = timeServer});
		MakeEngineParts(*world);
		hand.emplace(*world);
		world->LoadScene("Application");
		Reach("Title");
	}
	/// The program is killed right after an autosave, so nothing that it would do at its end counts.
	void KillAndStart() {
		GamePlayerPrefs::SaveImmediate();
		killedWith_ = ReadWholeFile(SaveFilePath());
		Start();
	}
	// A cheat moves the clock but not the uptime, so afterwards the two disagree about how long it
	// was. A negative one sets the clock back.
	void Pass(double seconds, double cheat = 0) { clock_ += seconds + cheat, uptime_ += seconds; }
	/// In steps that nobody takes for a sleep of the device.
	void PlayAnHour() {
		for (int i = 0; i < 400; i++) Pass(9), world->Frame(0.001f);
	}
	void Reach(std::string_view scene) {
		// Waits for the loading scene to go as well, for at most 600 frames or 10 s. A failed
		// ASSERT leaves this helper but not the test that called it.
		for (int i = 0; i < 600 && (world->ActiveScene() != scene || LoadingScene::Loading()); i++) world->Frame(1 / 60.0f);
		ASSERT_EQ(world->ActiveScene(), scene);
	}
	/// A player who has had all lessons.
	void Stock(Levels slimes, int topLevel, std::vector<BuilderItemType> built = {}) {
		for (const char* lesson :
		    {Process_FinishLearnMerge, Process_FinishCollectPoop, Process_FinishGetEgg, Process_FinishCollectEgg})
			GameData::Instance()->FinishGameProcess(lesson);
		GamePlayerPrefs::SetInt("MergeTopLevel", topLevel);
		GamePlayerPrefs::SetInt("MergeBuildingLevel", 3);
		for (BuilderItemType item : built) BuilderGameData::Instance().Unlock(item);
		// The record is loaded anew and just its slimes are replaced, so nests and droppings from
		// earlier in the test stay.
		auto record = SavedFarm();
		record.slimeLevelList = std::move(slimes);
		record.SaveData();
	}
	/// `quiet`: slimes leave no droppings by themselves.
	MergeControl& Enter(bool quiet = true) {
		// An interval of 1e7 s outlasts the test. With false, an interval that the test has set
		// stays as it is.
		if (quiet) MergeResCreateSO::Instance()->createIntervalTimeRange = {1e7f, 1e7f};
		LeaveForScene(SCENE_MERGESCENE, SCENE_LOADINGSCENE, GameType::Merge);
		Reach(SCENE_MERGESCENE);
		return *world->Find<MergeControl>();
	}
	SceneObject* Slime(size_t index) { return world->Find<MergeControl>()->Slimes()[index]->object; }
	void Hatch(int level) {
		auto* farm = world->Find<MergeControl>();
		farm->AddHatchedSlime(level, *farm->Nest(1)->OutPath);
	}
	SceneObject* Dustbin() { return world->FindDeep("dustbinTrigger"); }
	/// Tries until nobody stands in the way.
	void HoldOver(SceneObject* thing, SceneObject* over) {
		// Up to 20 tries, a second apart. After the last failure it returns without a word, and
		// the test notices by its later checks.
		for (int i = 0; i < 20 && !hand->Hold(thing, over); i++) hand->LetGo(), hand->Wait(1);
	}
	void DropOn(SceneObject* thing, SceneObject* onto) { HoldOver(thing, onto), hand->LetGo(); }
	SlimeEgg* Egg(SlimeEgg::State state) {
		for (SlimeEgg* egg : world->FindAll<SlimeEgg>())
			if (egg->CurrentState() == state) return egg;
		return nullptr;
	}
	bool Shows(std::string_view part) {
		return std::ranges::any_of(
		    world->Get<UiSystem>().VisibleTexts(), [part](auto& text) { return text.find(part) != text.npos; });
	}

private:
	std::string SaveFilePath() const { return std::string(saves_.path) + "/PlayerData.dat"; }

	// Members go in reverse order, so the folder and the clocks outlast the world, which may still
	// save and ask the time at its end.
	TempFolder saves_;
	std::string killedWith_;
	double clock_ = 1.7e9, uptime_ = 1000;

protected:
	std::string timeServer; // of the next start
	std::unique_ptr<World> world;
	std::optional<FarmHand> hand;
};

class FarmBy : public Farm, public testing::WithParamInterface<FarmHand::Means> {};
INSTANTIATE_TEST_SUITE_P(
    Means, FarmBy, testing::Values(FarmHand::Means::Finger, FarmHand::Means::Mouse, FarmHand::Means::Pad, FarmHand::Means::Keys));

// The parameter says whether the program is killed or ends in the ordinary way.
class FarmEnded : public Farm, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(Killed, FarmEnded, testing::Bool());

} // namespace

TEST_P(FarmBy, ANewPlayerGetsThroughAllLessonsAndWearsWhatHeBred) {
	using Step = MergeGuide::Step;
	hand.emplace(*world, GetParam());
	GameData& data = *GameData::Instance();
	data.FinishGameProcess(Process_FinishLearning);
	// These wait in the pocket and walk in on entering, so nothing can be merged until they have
	// arrived.
	data.GetMergeInPocketData().slimeLevelList = {1, 3, 2, 1};
	MergeControl* farm = &Enter();
	EXPECT_FALSE(farm->CanMerge);
	ASSERT_TRUE(hand->WaitForArrivals());
	hand->Wait(0.1f);
	EXPECT_EQ(farm->Record().slimeLevelList, (Levels{1, 3, 2, 1}));
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::Touch);
	// A dropping that lies there ahead of its lesson must not be collected by a tap.
	farm->CreateShit(1, {5, 0, -3}, false);
	hand->Tap(farm->Droppings()[0]->object);
	EXPECT_EQ(farm->Droppings().size(), 1u) << "not before its step";
	HoldOver(Slime(0), world->FindDeep("Showcase"));
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::Drag);
	hand->LetGo();
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::Touch);

	// Two ones make a 2, two twos a 3 and two threes a 4, so {1, 3, 2, 1} ends as one slime.
	ASSERT_TRUE(hand->MergeAll());
	EXPECT_EQ(farm->Record().slimeLevelList, Levels{4});
	ASSERT_TRUE(hand->CollectDroppings());
	EXPECT_TRUE(data.IsGameProcessFinish(Process_FinishCollectPoop));
	ASSERT_TRUE(hand->GoHome());
	// A new best level pays ten times its number: 20, 30 and 40 for levels 2 to 4.
	EXPECT_EQ(Owned(ResType::Diamond), 20 + 30 + 40 + 1) << "three rewards and a dropping";

	farm = &Enter();
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::Egg);
	ASSERT_TRUE(hand->TendEggs());
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::None);
	// Moves the clocks by 30 s without a frame; the wait then lets the farm notice that the egg is
	// due.
	Pass(30);
	hand->Wait(1.1f);
	EXPECT_EQ(farm->Guide().CurrentStep(), Step::CollectEgg);
	ASSERT_TRUE(hand->TendEggs());
	EXPECT_EQ(farm->Record().slimeLevelList, (Levels{4, 3}));
	EXPECT_FALSE(farm->Guide().IsGuide());

	EXPECT_EQ(data.GetSlimeSkinNo(), 4);
	ASSERT_TRUE(hand->Dress({"Skin2", "Skin5"}));
	EXPECT_EQ(data.GetSlimeSkinNo(), 2) << "the fifth is locked";
	ASSERT_TRUE(hand->GoHome());
	LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGSCENE, GameType::EndlessStage);
	Reach(SCENE_ENDLESS);
	EXPECT_TRUE(world->FindDeep("weapon_2"));
}

TEST_F(Farm, TheLessonInCollectingOutlastsARestart) {
	GameData::Instance()->FinishGameProcess(Process_FinishLearning);
	Enter();
	ASSERT_TRUE(hand->WaitForArrivals());
	ASSERT_TRUE(hand->MergeAll());
	Start();
	// Merging is saved as learnt, so the guide goes on with the next lesson instead of starting
	// over.
	EXPECT_EQ(Enter().Guide().CurrentStep(), MergeGuide::Step::Collect);
	ASSERT_TRUE(hand->CollectDroppings());
	Start();
	EXPECT_FALSE(Enter().Guide().IsGuide());
}

TEST_F(Farm, SlimesRescuedInARunArriveOnce) {
	GameData::Instance()->FinishGameProcess(Process_FinishLearning);
	Stock({6}, 6);
	LeaveForScene(SCENE_ENDLESS, SCENE_LOADINGSCENE, GameType::EndlessStage);
	Reach(SCENE_ENDLESS);
	{
		Autopilot fighter(*world);
		ASSERT_EQ(fighter.PlayUntil([] { return TheRun().GetHostageSlimeCount() > 0; }), "");
		size_t room = fighter.visits.size();
		ASSERT_EQ(fighter.PlayUntil([&] { return fighter.visits.size() > room && fighter.visits.back().seconds > 2; }), "");
		fighter.Push(Vec3(0));
	}
	Levels expected{6, world->Find<PlayerContainer>()->object->GetInChildren<HostageSlime>()->SlimeLevel};
	// One hit may not end the run, so it is repeated, up to 20 times, until the state is Fail.
	for (int i = 0; i < 20 && GameManager::State() != GameState::Fail; i++) {
		PlayerContainer::Instance()->ControlledPlayerBase->TakeDamage({.dmg = 9999});
		hand->Wait(0.5f);
	}
	hand->Wait(5);
	ASSERT_TRUE(hand->Press("Home"));
	Reach(SCENE_MAINBASE);
	KillAndStart(); // while it walks to the farm
	LeaveForScene(SCENE_MAINBASE, SCENE_LOADINGSCENE, GameType::None);
	Reach(SCENE_MAINBASE);
	Autopilot walker(*world);
	ASSERT_EQ(Villager(*world, walker).Enter("Merge"), "");
	Reach(SCENE_MERGESCENE);
	ASSERT_TRUE(hand->WaitForArrivals());
	// Checked after the walk was cut off by a kill and then repeated: the slime must be neither
	// lost nor there twice.
	EXPECT_EQ(SavedFarm().slimeLevelList, expected);
	EXPECT_EQ(world->Find<MergeControl>()->Slimes().size(), 2u);
}

TEST_F(Farm, IsEnteredFromItsHouseWhichGrows) {
	GameData::Instance()->FinishGameProcess(Process_FinishLearning);
	BuilderGameData::Instance().Unlock(BuilderItemType::BuildingMerge);
	GameData::Instance()->AddResourceByType(ResType::Diamond, 36);
	LeaveForScene(SCENE_MAINBASE, SCENE_LOADINGSCENE, GameType::None);
	Reach(SCENE_MAINBASE);
	EXPECT_TRUE(world->FindDeep("Look1")->IsActive());
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeUpgrade2);
	EXPECT_TRUE(world->FindDeep("Look2")->IsActive());
	hand->Wait(6);
	Autopilot pilot(*world);
	ASSERT_EQ(Villager(*world, pilot).Enter("Merge"), "");
	Reach(SCENE_MERGESCENE);
	ASSERT_EQ(hand->DoChoresAndGoHome(3), "");
	EXPECT_EQ(Sorted(SavedFarm().slimeLevelList), (Levels{2, 3})) << "two ones as a gift, and diamonds for two twos";
}

TEST_P(FarmEnded, NothingIsLostOrDoubledWheneverTheProgramEnds) {
	struct Case {
		const char* moment;
		std::function<void()> play;
		Levels slimes, droppings;
		size_t eggs;
		int diamonds;
	};
	// The rows share a few rules. A merge leaves a dropping of the new level, so two twos give a 3
	// and a dropping 3. A new best level pays ten times its number: 60 for a 6, and 60 + 70 for a
	// 7 that skips the 6. Buying the 4 costs 56; the collected dropping and the recycled slime pay
	// 1 each.
	const Case cases[] = {
	    {"at once", [] {}, {2, 2, 5, 5}, {3}, 1, 100},
	    {"dragging", [&] { HoldOver(Slime(0), Slime(1)); }, {2, 2, 5, 5}, {3}, 1, 100},
	    {"merging", [&] { DropOn(Slime(0), Slime(1)); }, {3, 5, 5}, {3, 3}, 1, 100},
	    {"before a notice", [&] { DropOn(Slime(2), Slime(3)); }, {2, 2, 6}, {3, 6}, 1, 160},
	    {"in a notice", [&] { DropOn(Slime(2), Slime(3)), hand->Wait(1); }, {2, 2, 6}, {3, 6}, 1, 160},
	    {"buying", [&] { hand->Press("Buy"); }, {2, 2, 4, 5, 5}, {3}, 1, 44},
	    {"collecting, an hour into the visit", [&] { PlayAnHour(), hand->CollectDroppings(); }, {2, 2, 5, 5}, {}, 1, 101},
	    {"collected", [&] { hand->CollectDroppings(), hand->Wait(3); }, {2, 2, 5, 5}, {}, 1, 101},
	    {"after a notice", [&] { DropOn(Slime(2), Slime(3)), hand->Wait(1), hand->TakeRewards(); }, {2, 2, 6}, {3, 6}, 1, 160},
	    {"before a notice of two levels", [&] { Hatch(7); }, {2, 2, 5, 5, 7}, {3}, 1, 230},
	    {"after a notice of two levels", [&] { Hatch(7), hand->Wait(1), hand->TakeRewards(); }, {2, 2, 5, 5, 7}, {3}, 1, 230},
	    {"hatching", [&] { hand->Tap(Egg(SlimeEgg::State::Hatched)->object); }, {2, 2, 4, 5, 5}, {3}, 0, 100},
	    {"asked to recycle", [&] { DropOn(Slime(0), Dustbin()); }, {2, 2, 5, 5}, {3}, 1, 100},
	    {"recycling", [&] { DropOn(Slime(0), Dustbin()), hand->Press("Yes"); }, {2, 5, 5}, {3}, 1, 101},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.moment);
		Stock({2, 2, 5, 5}, 5);
		GameData::Instance()->SetResourceByType(ResType::Diamond, 100);
		// Loaded after Stock, whose slimes it has to keep. No SaveData follows, so ReplaceNestData
		// has to come last: it stores the droppings too. The egg is due now and lies hatched on
		// entering.
		auto before = SavedFarm();
		before.shitLevelList = {3};
		before.ReplaceNestData({1, 4, DateUtils::GetDateTimeNowCheckCheat()});
		Enter().Droppings()[0]->object->SetPosition({-3, 0, -5}); // out of the way
		c.play();
		GetParam() ? KillAndStart() : Start();
		// By now a reward whose notice was cut off has been paid. The second start then shows that
		// nothing is paid or added twice.
		Enter();
		EXPECT_EQ(Owned(ResType::Diamond), c.diamonds) << "on arrival";
		Start();
		EXPECT_EQ(Sorted(SavedFarm().slimeLevelList), c.slimes);
		EXPECT_EQ(SavedFarm().shitLevelList, c.droppings);
		EXPECT_EQ(SavedFarm().hatchingEggDatas.size(), c.eggs);
		EXPECT_EQ(Owned(ResType::Diamond), c.diamonds);
	}
}

TEST_F(Farm, ProducesByTheTimeThatReallyPassed) {
	struct Case {
		double away, cheat;
		size_t saved, least, most;
	};
	constexpr double Night = 8 * 3600, Week = 7 * 24 * 3600;
	Stock({1, 2, 3, 4, 5}, 5); // every roll makes one, up to 17
	EXPECT_TRUE(Enter().Droppings().empty()) << "a first visit";
	// After a week with 3 saved the farm fills up to 17, while 20 saved are above the limit and
	// stay 20. 205 s give a few by chance. A clock moved ahead by a week brings none, and one set
	// back by a week doesn't take away what the night brought.
	for (Case c : {Case{Night, 0, 0, 17, 17}, {Week, 0, 3, 17, 17}, {Week, 0, 20, 20, 20}, {205, 0, 0, 4, 10}, {0, Week, 0, 0, 0},
	         {Night, -Week, 0, 17, 17}}) {
		Start(c.away, c.cheat);
		// Set after the start and before entering, so the droppings of the row before don't count.
		auto record = SavedFarm();
		record.shitLevelList.assign(c.saved, 1);
		record.SaveData();
		size_t lying = Enter().Droppings().size();
		EXPECT_TRUE(lying >= c.least && lying <= c.most) << lying << " after " << c.away << " s and " << c.cheat;
		EXPECT_EQ(SavedFarm().shitLevelList.size(), lying);
	}
}

TEST_F(Farm, HoursPutAsideBringWhatClosedOnesDo) {
	constexpr double Night = 8 * 3600;
	// The frame before the hours lets the game see that the focus is gone, the one after them that
	// time has passed.
	auto lookAway = [this] { world->SetFocus(false), world->Frame(0.1f), Pass(Night), world->Frame(0.1f); };
	struct Case {
		const char* what;
		std::function<void()> pass;
		bool staysOpen;
	};
	const Case cases[] = {
	    {"without the focus", [&] { lookAway(), world->SetFocus(true); }, true},
	    {"asleep", [&] { Pass(Night); }, true},
	    {"closed from afar", [&] { lookAway(), Start(); }, false},
	    {"killed in the background", [&] { lookAway(), KillAndStart(); }, false},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(c.what);
		Start();
		Stock({1, 2, 3, 4, 5}, 5);
		// Without a last time the next visit counts as a first one. Otherwise the hours of the row
		// before would already bring droppings.
		GamePlayerPrefs::SetString(MergeControl::KEY_LAST_MAKE_SHIT_TIME, "");
		auto record = SavedFarm();
		record.shitLevelList.clear();
		record.SaveData();
		EXPECT_TRUE(Enter().Droppings().empty());
		c.pass();
		if (!c.staysOpen) Enter();
		world->Frame(0.1f);
		EXPECT_EQ(world->Find<MergeControl>()->Droppings().size(), 17u);
	}
}

TEST_F(Farm, HoursThatOnlyALateAnswerTellsOfBringTheSame) {
	// The server is 8 hours ahead of the device and holds its answer back until Answer().
	TimeServer server(TimeServer::At(world->options.deviceClock() + 8 * 3600), true);
	// Start hands the name to the new world, so it is set before.
	timeServer = server.Name();
	Start();
	Stock({1, 2, 3, 4, 5}, 5);
	EXPECT_TRUE(Enter().Droppings().empty());
	server.Answer();
	// The answer comes over a real connection and not with the frames, so the loop gives it real
	// time: up to 3000 turns of at least a millisecond.
	for (int i = 0; i < 3000 && !DateUtils::IsNetworkTime(); i++) usleep(1000), world->Frame(0.01f);
	world->Frame(0.1f);
	EXPECT_EQ(world->Find<MergeControl>()->Droppings().size(), 17u);
}

TEST_F(Farm, AnEggFromAWrongDateHatchesInItsUsualTime) {
	Stock({}, 10);
	SavedFarm().AddNestData({1, 6, DateUtils::GetDateTimeNowCheckCheat() + 1e7});
	Enter();
	// What an egg of this level would get if it were laid now. 5 s are allowed for the time spent
	// on entering.
	double usual = MergeResCreateSO::Instance()->GetBornDateTime(6) - DateUtils::GetDateTimeNowCheckCheat();
	EXPECT_NEAR(SavedFarm().hatchingEggDatas.at(0).bornDateTime - DateUtils::GetDateTimeNowCheckCheat(), usual, 5);
}

TEST_F(Farm, ADroppingThatHoldsKeysPaysLastingOnes) {
	Stock({}, 1);
	MergeResCreateSO::Instance()->mergeResList[0] = {.slimeLevel = 1, .resType = ResType::Key, .baseCount = 3};
	int before = Owned(ResType::Key);
	Enter().CreateShit(1, Vec3(0), false);
	ASSERT_TRUE(hand->CollectDroppings());
	hand->Wait(3);
	EXPECT_EQ(Owned(ResType::Key), before + 3);
}

TEST_F(Farm, SlimesLeaveDroppingsUpToTheLimit) {
	Stock({1, 2, 3}, 3);
	MergeResCreateSO::Instance()->createIntervalTimeRange = {1, 1};
	// Not quiet, as entering would then overwrite the interval set above. A minute at intervals of
	// one second would bring far more than the 15 that may lie there.
	MergeControl& farm = Enter(false);
	for (int i = 0; i < 600; i++) world->Frame(0.1f);
	EXPECT_EQ(farm.Droppings().size(), 15u);
}

TEST_F(Farm, RollsFollowTheTuning) {
	MergeResCreateSO tuning;
	// The weights of {1, 1, 2} are 10 + 10 + 30 = 50, so 20 in 50 picks are a level 1. A third of
	// the 15000 rolls makes something, 5000, and 2000 of those are level 1.
	tuning.mergeResList = {{.slimeLevel = 1, .weight = 10}, {.slimeLevel = 2, .weight = 30}};
	tuning.EggDatas = {{.eggLevel = 1, .bornTime = 600}};
	tuning.SlimeEggDatas = {{4, {{3, 1}}}};
	tuning.mergeShitRatio = 0.5f, tuning.mergeShitBaseCount = 5;
	int picks[3] = {};
	for (int i = 0; i < 15000; i++) picks[tuning.PickRandomShit({1, 1, 2}).value_or(0)]++;
	EXPECT_NEAR(picks[0], 10000, 250);
	EXPECT_NEAR(picks[1], 2000, 200);
	// 5 + 7 * 0.5 = 8.5 gives 8 and 5 + 9 * 0.5 = 9.5 gives 10: halves go to the even number.
	EXPECT_EQ(tuning.GetMaxShitCount(7), 8);
	EXPECT_EQ(tuning.GetMaxShitCount(9), 10);
	EXPECT_EQ(tuning.GetRandomEggByTopLevel(4), 3);
	EXPECT_EQ(tuning.GetRandomEggByTopLevel(5), 0);
	BuilderGameData::Instance().Unlock(BuilderItemType::MergeHatchTime1);
	EXPECT_NEAR(tuning.GetBornDateTime(1) - DateUtils::GetDateTimeNowCheckCheat(), 400, 0.1);
}

TEST_F(Farm, ABoughtSlimeCanBeTakenOnItsWayIn) {
	Stock({3}, 10);
	MergeControl& farm = Enter();
	farm.AddNewSlime(3);
	// Long enough for the new slime to be there, too short for it to have arrived.
	hand->Wait(0.7f);
	ASSERT_EQ(farm.Slimes().size(), 2u);
	hand->Hold(Slime(1), Slime(0));
	hand->LetGo();
	EXPECT_EQ(farm.Record().slimeLevelList, Levels{4});
}

TEST_F(Farm, ATapReachesADroppingBehindASlime) {
	Stock({3}, 3);
	MergeControl& farm = Enter();
	// Close enough that a tap on the slime covers it too; the dropping is collected and the slime
	// stays.
	farm.CreateShit(1, Slime(0)->Position() + Forward * 0.6f, false);
	hand->Tap(Slime(0));
	EXPECT_TRUE(farm.Droppings().empty());
	EXPECT_EQ(farm.Record().slimeLevelList, Levels{3});
}

TEST_F(Farm, TheBestSlimesNeitherMergeNorGoIntoTheBin) {
	Stock({20, 20}, 20);
	MergeControl& farm = Enter();
	DropOn(Slime(0), Slime(1));
	DropOn(Slime(0), Dustbin());
	EXPECT_EQ(farm.Record().slimeLevelList, (Levels{20, 20}));
	EXPECT_FALSE(Shows("Recycle this slime?"));
}

TEST_F(Farm, AnEggComesWithItsRingAndItsNumberAndNotAfterThem) {
	Stock({}, 10);
	Enter().DebugAddEgg();
	SceneObject& egg = *world->FindAll<SlimeEgg>().back()->object;
	// Size 0 right after the egg is added, 1 after 1.2 s. The four parts have to grow together, or
	// one would show without the egg.
	for (float size : {0, 1}) {
		for (const char* part : {"Model", "Ring", "Marker", "Signs"})
			EXPECT_NEAR(egg.FindDeep(part)->LocalScale().x, size, 0.01f) << part;
		hand->Wait(1.2f);
	}
}

TEST_F(Farm, AnEggIsSpedUpOrSwappedAndOutlastsARestart) {
	using State = SlimeEgg::State;
	Stock({}, 10);
	GameData::Instance()->SetResourceByType(ResType::Diamond, 100);
	SavedFarm().AddNestData({1, 6, DateUtils::GetDateTimeNowCheckCheat() + 300});
	MergeControl& farm = Enter();
	EXPECT_EQ(world->FindAll<SlimeNest>().size(), 1u);
	hand->Tap(Egg(State::Hatching)->object);
	EXPECT_EQ(world->FindDeep("Hurry")->GetInChildren<Text>()->color, Color()) << "diamonds pay, not cards";
	ASSERT_TRUE(hand->Press("Hurry"));
	// 300 s less about 180 s for one hurry leave just under two minutes, 0:01:5x. The second press
	// covers the rest.
	EXPECT_TRUE(Shows("0:01:5"));
	EXPECT_FALSE(Shows("VIP"));
	ASSERT_TRUE(hand->Press("Hurry"));
	EXPECT_TRUE(Egg(State::Hatched));
	EXPECT_EQ(Owned(ResType::Diamond), 100 - 2 * MergeResCreateSO::Instance()->GetEggDataByLevel(6).speedUpCard);

	SlimeEgg* egg = Egg(State::Ground);
	Vec3 place = egg->object->Position();
	// The nest is taken, so a question comes up: No puts the egg back, Yes swaps the two.
	DropOn(egg->object, farm.Nest(1)->object);
	ASSERT_TRUE(hand->Press("No"));
	EXPECT_LT(Distance(egg->object->Position(), place), 0.01f);
	EXPECT_EQ(SavedFarm().hatchingEggDatas.at(0).eggLevel, 6);
	DropOn(egg->object, farm.Nest(1)->object);
	ASSERT_TRUE(hand->Press("Yes"));
	EXPECT_FALSE(Egg(State::Hatched));
	int level = egg->Level();
	Start(60, 1e6);
	Enter();
	ASSERT_TRUE(Egg(State::Hatching)) << "a moved clock hatches nothing";
	EXPECT_EQ(Egg(State::Hatching)->Level(), level);
	EXPECT_EQ(SavedFarm().hatchingEggDatas.size(), 1u);
}

TEST_F(Farm, TheSampleSpeedsEggsUpWithoutDiamondsAndSellsANest) {
	GameData& data = *GameData::Instance();
	for (const char* lesson : {Process_FinishLearnMerge, Process_FinishGetEgg}) data.FinishGameProcess(lesson);
	data.SetResourceByType(ResType::Card, 30);
	DateTime born = DateUtils::GetDateTimeNowCheckCheat() + 3600;
	MergeResCreateSO::Instance()->EggDatas[5].bornTime = 3600;
	SavedFarm().AddNestData({1, 6, born});
	world->LoadScene("samples/farm");
	Reach(SCENE_MERGESCENE);
	EXPECT_TRUE(Shows("0 slimes, 1 eggs"));
	MergeControl& farm = *world->Find<MergeControl>();
	ASSERT_TRUE(hand->Press("TeachHurrying"));
	EXPECT_TRUE(Shows("hurry it along"));
	hand->Tap(Egg(SlimeEgg::State::Hatching)->object);
	// Each of these offers works a single time, so the second press has to fail.
	for (const char* onlyOnce : {"ForFree", "ForVip"}) {
		EXPECT_TRUE(hand->Press(onlyOnce));
		EXPECT_FALSE(hand->Press(onlyOnce));
	}
	EXPECT_FALSE(farm.Guide().IsGuide());
	Pass(600);
	ASSERT_TRUE(hand->Press("ForAdvert"));
	hand->Wait(8);
	// Three hurries, one each by ForFree, ForVip and ForAdvert, so the egg is due three times
	// speedUpTime earlier.
	EXPECT_NEAR(born - SavedFarm().hatchingEggDatas.at(0).bornDateTime,
	    3 * MergeResCreateSO::Instance()->GetEggDataByLevel(6).speedUpTime, 1);
	EXPECT_TRUE(Shows("Free")) << "again after ten minutes";

	// The first nest costs 25 of the 30 cards. The 5 left are too few for the second, though its
	// button can still be pressed.
	for (int i = 0; i < 2; i++) ASSERT_TRUE(hand->Press("OfferNest") && hand->Press("BuyNest"));
	EXPECT_EQ(Owned(ResType::Card), 5);
	EXPECT_EQ(data.GetMergeNestCount(), 2);
	EXPECT_TRUE(Shows("Not enough trading cards"));
}

TEST_F(Farm, ThePerkGivesTwoNestsAheadOfTheBuiltOnes) {
	Stock({}, 5, {BuilderItemType::MergeNest1});
	Enter();
	EXPECT_EQ(world->FindAll<SlimeNest>().size(), 2u);
	Preferences::SetString("VT_Purchased", ",slime.master");
	Start();
	Enter();
	EXPECT_EQ(world->FindAll<SlimeNest>().size(), 4u);
}

TEST_F(Farm, ListedAutomaticMergesRunThreeAtATime) {
	Stock(Levels(10, 1), 5);
	MergeControl& farm = Enter();
	auto pairAll = [&] {
		for (MergeSlime* slime : farm.Slimes()) slime->SetEnabled(false); // nobody arrives
		for (int i = 0; i < 5; i++) farm.AutoMergeSlimes(), hand->Wait(0.6f);
		return std::ranges::count_if(farm.Slimes(), [](auto& slime) { return slime->IsAutoMerge(); });
	};
	// Of five pairs three are on their way at once, which makes six slimes; the other four wait.
	EXPECT_EQ(pairAll(), 6);
	farm.Merge(*farm.Slimes()[0].Get(), *farm.Slimes()[1].Get());
	// Two slimes are gone, and the next pair takes their place, so there are six again.
	EXPECT_EQ(pairAll(), 6);
}

TEST_F(Farm, AutomaticMergesSpareWhoIsAskedAboutAndPayEveryNotice) {
	Stock({1, 1, 5, 5, 6}, 6, {BuilderItemType::MergeAutoMerge});
	MergeControl& farm = Enter();
	DropOn(Slime(0), Dustbin());
	ASSERT_TRUE(Shows("Recycle this slime?"));
	// Completes a chain: two fives make a 6, two sixes a 7, two sevens an 8. The ones stay apart
	// as long as the question about one of them is open.
	farm.AddNewSlime(7);
	world->Find<MergeCenser>()->GetComponent<AutoWorking>()->SwitchStatus();
	hand->Wait(20);
	EXPECT_EQ(Sorted(farm.Record().slimeLevelList), (Levels{1, 1, 8}));
	hand->TakeRewards();
	// One notice for the added 7 and one for the merged 8; neither may swallow the other.
	EXPECT_EQ(Owned(ResType::Diamond), 70 + 80);
	ASSERT_TRUE(hand->Press("No"));
	hand->Wait(6);
	EXPECT_EQ(Sorted(farm.Record().slimeLevelList), (Levels{2, 8}));
}

TEST_F(Farm, WorkGoesOnWhileButtonOrDeviceRuns) {
	Stock({5}, 5, {BuilderItemType::MergeAutoMerge, BuilderItemType::MergeAutoSweep});
	Enter();
	ASSERT_TRUE(hand->Press("AutoMerge"));
	EXPECT_FALSE(world->Find<MergeControl>()->IsAutoMergeEnable) << "not before the advert is over";
	hand->Wait(8);
	Start(0, 1e5); // a moved clock doesn't end it
	MergeControl& farm = Enter();
	auto* robot = world->Find<MergeSweep>();
	Vec3 home = robot->object->Position();
	for (float x : {-5.0f, 0.0f, 3.0f}) farm.CreateShit(1, {x, 0, 2}, false);
	hand->Tap(world->Find<MergeCenser>()->object);
	hand->Tap(robot->object);
	EXPECT_TRUE(robot->IsSweeping() && farm.IsAutoMergeEnable.byDevice);
	ASSERT_TRUE(hand->Press("AutoCollect"));
	// Long enough for the device's own period to end, while what the buttons started goes on.
	Pass(70);
	hand->Wait(15);
	EXPECT_FALSE(farm.IsAutoMergeEnable.byDevice);
	EXPECT_TRUE(farm.IsAutoMergeEnable && robot->IsSweeping());
	EXPECT_TRUE(farm.Droppings().empty());
	// After this the sweeping is over and the robot is home, but merging still runs; it ends
	// within the 900 s that follow.
	Pass(600);
	hand->Wait(9);
	EXPECT_LT(Distance(robot->object->Position(), home), 0.4f);
	EXPECT_TRUE(farm.IsAutoMergeEnable);
	Pass(900);
	hand->Wait(1.1f);
	EXPECT_FALSE(farm.IsAutoMergeEnable);
}

TEST_F(Farm, TheWardrobeDressesAndLevelsWhatIsOwned) {
	Stock({3}, 3, {BuilderItemType::MergeSkin1, BuilderItemType::MergeWing, BuilderItemType::MergeWing1});
	GameData& data = *GameData::Instance();
	data.SetResourceByType(ResType::Sugar, 349);
	Enter();
	// Skin115 is locked and leaves 114 on. The first LevelUp takes 100 of the 349 sugar, the
	// second changes nothing.
	ASSERT_TRUE(hand->Dress({"Special", "Skin114", "Skin115", "LevelUp", "LevelUp"}));
	EXPECT_EQ(data.GetSlimeSkinNo(), 114);
	EXPECT_EQ(SkinGameData::Instance().GetSkinLevel(SkinType::Slime, 114), 2);
	EXPECT_EQ(Owned(ResType::Sugar), 249);
	auto& skins = SkinDataConfigSO::Instance()->skinDatas;
	int wing = std::ranges::find(skins, BuilderItemType::MergeWing1, &SkinDataConfigSO::SkinData::unlockBuilderType)->skinId;
	ASSERT_TRUE(hand->Dress({"Wings", "Wing" + std::to_string(wing)}));
	EXPECT_EQ(data.GetWingSkinNo(), wing);
	EXPECT_TRUE(world->FindObject("Showcase/Stand/MergeSlime114"));
	EXPECT_TRUE(world->FindObject("Showcase/Wing/Skill_Wing" + std::to_string(wing)));
}

TEST_F(Farm, WhateverIsLockedInTheWardrobeTellsHowToGetIt) {
	Stock({3}, 3);
	Enter();
	ASSERT_TRUE(hand->Press("Wardrobe"));
	// After each tab come pairs: a cell, and words that its hint must contain. The loop below
	// therefore goes in twos.
	const std::pair<const char*, std::vector<const char*>> ways[] = {{"Normal", {"Skin7", "level 7"}},
	    {"Special", {"Skin123", "daily gift", "Skin121", "capsule machine", "Skin114", "workshop"}},
	    {"Wings", {"Wing2", "Wing Loft to"}}};
	for (auto& [tab, cells] : ways) {
		ASSERT_TRUE(hand->Press(tab));
		for (size_t i = 0; i < cells.size(); i += 2) {
			ASSERT_TRUE(hand->Press(cells[i]));
			bool told = false;
			for (auto* toast : world->FindAll<FlyTipPanel>())
				told |= toast->object->GetInChildren<Text>()->Plain().find(cells[i + 1]) != std::string::npos;
			EXPECT_TRUE(told) << cells[i];
		}
	}
}

TEST_F(Farm, AGiftLookIsSwitchedOnAndOff) {
	Stock({3}, 3);
	GameData& data = *GameData::Instance();
	data.UnlockSlimeSkin(123);
	data.SetGiftSlimeSkin(123);
	// Owned but not chosen, so the first press switches it on and the second off.
	data.ChooseGiftSlimeSkin(123, false);
	data.SetSlimeSkinNo(123);
	Enter();
	ASSERT_TRUE(hand->Press("Wardrobe"));
	for (bool isGift : {true, false}) {
		ASSERT_TRUE(hand->Press("Switch"));
		EXPECT_EQ(Shows("Daily gift"), isGift);
		EXPECT_EQ(bool(world->FindObject("Showcase/Stand/MergeSlime123_gift")), isGift);
	}
}

TEST_F(Farm, IsWholeOnATabletToo) {
	Enter();
	for (Int2 screen : {Int2{1024, 768}, {2340, 1080}}) {
		world->Get<Screen>().Resize(screen);
		View view = world->Find<Camera>()->GetView();
		for (const char* thing : {"Showcase", "Censer", "Dustbin"}) {
			// One unit further out than the middle, on the side where the thing stands, so that
			// more than its centre has to be in the picture.
			Vec3 middle = world->FindDeep(thing)->Position(), outside = middle + Vec3(middle.x < 0 ? -1 : 1, 0, 0);
			float x = view.ToScreen(outside).x;
			EXPECT_TRUE(x > 0 && x < float(screen.x)) << thing << " ends at " << x << " of " << screen.x;
		}
	}
}
