#include "game/actors/companions/SonSlimeContainer.h"
#include "game/enemies/kinds/Runners.h"
#include "game/flow/loot/Collectables.h"
#include "game/flow/loot/DeadShit.h"
#include "game/flow/loot/LootControl.h"
#include "game/flow/loot/Pickups.h"
#include "tests/Fight.h"
#include "tests/RunGold.h"

using namespace GameConstant;

namespace {
struct Loot : testing::Test, Fight {
	int Lying() { return int(world.FindAll<LootRes>().size()); }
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

TEST_F(Loot, NothingIsTakenInItsTossAndFlightsDoNotGrowWithUse) {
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
	DeadShit::Place(0, {Far}, Vec3(1));
	DeadShit::Place(0, {-Far}, Vec3(1));
	Play(3);
	Player().object->SetPosition(Flat(world.Find<DeadShit>()->object->Position()));
	Play(1);
	EXPECT_NEAR(Player().LeftAttachDuration, left - 4 + 10 + 5, 0.1f);
	EXPECT_EQ(world.FindAll<DeadShit>().size(), 1u);
	Play(5);
	EXPECT_FALSE(world.Find<DeadShit>());
}

TEST_F(Loot, AShopBoxShunsWhatItGaveLast) {
	using enum LootShopBox::ShopBoxType;
	auto weights = [](auto last) {
		std::vector<long> found;
		for (auto type : {RelicShop, RescueSlime, Fortune, Smithy, Elite})
			found.push_back(std::ranges::count(LootShopBox::Chances(last), type));
		return found;
	};
	EXPECT_EQ(weights(None), (std::vector<long>{3, 4, 0, 0, 2}));
	EXPECT_EQ(weights(RescueSlime), (std::vector<long>{3, 2, 0, 0, 2}));
	TheRun().AddWeapon(&AddFollower(), nullptr, 1);
	GameData::Instance()->AddTempRes(ResType::Hammer, 4);
	EXPECT_EQ(weights(Elite), (std::vector<long>{3, 1, 0, 1, 0}));
}

TEST_F(Loot, AWeaponStaysWhereNoSlotIsFree) {
	using enum LootObject;
	auto* slots = world.Create("Slots")->AddComponent<SonSlimeContainer>();
	for (LootObject kind : {Pistol, Pistol, Leaf, SMG, Darts, Staff, Laser}) LootControl::ThrowWeapon(kind, Vec3(0)), Play(0.2f);
	EXPECT_EQ(slots->LevelIn(0), 2) << "the pistols made room";
	ASSERT_EQ(world.FindAll<LootSmallItem>().size(), 1u);
	EXPECT_EQ(world.Find<LootSmallItem>()->lootObject, Laser);
}

TEST_F(Loot, TumblingCoinsPayOnce) {
	auto* control = world.Create("Coins")->AddComponent<CollectControl>();
	int before = GameData::Instance()->GetResourceByType(ResType::Coin);
	control->Throw(ResType::Coin, Vec3(0), 9);
	control->Throw(ResType::Coin, Far, 30);
	Play(3);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin), before + 9);
	control->CollectAll();
	Play(4);
	EXPECT_EQ(GameData::Instance()->GetResourceByType(ResType::Coin), before + 39);
	EXPECT_FALSE(world.Find<CollectBase>());
}
