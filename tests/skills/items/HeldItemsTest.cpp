// The game's own items, held in a fight.
#include "game/core/ResMgr.h"
#include "game/core/sound/Sound2D.h"
#include "game/flow/rules/EndlessStageControl.h"
#include "game/flow/rules/StageControl.h"
#include "game/run/rules/ItemDataControl.h"
#include "game/skills/debuffs/DebuffHolder.h"
#include "game/skills/items/ItemSkillControl.h"
#include "game/skills/release/ReleaseSkillControl.h"
#include "game/weapons/arms/Guns.h"
#include "tests/Fight.h"

namespace {
// A fight with the given items held and the slime's own gun switched off, so that the damage the
// enemies take can be put down to the items.
struct Holding : Fight {
	explicit Holding(std::initializer_list<std::string> keys) {
		Slime().object->FindDeep("Arms")->SetActive(false);
		for (auto& key : keys) TheRun().AddItem(Item(key));
		// The skills of the items are made during play; without this, a hit right after
		// construction would meet none of them.
		Play(0.1f);
	}
	static const ItemDataSO* Item(const std::string& key) {
		// Items are searched before relics, so a key found in both folders gives the item.
		auto* item = ResMgr::Load<ItemDataSO>("Config/Item/" + key);
		return item ? item : ResMgr::Load<ItemDataSO>("Config/Relic/" + key);
	}
	/// The health that a hit takes.
	int Suffer(int damage, ActorBase* from = nullptr) {
		// Health is read directly before and after the hit, with no time in between. A hit that is
		// dodged or absorbed gives 0.
		int before = Slime().CurrentHp;
		Slime().TakeDamage({.attacker = from, .dmg = damage});
		return before - Slime().CurrentHp;
	}
	/// Out of the slime's reach, lest it swallow him.
	EnemyBase& Far(Vec3 off = {0, 0, 0}) { return AddDummy(Vec3(0, 0, 6) + off); }
};
} // namespace

TEST(HeldItems, WeaponsAnswerHitsAndHurtOthersToo) {
	for (const char* key : {"Firecrackers", "PetDrone", "MagicWand", "PaperPlanes", "HailStorm", "MapleLeaf", "SpinningTwins",
	         "LaserPointer", "GardenGatling", "BottleRockets"}) {
		Holding fight{key};
		EnemyBase& struck = fight.Far({0, 0, 0.5f});
		std::vector<EnemyBase*> others;
		// They stand before, beside and behind the struck one, so that weapons with different
		// paths have somebody to reach.
		for (Vec3 off : {Vec3(0, 0, -1), {1.2f, 0, 0.5f}, {-1.2f, 0, 0.5f}, {0, 0, 2}}) others.push_back(&fight.Far(off));
		auto hurt = [&] {
			// The condition itself strikes: every time PlayUntil asks, the weapons get another hit
			// to answer. The struck enemy proves nothing, as the blow alone costs it health, so
			// only the others are looked at.
			struck.TakeDamage({.attacker = &fight.Slime(), .dmg = 2});
			return std::ranges::any_of(others, [](EnemyBase* other) { return other->CurrentHp < 10000; });
		};
		EXPECT_TRUE(fight.PlayUntil(hurt, 5)) << key;
	}
}

TEST(HeldItems, HitsAndDodgesAreAnswered) {
	for (const char* key : {"LightningRod", "EarthPlough", "ArcaneSneeze", "DiscoBall"}) {
		Holding fight{key, "StarSticker"};
		fight.Party().IsPlayerDebug = true;
		fight.Slime().SetEnabled(false); // it would swallow him
		EnemyBase& enemy = fight.AddDummy({0, 0, 3});
		// The slime is hit first and the enemy looked at afterwards. Nobody attacks the enemy, so
		// its loss can only be an answer.
		EXPECT_TRUE(fight.PlayUntil([&] { return fight.Suffer(1, &enemy), enemy.CurrentHp < 10000; }, 2)) << key;
	}
}

