/*
 * Sends purchase and restore messages to the game's bridge and checks what the player then owns:
 * perks, skins, cards and diamonds. The early tests drive the bridge by hand, so they can repeat,
 * delay or reorder the store's answers. The last test clicks through a whole purchase, copies the
 * save folder at chosen moments and starts the game on each copy. Throughout, goods have to arrive
 * once for a payment, however often the news of it comes.
 */
#include <list>

#include "engine/core/Preferences.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/farm/SkinDataConfigSO.h"
#include "game/missions/TaskManager.h"
#include "game/store/IapManager.h"
#include "tests/store/Phone.h"

using GameConstant::ResType;

TEST(Purchase, UnlocksItsPerksAndExcludesWhatItContains) {
	TempFolder saves;
	Phone phone(saves);
	IapManager& iap = *IapManager::Instance();
	EXPECT_TRUE(iap.IsPurchased(""));
	EXPECT_EQ(iap.GetAvailableProductId(VipMasterType::auto_), "slime.auto");
	int changes = 0;
	iap.OnIapStatusChanged.Add([&] { changes++; });
	iap.BuyProduct("slime.master");
	// The text is the product, then #%#, then the receipt's number.
	phone.bridge->Receive("callback_completeTransaction", "slime.master#%#1");
	EXPECT_EQ(changes, 2);
	EXPECT_EQ(Preferences::GetString("VT_Purchased"), ",slime.master");
	EXPECT_TRUE(iap.IsMasterUnlock() && iap.IsUnlockVip(VipType::automerge) && iap.IsUnlockVip(VipType::eggslot));
	// The master pack doesn't contain the auto pack, yet owning it takes the auto pack off sale:
	// the id that was "slime.auto" above is empty below.
	EXPECT_FALSE(iap.IsAutoUnlock() || iap.IsUnlockVip(VipType::wing01));
	EXPECT_EQ(iap.GetAvailableProductId(VipMasterType::auto_), "");
	EXPECT_EQ(IapManager::GetVipMasterType(VipType::specialskin05), VipMasterType::skin02);
}

TEST(Purchase, OfSkinsHandsThemOverOnce) {
	TempFolder saves;
	Phone phone(saves);
	SkinDataConfigSO::Instance();
	// The second restore of the same skins must neither unlock nor count anything again, so the
	// task stays at 4.
	for (int i = 0; i < 2; i++) phone.bridge->Receive("callback_restoreTransaction", "slime.skin01");
	EXPECT_TRUE(GameData::Instance()->IsSlimeSkinUnlock(104));
	EXPECT_FALSE(GameData::Instance()->IsSlimeSkinUnlock(105));
	EXPECT_EQ(TaskManager::GetTaskData(TaskName::GetVipSkin), 4);
	phone.Play(5.1f);
	EXPECT_NE(phone.Calls().find("ReachAchievement(ACH_GetVipSkin_1)"), std::string::npos);
}

TEST(Purchase, CountsAMessageOnlyForThePendingRequestAndOnlyOnce) {
	TempFolder saves;
	Phone phone(saves);
	int before = Amount(ResType::Card);
	// One slime.card1 pack is 60 cards, so 120 cards more than before make 2 packs.
	auto packs = [&] { return (Amount(ResType::Card) - before) / 60; };
	auto complete = [&](const char* receipt) { phone.bridge->Receive("callback_completeTransaction", receipt); };
	auto restore = [&] { phone.bridge->Receive("callback_restoreTransaction", "slime.card1"); };

	complete("slime.card1#%#0"); // nobody asked
	phone.Click("Cards");
	complete("slime.card2#%#1");
	restore(); // overtakes the answer
	EXPECT_EQ(packs(), 0);
	complete("slime.card1#%#2");
	complete("slime.card1#%#2");
	restore();
	EXPECT_EQ(packs(), 1);

	phone.Click("Cards");
	// A new request for the same product is open, but receipt 2 has already paid out, so its
	// number is what rules it out.
	complete("slime.card1#%#2"); // the old one again
	// The wait for an answer lasts about 30 seconds. After it a completion no longer pays, while
	// the first restore does and the second finds nothing left to pay.
	phone.Play(31);
	complete("slime.card1#%#3"); // too late: it comes back as a restore
	EXPECT_EQ(packs(), 1);
	restore();
	restore();
	EXPECT_EQ(packs(), 2);

	phone.Click("Cards");
	phone.Play(31);
	phone.bridge->Receive("callback_restoreFinished"); // so that one was never paid
	restore();
	EXPECT_EQ(packs(), 2);

	// Without any request here, the first restore pays 350 cards and the second adds none.
	before = Amount(ResType::Card);
	for (int i = 0; i < 2; i++) phone.bridge->Receive("callback_restoreTransaction", "slime.card3"); // bought on another phone
	EXPECT_EQ(Amount(ResType::Card), before + 350);
}

