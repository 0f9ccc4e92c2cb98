/*
 * Throws loot into a fight's room, plays some seconds and compares what still lies there with what
 * the player was paid. The tests share the Loot fixture, whose Far is a place out of the slime's
 * reach: pieces there wait until something brings them, while those thrown near the slime come by
 * themselves. Amounts are compared with a reading taken beforehand or with a fresh run's zero.
 * Later tests turn to weapons, shop boxes, coins and card boxes, with the same pattern of
 * throwing, playing and counting.
 */
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/Widgets.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/data/WeaponData.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/loot/Collectables.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "game/run/panels/RewardShops.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/ui/widgets/ResFlyTip.h"
#include "tests/Fight.h"
#include "tests/RunGold.h"

using namespace GameConstant;

namespace {
struct Loot : testing::Test, Fight {
	int Lying() { return int(world.FindAll<LootRes>().size()); }
	// An ASSERT in a helper leaves the helper but not the test that called it. The extra second
	// passes before a test reads the body's remaining time.
	void TakeBody() {
		Party().TakeBody(Add("SoldierGun", Forward));
		ASSERT_TRUE(PlayUntil([&] { return Party().IsControlled(); }));
		Play(1);
	}
	static constexpr Vec3 Far{20, 0, 20};
};
} // namespace

TEST_F(Loot, PiecesAddUpAndEachIsGrantedOnceWhateverBringsIt) {
	const std::function<void()> ways[] = {[&] { LootControl::ThrowItem(LootObject::Magnet, Slime().object->Position(), false); },
	    [&] { Room().levelPart->LevelClear(); }};
	for (auto& bring : ways) {
		int before = RunGold();
		// A piece is worth at least one: 100 gives seven pieces, 2 gives two although three are
		// asked for, and 0 gives none. That makes the nine pieces and the 102 gold below.
		LootControl::ThrowRes(LootObject::Gold, Far, 100, 7);
		LootControl::ThrowRes(LootObject::Gold, Far, 2, 3);
		LootControl::ThrowRes(LootObject::Gold, Far, 0);
		Play(2);
		EXPECT_EQ(Lying(), 9);
		EXPECT_EQ(RunGold(), before);
		bring();
		Play(1);
		EXPECT_EQ(Lying(), 0);
		EXPECT_EQ(RunGold(), before + 102);
	}
}

TEST_F(Loot, UnderAVowOfPovertyGoldLiesAboutButIsWorthNothing) {
	TheRun().AddItem(RelicDataControl::Instance()->GetItemData("VowOfPoverty"));
	int gold = RunGold(), diamonds = GameData::Instance()->GetResourceByType(ResType::Diamond);
	LootControl::ThrowRes(LootObject::Gold, Far, 50, 5);
	LootControl::ThrowRes(LootObject::Diamond, Far, 2, 2);
	Play(1);
	EXPECT_EQ(Lying(), 7);
	LootControl::Instance()->CollectAll();
	Play(1);
	EXPECT_EQ(Lying(), 0);
	EXPECT_EQ(RunGold(), gold);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Diamond), diamonds + 2);
	// A set ignores how many badges there are. The two diamond pieces must show as one "+2", since
	// a "+1" for either would be a further entry.
	std::set<std::string> badges;
	for (ResFlyTip* badge : world.FindAll<ResFlyTip>()) badges.insert(badge->object->GetInChildren<Text>()->text);
	EXPECT_EQ(badges, (std::set<std::string>{"+0", "+2"}));
}

TEST_F(Loot, NothingIsTakenInItsTossAndFlightsDoNotGrowWithUse) {
	// A piece is still unpaid after 0.45 s and paid by 2.2 s. Holding the 25th throw to the same
	// times shows that reuse doesn't lengthen the flight.
	for (int life = 0; life < 25; life++) {
		LootControl::ThrowResBuilder(LootObject::Gold, Vec3(0), 1);
		Play(0.45f);
		EXPECT_EQ(RunGold(), life);
		Play(1.75f);
		ASSERT_EQ(RunGold(), life + 1);
	}
}

