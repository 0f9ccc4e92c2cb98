/*
 * Checks how GameData keeps the player's progress: resources, unlocked bodies and modes, skins,
 * collections and records, and how GotchaGameData draws prizes. Most tests change something
 * through GameData and then read it back, look at the stored preferences, or compare the events
 * that were sent. Calling ClearData drops the loaded state, so the next question must be answered
 * from storage, as after a restart. Collections are followed further into TaskManager, which holds
 * their count.
 */
#include "game/data/GameData.h"

#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "game/core/EventManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/data/Gotcha.h"
#include "game/missions/rules/TaskManager.h"

using ResType = GameConstant::ResType;
using GameType = GameConstant::GameType;
using RoleType = GameConstant::RoleType;

namespace {
// Writes down the events GameData sends, so a test can check which came, how often and in what
// order. The listeners belong to the bus object, which also carries the EventManager.
class GameDataTest : public testing::Test {
protected:
	World world{{.assets = {AssetsFolder()}}};
	SceneObject* bus = world.Create("bus");
	std::string heard; // the names of events, in order
	GameDataTest() {
		bus->AddComponent<EventManager>();
		Listen(GameConstant::EVENT_RESOURCE_UPDATE, "resource ");
		Listen(GameConstant::EVENT_TEMP_RESOURCE_UPDATE, "temp ");
		Listen(GameConstant::EVENT_MERGE_TOPLEVEL_CHANGE, "top ");
		Listen(GameConstant::EVENT_SLIME_SKIN_CHANGE, "skin ");
		// These two events carry a value, and the value itself is written down. A change of coins
		// therefore reads "resource Coin ".
		EventManager::StartListening(
		    GameConstant::EVENT_RESOURCE_UPDATE_BYTYPE, bus, [this](ResType type) { heard += ToText(type) + " "; });
		EventManager::StartListening(
		    GameConstant::EVENT_FINISH_GAMEPROCESS, bus, [this](const std::string& key) { heard += key + " "; });
	}
	void Listen(const BusEvent<>& event, const char* name) {
		EventManager::StartListening(event, bus, [this, name] { heard += name; });
	}
	GameData& data() { return *GameData::Instance(); }
	// Reading empties the record, so each expectation sees only what was sent since the last one.
	std::string Heard() { return std::exchange(heard, ""); }
};
} // namespace

TEST_F(GameDataTest, ResourcesAreStoredAndAnnounced) {
	EXPECT_EQ(data().GetResourceByType(ResType::Coin), 0);
	// An amount of 0 must neither send an event nor create the stored key.
	data().AddResourceByType(ResType::Coin, 0);
	data().UseResourceByType(ResType::Coin, 0);
	EXPECT_EQ(Heard(), "");
	EXPECT_FALSE(GamePlayerPrefs::HasKey("RES_TYPECoin"));
	data().AddResourceByType(ResType::Coin, 30);
	EXPECT_EQ(Heard(), "resource Coin ");
	// Spending more than there is stops at 0 instead of going negative, and is still announced.
	data().UseResourceByType(ResType::Coin, 50);
	EXPECT_EQ(data().GetResourceByType(ResType::Coin), 0);
	EXPECT_EQ(Heard(), "resource Coin ");

	// This resource is the difference of two stored counters: 5 watched less 2 used leaves 3.
	GamePlayerPrefs::SetInt("RewardAdCount", 5);
	GamePlayerPrefs::SetInt("UseRewardAdCount", 2);
	EXPECT_EQ(data().GetResourceByType(ResType::Reward), 3) << "ads watched in advance";
}

TEST_F(GameDataTest, RunResourcesEndWithTheRun) {
	data().InitTempStageRes();
	EXPECT_EQ(Heard(), "");
	data().AddTempRes(ResType::Key, 2);
	// There is no gold to spend, so it stays at 0, but the attempt is announced. With the adding
	// and the clearing that makes the three events expected below; the start of the run is silent.
	data().UseTempRes(ResType::Gold, 3);
	EXPECT_EQ(data().GetTempResByType(ResType::Key), 2);
	EXPECT_EQ(data().GetTempResByType(ResType::Gold), 0);
	data().ClearTempStageRes();
	EXPECT_EQ(data().GetTempResByType(ResType::Key), 0);
	EXPECT_EQ(Heard(), "temp temp temp ");
	// Resources of a run must not leak into the stored ones.
	EXPECT_FALSE(GamePlayerPrefs::HasKey("RES_TYPEKey"));
}

