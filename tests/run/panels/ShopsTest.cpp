/*
 * Presses the buttons of a run's shops and checks what is paid, what is gained and whether the
 * game goes on afterwards. Most tests share a fixture that is a running fight as well, so they can
 * let time pass between two presses or press twice at once. Resources, items and the party belong
 * to the run and the game data, which the shops change and the tests read back. The last two tests
 * start the whole game instead, one to compare pixels and one to measure texts.
 */
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/data/WeaponData.h"
#include "game/flow/rules/DifficultDataControl.h"
#include "game/run/hud/BuffControl.h"
#include "game/run/panels/ItemShops.h"
#include "game/run/panels/PartnerShops.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/rules/GeneDataControl.h"
#include "game/ui/panels/UIModelControl.h"
#include "tests/Fight.h"
#include "tests/Started.h"
#include "tests/play/Frames.h"

using namespace GameConstant;

namespace {
struct Shops : testing::Test, Fight {
	// The run begins without items, so that Held counts only what the test itself has gained.
	Shops() { TheRun().ClearItem(); }
	static int Have(ResType type) { return GameData::Instance()->GetTempResByType(type); }
	static void Give(ResType type, int amount) { GameData::Instance()->AddTempRes(type, amount); }
	// The time after the click lets the panel finish with it, so two calls in a row are two
	// separate presses and not one hasty double press.
	void Take(ShopPanel& shop, size_t card) { shop.Cards().at(card)->button->Click(), Play(0.6f); }
	// Taps on the place where the widget is drawn instead of calling its Click, so the second tap
	// hits whatever lies there by then. The ASSERT leaves only this helper; the test itself goes
	// on after it.
	void TapTwiceOn(const char* widget) {
		Play(0.6f);
		auto& ui = world.Get<UiSystem>();
		auto at = ui.ScreenPointOf(ui.FindWidget(widget));
		ASSERT_TRUE(at) << widget;
		TapTwice(world, *at);
		Play(0.5f);
	}
	// The reference is good only as long as the slime lives. A test that sends slimes home keeps a
	// Ref instead, which turns false when its slime is gone.
	HostageSlime& Rescue() {
		auto* slime = world.Instantiate("Prefabs/AllItem/Hostage/HostageSlime")->GetComponent<HostageSlime>();
		slime->Rescue();
		Play(0.1f);
		return *slime;
	}
	// Counts copies, not kinds: one item held twice makes 2.
	static int Held() {
		int copies = 0;
		for (auto& held : TheRun().ItemDicts) copies += held.count;
		return copies;
	}
};
} // namespace

TEST_F(Shops, AnItemCostsItsPriceOnceAndRollsGetDearer) {
	ItemShop& shop = *ItemShop::GetItemShop();
	shop.Show();
	int price = ItemShop::PriceOf(*TheRun().itemShopData.currentShopItems[0]);
	// One gold short, the card must stay; the single gold given below makes the price exact. After
	// that the second press finds nothing left to pay with.
	Give(ResType::Gold, price - 1);
	Take(shop, 0);
	EXPECT_EQ(Held(), 0);
	Give(ResType::Gold, 1);
	for (int press = 0; press < 2; press++) Take(shop, 0);
	EXPECT_EQ(Held(), 1);
	EXPECT_EQ(shop.ShoppingGold, price);

	GameData::Instance()->InitTempStageRes();
	Give(ResType::Gold, 100);
	TheRun().freeRefreshItemCount = 1;
	// Each pass presses twice with no time between, and only one press may count. The free roll
	// leaves 100, the next costs 20 and the one after it 30, which leaves 50.
	for (int left : {100, 80, 50, 50}) { // the last costs just what is left, and that is not enough
		shop.OnReRollClick();
		shop.OnReRollClick();
		EXPECT_EQ(Have(ResType::Gold), left);
		Play(0.6f);
	}
	// The ticket pays in place of gold and is used up by it.
	Give(ResType::FreeTicket, 1);
	Take(shop, 1);
	EXPECT_EQ(Held(), 2);
	EXPECT_EQ(Have(ResType::FreeTicket), 0);
}

