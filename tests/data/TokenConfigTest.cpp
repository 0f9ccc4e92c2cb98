/*
 * Checks how many tokens a player can earn: the amounts rolled by DropCalculator, the daily limit
 * kept by TokenGameData, and the tuning in TokenConfig. A TokenDay is one start of the game at a
 * chosen time. Several of them on the same save folder play out successive starts, each reading
 * what the one before left behind. Tokens either count at once or wait as pending until they are
 * paid out, and both use up the day's limit.
 */
#include "game/data/TokenConfig.h"

#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/DateUtils.h"
#include "game/data/GameData.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/run/rules/PlayerGameState.h"
#include "game/store/rules/IapManager.h"
#include "tests/Content.h"
#include "tests/Device.h"
#include "tests/TempFolder.h"
#include "tests/TimeServer.h"

namespace {

/// The game's rules on some day, with or without network time, after the day's check.
struct TokenDay {
	// Device and time server are set to the same moment, days after a fixed noon. Fractions stay
	// within the day: 0.1 is 2.4 hours later.
	TokenDay(const TempFolder& saves, double days, bool online = true, const std::string& moreAssets = "")
	    : server(TimeServer::At(DeviceClock::Noon + days * 86400)), world(Options(saves, days, online, moreAssets)) {
		// Network time arrives only while frames run, so the loop waits for it before the day is
		// checked. Offline the check runs on device time alone.
		DateUtils::InitDate();
		while (online && !DateUtils::IsNetworkTime()) world.Frame(0.01f);
		BuilderGameData::Instance().Unlock(BuilderItemType::BuildingGotcha);
		TokenGameData::InitTokenGameDataByDay();
	}
	// Runs while the world still exists, since members are destroyed after this body. The next
	// TokenDay on the same folder depends on it.
	~TokenDay() { GamePlayerPrefs::SaveImmediate(); }
	World::Options Options(const TempFolder& saves, double days, bool online, const std::string& moreAssets) {
		device.Pass(days * 86400);
		World::Options options = device.Options();
		options.assets = {AssetsFolder()};
		if (!moreAssets.empty()) options.assets.push_back(moreAssets);
		options.dataDir = saves.path;
		options.headless = true;
		options.picture = false;
		if (online) options.timeServer = server.Name();
		return options;
	}
	static int Owned() { return GameData::Instance()->GetResourceByType(GameConstant::ResType::Token); }
	static TokenGameData& Record() { return TokenGameData::Instance(); }