TEST(HeldItems, TheShieldTakesWholeHitsBurstsAndGrowsBack) {
	Holding fight{"RiotShield"};
	fight.Slime().SetEnabled(false);
	EnemyBase& near = fight.AddDummy({0, 0, 3});
	EXPECT_EQ(fight.Suffer(300), 0);
	// A hit goes into the shield whole, however little is left of it: 300 used it up exactly, and
	// 500 more still cost no health. This second hit bursts it.
	EXPECT_EQ(fight.Suffer(500), 0) << "it had exactly nothing left, and was still there";
	fight.Play(4.8f);
	EXPECT_LT(near.CurrentHp, 10000);
	// 4.8 after the burst there is no shield yet; at 5.1, after the next wait, it is back.
	EXPECT_EQ(fight.Suffer(5), 5);
	fight.Play(0.3f);
	EXPECT_EQ(fight.Suffer(5), 0);
}

TEST(HeldItems, TheStarDodgesForHalfASecondAndNeedsFive) {
	Holding fight{"StarSticker"};
	// Counted from the first hit, which is dodged: the one at 0.4 is dodged too, and the one at
	// 0.6 lands. At 5.3 it is still too early, at 5.7 he dodges again. So the five seconds begin
	// when the half second ends, at 0.5 + 5 = 5.5.
	for (auto [wait, lost] : {std::pair{3.0f, 0}, {0.4f, 0}, {0.2f, 5}, {4.7f, 5}, {0.4f, 0}}) {
		fight.Play(wait);
		EXPECT_EQ(fight.Suffer(5), lost) << wait;
	}
}

TEST(HeldItems, TheNapSavesOnceInThreeRooms) {
	Holding fight{"CoffeeNap"};
	// A reference, so that setting room moves the game's own counter.
	int& room = EndlessStageControl::Instance()->TotalShowPartCount;
	room = 4;
	fight.Suffer(9999);
	EXPECT_EQ(fight.Slime().CurrentHp, 1);
	// The deadly hit used the nap in room 4, so it is refused in 4, 5 and 6 and ready again in 7.
	for (room = 4; room <= 7; room++) EXPECT_EQ(ItemSkillControl::UseSkill(ItemEffectType::Stamina, 0), room == 7);

	GameData::SetCurrentGameType(GameConstant::GameType::MainStageNew);
	// Forgets the use in the endless run, so that the first room of the stage can grant the nap.
	// After that it rests in rooms 2 and 3 and is ready in 4.
	TheRun().staminaUsePartNo = -1;
	StageControl::Instance()->LoadConfig(1, false);
	for (int ofStage = 1; ofStage <= 5; ofStage++) {
		StageControl::Instance()->TakeNextRoom();
		EXPECT_EQ(ItemSkillControl::UseSkill(ItemEffectType::Stamina, 0), ofStage == 1 || ofStage == 4) << ofStage;
	}
}

TEST(HeldItems, ASongEndsWithItsSkillAndTheMusicReturns) {
	Holding fight{};
	auto effects = [] {
		using enum ItemEffectType;
		// A song brings one of these four effects. The count stays at 1 through all rooms only if
		// each new song takes the effect of the last one away.
		return std::ranges::count_if(std::array{StatDamageBonus, StatAttackSpeed, StatDefense, StatCriticRate},
		    [](auto type) { return TheRun().HaveEffect(type); });
	};
	Sound2D::PlayBackground("Audio/Music/Garden", 1, 0);
	TheRun().AddItem(fight.Item("Karaoke"));
	fight.Play(0.1f);
	for (int room = 0; room < 6; room++) {
		EXPECT_EQ(effects(), 1);
		EXPECT_TRUE(Sound2D::GetBackground().starts_with("Audio/Music/Song"));
		// The music changes in the middle of the singing. By the next room a song must be heard
		// again, and at the end it is Boss that returns, not Garden.
		if (room == 2) Sound2D::PlayBackground("Audio/Music/Boss", 1, 0);
		ItemSkillControl::UseSkill(ItemEffectType::SoulSinger, 0);
	}
	TheRun().RemoveItem(fight.Item("Karaoke"));
	fight.Play(0.1f);
	EXPECT_EQ(effects(), 0);
	EXPECT_EQ(Sound2D::GetBackground(), "Audio/Music/Boss");
}