TEST_F(Shops, WhoRollsWithKeysTakesNothingUnread) {
	Give(ResType::Gold, 1000);
	TheRun().freeRefreshItemCount = 1;
	ItemShop& shop = *ItemShop::GetItemShop();
	shop.Show(), Play(1);
	for (Selectable* button : shop.object->GetAllInChildren<Selectable>())
		if (button->object->Name() == "FreeRoll") button->Select();
	world.Get<UiSystem>().ShowFocus();
	// The first press uses the free roll and the other two pay. Had a roll moved the focus onto a
	// card, the next press would have bought that card, and Held would not be 0.
	for (int press = 0; press < 3; press++) {
		world.Get<Input>().PressKey("enter"), Play(0.1f);
		world.Get<Input>().ReleaseKey("enter"), Play(0.7f);
	}
	EXPECT_EQ(Held(), 0);
	EXPECT_LT(Have(ResType::Gold), 1000) << "the second and third roll cost gold";
}

TEST_F(Shops, ThePriceOfARollTurnsRedOnceTheGoldIsSpent) {
	Give(ResType::Gold, 100);
	ItemShop& shop = *ItemShop::GetItemShop();
	shop.Show();
	const Text& price = *shop.object->Find("Window/Bar/Roll/Number")->GetComponent<Text>();
	EXPECT_EQ(price.color.g, 1);
	// Only 5 gold stay, less than a roll costs. No frame is played before the check, so the label
	// has to change as soon as the gold does.
	GameData::Instance()->UseTempRes(ResType::Gold, Have(ResType::Gold) - 5);
	EXPECT_EQ(price.color.g, 0);
}

TEST_F(Shops, AfterTheFreeItemNoneLooksAsIfItCouldBeTakenOrWereTooDear) {
	TheRun().TriggerEffect({.effectType = ItemEffectType::EffectZeroDollar, .effectValue = 1}, 1);
	ItemShop& shop = *ItemShop::GetItemShop();
	shop.Show();
	const OfferCard& other = *shop.Cards().at(1);
	EXPECT_TRUE(other.button->CanInteract());
	shop.Cards()[0]->button->Click();
	EXPECT_FALSE(other.button->CanInteract());
	// Green at 1 means the price isn't red: the card is closed because the free item is taken, not
	// for want of gold.
	EXPECT_EQ(other.object->Find("Price/Number")->GetComponent<Text>()->color.g, 1);
	Play(0.6f);
	EXPECT_FALSE(shop.IsOpen());
	EXPECT_EQ(Held(), 1);
}

TEST_F(Shops, WhoLeavesTheRelicsIsPaidByAGeneAndUnderAVowWithNothing) {
	RelicShop& shop = *RelicShop::GetRelicShop();
	std::string offers;
	// Opens the shop, leaves it and returns the gold gained by that. On the way it notes in offers
	// what the leave button promised, or an empty text if the bonus was hidden.
	auto leave = [&] {
		int before = Have(ResType::Gold);
		shop.Show();
		SceneObject* bonus = shop.object->Find("Window/Bar/Leave/Bonus");
		offers = bonus->IsActive() ? bonus->Find("Number")->GetComponent<Text>()->text : "";
		shop.OnCloseClick();
		Play(0.6f);
		return Have(ResType::Gold) - before;
	};
	EXPECT_EQ(leave(), 0);
	EXPECT_EQ(offers, "");
	GeneDataControl::UpgradeGene(GeneType::RelicGiveUpGold);
	int gold = int(GeneDataControl::GetGeneValue(GeneType::RelicGiveUpGold));
	ASSERT_GT(gold, 0);
	EXPECT_EQ(leave(), gold);
	EXPECT_EQ(offers, "+" + std::to_string(gold));
	// The gene is still there, but the vow outranks it. The button says so with +0 instead of
	// hiding the bonus.
	TheRun().TriggerEffect({.effectType = ItemEffectType::EffectZeroDollar, .effectValue = 1}, 1);
	EXPECT_EQ(leave(), 0);
	EXPECT_EQ(offers, "+0");
}

