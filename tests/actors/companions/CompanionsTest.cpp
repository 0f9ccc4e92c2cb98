/*
 * Plays short fights to check the helpers around the player: slimes that follow and carry small
 * weapons, the slots that hold such weapons, and the skins and wings that bring weapons of their
 * own. Most tests change the equipment, let time pass so that replaced objects can go, and then
 * count what is left or wait for a target to lose health. Where a helper's damage is to be proved,
 * the player's own arms are switched off first, since the player would otherwise hurt the target
 * too.
 */
#include <algorithm>
#include <array>

#include "engine/anim/Animator.h"
#include "engine/render/MeshShape.h"
#include "game/actors/SlimeSkin.h"
#include "game/actors/companions/PlayerFollowGroup.h"
#include "game/actors/companions/SonSlimeContainer.h"
#include "game/core/PoolManager.h"
#include "game/data/WeaponData.h"
#include "game/farm/rules/SkinDataConfigSO.h"
#include "game/homebase/rules/BuilderDataControl.h"
#include "game/skills/WingControl.h"
#include "game/weapons/Weapon.h"
#include "game/weapons/shots/BulletBase.h"
#include "game/weapons/small/SmallWeapons.h"
#include "tests/Fight.h"

using namespace GameConstant;
using enum LootObject;

namespace {
// Fight is a base, so its world is already there when slots is created from it.
struct Companions : testing::Test, Fight {
	SonSlimeContainer& slots = *world.Create("Slots")->AddComponent<SonSlimeContainer>();
	// Writes one piece for each slot: weapon and level, or a dash if the level is 0. Pistol at
	// level 2 before an empty slot reads "Pistol2 - ", and the space at the end belongs to the
	// expected texts.
	std::string Slots() {
		std::string text;
		for (int slot = 0; slot < slots.MaxSlotNumber(); slot++)
			text += slots.LevelIn(slot) ? ToText(slots.WeaponIn(slot)) + std::to_string(slots.LevelIn(slot)) + " " : "- ";
		return text;
	}
	int SmallWeapons() { return int(world.FindAll<SmallWeaponBase>().size()); }
};
} // namespace

TEST_F(Companions, ACagedSlimeJoinsOnlyOnceTheCageIsOpen) {
	SceneObject* cage = world.Instantiate("Prefabs/AllItem/Hostage/HostageInCage", {Room().object});
	// Without its reach the cage can't notice the player, so it must stay shut however long he
	// waits.
	cage->Find("Reach")->SetActive(false);
	Play(0.5f);
	EXPECT_EQ(Party().GetFollowerNumber(), 0);
	cage->Find("Reach")->SetActive(true);
	Play(0.5f);
	EXPECT_FALSE(cage->Find("Bars")->IsActive());
	EXPECT_EQ(Party().GetFollowerNumber(), 1);
}

TEST_F(Companions, OfTwoWeaponsTheLatestStaysAndNoneGoesBeyondLevelFive) {
	HostageSlime& slime = AddFollower();
	// Three weapons are given in a row and just one may be left. The SMG comes at level 4, and 3
	// more would make 7, which is cut to 5.
	TheRun().AddWeapon(&slime, nullptr, 1);
	slime.GetSmallWeapon(Pistol, 1);
	slime.GetSmallWeapon(SMG, 4);
	slime.LevelUpSmallWeapon(3);
	Play(1);
	EXPECT_EQ(SmallWeapons(), 1);
	EXPECT_EQ(slime.lootObject, SMG);
	EXPECT_EQ(slime.WeaponLevel, 5);
	// Given and dropped without a frame in between, the weapon must still vanish.
	slime.GetSmallWeapon(Darts, 1);
	slime.DropWeapon();
	Play(1);
	EXPECT_EQ(SmallWeapons(), 0);
}

TEST_F(Companions, ArmedOnesKeepUpWithoutPushingThePlayerAndFightWhereHeStands) {
	std::vector<HostageSlime*> five;
	for (int i = 0; i < 5; i++) five.emplace_back(&AddFollower())->GetSmallWeapon(Pistol, 1);
	Slime().object->SetPosition({20, 0, 20});
	Play(3);
	EXPECT_LT(Distance(Slime().object->Position(), {20, 0, 20}), 0.01f);
	// The followers have to end between 1.4 and 2.3 m from the player, close by but not on top of
	// him.
	for (HostageSlime* slime : five) EXPECT_NEAR(Distance(slime->object->Position(), {20, 0, 20}), 1.85f, 0.45f);
	// From here on only the followers can hurt the target.
	Slime().object->Find("Arms")->SetActive(false);
	EnemyBase& target = AddDummy({20, 0, 25});
	EXPECT_TRUE(PlayUntil([&] { return target.CurrentHp < 10000; }, 2));
}

TEST_F(Companions, PickupsFillSlotsFirstAndCardsRaiseFirst) {
	// AddWeaponFollower takes a free slot even if the same weapon is there, hence two pistols.
	// AddWeaponOrLevelUp raises the first pistol to 2, and takes a slot for the SMG because there
	// is none yet. The merge adds levels 2 and 1 into the first slot and frees the second.
	slots.AddWeaponFollower(Pistol);
	slots.AddWeaponFollower(Pistol);
	slots.AddWeaponOrLevelUp(Pistol);
	slots.AddWeaponOrLevelUp(SMG);
	EXPECT_EQ(Slots(), "Pistol2 Pistol1 SMG1 - - ");
	slots.CheckAutoMergeWeapon();
	EXPECT_EQ(Slots(), "Pistol3 - SMG1 - - ");
	// The third raise has no effect, for level 5 is the highest.
	for (int i = 0; i < 3; i++) slots.AddWeaponOrLevelUp(Pistol);
	EXPECT_EQ(Slots(), "Pistol5 - SMG1 - - ");
	slots.AddWeaponFollower(Pistol);
	slots.AddWeaponFollower(Leaf);
	slots.AddWeaponFollower(Leaf);
	// With all five slots taken a new kind is refused, but one that is already there can still be
	// raised: SMG1 becomes SMG2.
	EXPECT_FALSE(slots.CanLootSmallWeapon(Darts));
	slots.AddWeaponFollower(SMG);
	EXPECT_EQ(Slots(), "Pistol5 Pistol1 SMG2 Leaf1 Leaf1 ");
	Play(1);
	EXPECT_EQ(SmallWeapons(), 5);
}