TEST_F(GameDataTest, TakenBodiesQueueToBeUnlocked) {
	EXPECT_TRUE(data().IsRoleTypeUnlock(RoleType::Goobin));
	// The second 7 is already waiting and Goobin is already unlocked, so neither joins the queue.
	data().AddRoleTypeToPrepareUnlock(RoleType(7));
	data().AddRoleTypeToPrepareUnlock(RoleType(3));
	data().AddRoleTypeToPrepareUnlock(RoleType(7));
	data().AddRoleTypeToPrepareUnlock(RoleType::Goobin);
	EXPECT_EQ(GamePlayerPrefs::GetString("PrepareUnlockData"), "7,3");
	// Asking for the next body also takes it out of the stored queue, which is why 3 follows after
	// the reload.
	EXPECT_EQ(data().GetNextPrepareUnlockRole(), RoleType(7));
	GameData::ClearData(); // as after a start
	EXPECT_EQ(data().GetNextPrepareUnlockRole(), RoleType(3));
	EXPECT_EQ(data().GetNextPrepareUnlockRole(), RoleType::None);

	data().UnlockRoleType(RoleType(7));
	// Damaged entries must not cost the player the good ones. 7 and 4 are read although "x" and an
	// empty entry stand before them, while "12y" doesn't count as 12. The mark of a new body is
	// stored apart from this list and survives the reload.
	GamePlayerPrefs::SetString("UnlockData", "x,,7, 9 ,12y,4");
	GameData::ClearData();
	EXPECT_TRUE(
	    data().IsRoleTypeUnlock(RoleType(7)) && data().IsRoleTypeUnlock(RoleType(4)) && data().IsNewRoleType(RoleType(7)));
	EXPECT_FALSE(data().IsRoleTypeUnlock(RoleType(12)));
	data().ClearNewRoleType();
	EXPECT_FALSE(data().IsNewRoleType(RoleType(7)));
}

TEST_F(GameDataTest, FlagsAndModesOpenOnce) {
	data().FinishGameProcess(GameConstant::Process_FinishLearning);
	// Finishing the same step again sends no second event.
	data().FinishGameProcess(GameConstant::Process_FinishLearning);
	EXPECT_EQ(Heard(), "Process_FinishLearning ");
	EXPECT_FALSE(data().IsGameTypeUnlock(GameType::Race));
	// Race is still locked, and asking it to wait opens it instead.
	data().SetGameStatus(GameType::Race, GameData::GameStatus::Wait);
	EXPECT_EQ(data().GetGameStatus(GameType::Race), GameData::GameStatus::Unlocked);
	data().UnlockGame(GameType::Merge);
	data().UnlockGame(GameType::Potato); // not among those that count
	EXPECT_EQ(data().GetUnlockGameCount(), 2);
}

TEST_F(GameDataTest, TheBestFarmSlimeIsWornUnlessASpecialSkinIs) {
	data().SetMergeTopLevel(5);
	EXPECT_EQ(Heard(), "top skin ");
	EXPECT_EQ(data().GetSlimeSkinNo(), 5);
	// A lower level is ignored, since the top level only rises.
	data().SetMergeTopLevel(4);
	EXPECT_EQ(data().GetMergeTopLevel(), 5);
	data().SetSlimeSkinNo(104);
	// Throws away the events of putting on the skin, so that only those of the new level are
	// compared.
	Heard();
	data().SetMergeTopLevel(6);
	EXPECT_EQ(data().GetSlimeSkinNo(), 104);
	EXPECT_EQ(Heard(), "top ");
	data().SetSlimeSkinNo(99);
	EXPECT_EQ(data().GetSlimeSkinNo(), 1) << "there is no such skin";
}