TEST_F(Shops, ALockedOfferStaysUntilItIsBought) {
	ItemShop& shop = *ItemShop::GetItemShop();
	// One free roll for each turn of the loop, so no gold is needed.
	TheRun().freeRefreshItemCount = 8;
	shop.Show();
	const ItemDataSO* kept = shop.Items()[1];
	shop.LockItem(1);
	for (int roll = 0; roll < 8; roll++) {
		if (roll == 4) shop.Close(), shop.Show(); // the next visit
		shop.object->Find("Window/Bar/FreeRoll")->GetComponent<Button>()->Select();
		shop.OnReRollClick();
		EXPECT_FALSE(shop.Cards()[0]->button->IsSelected()); // the next press shall not buy it
		// A count of 1 also rules out that a roll offers the locked item a second time in another
		// place.
		EXPECT_EQ(std::ranges::count(shop.Items(), kept), 1);
		EXPECT_EQ(shop.Items()[1], kept);
		Play(0.6f);
	}
	Give(ResType::FreeTicket, 1);
	Take(shop, 1);
	EXPECT_EQ(TheRun().GetItemCount(kept), 1);
	EXPECT_TRUE(TheRun().itemShopData.lockShopItems.empty());
}

TEST_F(Shops, ThoseWithNothingLeftCloseAndRunTheirAction) {
	DifficultDataControl::SetDifficult(DifficultType::ChooseReduce, 1);
	// Taking away 4 offers leaves none in any of these shops.
	for (auto& modifier : DifficultDataControl::Instance()->difficultDataList) modifier.effectValue = 4;
	int closed = 0;
	for (ShopPanel* shop : std::initializer_list<ShopPanel*>{
	         ItemShop::GetItemShop(), RelicShop::GetRelicShop(), EliteShop::GetEliteShop(), ConsumeItemShop::GetItemShop()})
		shop->Open([&] { closed++; });
	// The weapon shop has nothing to offer either, and yet the slime must join and the game must
	// not stay paused.
	Rescue();
	EXPECT_EQ(closed, 4);
	EXPECT_EQ(TheRun().GetHostageSlimeCount(), 1);
	EXPECT_FALSE(GameManager::IsGamePause());
}

TEST_F(Shops, TheFortuneCannotBeLeftBeforeItsFlipsAndEachCardCountsOnce) {
	ConsumeItemShop& shop = *ConsumeItemShop::GetItemShop();
	shop.Show();
	// The second press on the same card must not count as a flip, or the shop could be left below.
	for (size_t card : {0, 0}) Take(shop, card);
	shop.OnCloseClick();
	EXPECT_TRUE(shop.IsOpen());
	shop.Cards()[1]->button->Click();
	// Two flips are allowed and cards 0 and 1 have used them, so this third card gives nothing and
	// the list ends with 2 items.
	shop.Cards()[2]->button->Click();
	SceneObject& leave = *shop.object->Find("Window/Bar/Leave");
	EXPECT_FALSE(leave.IsActiveSelf()); // a quick second press doesn't leave before the card is read
	Play(0.6f);
	EXPECT_TRUE(leave.IsActiveSelf());
	shop.OnCloseClick();
	EXPECT_FALSE(shop.IsOpen());
	EXPECT_EQ(TheRun().ConsumeItemList.size(), 2u);
}

TEST_F(Shops, TheSmithyTakesTenHammersToTheTopHoweverFastItIsPressed) {
	HostageSlime& slime = Rescue();
	Take(*WeaponShop::GetWeaponShop(), 0);
	Give(ResType::Hammer, 12);
	Smithy::GetSmithy()->Show();
	// With no time between them the two presses count as one, from level 1 to 2.
	for (int press = 0; press < 2; press++) Smithy::GetSmithy()->OnUpgradeClick();
	EXPECT_EQ(slime.WeaponLevel, 2) << "by a thumb that pressed twice";
	// More presses than levels remain, to show that those at the top cost nothing: the four steps
	// take 10 of the 12 hammers and 2 are left.
	for (int press = 0; press < 14; press++) Play(0.15f), Smithy::GetSmithy()->OnUpgradeClick();
	EXPECT_EQ(slime.WeaponLevel, 5);
	// The level is kept twice, by the slime and by the run's record, and both have to agree.
	EXPECT_EQ(TheRun().SlimeWeaponDataList[0].weaponLevel, 5);
	EXPECT_EQ(Have(ResType::Hammer), 2);
}