TEST_F(Loot, WhatFliesIsThePlayersWhenTheRoomGoesAndWhatLiesIsNot) {
	LootControl::ThrowRes(LootObject::Gold, Far, 1000, 1);
	LootControl::ThrowResBuilder(LootObject::Gold, Forward * 2.0f, 1);
	// The room may go only once the near piece is in flight, or it would count as lying and be
	// lost with the 1000 at Far.
	ASSERT_TRUE(PlayUntil([&] { return std::ranges::any_of(world.FindAll<LootRes>(), &LootRes::IsFlyingToPlayer); }));
	world.Destroy(Room().levelPart->object);
	Play(1);
	EXPECT_EQ(RunGold(), 1);
	EXPECT_EQ(Lying(), 0);
}

TEST_F(Loot, AChestEatsTheRoomsGoldAndGivesItBack) {
	Slime().object->Find("Arms")->SetActive(false);
	auto& chest = static_cast<EnemyChest&>(Add("Zombie_Chest", -Far));
	LootControl::ThrowRes(LootObject::Gold, Far, 50, 5);
	LootControl::ThrowRes(LootObject::Diamond, Far, 5);
	// The chest has gold of its own, so it is read before the 50 are eaten. The diamonds leave the
	// floor as well but don't count in Gold().
	int own = chest.Gold();
	Play(2.5f);
	EXPECT_EQ(Lying(), 0);
	EXPECT_EQ(chest.Gold(), own + 50);
	chest.TakeDamage({.dmg = 99999});
	Play(2);
	LootControl::Instance()->CollectAll();
	Play(1);
	EXPECT_EQ(RunGold(), own + 50);
}

TEST_F(Loot, ClocksAndDroppingsGiveABodyTimeAndDroppingsDoNotLast) {
	TakeBody();
	float left = Player().LeftAttachDuration;
	LootControl::ThrowItem(LootObject::Clock, Player().object->Position(), false);
	// The two droppings lie on opposite sides, so stepping on one leaves the other to run out by
	// itself.
	DeadShit::Place(0, {Far}, Vec3(1));
	DeadShit::Place(0, {-Far}, Vec3(1));
	Play(3);
	Player().object->SetPosition(Flat(world.Find<DeadShit>()->object->Position()));
	Play(1);
	// Four seconds have been played since the first reading; the clock and the dropping together
	// give back fifteen.
	EXPECT_NEAR(Player().LeftAttachDuration, left - 4 + 10 + 5, 0.1f);
	EXPECT_EQ(world.FindAll<DeadShit>().size(), 1u);
	Play(5);
	EXPECT_FALSE(world.Find<DeadShit>());
}

TEST_F(Loot, AShopBoxShunsWhatItGaveLast) {
	using enum LootShopBox::ShopBoxType;
	// Chances returns a list in which a type occurs as often as its weight, so counting it gives
	// the weight. The results stand in the order of the loop: relics, rescue, fortune, smithy,
	// elite.
	auto weights = [](auto last) {
		std::vector<long> found;
		for (auto type : {RelicShop, RescueSlime, Fortune, Smithy, Elite})
			found.push_back(std::ranges::count(LootShopBox::Chances(last), type));
		return found;
	};
	EXPECT_EQ(weights(None), (std::vector<long>{3, 4, 0, 0, 2}));
	// Having come last halves the rescue from 4 to 2. Further down, the elite falls from 2 to 0
	// for the same reason.
	EXPECT_EQ(weights(RescueSlime), (std::vector<long>{3, 2, 0, 0, 2}));
	GameData::Instance()->AddTempRes(ResType::Hammer, 4);
	TheRun().AddWeapon(&AddFollower(), nullptr, 1);
	EXPECT_EQ(weights(Elite), (std::vector<long>{3, 1, 0, 0, 0})) << "nobody has a weapon to raise";
	TheRun().AddWeapon(&AddFollower(), WeaponDataControl::Instance()->GetWeaponDataByType(LootObject::Pistol), 1);
	EXPECT_EQ(weights(Elite), (std::vector<long>{3, 1, 0, 1, 0}));
}