TEST(HeldItems, CloseFriendsMergeIntoABallThatFightsAndLeavesSparks) {
	Holding fight{"FriendshipBracelet", "SpinningTop"};
	EnemyBase &lone = fight.Far({-20, 0, 0}), &foe = fight.Far({9, 0, 4});
	// The two at x = 8 and 10 are close enough to merge, and their ball appears between them at 9.
	// The one at -20 is too far away and stays an ordinary friend.
	for (EnemyBase* turned : {&lone, &fight.Far({8, 0, 0}), &fight.Far({10, 0, 0})}) turned->ChangeToFriend();
	ASSERT_TRUE(fight.PlayUntil([&] { return !fight.Room().lightningBallEnemyList.empty(); }, 4));
	EXPECT_EQ(fight.Room().friendEnemyList, std::vector<Ref<EnemyBase>>{&lone});
	EXPECT_NEAR(fight.Room().lightningBallEnemyList[0]->object->Position().x, 9, 0.5f);
	EXPECT_TRUE(fight.PlayUntil([&] { return foe.CurrentHp < 10000; }, 4));
	fight.Room().lightningBallEnemyList[0]->Dead({});
	fight.Play(2);
	auto isSpark = [](EnemyBase* e) { return e->roleType == GameConstant::RoleType::SmallLightning_Ball && e->IsFriend; };
	EXPECT_EQ(std::ranges::count_if(fight.world.FindAll<EnemyBase>(), isSpark), 3);
	EXPECT_EQ(fight.Room().KillEnemyCount, 2) << "the two who merged; the ball was nobody's opponent";
}

TEST(HeldItems, FrostAndMeltingReachTheNeighbours) {
	// Bandage is the counter-check: the same ice and fire with an item that has no part in them
	// must leave the neighbour unhurt.
	for (std::string key : {"FreezerBurn", "IceResidue", "Bandage"}) {
		Holding fight{key};
		EnemyBase &struck = fight.Far(), &neighbour = fight.Far({1.5f, 0, 0});
		struck.TakeDamage({.dmg = 1, .damageTags = {{ItemTag::Ice, 9}}});
		fight.Play(0.3f);
		struck.TakeDamage({.dmg = 1, .damageTags = {{ItemTag::Fire, 9}}});
		fight.Play(0.5f);
		EXPECT_EQ(neighbour.CurrentHp < 10000, key != "Bandage") << key;
	}
}

TEST(HeldItems, FortsCountAsMachinesWhileTheyStand) {
	Holding fight{"GardenGatling"};
	fight.Play(7);
	EXPECT_EQ(TheRun().GetMechCount(), 2);
	TheRun().RemoveItem(fight.Item("GardenGatling"));
	// Forts that already stand outlive the item, so the count is read only after they have had
	// time to run out.
	fight.Play(10);
	EXPECT_EQ(TheRun().GetMechCount(), 0);
}

TEST(HeldItems, TheSlimesGunChangesWithItsItems) {
	Holding fight{};
	SceneObject& arms = *fight.Slime().object->FindDeep("Arms");
	// Holding switched the gun off; here it is the thing under test.
	arms.SetActive(true);
	EnemyBase &front = fight.Far(), &back = fight.Far({0, 0, 1.5f});
	// Tells whether shots get past the front enemy to the one behind. The last second, after the
	// item is gone, lets shots in flight land and the gun change back before the next call.
	auto reachesBack = [&](const char* key) {
		if (key) TheRun().AddItem(fight.Item(key));
		front.CurrentHp = back.CurrentHp = 10000;
		fight.Play(4);
		EXPECT_LT(front.CurrentHp, 10000);
		if (key) TheRun().RemoveItem(fight.Item(key));
		fight.Play(1);
		return back.CurrentHp < 10000;
	};
	EXPECT_TRUE(reachesBack("KnittingNeedle"));
	EXPECT_TRUE(reachesBack("Hiccups"));
	// Run last on purpose: the plain gun must stop at the front enemy, which also shows that the
	// two items before left nothing on it.
	EXPECT_FALSE(reachesBack(nullptr));
	front.object->SetPosition({0, 0, 5});
	TheRun().AddItem(fight.Item("Triplets"));
	TheRun().AddItem(fight.Item("ChiliBreath"));
	EXPECT_TRUE(fight.PlayUntil([&] { return front.debuffHolder->HaveDebuff(DebuffType::Fire); }));
	EXPECT_EQ(arms.GetInChildren<RangeWeapon>()->bulletNumber, 3);

	fight.Slime().ChangeToSlaveDirect("Zombie");
	// Burning and shots from before the change may still hurt the enemy, so they get time to end
	// before its health is reset.
	fight.Play(4);
	front.CurrentHp = 10000;
	fight.Play(3);
	EXPECT_EQ(front.CurrentHp, 10000) << "in a body the slime's own weapons rest";
}

