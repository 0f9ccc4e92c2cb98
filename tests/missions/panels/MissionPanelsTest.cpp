/*
 * Visits the mission and daily gift windows as a player would and measures what each visit pays. A
 * Customer plays the game on saves in a TempFolder, so that a second Customer on the same folder
 * is the same player after a restart. The date comes from the time that a Customer starts with or
 * from Sleep. GainsOf compares all resources before and after an action, which lets a test state
 * the whole gain in one line and notice anything paid by mistake.
 */
#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "game/data/GameConfig.h"
#include "game/data/tables/EconomyTables.h"
#include "game/missions/panels/DailyPanel.h"
#include "game/missions/panels/MissionPanel.h"
#include "tests/store/Customer.h"

using GameConstant::ResType;

namespace {
constexpr double WholeDay = 24 * 3600; // s

/// What the player gains meanwhile: "Coin 300".
template <class Do>
std::string GainsOf(Do act) {
	std::map<ResType, int> before;
	for (ResType type : AllOf<ResType>()) before[type] = Amount(type);
	// The action answers with an empty text when it went well. Its gains are worded even if it
	// didn't.
	EXPECT_EQ(act(), "");
	std::string gains;
	// The map is sorted, so gains stand in the order of ResType and not in the order they came. A
	// loss would show as a negative number.
	for (auto [type, amount] : before)
		if (Amount(type) != amount)
			gains += (gains.empty() ? "" : ", ") + ToText(type) + " " + std::to_string(Amount(type) - amount);
	return gains;
}
std::string GiftOfToday(Customer& game) {
	return GainsOf([&] { return game.shopper.TakeDailyGift(); });
}
} // namespace

TEST(HomeButtons, TheirKeysCloseWhatTheyOpened) {
	TempFolder saves;
	Customer game(saves);
	auto& input = game.world.Get<Input>();
	// The same key opens and closes, and each does so twice, to show that closing leaves the
	// window ready for the next time.
	for (auto [key, panel] :
	    {std::pair("m", "MissionPanel/Window/Close"), {"g", "DailyPanel/Window/Close"}, {"b", "FullShop/Window/Close"}})
		for (bool opens : {true, false, true, false}) {
			input.PressKey(key), game.Play(0.1f);
			input.ReleaseKey(key), game.Play(0.5f);
			EXPECT_EQ(game.Widget(panel) != nullptr, opens) << key;
		}
}

TEST(DailyBonus, GivesOneCardADateAndSkipsNone) {
	TempFolder saves;
	// Going back from date 1 to 0 pays nothing, nor does date 1 a second time. Date 7 gives the
	// fourth card and not the eighth: days without a visit cost no card. Date 10 brings a skin in
	// place of a resource, and date 11 starts the second week with 300 * 1.5 = 450.
	const std::pair<int, const char*> visits[] = {{0, "Coin 300"}, {0, ""}, {1, "Diamond 150"}, {0, ""}, {1, ""}, {2, "Screw 40"},
	    {7, "Card 20"}, {8, "Sugar 50"}, {9, "Diamond 300"}, {10, ""}, {11, "Coin 450"}};
	double restart = 0; // s
	for (auto [date, gift] : visits) {
		// The extra minute makes each start a different moment, even on the same date.
		Customer game(saves, date * WholeDay + (restart += 60));
		EXPECT_EQ(GiftOfToday(game), gift) << date;
		EXPECT_EQ(GameData::Instance()->GetSlimeSkinNo() == 123, date >= 10) << date;
		EXPECT_FALSE(game.Widget("DailyBtn/Dot"));
	}
}

TEST(DailyBonus, AStartWithADateYearsAheadStopsNoCalendar) {
	TempFolder saves;
	// The start far ahead takes the second card. Back on date 1 only the store's card is given,
	// but date 2 goes on with the third. On date 3 the 25 cards are 20 from the calendar and 5
	// from the store.
	const std::pair<int, const char*> visits[] = {
	    {0, "Coin 300, Card 5"}, {3650, "Diamond 150, Card 5"}, {1, "Card 5"}, {2, "Card 5, Screw 40"}, {3, "Card 25"}};
	for (auto [date, gains] : visits) {
		Customer game(saves, date * WholeDay);
		auto takeAll = [&] { return game.shopper.TakeDailyGift() + game.shopper.Take(ResIapType::card0); };
		EXPECT_EQ(GainsOf(takeAll), gains) << date;
	}
}

TEST(DailyBonus, IsNotMovedByTheDevicesClockNorByAStrayClick) {
	TempFolder saves;
	Customer game(saves);
	EXPECT_EQ(GiftOfToday(game), "Coin 300");
	auto clickAllCards = [&] {
		game.Press({"DailyBtn"});
		// Calls the handler of every card, due or not, so each has to refuse by itself.
		for (DailyItem* card : game.world.FindAll<DailyItem>()) card->OnGetClick();
		game.Press({"DailyPanel/Window/Close"});
		return "";
	};
	for (double moved : {WholeDay, -3 * WholeDay}) {
		// Only the device's clock is moved, one day ahead and then three back. Neither may open a
		// card, while a day that really passes in Sleep opens exactly one.
		game.clock += moved;
		EXPECT_EQ(GainsOf(clickAllCards), "");
	}
	game.Sleep(WholeDay);
	EXPECT_EQ(GainsOf(clickAllCards), "Diamond 150");
}

