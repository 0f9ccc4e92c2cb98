/*
 * Checks that a purchase is granted exactly once, whatever the store says and whenever the program
 * stops. Some tests send the store's messages to the game by hand: completed, restored, failed or
 * finished restoring. Others run the whole game on a folder of saves, where Device/state.json
 * holds what the store still owes and what the player owns. The game's save and that file are
 * written at different moments, so most of the care goes into the states between them. A debt may
 * be struck off only when the goods are safely in the save.
 */
#include <list>

#include "engine/core/Preferences.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/missions/rules/TaskManager.h"
#include "game/store/rules/IapManager.h"
#include "tests/store/FakePhone.h"

using GameConstant::ResType;

TEST(Purchase, UnlocksItsPerksAndExcludesWhatItContains) {
	TempFolder saves;
	FakePhone phone(saves);
	IapManager& iap = *IapManager::Instance();
	EXPECT_TRUE(iap.IsPurchased(""));
	EXPECT_EQ(iap.GetAvailableProductId(VipMasterType::auto_), "slime.auto");
	int changes = 0;
	iap.OnIapStatusChanged.Add([&] { changes++; });
	iap.BuyProduct("slime.master");
	// A receipt is the product and the number of the transaction, parted by "#%#".
	phone.bridge->Receive("callback_completeTransaction", "slime.master#%#1");
	EXPECT_EQ(changes, 2);
	// Each product is written with a comma before it, the first one too.
	EXPECT_EQ(Preferences::GetString("VT_Purchased"), ",slime.master");
	EXPECT_TRUE(iap.IsMasterUnlock() && iap.IsUnlockVip(VipType::automerge) && iap.IsUnlockVip(VipType::eggslot));
	// The master package brings the perks of the helper package without counting as that package.
	// The helper package is no longer on offer all the same.
	EXPECT_FALSE(iap.IsAutoUnlock() || iap.IsUnlockVip(VipType::wing01));
	EXPECT_EQ(iap.GetAvailableProductId(VipMasterType::auto_), "");
	EXPECT_EQ(IapManager::GetVipMasterType(VipType::specialskin05), VipMasterType::skin02);
}

TEST(Purchase, OfSkinsHandsThemOverOnce) {
	TempFolder saves;
	FakePhone phone(saves);
	SkinDataConfigSO::Instance();
	// The same restore comes twice, but the four skins are counted once: 4 and not 8. Skin 104 is
	// the last of this package.
	for (int i = 0; i < 2; i++) phone.bridge->Receive("callback_restoreTransaction", "slime.skin01");
	EXPECT_TRUE(GameData::Instance()->IsSlimeSkinUnlock(104));
	EXPECT_FALSE(GameData::Instance()->IsSlimeSkinUnlock(105));
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::GetVipSkin), 4);
	phone.Play(5.1f);
	EXPECT_NE(phone.Calls().find("ReachAchievement(ACH_GetVipSkin_1)"), std::string::npos);
}

TEST(Purchase, CountsAMessageOnlyForThePendingRequestAndOnlyOnce) {
	TempFolder saves;
	FakePhone phone(saves);
	int before = Amount(ResType::Card);
	// One pack is 60 cards, so this is the number of packs granted since the start.
	auto packs = [&] { return (Amount(ResType::Card) - before) / 60; };
	auto complete = [&](const char* receipt) { phone.bridge->Receive("callback_completeTransaction", receipt); };
	auto restore = [&] { phone.bridge->Receive("callback_restoreTransaction", "slime.card1"); };

	complete("slime.card1#%#0"); // nobody asked
	phone.Click("Cards");
	// Another product's receipt must not settle the pending request.
	complete("slime.card2#%#1");
	restore(); // overtakes the answer
	EXPECT_EQ(packs(), 0);
	// The first message settles the request. The repeated one and the restore after it find
	// nothing left to pay.
	complete("slime.card1#%#2");
	complete("slime.card1#%#2");
	restore();
	EXPECT_EQ(packs(), 1);

	phone.Click("Cards");
	complete("slime.card1#%#2"); // the old one again
	// The request is given up after 30 s, yet it is remembered as perhaps paid. That is why the
	// first restore below pays and the second doesn't.
	phone.Play(31);
	complete("slime.card1#%#3"); // too late, and no number of the store's: it comes back as a restore
	EXPECT_EQ(packs(), 1);
	restore();
	restore();
	EXPECT_EQ(packs(), 2);

	phone.Click("Cards");
	phone.Play(31);
	// The store has listed all that it owes and this pack wasn't among it, so the open request is
	// dropped and a later restore pays nothing.
	phone.bridge->Receive("callback_restoreFinished"); // so that one was never paid
	restore();
	EXPECT_EQ(packs(), 2);

	phone.Click("Cards");
	// A clear refusal closes the request at once, unlike silence.
	phone.bridge->Receive("callback_failedTransaction");
	restore();
	EXPECT_EQ(packs(), 2);

	phone.Click("Cards");
	phone.Click("Cards"); // a double click is one purchase
	complete("slime.card1#%#4");
	restore();
	EXPECT_EQ(packs(), 3);

	phone.Click("Cards");
	phone.Play(31);
	// The wing is now the pending request. The late receipt for the cards pays once by its long
	// number, and it must neither unlock the wing nor end its request, which the wing's own
	// receipt settles below.
	IapManager::Instance()->BuyProduct("slime.wing01");
	for (int i = 0; i < 2; i++) complete("slime.card1#%#0123456789abcdef"); // paid late, while the player buys something else
	restore();
	EXPECT_EQ(packs(), 4);
	EXPECT_FALSE(IapManager::Instance()->IsWing01Unlock());
	complete("slime.wing01#%#5");
	EXPECT_TRUE(IapManager::Instance()->IsWing01Unlock());

	before = Amount(ResType::Card);
	// A product this save never asked for is granted by a restore, but only the first time.
	for (int i = 0; i < 2; i++) phone.bridge->Receive("callback_restoreTransaction", "slime.card3"); // bought on another phone
	EXPECT_EQ(Amount(ResType::Card), before + 350);
}

