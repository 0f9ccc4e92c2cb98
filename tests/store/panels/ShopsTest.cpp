/*
 * Plays a customer who opens the shop, presses its buttons and answers the purchase window, then
 * checks what he owns and what the shop shows. The tests cover the packages with their perks, the
 * prices as the store reports them, and the resource packs paid for with money, cards or an
 * advert. Amounts are compared with those read just before, so the size of the starting stock
 * doesn't matter. A second Customer on the same folder is a restart of the game from its save.
 */
#include "game/data/tables/EconomyTables.h"
#include "game/missions/rules/TaskManager.h"
#include "game/store/panels/PackageShops.h"
#include "tests/store/Customer.h"
#include "tests/store/SlowAdvert.h"

using GameConstant::ResType;

TEST(Store, SellsEveryPackageOnceWithItsPerksAndItsBundle) {
	using enum VipMasterType;
	TempFolder saves;
	int diamonds = 0;
	{
		// This scope ends the first game before the second one starts on the same folder.
		Customer game(saves);
		diamonds = Amount(ResType::Diamond);
		// The small helper package first: it must not bar the master package.
		for (auto [package, bundle] : {std::pair(auto_, 300), {skin02, 200}, {master, 1000}, {skin01, 200}, {wing01, 120},
		         {wing02, 120}, {wing03, 200}, {vipToken, 0}}) {
			ASSERT_EQ(game.shopper.Buy(package), "");
			// The expected total grows with each purchase, by 2140 diamonds in the end, so a
			// bundle that is missing or paid twice shows at the package that caused it.
			EXPECT_EQ(Amount(ResType::Diamond), diamonds += bundle) << ToText(package);
		}
		for (VipType perk : AllOf<VipType>()) EXPECT_TRUE(IapManager::Instance()->IsUnlockVip(perk)) << ToText(perk);
		for (int skin = 101; skin <= 107; skin++) EXPECT_TRUE(GameData::Instance()->IsSlimeSkinUnlock(skin)) << skin;
		for (int wing = 5; wing <= 7; wing++) EXPECT_TRUE(GameData::Instance()->IsWingSkinUnlock(wing)) << wing;
	}
	Customer game(saves);
	// Loading the save must not hand out the bundles again.
	EXPECT_EQ(Amount(ResType::Diamond), diamonds);
	game.Press({"ShopBtn"});
	EXPECT_FALSE(game.world.Find<IapPackageBtn>() || game.world.Find<BtnIap>());
}

TEST(Store, ShowsTheStoresOwnPriceAndCrossesOutOnlyWhatCompares) {
	TempFolder saves;
	Customer game(saves);
	game.Press({"ShopBtn"});
	// The list shows the price alone; the details add the higher one that is crossed out.
	EXPECT_TRUE(game.Shows("$9.99") && !game.Shows("14.99"));
	game.Press({"Master/Details"});
	EXPECT_TRUE(game.Shows("$9.99") && game.Shows("$14.99"));
	game.Press({"Offer/Buy", "Cancel"}); // refused: all stays as it was
	EXPECT_TRUE(game.Shows("Nothing was bought.") && game.Shows("$14.99"));
	const char* storeAnswers = "callback_updateProductIdentifiers"; // perhaps only once its panels are open
	// The fields are parted by "#%#", the product first and the price second. The new price is in
	// euros, so the one in dollars can't be compared with it and must disappear.
	game.Hear(storeAnswers, "slime.master#%#10,49 €#%#Master#%#All#%#");
	EXPECT_TRUE(game.Shows("10,49 €") && !game.Shows("14.99"));
	// The list behind the details must have taken the new price too.
	game.Press({"DetailShop/Window/Close"});
	EXPECT_TRUE(game.Shows("10,49 €"));
	game.Press({"ResourcesTab"});
	game.Hear(storeAnswers, "slime.card1#%#1,09 €#%#Cards#%#60#%#");
	EXPECT_TRUE(game.Shows("1,09 €"));
}

TEST(Store, SmallShopOffersOnePackageAndClosesWithThePurchase) {
	TempFolder saves;
	Customer game(saves);
	IapSmallShop::OpenSmallShop(VipMasterType::wing02);
	game.Play(0.5f);
	EXPECT_EQ(game.world.FindAll<BtnIap>().size(), 1u);
	game.Press({"Wing02/Buy", "Purchase/Window/Buy"});
	EXPECT_TRUE(IapManager::Instance()->IsWing02Unlock());
	// Nobody pressed Close: the purchase itself shuts the small shop.
	EXPECT_FALSE(game.world.Find<IapSmallShop>());
}

TEST(ResourcePacks, EachIsPaidForAndGrantedOnce) {
	TempFolder saves;
	Customer game(saves);
	std::map<std::string, ResType> types = {
	    {"card", ResType::Card}, {"diamond", ResType::Diamond}, {"coin", ResType::Coin}, {"screw", ResType::Screw}};
	int advertPacks = 0;
	for (ResIapType pack : AllOf<ResIapType>()) {
		auto row = IapResTemplate::Tem(pack);
		advertPacks += row->buyType == "ad";
		// The balance is worked out before the purchase for all four resources, so a pack that
		// also changes one it shouldn't is noticed.
		std::map<ResType, int> expected;
		for (auto& [name, type] : types) expected[type] = Amount(type);
		// The price is always taken from the cards here, so a pack that isn't paid for in cards
		// must have 0 as its number.
		expected[ResType::Card] -= row->buyNumber;
		expected[types.at(row->resType)] += row->resNumber;
		ASSERT_EQ(game.shopper.Take(pack), "");
		for (auto [type, amount] : expected) EXPECT_EQ(Amount(type), amount) << row->key << " " << ToText(type);
	}
	EXPECT_EQ(advertPacks, 1) << "they would share one counter and one timer";

	// The pack costs 20 cards. With 19 nothing may change; with 20 the cards drop to 0 and 220
	// diamonds come.
	for (auto [cards, left] : {std::pair(19, 19), {20, 0}}) {
		GameData::Instance()->SetResourceByType(ResType::Card, cards);
		int diamonds = Amount(ResType::Diamond);
		game.shopper.Take(ResIapType::diamond2);
		EXPECT_EQ(Amount(ResType::Card), left);
		EXPECT_EQ(Amount(ResType::Diamond), diamonds + (left ? 0 : 220));
	}
}