TEST_F(Loot, AWeaponStaysWhereNoSlotIsFree) {
	using enum LootObject;
	auto* slots = world.Create("Slots")->AddComponent<SonSlimeContainer>();
	// The comma keeps Play inside the loop, so a weapon can be taken before the next is thrown.
	// Two pistols merge into one of level 2; with leaf, SMG, darts and staff that fills five
	// slots, and the laser stays on the ground.
	for (LootObject kind : {Pistol, Pistol, Leaf, SMG, Darts, Staff, Laser}) LootControl::ThrowWeapon(kind, Vec3(0)), Play(0.2f);
	EXPECT_EQ(slots->LevelIn(0), 2) << "the pistols made room";
	ASSERT_EQ(world.FindAll<LootSmallItem>().size(), 1u);
	EXPECT_EQ(world.Find<LootSmallItem>()->lootObject, Laser);
}

TEST_F(Loot, TumblingCoinsPayOnce) {
	auto* control = world.Create("Coins")->AddComponent<CollectControl>();
	int before = GameData::Instance()->GetResourceByType(ResType::Coin);
	// The nine coins near the slime are paid without help, but the thirty at Far wait for
	// CollectAll: 9, then 39 in total.
	control->Throw(ResType::Coin, Vec3(0), 9);
	control->Throw(ResType::Coin, Far, 30);
	Play(3);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin), before + 9);
	control->CollectAll();
	Play(4);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin), before + 39);
	EXPECT_FALSE(world.Find<CollectBase>());
}

TEST_F(Loot, BoxesThatLieTogetherOpenInTurnInOnePauseAndSteeringChoosesNothing) {
	auto& deck = *CrazyStageSO::Instance();
	// With an empty hand to start from, its size is the number of cards taken so far.
	deck.ClearHandCard();
	auto& panel = *CardChoosePanel::GetCardChoosePanel();
	for (float x : {-1.f, 0.f, 1.f}) world.Instantiate("Prefabs/AllItem/LootItem/LootCardBox", {.pose = Pose{Far + Right * x}});
	Slime().object->SetPosition(Far);
	ASSERT_TRUE(PlayUntil([&] { return panel.IsOpen(); }));
	EXPECT_TRUE(world.FindAll<LootBox>().empty());

	// Press, move and release are played apart, so that the input is seen in each state. It
	// returns the size of the hand afterwards.
	auto touchCard = [&](Vec2 way) {
		Input& input = world.Get<Input>();
		Vec2 at = Rect::Of(*panel.Cards()[0]->button->object).LocalToScreen({0, 0});
		input.TouchDown(1, at);
		Play(0.04f);
		input.TouchMove(1, at + way);
		Play(0.04f);
		input.TouchUp(1);
		Play(0.04f);
		return deck.GetHandCard().size();
	};
	// The boxes are gone at the first opening, yet the panel comes up three times without the
	// pause ending in between. Each time a tap after 0.2 s is too early, a drag of 80 takes
	// nothing, and a tap that slips by 3 still counts.
	for (size_t taken = 0; taken < 3; taken++) {
		ASSERT_TRUE(panel.IsOpen() && GameManager::IsGamePause()) << taken;
		Play(0.2f);
		EXPECT_EQ(touchCard({0, 0}), taken) << "it has just opened by itself";
		Play(0.3f);
		EXPECT_EQ(touchCard({0, 80}), taken) << "a drag is no tap";
		EXPECT_EQ(touchCard({0, 3}), taken + 1);
	}
	EXPECT_FALSE(panel.IsOpen() || GameManager::IsGamePause());
}
