/*
 * Takes the GameManager through days, restarts, pauses, rounds, coins and purchases on a device
 * whose clock the test moves. The fixture holds one clock, one save folder and at most one World.
 * Start ends the old World and builds a new one over the same folder, so progress passes from one
 * to the next through the saves. A GameManager reference is good until the next Start, which
 * destroys the World it belongs to.
 */
#include "game/core/GameManager.h"

#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "game/core/bridge/GameReportManager.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/DateUtils.h"
#include "game/core/util/TavroUtils.h"
#include "game/data/GameData.h"
#include "game/data/tables/EconomyTables.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/store/rules/IapManager.h"
#include "tests/Device.h"
#include "tests/TempFolder.h"
#include "tests/TimeServer.h"

using GameConstant::ResType;

namespace {
constexpr double Hour = 3600, Day = 24 * Hour;

/// One player's device, on which the game is started again and again.
class Managing : public testing::Test {
protected:
	// The local offset is taken off a noon in UTC: at UTC+1 the clock goes back to 11:00 UTC,
	// which is 12:00 there.
	Managing() { device.Pass(-double(localtime(&noon)->tm_gmtoff)); } // noon here, wherever that is

	/// Ends the program if it runs, and starts it after a while.
	GameManager& Start(double later = 0) {
		// First of all, so that the old program ends at its own time and is done with the folder
		// before the new one opens it.
		world.reset();
		device.Pass(later);
		World::Options options = device.Options();
		options.assets = {AssetsFolder()};
		options.dataDir = saves.path;
		options.headless = true;
		options.picture = false;
		options.timeServer = timeServer;
		world = std::make_unique<World>(options);
		reports.clear();
		// Has to be in place before the manager is asked for below, because the reports of its
		// start are expected in `reports`. The character behind "day," is kept as the day, which
		// is enough for days of one digit.
		AnswerTheGame([this](const std::string& method, const std::vector<NativePort::Value>& arguments) {
			if (method == "AnalyticsCustom") {
				std::string parameters = std::get<std::string>(arguments[1]);
				reports += std::get<std::string>(arguments[0]) + " " + parameters.substr(parameters.find("day,") + 4, 1) + " ";
			}
			return NativePort::Value();
		});
		return *GameManager::Instance();
	}
	// The same program goes on here, so this must not count as another start.
	void ComeBack(double later) {
		world->SetFocus(false);
		device.Pass(later);
		world->SetFocus(true);
	}
	static int Amount(ResType type) { return GameData::Instance()->GetResourceByType(type); }

	time_t noon = time_t(DeviceClock::Noon);
	DeviceClock device;
	TempFolder saves;
	std::string timeServer;
	std::string reports; // of this start, each with its day
	// Declared last and thus destroyed first, while the folder and the clock it uses still exist.
	std::unique_ptr<World> world;
};
} // namespace

TEST_F(Managing, CountsDaysAndStartsAndGivesTheFirstPresentOnce) {
	Start();
	int present = Amount(ResType::Coin);
	EXPECT_GT(present, 0);
	EXPECT_EQ(reports, "Install 0 Active 1 SessionStart 1 ");

	// The times add up from the first start at noon: 13:00, 23:59:59, 00:00:01, 01:00, 02:00 and
	// then 30 days later. `starts` begins anew with each day played: coming back after midnight
	// makes it 1, and the restart at 02:00 makes it 2.
	struct {
		double later;
		bool restart; // else it only comes back to the front
		int day, starts;
		const char* reports;
	} steps[] = {
	    {Hour, true, 1, 2, "SessionStart 1 "}, {11 * Hour - 1, false, 1, 2, ""}, // a second before midnight
	    {2, false, 2, 1, ""}, {Hour, false, 2, 1, ""}, {Hour, true, 2, 2, "SessionStart 2 "},
	    {30 * Day, true, 3, 1, "Active 3 SessionStart 3 "}, // days without play don't count
	};
	for (auto& step : steps) {
		reports.clear();
		step.restart ? void(Start(step.later)) : ComeBack(step.later);
		SCOPED_TRACE(DateUtils::GetDateTimeNowCheckCheat().Text());
		EXPECT_EQ(GameManager::Instance()->GetGamePlayDay(), step.day);
		EXPECT_EQ(GameManager::Instance()->GetTodayPlayCount(), step.starts);
		EXPECT_EQ(reports, step.reports);
		EXPECT_EQ(Amount(ResType::Coin), present);
	}
	// Starts are kept under the date, so the 2 of the first day are still there.
	EXPECT_EQ(GamePlayerPrefs::GetInt("2024-03-07"), 2);
	EXPECT_EQ(GamePlayerPrefs::GetInt("PLAY_DAY"), 3);
}