/// Every item comes and goes, 60 held at a time, while the player dashes, swallows and charges: 85 s.
static void FightThroughTheCatalogue(Fight& fight) {
	constexpr size_t HeldAtOnce = 60;
	fight.Party().IsPlayerDebug = ReleaseSkillControl::Instance()->isLent = true;
	std::vector<const ItemDataSO*> items;
	for (auto* list : {&ItemDataControl::Instance()->itemDataList, &RelicDataControl::Instance()->itemDataList})
		items.insert(items.end(), list->begin(), list->end());
	std::erase(items, Holding::Item("GlassSlime")); // with it the first hit ends the fight
	Random& random = fight.world.random;
	random.Shuffle(items);
	const std::vector<std::string> roles = {"Zombie", "SoldierGun", "MeleeSoldier", "RPGMan", "Rascal", "Sniper", "SwordMan"};
	// Item i comes at step i and goes at step i + 60; the 60 extra steps empty the hands. With 280
	// items that is 340 steps of 0.25, the 85 s.
	for (size_t i = 0; i < items.size() + HeldAtOnce; i++) {
		if (i < items.size()) TheRun().AddItem(items[i]);
		if (i >= HeldAtOnce) TheRun().RemoveItem(items[i - HeldAtOnce]);
		if (fight.Room().aliveEnemyList.size() < 10) fight.Add(random.Pick(roles), {random.Range(-7, 7), 0, random.Range(-7, 7)});
		// The different remainders keep the actions apart: two steps after a dash he is put back
		// into the middle, so that dashing doesn't carry him off.
		if (i % 7 == 0) fight.Player().Dash();
		if (i % 7 == 2) fight.Player().object->SetPosition({0, 0, 0});
		// The attack is held for eleven steps and let go for one, which is what releases a charge.
		fight.Player().OnAttack(i % 12 != 0);
		// He leaves a body at remainder 0 and takes one at 9, so both forms meet the changing
		// items.
		if (i % 31 == 0 && fight.Party().SlavePlayer) fight.Player().EndControl(false, true);
		if (i % 31 == 9 && !fight.Party().SlavePlayer) fight.Slime().ChangeToSlaveDirect(random.Pick(roles));
		fight.Play(0.25f);
	}
}

TEST(HeldItems, TheWholeCatalogueComesAndGoesInAFightWithoutAMessage) {
	Fight fight;
	FightThroughTheCatalogue(fight);
	// These bounds show that there really was a fight; if nobody were hit or killed, the silence
	// would prove little.
	EXPECT_GT(fight.Room().KillEnemyCount, 40);
	EXPECT_GT(fight.Party().playerHitCount, 0);
	EXPECT_GT(TheRun().controlEnemyNumber, 3);
	EXPECT_EQ(fight.world.FindAll<ItemSkillBase>().size(), 0u);
}

// It takes minutes under the address checks: --gtest_also_run_disabled_tests runs it.
TEST(HeldItems, DISABLED_AnHourOfThatLeavesNothingBehind) {
	Fight fight;
	// Out of reach, so that the room is not won in the middle of the hour.
	fight.Room().needKillEnemyCount = 1'000'000;
	auto componentsAfter = [&](double seconds) {
		while (fight.world.time.now < seconds) FightThroughTheCatalogue(fight);
		return double(fight.world.ComponentCount());
	};
	double halfway = componentsAfter(1800);
	EXPECT_LT(componentsAfter(3600), 1.15 * halfway) << "only the pools may grow, with each new peak";
}