TEST_F(Companions, SlotsThatWereRaisedForGoodBeginArmed) {
	GameData::Instance()->SetSonSlimeSlotLevel(1, 3);
	slots.LoadDefaultSlimeWeapons();
	EXPECT_EQ(std::vector({slots.LevelIn(0), slots.LevelIn(1), slots.LevelIn(2)}), (std::vector{0, 3, 0}));
	// This second way of loading arms every slot at level 2, and slot 1 loses the level 3 it had.
	world.Find<PlayerFollowGroup>()->LoadDefaultSlimeWeapons();
	for (int slot = 0; slot < slots.MaxSlotNumber(); slot++) {
		EXPECT_EQ(slots.LevelIn(slot), 2);
		EXPECT_TRUE(std::ranges::count(SmallWeaponSO::Instance()->lootWeapons, slots.WeaponIn(slot)));
	}
}

TEST_F(Companions, EverySkinHasOneWeaponThatHurts) {
	auto* skin = Slime().GetComponent<SlimeSkin>();
	EnemyBase& target = AddDummy({0, 0, 2.5f});
	for (auto [first, last] : {std::pair(1, 30), {101, 124}})
		for (int no = first; no <= last; no++) {
			// Two changes in one frame: the weapon of the first must be gone, so that Arms holds a
			// single child.
			skin->ChangeSkin(1);
			skin->ChangeSkin(no);
			Play(0.4f); // the last one's shots land
			int before = target.CurrentHp;
			EXPECT_TRUE(PlayUntil([&] { return target.CurrentHp < before; }, 3)) << no;
			EXPECT_EQ(Slime().object->Find("Arms")->Children().size(), 1u) << no;
			EXPECT_TRUE(Slime().mAnimator->object->IsActive()) << no;
		}
}

TEST_F(Companions, SkinsWithAnElementShootIt) {
	AddDummy({0, 0, 4});
	auto colorOfShot = [&](int skinNo) {
		// Shots of the former skin are returned first, or the search could find one of them and
		// report the wrong colour.
		for (auto* shot : world.FindAll<BulletBase>()) PoolManager::RecycleObj(shot->object);
		Slime().GetComponent<SlimeSkin>()->ChangeSkin(skinNo);
		EXPECT_TRUE(PlayUntil([&] { return world.Find<BulletBase>(); }, 3)) << skinNo;
		return world.Find<BulletBase>()->GetComponent<MeshShape>()->color;
	};
	Color plain = colorOfShot(1);
	for (const SkinDataConfigSO::SkinData& skin : SkinDataConfigSO::Instance()->skinDatas) {
		using enum ItemTag;
		if (skin.skinType != SkinType::Slime) continue;
		bool hasElement = std::ranges::count(std::array{Thunder, Fire, Ice, Water, Toxin, Hypnotized}, skin.damageTag) > 0;
		EXPECT_EQ(colorOfShot(skin.skinId) != plain, hasElement) << skin.skinId;
		EXPECT_EQ(Slime().object->Find("Arms")->GetInChildren<Weapon>()->damageTags.at(0).itemTag, skin.damageTag) << skin.skinId;
		// The second line of a description depends on any tag other than Damage, which is wider
		// than the list of elements above.
		bool tells = SkinDataConfigSO::Instance()->DescriptionOf(skin.skinType, skin.skinId, 1).find('\n') != std::string::npos;
		EXPECT_EQ(tells, skin.damageTag != Damage) << skin.skinId;
	}
}

TEST_F(Companions, EveryWingFightsAndBringsItsItemOnlyWhileItIsThere) {
	Slime().object->Find("Arms")->SetActive(false);
	EnemyBase& target = AddDummy({0, 0, 3});
	for (int no = 1; no <= 14; no++) {
		TheRun().ClearItem();
		// This wing is destroyed in the frame of its set-up. Its item must not stay behind, or the
		// count further down would be 2.
		SceneObject* hasty = world.Instantiate(WingControl::PathOf(no));
		hasty->GetComponent<Wing>()->InitWing(no);
		world.Destroy(hasty);
		SceneObject* wing = world.Instantiate(WingControl::PathOf(no));
		wing->GetComponent<Wing>()->InitWing(no);
		int before = target.CurrentHp = target.MaxHp;
		Play(2.5f);
		EXPECT_LT(target.CurrentHp, before) << no;
		EXPECT_EQ(wing->GetInChildren<SmallWeaponBase>()->damageTags.at(0).itemTag,
		    SkinDataConfigSO::Instance()->GetSkinData(SkinType::Wing, no).damageTag)
		    << no;
		ASSERT_EQ(TheRun().ItemDicts.size(), 1u) << no;
		EXPECT_EQ(TheRun().ItemDicts[0].count, 1) << no;
		world.Destroy(wing);
		Play(0.5f);
	}
}