TEST_F(GameDataTest, ACollectionCountsWithItsLastPiece) {
	// Each collection is left one piece short: wing 14, the SurviveStage game and the Bullet grade
	// are missing. Race is finished twice to show that a repeat doesn't stand in for the missing
	// game.
	for (int skin = 101; skin <= 113; skin++) data().UnlockSlimeSkin(skin);
	for (int wing = 2; wing <= 13; wing++) data().UnlockWingSkin(wing);
	for (GameType game : {GameType::Clean, GameType::Race, GameType::Race, GameType::Sweeping}) data().FinishMiniGame(game);
	for (const char* grade : {"TowerA", "TowerB", "TowerC", "TowerD"})
		GamePlayerPrefs::SetInt(std::string("AmmoUpGrade") + grade, 100);
	// The grades were written straight into the preferences, so GameData has to be asked to look
	// at them.
	data().CheckMainSceneTowerFull();
	const TaskName collections[] = {TaskName::GetAllVipSkin1, TaskName::PlayAllSmallGame, TaskName::TowerFull};
	for (TaskName collection : collections) EXPECT_EQ(TaskManager::GetTaskData(collection), 0) << ToText(collection);

	data().UnlockWingSkin(14);
	data().FinishMiniGame(GameType::SurviveStage);
	GamePlayerPrefs::SetInt("AmmoUpGradeBullet", 100);
	data().CheckMainSceneTowerFull();
	for (TaskName collection : collections) EXPECT_EQ(TaskManager::GetTaskData(collection), 1) << ToText(collection);
	// There are 13 skins from 101 to 113 and 13 wings from 2 to 14. The task counts one kind, not
	// the 26 of both.
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::GetVipSkin), 13);
}

TEST_F(GameDataTest, RecordsOnlyRiseAndRichesDontTurnIntoDebts) {
	// Records are kept in whole seconds, cut and not rounded: 90.6 becomes 90. The last record
	// follows each run, the best one only rises.
	data().SetSimulateRecord(90.6);
	data().SetSimulateRecord(30);
	EXPECT_EQ(data().GetSimulateBestRecord(), 90);
	EXPECT_EQ(data().GetSimulateLastRecord(), 30);
	data().SetPotatoMaxWave(7);
	data().SetPotatoMaxWave(3);
	EXPECT_EQ(data().GetPotatoMaxWave(), 7);
	EXPECT_EQ(data().GetPotatoMaxWaveEasy(), 0);
	// The sum of 4,000,000,000 doesn't fit into an int, whose largest value is 2,147,483,647, so
	// the amount has to stop there.
	for (int i = 0; i < 2; i++) data().AddResourceByType(ResType::Coin, 2'000'000'000);
	EXPECT_EQ(data().GetResourceByType(ResType::Coin), std::numeric_limits<int>::max());
}

TEST_F(GameDataTest, PrizesAreDrawnByWeightAndWonOnce) {
	// Replaces the shipped prizes by three whose weights add up to 100, so skin2 should come in
	// about 300 of 1000 draws.
	auto& pool = const_cast<GotchaDataSo*>(GotchaDataSo::Instance())->itemDataList;
	pool = {{"skin1", 10}, {"skin2", 30}, {"wing2", 60}};
	GotchaGameData& won = GotchaGameData::Instance();
	using Pool = GotchaDataSo::GotchaPoolType;
	auto countOf = [&] {
		std::map<std::string, int> counts;
		for (int i = 0; i < 1000; i++) counts[won.ChooseGotcha(Pool::GotchaPool1)]++;
		return counts;
	};
	EXPECT_NEAR(countOf()["skin2"], 300, 60);
	// Marks the prize as won without handing over the skin, unlike UnlockGotcha, which does both.
	won.UnlockOnly("skin2");
	EXPECT_FALSE(data().IsSlimeSkinUnlock(2));
	EXPECT_EQ(countOf().count("skin2"), 0u);
	won.UnlockGotcha("wing2");
	won.UnlockGotcha("wing2");
	won.UnlockGotcha("wing99"); // in no pool
	EXPECT_TRUE(data().IsWingSkinUnlock(2));
	// A skin gained outside the draw is also entered as won. Nothing is left in the pool then, and
	// the draw answers with an empty key.
	data().UnlockSlimeSkin(1); // bought elsewhere
	EXPECT_EQ(won.unlockedGotchaList, (std::vector<std::string>{"skin2", "wing2", "skin1"}));
	EXPECT_EQ(won.ChooseGotcha(Pool::GotchaPool1), "");
	// Reads the stored record afresh to show that the wins were saved and not just remembered.
	EXPECT_EQ(GotchaGameData::LoadData(GotchaGameData::Key).unlockedGotchaList.size(), 3u);
}