	// The order of these three matters: Options uses device and server while world is being built,
	// so both must be declared before it.
	DeviceClock device;
	TimeServer server;
	World world;
};

TEST(DropCalculator, AmountsAndChances) {
	DropCalculator drops{{0.2f, 1, 4, 6, 10}, 200};
	// The results fit 1 + roll * 4, rounded: 0.9 gives 4.6 and so 5, and 0.05 gives 1.2 and so 1.
	// Further on, at 50, the top of the range is higher.
	for (auto [roll, amount] : {std::pair(0.75f, 4), {0.25f, 2}, {0.9f, 5}, {0.05f, 1}})
		EXPECT_EQ(drops.Amount(10, roll), amount);
	EXPECT_EQ(drops.Amount(50, 0.9f), 6);
	EXPECT_FLOAT_EQ(drops.Chance(10, 2), 0.45f);
	EXPECT_FLOAT_EQ(drops.Chance(99, 4), 0.05f);

	World world({});
	// With 198 of 200 already used, the first drop is cut to the 2 that are left and the next one
	// gives nothing.
	drops = {{1, 5, 4, 5, 10}, 200, 198};
	EXPECT_EQ(drops.CalculateDrop(1, 0), 2);
	EXPECT_EQ(drops.CalculateDrop(2, 1), 0);
}

TEST(TokenGameData, OnlyNetworkTimeBeginsADay) {
	TempFolder saves;
	struct Start {
		double days;
		bool online, runs;
		int left;
	};
	// The starts build on each other. Offline nothing begins, and network time then opens the day
	// with 200. Each running start spends 30, so the same day goes on offline with 170. The next
	// day offline still shows the old 140 and gives nothing, until network time sets it back to
	// 200.
	for (Start start : {Start{0, false, false, 0}, {0, true, true, 200}, {0.1, false, true, 170}, {1, false, false, 140},
	         {1, true, true, 200}}) {
		TokenDay day(saves, start.days, start.online);
		EXPECT_EQ(TokenGameData::CanGetToken(), start.runs) << start.days;
		EXPECT_EQ(day.Record().leftDrops, start.left) << start.days;
		EXPECT_FALSE(day.Record().isEventClose);
		if (start.runs) TokenGameData::AddToken(30);
	}
}

TEST(TokenGameData, TheTuningSetsDatesAndLimit) {
	TempFolder saves;
	{
		TokenDay day(saves, 0);
		TokenGameData::AddToken(120);
	}
	// Laid over the shipped assets, this file replaces the tuning for the starts below.
	Content content{{"Config/TokenConfig.json",
	    R"({"type": "TokenConfig", "OneDayMaxLimit": 300, "startDate": "2024-03-01", "endDate": "2024-03-07",
	        "MainTokenData": {"constantMaxBossAmount": 1}})"}};
	{
		TokenDay day(saves, 0.1, true, content.Folder());
		// The new limit holds in the middle of the day, less what was already earned: 300 - 120.
		EXPECT_EQ(day.Record().leftDrops, 180);
		EXPECT_EQ(day.world.errorCount, 1) << "the wave run has no boss amount";
	}
	TokenDay day(saves, 1, true, content.Folder());
	EXPECT_FALSE(TokenGameData::CanGetToken());
	EXPECT_TRUE(day.Record().isEventClose);
}

TEST(TokenGameData, PendingTokensCountAgainstTheLimit) {
	TempFolder saves;
	TokenDay day(saves, 0);
	// The third drop is cut to 20, because 90 + 90 leave no more of the 200.
	for (int drop : {90, 90, 90}) TokenGameData::AddTokenDelay(drop);
	EXPECT_EQ(TokenGameData::GetTempToken(), 200);
	EXPECT_FALSE(TokenGameData::CanGetToken());
	// The stage reward finds no room under the limit, and it doesn't pay out the pending tokens
	// here either.
	TokenGameData::CheckMainStageReward();
	EXPECT_EQ(day.Owned(), 0);
	TokenGameData::ApplyTokenAdd();
	// A second call must not pay the same tokens again.
	TokenGameData::ApplyTokenAdd();
	EXPECT_EQ(day.Owned(), 200);
	EXPECT_EQ(day.Record().leftDrops, 0);
}

TEST(TokenGameData, ADropIsSavedInItsFrameAndBelongsToItsDay) {
	TempFolder saves;
	{
		TokenDay day(saves, 0);
		TokenGameData::AddTokenDelay(8);
		day.world.Frame(0.01f);
		EXPECT_TRUE(GamePlayerPrefs::IsSaved());
	}
	// The 8 pending tokens are paid at the next start but count for the day they fell on, so the
	// new day has its full 200 and not 192.
	TokenDay next(saves, 1);
	EXPECT_EQ(next.Owned(), 8);
	EXPECT_EQ(next.Record().leftDrops, 200);
}

TEST(TokenGameData, BothModesShareOneBonus) {
	TempFolder saves;
	TokenDay day(saves, 0);
	TokenGameData::AddTokenDelay(7);
	// Wave 39 pays only the 7 pending tokens. Wave 40 brings the bonus of 50, and the two calls
	// after it add nothing, in whichever mode.
	TokenGameData::CheckPotatoStageReward(39);
	EXPECT_EQ(day.Owned(), 7);
	TokenGameData::CheckPotatoStageReward(40);
	TokenGameData::CheckMainStageReward();
	TokenGameData::CheckPotatoStageReward(45);
	EXPECT_EQ(day.Owned(), 57);
}

TEST(TokenConfig, ARunBringsAboutHalfADayAndThePackageDoublesIt) {
	TempFolder saves;
	TokenDay day(saves, 0);
	auto mean = [](const char* tuning) {
		constexpr int Runs = 200;
		int tokens = 0;
		// Calculate only works out an amount, so the player's tokens stay at 0 through all these
		// runs. CalculatePotato below also hands them over.
		for (int run = 0; run < Runs; run++) tokens += CurrentAssets().Load<TokenConfig>(tuning)->Calculate();
		return double(tokens) / Runs;
	};
	double plain = mean("Config/TokenConfig");
	EXPECT_NEAR(plain, 100, 25);
	EXPECT_NEAR(mean("Config/VipTokenConfig") / plain, 2, 0.15) << "as the store says";
	EXPECT_EQ(day.Owned(), 0);
	int granted = TokenConfig::Instance()->CalculatePotato();
	EXPECT_GT(granted, 0);
	EXPECT_EQ(day.Owned(), granted);
}

TEST(TokenGameData, ThePackageRaisesTheLimitInMidRun) {
	TempFolder saves;
	TokenDay day(saves, 0);
	auto killElites = [] {
		// So many kills that the limit, not luck, decides the total.
		for (int kill = 0; kill < 500; kill++) TheRun().ChanceToGetToken();
	};
	GameData::SetCurrentGameType(GameConstant::GameType::EndlessStage);
	TheRun().ClearItem();
	killElites();
	EXPECT_EQ(TokenGameData::GetTotalDrops(), 200);
	IapManager::Instance()->SetPurchased(IapManager::Instance()->GetAvailableProductId(VipMasterType::vipToken));
	// The purchase is entered first and then applied. The same run goes on afterwards, with a
	// limit of 400 instead of 200.
	IapManager::Instance()->SetStatus();
	killElites();
	EXPECT_EQ(TokenGameData::GetTotalDrops(), 400);
}

} // namespace