TEST_F(Managing, ALateAnswerAndMidnightBringTheNewDay) {
	TimeServer server(TimeServer::At(device.clock + Day), true); // the device's clock is a day behind
	timeServer = server.Name();
	GameManager& game = Start();
	auto play = [&] {
		// No restart and no change of focus, just 1.5 s of frames: the manager has to notice a new
		// day by itself.
		for (int i = 0; i < 15; i++) world->Frame(0.1f);
		return game.GetGamePlayDay();
	};
	EXPECT_EQ(play(), 1);
	server.Answer();
	// The answer comes in real time, not in the world's, hence the short sleeps, with a limit in
	// case it stays away.
	for (int i = 0; i < 5000 && !DateUtils::IsNetworkTime(); i++) usleep(1000), world->Frame(0.01f);
	EXPECT_EQ(play(), 2);
	device.Pass(13 * Hour);
	EXPECT_EQ(play(), 3);
}

TEST_F(Managing, SettingTheDevicesClockBringsNoNewDay) {
	GameManager& game = Start();
	for (int i = 0; i < 5; i++) {
		world->Frame(0.1f);
		// This turns the clock alone, whereas Pass lets time go by. Five days on the clock with
		// about five seconds gone must still be day 1.
		device.clock += Day;
		ComeBack(1);
	}
	EXPECT_EQ(game.GetGamePlayDay(), 1);
}

TEST_F(Managing, KeepsEverySecondPlayedAlsoInAPause) {
	Start().GamePause();
	GamePlayerPrefs::SaveImmediate(); // from here on only the time changes
	for (int i = 0; i < 35; i++) world->Frame(0.1f);
	GameManager& again = Start(Hour);
	for (int i = 0; i < 15; i++) world->Frame(0.1f);
	// Whole seconds count in each start: 3 of the 3.5 s in the pause and 1 of the 1.5 s here make
	// 4.
	EXPECT_EQ(again.GetGamePlayTime(), 4);
	EXPECT_EQ(again.GetThisSessionTime(), 1);
	EXPECT_EQ(again.GetLastPlayTime(), 638454096000000000) << "that noon in steps of 100 ns";
}

TEST_F(Managing, ARoundIsNeverBothWonAndLost) {
	GameManager& game = Start();
	std::string heard;
	game.OnGameStateChange.Add([&](GameState state) { heard += ToText(state) + " "; });
	using enum GameState;
	// Prepare is the state at the start and the second Playing changes nothing, so neither is
	// heard. Fail after Success and Success after Fail are refused; Playing or Prepare has to come
	// between them.
	for (GameState state : {Prepare, Playing, Playing, Success, Fail, Playing, Fail, Success, Prepare, Fail})
		game.ChangeGameState(state);
	EXPECT_EQ(heard, "Playing Success Playing Fail Prepare Fail ");
}

TEST_F(Managing, TimeStandsUntilTheLastPauseEnds) {
	GameManager& game = Start();
	// If this were counted as one resume ahead, it would cancel the first of the two pauses below.
	game.GameResume(); // as each loading screen does; it is not kept for later
	TavroUtils::SlowMotion(0.2f, 0.1f);
	game.GamePause();
	game.GamePause();
	game.GameResume();
	TavroUtils::TimeScale(0.2f);
	EXPECT_EQ(world->time.scale, 0);
	for (int i = 0; i < 5; i++) world->Frame(0.1f); // the slow motion ends meanwhile
	EXPECT_TRUE(GameManager::IsGamePause());
	EXPECT_EQ(world->time.scale, 0);
	game.GameResume();
	EXPECT_FALSE(GameManager::IsGamePause());
	// Neither the slow motion from before the pause nor the scale asked for during it may be left
	// over.
	EXPECT_EQ(world->time.scale, 1);
}