TEST(ResourcePacks, ArriveAlsoWhenTheShopIsGoneByThen) {
	TempFolder saves;
	Customer game(saves);
	int cards = Amount(ResType::Card);
	game.Press({"ShopBtn", "ResourcesTab", "Card1/Buy"});
	// The shop goes away with its scene while the purchase window is still open, so the goods
	// can't depend on the button that asked for them.
	game.world.LoadScene("Title");
	game.Play(0.5f);
	game.Press({"Purchase/Window/Buy"});
	EXPECT_EQ(Amount(ResType::Card), cards + 60);
}

TEST(ResourcePacks, TheShopWaitsForAnAdvertUntilItComesOrIsGivenUp) {
	TempFolder saves;
	Customer game(saves);
	// Uses up the free pack of the day, so that the button asks for an advert from here on.
	EXPECT_EQ(game.shopper.Take(ResIapType::card0), "");
	int cards = Amount(ResType::Card);
	SlowAdvert phone(game);
	game.Press({"ShopBtn", "ResourcesTab"});
	Vec2 close = *game.world.Get<UiSystem>().ScreenPointOf(game.Widget("Shop/Window/Close"));
	// The round without an advert comes first, because a paid one would start the five minutes'
	// wait and leave no button to click.
	for (bool comes : {false, true}) {
		game.Click("Card0/Advert");
		double before = game.world.time.now;
		// For 14 s somebody taps where the shop's Close button is. The taps must not reach it, and
		// the game's time must stand still.
		phone.Hammer(close, 14);
		EXPECT_TRUE(game.IsWaiting());
		EXPECT_EQ(game.world.time.now, before);
		// 14 s and 1.5 s more go past the point where the game stops waiting for the advert.
		game.Play(comes ? 0 : 1.5f);
		EXPECT_EQ(game.Shows("No ad ready"), !comes);
		phone.Play(); // perhaps too late
		// A reward that arrives after the game has given up pays nothing; in time it pays 5 cards.
		phone.Reward();
		EXPECT_EQ(Amount(ResType::Card), cards + (comes ? 5 : 0));
		game.Play(0.4f);
		EXPECT_TRUE(game.Widget("Card0") && !game.IsWaiting());
		EXPECT_EQ(game.world.time.scale, 1);
	}
}

TEST(ResourcePacks, AnAdvertThatEndsAfterMidnightLeavesTheNewDaysGift) {
	TempFolder saves;
	Customer game(saves);
	EXPECT_EQ(game.shopper.Take(ResIapType::card0), "");
	game.Press({"ShopBtn", "ResourcesTab", "Card0/Advert"});
	// Midnight passes while the advert is on. The claim belongs to the day on which it began and
	// must not use up the next day's free pack.
	game.Sleep(24 * 3600);
	game.Play(7);
	EXPECT_TRUE(game.Widget("Card0/Free"));
}

TEST(ResourcePacks, OneIsFreeEachDayAndThenComesForAnAdvertEveryFiveMinutes) {
	TempFolder saves;
	int cards = 0;
	{
		Customer game(saves);
		cards = Amount(ResType::Card);
		// The first claim is the free one, the second is paid with an advert and starts the wait.
		for (int claim = 0; claim < 2; claim++) EXPECT_EQ(game.shopper.Take(ResIapType::card0), "");
		// If the wait were measured by this clock alone, an hour forward would end it. It must
		// still show almost five minutes.
		game.clock += 3600; // the device's clock alone
		game.Press({"ShopBtn", "ResourcesTab"});
		EXPECT_TRUE(game.Shows("04:5"));
		auto* pack = game.Widget("Card0")->GetComponent<IapResBtn>();
		// Calls the handlers directly, though the wait hides their buttons: they must refuse by
		// themselves. The 10 cards are those of the two claims above.
		pack->OnFreeClick();
		pack->OnRewardClick();
		game.Play(7);
		EXPECT_EQ(Amount(ResType::Card), cards += 10);
		// With the 7 s already played, this brings the five minutes to their end.
		game.Sleep(290);
		game.Play(1.1f);
		EXPECT_TRUE(game.Widget("Card0/Advert") && !game.Widget("Card0/Wait"));
		// An advert that is left early pays nothing and starts no new wait either.
		game.Press({"Card0/Advert", "Leave"});
		game.Play(3);
		EXPECT_EQ(Amount(ResType::Card), cards);
		EXPECT_TRUE(game.Widget("Card0/Advert"));
	}
	// The next start is a day later, so the pack is free again.
	Customer game(saves, 24 * 3600);
	game.Press({"ShopBtn", "ResourcesTab", "Card0/Free"});
	EXPECT_EQ(Amount(ResType::Card), cards + 5);
}