TEST(Purchase, ThatGetsNoAnswerEndsAsAFailure) {
	TempFolder saves;
	FakePhone phone(saves);
	// In the first round the store is asked and stays silent for 30 s. In the second, purchases
	// are switched off: the store isn't asked, and the same dialog and failure follow at once.
	for (auto [allowed, seconds] : {std::pair(true, 30.f), {false, 0.f}}) {
		phone.bridge->CanIapByRemote = allowed;
		IapManager::Instance()->BuyProduct("slime.wing01");
		EXPECT_EQ(phone.Calls(), allowed ? "RequestBuy(slime.wing01)" : "");
		phone.Play(seconds);
		EXPECT_TRUE(phone.world.Find<WaittingDialog>());
		phone.Play(0.5f);
		EXPECT_FALSE(phone.world.Find<WaittingDialog>());
		EXPECT_TRUE(phone.Shows("Nothing was bought"));
		EXPECT_FALSE(IapManager::Instance()->IsWing01Unlock());
		// Gives the failure message time to go, or the second round would find the first one's.
		phone.Play(5);
	}
}

/// A crash leaves the files as they are at that moment, so each copy of the folder is one.
TEST(Purchase, IsGrantedOnceWhereverTheProgramIsCutOff) {
	struct Case {
		const char* button;
		ResType type;
		int amount;
		float thinking; // s; when it is short, no regular save comes between
	};
	// The same pack is bought after a short and after a long wait, then a package that also
	// unlocks perks.
	for (auto& [button, type, amount, thinking] : {Case{"Cards", ResType::Card, 60, 0.1f}, Case{"Cards", ResType::Card, 60, 45},
	         Case{"Master", ResType::Diamond, 1000, 0.1f}}) {
		struct Crash {
			const char* when;
			bool paid;
			TempFolder saves;
		};
		// A list, because its elements stay where they are. Further down a folder inside it is
		// copied while a new element is added, and a vector might move it away.
		std::list<Crash> crashes;
		auto crash = [&](const TempFolder& saves, const char* when, bool paid) {
			Crash& c = crashes.emplace_back();
			c.when = when, c.paid = paid;
			std::filesystem::copy(saves.path, c.saves.path, std::filesystem::copy_options::recursive);
		};
		int before = 0;
		{
			TempFolder saves;
			Started game(saves);
			EnterStore(game);
			game.Click("Cards"); // the pack is no stranger to this save
			game.Play(0.1f);
			game.Click("Buy");
			game.Play(0.5f);
			// Read after the first pack has arrived, so only the purchase under test counts.
			before = Amount(type);
			game.Click(button);
			game.Play(thinking);
			crash(saves, "while the store asks", false);
			game.Click("Buy");
			crash(saves, "after paying", true);
			// The device's file as it is while the pack is paid for but not yet delivered.
			std::string owing = saves.Read("Device/state.json");
			// This runs in the middle of the delivery, which gives a copy between granting and
			// saving.
			GameApplication::Instance()->onIapPurchased.Add([&](auto...) { crash(saves, "before the goods are saved", true); });
			game.Play(0.1f);
			EXPECT_EQ(Amount(type), before + amount);
			crash(saves, "before the store hears of it", true);
			// Puts the old debt back beside the new save. So it looks when the program stops after
			// saving the goods but before the store strikes off the debt, and the goods must not
			// come again.
			crashes.back().saves.Write("Device/state.json", owing);
			crash(saves, "afterwards", true);
		}
		{
			// The second copy, taken right after paying. One more start is made from it and the
			// folder is copied again while that game runs, so a cut during the recovery is covered
			// too.
			const Crash& owing = *std::next(crashes.begin());
			crash(owing.saves, "after paying, and a sound start", true);
			Started game(crashes.back().saves);
			ASSERT_TRUE(game.Reaches("Title"));
			crash(crashes.back().saves, "after paying, and again after the restore", true);
		}
		// Five copies from the purchase and two from the recovery. A delivery that ran twice or
		// not at all would change the number.
		EXPECT_EQ(crashes.size(), 7u);
		// Every folder is started twice and the restore button is pressed each time, so goods that
		// come a second time by any of these ways are noticed.
		for (auto& [when, paid, saves] : crashes)
			for (int start = 0; start < 2; start++) {
				Started game(saves);
				EnterStore(game);
				EXPECT_EQ(Amount(type), before + (paid ? amount : 0)) << button << " " << when;
				game.Click("Restore");
				game.Play(0.1f);
				EXPECT_EQ(Amount(type), before + (paid ? amount : 0)) << button << " " << when;
				EXPECT_EQ(IapManager::Instance()->IsMasterUnlock(), paid && type == ResType::Diamond) << when;
				EXPECT_EQ(game.world.errorCount, 0);
			}
	}
}