TEST_F(Managing, CountsCoinsAndStages) {
	GameManager& game = Start();
	std::string heard;
	game.OnCoinChange.Add([&](bool smooth) { heard += smooth ? "smooth " : "at once "; });
	game.AddCoinDelaySmooth(1234, 0.15f);
	// The coins are still on their way for 0.15 s, so there is nothing to spend yet. A refused
	// payment must not be heard as a change either.
	EXPECT_FALSE(game.UseCoin(1));
	for (int i = 0; i < 3; i++) world->Frame(0.1f);
	EXPECT_EQ(game.GetShowCurrentCoin(), "1,234");
	EXPECT_TRUE(game.UseCoin(1234));
	EXPECT_EQ(heard, "smooth at once ");

	// The names go round: behind GameScene2 comes GameScene1 again.
	for (const char* name : {"GameScene1", "GameScene2", "GameScene1"}) {
		EXPECT_EQ(game.GetCurrentLevelName(), name);
		game.AddStageLevel();
	}
	EXPECT_EQ(GameReportManager::GetModeLevel(12, 5, true), 212005);
}

TEST_F(Managing, APackageIsGrantedWholeOrNotAtAll) {
	struct {
		const char* resInfo;
		bool bundle;
		int diamonds, cards; // 0: refused
	} cases[] = {{"Diamond:500,Card:20", false, 500, 20}, {"Diamond:500,Silver:1", false, 0, 0},
	    {"Diamond:500,Card", false, 0, 0}, {"Diamond:-5", false, 0, 0}, {"1,2,3,0", true, 2, 3}, {"1,2,3,4,5", true, 0, 0}};
	GameManager& game = Start();
	for (auto& c : cases) {
		// Columns are parted by %^%, so this row has the key, two empty columns and the contents
		// last.
		IapTemplate::SetSerializeCsv(std::string("pack%^%%^%%^%") + c.resInfo);
		// Both begin at 0, so an amount left after a refusal shows a package that was granted in
		// part: "Diamond:500,Silver:1" must not leave the 500 behind.
		for (ResType type : {ResType::Diamond, ResType::Card}) GameData::Instance()->SetResourceByType(type, 0);
		EXPECT_EQ(c.bundle ? game.AddResByIapPackage("pack") : game.AddResByIapRewards("pack"), c.diamonds > 0) << c.resInfo;
		EXPECT_EQ(Amount(ResType::Diamond), c.diamonds) << c.resInfo;
		EXPECT_EQ(Amount(ResType::Card), c.cards) << c.resInfo;
	}
}

TEST_F(Managing, WhatComesWithAPurchaseIsGivenOnceAndNeverLost) {
	Start();
	int before = Amount(ResType::Diamond);
	IapManager::Instance()->SetPurchased(IapManager::Instance()->GetAvailableProductId(VipMasterType::wing01));
	// "Diamant" is no resource, so nothing can be given. The gift must not be marked as given
	// either, or the starts below would not make up for it.
	IapTemplate::SetSerializeCsv("rewards_wing01%^%%^%wing01%^%Diamant:120"); // a faulty table
	IapManager::Instance()->SetStatus();
	EXPECT_EQ(Amount(ResType::Diamond), before);
	for (int day = 0; day < 3; day++) { // mended by the next version
		// Three starts, but 120 just once: the first one makes up for the gift and the others must
		// see that it was given.
		Start(Day);
		IapManager::Instance()->SetStatus();
		EXPECT_EQ(Amount(ResType::Diamond), before + 120);
	}
}

TEST_F(Managing, TheDevelopersPresentOpensEverything) {
	Start().AddTestRes();
	EXPECT_EQ(Amount(ResType::Reward), 1000);
	EXPECT_EQ(GameData::Instance()->GetTempResByType(ResType::Hammer), 5);
	for (const ItemDataSO* item : ItemDataControl::Instance()->itemDataList) EXPECT_TRUE(item->IsUsed());
	EXPECT_EQ(world->errorCount, 0);
}