TEST(Purchase, ThatGetsNoAnswerEndsAsAFailure) {
	TempFolder saves;
	Phone phone(saves);
	// The first round reaches the device and gets no answer for 30 seconds. The second is
	// forbidden, so no call goes out and the failure comes at once. Both show the waiting dialog
	// first.
	for (auto [allowed, seconds] : {std::pair(true, 30.f), {false, 0.f}}) {
		phone.bridge->CanIapByRemote = allowed;
		IapManager::Instance()->BuyProduct("slime.wing01");
		EXPECT_EQ(phone.Calls(), allowed ? "RequestBuy(slime.wing01)" : "");
		phone.Play(seconds);
		EXPECT_TRUE(phone.world.Find<WaittingDialog>());
		phone.Play(0.5f);
		EXPECT_FALSE(phone.world.Find<WaittingDialog>());
		EXPECT_TRUE(phone.Shows("Nothing was charged"));
		EXPECT_FALSE(IapManager::Instance()->IsWing01Unlock());
		phone.Play(5);
	}
}

/// A crash leaves the files as they are at that moment, so each copy of the folder is one.
TEST(Purchase, IsGrantedOnceWhereverTheProgramIsCutOff) {
	struct Case {
		const char* button;
		ResType type;
		int amount;
	};
	for (auto& [button, type, amount] : {Case{"Cards", ResType::Card, 60}, Case{"Master", ResType::Diamond, 1000}}) {
		struct Crash {
			const char* when;
			bool paid;
			TempFolder saves;
		};
		// A list builds each element in place and doesn't move it as it grows, so every folder
		// stays where its copy was made.
		std::list<Crash> crashes;
		int before = 0;
		{
			TempFolder saves;
			auto crash = [&](const char* when, bool paid) {
				Crash& c = crashes.emplace_back();
				c.when = when, c.paid = paid;
				std::filesystem::copy(saves.path, c.saves.path, std::filesystem::copy_options::recursive);
			};
			Started game(saves, "samples/store");
			ASSERT_TRUE(game.Reaches("samples/store"));
			game.Play(0.1f);
			before = Amount(type);
			game.Click(button);
			game.Play(45); // the player may think it over for any time
			crash("while the store asks", false);
			game.Click("Buy");
			crash("after paying", true);
			// Keeps the device's state from just after the payment, when the goods are still owed.
			std::string owing = saves.Read("Device/state.json");
			// Copies the folder from inside the purchase event, between the payment and the end of
			// the grant.
			GameApplication::Instance()->onIapPurchased.Add([&](auto...) { crash("before the goods are saved", true); });
			game.Play(0.1f);
			EXPECT_EQ(Amount(type), before + amount);
			crash("before the store hears of it", true);
			// Puts the older device state into the newest copy: the game has saved the goods, but
			// the store still believes it owes them.
			crashes.back().saves.Write("Device/state.json", owing);
			crash("afterwards", true);
		}
		// Four direct copies and one from the event, which therefore ran exactly once.
		EXPECT_EQ(crashes.size(), 5u);
		// The first start may have to hand over the goods. The second shows that neither it nor
		// Restore grants them again.
		for (Crash& crash : crashes)
			for (int start = 0; start < 2; start++) {
				Started game(crash.saves, "samples/store");
				game.Play(0.2f);
				game.Click("Restore");
				game.Play(0.1f);
				EXPECT_EQ(Amount(type), before + (crash.paid ? amount : 0)) << button << " " << crash.when;
				EXPECT_EQ(IapManager::Instance()->IsMasterUnlock(), crash.paid && type == ResType::Diamond) << crash.when;
				EXPECT_EQ(game.world.errorCount, 0);
			}
	}
}