TEST_F(Shops, TheSmithySaysWhatIsMissing) {
	HostageSlime& slime = Rescue();
	Take(*WeaponShop::GetWeaponShop(), 0);
	Smithy::GetSmithy()->Show();
	Smithy::GetSmithy()->OnUpgradeClick();
	Play(0.3f);
	EXPECT_EQ(slime.WeaponLevel, 1);
	auto says = [](Text* text) { return text->text == "Not enough hammers yet. Enemies drop some."; };
	// Any text in the world may carry the hint, so the test doesn't depend on where it is shown.
	EXPECT_TRUE(std::ranges::any_of(world.FindAll<Text>(), says));
}

TEST_F(Shops, AFullPartySendsTheNewOneHomeOrLetsItTakeAPlace) {
	// Refs, because both slimes are destroyed in the course of the test and a plain reference
	// could not tell.
	Ref<HostageSlime> first = &Rescue();
	Take(*WeaponShop::GetWeaponShop(), 0);
	Ref<HostageSlime> second = &Rescue();
	// Two presses at once must send home only the one newcomer, so the count of those saved is 2
	// and not 3.
	for (int press = 0; press < 2; press++) SlimeFullPanel::GetSlimeFullPanel()->OnGetClick();
	Play(2);
	EXPECT_FALSE(second);
	EXPECT_EQ(Party().m_savedHostageSlime.size(), 2u);
	HostageSlime& third = Rescue();
	// The third slime takes the first one's place and only then chooses a weapon. The record at
	// index 0 must therefore point to the third.
	SlimeFullPanel::GetSlimeFullPanel()->OnChangeClick();
	SlimeFullChangePanel::GetSlimeFullChangePanel()->OnChangeClick();
	Play(0.1f);
	Take(*WeaponShop::GetWeaponShop(), 1);
	EXPECT_FALSE(first);
	ASSERT_EQ(TheRun().GetHostageSlimeCount(), 1);
	EXPECT_EQ(TheRun().SlimeWeaponDataList[0].slime.Get(), &third);
	EXPECT_TRUE(third.Weapon());
	EXPECT_EQ(Party().m_savedHostageSlime.size(), 3u) << "all three come home";
	EXPECT_FALSE(GameManager::IsGamePause());
}

TEST_F(Shops, ADoubleTapOnAWeaponArmsOneOfTwoSlimes) {
	HostageSlime &first = Rescue(), &second = Rescue();
	// Both slimes wait for a weapon, so the shop has a second choice to offer after the first. The
	// second tap lands on it too early and must not choose for the other slime.
	TapTwiceOn("WeaponShop/Window/Cards/Card");
	EXPECT_TRUE(first.Weapon());
	EXPECT_FALSE(second.Weapon());
	Take(*WeaponShop::GetWeaponShop(), 0);
	EXPECT_TRUE(second.Weapon());
}

TEST_F(Shops, ADoubleTapOnSwapTakesNoWeapon) {
	Rescue();
	Take(*WeaponShop::GetWeaponShop(), 0);
	HostageSlime& second = Rescue();
	SlimeFullPanel::GetSlimeFullPanel()->OnChangeClick();
	// The weapon shop opens after the first tap, and the second one must not pick a weapon from
	// it.
	TapTwiceOn("SlimeFullChangePanel/Window/Bar/Change");
	EXPECT_TRUE(WeaponShop::GetWeaponShop()->IsOpen());
	EXPECT_FALSE(second.Weapon());
}