TEST(Purchase, ThatTheDeviceOwesOrThePlayerOwnsIsPaidAtAnOrdinaryStart) {
	// Starts a game on a folder with just these two files and returns the cards as x and the
	// diamonds as y.
	auto start = [](const char* device, const char* preferences) {
		TempFolder saves;
		std::filesystem::create_directory(saves.path + "/Device");
		saves.Write("Device/state.json", device);
		saves.Write("preferences.json", preferences);
		Started game(saves);
		EXPECT_TRUE(game.Reaches("Title"));
		return Int2(Amount(ResType::Card), Amount(ResType::Diamond));
	};
	Int2 plain = start("{}", "{}"), master = start(R"({"owned": ["slime.master"]})", "{}");
	EXPECT_EQ(master.y, plain.y + 1000);
	// A debt and a possession are settled in the same start, neither in place of the other.
	EXPECT_EQ(start(R"({"owed": ["slime.card1"], "owned": ["slime.master"]})", "{}"), master + Int2(60, 0));
	// Two equal entries without a number are two purchases, so both are paid: 120 cards.
	EXPECT_EQ(start(R"({"owed": ["slime.card1", "slime.card1"]})", "{}"), plain + Int2(120, 0));
	// The game's own note of the package, with nothing on the device, leads to the same amounts.
	EXPECT_EQ(start("{}", R"({"VT_Purchased": ",slime.master"})"), master);
}

TEST(Purchase, ThatAnotherSaveAskedForIsPaidToOneThatKnowsThePack) {
	TempFolder saves;
	std::filesystem::create_directory(saves.path + "/Device");
	auto cardsWhenOwed = [&](char digit) {
		// All three starts share the folder, so the save remembers the numbers it has dealt with.
		// The b's are a new number and bring 60 cards; the a's come back in the third start and
		// bring nothing.
		saves.Write("Device/state.json", R"({"owed": ["slime.card1#%#)" + std::string(16, digit) + "\"]}");
		Started game(saves);
		EXPECT_TRUE(game.Reaches("Title"));
		return Amount(ResType::Card);
	};
	int first = cardsWhenOwed('a');
	EXPECT_EQ(cardsWhenOwed('b'), first + 60);
	EXPECT_EQ(cardsWhenOwed('a'), first + 60);
}

TEST(Purchase, StaysOwedUntilTheSaveWithItsGoodsIsWritten) {
	for (bool diskRecovers : {false, true}) {
		TempFolder saves;
		std::string blocker = saves.path + "/PlayerData.dat.new"; // no save can be written while it is a folder
		int before = 0;
		{
			Started game(saves);
			EnterStore(game);
			before = Amount(ResType::Card);
			game.Click("Cards");
			game.Play(0.1f);
			// Put in the way only after the purchase was begun, because none begins while saving
			// is impossible.
			std::filesystem::create_directory(blocker);
			game.Click("Buy");
			game.Play(6);
			if (diskRecovers) std::filesystem::remove(blocker);
			game.Play(6);
			// The debt is gone from the device's file exactly when the disk recovered and the
			// goods could be saved.
			EXPECT_EQ(saves.Read("Device/state.json").find("slime.card1") == std::string::npos, diskRecovers);
		}
		std::filesystem::remove(blocker);
		Started game(saves);
		EnterStore(game);
		// Either way the next start ends with one pack: it was saved before, or it is still owed
		// and paid now.
		EXPECT_EQ(Amount(ResType::Card), before + 60);
	}
}

TEST(Purchase, IsNotBegunWhileNothingCanBeSaved) {
	TempFolder saves;
	FakePhone phone(saves);
	std::filesystem::create_directory(saves.path + "/PlayerData.dat.new");
	phone.Click("Cards");
	// The store was never asked, so nobody can pay for goods that couldn't be kept.
	EXPECT_EQ(phone.Calls(), "");
}