TEST(DailyBonus, GrowsByTheWeekAndWithTheMasterPackage) {
	TempFolder saves;
	Customer game(saves);
	game.Press({"DailyBtn", "Content/Vip", "Master/Buy", "Purchase/Window/Buy"});
	EXPECT_TRUE(game.Widget("Day1/Vip"));
	// The package doubles the first day's 300.
	EXPECT_EQ(game.Widget("Day1/Amount")->GetComponent<Text>()->text, "600");
	game.Press({"DailyPanel/Window/Close"});
	for (auto [day, gift] : {std::pair(1, "Coin 600"), {14, "Diamond 900"}, {21, "Diamond 2400"}}) {
		DailyBonusData record = DailyBonusData::Today();
		// With an empty date the gift of that day counts as not yet taken. The button knows
		// nothing of a record that was changed directly, so its dot is refreshed by hand.
		record.day = day, record.LastGetDate = "";
		record.SaveData();
		game.world.Find<DailyBtn>()->RefreshRedDot();
		game.Play(0.1f);
		EXPECT_EQ(GiftOfToday(game), gift) << day;
	}
	EXPECT_EQ(GameData::Instance()->GetSlimeSkinNo(), 124);

	auto& rows = OneAsset<GameConfig>("GameConfig").DailyRewardConfigs;
	rows[0].count = 5, rows[1].count = 3;
	DailyBonusData secondWeek;
	secondWeek.day = 8;
	secondWeek.Init();
	// The second week pays one and a half times as much: 5 becomes 7.5 and then 8, 3 becomes 4.5
	// and then 4.
	EXPECT_EQ(secondWeek.GetWeekDailyBonus()[0].count, 8); // halves go to the even neighbour
	EXPECT_EQ(secondWeek.GetWeekDailyBonus()[1].count, 4);
}

TEST(DailyBonus, AClaimFromAWrongDateCountsAsTodays) {
	DeviceClock device;
	World world(device.Options());
	DailyBonusData record = DailyBonusData::Today();
	record.LastGetDate = "2033-01-01";
	// The stored date isn't today's, but the gift counts as taken today. After one day it is open
	// again and the day goes from 3 to 4, whatever date was stored.
	record.day = record.lastGetDay = 3;
	record.SaveData();
	EXPECT_TRUE(DailyBonusData::Today().IsGetDailyBonus());
	device.Pass(86400);
	EXPECT_FALSE(DailyBonusData::Today().IsGetDailyBonus());
	EXPECT_EQ(DailyBonusData::Today().day, 4);
}

TEST(Missions, EveryAchievementAndChestIsCollectedOnce) {
	TempFolder saves;
	auto collect = [](Customer& game) { return GainsOf([&] { return game.shopper.CollectAchievements(); }); };
	auto clickEverything = [](Customer& game) {
		return GainsOf([&] {
			game.Press({"MissionBtn"});
			EXPECT_FALSE(game.Shows("0/3")); // there are none that could fill it
			EXPECT_FALSE(game.Shows("No daily missions here. The rewards wait at your achievements!"))
			    << "it opens where there is something";
			game.world.Find<DailyTaskBanner>(true)->OnChestClick();
			game.Press({"AchievementsTab"});
			// Calls the handlers of rows and chests directly, finished or not. Whatever isn't due
			// or was already taken must pay nothing.
			for (MissionItem* row : game.world.FindAll<MissionItem>()) row->OnGetClick();
			for (TaskChest* chest : game.world.FindAll<TaskChest>()) chest->OnGetClick();
			game.Press({"MissionPanel/Window/Close"});
			return "";
		});
	};
	{
		// This game ends with the block, before the next one opens the same saves.
		Customer game(saves);
		EXPECT_EQ(clickEverything(game), "");
		EXPECT_EQ(TaskManager::Instance()->GetTaskFinishCount(), 0);
		EXPECT_FALSE(game.Widget("MissionBtn/Dot"));

		TaskManager::TaskFireOnce(TaskName::KillEnemy, 5000);
		game.Play(5.1f);
		EXPECT_EQ(collect(game), "Diamond 200");
		EXPECT_FALSE(game.Widget("MissionBtn/Dot"));

		// Reports for every row the number that it asks for, so all the rest become due at once.
		// The finished count then equals the whole table, with the one collected before included.
		for (auto& row : TaskTemplate::Dic()) TaskManager::TaskFireMax(row->taskName, row->taskNumber);
		game.Play(5.1f);
		EXPECT_EQ(collect(game), "Diamond 4000, Card 310, Sugar 750, Key 25");
		EXPECT_EQ(TaskManager::Instance()->GetTaskFinishCount(), int(TaskTemplate::Dic().size()));
	}
	Customer game(saves);
	// After the restart everything is still finished, but it was all collected and must not be
	// paid again.
	EXPECT_EQ(clickEverything(game), "");
}

TEST(Missions, AndTheDailyBonusWaitForTheSecondStage) {
	TempFolder saves;
	Started game(saves, "Mainbase");
	game.Play(0.2f);
	// The store's sign shows that the base is there, so the two buttons are missing by rule and
	// not because nothing was loaded.
	EXPECT_TRUE(game.Shows("Store"));
	EXPECT_FALSE(game.world.Find<MissionBtn>() || game.world.Find<DailyBtn>());
}