TEST_F(Shops, TheGeneForWeaponsIsSharedOutAndNeverMakesLevelFive) {
	// Each of the three offers begins at level 1 and the gene's value is dealt out on top, so the
	// sum is 3 plus that value. A single extra level goes to the last place.
	EXPECT_EQ(WeaponShop::RollLevels(3, 0), (std::vector{1, 1, 1}));
	EXPECT_EQ(WeaponShop::RollLevels(3, 1), (std::vector{1, 1, 2}));
	// The dealing is random, hence many tries. Of 2.5 only the whole 2 count, which makes 5 in
	// all, and even a value of 20 lifts no offer above 4.
	for (int i = 0; i < 50; i++) {
		auto levels = WeaponShop::RollLevels(3, 2.5f);
		EXPECT_EQ(levels[0] + levels[1] + levels[2], 5);
		EXPECT_LE(std::ranges::max(WeaponShop::RollLevels(3, 20)), 4);
	}
	const GeneDataBaseSO& gene = *GeneDataControl::GetGeneData(GeneType::WeaponLevelUp);
	// Goes on for as long as the level before has a price for the next one. Each level bought must
	// add exactly one: after two, the sum is 5.
	for (int bought = 1; gene.GetUnlockNextLevelPrice(bought - 1) > 0; bought++) {
		auto levels = WeaponShop::RollLevels(3, gene.GetValue(bought));
		EXPECT_EQ(levels[0] + levels[1] + levels[2], 3 + bought);
	}
}

TEST_F(Shops, WhatTheGenesImproveIsNeverAmongTheOffersThatTheDifficultyTakesAway) {
	DifficultDataControl::SetDifficult(DifficultType::ChooseReduce, 2);
	for (auto& gene : GeneDataControl::Instance()->geneDataList) gene.effectValue = 2;
	for (GeneType gene : {GeneType::WeaponLevelUp, GeneType::FortuneTime}) GeneDataControl::UpgradeGene(gene);
	HostageSlime& slime = Rescue();
	ASSERT_EQ(WeaponShop::GetWeaponShop()->Cards().size(), 1u);
	Take(*WeaponShop::GetWeaponShop(), 0);
	// Level 3 is 1 plus both levels of the gene. They have to go to the one card left and not be
	// shared with those taken away.
	EXPECT_EQ(slime.WeaponLevel, 3);

	ConsumeItemShop::GetItemShop()->Show();
	auto cards = ConsumeItemShop::GetItemShop()->Cards();
	ASSERT_EQ(cards.size(), 2u);
	// A back that is partly clear marks a card improved by the gene, and both cards that are left
	// must be such cards.
	for (OfferCard* card : cards) EXPECT_LT(card->object->Find("Back")->GetComponent<Image>()->color.a, 1);
}

TEST_F(Shops, AWeaponOnTheTableIsTakenAtTheLevelThatItHasGrownTo) {
	HostageSlime& slime = Rescue();
	WeaponShop& shop = *WeaponShop::GetWeaponShop();
	// The shop is already open for the slime when its weapons grow, so the card must give level 2
	// and not the level it was first dealt with.
	shop.UpdateWeapons();
	Take(shop, 2);
	EXPECT_EQ(slime.WeaponLevel, 2);
	EXPECT_EQ(TheRun().SlimeWeaponDataList.at(0).weaponLevel, 2);
}

TEST_F(Shops, CardsBeginWithABodyAndEndInResources) {
	auto* slots = world.Create("Slots")->AddComponent<SonSlimeContainer>();
	CardChoosePanel& panel = *CardChoosePanel::GetCardChoosePanel();
	CrazyStageSO& deck = *CrazyStageSO::Instance();
	panel.Show(CrazyStageSO::CardType::All);
	Take(panel, 0);
	ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }));
	// A body is already taken, so without these cards the deck can run down to resources alone.
	std::erase_if(deck.CardInfos, [](auto& card) { return card.cardType == CrazyStageSO::CardType::Actor; });
	std::set<std::string> said;
	// Takes the first card again and again until the hand holds 51; the limit of 200 keeps a stuck
	// deck from looping for ever.
	for (int i = 0; i < 200 && deck.GetHandCard().size() < 51; i++) {
		panel.Show(CrazyStageSO::CardType::All);
		for (Text* text : panel.object->GetAllInChildren<Text>()) said.insert(text->text);
		panel.Cards()[0]->button->Click();
		Play(0.12f);
	}
	for (int slot = 0; slot < 5; slot++) EXPECT_EQ(slots->LevelIn(slot), 5);
	// A ratio of 1.75 is the same as the +75% that the card promised.
	EXPECT_FLOAT_EQ(BuffControl::GetBuffRatio(LootObject::BuffDamageUp), 1.75f);
	EXPECT_TRUE(said.contains("Damage +75%."));
	EXPECT_TRUE(said.contains("Attack speed +30%")) << "a held weapon's card says what its next level adds";
	Play(1);
	for (OfferCard* card : panel.object->GetAllInChildren<OfferCard>(true))
		for (SceneObject* star : card->object->Find("Stars")->Children()) // closed in the middle of a pop, again and again
			EXPECT_NEAR(star->LocalScale().x, 1, 1e-4f);
	for (auto& card : deck.GetRandomCard()) EXPECT_EQ(card.cardType, CrazyStageSO::CardType::Res);
	// No weapon is left to improve, so the panel has nothing to show and must not stay open.
	panel.Show(CrazyStageSO::CardType::Weapon);
	EXPECT_FALSE(panel.IsOpen());
}

TEST_F(Shops, TheReadoutAgreesWithTheSlime) {
	for (ItemEffectType type : {ItemEffectType::StatMaxHp, ItemEffectType::StatMoveSpeed, ItemEffectType::StatDefense})
		TheRun().TriggerEffect({.effectType = type, .effectValue = 0.9f}, 1);
	// Marks the stats as outdated, so that the frames played next work them out anew before both
	// sides are compared.
	TheRun().IsStatDirty = true;
	Play(0.1f);
	EXPECT_EQ(ItemShopProp::Read(PropType::Hp).normalValue, float(Slime().MaxHp));
	EXPECT_FLOAT_EQ(ItemShopProp::Read(PropType::MoveSpeed).normalValue, Slime().MoveSpeed);
	// This one isn't read back as it was given: 0.9 must show as 0.8.
	EXPECT_FLOAT_EQ(ItemShopProp::Read(PropType::Defense).addValue, 0.8f);
}

/// Whatever is pressed in whatever order: gold goes only for what is got, and some button always leads out.
TEST_F(Shops, NoOrderOfPressesLeavesTheGamePaused) {
	// The seed is fixed, so a run that fails can be repeated press by press.
	Random monkey(5);
	Rescue();
	Take(*WeaponShop::GetWeaponShop(), 0);
	const std::function<void()> openers[] = {[] { ItemShop::GetItemShop()->Show(); }, [] { RelicShop::GetRelicShop()->Show(); },
	    [] { EliteShop::GetEliteShop()->Show(); }, [] { ConsumeItemShop::GetItemShop()->Show(); },
	    [] { Smithy::GetSmithy()->Show(); }, [&] { Rescue(); }};
	// The six openers take turns, so each comes up 8 times, with gold, items and party left as the
	// visits before made them.
	for (int visit = 0; visit < 48; visit++) {
		Give(ResType::Gold, 150);
		openers[size_t(visit) % std::size(openers)]();
		for (int press = 0; press < 200 && GameManager::IsGamePause(); press++) {
			// Half of the presses come after 0.05 s, while the panel may still be moving, and half
			// after 0.55 s.
			Play(monkey.Chance(0.5f) ? 0.05f : 0.55f, 20);
			auto buttons = world.FindAll<Button>();
			std::erase_if(buttons, [](Button* b) { return !b->CanInteract() || b->object->Name() == "Pause"; });
			if (buttons.empty()) continue;
			Button* button = monkey.Pick(buttons);
			int spent = ItemShop::GetItemShop()->ShoppingGold, held = Held();
			// Only an item card that has to be paid for can be checked by its gold; under the vow
			// an item comes without any.
			bool buys = button->object->GetInParents<ItemShop>() && button->GetComponent<OfferCard>() &&
			    !TheRun().HaveEffect(ItemEffectType::EffectZeroDollar);
			button->Click();
			// Both sides must be true or both false: no gold spent without an item, and no item
			// without gold.
			if (buys) EXPECT_EQ(ItemShop::GetItemShop()->ShoppingGold > spent, Held() > held);
			EXPECT_LE(Held(), held + 1);
		}
		ASSERT_FALSE(GameManager::IsGamePause()) << visit;
	}
}

TEST(SmithyPicture, ShowsTheWholeOfEachWeaponWhileTheSlimeTurns) {
	constexpr float HalfTurn = 2.2f; // s
	TempFolder saves;
	Started game(saves, "samples/shops", "en", true);
	auto& screen = game.world.Get<Screen>();
	screen.Resize({568, 320});
	ASSERT_TRUE(game.Reaches("samples/shops"));
	Smithy::GetSmithy()->Show();
	auto* preview = Smithy::GetSmithy()->object->GetInChildren<UIModelControl>(true);
	// Collects one colour value for each pixel along a frame just inside the preview. A weapon
	// that reaches this frame would be cut off by the preview's edge.
	auto edges = [&] {
		auto corners = preview->GetComponent<Rect>()->WorldCorners();
		auto pixels = screen.Pixels();
		int left = int(corners[0].x) + 2, right = int(corners[2].x) - 2, width = screen.Size().x;
		// Corners count upwards from the bottom but rows count down from the top, so y is turned
		// over: at a height of 320, a corner at 300 gives row 22.
		int top = screen.Size().y - int(corners[2].y) + 2, bottom = screen.Size().y - int(corners[0].y) - 2;
		std::vector<uint8_t> found;
		auto look = [&](int x, int y) { found.push_back(pixels[size_t(y * width + x) * 4]); };
		for (int x = left; x <= right; x++) look(x, top), look(x, bottom);
		for (int y = top; y <= bottom; y++) look(left, y), look(right, y);
		return found;
	};
	preview->ShowHostageSlime(1);
	game.Play(1);
	// The slime without a weapon sets the measure: whatever the frame shows now is background.
	auto bare = edges();
	auto differ = [](uint8_t a, uint8_t b) { return std::abs(a - b) > 12; };
	for (const WeaponDataSO& data : WeaponDataControl::Instance()->weaponDataList) {
		LootObject weapon = data.weaponType;
		preview->ShowHostageSlimeWithWeapon(1, weapon, WeaponDataSO::MaxLevel);
		// Looks every 1.1 s, four times in all, which makes one full turn of 4.4 s.
		for (int quarter = 0; quarter < 4; quarter++) {
			game.Play(HalfTurn / 2);
			EXPECT_TRUE(std::ranges::equal(edges(), bare, std::not_fn(differ))) << ToText(weapon) << " after " << quarter;
		}
	}
}

TEST(OfferCards, EveryItemsTextFitsAtASizeThatCanBeRead) {
	for (const char* language : {"en", "zh_CN"}) {
		TempFolder saves;
		Started game(saves, "Application", language);
		ASSERT_TRUE(game.Reaches("Title"));
		auto* card =
		    game.world.Instantiate("UI/Prefabs/Shop/OfferCard", {game.world.FindObject("Canvas")})->GetComponent<OfferCard>();
		Text& text = *card->object->Find("Desc/Text")->GetComponent<Text>();
		// Fitting is switched off and the size set by hand, so that a long text is measured as too
		// tall instead of being shrunk until it fits.
		text.fit = TextFit::None;
		text.size = 24;
		Vec2 room = text.GetRect()->Size();
		SceneObject& tags = *card->object->Find("Tags");
		float gap = tags.GetComponent<Row>()->spacing.x;
		for (ItemDataControl* catalogue :
		    std::initializer_list<ItemDataControl*>{ItemDataControl::Instance(), RelicDataControl::Instance()})
			for (const ItemDataSO* item : catalogue->itemDataList) {
				card->Show([item] { return Offer::Of(*item); });
				EXPECT_LE(text.Measure(room.x).y, room.y) << language << " " << item->key();
				// Starts one gap below zero because each chip adds a gap and the last needs none:
				// three chips of 40 with gaps of 6 come to 132.
				float chips = -gap;
				for (SceneObject* chip : tags.Children())
					if (chip->IsActiveSelf()) {
						chips += chip->GetComponent<Rect>()->Size().x + gap;
						EXPECT_GE(chip->GetInChildren<Text>()->size, 19) << language << " " << item->key();
					}
				EXPECT_LE(chips, tags.GetComponent<Rect>()->Size().x + 0.1f) << item->key();
			}
	}
}
